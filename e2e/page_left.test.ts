import { setTimeout as pause } from 'node:timers/promises'
import { test } from 'vitest'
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
