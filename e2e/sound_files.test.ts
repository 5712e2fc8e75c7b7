import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Browser } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { encodeBlock, flacFile, framesOf, streamInfo } from '#dev_server/library/flac.ts'
import { phoneControl } from '#platform/phone.ts'
import type { PlayFeedback } from '#src/engine/play_feedback.ts'
import { PlayParameters } from '#src/engine/play_parameters.ts'
import { PlaybackEngine } from '#src/engine/playback_engine.ts'
import { VOSKConfig } from '#src/engine/vosk_config.ts'
import { Logger } from '#src/logging/logger.ts'
import { PageSound } from '#toolkit/tree/page_sound.ts'
import { ScreenServer } from '#toolkit/tree/screen_server.ts'
import { ScreenTree } from '#toolkit/tree/screen_tree.ts'
import { launchBrowser } from './browser.ts'

let home: string
let screen: ScreenServer
let browser: Browser
let engine: PlaybackEngine
let feedback: PlayFeedback[]

beforeAll(async () => {
  home = mkdtempSync(join(tmpdir(), 'lumo-sound-'))
  process.env['LUMO_HOME'] = home
  const tree = new ScreenTree()
  screen = await ScreenServer.start({ tree, title: 'Sound', port: 0 })
  screen.serve('sound', phoneControl.playbackEngine.serve)
  phoneControl.playbackEngine.usePage(new PageSound(tree))
  browser = await launchBrowser('--autoplay-policy=no-user-gesture-required')
  const page = await browser.newPage()
  await page.goto(screen.address)
  engine = new PlaybackEngine()
  const ready = new Promise(resolve => engine.whenInitialised(resolve))
  await engine.initialise(Logger.named('sound test'), new VOSKConfig(), {}, undefined, () => {})
  await ready
})
afterAll(async () => {
  engine.dispose()
  await browser.close()
  await screen.close()
  rmSync(home, { recursive: true, force: true })
})
beforeEach(() => {
  feedback = []
})

function play(mediaUrl: string, more: Partial<PlayParameters> = {}): void {
  engine.play('Play', new PlayParameters({ requestId: 1, mediaUrl, ...more }), told => feedback.push(told))
}

test('far ahead in a FLAC that still comes in, the music goes on without all that lies between', async () => {
  const noise = Int16Array.from({ length: 4096 }, (_, index) => 16_000 * Math.sin(index ** 2))
  const blocks = new Array<Uint8Array>(215).fill(encodeBlock(noise, noise))
  const file = flacFile(framesOf(blocks, 4096), streamInfo(blocks.length, 4096, 44_100))
  const server = createServer(({ headers }, response) => {
    const start = Number(/bytes=(\d+)-/.exec(headers.range ?? '')?.[1] ?? 0)
    const range = start > 0 && { 'content-range': `bytes ${start}-${file.length - 1}/${file.length}` }
    const facts = { 'accept-ranges': 'bytes', 'content-length': file.length - start }
    response.writeHead(range ? 206 : 200, { ...facts, ...range })
    // Slow, but fast enough to be played.
    let at = start
    const sending = setInterval(() => {
      response.write(file.subarray(at, at + 40_000))
      at += 40_000
      if (at < file.length) return
      clearInterval(sending)
      response.end()
    }, 100)
    response.on('close', () => clearInterval(sending))
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  try {
    play(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`, { seekMs: 17_000 })
    await vi.waitUntil(() => feedback.some(({ type }) => type === 'Playing'), 4000)
  } finally {
    engine.clearBothSlots()
    server.closeAllConnections()
    server.close()
  }
})
