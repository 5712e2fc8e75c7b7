/*
 * Tries `IncomingBytes` on real files in a temporary folder, while a virtual clock moves only as a
 * test advances it. `incoming` sets up a download whose default line brings ten pieces a second,
 * so a whole sound takes ten seconds, and a test replaces what it wants to be different. Most
 * expectations are sums in that time: how many bytes have come by then, over how many open lines.
 */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { open } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { delay } from '#common/clock.ts'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import { Draft } from './draft.ts'
import { type Incoming, IncomingBytes } from './incoming_bytes.ts'
import { MediaFailure } from './media_failure.ts'
import { everythingFrom } from './sound_bytes.ts'

let folder: string
let clock: VirtualClock
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'lumo-sound-'))
  clock = new VirtualClock().install()
})
afterEach(async () => {
  // What was released closes its file when the next piece comes.
  await clock.advance(1000)
  clock.restore()
  rmSync(folder, { recursive: true, force: true })
})

const pieceSize = 100_000
const pieces = 100

/** A line that brings ten pieces in a second. */
async function* line(onPiece = () => {}, start = 0): AsyncGenerator<Uint8Array> {
  // The body of a generator begins with the first reading, so `lines` counts what is being read,
  // not what has merely been made. Hanging up runs the `finally`.
  lines++
  try {
    for (let at = start; at < pieces * pieceSize; at += pieceSize) {
      await delay(100)
      onPiece()
      yield new Uint8Array(pieceSize)
    }
  } finally {
    lines--
  }
}
/** That are open. */
let lines = 0

function incoming(more: Partial<Incoming> = {}) {
  const come = { pieces: 0 }
  // Where a test brings its own `chunks`, the default line is made but never begun, and adds
  // nothing to `come`.
  const bytes = new IncomingBytes(new Draft(join(folder, 'draft')), {
    chunks: line(() => come.pieces++),
    size: undefined,
    keep: async () => false,
    abort: () => {},
    ...more,
  })
  return { bytes, come }
}

test('who reads far ahead has the line for himself; then the rest comes', async () => {
  const from = async (start: number) => line(() => come.pieces++, start)
  const { bytes, come } = incoming({ size: pieces * pieceSize, from })
  const ahead = (await bytes.answer(`bytes=${5_000_000}-`)).arrayBuffer()
  await clock.advance(4000)
  // The one left is the far reader's. The download has closed its own line, as `from` lets it
  // begin again later.
  expect(lines).toBe(1)
  await clock.advance(1000)
  expect((await ahead).byteLength).toBe(5_000_000)
  // Fifty pieces are the far reader's 5,000,000 bytes, so the download itself got fewer than five
  // before it gave way.
  expect(come.pieces).toBeLessThan(55)
  // Whoever goes back doesn't wait for that.
  const back = (await bytes.answer(`bytes=${400_000}-${1_000_000}`)).arrayBuffer()
  // The download looks every half second whether the far reader is done, then calls `from` for the
  // place where it stopped.
  await clock.advance(2000)
  expect((await back).byteLength).toBe(600_001)
  await clock.advance(11_000)
  expect(bytes.part).toBe(1)
  bytes.release()
})

test('who has looked far ahead holds up nobody who waits for what comes next, and who has enough not the rest', async () => {
  const { bytes } = incoming({ size: pieces * pieceSize, from: async start => line(undefined, start) })
  const read = async (range: string) => (await bytes.answer(range)).arrayBuffer()
  // As the index at the end of an M4A, once for its facts, and once beside its music.
  await Promise.all([read('bytes=9000000-'), clock.advance(1000)])
  // Left unawaited, this reading still wants the line when the next one begins at byte 0. That one
  // has to take precedence as soon as it waits for a byte that hasn't come.
  void read('bytes=9000000-')
  expect(await Promise.race([read('bytes=0-2000000'), clock.advance(4000)])).toBeDefined()
  const far = (await bytes.answer('bytes=5000000-')).body!.getReader()
  // One chunk a second is less than the line could bring. While a chunk lies ready, `#readAhead`
  // takes its wish back, so the download goes on in between and is whole after these twenty
  // seconds.
  for (let seconds = 0; seconds < 20; seconds++) await Promise.all([far.read(), clock.advance(1000)])
  expect(bytes.part).toBe(1)
  bytes.release()
})

test('a FLAC in Ogg is translated no further while somebody waits for a far place of it', async () => {
  const { bytes: ogg } = incoming({ size: pieces * pieceSize, from: async start => line(undefined, start) })
  const flac = new IncomingBytes(new Draft(join(folder, 'flac')), {
    chunks: everythingFrom(ogg, 0),
    size: undefined,
    ogg,
    keep: async () => false,
    // Releasing the FLAC before it is whole calls this, so the test needs no release of its own
    // for the Ogg.
    abort: () => ogg.release(),
  })
  const far = (await ogg.answer('bytes=5000000-')).arrayBuffer()
  await clock.advance(5000)
  expect([(await far).byteLength, ogg.part < 0.05]).toEqual([5_000_000, true])
  flac.release()
})

// In the first case `#ahead` gives up at once and the reader waits like any other. In the second
// `from` never settles, and the race ends when the download itself reaches byte 5,000,000.
test.each([
  ['isn’t to be had by itself', () => Promise.reject(new Error('No ranges'))],
  // As from a server that takes one call at a time.
  ['comes sooner than by itself', () => new Promise<never>(() => {})],
])('where a far place %s, it is heard when it has come', async (_, from) => {
  const { bytes } = incoming({ size: pieces * pieceSize, from })
  const ahead = bytes.answer(`bytes=${5_000_000}-`).then(answer => answer.arrayBuffer())
  await clock.advance(11_000)
  expect((await ahead).byteLength).toBe(5_000_000)
  bytes.release()
})

