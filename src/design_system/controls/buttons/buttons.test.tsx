/*
 * Mounts buttons and other tappable controls and checks what they report, which taps they let
 * through, and how they look. `mountControl` gives each test a screen to tap, the list of reports
 * and a `show` that renders something else in the same place. Looks are read from two elements:
 * the one with the automation id carries the colours and padding, and its parent carries the size.
 */
import { expect, test, vi } from 'vitest'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { TarnThemeLightMode } from '#src/design_system/themes/tarn_themes.ts'
import { flattenStyle, type TreeElement } from '#toolkit/tree/tree_element.ts'
import { Pressable, Text } from '#toolkit/views/basic.ts'
import type { Style } from '#toolkit/views/style.ts'
import { InteractionHighlighter } from '../interaction_highlighter.tsx'
import { InteractionScaler } from '../interaction_scaler.tsx'
import * as buttons from './buttons.tsx'
import { InteractiveIcon } from './interactive_icon.tsx'
import { PrimaryTextLink } from './text_links.tsx'
import { PrimaryToggleButton } from './toggle_buttons.tsx'

const styleOf = ({ props }: TreeElement) => flattenStyle(props.style) as Style

test('controls report what they act on, before they do it', async () => {
  const act = vi.fn()
  const controls = [
    ['button', <buttons.PrimaryButton key="" automationId="it" onTap={act} onLongPress={act} />],
    [
      'interactive icon',
      <InteractiveIcon key="" automationId="it" icon="close" onTap={act} onLongPress={act} />,
    ],
    ['interactive region', <InteractionHighlighter key="" automationId="it" onTap={act} onLongPress={act} />],
    ['Interaction Scaler', <InteractionScaler key="" automationId="it" onTap={act} onLongPress={act} />],
  ] as const
  for (const [kind, control] of controls) {
    const { screen, reports } = mountControl(control)
    // The handler writes into the same list as the reports, which is how the order of report and
    // action becomes visible. It is set anew for each control because each mount has its own list.
    act.mockImplementation(() => reports.push('done'))
    await screen.tap('it')
    await screen.longPress('it')
    expect(reports).toEqual([`${kind}: pressed`, 'done', `${kind}: long pressed`, 'done'])
  }
  // `act` still writes to the list of the last control in the loop, so only the link's own report
  // appears in this one.
  const { screen, reports } = mountControl(<PrimaryTextLink automationId="it" text="More info" onTap={act} />)
  await screen.tap('it')
  expect(reports).toEqual(['Link ("More info"): tapped'])
})

test('controls that are disabled, or have nothing to do, keep their taps and are silent', async () => {
  const act = vi.fn()
  const { screen, reports, show } = mountControl(null)
  const controls = [
    <buttons.PrimaryButton
      key="disabled"
      automationId="it"
      enabledState="disabled"
      onTap={act}
      onLongPress={act}
    />,
    <buttons.PrimaryButton key="idle" automationId="it" />,
    <InteractiveIcon key="icon" automationId="it" icon="close" enabledState="disabled" onTap={act} />,
    <InteractiveIcon key="idle icon" automationId="it" icon="close" />,
  ]
  for (const control of controls) {
    // The enclosing `Pressable` shares `act` with the controls, so a tap that slipped through to
    // it would be counted just like one that a disabled control acted on.
    show(<Pressable onPress={act}>{control}</Pressable>)
    await screen.tap('it')
    await screen.longPress('it')
  }
  // A long press is no press, even when nothing listens to it.
  show(<buttons.PrimaryButton automationId="it" onTap={act} />)
  await screen.longPress('it')
  expect(act).not.toHaveBeenCalled()
  expect(reports).toEqual([])

  show(
    <Pressable onPress={act}>
      <InteractionHighlighter automationId="it" />
    </Pressable>,
  )
  // The contrast to the buttons: a highlighter without handlers lets the tap through to what
  // encloses it. The count of one holds only because nothing above has called `act`.
  await screen.tap('it')
  expect(act).toHaveBeenCalledOnce()
})

