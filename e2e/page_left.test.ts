import { setTimeout as pause } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { PhoneVisit } from './phone_visit.ts'

const visit = new PhoneVisit()

test('music goes on when its page is loaded anew while a track comes in, and when that page comes back', async () => {
  await visit.arrive()
  const [, second, third] = await visit.playAlbum()
  const { page, phone } = visit
  const next = () => phone.run(({ transport }) => transport.next())
  await page.route(/\/sound\//, async route => {
    await pause(1500)
    await route.continue().catch(() => {})
  })
  await Promise.all([page.waitForRequest(/\/sound\//), next()])
  await page.reload()
  await visit.untilHeard(second)
  await visit.untilPlaying(second)

  // As browsers do it that keep a page for a step back.
  const tell = (type: string) =>
    page.evaluate(type => void dispatchEvent(new PageTransitionEvent(type, { persisted: true })), type)
  await Promise.all([page.waitForRequest(/\/sound\//), next()])
  await tell('pagehide')
  await tell('pageshow')
  await visit.untilHeard(third)
  await visit.untilPlaying(third)
})

/** For `addInitScript`: finds what Firefox keeps when it leaves, which is seen nowhere but in its memory. */
function watchKept(): void {
  const followed = new Map<ResizeObserver, Set<Element>>()
  const { observe, unobserve, disconnect } = ResizeObserver.prototype
  Object.assign(ResizeObserver.prototype, {
    observe(this: ResizeObserver, target: Element) {
      followed.set(this, (followed.get(this) ?? new Set()).add(target))
      observe.call(this, target)
    },
    unobserve(this: ResizeObserver, target: Element) {
      followed.get(this)?.delete(target)
      unobserve.call(this, target)
    },
    disconnect(this: ResizeObserver) {
      followed.delete(this)
      disconnect.call(this)
    },
  })
  const endedTooSoon = new Set<Element>()
  const { cancel } = Animation.prototype
  Animation.prototype.cancel = function () {
    const { target } = this.effect as KeyframeEffect
    if (target?.isConnected) queueMicrotask(() => target.isConnected || endedTooSoon.add(target))
    cancel.call(this)
  }
  const kept = () =>
    [...followed.values(), endedTooSoon].flatMap(all => [...all].filter(it => !it.isConnected))
  Object.assign(window, { kept: () => kept().map(({ className }) => className) })
}

test('nothing is kept of pages that were left', async () => {
  const { page, tap } = visit
  await page.addInitScript(watchKept)
  await visit.arrive()
  await tap('my_music')
  await tap('library_tile_albums')
  await page.getByTestId('album_row').filter({ hasText: 'The Attic' }).click()
  await page.getByTestId('album_play').waitFor()
  await page.goBack()
  await page.getByTestId('album_play').waitFor({ state: 'detached' })
  expect(await page.evaluate(() => (window as unknown as { kept: () => string[] }).kept())).toEqual([])
})
