import { isDeepStrictEqual } from 'node:util'
import { vi } from 'vitest'
import { defaultSettings } from '#dev_server/settings.ts'
import type { PlainPage } from './webkit.ts'

export interface Point {
  x: number
  y: number
}

/** Runs in the page: the middle of the first element of this kind that says this, with nothing above it. */
function seenPlace([css, text]: [css: string, text: string]): Point | undefined {
  for (const element of document.querySelectorAll(css)) {
    const box = element.getBoundingClientRect()
    const middle = { x: box.x + box.width / 2, y: box.y + box.height / 2 }
    const says = `${element.getAttribute('aria-label')} ${element.textContent}`.includes(text)
    if (says && element.contains(document.elementFromPoint(middle.x, middle.y))) return middle
  }
  return
}

/** Runs in the form of the maker's cloud. */
function sendSignIn({ email, password }: { email: string; password: string }): void {
  document.querySelector<HTMLInputElement>('#email')!.value = email
  document.querySelector<HTMLInputElement>('#password')!.value = password
  // The page goes by that, and its answer has to be out before.
  setTimeout(() => document.querySelector('button')!.click(), 100)
}

/** Uses a page with a mouse, in any browser. */
export class Hand {
  readonly page: PlainPage

  constructor(page: PlainPage) {
    this.page = page
  }

  /** Once it rests. */
  placeOf(css: string, text = ''): Promise<Point> {
    let before: Point | undefined
    return vi.waitFor(async () => {
      const place = await this.page.evaluate(seenPlace, [css, text] as [string, string])
      const rests = place && isDeepStrictEqual(place, before)
      before = place
      if (!rests) throw new Error(`Nobody can touch ${css} ${text}`)
      return place
    })
  }

  async tap(css: string, text?: string): Promise<void> {
    const { x, y } = await this.placeOf(css, text)
    await this.page.mouse.click(x, y)
  }

  tapId = (id: string, text?: string): Promise<void> => this.tap(`[data-testid=${id}]`, text)

  /** With the mouse's button held down, and a rest before it lets go. */
  async drag(from: Point, to: Point): Promise<void> {
    const { mouse } = this.page
    await mouse.move(from.x, from.y)
    await mouse.down()
    for (let step = 1; step <= 12; step++) {
      await mouse.move(from.x + ((to.x - from.x) * step) / 12, from.y + ((to.y - from.y) * step) / 12)
      await this.page.waitForTimeout(16)
    }
    await this.page.waitForTimeout(150)
    await mouse.up()
  }

  /** A new user signs in, and comes to the main application. */
  async signIn(password: string): Promise<void> {
    await this.tapId('onboarding_terms_accept')
    await this.tapId('onboarding_login')
    const email = defaultSettings.accounts[0]!.email
    await vi.waitFor(() => this.page.frames().at(-1)!.evaluate(sendSignIn, { email, password }))
    await this.tapId('onboarding_core_connect')
    await this.tapId('profile_tile')
    await this.placeOf('[role=tab]')
  }
}
