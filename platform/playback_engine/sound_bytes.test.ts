/*
 * Checks how bytes that arrive over a slow line reach readers who want a far place, and that the
 * line stops once they are released. A virtual clock replaces real waiting: each test advances it
 * and then counts the bytes read or the pieces the main line has brought.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { delay } from '#common/clock.ts'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import { IncomingBytes } from './sound_bytes.ts'

let folder: string
let clock: VirtualClock
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'lumo-sound-'))
  clock = new VirtualClock().install()
})
afterEach(() => {
  clock.restore()
  rmSync(folder, { recursive: true, force: true })
})

/**
 * Together 10,000,000 bytes, which take the line ten seconds.
 */
const pieceSize = 100_000
const pieces = 100

/** A line that brings ten pieces in a second. */
async function* line(onPiece = () => {}): AsyncGenerator<Uint8Array> {
  for (let piece = 0; piece < pieces; piece++) {
    await delay(100)
    onPiece()
    yield new Uint8Array(pieceSize)
  }
}

function incoming(more: { size?: number; from?: () => Promise<AsyncIterable<Uint8Array>> } = {}) {
  // An object, not a number, so that the tests see the count go on after it was returned.
  const come = { pieces: 0 }
  const bytes = new IncomingBytes(join(folder, 'draft'), {
    chunks: line(() => come.pieces++),
    size: undefined,
    keep: async () => false,
    abort: () => {},
    ...more,
  })
  return { bytes, come }
}

test('who reads far ahead has the line for himself; then the rest comes', async () => {
  const { bytes, come } = incoming({ size: pieces * pieceSize, from: async () => line() })
  const ahead = (await bytes.answer(`bytes=${5_000_000}-`)).arrayBuffer()
  await clock.advance(5000)
  expect((await ahead).byteLength).toBe(5_000_000)
  // The second line needs five seconds for its 50 pieces. Had the main one run beside it, about 50
  // would have come here too.
  expect(come.pieces).toBeLessThan(5)
  await clock.advance(11_000)
  expect(come.pieces).toBe(pieces)
  bytes.release()
})

test('where a far place isn’t to be had by itself, it is heard when it has come', async () => {
  const { bytes } = incoming({ size: pieces * pieceSize, from: () => Promise.reject(new Error('No ranges')) })
  const ahead = bytes.answer(`bytes=${5_000_000}-`).then(answer => answer.arrayBuffer())
  await clock.advance(11_000)
  expect((await ahead).byteLength).toBe(5_000_000)
  bytes.release()
})

test('what nobody wants any more comes no further', async () => {
  const { bytes, come } = incoming()
  await clock.advance(1000)
  bytes.release()
  // Eleven more seconds would be enough for all 100 pieces. About ten came before the release, so
  // the limit leaves room for hardly more than one on its way.
  await clock.advance(11_000)
  await settle()
  expect(come.pieces).toBeLessThan(13)
})
