/*
 * Compares a phone that has a large library with one that has a small one, or with a fixed number
 * of milliseconds, in what people do on the screen: opening, sorting, filtering, scrolling and
 * starting. Other benchmarks hold the phone's memory and the page's nodes and listeners against
 * what they were before many pages were opened. The timing functions share the same visits, so
 * they go back to the tab they began from, or their caller does so after the last round. Series
 * that take long are run lazily, and several benchmarks read their own figure from one result.
 */
import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import type { Benchmark } from './benchmark.ts'
import { timeOfClick } from './time_of_click.ts'
import { timeWithoutRows } from './time_without_rows.ts'
import {
  beginner,
  browser,
  collector,
  compare,
  goBack,
  isPageThere,
  isTrackThere,
  lazily,
  median,
  openTab,
  startAgain,
  type Tab,
  topPage,
  type Visit,
} from './visits.ts'

async function timeOfAlbum(visit: Visit): Promise<number> {
  await openTab(visit, 'home')
  // Only the click until the tracks are there is measured. Going back is not, but it has to be
  // done, since the next round looks for the tile on the home page again.
  const time = await timeOfClick(visit.page, 'album_tile', isTrackThere)
  await goBack(visit, 'home')
  return time
}

async function timeOfTracks(visit: Visit): Promise<number> {
  await openTab(visit, 'my_music')
  const time = await timeOfClick(visit.page, 'library_tile_tracks', isTrackThere)
  await goBack(visit, 'my_music')
  return time
}

/** Of a browser that is open already: now by title, now by album. (At first it is by artist, which begins like the latter.) */
async function timeOfSorting({ page }: Visit): Promise<number> {
  const button = page.getByTestId('trackbrowser_sort')
  // The button's text tells the present order. If it has "Track" in it, the album order is chosen,
  // otherwise the track order, so each round really changes something.
  const isByTitle = (await button.textContent())?.includes('Track')
  await button.click()
  const other = `trackbrowser_sort_${isByTitle ? 'album' : 'track'}_title`
  await page.getByTestId(other).waitFor()
  // The first is the same in both orders.
  const rows = page.getByTestId('page_scroll_view').last().getByTestId('track_row')
  // As JSON the text becomes a quoted literal, which can be put into the condition below even if a
  // title has quotation marks.
  const before = JSON.stringify(await rows.nth(1).textContent())
  const row = `${topPage}.querySelectorAll('[data-testid=track_row]')[1]?.textContent`
  // `undefined` is excluded as well, because the second row may be missing for a moment while the
  // list is rebuilt. Without that, an empty list would pass for a sorted one.
  const time = await timeOfClick(page, other, `![undefined, ${before}].includes(${row})`)
  // The next round would otherwise find the menu of this one still there.
  await page.getByTestId(other).waitFor({ state: 'detached' })
  return time
}

// — After a start —

interface Start {
  /** Milliseconds from the start of the phone to the albums of the home page. */
  readonly home: number
  /** From a tap to the rows of the browser that is opened first. */
  readonly tracks: number
  /** The longest time that the phone's main thread then works in one go, while the browser prepares its search. */
  readonly hold: number
  /** Bytes that the phone's whole process has in the end. */
  readonly memory: number
}

async function startAnew(visit: Visit): Promise<Start> {
  // The order matters: the phone gets two seconds after its start, the first opening of the
  // browser is timed, and the hold is measured directly after that. Memory is read last, while the
  // browser is still open.
  const home = await startAgain(visit)
  await wait(2000)
  await openTab(visit, 'my_music')
  const tracks = await timeOfClick(visit.page, 'library_tile_tracks', isTrackThere)
  const hold = await visit.phone.run(longestHold)
  const memory = await visit.phone.run(() => process.memoryUsage.rss())
  await goBack(visit, 'my_music')
  return { home, tracks, hold, memory }
}

