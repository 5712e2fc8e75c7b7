/*
 * Measures the application as it is used from outside its screen: by programs that fetch its state
 * over HTTP, and by a car that taps lists and passes on spoken wishes. Programs are compared with
 * the browser's own accessibility tree or with a smaller library, the car with a smaller library
 * only. Each benchmark first brings its phones to the page or the connection that it needs, lets a
 * timing function run in rounds, and then leads the phones back.
 */
import type { CarControls } from '#common/car.ts'
import type { Benchmark } from './benchmark.ts'
import { timeOfClick } from './time_of_click.ts'
import {
  beginner,
  collector,
  compare,
  goBack,
  isPageThere,
  isTrackThere,
  median,
  openTab,
  token,
  type Visit,
} from './visits.ts'

// The same libraries for who drives, who speaks, and for programs.

/** What a program hears of the screen. */
async function stateOf({ phone }: Visit): Promise<unknown> {
  // Of its last start: each has a port of its own.
  const [, address] = [...phone.output.matchAll(/Test runners find the application at (\S+)/g)].at(-1) ?? []
  const answer = await fetch(`${address}/state`, { headers: { authorization: `Bearer ${token}` } })
  if (!answer.ok) throw new Error(await answer.text())
  return answer.json()
}

async function timeOf(action: () => Promise<unknown>): Promise<number> {
  const start = performance.now()
  await action()
  return performance.now() - start
}

// — Programs —

const timeOfState = (visit: Visit) => timeOf(() => stateOf(visit))

/** The whole answer to a program that asks what there is, and what the browser tells of the same page after a frame. */
async function stateAgainstBrowser(visit: Visit): Promise<{ ours: number; yardstick: number }> {
  const { page } = visit
  const tools = await page.context().newCDPSession(page)
  // First the times of the state, then those of the tree. Both are taken in each of the 30 rounds,
  // so that a slow spell of the machine touches both medians.
  const times: [number[], number[]] = [[], []]
  for (let round = 0; round < 30; round++) {
    times[0].push(await timeOfState(visit))
    times[1].push(
      await timeOf(async () => {
        // The browser's side includes the wait for its next frame, not only the making of the
        // tree.
        await page.evaluate(() => new Promise(requestAnimationFrame))
        await tools.send('Accessibility.getFullAXTree')
      }),
    )
  }
  await tools.detach()
  return { ours: median(times[0]), yardstick: median(times[1]) }
}

// — Drivers —

const inCar = <Name extends keyof CarControls>(
  visit: Visit,
  type: Name,
  ...values: Parameters<CarControls[Name]>
) =>
  visit.phone.run(
    (_, wish, car) => (car[wish.type] as (...values: unknown[]) => Promise<void>)(...wish.values),
    { type, values },
  )

const carLists = ['albums', 'artists', 'playlists']

/** From the taps on them until their rows are there. */
async function timeOfCarLists(visit: Visit): Promise<number> {
  let time = 0
  for (const list of carLists) {
    // Each list is tapped from the library's own tab. Going there stays outside the measured time,
    // and only the three taps are added up.
    await inCar(visit, 'openTab', 'tarn://library')
    time += await timeOf(() => inCar(visit, 'tap', `tarn://library/${list}`))
  }
  return time
}

/** An album, an artist and a playlist: until the car hears that they play. */
const wishes = ['play Far Side of the Fjord', 'play Crab Disco', 'play The Long Way North']

async function timeOfWishes(visit: Visit): Promise<number> {
  let time = 0
  // The times of the three wishes are added up, so one slow kind of wish shows in the sum even if
  // the others are quick.
  for (const wish of wishes) time += await timeOf(() => inCar(visit, 'say', wish))
  return time
}

async function whileDriving(time: (visit: Visit) => Promise<number>) {
  const visits = await Promise.all([collector(), beginner()])
  // Plugging in comes before the comparison and unplugging after it, so neither is part of a
  // measured time.
  for (const visit of visits) await inCar(visit, 'plugIn', true)
  const times = await compare(time)
  for (const visit of visits) await inCar(visit, 'plugIn', false)
  return times
}

export const benchmarks: Benchmark[] = [
  {
    name: 'reading the home page as a program does, against its accessibility tree',
    limit: 1.5,
    async run() {
      const visit = await collector()
      await openTab(visit, 'home')
      return stateAgainstBrowser(visit)
    },
  },
  {
    name: 'reading a browser of 10,000 albums as a program does, against its accessibility tree',
    limit: 1.5,
    async run() {
      const visit = await collector()
      await openTab(visit, 'my_music')
      // The click alone only waits for the page. The state is read once a first album row is there
      // too, so that both sides have rows to tell of.
      await timeOfClick(visit.page, 'library_tile_albums', isPageThere)
      await visit.page.getByTestId('album_row').first().waitFor()
      const times = await stateAgainstBrowser(visit)
      await goBack(visit, 'my_music')
      return times
    },
  },
  {
    name: 'reading a browser of 100,000 tracks as a program does, against one of 1,000',
    limit: 1.5,
    async run() {
      const visits = await Promise.all([collector(), beginner()])
      // The browsers of both phones stay open through all 30 rounds, because `timeOfState` opens
      // nothing itself. They are closed only after the comparison.
      for (const visit of visits) {
        await openTab(visit, 'my_music')
        await timeOfClick(visit.page, 'library_tile_tracks', isTrackThere)
      }
      const times = await compare(timeOfState, 30)
      for (const visit of visits) await goBack(visit, 'my_music')
      return times
    },
  },
  {
    name: "a car's lists of albums, artists and playlists, with 100,000 tracks against 1,000",
    limit: 3,
    run: () => whileDriving(timeOfCarLists),
  },
  {
    name: 'playing what somebody in a car has asked for, with 100,000 tracks against 1,000',
    limit: 2,
    run: () => whileDriving(timeOfWishes),
  },
]
