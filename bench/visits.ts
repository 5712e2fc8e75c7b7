import { fork } from 'node:child_process'
import { once } from 'node:events'
import { rmSync } from 'node:fs'
import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { launchBrowser } from '../e2e/browser.ts'
import { DrivenPhone } from '../e2e/driven_phone.ts'
import { signIn } from '../e2e/sign_in.ts'
import type { LargeLibrary } from './large_library.ts'

// The whole application in the hands of somebody who has collected music for decades, beside one who has just begun.

/** By which a program may use a phone. */
export const token = 'a program of the benchmark'
const automation = {
  DRELL_LUMO_ENABLED: 'true',
  DRELL_LUMO_TOKEN: token,
  DRELL_LUMO_PORT: '0',
  DRELL_LUMO_BIND: 'loopback',
}

export interface Visit {
  readonly phone: DrivenPhone
  readonly page: Page
}

export function lazily<T>(make: () => T): () => T {
  let made: { it: T } | undefined
  return () => {
    made ??= { it: make() }
    return made.it
  }
}
export const browser = lazily(() => launchBrowser())
export const beginner = lazily(() => visit(1000, 0))
export const collector = lazily(() => visit(100_000, 2000))

/** A new phone that knows the whole library, with its home page open. */
export async function visit(tracks: number, playlists: number, program = 'large_library.ts'): Promise<Visit> {
  const server = fork(new URL(program, import.meta.url), [`${tracks}`, `${playlists}`])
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

/** Gives the milliseconds until the home page has its albums. */
export async function startAgain({ page, phone }: Visit): Promise<number> {
  await phone.stop()
  const start = performance.now()
  await page.goto(await phone.start())
  await page.getByTestId('album_tile').first().waitFor()
  return performance.now() - start
}

/** What the pages of the tabs have, and no page that is opened from them. */
export const landmarks = { home: 'home_settings', my_music: 'library_tile_tracks' } as const
export type Tab = keyof typeof landmarks

const untilOnTop = (page: Page, tab: Tab) =>
  page.getByTestId('page_scroll_view').last().getByTestId(landmarks[tab]).waitFor()

export async function openTab({ page }: Visit, tab: Tab): Promise<void> {
  await page.getByTestId(tab).last().click()
  await untilOnTop(page, tab)
}

export async function goBack({ page }: Visit, tab: Tab): Promise<void> {
  // Escape would first close a hint.
  await page.goBack()
  await untilOnTop(page, tab)
}

/** Those below it are still there, with rows of their own. */
export const topPage = `[...document.querySelectorAll('[data-testid=page_scroll_view]')].at(-1)`
export const isPageThere = `${topPage}.querySelector('[data-testid=home_settings], [data-testid=library_tile_tracks]') === null`
export const isTrackThere = `${isPageThere} && ${topPage}.querySelector('[data-testid=track_row]') !== null`

/** Both in turn, so that a busy machine slows them alike. The first rounds also compile. */
export async function compare(
  time: (visit: Visit) => Promise<number>,
  rounds = 12,
  compared = Promise.all([collector(), beginner()]),
): Promise<{ ours: number; yardstick: number }> {
  const visits = await compared
  const times: [number[], number[]] = [[], []]
  for (let round = 0; round < rounds; round++) {
    for (const which of [0, 1] as const) times[which].push(await time(visits[which]))
  }
  const [ours, yardstick] = times.map(all => median(all.slice(rounds >> 2)))
  return { ours: ours!, yardstick: yardstick! }
}

export const median = (times: number[]) => times.toSorted((a, b) => a - b)[times.length >> 1]!
