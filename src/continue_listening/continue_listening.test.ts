/*
 * Tests the whole feature around a real Transport: what the phone plays becomes reports to a
 * server in memory, and what that server answers becomes the offer that the cubit shows. `start`
 * builds the core, the transport and the cubit, and a test that calls `end` and `start` again
 * plays an application that is restarted. Server and library outlive such a restart, while `core`
 * and `cubit` are replaced, so the helpers read them at each call. Timers move only with `pass`,
 * and the later tests add cars and push messages as further causes.
 */
import { Subject } from 'rxjs'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clock } from '#common/clock.ts'
import { phoneControl } from '#platform/phone.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import type { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { HttpContent } from '#src/connectivity/http/http_content.ts'
import { ServerAnswerException, ServerResponse } from '#src/connectivity/services/server_response.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import type { TarnRadioDescription } from '#src/preferences/radio_session_records.ts'
import type { StationInfo } from '#src/records/live_radio.ts'
import type { AudioDevices, Interruptions, UsageReports } from '#src/transport/playback_services.ts'
import { TestPlayback } from '#src/transport/testing/test_playback.ts'
import { layout, TestLibrary, testTransportCore } from '#src/transport/testing/test_queue.ts'
import { Transport } from '#src/transport/transport.ts'
import type { ContinueListeningCubit } from './continue_listening_cubit.ts'
import { type ContinueListeningSession, sessionFromJson } from './continue_listening_session.ts'
import { type ContinueListeningCore, startContinueListening } from './start_continue_listening.ts'

const app = givenTestApp()
const minute = 60_000

/** What the server is asked for, and how it answers. */
class TestServer {
  readonly calls: { readonly call: string; readonly body: Record<string, unknown> }[] = []
  /** On offer. */
  session: object | undefined
  status = 200
  /** Answers wait for this. */
  delay: Promise<unknown> | undefined

  /**
   * Notes the call before it waits or fails, so attempts without a network count as calls too.
   * Status and session are those of the moment of asking: a test may change them while an answer
   * is held back, and the late answer still says the old thing.
   */
  readonly post = async (path: string, content?: HttpContent) => {
    const body = JSON.parse(String(Buffer.from(content!.body)))
    const { status, session } = this
    this.calls.push({ call: path.replace('/continue_listening/', ''), body })
    // The promise is read once for each call. Setting `delay` to undefined lets new calls through,
    // but those that wait already go on waiting.
    await this.delay
    if (status === 0) throw new Error('There is no network')
    const response = new ServerResponse(
      status,
      { 'content-type': 'application/json' },
      Buffer.from(JSON.stringify({ session })),
    )
    if (status !== 200) throw new ServerAnswerException(response)
    return response
  }

  of(call: string): Record<string, unknown>[] {
    return this.calls.filter(each => each.call === call).map(({ body }) => body)
  }

  get reports(): ContinueListeningSession[] {
    // Goes through the application's own parser, so the tests compare what a reader of the report
    // would get, not the raw body.
    return this.of('report').map(({ session }) => sessionFromJson(session)!)
  }

  /** Each as "paused b c 12". */
  get reported(): string[] {
    return this.reports.map(({ state, trackIds, seekSeconds }) => [state, ...trackIds, seekSeconds].join(' '))
  }
}

/**
 * One object for all tests, which `start` doesn't make anew. A count raised in one test is still
 * raised in the next, so only its change within a test can mean anything.
 */
const interruptions = {
  desiredPlaybackState: 'paused',
  keptPauses: 0,
  audioDeviceResumes: 0,
  initialize: async () => {},
  notifyUserPlayAction: () => {},
  notifyUserPauseAction: () => {},
  cleanup: () => {},
}

let server: TestServer
let library: TestLibrary
let core: ReturnType<typeof startedCore>
let cubit: ContinueListeningCubit
let events: AnalyticsEvent[]

