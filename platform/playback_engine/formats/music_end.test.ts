/*
 * Checks that the end of the music is found in whole sample files, and that their first few bytes
 * alone give no end and no error.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { open } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { FileBytes } from '../sound_bytes.ts'
import { readMusicEnd } from './music_end.ts'

let folder: string
beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'lumo-sound-'))
})
afterAll(() => rmSync(folder, { recursive: true, force: true }))

async function endOf(path: string, rate: number) {
  // It closes itself on return, so the result is awaited within; otherwise the file would be gone
  // while it is read.
  await using file = await open(path)
  return await readMusicEnd(new FileBytes(file), rate)
}

test.each([
  ['mp3', 22_050],
  ['ogg', 22_050],
  ['opus', 48_000],
])('a file of the format %s says where its music ends, and a broken one nothing', async (format, rate) => {
  const path = join(import.meta.dirname, `../../../e2e/sounds/tone.${format}`)
  expect(await endOf(path, rate)).toBe(1600)
  const broken = join(folder, format)
  // 3 bytes are too few even for the mark `OggS`.
  for (const size of [3, 60, 100]) {
    writeFileSync(broken, readFileSync(path).subarray(0, size))
    expect((await endOf(broken, rate)) ?? 0).toBeLessThan(1)
  }
})
