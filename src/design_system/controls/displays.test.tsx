/*
 * Checks small display controls by mounting them and looking at the text, ids and props in the
 * resulting tree. Most tests mount a control once and then show it again with other props, so a
 * case often starts from the state that the one before it left behind. Time stands under a virtual
 * clock that each test gets anew, and delays and transitions move on when a test advances it.
 * Column counts and colour matrices are plain functions and are called without a tree.
 */
import type { ReactNode } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { FakePage } from '#toolkit/testing/fake_page.ts'
import { iconCodes } from '#toolkit/text/icon_names.ts'
import { Text } from '#toolkit/views/basic.ts'
import { Seen } from '#toolkit/views/seen.tsx'
import { mountControl } from '../testing/mount_control.tsx'
import { MainThemeProvider } from '../themes/main_theme.tsx'
import { LightThemeData } from '../themes/main_theme_data.ts'
import { multiplyColorMatrix, saturationColorMatrix } from './color_filter_box.tsx'
import { AnimatedPseudoSpectrumBars } from './indicators/animated_pseudo_spectrum_bars.tsx'
import { RatingIndicator } from './indicators/rating_displays.tsx'
import { SelectableToggleRow } from './inputs/toggle_chips.tsx'
import { crossAxisCountFor } from './tiles/tile_grids.tsx'
import {
  AnimatedTileDismiss,
  type AnimatedTileDismissState,
  DelayedWidget,
  PostFrameSingleUseCallback,
} from './timed_displays.tsx'
import { ClearButton } from './tracks/queue_clear_button.tsx'

/**
 * Installed before each test and restored after it, so that no test runs on the clock of another.
 */
let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
afterEach(() => time.restore())

const theme = new LightThemeData()
const themed = (view: ReactNode) => <MainThemeProvider data={theme}>{view}</MainThemeProvider>

test('a tile is dismissed once it has gone all the way, and not when it was gone from the start', async () => {
  let dismissals = 0
  const tile = (state: AnimatedTileDismissState) => (
    <AnimatedTileDismiss dismissState={state} onDismissed={() => dismissals++}>
      <Text>A message</Text>
    </AnimatedTileDismiss>
  )
  // Mounted as already dismissed, which must not count as a dismissal however long it lasts. The
  // tile then comes back, starts to go, and is called back after 100 ms; two further seconds show
  // that the broken-off dismissal doesn't report later.
  const { screen, show } = mountControl(tile('dismissed'))
  screen.tree.connect(new FakePage(screen.tree))
  await time.advance(2000)
  show(tile('normal'))
  show(tile('dismissed'))
  await time.advance(100)
  show(tile('normal'))
  await time.advance(2000)
  expect(dismissals).toBe(0)
  // This time nothing interrupts it, so exactly one dismissal is added.
  show(tile('dismissed'))
  await time.advance(2000)
  expect(dismissals).toBe(1)
})

test('a delayed view starts anew with another delay, and only then', async () => {
  const view = (delay: number, text = 'there') => (
    <DelayedWidget delay={delay} placeholder={<Text>soon</Text>}>
      <Text>{text}</Text>
    </DelayedWidget>
  )
  const { screen, show } = mountControl(view(0))
  expect(screen.text).toBe('there')
  // Each row gives the delay, how long to wait, and the text then shown; the rows build on each
  // other. With 500 the view is there after 499 + 1 ms, and showing the same delay again leaves it
  // there. 300 starts anew, and 500 right after it does so again, so 300 ms aren't enough but 300
  // + 200 are.
  for (const [delay, wait, text] of [
    [500, 499, 'soon'],
    [500, 1, 'there'],
    [500, 0, 'there'],
    [300, 0, 'soon'],
    [500, 300, 'soon'],
    [500, 200, 'there'],
  ] as const) {
    show(view(delay))
    await time.advance(wait)
    expect([delay, wait, screen.text]).toEqual([delay, wait, text])
  }
})

test('a view calls back once when it has come on the screen, and not when it has gone by then', async () => {
  const calls: string[] = []
  const view = (name: string) => <PostFrameSingleUseCallback key={name} callback={() => calls.push(name)} />
  const { show } = mountControl(view('gone'))
  // The other key makes this a new view, and the first one goes before its callback has run.
  show(view('seen'))
  expect(calls).toEqual([])
  await vi.waitFor(() => expect(calls).toEqual(['seen']))
  show(view('seen'))
  // Three more turns of the event loop give a second call the time to turn up before the last
  // check.
  await new Promise(resolve => setImmediate(() => setImmediate(() => setImmediate(resolve))))
  expect(calls).toEqual(['seen'])
})