function startedCore() {
  const made = testTransportCore(library, {
    // A radio may ask for more tracks and gets none, so the queue holds just what a test has put
    // there.
    tarnRadioSessionNew: async () => ({ data: { status: 'NoContent' } }),
  })
  const serverAnswerChanges = new Subject<boolean>()
  // Takes `server` as it is now, so it must have been made before the core.
  Object.assign(made.connectivity, {
    requests: server,
    server: { coreId: 'server' },
    account: { userId: 'ada' },
    serverAnswerChanges,
    showsOfflineContent: true,
  })
  const transport = new Transport(made, undefined, {
    playbackManager: (_, engine, callbacks) => new TestPlayback(engine, callbacks),
    usageReportManager: () =>
      ({ loadState: async () => {}, storeState() {}, destroy() {} }) as Partial<UsageReports> as UsageReports,
    audioDeviceManager: () => ({}) as AudioDevices,
    interruptionManager: () => interruptions as unknown as Interruptions,
  })
  return Object.assign(made, { transport, serverAnswerChanges })
}

/** With the queue as it was last stored. */
async function start(): Promise<void> {
  core = startedCore()
  cubit = startContinueListening({
    ...(core as unknown as ContinueListeningCore),
    // A getter, so that a test can choose another profile in the middle and the cubit sees it
    // without a restart.
    get profile() {
      return core.profileManager.selectedProfile
    },
  })
  let isReady = false
  // Awaiting this directly would hang, as the start needs virtual time to pass. The loop below
  // moves the clock by 100 milliseconds until it is done.
  void core.transport.lateInit().then(() => {
    isReady = true
  })
  await vi.waitFor(async () => {
    await app.time.advance(100)
    expect(isReady).toBe(true)
  })
}

async function end(): Promise<void> {
  core.transport.destroy()
  await core.disposer.disposeAll()
}

beforeEach(async () => {
  // Server, library and the analytics spy come before `start`, which hands the first two over and
  // may already report events.
  server = new TestServer()
  library = new TestLibrary()
  events = []
  vi.spyOn(Analytics, 'report').mockImplementation(event => void events.push(event))
  await start()
})
afterEach(async () => {
  // The end comes before the mocks are restored, so that what is still reported meanwhile goes to
  // them. Car session and lifecycle belong to the whole process and would otherwise reach into the
  // next test.
  await end()
  Analytics.endCarSession()
  phoneControl.lifecycle.report(undefined)
  vi.restoreAllMocks()
})

const play = (ids: string) => core.transport.playTracks('album', 'playNow', 'album', library.offer(ids))
const pause = () => core.transport.setPause('Pause')
const pass = (milliseconds: number) => app.time.advance(milliseconds)
const queue = () => core.transport.playQueue

/**
 * By default the other place is paused at track b, 95 seconds in, and was updated just now. Fields
 * given by the test win, as they are spread last.
 */
const kitchen = (fields: object = {}) => ({
  zoneId: 'kitchen',
  zoneName: 'Kitchen',
  state: 'paused',
  kind: 'tracks',
  trackIds: ['a', 'b', 'c', 'd'],
  index: 1,
  seekSeconds: 95,
  updatedAt: new Date(app.time.now()).toISOString(),
  ...fields,
})
/**
 * Such as "available kitchen", or only "none" when there is no session.
 */
const offered = () => `${cubit.state.type} ${cubit.state.session?.zoneId ?? ''}`.trim()

test('the server hears what the phone plays, once for each change', async () => {
  play('a b c')
  await pass(5000)
  pause()
  await pass(1000)
  core.transport.seek(30_000)
  await pass(1000)
  core.transport.resume()
  await pass(1000)
  core.transport.next()
  await pass(20_000)
  core.transport.clear('all')
  await pass(0)
  // Each command gives one report, and the 20 seconds of mere playing give none. The list begins
  // with the current track, so after `next` it is "b c".
  expect(server.reported).toEqual([
    'playing a b c 0',
    'paused a b c 5',
    'paused a b c 30',
    'playing a b c 30',
    'playing b c 0',
    expect.stringMatching(/^paused b c \d+$/),
  ])
  expect(server.of('report')[0]).toMatchObject({
    profileId: 'me',
    session: { zoneId: expect.stringMatching(/^lumo:/), zoneName: 'Lumo', kind: 'tracks', title: 'Blue' },
  })
})

