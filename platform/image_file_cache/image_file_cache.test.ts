import { execFileSync } from 'node:child_process'
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import { ImageFetchError, ImageFileCache, imageExtensionOf, validityOf } from './image_file_cache.ts'

const hour = 3_600_000
let home = ''
let time: VirtualClock
const caches: ImageFileCache[] = []
const asked: string[] = []
let answer = { status: 200, headers: {} as Record<string, string> }

beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'lumo-'))
  process.env['LUMO_HOME'] = home
  time = new VirtualClock().install()
  asked.length = 0
  answer = {
    status: 200,
    headers: { 'cache-control': 'max-age=3600', etag: '1', 'content-type': 'image/png' },
  }
})
afterEach(() => {
  for (const cache of caches.splice(0)) cache.close()
  time.restore()
  delete process.env['LUMO_HOME']
  rmSync(home, { recursive: true })
})

function openCache(maximumFiles = 3): ImageFileCache {
  const cache = new ImageFileCache({
    name: 'images',
    directory: join(home, 'images'),
    maximumFiles,
    async fetch(url, headers) {
      asked.push(`${url} ${headers['if-none-match'] ?? ''}`.trim())
      const { status, headers: answered } = answer
      return { status, header: name => answered[name], bytes: Buffer.from(`${url} ${asked.length}`) }
    },
  })
  caches.push(cache)
  return cache
}
const read = (file: { path: string } | undefined) => file && readFileSync(file.path, 'utf8')

test('an image is fetched once, and is there after a restart', async () => {
  const cache = openCache()
  const files = await Promise.all([cache.getImageFile('a', 'key'), cache.getImageFile('a', 'key')])
  expect(files.map(read)).toEqual(['a 1', 'a 1'])
  expect(files[0]?.path).toMatch(/\.png$/)
  expect([cache.isInMemory('key'), cache.isInMemory('a')]).toEqual([true, false])
  const restarted = openCache()
  expect(read(await restarted.getFileFromCache('key'))).toBe('a 1')
  rmSync(join(home, 'images'), { recursive: true })
  expect(await restarted.getFileFromCache('key')).toBeUndefined()
  const again = await restarted.getImageFile('a', 'key')
  expect(read(again)).toBe('a 2')
  writeFileSync(again.path, '')
  expect(read(await restarted.getImageFile('a', 'key'))).toBe('a 3')
})

test('an old image is shown at once and renewed for the next time', async () => {
  const cache = openCache()
  await cache.getImageFile('a')
  await time.advance(2 * hour)
  answer.status = 304
  expect(read(await cache.getImageFile('a'))).toBe('a 1')
  await settle()
  await cache.getImageFile('a')
  expect(asked).toEqual(['a', 'a 1'])

  await time.advance(2 * hour)
  answer.status = 500
  await cache.getImageFile('a')
  await settle()
  answer.status = 200
  expect(read(await cache.getImageFile('a'))).toBe('a 1')
  await vi.waitFor(async () => expect(read(await cache.getFileFromCache('a'))).toBe('a 4'))
  expect(readdirSync(join(home, 'images'))).toHaveLength(1)
})

test.each([
  ['the server has none', { status: 404, headers: {} }],
  ["a hotel's login page", { status: 200, headers: { 'content-type': 'text/html; charset=utf-8' } }],
])('an answer that is no image is a failure and not kept: %s', async (_, other) => {
  const cache = openCache()
  answer = other
  await expect(cache.getImageFile('a')).rejects.toThrow(ImageFetchError)
  expect(await cache.storedKeys()).toEqual([])
})

test('what has not been used for longest makes room', async () => {
  const cache = openCache()
  for (const url of ['a', 'b', 'c']) await cache.getImageFile(url)
  await cache.getFileFromCache('a')
  await cache.getImageFile('d')
  expect(await cache.storedKeys()).toEqual(['c', 'a', 'd'])
  await time.advance(31 * 24 * hour)
  await cache.getImageFile('e')
  cache.emptyMemoryCache()
  expect(await cache.storedKeys()).toEqual(['e'])
  await cache.emptyCache()
  expect([cache.memoryKeyCount, readdirSync(join(home, 'images'))]).toEqual([0, []])
})

test('without a readable index the cache begins anew, and without any it still fetches', async () => {
  const report = vi.spyOn(console, 'error').mockImplementation(() => {})
  const index = join(home, 'database/images.db')
  await openCache().getImageFile('a')
  for (const cache of caches.splice(0)) cache.close()
  writeFileSync(index, readFileSync(index).fill(7, 4096))
  expect(await openCache().storedKeys()).toEqual([])
  expect(existsSync(join(home, 'images'))).toBe(false)
  for (const cache of caches.splice(0)) cache.close()
  rmSync(index)
  mkdirSync(index)
  expect(read(await openCache().getImageFile('a'))).toBe('a 2')
  expect(report).toHaveBeenCalledTimes(2)
  report.mockRestore()
})

test('an index that can’t be read at one start costs no image', async () => {
  const report = vi.spyOn(console, 'error').mockImplementation(() => {})
  await openCache().getImageFile('a')
  for (const cache of caches.splice(0)) cache.close()
  const index = join(home, 'database/images.db')
  renameSync(index, `${index}.away`)
  mkdirSync(index)
  openCache().close()
  caches.length = 0
  rmSync(index, { recursive: true })
  renameSync(`${index}.away`, index)
  expect(read(await openCache().getFileFromCache('a'))).toBe('a 1')
  report.mockRestore()
})

test('on a full disk, images that were kept stay, and others are shown all the same', async () => {
  await openCache().getImageFile('a')
  for (const cache of caches.splice(0)) cache.close()
  const program = `
    import { ImageFileCache } from '${import.meta.dirname}/image_file_cache.ts'
    const cache = new ImageFileCache({
      name: 'images',
      directory: '${join(home, 'images')}',
      fetch: async url => ({ status: 200, header: () => undefined, bytes: Buffer.from(url) }),
    })
    for (const url of ['a', 'b']) console.log(String((await cache.getImage(url)).bytes))`
  const command = 'ulimit -f 0; exec "$0" --input-type=module -e "$1" 2>/dev/null'
  const shown = execFileSync('bash', ['-c', command, process.execPath, program], { encoding: 'utf8' })
  expect(shown).toBe('a 1\nb\n')
  expect(read(await openCache().getFileFromCache('a'))).toBe('a 1')
})

test('headers tell how long an image is valid and of what kind it is', () => {
  expect([undefined, 'public, Max-Age=60', 'no-cache', 'max-age=x'].map(validityOf)).toEqual([
    168 * hour,
    60_000,
    0,
    168 * hour,
  ])
  expect(['image/JPEG; q=1', 'text/html', undefined].map(imageExtensionOf)).toEqual(['.jpg', '', ''])
})
