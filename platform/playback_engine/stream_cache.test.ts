/*
 * Runs the cache on real files in a temporary folder, while the free space of the disk is whatever
 * a test puts into `disk.free`.
 */
import { mkdtempSync, readdirSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { StreamCache } from './stream_cache.ts'

let folder: string
beforeEach(() => {
  disk.free = Number.POSITIVE_INFINITY
  folder = mkdtempSync(join(tmpdir(), 'lumo-streams-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

/**
 * Hoisted, because `vi.mock` moves above the imports and its factory needs this object.
 */
const disk = vi.hoisted(() => ({ free: Number.POSITIVE_INFINITY }))
vi.mock('node:fs/promises', async load => ({
  ...(await load<object>()),
  // With blocks of one byte, `free` counts bytes. The rest of the module stays real.
  statfs: async () => ({ bavail: disk.free, bsize: 1 }),
}))

test('streams leave some room on the disk: those that were not heard for longest go', async () => {
  const cache = new StreamCache(join(folder, 'streams'))
  const keep = async (id: string, day: number) => {
    const draft = join(folder, id)
    writeFileSync(draft, Buffer.alloc(1000))
    // Renaming keeps this time, and the cache sorts by it.
    utimesSync(draft, day * 86_400, day * 86_400)
    await cache.keep(id, draft, { signalPath: '', contentSource: '' })
  }
  for (const [day, id] of ['a', 'b', 'c'].entries()) await keep(id, day)
  // Being found makes `a` the newest.
  await cache.find('a')
  // The spare room is -1500, plus 4000 in files: 2500. Newest first, `a` leaves 1500, `d` 500, `c`
  // -500, so `c` and `b` go.
  disk.free = 100 * 1024 * 1024 - 1500
  await keep('d', 3)
  const kept = ['a', 'b', 'c', 'd'].map(async id => (await cache.find(id)) !== undefined)
  expect(await Promise.all(kept)).toEqual([true, false, false, true])
})

test('what comes in leaves the last room on the disk to others, and is heard from memory', async () => {
  const draft = new StreamCache(folder).newDraft()
  await draft.append(Buffer.from('one '))
  // One byte short, and a draft is never removed to make room.
  disk.free = 100 * 1024 * 1024 - 1
  await draft.append(Buffer.from('two'))
  expect(readdirSync(folder).map(name => statSync(join(folder, name)).size)).toEqual([4])
  expect(await text(draft.read(0, draft.length))).toBe('one two')
  await draft.close()
})