test('a station ends what played before it, which others can go on with', async () => {
  play('a b c')
  await pass(20_000)
  const streams = [{ streamId: 's', format: 'mp3', uri: 'http://radio/', isAvailable: true, isDefault: true }]
  const station = { station: { stationId: 'r', name: 'Radio' }, streams } as unknown as StationInfo
  core.transport.playRadioStream(station)
  await pass(minute)
  pause()
  await pass(minute)
  // The station itself is never reported, nor is its pause. The music before it is left at 15 of
  // its 20 seconds: whoever goes on with it hears a little again but misses nothing.
  expect(server.reported).toEqual(['playing a b c 0', 'paused a b c 15'])
  play('x')
  await pass(1000)
  expect(server.reported.slice(2)).toEqual(['playing x 0'])
})

test('others learn whose music it is, and what of the album has been heard', async () => {
  const artist = (artistId: string, name: string) => ({ artistId, name, avatarUri: `${name}'s face` })
  const album = (albumId: string, ...mainArtists: object[]) => ({
    album: { albumId, title: albumId, albumArtist: 'Many', imageUri: `${albumId}'s cover`, mainArtists },
  })
  const duo = album('Duo', artist('1', 'Ann'))
  const mix = album('Mix', artist('2', 'Various Artists'))
  const credits = [{ type: 'MainPerformer', role: 'Voice', artist: artist('3', 'Bo') }]
  for (const trackNumber of [1, 2, 3]) library.track(`d${trackNumber}`, { ...duo, trackNumber })
  library.track('m', { ...mix, credits })
  play('m d1 d2 d3 m')
  core.transport.next()
  core.transport.next()
  core.transport.next()
  await pass(1000)
  // Of the queue m d1 d2 d3 m, the current d3 has two tracks of its album behind it, hence the
  // count of 2; the first m belongs to another album. Mix names only "Various Artists", so Bo is
  // taken from the credits of its track.
  expect(server.reports.at(-1)).toMatchObject({
    trackIds: ['d3', 'm'],
    playedCount: 2,
    title: 'Duo',
    subtitle: 'Many',
    imageKeys: ["Duo's cover", "Mix's cover"],
    artists: [
      { name: 'Ann', imageKey: "Ann's face" },
      { name: 'Bo', imageKey: "Bo's face" },
    ],
    albumId: undefined,
  })

  // Of a radio, only what somebody has queued goes along: the radio finds more by itself.
  const { tarnRadio } = core.transport
  vi.spyOn(tarnRadio, 'sessionActive', 'get').mockReturnValue(true)
  vi.spyOn(tarnRadio, 'wantedRadioSessionType', 'get').mockReturnValue('albumRadio')
  vi.spyOn(tarnRadio, 'wantedRadioSessionObjectId', 'get').mockReturnValue('album')
  const description = { type: 'album', album: { ...duo.album } } as unknown as TarnRadioDescription
  vi.spyOn(tarnRadio, 'sessionDescription', 'get').mockReturnValue(description)
  const tracks = library.offer('m')
  core.transport.playTracks('m', 'playNow', 'track', tracks, { playActionAgent: 'radio' })
  core.transport.playTracks('m', 'queue', 'track', tracks, { playActionAgent: 'radio' })
  await pass(1000)
  // The second m was queued in the radio's name and is left out, so one remains. Bo comes from
  // that track's credits, Ann from the album the radio was started with.
  expect(server.reports.at(-1)).toMatchObject({
    trackIds: ['m'],
    radioSeed: { type: 'albumRadio', objectId: 'album' },
    title: 'Duo',
    radioArtist: 'Ann',
    lineArtists: [],
    artists: [{ name: 'Bo' }, { name: 'Ann' }],
  })
})

test('without a network the last report waits, and is sent once', async () => {
  server.status = 0
  play('a b c')
  await pass(1000)
  core.transport.next()
  await pass(4000)
  pause()
  await pass(1000)
  // Failed attempts are in the list as well, so the later checks begin after them.
  const failed = server.reports.length
  server.status = 200
  core.serverAnswerChanges.next(false)
  core.serverAnswerChanges.next(true)
  await pass(5 * minute)
  // Only the newest state goes out, not the changes that were missed, and one success is enough:
  // five minutes bring no repetition.
  expect(server.reported.slice(failed)).toEqual(['paused b c 4'])

  server.status = 0
  core.transport.resume()
  await pass(1000)
  server.status = 422
  await pass(minute)
  const refused = server.reports.length
  server.status = 200
  await pass(minute)
  // The attempt without a network is made again after half a minute, with the position of that
  // moment: 4 + 30 = 34. The answer 422 is final, so nothing follows although the server is well
  // again.
  expect(server.reported.slice(failed + 1)).toEqual(['playing b c 4', 'playing b c 34'])
  expect(server.reports).toHaveLength(refused)
})

