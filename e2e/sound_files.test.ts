/*
 * Plays files and streams of difficult kinds through the playback engine: damaged, cut off, slow,
 * interrupted or endless ones, also in a page without AudioDecoder. The tests judge them mostly by
 * the engine's feedback, above all by how the music ended and the last time told. Screen, page and
 * engine are shared by nearly all tests, so what one changes in the page stays until it is undone
 * or the page is reloaded. Tests with a server of their own clear the engine's slots before they
 * close it.
 */
import { once } from 'node:events'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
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
let page: Page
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
  page = await browser.newPage()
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

/** How it came to its end, and how far it was heard. */
async function hearOut(): Promise<[ending: string, milliseconds: number]> {
  // waitUntil() hands back the first message marked as the last. With no 'Time' told, the music
  // counts as heard to 0.
  const ending = await vi.waitUntil(() => feedback.find(({ isLastMessage }) => isLastMessage))
  return [ending.type, feedback.findLast(({ type }) => type === 'Time')?.ms ?? 0]
}

test.each(['tone.aiff', 'lossless.m4a', 'tone_flac.ogg'])(
  '%s, which browsers can’t play, is heard',
  async name => {
    play(join(import.meta.dirname, 'sounds', name))
    expect((await hearOut())[0]).toBe('StoppedNaturally')
  },
)

test('loud music in 5.1 isn’t too loud for two loudspeakers', async () => {
  play(join(import.meta.dirname, 'sounds/loud_surround.flac'))
  expect((await hearOut())[0]).toBe('StoppedNaturally')
  expect(feedback.filter(({ key, value }) => key === 'clipping' && value === '1')).toEqual([])
})

const noise = Int16Array.from({ length: 4096 }, (_, index) => 16_000 * Math.sin(index ** 2))
/** 20 seconds. */
const noisyFlac = () => {
  // One encoded block is repeated: 215 * 4096 / 44,100 is 19.97 seconds. A place in the file is
  // thus about in proportion to its time.
  const blocks = new Array<Uint8Array>(215).fill(encodeBlock(noise, noise))
  return flacFile(framesOf(blocks, 4096, 44_100), streamInfo(blocks.length, 4096, 44_100))
}

/** From some place on to its end, and farther than this. */
async function isHeardOn(_: string, seekMs: number, heardMs: number, file: () => Uint8Array): Promise<void> {
  const path = join(home, 'made')
  // The file is made only now, within the test, so a row that changes its bytes touches no other.
  // Each row writes over the same path.
  writeFileSync(path, file())
  play(path, { seekMs })
  const [ending, heard] = await hearOut()
  expect(ending).toBe('StoppedNaturally')
  expect(heard).toBeGreaterThan(heardMs)
}

test.each([
  [
    'an M4A with a damaged frame is heard on',
    0,
    900,
    () => {
      const file = readFileSync(join(import.meta.dirname, 'sounds/tone.m4a'))
      return file.fill(0x5a, 1800, 1812)
    },
  ],
  [
    'a FLAC with a hole is heard on',
    11_000,
    18_500,
    () => {
      const file = noisyFlac()
      // The end is at 19.97 seconds, so a time past 18.5 shows that the music got over the hole.
      return file.fill(0, 2_400_000, 2_430_000)
    },
  ],
  [
    'a FLAC that was cut off is heard to the cut',
    11_000,
    11_500,
    () => {
      const file = noisyFlac()
      // Six tenths of 19.97 seconds are about 12, so music from 11 on must get past 11.5 before
      // the cut.
      return file.subarray(0, file.length * 0.6)
    },
  ],
])('%s', isHeardOn)

