/*
 * A loop inside the page looks at every frame how much of the window rows cover, while the mouse
 * is moved from here. The two run side by side and end separately.
 */
import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'playwright-core'

/** Drags the thumb of the scroll bar through the whole list; the longest time, in milliseconds, that half of the page is bare. */
export async function timeWithoutRows(page: Page, list: string, row: string): Promise<number> {
  await page.mouse.move(195, 500)
  await page.mouse.wheel(0, 300)
  await wait(150)
  const thumb = (await page.getByTestId('scroll_thumb').last().boundingBox())!
  const [x, y] = [thumb.x + thumb.width / 2, thumb.y + thumb.height / 2]
  // Not awaited yet, since the loop has to watch during the drag. It runs for 2,500 ms; the 80
  // steps below wait 1,600 ms in all.
  const measured = page.evaluate(
    async ([list, row]) => {
      const rows = new Function(`return ${list}.querySelectorAll('[data-testid=${row}]')`)
      const [top, bottom] = [130, 770]
      let [longest, since] = [0, performance.now()]
      for (const end = since + 2500; performance.now() < end; ) {
        await new Promise(requestAnimationFrame)
        let covered = 0
        for (const row of rows()) {
          const bounds = row.getBoundingClientRect()
          covered += Math.max(0, Math.min(bounds.bottom, bottom) - Math.max(bounds.top, top))
        }
        // More than 320 of the 640 pixels must be covered to restart the clock: five whole rows of
        // 64 aren't enough.
        if (covered > (bottom - top) / 2) since = performance.now()
        longest = Math.max(longest, performance.now() - since)
      }
      return longest
    },
    [list, row] as const,
  )
  await page.mouse.move(x, y)
  await page.mouse.down()
  for (let step = 0; step < 80; step++) {
    await page.mouse.move(x, y + step * 6)
    await wait(20)
  }
  await page.mouse.up()
  return measured
}
