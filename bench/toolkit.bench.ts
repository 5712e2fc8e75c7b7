/*
 * Times clicks on a phone screen drawn by the toolkit against the same screen in React DOM, and a
 * very long list against a short one. Each screen gets a browser of its own. `compare` takes turns
 * between two screens, drops the first third of the rounds and gives the median of the others. The
 * conditions passed to `timeOfClick` are source text that is evaluated inside the page.
 */
import { readFile } from 'node:fs/promises'
import type { Page } from 'playwright-core'
import { createElement, type ReactNode } from 'react'
import { bundled } from '#toolkit/tree/bundled.ts'
import { createRoot } from '#toolkit/tree/renderer.ts'
import { ScreenServer } from '#toolkit/tree/screen_server.ts'
import { ScreenTree } from '#toolkit/tree/screen_tree.ts'
import { launchBrowser } from '../e2e/browser.ts'
import type { Benchmark } from './benchmark.ts'
import { timeOfClick } from './time_of_click.ts'
import { PhoneScreen } from './toolkit/phone_screens.tsx'

/**
 * Of an even number it takes the upper middle: the 17th of 32. The copy leaves the measured order
 * as it was.
 */
const median = (times: number[]) => times.toSorted((a, b) => a - b)[times.length >> 1]!

interface Screen {
  page: Page
  close(): Promise<void>
}

async function openPhone(view: ReactNode): Promise<Screen> {
  const tree = new ScreenTree()
  const root = createRoot(tree)
  root.render(view)
  // Port 0 lets the system choose a free one, as two of these servers run at once when lists are
  // compared.
  const server = await ScreenServer.start({ tree, title: 'Benchmark', port: 0 })
  const browser = await launchBrowser()
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } })
  await page.goto(server.address)
  await page.getByTestId('show').waitFor()
  const close = async () => {
    await browser.close()
    root.unmount()
    await server.close()
  }
  return { page, close }
}

async function openYardstick(): Promise<Screen> {
  const [script] = await bundled({
    entryPoints: [new URL('toolkit/yardstick.tsx', import.meta.url).pathname],
    minify: true,
    jsx: 'automatic',
    define: { 'process.env.NODE_ENV': '"production"' },
  })
  const browser = await launchBrowser()
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } })
  // The font goes into the style itself, since this page is set from a string and has no server to
  // fetch from.
  const font = await readFile(new URL('../assets/fonts/lato_regular.woff2', import.meta.url), 'base64')
  const face = `@font-face { font-family: Lato; src: url(data:font/woff2;base64,${font}) }`
  await page.setContent(`<!doctype html><style>${face}</style><div id="screen"></div>`)
  // The script renders into `#screen` as soon as it runs, so that element has to be there first.
  await page.addScriptTag({ content: script!.text })
  await page.getByTestId('show').waitFor()
  return { page, close: () => browser.close() }
}

const rowsAreGone = `!document.querySelector('[data-testid=rows]')`

/**
 * The second click hides the rows again and isn't counted. Without it the next round would begin
 * with rows shown, and its click would remove them.
 */
async function timeOfMount(page: Page, isThere: string): Promise<number> {
  const time = await timeOfClick(page, 'show', isThere)
  await timeOfClick(page, 'show', rowsAreGone)
  return time
}

async function timeOfTap(page: Page): Promise<number> {
  // Read anew for each tap, because the condition waits for one exact text: after '7' it must be
  // '8'.
  const taps = Number(await page.getByTestId('taps').textContent())
  return timeOfClick(
    page,
    'count',
    `document.querySelector('[data-testid=taps]').textContent === '${taps + 1}'`,
  )
}

/** Both in turn, so that a busy machine slows them alike. */
async function compare(
  [ours, yardstick]: [Promise<Screen>, Promise<Screen>],
  time: (page: Page) => Promise<number>,
  rounds: number,
): Promise<{ ours: number; yardstick: number }> {
  const screens = await Promise.all([ours, yardstick])
  const times: [number[], number[]] = [[], []]
  for (let round = 0; round < rounds; round++) {
    for (const which of [0, 1] as const) times[which].push(await time(screens[which].page))
  }
  for (const screen of screens) await screen.close()
  // Of 48 rounds the first 16 are dropped and 32 remain. All numbers of rounds used below can be
  // divided by three.
  const [first, second] = times.map(all => median(all.slice(rounds / 3)))
  return { ours: first!, yardstick: second! }
}

const rows = (count: number, isList = false) => openPhone(createElement(PhoneScreen, { count, isList }))
/**
 * Must agree with the count given to `rows` and with the one that yardstick.tsx renders.
 */
const allAreThere = `document.querySelectorAll('[data-testid=rows] > *').length === 2000`
/**
 * A lazy list never has all its rows in the page, so one stands for them. Row 10 begins 640 pixels
 * down the list, 720 with the two buttons above, and so lies within the window of 844.
 */
const listIsThere = `document.querySelector('[data-testid=row_10]')`

export const benchmarks: Benchmark[] = [
  {
    name: 'mounting 2,000 rows, against React DOM',
    limit: 2,
    run: () => compare([rows(2000), openYardstick()], page => timeOfMount(page, allAreThere), 48),
  },
  {
    name: 'a tap until the page has changed, against React DOM and 5 ms',
    limit: 1,
    async run() {
      const { ours, yardstick } = await compare([rows(2000), openYardstick()], timeOfTap, 60)
      // A median of 3 ms is given as 8, so that tiny differences between very short times don't
      // decide.
      return { ours, yardstick: yardstick + 5 }
    },
  },
  {
    name: 'mounting a list of 100,000 rows, against one of 250',
    limit: 1.25,
    // Here both screens are the toolkit's own; the short list takes the place of the yardstick.
    run: () => compare([rows(100_000, true), rows(250, true)], page => timeOfMount(page, listIsThere), 45),
  },
]
