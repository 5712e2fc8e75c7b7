/*
 * Drives the player from the transport's commands down to the playback engine and checks what a
 * listener would notice: what is heard, at which position, which errors are told and how often an
 * address is asked for. One test app serves all tests, while a fresh TestPlayer is started before
 * a test and disposed of after it. Long waits are made by advancing the app's clock. Tests that
 * need a sound to fail, wait or end at will call startWithPage, which puts a ClockMaker behind the
 * engine, so that they can hold its commands back and send its reports themselves.
 */
import { once } from 'node:events'
import { copyFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ValueNotifier } from '#common/change_notifier.ts'
import { clock } from '#common/clock.ts'
import type { SoundCommand, SoundFailure } from '#common/sound.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { directories } from '#platform/files/files.ts'
import { phoneControl } from '#platform/phone.ts'
import { ClockMaker } from '#platform/playback_engine/clock_maker.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { ApiResponse } from '#src/connectivity/services/api_response.ts'
import { toneFile } from '#src/engine/testing/tone_file.ts'
import { VOSKNullOutput } from '#src/engine/vosk_null_output.ts'
import { TestPlayer } from './testing/test_player.ts'

const app = givenTestApp()
let player: TestPlayer
beforeEach(async () => {
  player = new TestPlayer(app)
  await player.start()
})
afterEach(() => player.dispose())

test('an album is heard to its end without a gap, and each track is in the history', async () => {
  player.play('a b c')
  await player.untilNow('a playing')
  await player.until(() => player.queue.state === 'stopped', 100)
  const whole = { playedSeconds: 10, ranges: [{ start: 0, end: 10 }], format: 'lossless', contextId: 'album' }
  expect(player.plays).toMatchObject([
    { trackId: 'a', ...whole },
    { trackId: 'b', ...whole },
    { trackId: 'c', ...whole },
  ])
  // Three tracks of ten seconds take exactly 30 000 ms from the first start to the last end. A gap
  // between two of them would make the sum larger, even if each track by itself had been reported
  // as whole.
  const [first, , last] = player.plays
  expect(last!.endedAt!.getTime() - first!.startedAt!.getTime()).toBe(30_000)
})

/** In milliseconds, as developers see them: how long each start took, the newest first, and what no step accounts for. */
const starts = () =>
  [...player.transport.playbackStartupProfiler.generateProfilingReport().matchAll(/o:(\d+) \?:(-?\d+)/g)].map(
    ([, overall, overhead]) => ({ overall: Number(overall), overhead: Number(overhead) }),
  )

test('a start takes as long as its steps together', async () => {
  player.play('a')
  // Time passes while the file is opened.
  await player.untilNow('a playing', 100)
  // The overhead is what remains of the whole when the steps are taken off. It would be negative
  // if steps overlapped or were counted twice.
  expect(starts()[0]!.overhead).toBeGreaterThanOrEqual(0)
})

test('who goes on after a pause, listens and then seeks has not waited for the music all the time', async () => {
  player.play('a')
  await player.untilNow('a playing')
  player.transport.setPause('Pause')
  await app.time.advance(1000)
  player.transport.setPause('Unpause')
  await app.time.advance(5000)
  player.transport.seek(1000)
  await app.time.advance(1000)
  // Five seconds of listening lie between going on and the seek. If the start begun by Unpause
  // were still being measured when the seek came, it would show up here with 5000 ms or more.
  expect(starts().filter(({ overall }) => overall >= 5000)).toEqual([])
})

test('the last track, removed while it plays, has ended then for the history', async () => {
  player.transport.tarnRadio.autoRadio = false
  player.play('a')
  await player.untilNow('a playing')
  await app.time.advance(5000)
  player.transport.removeItems([player.queue.queue.current!])
  await app.time.advance(1000)
  // A further second passes after the removal, yet 5 seconds are expected and not 6: the play ends
  // at the removal, with no later event needed to close it.
  expect(player.plays.map(({ trackId, playedSeconds }) => [trackId, playedSeconds])).toEqual([['a', 5]])
})