// A refusal casts doubt on the address only when that was granted more than 30 seconds ago. The
// download then hangs up after its next piece and calls `from` for its own place: in the second
// row that works and it goes on, in the last two it fails and the reader hears of it.
test.each([
  ['a server that takes one call at a time', 0, false],
  ['such a server, late in the track', 31_000, false],
  ['an address that has expired, and must be asked for anew', 31_000, true],
  ['one that has expired after it had waited for its turn', 1000, true, -30_000],
])('a far place is refused by %s', async (_, age, isExpired, grantedAt?: number) => {
  const slow = async function* (start = 0) {
    for (let at = start; at < pieces * pieceSize; at += pieceSize) {
      await delay(1000)
      yield new Uint8Array(pieceSize)
    }
  }
  const from = async (start: number) => {
    // Without expiry only the far place is refused. After 31 seconds the download stands at little
    // more than 3,000,000, so its own call gets through.
    if (isExpired || start > 5_000_000) throw new MediaFailure('stoppedOpenFailed', 'HTTP 403', 'Forbidden')
    return slow(start)
  }
  const { bytes } = incoming({ size: pieces * pieceSize, chunks: slow(), from, grantedAt })
  await clock.advance(age)
  const far = bytes.answer('bytes=9000000-').then(answer => answer.arrayBuffer())
  // Both outcomes become plain values before the clock moves, so a refusal meanwhile is not an
  // unhandled rejection.
  const heard = far.then(
    ({ byteLength }) => byteLength,
    error => error.message,
  )
  // At one piece a second the whole sound takes 100 seconds, but an expired address shows with the
  // next piece.
  await clock.advance(isExpired ? 2000 : 101_000)
  expect(await heard).toBe(isExpired ? 'Forbidden' : 1_000_000)
  bytes.release()
})

test('what breaks off, as where an address has run out, is not taken for a shorter sound', async () => {
  const chunks = (async function* () {
    yield new Uint8Array(1000)
    throw new MediaFailure('stoppedOpenFailed', 'HTTP 403', '')
  })()
  const { bytes } = incoming({ chunks })
  await expect(bytes.answer('bytes=1000-')).rejects.toThrow()
  // The star stands for an unknown total: 1000 bytes have come, but the failure forbids calling
  // that the size.
  expect((await bytes.answer('bytes=500-')).headers.get('content-range')).toBe('bytes 500-999/*')
  // Whoever reads a far place still needs the line.
  expect(bytes.part).toBeLessThan(1)
  bytes.release()
})

test('who leaves before he has read a far place leaves no connection behind', async () => {
  const from = vi.fn(async (_: number, _leaving?: AbortSignal) => line())
  const { bytes } = incoming({ size: pieces * pieceSize, from })
  const { body } = await bytes.answer(`bytes=${5_000_000}-`)
  // Closing a generator that hasn't begun runs no `finally`, so the iterator's `return` has to
  // abort the signal itself.
  await body!.cancel()
  expect(from.mock.lastCall?.[1]?.aborted).toBe(true)
  bytes.release()
})

test('what nobody wants any more comes no further', async () => {
  const { bytes, come } = incoming()
  await clock.advance(1000)
  bytes.release()
  await clock.advance(11_000)
  await settle()
  // Ten came in the first second. The release is noticed only after one more piece has been taken
  // in.
  expect(come.pieces).toBeLessThan(13)
})

test('what the disk has no room for is heard all the same', async () => {
  await using file = await open(join(folder, 'other'), 'w')
  // Node doesn't export the class of its file handles, so an open file has to lead to the
  // prototype they share.
  const files: { write(bytes: Uint8Array, place: object): Promise<unknown> } = Object.getPrototypeOf(file)
  const { write } = files
  // Room for two pieces of ten bytes and four bytes of the third; the write after that fails.
  let room = 24
  // A full disk takes what it can of a piece before it fails.
  const writing = vi.spyOn(files, 'write').mockImplementation(async function (this: unknown, bytes, place) {
    if (room === 0) throw new Error('ENOSPC')
    const taken = bytes.subarray(0, room)
    room -= taken.length
    return write.call(this, taken, place)
  })
  const sent = Buffer.from([...Array(50).keys()])
  const keep = vi.fn(async () => true)
  const bytes = new IncomingBytes(new Draft(join(folder, 'draft')), {
    chunks: ReadableStream.from([0, 10, 20, 30, 40].map(at => sent.subarray(at, at + 10))),
    size: undefined,
    keep,
    abort: () => {},
  })
  // Without a size, `part` stays 0 until the download has ended without a failure.
  await vi.waitUntil(() => bytes.part === 1)
  // The ranges lie across byte 24, where the disk was full, and behind it.
  for (const [start, last] of [
    [0, 49],
    [15, 34],
    [33, 33],
  ] as const) {
    const heard = await (await bytes.answer(`bytes=${start}-${last}`)).arrayBuffer()
    expect(Buffer.from(heard)).toEqual(sent.subarray(start, last + 1))
  }
  expect((await bytes.answer('bytes=50-')).status).toBe(416)
  // `keep` would have agreed, but it is asked only while the draft is still a file.
  expect(keep).not.toHaveBeenCalled()
  expect(readdirSync(folder)).toEqual(['other'])
  bytes.release()
  writing.mockRestore()
})
