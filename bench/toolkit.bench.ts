import { build } from 'esbuild'
import type { Page } from 'playwright-core'
import { createElement, type ReactNode } from 'react'
import { createRoot } from '#toolkit/tree/renderer.ts'
import { ScreenServer } from '#toolkit/tree/screen_server.ts'
import { ScreenTree } from '#toolkit/tree/screen_tree.ts'
import { launchBrowser } from '../e2e/browser.ts'
import type { Benchmark } from './benchmark.ts'
import { PhoneScreen } from './toolkit/phone_screens.tsx'

const median = (times: number[]) => times.toSorted((a, b) => a - b)[times.length >> 1]!

/** Clicks an element of the page and waits until `isDone`, there, says so; milliseconds with the layout that follows. */
function timeOfClick(page: Page, testID: string, isDone: string): Promise<number> {
  return page.evaluate(
    ([testID, isDone]) =>
      new Promise<number>(resolve => {
        const test = new Function(`return ${isDone}`)
        const observer = new MutationObserver(() => {
          if (!test()) return
          observer.disconnect()
          document.body.getBoundingClientRect()
          document.querySelector('[data-testid=count]')!.getBoundingClientRect()
          resolve(performance.now() - start)
        })
        observer.observe(document.body, { childList: true, subtree: true, characterData: true })
        const start = performance.now()
        document.querySelector<HTMLElement>(`[data-testid=${testID}]`)!.click()
      }),
    [testID, isDone] as const,
  )
}

async function openPhone(view: ReactNode) {
  const tree = new ScreenTree()
  const root = createRoot(tree)
  root.render(view)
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

async function openYardstick() {
  const { outputFiles } = await build({
    entryPoints: [new URL('toolkit/yardstick.tsx', import.meta.url).pathname],
    bundle: true,
    write: false,
    minify: true,
    jsx: 'automatic',
    define: { 'process.env.NODE_ENV': '"production"' },
  })
  const browser = await launchBrowser()
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } })
  await page.setContent('<!doctype html><div id="screen"></div>')
  await page.addScriptTag({ content: outputFiles[0]!.text })
  await page.getByTestId('show').waitFor()
  return { page, close: () => browser.close() }
}

const rowsAreThere = `document.querySelectorAll('[data-testid=rows] > *').length === 2000`
const rowsAreGone = `!document.querySelector('[data-testid=rows]')`

async function timeOfMount(page: Page): Promise<number> {
  const times: number[] = []
  for (let round = 0; round < 15; round++) {
    times.push(await timeOfClick(page, 'show', rowsAreThere))
    await timeOfClick(page, 'show', rowsAreGone)
  }
  return median(times.slice(5))
}

const mount: Benchmark = {
  name: 'mounting 2,000 rows, against React DOM',
  limit: 2,
  async run() {
    const phone = await openPhone(createElement(PhoneScreen, { count: 2000 }))
    const ours = await timeOfMount(phone.page)
    await phone.close()
    const plain = await openYardstick()
    const yardstick = await timeOfMount(plain.page)
    await plain.close()
    return { ours, yardstick }
  },
}

export const benchmarks: Benchmark[] = [mount]