/** In the next seconds. Times in which another process had the processor don't count. */
async function longestHold(): Promise<number> {
  let longest = 0
  let last = process.threadCpuUsage()
  for (const end = performance.now() + 3000; performance.now() < end; ) {
    // The timer hands the thread to whatever is waiting. The processor time used until it comes
    // back is therefore what ran in between: 80,000 microseconds give a hold of 80 ms.
    await new Promise(resolve => setTimeout(resolve, 1))
    const { user, system } = process.threadCpuUsage(last)
    longest = Math.max(longest, (user + system) / 1000)
    last = process.threadCpuUsage()
  }
  return longest
}

const starts = lazily(async () => {
  const visits = await Promise.all([collector(), beginner()])
  const all: [Start[], Start[]] = [[], []]
  for (let round = 0; round < 5; round++) {
    // Both phones start once in each round, by turns, so that neither has all its starts in a
    // slower spell of the machine.
    for (const which of [0, 1] as const) all[which].push(await startAnew(visits[which]))
  }
  return all
})

const afterStart = (what: keyof Start) => async () => {
  // Takes one figure out of all five starts of a phone and then their median, first for the large
  // library and then for the small one.
  const [ours, yardstick] = (await starts()).map(all => median(all.map(start => start[what])))
  return { ours: ours!, yardstick: yardstick! }
}

// — Typing —

const firstRows = `[...${topPage}.querySelectorAll('[data-testid=track_row]')].slice(0, 6).map(row => row.textContent).join()`

/** Until other rows are there. */
async function timeOfLetter({ page }: Visit): Promise<number> {
  const times: number[] = []
  const all = await page.evaluate(firstRows)
  for (const letter of 'qvkj') {
    // Not awaited yet: the page has to be listening before the key is pressed. The promise is
    // awaited only after the press.
    const changed = page.evaluate(
      areOthersThere =>
        new Promise<number>((resolve, reject) => {
          // The condition comes as text, because a function can't be handed over to the page as an
          // argument. It is true once the first six rows differ from those of the unfiltered list.
          const test = new Function(`return ${areOthersThere}`)
          const patience = setTimeout(() => reject(new Error('Nothing came of a letter')), 60_000)
          // Capturing on the window comes before the page's own handlers, so their work is part of
          // the time.
          addEventListener(
            'keydown',
            () => {
              const start = performance.now()
              const observer = new MutationObserver(() => {
                if (!test()) return
                observer.disconnect()
                clearTimeout(patience)
                // Asking for a size makes the browser lay out the new rows at once, so that this
                // work counts too.
                document.body.getBoundingClientRect()
                resolve(performance.now() - start)
              })
              observer.observe(document.body, { childList: true, subtree: true, characterData: true })
            },
            { capture: true, once: true },
          )
        }),
      `${firstRows} !== ${JSON.stringify(all)}`,
    )
    // Gives the page time to set up its listener. A key pressed earlier would be missed, and the
    // wait would end in the error after a minute.
    await wait(50)
    await page.keyboard.press(letter)
    times.push(await changed)
    await page.keyboard.press('Backspace')
    // The next letter has to start from the unfiltered list again, since `all` is what its rows
    // are compared with.
    while ((await page.evaluate(firstRows)) !== all) await wait(20)
    await wait(300)
  }
  return median(times)
}

async function typing(): Promise<{ ours: number; yardstick: number }> {
  const visits = await Promise.all([collector(), beginner()])
  for (const visit of visits) {
    await openTab(visit, 'my_music')
    await timeOfClick(visit.page, 'library_tile_tracks', isTrackThere)
    await wait(2000)
    await visit.page.getByTestId('trackbrowser_search').last().click()
    await visit.page.locator('input:visible').last().click()
  }
  const times = await compare(timeOfLetter)
  for (const visit of visits) {
    // At first this only ends the search.
    await visit.page.getByTestId('trackbrowser_back').last().click()
    await goBack(visit, 'my_music')
  }
  return times
}

// — Memory —

/** By the tab that leads to them. */
const openedPages = {
  home: ['album_tile', 'artist_tile', 'home_settings', 'home_listen_later', 'home_downloads'],
  my_music: ['albums', 'artists', 'tracks', 'playlists', 'folders'].map(name => `library_tile_${name}`),
} as const

