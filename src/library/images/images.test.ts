/*
 * Tests how image addresses and sizes are worked out, how the image cache falls back to downloaded
 * artwork, and how a palette is drawn from a picture. The palette test fetches over real HTTP from
 * a server on this machine. What a test opens or changes it undoes through `endings`, which run
 * after each test, even a failed one.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { createCanvas } from '@napi-rs/canvas'
import { afterEach, expect, test } from 'vitest'
import { phoneControl } from '#platform/phone.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { ImageHelpers } from './image_helpers.ts'
import { buildPaletteFromImageUri } from './image_palette.ts'
import { ImageEndpointUnknownException, UriImageCacheManager } from './uri_image_cache_manager.ts'

givenTestApp()
const endings: (() => void)[] = []
afterEach(() => {
  // Taking the endings out of the list keeps them from running again after the next test.
  for (const end of endings.splice(0)) end()
})

test('sizes and ratios are filled in', () => {
  const both = 'api:image/x/__TARN_IMAGE_SIZE_ASPECT__'
  expect(ImageHelpers.populateImageSpec(both, { size: 512, aspectRatio: '1by1' })).toBe(
    'api:image/x/1by1_512',
  )
  expect(() => ImageHelpers.populateImageSpec(both, { size: 512 })).toThrow(
    `invalid UriImage: ${both} requires an aspect ratio`,
  )
  expect(ImageHelpers.populateImageSpec(both, { size: 512, allowsMissingAspectRatio: true })).toBe(
    'api:image/x/512',
  )
  expect(ImageHelpers.cacheKeyForImageUriWithSpec('core', 'x/__TARN_IMAGE_SIZE__', { size: 64 })).toBe(
    'core:x/64',
  )
  expect(ImageHelpers.scopedCacheKey(undefined, 'x')).toBeUndefined()
})

// The smaller side counts and is rounded up to a power of two: 300 gives 512, while 1500 gives
// 2048 and is capped at 1024. Without a side, or with one of 0, the usual 512 is doubled for the
// screen.
test.each([
  [{ width: 300, height: 500 }, 512],
  [{ width: 1500 }, 1024],
  [{ width: 64 }, 64],
  [{ height: 65 }, 128],
  [{}, 1024],
  [{ width: 0, height: 5 }, 1024],
])('a box of %o gets an image of %d', (box, size) => {
  // 2.75 is floored to 2, which makes the usual size 1024 in the last two cases.
  phoneControl.window.report({ pixelRatio: 2.75 })
  endings.push(() => phoneControl.window.reset())
  expect(ImageHelpers.resolveImageSize(box)).toBe(size)
})

test('an address without an endpoint is served from the caches alone', async () => {
  const images = new UriImageCacheManager()
  endings.push(() => images.close())
  const failure = await images.getImageFile('api:x', 'core:x').catch(error => error)
  expect(String(failure)).toBe('ImageEndpointUnknownException: no file on disk for core:x, and no endpoint')
  expect(failure).toBeInstanceOf(ImageEndpointUnknownException)
  const downloaded = { key: 'core:x', url: 'x', path: 'x', validTill: 0, eTag: undefined }
  // Answers for the one key only, so getting this very object back shows that the scoped key was
  // asked for.
  images.downloadedArtwork = { getFileFromCache: async key => (key === 'core:x' ? downloaded : undefined) }
  expect(await images.getImageFile('api:x', 'core:x')).toBe(downloaded)
})

test('the colours of a picture are found, the most frequent first', async () => {
  const canvas = createCanvas(200, 100)
  const context = canvas.getContext('2d')
  context.fillStyle = '#14145c'
  context.fillRect(0, 0, 200, 100)
  context.fillStyle = '#c81e28'
  // Covers the top 30 of 100 rows, leaving the dark blue the more frequent colour, at 70%.
  context.fillRect(0, 0, 200, 30)
  const server = createServer((_, answer) => answer.end(canvas.toBuffer('image/png')))
  // Port 0 lets the system choose a free one, which is known only once the server listens.
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  endings.push(() => server.close())
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/cover`
  const palette = await buildPaletteFromImageUri(url)
  expect(palette?.colors.slice(0, 2)).toEqual([palette?.darkVibrant, palette?.vibrant])
  expect([palette?.darkVibrant, palette?.vibrant].map(color => color?.slice(0, 2))).toEqual(['#1', '#c'])
  expect(await buildPaletteFromImageUri('http://127.0.0.1:1/')).toBeUndefined()
})