test.each<[what: string, happens: () => unknown, isServerLate: boolean]>([
  ['it ends while it plays', () => {}, true],
  [
    'it ends before the server has answered to a pause',
    async () => {
      // The pause has reached the server, but the phone never learns so. After the restart it must
      // count as not reported.
      server.delay = new Promise(() => {})
      pause()
      await pass(5000)
    },
    true,
  ],
  [
    'the server that missed a pause is back before the application',
    async () => {
      server.status = 0
      pause()
      await pass(5000)
    },
    false,
  ],
])('others go on where the phone has stopped, though %s', async (_, happens, isServerLate) => {
  play('a b c')
  await pass(minute)
  await happens()
  await end()
  // Otherwise the calls of the restarted application would wait for the same promise, which never
  // resolves.
  server.delay = undefined
  // Late means that the server can't be reached during the start and comes back afterwards.
  // Otherwise it is there from the beginning, and no change of its state announces it.
  server.status = isServerLate ? 0 : 200
  await start()
  server.status = 200
  if (isServerLate) core.serverAnswerChanges.next(true)
  await pass(minute)
  const seconds = Math.trunc(queue().currentTrackPosition / 1000)
  // The stored position may lag behind the minute that was played, but it must not be 0. The
  // report has to name the same second at which the queue stands.
  expect(seconds).toBeGreaterThan(50)
  expect(server.reported.at(-1)).toBe(`paused a b c ${seconds}`)
  const reports = server.reports.length
  core.serverAnswerChanges.next(true)
  await pass(minute)
  expect(server.reports).toHaveLength(reports)
})

test('a server that knows nothing of it is asked once', async () => {
  server.session = kitchen()
  await cubit.refresh()
  expect(offered()).toBe('available kitchen')
  server.status = 404
  // A 404 counts as an answer, so `refresh` gives true and the offer goes. From then on neither
  // questions nor reports are sent, not even for the track played below.
  expect([await cubit.refresh(), offered()]).toEqual([true, 'none'])
  const asked = server.calls.length
  expect(await cubit.refresh()).toBe(true)
  play('a')
  await pass(1000)
  expect(server.calls).toHaveLength(asked)
})

test('an offer stays away while the phone plays, and what the server said before is forgotten', async () => {
  server.session = kitchen()
  const answer = Promise.withResolvers<void>()
  server.delay = answer.promise
  const early = cubit.refresh()
  play('x')
  await pass(1000)
  answer.resolve()
  expect(await early).toBe(true)
  // The answer came while the phone was playing: it is neither shown nor stored for later.
  expect([offered(), app.preferences.has('continue_listening.last_session')]).toEqual(['none', false])
  pause()
  await pass(0)
  expect(offered()).toBe('available kitchen')

  // The newest question counts, whichever answer comes first.
  const slow = Promise.withResolvers<void>()
  server.delay = slow.promise
  server.session = kitchen({ zoneId: 'bath' })
  const old = cubit.refresh()
  server.delay = undefined
  server.session = kitchen({ zoneId: 'hall' })
  await cubit.refresh()
  // This answer still says "bath", since the server took the session when it was asked. It comes
  // last but belongs to the older question, so "hall" stays.
  slow.resolve()
  await old
  expect(offered()).toBe('available hall')

  // Until the server answers, the last offer is shown; another profile has none.
  server.status = 0
  // False means that no answer came, not that there is no offer.
  expect([await cubit.refresh(), offered()]).toEqual([false, 'available hall'])
  core.profileManager.selectedProfile = { profileId: 'you' }
  expect([await cubit.refresh(), offered()]).toEqual([false, 'none'])
})

