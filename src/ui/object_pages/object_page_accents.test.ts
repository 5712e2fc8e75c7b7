/*
 * Drives the album accent against a local HTTP server that first refuses the picture and then
 * serves it, checking the colour after each stage.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { createCanvas } from '@napi-rs/canvas'
import { expect, test, vi } from 'vitest'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { Core } from '#src/core/core.ts'
import { accentOf } from './object_page_accents.ts'

givenTestApp()

test('a page takes the colour of its picture, also when that could only be had later', async () => {
  const canvas = createCanvas(20, 20)
  const context = canvas.getContext('2d')
  context.fillStyle = '#c81e28'
  context.fillRect(0, 0, 20, 20)
  let isThere = false
  const answers = vi.fn()
  const server = createServer((_, answer) => {
    answers()
    answer.writeHead(isThere ? 200 : 503).end(isThere ? canvas.toBuffer('image/png') : undefined)
  })
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  const imageUri = `http://127.0.0.1:${(server.address() as AddressInfo).port}/cover`
  const core = { api: { transformImageUri: (uri: string) => uri }, objects: { cached: () => ({ imageUri }) } }
  const page = Object.assign(new ChangeNotifier(), { albumId: 'a' })
  const accent = accentOf.album(page as never, core as unknown as Core)
  const colour = () => accent.gradientStops[0]?.color

  // Listens before the page notifies, so the news can't be missed. The accent notifies after a
  // failed try too, which is what ends this wait.
  const news = new Promise<void>(resolve => accent.addListener(resolve))
  page.notifyListeners()
  await news
  expect([answers.mock.calls.length, colour()]).toEqual([1, 'transparent'])
  isThere = true
  // The failed try has cleared `#hasImage`, so this notification makes the accent ask for the
  // picture again.
  page.notifyListeners()
  // `news` is already settled, so the second result has to be polled for.
  await expect.poll(colour).toMatch(/^#c/)
  server.close()
})