test('far ahead in a FLAC that still comes in, the music goes on without all that lies between', async () => {
  const file = noisyFlac()
  const server = createServer(({ headers }, response) => {
    // 'bytes=500-' gives 500; without the header it is 0, which stands for a request from the
    // start.
    const start = Number(/bytes=(\d+)-/.exec(headers.range ?? '')?.[1] ?? 0)
    const range = start > 0 && { 'content-range': `bytes ${start}-${file.length - 1}/${file.length}` }
    const facts = { 'accept-ranges': 'bytes', 'content-length': file.length - start }
    response.writeHead(range ? 206 : 200, { ...facts, ...range })
    // What lies between never comes.
    if (range) response.end(file.subarray(start))
    else response.write(file.subarray(0, 40_000))
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  try {
    play(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`, { seekMs: 9000 })
    await vi.waitUntil(() => feedback.some(({ type }) => type === 'Playing'))
    // Listening begins after 'Playing', so requests made to get the music going at 9 seconds don't
    // count, and before the seek, whose requests do.
    const asked: string[] = []
    page.on('request', request => asked.push(request.url()))
    engine.seek(1, 17_000, () => {})
    await vi.waitUntil(() => feedback.some(({ type, ms }) => type === 'Time' && ms >= 17_000))
    // Nothing more of where the music was.
    expect(asked.filter(address => address.includes('/sound/') && !address.includes('/17000/'))).toEqual([])
  } finally {
    engine.clearBothSlots()
    server.closeAllConnections()
    server.close()
  }
})

test('over a line that is a little too slow, music waits now and then, but doesn’t stammer', async () => {
  const file = noisyFlac()
  const server = createServer(async (_, response) => {
    response.writeHead(200, { 'content-length': file.length })
    // A quarter more slowly than it is heard.
    for (let at = 0; !response.destroyed; at += file.length / 500) {
      response.write(file.subarray(at, at + file.length / 500))
      await pause(50)
    }
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  const waits = await page.evaluateHandle(() => {
    const { start } = AudioBufferSourceNode.prototype
    const waits: number[] = []
    let end = 0
    // A sound that is to start after the end of the one before leaves a gap. If one ends at 2.5
    // and the next starts at 2.8, a wait of 0.3 is noted; up to a millisecond is let pass. As end
    // begins at 0, a first start later than that counts too.
    AudioBufferSourceNode.prototype.start = function (when = 0, ...place) {
      if (when > end + 0.001) waits.push(when - end)
      end = when + this.buffer!.duration
      start.call(this, when, ...place)
    }
    return { list: waits, end: () => Object.assign(AudioBufferSourceNode.prototype, { start }) }
  })
  try {
    play(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`)
    await vi.waitUntil(() => feedback.some(({ type, ms }) => type === 'Time' && ms > 8000))
    // 8 seconds of music take 10 to come in, so some waiting can't be helped. It has to be done in
    // a few long waits rather than many short ones.
    expect(await waits.evaluate(({ list }) => list.length)).toBeLessThan(6)
  } finally {
    // The page is used by later tests, so the browser's own method is put back. The void keeps the
    // prototype, which end() returns, from being sent over.
    await waits.evaluate(({ end }) => void end())
    engine.clearBothSlots()
    server.closeAllConnections()
    server.close()
  }
})

test('a station in Ogg goes on after each song, also in a page loaded anew, and has no length in the system’s player', async () => {
  await page.evaluate(() => {
    // The state given shows up in the title, where the test can read it; without a duration it is
    // 'endless'. The reload takes this away again, so the title is read before it.
    MediaSession.prototype.setPositionState = state => {
      document.title = `${state?.duration ?? 'endless'}`
    }
  })
  const song = readFileSync(join(import.meta.dirname, 'sounds/tone.ogg'))
  const server = createServer((_, response) => {
    response.writeHead(200, { 'content-type': 'application/ogg' })
    for (let songs = 0; songs < 20; songs++) response.write(song)
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  const isHeardTo = (time: number) => feedback.some(({ type, ms }) => type === 'Time' && ms > time)
  try {
    play(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`, { isRadioStream: true })
    await vi.waitUntil(() => isHeardTo(3500))
    expect(await page.title()).toBe('endless')
    await page.reload()
    await vi.waitUntil(() => isHeardTo(7000))
  } finally {
    engine.clearBothSlots()
    server.closeAllConnections()
    server.close()
  }
})

const manySongs = () => {
  const song = readFileSync(join(import.meta.dirname, 'sounds/tone.mp3'))
  return Buffer.concat(new Array<Uint8Array>(100).fill(song))
}

test.each([
  ['a track', false, noisyFlac, 500_000],
  ['a station', true, manySongs, 6000],
])('%s waits for the end of a tunnel, and goes on where it was', async (_, isRadioStream, file, before) => {
  const sound = file()
  let isInTunnel = false
  let moments = 0
  const server = createServer(({ headers }, response) => {
    if (isInTunnel) return void response.destroy()
    const start = Number(/bytes=(\d+)-/.exec(headers.range ?? '')?.[1] ?? 0)
    const size = isRadioStream ? {} : { 'accept-ranges': 'bytes', 'content-length': sound.length - start }
    response.writeHead(start > 0 ? 206 : 200, size)
    const isThrough = feedback.some(({ key }) => key === 'waiting')
    // At its end, there is a way for a moment before there is one for good.
    if (isThrough && moments++ > 0) return void response.write(sound.subarray(start))
    // The first answer leads into the tunnel: it brings the bytes up to before, and from then on
    // requests are destroyed until the test sets isInTunnel back.
    isInTunnel = !isThrough
    const end = isThrough ? start + 300 : before
    response.write(sound.subarray(start, end), () => setTimeout(() => response.destroy(), 500))
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  const times = () => feedback.filter(({ type }) => type === 'Time').map(({ ms }) => ms)
  const untilTold = (waiting: string) =>
    vi.waitUntil(() => feedback.some(({ key, value }) => key === 'waiting' && value === waiting))
  try {
    play(`http://127.0.0.1:${(server.address() as AddressInfo).port}/`, { isRadioStream })
    await untilTold('1')
    const heard = times()
    await pause(3000)
    expect(times()).toEqual(heard)
    isInTunnel = false
    await untilTold('0')
    await vi.waitUntil(() => times().length > heard.length + 1)
    // The first new time has to lie less than a second ahead of the last one, so that nothing much
    // was skipped.
    expect(times()[heard.length]! - heard.at(-1)!).toBeLessThan(1000)
  } finally {
    engine.clearBothSlots()
    server.closeAllConnections()
    server.close()
  }
})

/** Runs in the page: no audio context but the first one may run before the page is touched, or it does so late. */
function holdBackClocks(isTouchWanted: boolean): void {
  if (isTouchWanted) HTMLMediaElement.prototype.play = () => Promise.reject(new Error('Not now'))
  let count = 0
  window.AudioContext = class extends AudioContext {
    constructor(options?: AudioContextOptions) {
      super(options)
      // The first context stays as it is; each later one is suspended and gets a state of its own
      // that hides the real one.
      if (++count === 1) return
      void this.suspend()
      Object.defineProperty(this, 'state', { value: 'suspended', configurable: true })
      this.resume = async () => {
        // With a touch wanted, this promise gets no timer and never settles, so resume() hangs.
        // Otherwise it takes 3 seconds.
        await new Promise(resolve => !isTouchWanted && setTimeout(resolve, 3000))
        Reflect.deleteProperty(this, 'state')
        await super.resume()
        // Reached only by a later context that is let start, which is how the test learns of it.
        document.title = `${this.sampleRate}`
      }
    }
  }
}

test.each([
  ['a new clock would wait for a touch', true, 'Sound'],
  ['the loudspeaker is slow, at its own sample rate', false, '48000'],
])('music of another sample rate is heard where %s', async (_, isTouchWanted, title) => {
  // A page of its own hides the shared one here, since the script would stay with that for the
  // tests after.
  const page = await browser.newPage()
  await page.addInitScript(holdBackClocks, isTouchWanted)
  await page.goto(screen.address)
  for (const name of ['tone.mp3', 'tone.opus']) {
    feedback = []
    play(join(import.meta.dirname, 'sounds', name))
    expect(await hearOut()).toEqual(['StoppedNaturally', expect.toSatisfy(ms => ms > 1000)])
  }
  // 'Sound' is the title the screen was started with: no later context got to run. '48000' means
  // that one did, at that rate.
  expect(await page.title()).toBe(title)
  await page.close()
})

describe('where only whole files can be decoded', () => {
  // Each load of the shared page from now on lacks AudioDecoder. That would hold for whatever ran
  // after this group too, so it comes last.
  beforeAll(async () => {
    await page.addInitScript(() => Reflect.deleteProperty(window, 'AudioDecoder'))
    await page.reload()
  })

  test.each([
    ['a FLAC is heard from its middle on', 18_000, 19_500, noisyFlac],
    ['one that was cut off is heard to the cut', 11_000, 11_500, () => noisyFlac().subarray(0, 2_300_000)],
    // It lasts 640 ms, and the time is told every 400.
    [
      'a stream in pieces is heard',
      0,
      100,
      () => readFileSync(join(import.meta.dirname, 'sounds/packets.mpegts')),
    ],
  ])('%s', isHeardOn)

  test('what comes in without a size is heard once it is there, and what never ends is refused', async () => {
    const file = noisyFlac()
    const server = createServer(async ({ url }, response) => {
      // No size is declared, so the player learns the end only from the end of the answer.
      // '/track' gets one after half a second; any other address stays open.
      response.write(file.subarray(0, 2_000_000))
      await pause(500)
      if (url === '/track') response.end(file.subarray(2_000_000))
    }).listen(0, '127.0.0.1')
    await once(server, 'listening')
    const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
    try {
      play(`${address}/track`, { seekMs: 18_000 })
      expect((await hearOut())[1]).toBeGreaterThan(19_500)
      feedback = []
      play(`${address}/station`, { isRadioStream: true })
      expect((await hearOut())[0]).toBe('StoppedMissingCodec')
    } finally {
      engine.clearBothSlots()
      server.closeAllConnections()
      server.close()
    }
  })

  test('a track may take its time to come', async () => {
    const file = noisyFlac()
    // Held back until the engine has told that it waits, so the order doesn't hang on timing.
    const rest = Promise.withResolvers<void>()
    const server = createServer(async (_, response) => {
      response.writeHead(200, { 'content-length': file.length }).write(file.subarray(0, 2_000_000))
      await rest.promise
      response.end(file.subarray(2_000_000))
    }).listen(0, '127.0.0.1')
    await once(server, 'listening')
    const isTold = (waiting: string) =>
      feedback.some(({ key, value }) => key === 'waiting' && value === waiting)
    try {
      play(`http://127.0.0.1:${(server.address() as AddressInfo).port}`)
      // What has begun isn't given up.
      await vi.waitUntil(() => isTold('1'))
      rest.resolve()
      await vi.waitUntil(() => isTold('0'))
    } finally {
      engine.clearBothSlots()
      server.closeAllConnections()
      server.close()
    }
  })
})