test('what was dismissed comes back only when it has begun anew', async () => {
  const startedAt = '2026-01-01T10:00:00.000Z'
  server.session = kitchen({ startedAt })
  await cubit.refresh()
  // The dismissal doesn't reach the server, which goes on offering the session. So the phone
  // itself must remember what was dismissed.
  server.status = 0
  await cubit.dismiss(cubit.state.session!)
  expect(server.of('dismiss')).toEqual([{ profileId: 'me', zoneId: 'kitchen', startedAt }])
  server.status = 200
  // Another index with the same `startedAt` is still the same listening, so it stays hidden. Only
  // the later `startedAt` below makes it a new one.
  server.session = kitchen({ startedAt, index: 2 })
  await cubit.refresh()
  expect(offered()).toBe('none')
  server.session = kitchen({ startedAt: '2026-01-01T11:00:00.000Z' })
  await cubit.refresh()
  expect(offered()).toBe('available kitchen')
})

test('a tap goes on where the other place is, in the same manner', async () => {
  play('x y z')
  await pass(1000)
  pause()
  server.session = kitchen({ shuffle: true, loop: 'loop' })
  await pass(minute)
  await cubit.refresh()
  // The other place has moved on since the offer was shown, from b at 95 seconds to c at 7. The
  // tap asks again, and the queue must begin with the newer state.
  server.session = kitchen({ index: 2, seekSeconds: 7, shuffle: true, loop: 'loop' })
  const started = cubit.play('lumo')
  // The second tap comes while the first is under way: it gives true and starts nothing twice, as
  // the queue below shows.
  expect([offered(), await cubit.play('lumo')]).toEqual(['starting kitchen', true])
  expect(await started).toBe(true)
  await pass(0)
  expect(offered()).toBe('none')
  // Brackets mark the current track. What was heard here, x, stays before it; y and z, which were
  // still to come, make way for the offer.
  expect(layout(queue())).toBe('x [c] d')
  expect([queue().currentTrackPosition, queue().loopMode, queue().shuffleModeActive]).toEqual([
    7000,
    'loop',
    true,
  ])
  const [tapped] = events.filter(({ properties }) => properties['action'] === 'tapped')
  expect(tapped?.properties).toMatchObject({ tile_surface: 'lumo', started: true, own_zone: false })
})

test('the phone goes on with its own music as it was', async () => {
  play('x y z')
  await pass(3000)
  pause()
  await pass(0)
  // The phone's own last report comes back as the offer, so the queue is resumed instead of being
  // filled anew.
  server.session = server.of('report').at(-1)!['session'] as object
  await cubit.refresh()
  const commands = core.transport.listenerCommands
  // Going on this way doesn't raise `listenerCommands`, whose change CarStartHold takes as a sign
  // that somebody has touched the queue.
  expect(await cubit.play('lumo')).toBe(true)
  await pass(0)
  expect([layout(queue()), queue().state, core.transport.listenerCommands]).toEqual([
    '[x] y z',
    'playing',
    commands,
  ])

  // What can't be played any more isn't resumed but passed over.
  pause()
  await pass(0)
  await cubit.refresh()
  library.track('x').isAvailableForPlayback = false
  expect([await cubit.play('lumo'), layout(queue()), queue().state]).toEqual([true, 'x [y] z', 'playing'])
})

/** Milliseconds that each track then takes to be read. */
function readSlowly(milliseconds: number): void {
  // Taken before the spy replaces it, or the mock would call itself. It is then called without its
  // library, so it mustn't depend on `this`.
  const { readObject } = library
  vi.spyOn(library, 'readObject').mockImplementation(async (type, id) => {
    await new Promise<void>(resolve => void clock.after(milliseconds, resolve))
    return readObject(type, id)
  })
}

test.each([
  ['server', () => void (server.delay = new Promise(() => {}))],
  ['tracks', () => readSlowly(5000)],
])('whoever chooses other music while an offer waits for the %s keeps it', async (_, slowDown) => {
  server.session = kitchen()
  // The offer must be there before things slow down, or there would be nothing to tap.
  await cubit.refresh()
  slowDown()
  const started = cubit.play('lumo')
  await pass(1000)
  play('x y')
  await pass(10_000)
  // `play` gives true although the offered music never began; only `started` in the event tells
  // the difference. In the first case the server never answers at all, so the tap mustn't wait for
  // it without end.
  expect([await started, layout(queue()), offered()]).toEqual([true, '[x] y', 'none'])
  const [tapped] = events.filter(({ properties }) => properties['action'] === 'tapped')
  expect(tapped?.properties['started']).toBe(false)
})