// The last two values are the track that should be current afterwards and its position in
// milliseconds: the seek stays on a at 5000, the next track is b from 0.
test.each([
  ['a seek', () => player.transport.seek(5000), 'a', 5000],
  ['the next track', () => player.transport.next(), 'b', 0],
])(
  '%s together with a pause leaves silence, and the music goes on from there',
  async (_, act, id, position) => {
    player.play('a b')
    await player.untilNow('a playing')
    await app.time.advance(2000)
    player.transport.setPause('Pause')
    // Runs in the same turn as the pause before it, so that neither command has been carried out
    // when the other arrives. The engine must not sound the new place for a moment before it falls
    // silent.
    act()
    await app.time.advance(100)
    expect([await player.isHeard(), player.now, player.queue.currentTrackPosition]).toEqual([
      false,
      `${id} paused`,
      position,
    ])
    player.transport.setPause('Unpause')
    await player.untilNow(`${id} playing`)
    await app.time.advance(500)
    // Half a second of music from the place that was chosen during the pause: 5500 for the seek,
    // 500 for the next track.
    expect(player.queue.currentTrackPosition).toBe(position + 500)
  },
)

// The three seeks are given without a wait in between. The last one goes to 6000, and half a
// second of playing makes 6500; an earlier one carried out late would show as a smaller position.
test('while a position is dragged, only the last one counts', async () => {
  player.play('a')
  await player.untilNow('a playing')
  for (const position of [1000, 2000, 6000]) player.transport.seek(position)
  await app.time.advance(500)
  expect(player.queue.currentTrackPosition).toBe(6500)
})

/**
 * This file exists and can be opened, but holds no sound. That sets it apart from "/nowhere",
 * where the opening itself fails, and so the two lead to different errors.
 */
function brokenFile(): string {
  const path = join(directories.temporary, 'broken.flac')
  writeFileSync(path, 'no music at all, whatever its name says')
  return path
}

/**
 * Stands for a service that doesn't answer at all. The promise is neither fulfilled nor rejected,
 * so that only the player's own time limit can end the wait.
 */
const never = new Promise<never>(() => {})

/** Takes calls, and never answers. */
async function silentServer(): Promise<ApiResponse<string[]>> {
  // The server closes itself once the player gives the connection up, so a test has nothing to
  // clean away.
  const server = createServer((_, response) => response.on('close', () => server.close()))
  // Port 0 lets the system pick a free one. It is known only after "listening", which is why the
  // address is put together afterwards.
  await once(server.listen(0, '127.0.0.1'), 'listening')
  return { data: [`http://127.0.0.1:${(server.address() as AddressInfo).port}/`] }
}

// The number is the least time in seconds until the error is told. With 0 the failure is final at
// once; with 30 the load limit of the playback manager has to run out first. "NoTimeNow" is in the
// second group although it is an answer: it isn't told as a failure of its own, and the wait goes
// on to the limit.
test.each<[string, () => ApiResponse<string[]> | Promise<ApiResponse<string[]>>, seconds: number]>([
  ['playbackFailedCorruptMedia', () => ({ data: [brokenFile()] }), 0],
  ['playbackFailedOpen', () => ({ data: ['/nowhere'] }), 0],
  ['playbackUriNotLoggedInTidal', () => ({ error: 'TidalNotLoggedIn' }), 0],
  ['metadataGeneralTimeout', () => ({ error: 'NoTimeNow' }), 30],
  ['metadataGeneralTimeout', () => never, 30],
  ['timeoutPlaybackEngineTrackOnline', silentServer, 30],
])('%s pauses, and the next try is a fresh one', async (error, address, seconds) => {
  player.addresses.set('a', address)
  player.play('a b')
  const start = app.time.elapsed()
  await player.until(() => player.errors.length > 0, 100)
  // Reading files takes some time, too.
  const waited = (app.time.elapsed() - start) / 1000
  // The error must come within ten seconds after the earliest moment, so for 30 from 30 up to but
  // not including 40 seconds.
  expect([waited >= seconds, waited < seconds + 10]).toEqual([true, true])
  // Longer than the load limit of 30 seconds. While the player is paused the limit doesn't apply,
  // so there must still be one error and a must still be the current track.
  await app.time.advance(31_000)
  expect([player.errors, player.now]).toEqual([[error], 'a paused'])
  player.addresses.clear()
  player.transport.setPause('Unpause')
  await player.untilNow('a playing', 10)
})