/** From the home page: opens and closes ten pages a round, and the other tab with them. */
async function lookAround(visit: Visit, rounds: number): Promise<void> {
  // Five pages under each of the two tabs make ten a round, so 20 rounds open 200 pages.
  for (let round = 0; round < rounds; round++) {
    await openAndClose(visit, 'home')
    await openTab(visit, 'my_music')
    await openAndClose(visit, 'my_music')
    await goBack(visit, 'home')
  }
}

async function openAndClose(visit: Visit, tab: Tab): Promise<void> {
  // The pause lets a page settle before it is closed, so that what it starts after its first
  // appearance is also put to the test.
  for (const id of openedPages[tab]) {
    await timeOfClick(visit.page, id, isPageThere)
    await wait(300)
    await goBack(visit, tab)
  }
}

interface Kept {
  /** Bytes that are left when all waste has been collected. */
  readonly phone: number
  /**
   * The used part of the page's script heap, as the browser's debugging protocol reports it.
   */
  readonly page: number
  /** What stands in the page, and what was forgotten and is still held. */
  readonly nodes: number
  readonly listeners: number
}

async function whatIsKept({ phone, page }: Visit): Promise<Kept> {
  await wait(2000)
  const phoneMemory = await phone.run(async () => {
    // The flag is set while the process already runs, and its own global object has no `gc` by
    // then. A new context does get one, so the function is fetched from there.
    process.getBuiltinModule('node:v8').setFlagsFromString('--expose-gc')
    const collect = process.getBuiltinModule('node:vm').runInNewContext('gc')
    for (let round = 0; round < 3; round++) {
      collect()
      // Between two collections the event loop gets a turn, so that callbacks can let go of what
      // they hold and the next collection can take it.
      await new Promise(resolve => setTimeout(resolve, 50))
    }
    return process.memoryUsage().heapUsed
  })
  const tools = await page.context().newCDPSession(page)
  // Collected before counting, as nodes that are merely waiting for a collection would otherwise
  // count as held.
  for (let round = 0; round < 3; round++) await tools.send('HeapProfiler.collectGarbage')
  const { usedSize } = await tools.send('Runtime.getHeapUsage')
  const { nodes, jsEventListeners } = await tools.send('Memory.getDOMCounters')
  await tools.detach()
  return { phone: phoneMemory, page: usedSize, nodes, listeners: jsEventListeners }
}

const keptAfterPages = lazily(async () => {
  const visit = await collector()
  await openTab(visit, 'home')
  // Four rounds, 40 pages, come before the first measurement. What is loaded or cached once on a
  // first opening is then in both figures, and only what grows with each page makes a difference.
  await lookAround(visit, 4)
  const before = await whatIsKept(visit)
  await lookAround(visit, 20)
  return { before, after: await whatIsKept(visit) }
})

const keptBy = (what: keyof Kept) => async () => {
  const { before, after } = await keptAfterPages()
  return { ours: after[what], yardstick: before[what] }
}

// — Frames —

/** Milliseconds from one frame to the next while somebody scrolls on and on. */
async function timeOfFrame(page: Page): Promise<number> {
  // The wheel acts on what lies under the mouse, so the mouse is moved over the list first.
  await page.mouse.move(195, 500)
  // Left running while the loop below turns the wheel, as the frames have to be counted during the
  // scrolling. 120 frames in 2,000 ms, for example, give 16.7 ms a frame.
  const measured = page.evaluate(async length => {
    const start = performance.now()
    let frames = 0
    while (performance.now() - start < length) {
      await new Promise(requestAnimationFrame)
      frames++
    }
    return (performance.now() - start) / frames
  }, 2000)
  let isMeasured = false
  void measured.finally(() => {
    isMeasured = true
  })
  while (!isMeasured) await page.mouse.wheel(0, 60)
  return measured
}

const plainRows = Array.from({ length: 2000 }, (_, index) => `<p>Title ${index}</p>`).join('')

