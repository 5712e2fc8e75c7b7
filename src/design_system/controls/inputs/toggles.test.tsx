/*
 * Mounts switches, a checkbox, a slider and a tab bar one at a time, drives them with taps and
 * fired view events, and checks what they then show. State is read back from accessibility props
 * or slider props after each step, and log entries are compared through `reports`. `show` renders
 * again in the same mount, which is how the tests play an owner that changes its mind, while a
 * different `key` starts a control afresh. The last two tests share a `TabController` with the bar
 * and move it from either side.
 */
import { expect, test, vi } from 'vitest'
import { ValueNotifier } from '#common/change_notifier.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { Text } from '#toolkit/views/basic.ts'
import { ScrollPosition } from '#toolkit/views/scroll_handle.ts'
import type { WidgetActivationState } from '../interaction_state.ts'
import { TabController, TabNavigationBar, tabControllerKey } from '../tab_navigation_bar.tsx'
import { PrimaryBasicSlider } from './basic_slider.tsx'
import { PrimaryCheckboxButton } from './checkbox.tsx'
import { PrimaryLargeSwitchButton, PrimarySwitchButton } from './switches.tsx'

type Checked = { checked: boolean }

test('switches show and report what their owner answers, or what was asked for', async () => {
  const { screen, reports, show } = mountControl(null)
  // Looks the view up anew on each call, because a tap changes the props that it reads.
  const checked = () => (screen.byId('it').props.accessibilityState as Checked).checked
  const after = async (taps: number) => {
    for (let tap = 0; tap < taps; tap++) await screen.tap('it')
    return checked()
  }
  // Each `show` below has a key of its own, so no switch inherits what the one before it was
  // tapped to.
  for (const Switch of [PrimarySwitchButton, PrimaryLargeSwitchButton]) {
    show(<Switch key={`silent ${Switch.name}`} automationId="it" value={false} />)
    expect(await after(1)).toBe(true)
    expect(await after(1)).toBe(false)
    // The handler refuses: asked for true, it answers false, and the switch stays off.
    show(<Switch key={Switch.name} automationId="it" value={false} valueChangeHandler={() => false} />)
    expect(await after(1)).toBe(false)
    show(<Switch key={`off ${Switch.name}`} automationId="it" value enabledState="disabled" />)
    expect(await after(1)).toBe(true)
  }
  const large = 'large switch: toggled: WidgetActivationState'
  // Three entries for each kind: two from the silent switch, one from the refusing one, which logs
  // the answer false and not the true that was asked for. The disabled switch adds none. Entries
  // are in the order of the taps, so the small switch comes first.
  expect(reports).toEqual([
    ...['true', 'false', 'false'].map(value => `switch: toggled: ${value}`),
    ...['activated', 'deactivated', 'deactivated'].map(state => `${large}.${state}`),
  ])
})

test('an owner that renders a switch with its old value takes a small one back, and leaves a large one', async () => {
  for (const [Switch, stays] of [
    [PrimarySwitchButton, false],
    [PrimaryLargeSwitchButton, true],
  ] as const) {
    const { screen, show } = mountControl(<Switch automationId="it" value={false} />)
    await screen.tap('it')
    // The same props as before the tap, and no key, so this is a new render of the same switch and
    // not a new switch.
    show(<Switch automationId="it" value={false} />)
    expect(screen.byId('it').props.accessibilityState).toMatchObject({ checked: stays })
  }
})