// The failing track is the queued one, so its tries happen while a is being heard and must not
// disturb it. Only when b becomes the current track does the failure count for the listener.
test('a queued track that fails is tried three times, and again when its turn has come', async () => {
  player.addresses.set('b', () => ({ data: ['/nowhere'] }))
  player.play('a b c')
  await player.untilNow('a playing')
  await player.until(() => player.queue.currentTrackPosition > 9000, 50)
  // Each time the cache is tried before the address; that has nothing of the first track either.
  expect(player.feedback.filter(({ type }) => type === 'StoppedOpenFailed')).toHaveLength(1 + 3 * 2)
  // Nine seconds into a, all tries for b have failed, and still nothing has been told.
  expect([player.errors, player.now]).toEqual([[], 'a playing'])
  await player.untilNow('b paused', 100)
  expect(player.errors).toEqual(['playbackFailedOpen'])
  // Given while the player is paused on the broken track: c becomes current first, and the Unpause
  // then starts it.
  player.transport.next()
  player.transport.setPause('Unpause')
  await player.untilNow('c playing', 10)
})

test('an address that has expired during a pause is asked for anew', async () => {
  const old = toneFile('old.wav', 10)
  player.addresses.set('b', () => ({ data: [old] }))
  player.play('a b')
  await player.untilNow('a playing')
  // Waits until b has been given its address. Removing the file earlier would only test a first
  // request and not the use of an address that has grown old.
  await player.until(() => player.queue.playbackManager.queued?.track?.payload !== undefined)
  player.transport.setPause('Pause')
  await app.time.advance(600_000)
  // The old address now leads nowhere, and with the entry gone from the map the next request gets
  // a good one. The test passes only if b is asked for again instead of being played from what was
  // kept.
  rmSync(old)
  player.addresses.clear()
  player.transport.next()
  player.transport.setPause('Unpause')
  await player.untilNow('b playing', 10)
  expect(player.errors).toEqual([])
})

// Here Play follows right upon the failure, without the long wait of the table above, so the
// address that failed can't have been dropped merely for its age.
test('an address that led nowhere is asked for anew when somebody presses Play again', async () => {
  player.addresses.set('a', () => ({ data: ['/nowhere'] }))
  player.play('a')
  await player.until(() => player.errors.length > 0, 10)
  player.addresses.clear()
  player.transport.setPause('Unpause')
  await player.untilNow('a playing', 10)
})

/** Gives what removes the download. */
function download(id: string): () => void {
  // Puts a tone under the track's id in the documents directory and marks the track as downloaded.
  // The function it returns first takes the mark away and then the file, so that the track doesn't
  // claim a file that is gone.
  const track = player.library.track(id)
  const file = `${directories.documents}/${id}`
  copyFileSync(toneFile(`${id}.wav`, 10), file)
  track.isDownloadedSync = true
  return () => {
    track.isDownloadedSync = false
    rmSync(file)
  }
}

test('a track whose download was removed just now is streamed again', async () => {
  const remove = download('c')
  player.play('c')
  await player.untilNow('c playing')
  player.transport.setPause('Pause')
  // The track is the current one and paused when its file goes, so what the player remembers about
  // it still points to the download.
  remove()
  await app.time.advance(10_000)
  player.play('c')
  await player.untilNow('c playing', 10)
  expect(player.errors).toEqual([])
})

test('so is the next track, though it was prepared from its file', async () => {
  download('a')
  const remove = download('b')
  player.play('a b')
  // From here on the engine holds b, prepared from its file. Removing the file earlier would let b
  // be prepared as a stream from the beginning, and nothing would be tested.
  await player.until(() => player.feedback.some(({ type }) => type === 'QueueSlotSet'))
  remove()
  player.transport.next()
  await player.untilNow('b playing', 10)
  // Only b was asked for, and once: a came from its download, and b needed an address after its
  // file had gone.
  expect([player.errors, player.asked]).toEqual([[], ['b']])
})

