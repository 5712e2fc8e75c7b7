import { fork } from 'node:child_process'
import { once } from 'node:events'
import { rmSync } from 'node:fs'
import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { launchBrowser } from '../e2e/browser.ts'
import { DrivenPhone } from '../e2e/driven_phone.ts'
import { signIn } from '../e2e/sign_in.ts'
import type { Benchmark } from './benchmark.ts'
import type { LargeLibrary } from './large_library.ts'
import { timeOfClick } from './time_of_click.ts'

// The whole application in the hands of somebody who has collected music for decades, beside one who has just begun.

const token = 'a program of the benchmark'
const automation = {
  DRELL_LUMO_ENABLED: 'true',
  DRELL_LUMO_TOKEN: token,
  DRELL_LUMO_PORT: '0',
  DRELL_LUMO_CAR_PORT: '0',
  DRELL_LUMO_BIND: 'loopback',
}

interface Visit {
  readonly phone: DrivenPhone
  readonly page: Page
}

function lazily<T>(make: () => T): () => T {
  let made: { it: T } | undefined
  return () => {
    made ??= { it: make() }
    return made.it
  }
}
const browser = lazily(() => launchBrowser())
const beginner = lazily(() => visit(1000, 0))
const collector = lazily(() => visit(100_000, 2000))

/** A new phone that knows the whole library, with its home page open. */
async function visit(tracks: number, playlists: number): Promise<Visit> {
  const server = fork(new URL('large_library.ts', import.meta.url), [`${tracks}`, `${playlists}`])
  process.once('exit', () => server.kill())
  const [{ environment }] = (await once(server, 'message')) as [LargeLibrary]
  const phone = new DrivenPhone({ environment: { ...environment, ...automation } })
  process.once('exit', () => {
    void phone.stop('SIGKILL')
    rmSync(phone.home, { recursive: true, force: true })
  })
  const page = await (await browser()).newPage({ viewport: { width: 390, height: 844 } })
  page.setDefaultTimeout(300_000)
  await page.goto(await phone.start())
  await signIn(page, { profile: 'Ada' })
  const isFetching = () =>
    phone.run(
      async ({ taskRunner }) =>
        (await taskRunner.containsTask('fetch_metadata')) || (await taskRunner.containsTask('fetch_objects')),
    )
  while (await isFetching()) await wait(500)
  await page.getByTestId('album_tile').first().waitFor()
  await page.getByTestId('artist_tile').first().waitFor()
  page.setDefaultTimeout(60_000)
  return { phone, page }
}

/** What the pages of the tabs have, and no page that is opened from them. */
const landmarks = { home: 'home_settings', my_music: 'library_tile_tracks' } as const
type Tab = keyof typeof landmarks

const untilOnTop = (page: Page, tab: Tab) =>
  page.getByTestId('page_scroll_view').last().getByTestId(landmarks[tab]).waitFor()

async function openTab({ page }: Visit, tab: Tab): Promise<void> {
  await page.getByTestId(tab).last().click()
  await untilOnTop(page, tab)
}

async function goBack({ page }: Visit, tab: Tab): Promise<void> {
  // Escape would first close a hint.
  await page.goBack()
  await untilOnTop(page, tab)
}

/** Those below it are still there, with rows of their own. */
const topPage = `[...document.querySelectorAll('[data-testid=page_scroll_view]')].at(-1)`
const isPageThere = `${topPage}.querySelector('[data-testid=home_settings], [data-testid=library_tile_tracks]') === null`
const isTrackThere = `${isPageThere} && ${topPage}.querySelector('[data-testid=track_row]') !== null`

async function timeOfAlbum(visit: Visit): Promise<number> {
  await openTab(visit, 'home')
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
  const isByTitle = (await button.textContent())?.includes('Track')
  await button.click()
  const other = `trackbrowser_sort_${isByTitle ? 'album' : 'track'}_title`
  await page.getByTestId(other).waitFor()
  // The first is the same in both orders.
  const rows = page.getByTestId('page_scroll_view').last().getByTestId('track_row')
  const before = JSON.stringify(await rows.nth(1).textContent())
  const row = `${topPage}.querySelectorAll('[data-testid=track_row]')[1]?.textContent`
  const time = await timeOfClick(page, other, `![undefined, ${before}].includes(${row})`)
  await page.getByTestId(other).waitFor({ state: 'detached' })
  return time
}

