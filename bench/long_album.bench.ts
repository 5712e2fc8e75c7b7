import { setTimeout as wait } from 'node:timers/promises'
import type { Benchmark } from './benchmark.ts'
import { median, openTab, type Visit, visit } from './visits.ts'

/**
 * Opens and closes the page of a book with so many chapters. Milliseconds for which the phone's main thread works
 * meanwhile, and answers no other tap.
 */
async function workOfOpening({ phone, page }: Visit, chapters: number): Promise<number> {
  const before = await phone.run(() => process.threadCpuUsage())
  // A hint may lie over it.
  await page
    .getByTestId('album_row')
    .filter({ hasText: `of ${chapters} chapters` })
    .dispatchEvent('click')
  await page.getByTestId('track_row').first().waitFor()
  // What the phone has stored is shown first. Then the server answers.
  await wait(4000)
  const { user, system } = await phone.run((_, before) => process.threadCpuUsage(before), before)
  await page.goBack()
  await page.getByTestId('track_row').first().waitFor({ state: 'detached' })
  return (user + system) / 1000
}

export const benchmarks: Benchmark[] = [
  {
    name: 'opening an album of 400 tracks for the second time, against one of 12',
    limit: 3,
    async run() {
      const reader = await visit(1000, 0, 'library_with_audiobooks.ts')
      const { page } = reader
      await openTab(reader, 'my_music')
      await page.getByTestId('library_tile_albums').click()
      await page.getByTestId('albumbrowser_search').click()
      await page.locator('input:visible').last().fill('chapters')
      const times: Record<number, number[]> = { 12: [], 400: [] }
      for (let round = 0; round < 5; round++) {
        for (const chapters of [12, 400]) {
          const time = await workOfOpening(reader, chapters)
          if (round > 0) times[chapters]!.push(time)
        }
      }
      return { ours: median(times[400]!), yardstick: median(times[12]!) }
    },
  },
]