test('a style of its own lies over the theme’s', () => {
  const { screen } = mountControl(
    <buttons.BaseButton
      automationId="it"
      themeUniqueIdentifier={styleIds.button.primaryLarge}
      buttonStyle={{ backgroundColor: () => '#123456' }}
    />,
  )
  // The two styles are merged property by property, so the own background wins while the theme's
  // padding stays.
  expect(styleOf(screen.byId('it'))).toMatchObject({ backgroundColor: '#123456', paddingStart: 24 })
  expect(styleOf(screen.byId('it').parent!)).toMatchObject({ height: 48, width: 'fit-content' })
})

test('buttons have the height of their size, and of another where the theme lacks that; round ones are as wide', () => {
  // The heights are for large, standard, small and tiny, in that order. Where a size has no style,
  // the button's `otherwise` size stands in: a tiny `PrimaryButton` gets the large 48, a tiny
  // `SecondaryButton` the standard 40.
  const heights = [
    [buttons.PrimaryButton, 48, 40, 32, 48],
    [buttons.SecondaryButton, 48, 40, 32, 40],
    [buttons.TransparentButton, 48, 40, 32, 48],
    [buttons.ImperativeButton, 40, 40, 32, 40],
    [buttons.WhiteTextButton, 48, 40, 32, 48],
    [buttons.PrimaryIconButton, 48, 40, 32, 17],
    [buttons.PrimaryOutlinedIconButton, 48, 40, 32, 32],
    [buttons.SecondaryIconButton, 40, 40, 32, 17],
    [buttons.GreyOneBoxIconButton, 48, 40, 32, 17],
  ] as const
  const { screen, show } = mountControl(null)
  for (const [Button, ...expected] of heights) {
    const boxes = (['large', 'standard', 'small', 'tiny'] as const).map(sizeCategory => {
      show(<Button automationId="it" sizeCategory={sizeCategory} />)
      return styleOf(screen.byId('it').parent!)
    })
    expect(boxes.map(({ height }) => height)).toEqual(expected)
    // The exported name tells which buttons are round, so a new round button in the table needs a
    // name ending in "IconButton" to be checked for equal width and height.
    const widths = Button.name.endsWith('IconButton') ? expected : Array(4).fill('fit-content')
    expect(boxes.map(({ width }) => width)).toEqual(widths)
  }
})

test('a toggle button takes the state that its owner answers, until the owner renders it again', async () => {
  // Without an answer the validator returns the state that it is asked about and so accepts it;
  // with one it insists on that answer, whatever the tap asked for.
  const toggle = (answer: 'activated' | 'deactivated' | undefined) => (
    <PrimaryToggleButton
      automationId="it"
      initialActivationState="indeterminate"
      stateChangeValidator={state => answer ?? state}
      backgroundColorResolver={states => (states.has('selected') ? colorIds.alert : undefined)}
    >
      <Text>FLAC</Text>
    </PrimaryToggleButton>
  )
  const { screen, reports, show } = mountControl(toggle(undefined))
  const isOn = () => (screen.byId('it').props.accessibilityState as { selected: boolean }).selected
  const background = () => styleOf(screen.byId('it')).backgroundColor
  const colors = new TarnThemeLightMode().themeColorsMap
  await screen.tap('it')
  // The first tap leads from indeterminate to activated. Then the resolver finds "selected" and
  // its colour is used.
  expect([isOn(), background()]).toEqual([true, colors.get(colorIds.alert)])
  await screen.tap('it')
  // When the resolver answers undefined, the colour of the theme's style shows again.
  expect([isOn(), background()]).toEqual([false, colors.get(colorIds.tint)])
  await screen.tap('it')
  // The third tap has switched it on. Rendering it again brings back the initial state,
  // indeterminate, which doesn't count as selected.
  show(toggle('deactivated'))
  expect(isOn()).toBe(false)
  // This tap asks for activation, but the owner now answers "deactivated", so the button stays
  // off.
  await screen.tap('it')
  expect(isOn()).toBe(false)
  // Four taps give four reports, and rendering again adds none. The last one names the owner's
  // answer, not the state that the tap asked for.
  expect(reports.map(report => report.split('.')[1])).toEqual([
    'activated',
    'deactivated',
    'activated',
    'deactivated',
  ])
  expect(reports[0]).toBe('BaseToggleButton: handlePress: WidgetActivationState.activated')
})
