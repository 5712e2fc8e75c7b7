/*
 * Drives a whole playback engine through `TestEngine` on a virtual clock and compares what it
 * tells with what each request should hear. A test starts the player, plays tone files or streams
 * from a local HTTP server, moves the clock and then waits for feedback. `heard` keeps the kinds
 * of feedback by request number, with a `!` on the one that ends the request; `feedback` keeps the
 * full messages, positions and signal paths included. The app is shared, while each test gets its
 * own engine.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { directories } from '#platform/files/files.ts'
import { phoneControl } from '#platform/phone.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { adoptNativeEngineFacade } from './native_engine_facade.ts'
import type { PlaybackEngine } from './playback_engine.ts'
import { TestEngine } from './testing/test_engine.ts'
import { toneFile } from './testing/tone_file.ts'

const app = givenTestApp()
let player: TestEngine
beforeEach(() => {
  player = new TestEngine(app)
})
afterEach(() => player.engine.dispose())

test('what is queued follows without a gap, and each request ends with one last word', async () => {
  await player.start()
  player.play('Play', 1, toneFile('first.wav', 10))
  await player.hears(1, 'Playing')
  player.play('Queue', 2, toneFile('second.wav', 5))
  await player.hears(2, 'QueueSlotSet')
  // The first tone lasts 10 s, so this stops 100 ms before its end. The second has its slot and
  // its duration by then, but must not be playing yet.
  await app.time.advance(9900)
  expect(player.heard).toEqual({
    1: ['Loading', 'Duration', 'Playing'],
    2: ['Loading', 'QueueSlotSet', 'Duration'],
  })
  await app.time.advance(100)
  await player.hears(2, 'Playing')
  await app.time.advance(5000)
  await player.hears(2, 'StoppedNaturally!')
  // The first three entries were compared above, so only what came after the join is left.
  expect(player.heard[1]?.slice(3)).toEqual(['OnToNext!'])
  expect(player.heard[2]?.slice(3)).toEqual(['Playing', 'StoppedNaturally!'])

  const times = player.feedback.filter(({ id, type }) => id === 1 && type === 'Time').map(({ ms }) => ms)
  // Ten seconds in steps of at most 500 ms need at least 20 positions. The steps are checked one
  // by one as well, since the number alone would allow a long gap.
  expect(times.length).toBeGreaterThanOrEqual(20)
  const steps = times.slice(1).map((ms, index) => ms - (times[index] as number))
  expect(Math.max(...steps)).toBeLessThanOrEqual(500)
  // Only `Info` has a key, so the other kinds are listed by their type.
  const keys = player.feedback.filter(({ id }) => id === 1).map(({ type, key }) => key || type)
  expect(keys.indexOf('profiling_time_info')).toBeLessThan(keys.indexOf('Playing'))
  const path = player.feedback.find(({ key }) => key === 'signal_path')?.value ?? ''
  expect(JSON.parse(path).signal_path.map(({ type }: { type: string }) => type)).toEqual([
    'source',
    'lumo',
    // The tones have one channel.
    'mono_to_stereo',
    'output',
  ])
})

test('a track keeps its loudness when another has been queued and a sound setting changes', async () => {
  const settingsWith = (leftDb: number) =>
    JSON.stringify({
      balance: { is_enabled: true, channel_gain_db: [leftDb, 0] },
      headroom_management: { mode: 'off' },
      volume_leveling: { is_enabled: true, mode: 'auto', target_level_db: -14 },
      crossfeed: { feed_level_db: 6, frequency: 700 },
      parametric_eq: {},
      headphone_eq: {},
    })
  await player.start()
  player.engine.setPlaybackSettings(settingsWith(0))
  // The four gains of the two requests all differ, so the number in the signal path shows which
  // one was used: -3 is the first request's album gain.
  player.play('Play', 1, toneFile('loud.wav', 60), { albumGainDb: -3, trackGainDb: -9 })
  await player.hears(1, 'Playing')
  player.play('Queue', 2, toneFile('of another album.wav', 60), { albumGainDb: -5, trackGainDb: -6 })
  await player.hears(2, 'QueueSlotSet')
  player.engine.setPlaybackSettings(settingsWith(-1))
  // `left_gain_db` shows up with the second settings, where the left channel is no longer at 0, so
  // this waits until the change has reached a signal path.
  await player.until(() => player.feedback.at(-1)?.value.includes('left_gain_db') === true)
  const paths = player.feedback.filter(({ id, key }) => id === 1 && key === 'signal_path')
  const gains = paths.map(({ value }) => /"volume_normalization","gain_db":([-\d.]+)/.exec(value)?.[1])
  // More than one path is needed, or there would be nothing to compare from after the change. The
  // set then shows that -3 was the only gain in them.
  expect([gains.length > 1, new Set(gains)]).toEqual([true, new Set(['-3'])])
})

test.each([false, true])('pauses and seeks are answered (through the facade: %s)', async hasFacade => {
  // Both runs expect the same answers, with the commands going through the adopted facade in the
  // second.
  await player.start(hasFacade ? adoptNativeEngineFacade : undefined)
  const answers: unknown[] = []
  // Nothing has been played yet, and the callback must still be called.
  player.engine.pause('Unpause', status => answers.push(status))
  await player.until(() => answers.length === 1)
  player.play('Play', 5, toneFile('long.wav', 60))
  await player.hears(5, 'Playing')
  // Records two answers: whether the seek worked, and how many entries request 5 had heard by
  // then. A 3 means that the fourth, which comes when the sound goes on, wasn't there yet.
  player.engine.seek(5, 30_000, done => answers.push(done, player.heard[5]?.length))
  await player.until(() => player.heard[5]?.length === 4)
  player.engine.pause('Pause', status => answers.push(status))
  await player.until(() => answers.length === 4)
  const position = () => player.feedback.findLast(({ type }) => type === 'Time')?.ms
  // Five seconds pass while paused and the position stays at 30,000 ms; the two seconds after the
  // toggle bring it to 32,000.
  await app.time.advance(5000)
  expect(position()).toBe(30_000)
  player.engine.pause('TogglePause', status => answers.push(status))
  await app.time.advance(2000)
  expect(position()).toBe(32_000)
  // Request 5 is the one that plays, so a seek for request 4 must be answered with false and not
  // be left open.
  player.engine.seek(4, 0, done => answers.push(done))
  await player.until(() => answers.length === 6)
  // The seek was answered before the sound went on.
  expect(answers).toEqual(['Unpause', true, 3, 'Pause', 'Unpause', false])
  player.engine.stop()
  await player.hears(5, 'StoppedUser!')
})

test('cleared requests hear so, and what began paused plays once it goes on', async () => {
  await player.start()
  const path = toneFile('a.wav', 3)
  player.play('Play', 1, path, { startPaused: true })
  player.play('Queue', 2, path)
  // Takes the queue slot from request 2 before that one was ready, which is why request 2 hears
  // `QueueSlotCleared!` without a `QueueSlotSet`.
  player.play('Queue', 3, path)
  await player.hears(1, 'StartPaused')
  await player.hears(3, 'QueueSlotSet')
  player.engine.clearQueuedMedia()
  player.engine.pause('Unpause', () => {})
  await player.hears(1, 'Playing')
  // A new 'Play' takes the slot of request 1, which therefore ends with `StoppedUser!`.
  player.play('Play', 4, path)
  player.engine.clearBothSlots()
  await player.hears(4, 'StoppedUser!')
  expect([player.heard[1]?.at(-1), player.heard[2], player.heard[3]?.at(-1)]).toEqual([
    'StoppedUser!',
    ['Loading', 'QueueSlotCleared!'],
    'QueueSlotCleared!',
  ])
})

test('a stream is found in the cache afterwards; what cannot be played says why', async () => {
  const sound = readFileSync(toneFile('stream.wav', 2))
  // One address refuses, one sends bytes that are no sound, and any other sends the tone. Port 0
  // lets the system choose a free one.
  const server = createServer((request, response) => {
    if (request.url === '/music/expired') response.writeHead(403).end()
    else response.end(request.url === '/music/broken' ? 'no sound at all' : sound)
  }).listen(0, '127.0.0.1')
  await new Promise(resolve => server.once('listening', resolve))
  await player.start()
  const failures: unknown[] = []
  player.engine.subscribePlaybackFailure(failure => failures.push(failure))
  // From here on 'api:sound' stands for the address `/music/sound` on the local server.
  player.engine.setSchemeExpansion('api', `http://127.0.0.1:${(server.address() as AddressInfo).port}/music/`)
  // The cache holds nothing for this track yet, so the same request that works further down has to
  // fail here.
  player.play('Play', 1, 'cache:cd:', { trackId: '1-2-x' })
  await player.hears(1, 'StoppedOpenFailed!')
  const settings = {
    balance: {},
    headroom_management: { mode: 'off' },
    volume_leveling: { is_enabled: true, mode: 'track', target_level_db: -14 },
    crossfeed: { feed_level_db: 6, frequency: 700 },
    parametric_eq: { bands: [] },
    headphone_eq: { bands: [] },
  }
  expect(player.engine.setPlaybackSettings(JSON.stringify(settings))).toBe(true)
  const signalPath = JSON.stringify([{ type: 'source', format: 'MQA' }])
  player.play('Play', 2, 'api:sound?token=secret', { trackId: '1-2-x-cd', signalPath, trackGainDb: -7 })
  await player.hears(2, 'Playing')
  await app.time.advance(2000)
  await player.hears(2, 'StoppedNaturally!')
  // The cache entry is looked for on the disk, because the next request can only find the track
  // once its description has been written.
  await player.until(() => readdirSync(join(directories.cache, 'vosk')).some(name => name.endsWith('.json')))
  // Gives neither a signal path nor a gain, so the MQA source and the -7 checked below must come
  // from what was stored with request 2.
  player.play('Play', 3, 'cache:cd:', { trackId: '1-2-x' })
  await player.hears(3, 'Playing')
  const path = player.feedback.find(({ id, key }) => id === 3 && key === 'signal_path')?.value
  expect(path).toContain('"format":"MQA"')
  expect(path).toContain('"gain_db":-7')
  // Request 1 did end with `StoppedOpenFailed!`, but a miss in the cache isn't told as a playback
  // failure.
  expect(failures).toEqual([])

  player.play('Play', 4, 'api:expired')
  await player.hears(4, 'StoppedOpenFailed!')
  player.play('Play', 5, 'api:broken')
  await player.hears(5, 'StoppedCorruptMedia!')
  // With the server gone the next connection is refused, which must be told both as a failure and
  // as a connectivity error.
  server.closeAllConnections()
  server.close()
  const lost: unknown[] = []
  player.engine.subscribeStatusFeedback(({ id }) => lost.push(id))
  player.play('Play', 6, 'api:sound')
  await player.hears(6, 'StoppedOpenFailed!')
  expect(failures).toMatchObject([
    { url: 'api:expired', requestId: 4, debugInfo: expect.stringContaining("rcStatus: 'HTTP 403'") },
    { requestId: 5 },
    { requestId: 6, debugInfo: expect.stringContaining("rcStatus: 'refused'") },
  ])
  expect(lost).toEqual(['current device info', 'connectivity error'])
})

test('a stream that stays away is told of before it is missed', async () => {
  const sound = readFileSync(toneFile('stream.wav', 20))
  const rest = Promise.withResolvers<void>()
  const server = createServer(async (_, response) => {
    // The header promises the whole length but only half of the 20 s follows, so the engine can
    // know that more is due. After 5 s of playing, about 5 s are left in the buffer.
    response.writeHead(200, { 'content-length': sound.length }).write(sound.subarray(0, sound.length / 2))
    await rest.promise
    response.end(sound.subarray(sound.length / 2))
  }).listen(0, '127.0.0.1')
  await new Promise(resolve => server.once('listening', resolve))
  await player.start()
  const buffered: unknown[] = []
  player.engine.subscribeStatusFeedback(({ msg }) => {
    const { subject, secsBuffered } = JSON.parse(String(msg ?? '{}'))
    if (subject === 'buffering') buffered.push(secsBuffered)
  })
  player.play('Play', 1, `http://127.0.0.1:${(server.address() as AddressInfo).port}/stream`)
  await player.hears(1, 'Playing')
  await app.time.advance(5000)
  await player.until(() => buffered.at(-1) === 5)
  rest.resolve()
  // The buffer's state is told as time passes, so each try has to move the virtual clock itself.
  const goOn = async () => {
    await app.time.advance(500)
    return buffered.at(-1)
  }
  await expect.poll(goOn).toBe(10)
  server.close()
})

test.each([
  ['all that plays is there', 5 / 6],
  ['its turn is near, where what plays is far ahead of what comes in', 1 / 2],
])('what follows is fetched only when %s: a slow line has nothing to spare', async (_, part) => {
  const sound = readFileSync(toneFile('stream.wav', 60))
  const rest = Promise.withResolvers<void>()
  const asked: unknown[] = []
  const server = createServer(async ({ url }, response) => {
    asked.push(url)
    // Of the 60 s, 5/6 is 50 s and 1/2 is 30 s. The clock then goes to 55 s or 40 s, beyond what
    // has come in, and the second address must not have been asked for.
    response.writeHead(200, { 'content-length': sound.length }).write(sound.subarray(0, sound.length * part))
    await rest.promise
    response.end(sound.subarray(sound.length * part))
  }).listen(0, '127.0.0.1')
  await new Promise(resolve => server.once('listening', resolve))
  await player.start()
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  player.play('Play', 1, `${address}/first`)
  await player.hears(1, 'Playing')
  player.play('Queue', 2, `${address}/second`)
  await app.time.advance(part > 1 / 2 ? 55_000 : 40_000)
  await settle()
  expect(asked).not.toContain('/second')
  // In the first case the rest arrives, which frees the line. In the second it stays away, and
  // only the nearer turn, at 46 s and later, can start the fetch.
  if (part > 1 / 2) rest.resolve()
  else await app.time.advance(6000)
  const goOn = async () => {
    await app.time.advance(250)
    return asked
  }
  await expect.poll(goOn).toContain('/second')
  if (part === 1 / 2) {
    // It would go on taking half of the line.
    await player.hears(2, 'QueueSlotSet')
    // Going back to 10 s puts the second track's turn 50 s away again, so its fetch is given up.
    player.engine.seek(1, 10_000, () => {})
    await player.hears(2, 'QueueSlotCleared!')
  }
  // In the second case a response is still held open by `rest`, and `close` alone would wait for
  // it.
  server.closeAllConnections()
  server.close()
})

test('each question for formats is answered with its token', async () => {
  await player.start()
  const heard: { id?: unknown; msg?: string }[] = []
  player.engine.subscribeStatusFeedback(status => heard.push(status))
  player.engine.requestVoskFormats('My DSD preset')
  await player.until(() => heard.some(({ id }) => id === 'evbus'))
  expect(JSON.parse(heard.at(-1)?.msg ?? '')).toEqual({
    id: 'vosk output formats',
    token: 'My DSD preset',
    format_list: [{ sample_type: 'pcm', sample_rate: 44_100, bits_per_sample: 16, channels: 2 }],
  })
})

test('what the phone tells before there is an engine is told again when there is one', async () => {
  const heard: unknown[] = []
  const { engine } = player
  const ready = vi.fn((started: PlaybackEngine) =>
    started.subscribeStatusFeedback(({ id }) => heard.push(id)),
  )
  engine.whenInitialised(ready)
  // The same callback is given twice on purpose; it must be called once.
  engine.whenInitialised(ready)
  await player.start()
  await settle()
  expect(ready).toHaveBeenCalledOnce()
  // An interruption that the phone tells now must reach the subscriber too, after the device info
  // from before the engine was ready.
  await phoneControl.playbackEngine.channel.call('onInterruption', 'started+transient')
  await settle()
  expect([heard[0], heard.at(-1)]).toEqual(['current device info', 'interruption'])
})

test('an engine that was disposed of while it started is never made, or never ready', async () => {
  const create = vi.spyOn(phoneControl.playbackEngine.library, 'create')
  const ready = vi.fn()
  player.engine.whenInitialised(ready)
  const starting = player.initialise()
  // Comes before the start has got as far as `create`. The `afterEach` disposes of this engine
  // again, so `dispose` has to bear a second call.
  player.engine.dispose()
  await starting
  expect(create).not.toHaveBeenCalled()

  const late = new TestEngine(app)
  // Holds the second engine in the middle of its adoption, so that it is disposed of after the
  // start has begun but before it is ready.
  const adopting = Promise.withResolvers<never>()
  late.engine.whenInitialised(ready)
  const adopt = vi.fn(() => adopting.promise)
  await late.initialise(adopt)
  await late.until(() => adopt.mock.calls.length === 1)
  late.engine.dispose()
  // A failure that comes after the disposal must stay quiet; `ready` was given to both engines, so
  // the check below covers both.
  adopting.reject(new Error('too late'))
  await settle()
  expect(ready).not.toHaveBeenCalled()
  create.mockRestore()
})

test('calls on a wrong thread are told when they double', async () => {
  await player.start(adoptNativeEngineFacade)
  const severe = vi.spyOn(player.logger, 'severe')
  // Told are 3, the first above zero, then 6 and 12, each twice the last one told. The 5 is less
  // than twice 3 and stays quiet, as does 0.
  for (const count of [0, 3, 5, 6, 12]) {
    phoneControl.playbackEngine.threadMismatches = count
    player.engine.checkFacadeThreadMismatches(player.logger)
  }
  // The phone's control is shared by the tests, so the count must not stay behind.
  phoneControl.playbackEngine.threadMismatches = 0
  expect(severe.mock.calls.map(([text]) => /from .*/.exec(String(text))?.[0])).toEqual([
    'from 0 to 3',
    'from 3 to 6',
    'from 6 to 12',
  ])
})