test('one streaming service gets a second chance before its music counts as blocked', async () => {
  Object.assign(player.library.track('a'), { fromNugs: true })
  player.addresses.set('a', () => ({ data: ['/nowhere'] }))
  player.play('a b')
  const start = app.time.elapsed()
  await player.until(() => player.errors.length > 0, 50)
  expect(player.errors).toEqual(['nugsContentGeoBlocked'])
  // The error alone wouldn't show that there was a second try. The 200 ms that have passed at
  // least do, as a path that doesn't exist fails without such a wait.
  expect(app.time.elapsed() - start).toBeGreaterThanOrEqual(200)
})

test('the consent to end the playing elsewhere goes to the track that was chosen', async () => {
  const { transport, queue } = player
  let consent = 'ask'
  const asked: string[] = []
  // Taken out before the API is changed, so that the replacement below can note the request and
  // pass it on to the function it replaces.
  const { getPlaybackUris } = transport.core.api
  Object.assign(transport.core.api, {
    confirmDeviceTakeover: () => {
      consent = 'allow'
    },
    // Reading the consent uses it up: one request gets "allow", and the ones after it get "ask"
    // until somebody confirms again.
    takeDeviceTakeover: () => {
      const taken = consent
      consent = 'ask'
      return taken
    },
    getPlaybackUris: (...request: Parameters<typeof getPlaybackUris>) => {
      asked.push(`${request[1]} ${request[2]}`)
      return getPlaybackUris(...request)
    },
  })
  player.play('a b c')
  await player.untilNow('a playing')
  await player.until(() => asked.length === 2, 50)
  transport.setPause('Pause')
  await app.time.advance(600_000)
  transport.playFromHere(queue.queue.at(2)!)
  await player.untilNow('c playing')
  // The request for b is made by the player itself, to prepare the next track, and must neither
  // carry nor use up a consent. The tracks the user chose, a and then c, each have their own.
  expect(asked).toEqual(['a allow', 'b ask', 'c allow'])
})

test('nobody hears of a player that has ended, however late its answers come', async () => {
  player.addresses.set('a', () => never)
  player.play('a')
  await player.until(() => player.asked.length > 0, 10)
  player.transport.destroy()
  // The manager hands its repeating timer to this disposer, so both steps are needed to bring the
  // player to rest.
  await player.transport.core.disposer.disposeAll()
  const { state } = player.queue
  const asked = player.asked.length
  // More than the 30 seconds of the load limit, since a time-out that is told after the end is one
  // of the late answers meant here. The state is compared with the one right after the end.
  await app.time.advance(40_000)
  expect([player.errors, player.queue.state, player.asked.length]).toEqual([[], state, asked])
})

test('a station plays until it is paused, and is tuned in to anew', async () => {
  player.tuneIn('r')
  await player.until(() => player.queue.state === 'playing', 10)
  player.transport.setPause('Pause')
  await app.time.advance(100)
  expect(await player.isHeard()).toBe(false)
  player.transport.setPause('Unpause')
  await player.until(() => player.queue.state === 'playing', 10)
  // Messages about one request share an id, so the number of different ids is the number of
  // requests the engine was given. Two means that the station was opened again after the pause and
  // not merely resumed.
  const requests = new Set(player.feedback.map(({ id }) => id))
  expect([requests.size, player.errors]).toEqual([2, []])
})

/** With a page, in which each sound lasts so long. */
const startWithPage = async (lengthMs: number): Promise<ClockMaker> => {
  // The player from beforeEach is already running with the other output, so it has to go before
  // one is made that plays through a page.
  await player.dispose()
  player = new TestPlayer(app, { nullOutput: undefined })
  const maker = new ClockMaker()
  const send = (command: SoundCommand) => {
    // Only sounds that are begun directly get the given length. Sounds that are prepared with
    // "queue" go through as they are.
    const isStart = command.type === 'play'
    maker.send(isStart ? { ...command, sound: { ...command.sound, lengthMs } } : command)
  }
  // Has to come before the player starts, so that it finds the page when it does. The send given
  // here looks maker.send up at each command, which is why tests can replace that method later and
  // still see the commands.
  phoneControl.playbackEngine.usePage({
    isConnected: new ValueNotifier(true),
    isHeldBack: new ValueNotifier(false),
    reports: maker.reports,
    send,
  })
  await player.start()
  return maker
}