test('an offer stays for the phone when the car that has asked for it leaves before it plays', async () => {
  server.session = kitchen()
  await cubit.refresh()
  readSlowly(5000)
  const drive = new AbortController()
  const started = cubit.play('carPlay', drive.signal)
  await pass(1000)
  // One second into reads that take five, so nothing is in the queue yet. Unlike a choice of other
  // music, this leaves the offer standing.
  drive.abort()
  await pass(10_000)
  await started
  const [tapped] = events.filter(({ properties }) => properties['action'] === 'tapped')
  expect([layout(queue()), offered(), tapped?.properties['started']]).toEqual([
    '[]',
    'available kitchen',
    false,
  ])
})

test('a queue that is cleared stays so, whatever of the offer is still to come', async () => {
  server.session = kitchen({ trackIds: Array.from({ length: 40 }, (_, index) => `t${index}`), index: 0 })
  await cubit.refresh()
  readSlowly(1000)
  const started = cubit.play('lumo')
  await pass(1000)
  // The first 16 tracks are enough to start with. The other 24 are still to be read when the queue
  // is cleared, and mustn't be added afterwards.
  expect([await started, queue().queue.length]).toEqual([true, 16])
  core.transport.clear('all')
  await pass(10_000)
  expect(queue().queue.length).toBe(0)
})

test('tracks that can’t be played are passed over, and the user hears how many', async () => {
  const ids = Array.from({ length: 40 }, (_, index) => `t${index}`)
  for (const id of ids) library.track(id).isAvailableForPlayback = ['t17', 't30'].includes(id)
  const missing: unknown[] = []
  core.disposer.busHandler('continueListening.offlineTracks', ({ payload }) => missing.push(payload))
  server.session = kitchen({ trackIds: ids, index: 0 })
  await cubit.refresh()
  expect(await cubit.play('lumo')).toBe(true)
  await pass(0)
  // The first track that can be played, t17, lies beyond the first 16, so the search has to go on.
  // It starts at 0, since the 95 seconds belonged to t0, and 40 - 2 = 38 are missing.
  expect([layout(queue()), queue().currentTrackPosition, missing]).toEqual([
    '[t17] t30',
    0,
    [{ missing: 38, total: 40 }],
  ])

  pause()
  await pass(0)
  library.track('t30').isAvailableForPlayback = false
  server.session = kitchen({ trackIds: ['t1', 't30'], index: 0 })
  await cubit.refresh()
  // Neither track can be played now: the tap fails, the queue stays as it was, and the offer isn't
  // used up.
  expect([await cubit.play('lumo'), layout(queue())]).toEqual([false, '[t17] t30'])
  await pass(0)
  expect(offered()).toBe('available kitchen')
})

test('a radio goes on as one', async () => {
  const radioSeed = { type: 'albumRadio', objectId: 'blue' }
  const start = vi.spyOn(core.transport, 'playAlbumRadio')
  const radio = { kind: 'radio', radioSeed }
  server.session = kitchen(radio)
  await cubit.refresh()
  await cubit.play('lumo')
  expect(queue().currentlyPlaying).toMatchObject({ sourceObjectType: 'album', sourceId: 'blue' })
  const asked = vi.spyOn(core.api as never, 'tarnRadioSessionNew' as never)
  await pass(15 * minute)
  // By now the offered tracks no longer suffice, and the radio asks for more with the seed from
  // the offer.
  expect(asked).toHaveBeenCalledWith(expect.objectContaining({ type: 'albumRadio', objectId: 'blue' }))

  core.transport.clear('all')
  await pass(0)
  // With no tracks to go on with, only the seed is left, so the radio is started afresh.
  server.session = kitchen({ ...radio, trackIds: [], index: 0 })
  await cubit.refresh()
  expect(await cubit.play('lumo')).toBe(true)
  expect(start).toHaveBeenCalledWith('me', 'blue')
})

