/*
 * Measures whether expanding the skipped entries costs more in a long play queue than in a short
 * one. The gallery and the playing core run in this process and a browser shows the page, so a tap
 * in the browser causes work on this thread, and that work is what counts.
 */
import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { NowPlayingQueuePlayQueueInterface } from '#src/ui/now_playing/queue/queue_view.tsx'
import { PlayingCore } from '#src/ui/now_playing/testing/playing_core.ts'
import { SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { startGallery } from '#toolkit/gallery/start_gallery.tsx'
import { View } from '#toolkit/views/basic.ts'
import { launchBrowser } from '../e2e/browser.ts'
import type { Benchmark } from './benchmark.ts'
import { median } from './visits.ts'

/** Milliseconds for which the phone's main thread works in the second after a tap, and answers no other one. */
async function timeOfTap(page: Page, text: string): Promise<number> {
  const link = page.getByText(text, { exact: true })
  await link.scrollIntoViewIfNeeded()
  // Lets the work caused by scrolling end before the first reading.
  await wait(300)
  // Processor time of this thread alone, in microseconds. The browser's own work is not in it, and
  // neither is the idle part of the second waited below.
  const before = process.threadCpuUsage()
  await link.click()
  await wait(1000)
  const { user, system } = process.threadCpuUsage(before)
  return (user + system) / 1000
}

/** Half of so many entries have been skipped; they are shown and hidden again. */
async function timeOfExpanding(count: number): Promise<number> {
  const core = new PlayingCore()
  // For 10,000 entries, the 5,000th is where half have been skipped.
  await core.play(count, count / 2)
  const queue = () => (
    <SampleCoreScope core={core}>
      <View style={{ height: 700 }}>
        <NowPlayingQueuePlayQueueInterface />
      </View>
    </SampleCoreScope>
  )
  const gallery = await startGallery(0, routedPages('queue', queue))
  const browser = await launchBrowser()
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } })
  await page.goto(gallery.address)
  await page.getByTestId('gallery_queue').click()
  const times: number[] = []
  for (let round = 0; round < 5; round++) {
    times.push(await timeOfTap(page, 'Expand'))
    // Brings the list back to its collapsed state for the next round; its time is dropped.
    await timeOfTap(page, 'Collapse')
  }
  await browser.close()
  await gallery.close()
  return median(times)
}

export const benchmarks: Benchmark[] = [
  {
    name: 'expanding the skipped entries of a queue of 10,000, against one of 100',
    limit: 3,
    // The first one also compiles.
    run: async () => ({ yardstick: await timeOfExpanding(100), ours: await timeOfExpanding(10_000) }),
  },
]
