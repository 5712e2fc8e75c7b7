import type { Page } from 'playwright-core'

/**
 * Clicks an element of the page and waits until `isDone`, there, says so; milliseconds with the layout that follows.
 */
export function timeOfClick(page: Page, testID: string, isDone: string): Promise<number> {
  return page.evaluate(
    ([testID, isDone]) =>
      new Promise<number>((resolve, reject) => {
        const patience = setTimeout(() => reject(new Error(`Nothing came of a click on ${testID}`)), 60_000)
        const test = new Function(`return ${isDone}`)
        const clicked = document.querySelector<HTMLElement>(`[data-testid=${testID}]`)!
        const observer = new MutationObserver(() => {
          if (!test()) return
          observer.disconnect()
          // It would keep the clicked element, and with that a page that has been closed.
          clearTimeout(patience)
          document.body.getBoundingClientRect()
          clicked.getBoundingClientRect()
          resolve(performance.now() - start)
        })
        observer.observe(document.body, { childList: true, subtree: true, characterData: true })
        const start = performance.now()
        clicked.click()
      }),
    [testID, isDone] as const,
  )
}
