/*
 * Checks that a list regains its scroll offset after its views were given up under other pages and
 * made anew. The pages lie in one navigator, and a shared scroll handle and a height notifier let
 * the tests watch the list and decide when its rows come. Before each test the list is scrolled to
 * 1200, covered by two empty pages and stripped of its rows. One step back brings its views back
 * behind a page, and a second one uncovers it.
 */
import type { ReactNode } from 'react'
import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { ValueNotifier } from '#common/change_notifier.ts'
import { realClock, replaceClock } from '#common/clock.ts'
import { bus } from '#src/events/event_bus.ts'
import { KeepAliveWindowObserver } from '#src/ui/navigation/keep_alive_window_observer.ts'
import { MusicAppPageRoute } from '#src/ui/navigation/music_app_page_route.ts'
import { ScrollToTopEvent } from '#src/ui/navigation/scroll_to_top_event.ts'
import { Carousel } from '#src/ui/scrolling/carousel.tsx'
import { RevivedList } from '#src/ui/scrolling/revived_list.tsx'
import { StandardScrollView } from '#src/ui/scrolling/standard_scroll_view.tsx'
import { useValue } from '#toolkit/tree/follow.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { NavigatorKey, NavigatorView } from '#toolkit/views/navigator.tsx'
import { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import { GalleryVisit } from './gallery_visit.ts'

const navigator = new NavigatorKey()
const observers = [new KeepAliveWindowObserver(2, () => true)]
const list = new ScrollHandle()
/** Of the list's rows, which come later than the list, as the tiles of its first row do. */
const height = new ValueNotifier(0)

function List() {
  // At height 0 the carousel has a single tile and nothing to scroll; at 3000 it has 31 tiles of
  // 100 each. Both the list and its row of tiles thus return too short for their old offsets.
  const rows = useValue(height)
  return (
    <StandardScrollView controller={list}>
      <Carousel
        height={100}
        storageId="tiles"
        automationId="tiles"
        items={[...Array(1 + rows / 100).keys()].map(tile => (
          <View key={tile} style={{ width: 100, height: 100 }} />
        ))}
      />
      <View style={{ height: rows }} />
    </StandardScrollView>
  )
}

const visit = new GalleryVisit([
  { name: 'pages', render: () => <NavigatorView navigatorKey={navigator} observers={observers} /> },
])
const open = (view?: ReactNode) => void navigator.current!.push(new MusicAppPageRoute({ build: () => view }))
const back = () => navigator.current!.pop()

/** From the page that covers the list to one more: the list's views are given up until one comes back. */
async function goOn(): Promise<void> {
  open()
  await expect.poll(() => list.position).toBeUndefined()
  // Only after the views are gone: a list that still stands would shrink with its rows and lose
  // its offset.
  height.value = 0
}

async function goFarAndComeBack(): Promise<void> {
  open()
  await goOn()
  back()
  back()
  // The list must be seen without its rows before they are given back, or the case of rows that
  // come late would not arise.
  await expect.poll(() => list.position?.maxExtent).toBe(0)
  height.value = 3000
}

beforeEach(async () => {
  await visit.open('pages')
  height.value = 3000
  open(<List />)
  await expect.poll(() => list.position?.maxExtent).toBeGreaterThan(1200)
  list.jumpTo(1200)
  open()
  await goOn()
})

test('a list stands where it was left, however long one stays on the page that covers it', async () => {
  let passed = 0
  // Time runs in two places, in this process and in the page, so both clocks are moved by the same
  // 8000. The real clock is put back at the end, as the replacement would otherwise reach the
  // tests that follow.
  replaceClock({ ...realClock, elapsed: () => realClock.elapsed() + passed })
  onTestFinished(() => replaceClock(undefined))
  await visit.page.clock.install()
  const comeBackAndStay = async () => {
    back()
    await expect.poll(() => list.position).toBeDefined()
    height.value = 3000
    passed += 8000
    await visit.page.clock.fastForward(8000)
  }
  // The list returns behind the page that still covers it, gets its rows and waits there, then
  // loses its views again. So 1200 has to outlast two such rounds before the last step back shows
  // the list.
  await comeBackAndStay()
  await goOn()
  await comeBackAndStay()
  back()
  await expect.poll(() => list.offset).toBe(1200)
})

test('a row of tiles stands where it was left, although most of its tiles come later', async () => {
  const offset = () =>
    visit
      .id('tiles')
      .locator('.e-scroll')
      .evaluate(({ scrollLeft }) => scrollLeft)
  back()
  back()
  height.value = 3000
  await expect.poll(() => list.position?.maxExtent).toBeGreaterThan(1200)
  await visit
    .id('tiles')
    .locator('.e-scroll')
    .evaluate(row => row.scrollTo(700, 0))
  await expect.poll(offset).toBe(700)
  await visit.tree.nextFrame()
  await goFarAndComeBack()
  await expect.poll(offset).toBe(700)
})

test('a tap on the tab takes a list to its top for good, also before its rows are there', async () => {
  back()
  back()
  await expect.poll(() => list.position?.maxExtent).toBe(0)
  // The list has no rows yet and can't scroll, but its old offset of 1200 is still to be regained.
  // The tap has to put an end to that as well.
  bus.emit(new ScrollToTopEvent('navBarTapped'))
  height.value = 3000
  await expect.poll(() => list.position?.maxExtent).toBeGreaterThan(1200)
  await visit.tree.nextFrame()
  // Checked once, when the list is long enough for 1200 and a frame has passed. A poll for 0 could
  // succeed before a late jump.
  expect(list.offset).toBe(0)
})

test('who drags the thumb of a list right after coming back to it is not taken back', async () => {
  back()
  back()
  height.value = 3000
  await expect.poll(() => list.offset).toBe(1200)
  const { x, y, width, height: length } = (await visit.id('scroll_thumb').boundingBox())!
  await visit.page.mouse.move(x + width - 3, y + length / 2)
  await visit.page.mouse.down()
  await visit.page.mouse.move(x + width - 3, y + length / 2 - 100, { steps: 5 })
  await visit.page.mouse.up()
  await expect.poll(() => list.position?.isScrolling).toBe(false)
  const { offset } = list
  expect(offset).toBeLessThan(1100)
  // A longer list is a new occasion to go back to 1200; the offset that the drag has left must
  // survive it.
  height.value = 3100
  await expect.poll(() => list.position?.maxExtent).toBeGreaterThan(2300)
  await visit.tree.nextFrame()
  expect(list.offset).toBe(offset)
})

/**
 * At 3000 there are 300 rows, and each ten of them take 9 * 100 + 300 = 1200. An offset of 4800
 * therefore has 40 rows above it; if all were taken to be 100 high, it would be 48.
 */
function Rows() {
  return (
    <StandardScrollView controller={list}>
      <RevivedList
        name="rows"
        count={useValue(height) / 10}
        render={row => (
          <View testID="row" style={{ height: row % 10 === 9 ? 300 : 100 }}>
            <Text>{row}</Text>
          </View>
        )}
      />
    </StandardScrollView>
  )
}

test('rows of several heights stand where they were left, although nobody has seen those above them again', async () => {
  // Gives the text and the top of the first row that begins below the window's upper edge, so that
  // a right offset with the wrong rows, or rows slightly displaced, would be noticed.
  const seenFirst = () =>
    visit.id('row').evaluateAll(rows => {
      const places = rows.map(row => [row.textContent, row.getBoundingClientRect().top] as const)
      return places.find(([, top]) => top > 0)
    })
  height.value = 3000
  open(<Rows />)
  await expect.poll(() => list.position?.maxExtent).toBeGreaterThan(5000)
  await visit.page.mouse.move(200, 400)
  // Twelve steps with a wait after each, so that the rows on the way are really shown and not
  // jumped over.
  for (let offset = 400; offset <= 4800; offset += 400) {
    await visit.page.mouse.wheel(0, 400)
    await expect.poll(() => list.offset).toBe(offset)
    await visit.tree.nextFrame()
  }
  const before = await seenFirst()
  await goFarAndComeBack()
  await expect.poll(() => list.offset).toBe(4800)
  await visit.tree.nextFrame()
  expect(await seenFirst()).toEqual(before)
})
