/*
 * Sends sample files and ones built or damaged here through `playable` and compares the bytes that
 * come out. The WAV made of the lossless M4A is checked against a hash and then serves as the
 * measure for the damaged files and the AIFF. What `open` gives is noted together with its file
 * handle, so that after each test all of it can be released.
 */
import { createHash } from 'node:crypto'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { type FileHandle, open as openFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { Draft } from '../draft.ts'
import { everythingFrom, FileBytes, partOf, readRange, type SoundBytes } from '../sound_bytes.ts'
import { findFlacFrame, flacOf } from './flac.ts'
import { playable, type ReadableSound } from './playable.ts'

let folder: string
beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'lumo-sound-'))
})
afterAll(() => rmSync(folder, { recursive: true, force: true }))

const opened = new Map<ReadableSound, FileHandle>()
afterEach(() => {
  for (const [{ bytes }, file] of opened) {
    // Nothing is awaited between this and the check, so the file must count as closed as soon as
    // this returns.
    bytes.release()
    // One that is forgotten open ends the whole process.
    expect(file.fd).toBe(-1)
  }
  opened.clear()
})

async function open(path: string): Promise<ReadableSound> {
  const file = await openFile(path)
  const found = await playable(new FileBytes(file), () => new Draft(join(folder, 'draft')))
  opened.set(found, file)
  return found
}

async function read(bytes: SoundBytes, start = 0): Promise<Buffer> {
  return Buffer.concat(await Array.fromAsync(everythingFrom(bytes, start)))
}

/** Of 24 bits and two channels, in one frame and a part of another. */
const losslessPath = join(import.meta.dirname, '../../../e2e/sounds/lossless.m4a')
const headSize = 44

test('lossless M4A becomes a WAV of the same samples, from anywhere', async () => {
  const { bytes, codec } = await open(losslessPath)
  expect(codec).toBe('alac')
  const wav = await read(bytes)
  expect(createHash('md5').update(wav.subarray(headSize)).digest('hex')).toBe(
    '63205673ac15ed9e57ede17ec45f486e',
  )
  // One within the head, one between the two channels of a sample (957 bytes behind the head, at 6
  // bytes for both), the first byte of the second frame, and the last byte of all.
  for (const start of [20, 1001, 4096 * 6 + headSize, wav.length - 1])
    expect((await read(bytes, start)).equals(wav.subarray(start))).toBe(true)
})

test.each([
  ['without any channel', 0, 0xe0],
  ['with too large numbers', 4, 0xff],
])('of a lossless M4A with a damaged frame %s, the rest stays as it is', async (_, place, value) => {
  const wav = await read((await open(losslessPath)).bytes)
  const file = readFileSync(losslessPath)
  // The content begins right behind the four letters of the mark, so this hits the first frame and
  // leaves the second whole.
  file[file.indexOf('mdat') + 4 + place] = value
  const path = join(folder, 'damaged.m4a')
  writeFileSync(path, file)
  const damaged = await read((await open(path)).bytes)
  const second = headSize + 4096 * 6
  // The broken frame becomes silence of its full length, 4096 * 6 = 24,576 bytes, so the second
  // one keeps its place.
  expect(damaged.subarray(headSize, second).equals(Buffer.alloc(4096 * 6))).toBe(true)
  expect(damaged.subarray(second).equals(wav.subarray(second))).toBe(true)
})

test('a lossless M4A whose frames claim to be of any length fills no memory', async () => {
  const file = readFileSync(losslessPath)
  // The length of a frame in samples. At 6 bytes each, room for one such frame would take 300 MB.
  file.writeUInt32BE(50_000_000, file.lastIndexOf('alac') + 8)
  const path = join(folder, 'damaged.m4a')
  writeFileSync(path, file)
  expect((await open(path)).codec).toBeUndefined()
})

test('an AIFF becomes a WAV of the same samples, from anywhere', async () => {
  const wav = await read((await open(losslessPath)).bytes)
  // A copy, as the next line turns the bytes round in place and `wav` is still compared with
  // below.
  const samples = Buffer.from(wav.subarray(headSize))
  // A WAV has the lowest byte of a number first, an AIFF the highest.
  for (let at = 0; at < samples.length; at += 3) samples.subarray(at, at + 3).reverse()
  const chunk = (type: string, content: Buffer) => {
    const head = Buffer.from(`${type}size`)
    head.writeUInt32BE(content.length, 4)
    return Buffer.concat([head, content, Buffer.alloc(content.length % 2)])
  }
  // Two channels, 4800 samples of 24 bits, and 16,000 Hz as a number of 80 bits.
  const facts = Buffer.from('0002000012c00018400cfa00000000000000', 'hex')
  // The name is one byte long and is filled up to two, which its size doesn't count; who forgets
  // that byte misses the chunk behind it.
  const chunks = [chunk('NAME', Buffer.from('A')), chunk('COMM', facts)]
  const path = join(folder, 'sound.aiff')
  const sound = chunk('SSND', Buffer.concat([Buffer.alloc(8), samples]))
  writeFileSync(path, chunk('FORM', Buffer.concat([Buffer.from('AIFF'), ...chunks, sound])))
  const { bytes, codec } = await open(path)
  expect(codec).toBe('aiff')
  for (const start of [0, 1001]) expect((await read(bytes, start)).equals(wav.subarray(start))).toBe(true)
})

test('nobody looks for the sound of an AIFF through endless zeros', async () => {
  const size = 20_000_000
  let looks = 0
  const bytes: SoundBytes = {
    async answer(range) {
      looks++
      const { start, last } = readRange(range)
      const part = Buffer.alloc(Math.min(size, last + 1) - start)
      if (start === 0) part.write('FORMsizeAIFF')
      return partOf(start, start + part.length, size, [part])
    },
    release: () => {},
  }
  expect((await playable(bytes, () => new Draft(''))).codec).toBeUndefined()
  // Eight zeros read as the head of an empty chunk, so going from one to the next up to the end
  // would take 2,500,000 steps.
  expect(looks).toBeLessThan(500)
})

test('a FLAC in Ogg becomes a plain one that knows its length', async () => {
  const { bytes, codec } = await open(join(import.meta.dirname, '../../../e2e/sounds/tone_flac.ogg'))
  expect(codec).toBe('flac')
  const flac = await read(bytes)
  // Copied, since the buffer behind a `Buffer` may hold other things in front. 8 bytes are left
  // out: the mark `fLaC` and the head of the first block.
  const head = new DataView(new Uint8Array(flac.subarray(8)).buffer)
  const { sampleRate, length, first } = flacOf(head, 42)
  expect([sampleRate, length]).toEqual([8000, 12_800])
  expect(findFlacFrame(new DataView(new Uint8Array(flac).buffer), flacOf(head, first))).toEqual({
    at: 42,
    sample: 0,
  })
})