test('a control that a person changed follows when its owner sets it back', async () => {
  const slider = { minValue: 0, maxValue: 1, valueChangeHandler: (value: number) => value }
  const controls = [
    (isOn: boolean) => <PrimaryLargeSwitchButton automationId="it" value={isOn} />,
    (isOn: boolean) => (
      <PrimaryCheckboxButton automationId="it" activationState={isOn ? 'activated' : 'deactivated'} />
    ),
    (isOn: boolean) => <PrimaryBasicSlider automationId="it" {...slider} initialValue={Number(isOn)} />,
  ]
  for (const control of controls) {
    const { screen, show } = mountControl(control(false))
    // Only the slider has a view with this id. For the switch and the checkbox the list is empty,
    // `slider` is undefined, and the steps below go by taps and `checked` instead.
    const [slider] = screen.all(({ props }) => props.testID === 'it_slider')
    const isOn = () =>
      slider ? slider.props.value === 1 : (screen.byId('it').props.accessibilityState as Checked).checked
    await (slider ? screen.fire(slider, 'onValueChange', 1) : screen.tap('it'))
    // Here the owner only confirms what the person did. The step back to false matters more: it is
    // the value from before the change, so a control that still remembered its change to that
    // value would show on again.
    show(control(true))
    expect(isOn()).toBe(true)
    show(control(false))
    expect(isOn()).toBe(false)
  }
})

test('a tap on the words before a switch counts', async () => {
  const { screen } = mountControl(
    <PrimarySwitchButton automationId="it" value={false} leadingWidget={<Text>Offline mode</Text>} />,
  )
  // Found by its words and not by its id, so the tap lands on the leading widget.
  await screen.tap('Offline mode')
  expect(screen.byId('it').props.accessibilityState).toMatchObject({ checked: true })
})

test('a checkbox is ticked by its box, which reports it, and by its label', async () => {
  const asked: WidgetActivationState[] = []
  const { screen, reports } = mountControl(
    <PrimaryCheckboxButton
      automationId="it"
      activationState="indeterminate"
      label="Don’t ask again"
      stateChangeValidator={state => {
        // In braces, so that the validator answers nothing instead of the number that `push`
        // returns. Each state asked for is then taken as it is: indeterminate goes to activated,
        // and the next taps alternate from there.
        asked.push(state)
      }}
    />,
  )
  await screen.tap('it')
  await screen.tap('Don’t ask again')
  await screen.tap('Don’t ask again')
  expect(asked).toEqual(['activated', 'deactivated', 'activated'])
  // One entry for three taps: the two on the label reach the validator but not the log.
  expect(reports).toEqual(['Checkbox: value: WidgetActivationState.activated'])
})

test('a slider that is dragged stays with the finger, whatever its owner publishes', async () => {
  const position = new ValueNotifier(10)
  const ends: number[] = []
  const { screen } = mountControl(
    <PrimaryBasicSlider
      automationId="seek"
      minValue={0}
      maxValue={100}
      valueNotifier={position}
      valueChangeHandler={value => {
        // The owner publishes 11 in the middle of the drag, as a player's position would move on.
        // The slider has to show the answer, 40.4 rounded to 40, and not this 11.
        position.value = 11
        return Math.round(value)
      }}
      onChangedConcluded={value => ends.push(value)}
    />,
  )
  const shown = () => screen.byId('seek_slider').props.value
  expect(shown()).toBe(10)
  await screen.fire(screen.byId('seek_slider'), 'onSlidingStart', 10)
  await screen.fire(screen.byId('seek_slider'), 'onValueChange', 40.4)
  expect(shown()).toBe(40)
  // Letting go does not bring back the 11 that the notifier still holds. Only the next value
  // published, 41, takes over.
  await screen.fire(screen.byId('seek_slider'), 'onSlidingComplete', 40)
  expect([shown(), ends]).toEqual([40, [40]])
  position.value = 41
  // The notifier was set outside of `fire`, so the render that follows gets a turn before the
  // slider is read.
  await Promise.resolve()
  expect(shown()).toBe(41)
})

