import type { Browser, BrowserContext, BrowserContextOptions, Locator, Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, beforeEach, expect } from 'vitest'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { startGallery } from '#toolkit/gallery/start_gallery.tsx'
import { rootId } from '#toolkit/protocol.ts'
import type { ScreenTree } from '#toolkit/tree/screen_tree.ts'
import { launchBrowser } from './browser.ts'
import { Hand, type Point } from './hand.ts'

/** A browser at a gallery of its own, on a fresh page for each test of the file that makes it. */
export class GalleryVisit {
  /** The phone's side. */
  tree!: ScreenTree
  context!: BrowserContext
  page!: Page

  /** The toolkit's own pages, and a person with a mouse, unless told otherwise. */
  constructor(pages?: GalleryPage[], options?: BrowserContextOptions) {
    let gallery: Awaited<ReturnType<typeof startGallery>>
    let browser: Browser
    beforeAll(async () => {
      gallery = await startGallery(0, pages)
      this.tree = gallery.tree
      browser = await launchBrowser()
    })
    afterAll(async () => {
      await browser?.close()
      await gallery?.close()
    })
    beforeEach(async () => {
      this.context = await browser.newContext({ viewport: { width: 390, height: 844 }, ...options })
      this.page = await this.context.newPage()
      await this.page.goto(gallery.address)
      await this.page
        .getByTestId(/^gallery_/)
        .first()
        .waitFor()
      // The gallery outlives the browser's page, and still shows what the test before has opened.
      if (await this.id('gallery_back').count()) await this.leave()
    })
    afterEach(() => this.context.close())
  }

  /** Without a touch, since one more on the same spot could be taken for the second half of a double tap. */
  open = async (name: string): Promise<void> => {
    await this.id(`gallery_${name}`).dispatchEvent('click')
    await this.untilSeen()
  }
  /** The page that is open: the phone may move what is in it now, and a wheel finds what it scrolls. */
  untilSeen = async (): Promise<void> => {
    await this.id('gallery_back').waitFor()
    await this.tree.nextFrame()
  }
  leave = async (): Promise<void> => {
    await this.id('gallery_back').click()
    await this.id('gallery_back').waitFor({ state: 'detached' })
  }
  id = (name: string): Locator => this.page.getByTestId(name)
  textOf = (name: string) => expect.poll(() => this.id(name).textContent())
  /** What the gallery's page says it was told last. */
  heard = (text: string | RegExp) => this.textOf('heard').toMatch(text)
  boxOf = async (name: string) => (await this.id(name).first().boundingBox())!
  /** Where it comes to rest: what still glides is elsewhere by the time that a finger gets there. */
  restingBox = async (element: Locator) => {
    await (await element.elementHandle())!.waitForElementState('stable')
    return (await element.boundingBox())!
  }

  /** Moves a finger so far within this time, however busy the machine is, and lets go while it still moves. */
  swipe = async (x: number, y: number, dx: number, dy: number, milliseconds: number): Promise<void> => {
    const touch = (kind: 'down' | 'move' | 'up', part: number) =>
      this.tree.ask(rootId, 'touch', kind, 1, x + dx * part, y + dy * part, part * milliseconds)
    await touch('down', 0)
    for (let part = 0.1; part < 1.05; part += 0.1) await touch('move', part)
    await touch('up', 1)
  }

  /** How much of the list in the window shows no rows, at the worst, from now until it rests. */
  watchGlide = (): Promise<number> =>
    this.page.evaluate(
      () =>
        new Promise<number>(resolve => {
          const scroller = document.querySelector('.e-scroll')!
          let [blank, still, offset] = [0, 0, scroller.scrollTop]
          const look = () => {
            const window = scroller.getBoundingClientRect()
            // With the room for all that is still to be built. Around it a page may have a margin.
            const list = scroller.querySelector('.lazy-lines')!.getBoundingClientRect()
            const [top, bottom] = [Math.max(window.top, list.top), Math.min(window.bottom, list.bottom)]
            const rows = scroller.querySelectorAll('.e-lazy_row:not([hidden])')
            const [first, last] = [rows[0], rows[rows.length - 1]].map(row => row!.getBoundingClientRect())
            blank = Math.max(blank, first!.top - top, bottom - last!.bottom)
            still = scroller.scrollTop === offset ? still + 1 : 0
            offset = scroller.scrollTop
            if (still > 12) resolve(blank)
            else requestAnimationFrame(look)
          }
          requestAnimationFrame(look)
        }),
    )

  drag = (from: Point, to: Point): Promise<void> => new Hand(this.page).drag(from, to)
}
