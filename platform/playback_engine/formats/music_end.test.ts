import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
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

test.each([
  ['mp3', 22_050],
  ['ogg', 22_050],
  ['opus', 48_000],
])('a file of the format %s says where its music ends, and a broken one nothing', async (format, rate) => {
  const path = join(import.meta.dirname, `../../../e2e/sounds/tone.${format}`)
  expect(await readMusicEnd(new FileBytes(path), rate)).toBe(1600)
  const broken = join(folder, format)
  for (const size of [3, 60, 100]) {
    writeFileSync(broken, readFileSync(path).subarray(0, size))
    expect((await readMusicEnd(new FileBytes(broken), rate)) ?? 0).toBeLessThan(1)
  }
})