test('a station whose stream has ended is silent until somebody wants it again', async () => {
  await startWithPage(5000)
  player.tuneIn('r')
  await player.until(() => player.queue.state === 'playing', 10)
  await app.time.advance(10_000)
  const requests = new Set(player.feedback.map(({ id }) => id))
  // The stream ended after five seconds, and five more have passed. One request means that the
  // player didn't tune in again by itself, and the end of a station is not an error.
  expect([requests.size, player.queue.state, player.errors]).toEqual([1, 'paused', []])
  player.transport.setPause('Unpause')
  await player.until(() => player.queue.state === 'playing', 10)
})

// The last number counts requests over both beginnings. A station makes one each time, so 2; a
// track makes two each time, cache and address, so 4. A station has no track, and therefore
// "undefined" stands where the id would be.
test.each<[string, SoundFailure, start: () => void, now: string, requests: number]>([
  ['a station that falls silent after a while', 'slow', () => player.tuneIn('r'), 'undefined playing', 2],
  // Each time the cache is tried before the address.
  ['a track that is damaged after a while', 'corrupt', () => player.play('a'), 'a playing', 4],
  ['a track whose address expires after a while', 'slow', () => player.play('a'), 'a playing', 4],
])('%s is begun anew', async (_, reason, start, now, count) => {
  const { reports } = await startWithPage(3_600_000)
  let sound = 0
  reports.subscribe(report => {
    // Follows the newest sound, because the failure sent below must bear the id of the one that is
    // being heard.
    if (report.type === 'started') sound = report.id
  })
  start()
  await player.untilNow(now, 10)
  await app.time.advance(60_000)
  // As when the phone has left the network that the stream came over.
  reports.next({ type: 'failed', id: sound, reason, message: 'Nothing more came' })
  await app.time.advance(5000)
  await player.untilNow(now, 10)
  const requests = new Set(player.feedback.map(({ id }) => id))
  expect([requests.size, player.errors]).toEqual([count, []])
})

test('a prepared track whose address has expired by its turn is begun with a new one', async () => {
  const maker = await startWithPage(60_000)
  // Bound before the method is replaced, or the replacement would call itself.
  const send = maker.send.bind(maker)
  const prepared: number[] = []
  maker.send = command => {
    if (command.type === 'queue' && command.sound) prepared.push(command.sound.id)
    send(command)
  }
  maker.reports.subscribe(({ type }) => {
    // When a ends, the id of the sound prepared last, which is b, is reported as failed, just when
    // b should take over. With nothing prepared there is no id, and no failure is sent.
    const id = type === 'ended' ? prepared.pop() : undefined
    if (id) maker.reports.next({ type: 'failed', id, reason: 'slow', message: 'Refused' })
  })
  player.play('a b')
  await player.untilNow('a playing', 10)
  await player.untilNow('b playing', 100)
  // The second b is the new address. The failure costs one more request but is not told as an
  // error.
  expect([player.asked, player.errors]).toEqual([['a', 'b', 'b'], []])
})