test('one chip is selected at a time, and a tap on it brings all others back', async () => {
  const heard: string[] = []
  const items = ['Albums', 'Playlists', 'Tracks'].map(label => ({ value: label, label, isSelected: false }))
  const { screen } = mountControl(
    themed(
      <SelectableToggleRow
        automationIdPrefix="filter"
        items={items}
        onSelect={({ value, isSelected }) => heard.push(`${value} ${isSelected}`)}
        onClear={() => heard.push('none')}
      />,
    ),
  )
  // Lists the ids in this fixed order, whatever their order on the screen. The first chip has no
  // number, so 'button_1' is Playlists and 'button_2' is Tracks.
  const shown = () => ['clear', 'button', 'button_1', 'button_2'].filter(id => screen.has(`filter_${id}`))
  expect(shown()).toEqual(['button', 'button_1', 'button_2'])
  await screen.tap('filter_button_1')
  await time.advance(2000)
  expect(shown()).toEqual(['clear', 'button_1'])
  // A second tap on the selected chip clears the selection just as the clear button does below,
  // and both are heard as 'none'.
  await screen.tap('filter_button_1')
  await time.advance(2000)
  await screen.tap('filter_button_2')
  await time.advance(2000)
  await screen.tap('filter_clear')
  await time.advance(2000)
  expect(shown()).toEqual(['button', 'button_1', 'button_2'])
  expect(heard).toEqual(['Playlists true', 'none', 'Tracks true', 'none'])
})

test('the queue is cleared of what is still to come, or else of everything', async () => {
  const cleared: boolean[] = []
  const button = (currentTrackIndex: number | undefined, queueLength: number) => (
    <ClearButton
      automationId="queue_clear"
      hasCurrentItem
      currentTrackIndex={currentTrackIndex}
      queueLength={queueLength}
      onClear={onlyUpcoming => cleared.push(onlyUpcoming)}
      look={{ highlight: false, offsetX: 0, horizontalPadding: 0 }}
    />
  )
  const { screen, show } = mountControl(button(3, 12))
  const labels: string[] = []
  // At index 3 of 12 there are tracks to come, so only those are cleared. Index 11 is the last
  // one, and without an index there is nothing to go by, so both clear everything. The empty queue
  // still has its label, but its tap isn't heard: four taps give three values.
  for (const [index, length] of [
    [3, 12],
    [11, 12],
    [undefined, 12],
    [undefined, 0],
  ] as const) {
    show(button(index, length))
    labels.push(screen.byId('queue_clear_label').text)
    await screen.tap('queue_clear')
    await time.advance(500)
  }
  expect(labels).toEqual(['Clear upcoming', 'Clear all', 'Clear all', 'Clear all'])
  expect(cleared).toEqual([true, false, false])
})

test('ratings are shown in halves of stars', () => {
  const { screen, show } = mountControl(themed(<RatingIndicator rating={0} />))
  const [full, half, empty] = (['star', 'starHalf', 'starEmpty'] as const).map(name =>
    String.fromCodePoint(iconCodes[name]),
  ) as [string, string, string]
  // Ratings go from 0 to 1 over five stars: 0.5 gives 2.5 stars and 0.4 gives 2. What lies outside
  // is held to the range, so 7 fills all five and -1 none.
  for (const [rating, stars] of [
    [0.5, full + full + half + empty + empty],
    [0.4, full + full + empty + empty + empty],
    [7, full.repeat(5)],
    [-1, empty.repeat(5)],
  ] as const) {
    show(themed(<RatingIndicator rating={rating} />))
    expect(screen.text).toBe(stars)
  }
})

test('grids have as many columns as keep tiles small, from a width on', () => {
  // The limit itself counts as wide: 600 gets 3 columns where 599 stays at 2. An endless limit is
  // never reached, and an endless extent falls back to 2 as well.
  const cases: [extent: number, from: number, columns: number][] = [
    [800, 600, 4],
    [599, 600, 2],
    [800, Number.POSITIVE_INFINITY, 2],
    [Number.POSITIVE_INFINITY, 600, 2],
    [600, 600, 3],
  ]
  for (const [extent, from, columns] of cases) {
    expect(crossAxisCountFor(2, extent, 16, 200, from)).toBe(columns)
  }
})

test('colour filters are as strong as their colour is opaque', () => {
  // The matrix that leaves colours as they are, one row per channel; a fully transparent colour
  // has to give just this.
  const unchanged = [
    [1, 0, 0, 0, 0],
    [0, 1, 0, 0, 0],
    [0, 0, 1, 0, 0],
    [0, 0, 0, 1, 0],
  ]
  expect([multiplyColorMatrix('#12345600'), saturationColorMatrix('#12345600')]).toEqual([
    unchanged,
    unchanged,
  ])
  // An opaque colour gives red, green and blue the same weights, which turns every pixel grey.
  expect(saturationColorMatrix('#123456').slice(0, 3)).toEqual(Array(3).fill([0.3, 0.59, 0.11, 0, 0]))
  // Row 2, column 2 scales blue, and the blue part 80 is 128 of 255.
  expect(multiplyColorMatrix('#ff0080')[2]![2]).toBeCloseTo(128 / 255)
})

test('the bars of a track that plays rest while nobody can see them', () => {
  const bars = (isSeen: boolean) =>
    themed(
      <Seen when={isSeen}>
        <AnimatedPseudoSpectrumBars playState="active" />
      </Seen>,
    )
  const { screen, show } = mountControl(bars(true))
  const loops = () => screen.all(({ props }) => 'loop' in props).map(({ props }) => props['loop'])
  expect(loops()).toMatchObject([{ isRunning: true }])
  // The loop stays in the tree and merely stops, so it can go on when the bars are seen again.
  show(bars(false))
  expect(loops()).toMatchObject([{ isRunning: false }])
})
