import { beforeEach, expect, test } from 'vitest'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { ConnectivityReader } from '#src/connectivity/port/connectivity_reader.ts'
import { UriImageCacheManager } from '#src/library/images/uri_image_cache_manager.ts'
import { ArtworkCache, type ArtworkOptions } from './artwork_cache.ts'

const cover = 'api:images/1?size=__TARN_IMAGE_SIZE__'

givenTestApp()
let connectivity: { isOnline: boolean; cacheScope: string | undefined }
let images: UriImageCacheManager
let artwork: ArtworkCache
let doesAnswer: boolean
beforeEach(() => {
  doesAnswer = true
  connectivity = { isOnline: true, cacheScope: 'server' }
  images = new UriImageCacheManager(async url => ({
    status: doesAnswer ? 200 : 500,
    header: () => undefined,
    bytes: Buffer.from(url.replace(/.*=/, '')),
  }))
  artwork = new ArtworkCache(
    {
      connectivity: {
        ...({} as ConnectivityReader),
        // A getter, since a plain value would be copied once and miss what a test changes later.
        get isOnline() {
          return connectivity.isOnline
        },
        get cacheScope() {
          return connectivity.cacheScope
        },
        imageUrlOf: address => address.replace('api:', 'http://home/'),
      },
    },
    images,
  )
  return () => images.close()
})

/** The size of what comes back, and whether it is said to be the wanted one. */
async function get(options?: ArtworkOptions): Promise<unknown> {
  const image = await artwork.getImage(cover, options)
  return image && [Number(Buffer.from(image.bytes).toString()), image.isExactSize]
}

test('online, the wanted size is fetched unless the largest is at hand', async () => {
  expect(await get()).toEqual([512, true])
  expect(await get({ size: 1024 })).toEqual([1024, true])
  // Relies on the call before, which left 1024 in memory: without it 256 would be fetched.
  expect(await get({ size: 256 })).toEqual([1024, false])
  expect(await get({ size: 256, preferExactSize: true })).toEqual([256, true])
})

test('without an answer, the largest size on the phone will do', async () => {
  await get({ size: 128 })
  doesAnswer = false
  expect(await get({ size: 512 })).toEqual([128, false])
  connectivity.isOnline = false
  expect(await get({ size: 512, preferExactSize: true })).toEqual([128, false])
  expect(await get({ size: 128 })).toEqual([128, true])
  // The scope is part of the key, so the 128 stored under "server" isn't found here.
  connectivity.cacheScope = 'another server'
  expect(await get()).toBeUndefined()
  connectivity.cacheScope = undefined
  expect(await get()).toBeUndefined()
})

test('a picture that comes in several ratios needs one', async () => {
  const template = 'api:images/1/__TARN_IMAGE_SIZE_ASPECT__'
  await expect(artwork.getImageData(template)).rejects.toThrow('requires an aspect ratio')
  const bytes = await artwork.getImageData(template, { aspectRatio: '1by1' })
  expect(Buffer.from(bytes!).toString()).toBe('http://home/images/1/1by1_512')
})