test('in a tunnel, the music waits where it is, can be sought and paused, and goes on with all that was ready', async () => {
  const page = await startWithPage(3_600_000)
  const { transport, queue, feedback } = player
  let id = 0
  page.reports.subscribe(report => {
    if (report.type === 'started') id = report.id
  })
  player.play('a b')
  await player.untilNow('a playing', 10)
  await player.until(() => feedback.some(({ type }) => type === 'QueueSlotSet'), 10)
  const requests = () => new Set(feedback.map(({ id }) => id)).size
  const before = requests()
  const waitAt = async (at: number) => {
    // The sound is held on the page itself, without the player's doing, and the report then says
    // that it waits at this place. The player still wants to play, so it must show "loading" and
    // not "paused".
    page.send({ type: 'pause', isPaused: true })
    page.reports.next({ type: 'time', id, at, isClipping: false, isWaiting: true })
    // Ten times the load limit. The limit is not for a sound that was loaded and now waits, so
    // neither an error nor a pause may come of it.
    await app.time.advance(300_000)
    expect([player.now, queue.currentTrackPosition]).toEqual(['a loading', at])
  }
  await app.time.advance(2000)
  await waitAt(queue.currentTrackPosition)
  // No new request, so the current sound and the prepared one were kept and not loaded again.
  expect(requests()).toBe(before)
  // The phone may notice only now that it has no network.
  for (const isReachable of [false, true]) player.library.track('a').isAvailableForPlayback = isReachable
  transport.seek(5000)
  await app.time.advance(100)
  await waitAt(5000)
  transport.setPause('Pause')
  await app.time.advance(100)
  expect(player.now).toBe('a paused')
  transport.setPause('Unpause')
  await app.time.advance(1000)
  // The last wait was at 5000, and one second of music has followed since.
  expect([player.now, queue.currentTrackPosition, player.errors]).toEqual(['a playing', 6000, []])
})

// With c there is something to go on to, without it b is the last. In neither case may the player
// leave b because the network has gone.
test.each(['a b c', 'a b'])(
  'what still loads when the phone notices a tunnel is heard after it: b of %s',
  async ids => {
    const { transport, library } = player
    // Holds the answer for b back until the test lets it go, so that the notice is sure to come in
    // the middle of loading.
    const end = Promise.withResolvers<void>()
    player.addresses.set('b', async () => {
      await end.promise
      return { data: [toneFile('b.wav', 10)] }
    })
    player.play(ids)
    await player.untilNow('a playing')
    transport.next()
    await player.until(() => player.asked.includes('b'), 10)
    const notice = (isReachable: boolean) => {
      Object.assign(transport.core.availabilityManager, { hasConnectivity: isReachable })
      for (const id of ids.split(' ')) library.track(id).isAvailableForPlayback = isReachable
    }
    notice(false)
    // Stays well below the load limit, so that b is still loading for want of an answer and hasn't
    // timed out.
    await app.time.advance(10_000)
    expect(player.now).toBe('b loading')
    notice(true)
    end.resolve()
    await player.untilNow('b playing', 10)
  },
)

test('a station that is not to be had says so, and is tuned in to when somebody wants it again', async () => {
  // A track's address may be old, and would be asked for anew. A station has only this one.
  player.play('a b')
  await player.untilNow('b playing', 100)
  player.tuneIn('r')
  const file = join(directories.temporary, 'station r.wav')
  // The player acts on a new station only in a microtask. The file is moved in the same turn, so
  // it is gone before anything tries to open it.
  renameSync(file, `${file}.away`)
  await player.until(() => player.errors.length > 0, 10)
  expect([player.errors, player.queue.state]).toEqual([['playbackFailedOpen'], 'paused'])
  renameSync(`${file}.away`, file)
  player.transport.setPause('Unpause')
  await player.until(() => player.queue.state === 'playing', 10)
})

// The command type picks what is refused: "play" for the current sound, "queue" for a prepared
// one. In the second row a itself goes through and is heard, so the tries counted are those for b.
test.each<[string, SoundCommand['type'], start: () => void, tries: number, errors: string[]]>([
  ['a station is a failure', 'play', () => player.tuneIn('r'), 1, ['playbackFailedOpen']],
  ['a queued track is tried three times', 'queue', () => player.play('a b'), 3, []],
])('%s when the page cannot fetch it', async (_, type, start, count, errors) => {
  const maker = await startWithPage(3_600_000)
  const send = maker.send.bind(maker)
  let tries = 0
  maker.send = command => {
    if (command.type !== type || !('sound' in command) || !command.sound) return send(command)
    const { id } = command.sound
    tries++
    // The refusal comes a little later, as from a real page, and not while the command is still
    // being given.
    clock.after(10, () => maker.reports.next({ type: 'failed', id, reason: 'slow', message: 'Hung up' }))
  }
  start()
  // Long enough for a fourth try to show itself if there were one.
  const end = app.time.elapsed() + 9000
  await player.until(() => app.time.elapsed() > end, 50)
  expect([tries, player.errors]).toEqual([count, errors])
})