test('an offer is reported as shown once a day for each place', async () => {
  server.session = kitchen()
  await cubit.refresh()
  const { session } = cubit.state
  for (const surface of ['lumo', 'lumo', 'carPlay'] as const) cubit.reportShown(session!, surface)
  app.time.setNow(app.time.now() + 24 * 60 * minute)
  cubit.reportShown(session!, 'lumo')
  // The second "lumo" of the same day is dropped, while the car counts for itself. A day later the
  // phone's tile is reported again.
  expect(events.map(({ properties }) => properties['tile_surface'])).toEqual(['lumo', 'carplay', 'lumo'])
})

// — Cars —

async function drive(isConnected: boolean): Promise<void> {
  bus.emit(new Event('MusicAppSharedEvent.carConnectionChanged', isConnected))
  await pass(0)
}

test.each<[string, minutes: number, touch: () => unknown, reported: string[]]>([
  ['a short drive', 2, () => {}, []],
  ['a longer one', 6, () => {}, ['playing b c 161']],
  ['a short one with a command', 2, () => core.transport.next(), ['playing b c 120']],
])('%s that began to play by itself', async (_, minutes, touch, reported) => {
  play('a b c')
  await pass(1000)
  pause()
  server.session = kitchen()
  await pass(minute)
  const before = server.reports.length
  await drive(true)
  await pass(4000)
  // Goes to the queue and not through the transport, so it isn't a command of the listener: this
  // is the music that starts by itself.
  queue().setPause('Unpause')
  await pass(0)
  // Nobody has asked for the music, so the offer stays.
  expect(offered()).toBe('available kitchen')
  touch()
  await pass(minutes * minute)
  await drive(false)
  expect(offered()).toBe('none')
  expect(server.reported.slice(before)).toEqual(reported)
  pause()
  await pass(0)
  // Either 0 or 2. When the drive was reported, the pause follows it; when it wasn't, the pause
  // isn't reported either.
  expect(server.reports.length - before).toBe(reported.length && 2)
})

test.each<[string, milliseconds: number, byDevice: number, expected: string]>([
  ['a moment', 6000, 0, 'available kitchen'],
  ['long', 11_000, 0, 'none'],
  ['a moment, for headphones,', 6000, 1, 'none'],
])('music that began %s before the car came', async (_, milliseconds, byDevice, expected) => {
  play('a b')
  await pass(1000)
  pause()
  server.session = kitchen()
  await pass(minute)
  await cubit.refresh()
  // Has the resume counted as one for an audio device. With the same 6 seconds, that alone decides
  // whether the car's arrival brings the offer back.
  interruptions.audioDeviceResumes += byDevice
  queue().setPause('Unpause')
  await pass(milliseconds)
  // While no car is there, music that plays hides the offer, however it began.
  expect(offered()).toBe('none')
  await drive(true)
  expect(offered()).toBe(expected)
  // Whoever commands the music makes it his own.
  core.transport.next()
  await pass(0)
  expect(offered()).toBe('none')
})

test('what one profile was offered is never offered to another', async () => {
  server.session = kitchen()
  play('a b')
  await pass(1000)
  pause()
  await pass(minute)
  queue().setPause('Unpause')
  await pass(1000)
  // With the server out of reach, an offer shown after the change could only be the one remembered
  // for the profile before.
  server.status = 0
  core.profileManager.selectedProfile = { profileId: 'you' }
  bus.emit(new Event('core.profile.changed', undefined))
  await pass(1000)
  // One or two seconds after the music began, a car would bring the offer back if the profile were
  // still the same.
  await drive(true)
  expect(offered()).toBe('none')
})

// — Push messages —

test.each(['resumed', 'paused'] as const)('the server can tell a phone that is %s', async state => {
  phoneControl.lifecycle.report(state)
  server.session = kitchen()
  phoneControl.pushMessages.receive({ data: { type: 'something_else' } })
  phoneControl.pushMessages.receive({ data: { type: 'continue_listening_changed' } })
  await vi.waitFor(() => expect(offered()).toBe('available kitchen'))
  // One call for two messages: the first is of another type and asks for nothing.
  expect(server.calls).toHaveLength(1)
})
