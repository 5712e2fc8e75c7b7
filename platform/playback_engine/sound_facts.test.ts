/*
 * Checks what is read from sound files about their length, the end of their music and their codec,
 * and how unreadable ones are refused. Samples come from the end-to-end tests' folder; some are
 * cut up or altered first and written to a temporary one. Times are compared in milliseconds.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { open } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { feedback } from './media_failure.ts'
import { FileBytes, readRange } from './sound_bytes.ts'
import { readSoundFacts } from './sound_facts.ts'

let folder: string
beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'lumo-sound-'))
})
afterAll(() => rmSync(folder, { recursive: true, force: true }))

const soundAt = (name: string) => join(import.meta.dirname, '../../e2e/sounds', name)

async function factsOf(path: string, knownLength?: number) {
  // The file is closed when this function is left, so the facts must be awaited here; returning
  // the bare promise would close it while it is being read.
  await using file = await open(path)
  return await readSoundFacts({ bytes: new FileBytes(file) }, knownLength)
}

/**
 * There is one path for all, so each call overwrites what the last one wrote.
 */
function written(...parts: (string | Buffer)[]): string {
  const path = join(folder, 'sound')
  writeFileSync(path, Buffer.concat(parts.map(part => Buffer.from(part as string))))
  return path
}

test.each([
  ['its edit list is rounded to milliseconds', 'odd_end.m4a'],
  ['only the encoder’s note tells it', 'noted_end.m4a'],
])('the music of an M4A ends to the sample where %s', async (_, name) => {
  // 4003 samples at 8000 a second are 500.375 ms, so an end rounded to whole milliseconds would
  // fail.
  expect((await factsOf(soundAt(name))).musicEnd).toBeCloseTo((4003 / 8000) * 1000, 6)
})

test('an MP3 says where its music ends with something before its first frame, too', async () => {
  const tone = readFileSync(soundAt('tone.mp3'))
  // In latin1 each character is one byte, so this finds the bytes FF F3 with which a frame begins.
  // As UTF-8 they would be searched for as four others.
  const frames = tone.subarray(tone.indexOf('\xff\xf3', 0, 'latin1'))
  expect((await factsOf(written(Buffer.alloc(1500), frames))).musicEnd).toBe(1600)
})

test('an MP3 of changing bitrates that doesn’t tell its length is as long as the server says', async () => {
  expect((await factsOf(soundAt('untold.mp3'), 3000)).length).toBe(3000)
})

test('an MP3 that tells nothing of its length needn’t have come to its end to be heard', async () => {
  const tone = readFileSync(soundAt('tone.mp3'))
  const frames = tone.subarray(tone.indexOf('\xff\xf3', 0, 'latin1') + 500)
  await using file = await open(written(...Array<Buffer>(1000).fill(frames)))
  const whole = new FileBytes(file)
  // Reads that start at byte 300,000 or later fail, so the facts have to be found without the
  // file's end. The same figure below is the known length, in milliseconds.
  const answer = (range?: string) =>
    readRange(range).start < 300_000 ? whole.answer(range) : Promise.reject(new Error('It hasn’t come'))
  const facts = readSoundFacts({ bytes: { answer, release: () => {} } }, 300_000)
  expect(await facts).toMatchObject({ codec: 'mp3', length: 300_000 })
})

test('an MP3 whose encoder was ended before it noted the length is as long as its frames', async () => {
  const tone = readFileSync(soundAt('tone.mp3'))
  // Four bytes of tag and four of flags come before the number of frames, which is set to 0 here.
  tone.writeUInt32BE(0, tone.indexOf('Info') + 8)
  const path = written(tone)
  expect(await factsOf(path)).toMatchObject({ length: 1622, musicEnd: undefined })
  // A length known from elsewhere goes before the 1622 counted from the frames.
  expect((await factsOf(path, 1600)).length).toBe(1600)
})

test('a sound whose clock doesn’t begin at 0 is no longer for that', async () => {
  expect((await factsOf(soundAt('packets.mpegts'))).length).toBe(640)
})

test.each([
  ['a format that nobody here decodes', 'MAC and more of it', feedback.stoppedMissingCodec],
  ['nonsense', 'No sound at all', feedback.stoppedCorruptMedia],
])('%s is told as such', async (_, content, feedback) => {
  await expect(factsOf(written(content))).rejects.toMatchObject({ feedback })
})