test('the steps of a slider are whole ones; while it is disabled it stands at the start and tells nothing', async () => {
  const slider = (props: object) => (
    <PrimaryBasicSlider
      automationId="it"
      minValue={0}
      maxValue={1}
      initialValue={0.5}
      valueChangeHandler={value => value}
      {...props}
    />
  )
  const { screen, show } = mountControl(null)
  // Steps are the range over the increment, made whole: 1 / 0.25 gives 4, and 1 / 0.3, about 3.33,
  // gives 3. No key is set, so all cases run through one slider and each must also shed the props
  // of the one before.
  const cases = [
    [{}, { steps: undefined, value: 0.5 }],
    [{ minimumIncrement: 0.25 }, { steps: 4 }],
    [{ minimumIncrement: 0.3 }, { steps: 3 }],
    [{ enabledState: 'disabled' }, { value: 0 }],
    [{ enabledState: 'disabled', showSliderValueWhenDisabled: true }, { value: 0.5 }],
  ] as const
  for (const [props, expected] of cases) {
    show(slider(props))
    expect(screen.byId('it_slider').props).toMatchObject(expected)
  }
  const told: number[] = []
  const tell = (value: number) => told.push(value)
  show(slider({ enabledState: 'disabled', valueChangeHandler: tell, onChangedConcluded: tell }))
  await screen.fire(screen.byId('it_slider'), 'onValueChange', 0.7)
  await screen.fire(screen.byId('it_slider'), 'onSlidingComplete', 0.7)
  expect(told).toEqual([])
})

test('tabs follow the controller above them, and report a tap where somebody listens', async () => {
  const controller = new TabController(1)
  const bar = (onTabSelected?: () => void) => (
    <Inherited of={tabControllerKey} value={controller}>
      <TabNavigationBar
        type="standard"
        titles={['Albums', 'Tracks']}
        tabs={['Albums', 'Tracks', 'More'].map(name => <Text key={name}>{name}</Text>)}
        onTabSelected={onTabSelected}
      />
    </Inherited>
  )
  const { screen, reports, show } = mountControl(bar())
  // Nobody listens yet: the tap moves the controller from 1 to 0 but leaves no entry in `reports`.
  await screen.tap('Albums')
  expect(controller.value).toBe(0)
  show(bar(() => {}))
  await screen.tap('Tracks')
  await screen.tap('More')
  // There are three tabs but two titles, so the entry for the third ends after its index.
  expect(reports).toEqual(['tab tapped: 1: Tracks', 'tab tapped: 2'])
  const selected = screen.all(
    ({ props }) => (props.accessibilityState as { selected?: boolean })?.selected === true,
  )
  expect(selected.map(({ text }) => text)).toEqual(['More'])
})

test('a selected tab that comes later than others is brought into sight', async () => {
  // Spied on at the prototype, so the scroll position that the bar uses is caught without the test
  // having to reach it.
  const moved = vi.spyOn(ScrollPosition.prototype, 'animateTo')
  const controller = new TabController(0)
  const bar = (...titles: string[]) => (
    <TabNavigationBar type="standard" titles={titles} controller={controller} />
  )
  const { screen, show } = mountControl(bar('Overview', 'Info'))
  const layOut = async (...titles: string[]) => {
    for (const title of titles)
      await screen.fire(screen.byText(title), 'onLayout', { width: 100, height: 40 })
  }
  // A window 200 wide is too narrow for three tabs of 100, so the third needs scrolling.
  const report = {
    command: 0,
    offset: 0,
    window: 200,
    extent: 0,
    velocity: 0,
    isByUser: false,
    isDrag: false,
  }
  await screen.fire(screen.byText('Info'), 'onScroll', report)
  await layOut('Overview', 'Info')
  // Selected before its tab exists. The bar can't know where to scroll until that tab has been
  // laid out, which happens last.
  controller.value = 2
  show(bar('Overview', 'Info', 'Compositions'))
  await layOut('Compositions')
  // Exactly one move, which centres the tab: side by side from 0, the third spans 200 to 300, and
  // its middle at 250 less half the window, 100, gives 150.
  expect(moved.mock.calls.map(([target]) => target)).toEqual([150])
  moved.mockRestore()
})