async function scrollingWithMusic(): Promise<{ ours: number; yardstick: number }> {
  const visit = await collector()
  await openTab(visit, 'home')
  await visit.page.getByTestId('album_tile').first().click()
  await visit.page.getByTestId('album_play').click()
  const isPlaying = () => visit.phone.run(({ transport }) => transport.currentTrackPosition > 1)
  // Scrolling is measured only once the track's position has passed 1, so that playback is really
  // under way and not just asked for.
  while (!(await isPlaying())) await wait(100)
  await goBack(visit, 'home')
  await openTab(visit, 'my_music')
  await timeOfClick(visit.page, 'library_tile_tracks', isTrackThere)
  const plain = await (await browser()).newPage({ viewport: { width: 390, height: 844 } })
  await plain.setContent(plainRows)
  const times: [number[], number[]] = [[], []]
  // The tracks and the plain page take turns, so that both are measured under the same load, music
  // included.
  for (let round = 0; round < 7; round++) {
    times[0].push(await timeOfFrame(visit.page))
    times[1].push(await timeOfFrame(plain))
  }
  await plain.close()
  await goBack(visit, 'my_music')
  return { ours: median(times[0]), yardstick: median(times[1]) }
}

async function dragging(): Promise<{ ours: number; yardstick: number }> {
  const visit = await collector()
  await openTab(visit, 'my_music')
  const times: number[] = []
  for (let round = 0; round < 5; round++) {
    await timeOfClick(visit.page, 'library_tile_tracks', isTrackThere)
    await wait(1000)
    times.push(await timeWithoutRows(visit.page, topPage, 'track_row'))
    await goBack(visit, 'my_music')
  }
  // The yardstick is a fixed time and not a second measurement. With a limit of 1, the median of
  // the five drags may be 200 ms at most.
  return { ours: median(times), yardstick: 200 }
}

export const benchmarks: Benchmark[] = [
  {
    name: 'a tap on the home page until an album has its tracks, with 100,000 tracks against 1,000',
    limit: 2,
    run: () => compare(timeOfAlbum),
  },
  {
    name: 'opening a browser of 100,000 tracks, against 1,000',
    limit: 3,
    run: () => compare(timeOfTracks),
  },
  {
    name: 'the first opening of a browser of 100,000 tracks after a start, against 1,000',
    limit: 3,
    run: afterStart('tracks'),
  },
  {
    name: 'how long the main thread is held up once a browser of 100,000 tracks is open, against 50 ms',
    limit: 1,
    // Keeps the hold of the large library and replaces that of the small one by 50 ms, so a hold
    // of 40 ms counts as 0.8 of the yardstick.
    run: async () => ({ ...(await afterStart('hold')()), yardstick: 50 }),
  },
  {
    name: 'a start until the home page has its albums, with 100,000 tracks against 1,000',
    limit: 1.25,
    run: afterStart('home'),
  },
  {
    name: "memory of the phone's whole process with a browser of 100,000 tracks, against 1,000",
    limit: 1.5,
    run: afterStart('memory'),
  },
  { name: 'typing a letter into the filter of 100,000 tracks, against 1,000', limit: 1.5, run: typing },
  {
    name: 'sorting a browser of 100,000 tracks anew, against 1,000',
    limit: 2,
    async run() {
      // `timeOfSorting` expects an open browser, so both are opened before the rounds and closed
      // after them.
      for (const visit of await Promise.all([collector(), beginner()])) {
        await openTab(visit, 'my_music')
        await timeOfClick(visit.page, 'library_tile_tracks', isTrackThere)
      }
      const times = await compare(timeOfSorting)
      for (const visit of await Promise.all([collector(), beginner()])) await goBack(visit, 'my_music')
      return times
    },
  },
  {
    name: 'frames of 100,000 tracks that scroll while music plays, against plain text',
    limit: 2,
    run: scrollingWithMusic,
  },
  {
    name: 'how long rows are missing while the scroll bar is dragged through 100,000 tracks, against 200 ms',
    limit: 1,
    run: dragging,
  },
  { name: 'memory of the phone after 200 pages, against before', limit: 1.1, run: keptBy('phone') },
  // For some time the browser goes on compiling the page's script, which takes a megabyte once.
  { name: 'memory of the page after 200 pages, against before', limit: 1.25, run: keptBy('page') },
  { name: 'DOM nodes after 200 pages, against before', limit: 1.1, run: keptBy('nodes') },
  { name: 'listeners in the page after 200 pages, against before', limit: 1.1, run: keptBy('listeners') },
]
