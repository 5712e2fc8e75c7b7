/*
 * Transfers tracks from a local test server into a temporary folder and checks what is left on the
 * disk. One server runs for all tests, while each test gets an empty folder of its own, so the
 * folder's listing can be compared as a whole.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { plainReader } from '../testing/downloading.ts'
import { contentOf, TrackServer, type Trouble } from '../testing/track_server.ts'
import { CancelDownloadException, DownloadController, type TransferOptions } from './download_controller.ts'

const server = new TrackServer({})
let address: string
let media: string
beforeAll(async () => {
  address = await server.start()
})
afterAll(() => server.close())
beforeEach(() => {
  media = mkdtempSync(join(tmpdir(), 'lumo-transfer-'))
})
afterEach(() => {
  // The server outlives the test, so a pause would slow down the next one.
  server.pause = 0
  rmSync(media, { recursive: true, force: true })
})

const transferOf = (changes: Partial<TransferOptions> = {}) =>
  new DownloadController({
    trackId: 'x:1',
    uri: 'api:playback/x:1',
    filePath: join(media, 'x_1'),
    requestContext: 'manual',
    serverRequests: plainReader(address).requests,
    log: () => {},
    onMetadata: () => {},
    onWritten: () => {},
    ...changes,
  })

test('a track arrives as a whole file, whatever an earlier attempt has left', async () => {
  // The leftover has the very name that the transfer uses for its temporary file.
  writeFileSync(join(media, 'temp-x_1'), 'x'.repeat(500_000))
  const told: unknown[] = []
  const transfer = transferOf({
    onMetadata: text => told.push(JSON.parse(text).mime_type),
    // The listing is taken inside the callback, which proves that the file still has its temporary
    // name when its size is told.
    onWritten: size => told.push(size, readdirSync(media)),
  })
  const content = contentOf('x:1')
  expect(await transfer.start()).toBe(content.length)
  expect(told).toEqual(['audio/flac', content.length, ['temp-x_1']])
  expect(readdirSync(media)).toEqual(['x_1'])
  expect(readFileSync(join(media, 'x_1')).equals(content)).toBe(true)
})

// Each text only has to occur in the message. "terminated" is none of the controller's own errors:
// it comes from the broken connection and is passed on.
test.each<[Trouble, string]>([
  ['cut', 'terminated'],
  ['too long', 'x:1: ETDP transfer early end (2)'],
  ['too short', 'x:1: ETDP protocol: unexpected packet type'],
  ['unknown packet', 'x:1: ETDP protocol: unexpected packet type what'],
  ['no packets', 'The server does not send packets'],
  ['refused', 'The server answered with 403'],
])('nothing is left of a transfer with this trouble: %s', async (trouble, message) => {
  server.troubles.push(trouble)
  await expect(transferOf().start()).rejects.toThrow(message)
  expect(readdirSync(media)).toEqual([])
})

test('a cancelled transfer ends at once and leaves nothing', async () => {
  server.pause = 5000
  const transfer = transferOf()
  // The expectation is attached before the cancelling, so the rejection never goes unhandled.
  const end = expect(transfer.start()).rejects.toThrow(CancelDownloadException)
  await expect.poll(() => readdirSync(media)).toEqual(['temp-x_1'])
  await transfer.cancel()
  // Checked before the transfer's own promise is awaited, since cancel resolves only after the
  // cleanup.
  expect(readdirSync(media)).toEqual([])
  await end
})

test('a card that is taken out fails the transfer', async () => {
  const card = join(media, 'card')
  mkdirSync(card)
  // Called from onWritten, just before the renaming, which then finds no file. The second transfer
  // starts without the folder and fails on opening.
  const takeOut = () => rmSync(card, { recursive: true })
  await expect(transferOf({ filePath: join(card, 'x_1'), onWritten: takeOut }).start()).rejects.toThrow(
    'ENOENT',
  )
  await expect(transferOf({ filePath: join(card, 'x_1') }).start()).rejects.toThrow('ENOENT')
})