test.each([
  [1, 0],
  [2, 0],
  [1, 3000],
  [2, 3000],
])(
  'a station that is tapped %s times is heard, also when the stored queue takes %s ms',
  async (taps, time) => {
    await player.dispose()
    player = new TestPlayer(app)
    const { queue } = player
    // Keeps the real loading and puts a delay before it, to have the stored queue arrive after the
    // taps.
    const load = queue.loadState.bind(queue)
    queue.loadState = async () => {
      await new Promise<void>(resolve => clock.after(time, resolve))
      await load()
    }
    // The station is chosen before the player has started. The stored queue that is read later
    // must not take its place.
    for (let tap = 0; tap < taps; tap++) player.tuneIn('r')
    await player.start()
    await player.until(() => queue.state === 'playing', 10)
  },
)

test('the music goes on where it was when the output is configured anew', async () => {
  player.play('a b')
  await player.untilNow('a playing')
  await app.time.advance(2000)
  player.nullOutput.value = new VOSKNullOutput([])
  await player.until(() => player.queue.state !== 'playing', 50)
  await player.untilNow('a playing', 50)
  // Two seconds had been heard. The 100 ms of leeway allow for a position that was noted slightly
  // before the interruption.
  expect(player.queue.currentTrackPosition).toBeGreaterThan(1900)
  await player.untilNow('b playing', 100)
})

test('a pause holds that comes while the output is configured anew', async () => {
  player.play('a b')
  await player.untilNow('a playing')
  player.nullOutput.value = new VOSKNullOutput([])
  // Catches the moment between the old output and the new one. A pause given after the music is
  // back would test nothing new.
  await player.until(() => player.queue.state !== 'playing', 1)
  player.transport.setPause('Pause')
  await app.time.advance(500)
  expect([player.now, await player.isHeard()]).toEqual(['a paused', false])
})

test('what can’t be prepared in a tunnel is prepared after it', async () => {
  const { transport, library, addresses, feedback } = player
  const long = toneFile('long.wav', 60)
  // A minute of sound, so that a is still playing after both stretches of 20 seconds and b is
  // still the queued track.
  addresses.set('a', () => ({ data: [long] }))
  addresses.set('b', () => ({ data: ['/nowhere'] }))
  player.play('a b')
  await player.untilNow('a playing')
  for (const isReachable of [false, true]) {
    Object.assign(transport.core.availabilityManager, { hasConnectivity: isReachable })
    for (const id of ['a', 'b']) library.track(id).isAvailableForPlayback = isReachable
    await app.time.advance(20_000)
    // After the first round b gets its usual address back, so it can be prepared once the network
    // is there. In the second round there is nothing left to delete.
    addresses.delete('b')
  }
  expect(feedback.map(({ type }) => type)).toContain('QueueSlotSet')
})

test('however often its address expires, a track goes on where its listener leaps to', async () => {
  const { reports } = await startWithPage(3_600_000)
  let sound = 0
  reports.subscribe(report => {
    if (report.type === 'started') sound = report.id
  })
  // Longer than the farthest leap, which goes to 300 seconds, and the 20 seconds that follow it.
  const long = toneFile('long.wav', 400)
  player.addresses.set('a', () => ({ data: [long] }))
  player.play('a')
  await player.untilNow('a playing', 10)
  for (const [place, isRefused] of [
    [200_000, true],
    [100_000, false],
    [300_000, true],
  ] as const) {
    player.transport.seek(place)
    // Lets the seek reach the engine first, since the player carries it out in a microtask. The
    // refusal then hits the sound at its new place.
    await settle()
    if (isRefused) reports.next({ type: 'failed', id: sound, reason: 'slow', message: 'Refused' })
    await app.time.advance(20_000)
  }
  expect([player.now, player.errors]).toEqual(['a playing', []])
})