/** Both in turn, so that a busy machine slows them alike. The first rounds also compile. */
async function compare(
  time: (visit: Visit) => Promise<number>,
  rounds = 12,
): Promise<{ ours: number; yardstick: number }> {
  const visits = await Promise.all([collector(), beginner()])
  const times: [number[], number[]] = [[], []]
  for (let round = 0; round < rounds; round++) {
    for (const which of [0, 1] as const) times[which].push(await time(visits[which]))
  }
  const [ours, yardstick] = times.map(all => median(all.slice(rounds >> 2)))
  return { ours: ours!, yardstick: yardstick! }
}

const median = (times: number[]) => times.toSorted((a, b) => a - b)[times.length >> 1]!

// — The browser that is opened first —

async function timeAfterStart(visit: Visit): Promise<number> {
  await visit.phone.stop()
  await visit.page.goto(await visit.phone.start())
  await visit.page.getByTestId('album_tile').first().waitFor()
  await wait(2000)
  return timeOfTracks(visit)
}

// — Typing —

const firstRows = `[...${topPage}.querySelectorAll('[data-testid=track_row]')].slice(0, 6).map(row => row.textContent).join()`

/** Until other rows are there. */
async function timeOfLetter({ page }: Visit): Promise<number> {
  const times: number[] = []
  const all = await page.evaluate(firstRows)
  for (const letter of 'qvkj') {
    const changed = page.evaluate(
      areOthersThere =>
        new Promise<number>((resolve, reject) => {
          const test = new Function(`return ${areOthersThere}`)
          const patience = setTimeout(() => reject(new Error('Nothing came of a letter')), 60_000)
          addEventListener(
            'keydown',
            () => {
              const start = performance.now()
              const observer = new MutationObserver(() => {
                if (!test()) return
                observer.disconnect()
                clearTimeout(patience)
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
    await wait(50)
    await page.keyboard.press(letter)
    times.push(await changed)
    await page.keyboard.press('Backspace')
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

// — A program that reads the screen —

/** The whole answer to a program that asks what there is, and what the browser tells of the same page after a frame. */
async function timeOfState({ phone, page }: Visit): Promise<{ ours: number; yardstick: number }> {
  // Of its last start: each has a port of its own.
  const [, address] = [...phone.output.matchAll(/Test runners find the application at (\S+)/g)].at(-1) ?? []
  const tools = await page.context().newCDPSession(page)
  const timeOf = async (read: () => Promise<unknown>) => {
    const start = performance.now()
    await read()
    return performance.now() - start
  }
  const times: [number[], number[]] = [[], []]
  for (let round = 0; round < 30; round++) {
    times[0].push(
      await timeOf(async () => {
        const answer = await fetch(`${address}/state`, { headers: { authorization: `Bearer ${token}` } })
        if (!answer.ok) throw new Error(await answer.text())
        await answer.json()
      }),
    )
    times[1].push(
      await timeOf(async () => {
        await page.evaluate(() => new Promise(requestAnimationFrame))
        await tools.send('Accessibility.getFullAXTree')
      }),
    )
  }
  await tools.detach()
  return { ours: median(times[0]), yardstick: median(times[1]) }
}

// — Memory —

/** By the tab that leads to them. */
const openedPages = {
  home: ['album_tile', 'artist_tile', 'home_settings', 'home_listen_later', 'home_downloads'],
  my_music: ['albums', 'artists', 'tracks', 'playlists', 'folders'].map(name => `library_tile_${name}`),
} as const

/** From the home page: opens and closes ten pages a round, and the other tab with them. */
async function lookAround(visit: Visit, rounds: number): Promise<void> {
  for (let round = 0; round < rounds; round++) {
    await openAndClose(visit, 'home')
    await openTab(visit, 'my_music')
    await openAndClose(visit, 'my_music')
    await goBack(visit, 'home')
  }
}

async function openAndClose(visit: Visit, tab: Tab): Promise<void> {
  for (const id of openedPages[tab]) {
    await timeOfClick(visit.page, id, isPageThere)
    await wait(300)
    await goBack(visit, tab)
  }
}

interface Kept {
  /** Bytes that are left when all waste has been collected. */
  readonly phone: number
  readonly page: number
  /** What stands in the page, and what was forgotten and is still held. */
  readonly nodes: number
  readonly listeners: number
}

async function whatIsKept({ phone, page }: Visit): Promise<Kept> {
  await wait(2000)
  const phoneMemory = await phone.run(async () => {
    process.getBuiltinModule('node:v8').setFlagsFromString('--expose-gc')
    const collect = process.getBuiltinModule('node:vm').runInNewContext('gc')
    for (let round = 0; round < 3; round++) {
      collect()
      await new Promise(resolve => setTimeout(resolve, 50))
    }
    return process.memoryUsage().heapUsed
  })
  const tools = await page.context().newCDPSession(page)
  for (let round = 0; round < 3; round++) await tools.send('HeapProfiler.collectGarbage')
  const { usedSize } = await tools.send('Runtime.getHeapUsage')
  const { nodes, jsEventListeners } = await tools.send('Memory.getDOMCounters')
  await tools.detach()
  return { phone: phoneMemory, page: usedSize, nodes, listeners: jsEventListeners }
}

const keptAfterPages = lazily(async () => {
  const visit = await collector()
  await openTab(visit, 'home')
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
  await page.mouse.move(195, 500)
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
  while (!(await isPlaying())) await wait(100)
  await goBack(visit, 'home')
  await openTab(visit, 'my_music')
  await timeOfClick(visit.page, 'library_tile_tracks', isTrackThere)
  const plain = await (await browser()).newPage({ viewport: { width: 390, height: 844 } })
  await plain.setContent(plainRows)
  const times: [number[], number[]] = [[], []]
  for (let round = 0; round < 7; round++) {
    times[0].push(await timeOfFrame(visit.page))
    times[1].push(await timeOfFrame(plain))
  }
  await plain.close()
  await goBack(visit, 'my_music')
  return { ours: median(times[0]), yardstick: median(times[1]) }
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
    run: () => compare(timeAfterStart, 5),
  },
  { name: 'typing a letter into the filter of 100,000 tracks, against 1,000', limit: 1.5, run: typing },
  {
    name: 'sorting a browser of 100,000 tracks anew, against 1,000',
    limit: 2,
    async run() {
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
    name: 'reading the home page as a program does, against its accessibility tree',
    limit: 1.5,
    async run() {
      const visit = await collector()
      await openTab(visit, 'home')
      return timeOfState(visit)
    },
  },
  {
    name: 'reading a browser of 10,000 albums as a program does, against its accessibility tree',
    limit: 1.5,
    async run() {
      const visit = await collector()
      await openTab(visit, 'my_music')
      await timeOfClick(visit.page, 'library_tile_albums', isPageThere)
      await visit.page.getByTestId('album_row').first().waitFor()
      const times = await timeOfState(visit)
      await goBack(visit, 'my_music')
      return times
    },
  },
  {
    name: 'frames of 100,000 tracks that scroll while music plays, against plain text',
    limit: 2,
    run: scrollingWithMusic,
  },
  { name: 'memory of the phone after 200 pages, against before', limit: 1.1, run: keptBy('phone') },
  // For some time the browser goes on compiling the page's script, which takes a megabyte once.
  { name: 'memory of the page after 200 pages, against before', limit: 1.25, run: keptBy('page') },
  { name: 'DOM nodes after 200 pages, against before', limit: 1.1, run: keptBy('nodes') },
  { name: 'listeners in the page after 200 pages, against before', limit: 1.1, run: keptBy('listeners') },
]
