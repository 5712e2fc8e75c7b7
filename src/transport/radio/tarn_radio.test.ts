/*
 * Plays whole stretches of listening against a real PlayQueue and TarnRadio, with a server, a
 * library and a playback made for tests and a clock that the tests move. TestRadioServer writes
 * down its requests in order, and the tests compare these with what was heard and with the layout
 * of the queue, where brackets mark the current track. Before each test, open builds the queue and
 * the radio; tests of a restart store, destroy and call it again, while server, library and
 * preferences stay. Tracks last 200 s, from which most of the times below follow.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { di } from '#common/service_locator.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { GateClosedException } from '#src/connectivity/network/gate_exceptions.ts'
import { ServerAnswerException, ServerResponse } from '#src/connectivity/services/server_response.ts'
import type { PauseMode } from '#src/engine/engine_types.ts'
import { bus, type Event } from '#src/events/event_bus.ts'
import { trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { TarnRadioSessionNewRequest } from '#src/preferences/radio_session_records.ts'
import type { StationInfo } from '#src/records/live_radio.ts'
import { PlayQueue } from '../queue/play_queue.ts'
import { TestPlayback } from '../testing/test_playback.ts'
import { asEngine, layout, TestLibrary, testEngine, testTransportCore } from '../testing/test_queue.ts'
import type { Transport } from '../transport.ts'
import type { TransportError } from '../transport_errors.ts'
import { TarnRadio } from './tarn_radio.ts'

const app = givenTestApp()

/**
 * An answer that did come from the server, unlike GateClosedException, which stands for no
 * connection.
 */
const answered = async (status: number) => ({
  error: new ServerAnswerException(new ServerResponse(status, {}, new Uint8Array())),
})
/**
 * One track in each item, so that counts of items and of tracks are the same.
 */
const itemsOf = (ids: string[]) => ids.map(id => ({ tracks: [trackMetadata(id, { lengthSeconds: 200 })] }))

/** Has so many tracks in each session: 1-1, 1-2 … */
class TestRadioServer {
  readonly asked: string[] = []
  /**
   * Tests set it to let the server run dry or to fill it up again. At 0 the answer is an empty
   * list, which the session takes as its end.
   */
  tracksLeft = 60
  #sessions = 0
  #given = 0

  readonly tarnRadioSessionNew = vi.fn(async ({ type, objectId }: TarnRadioSessionNewRequest) => {
    this.asked.push(`new ${type} ${objectId}`)
    // Raised before the tracks are taken, as their ids begin with the number of the session.
    this.#sessions++
    const items = itemsOf(this.#take(5))
    return { data: { status: 'ok', sessionId: `s${this.#sessions}`, items, supportsFeedback: true } }
  })
  readonly tarnRadioSessionNext = vi.fn(async (id: string, { itemCount }: { itemCount: number }) => {
    this.asked.push(`next ${id} ${itemCount}`)
    return { data: { items: itemsOf(this.#take(itemCount)) } }
  })
  readonly tarnRadioSessionNotifyPicked = this.#hear('picked')
  readonly tarnRadioSessionPickAnother = this.#hear('another')
  readonly tarnRadioSessionThumbsUp = this.#hear('up')
  readonly tarnRadioSessionThumbsDown = this.#hear('down')
  readonly tarnRadioSessionFeedback = this.#hear('feedback')
  readonly tarnRadioSessionEnd = this.#hear('end')

  /**
   * A list among the facts is joined with commas, so likes of two tracks sent together read as "up
   * s1 1-3,1-1".
   */
  #hear(what: string) {
    return vi.fn(async (...facts: unknown[]) => {
      this.asked.push([what, ...facts].join(' '))
      return { data: true }
    })
  }

  /**
   * The second number runs on through the sessions: when the first has given 60 tracks, the next
   * begins with 2-61.
   */
  #take(count: number): string[] {
    const taken = Math.min(count, this.tracksLeft)
    this.tracksLeft -= taken
    return Array.from({ length: taken }, () => `${this.#sessions}-${++this.#given}`)
  }

  of(...kinds: string[]): string[] {
    return this.asked.filter(request => kinds.some(kind => request.startsWith(`${kind} `)))
  }
}

let server: TestRadioServer
let library: TestLibrary
let core: ReturnType<typeof testTransportCore>
let playback: TestPlayback
let queue: PlayQueue
let radio: TarnRadio
let errors: string[]
const onError = ({ payload }: Event<TransportError>) => errors.push(payload.name)

/**
 * The transport needs the radio, the radio the queue, and the queue the transport, so the radio is
 * put into the transport last, and setPause looks up the queue only when it is called. The queue
 * loads its state before the radio does.
 */
async function open(): Promise<void> {
  const setPause = (mode: PauseMode) => queue.setPause(mode)
  const transport = { notifyUserPlayAction: vi.fn(), setPause } as unknown as { tarnRadio: TarnRadio }
  core = testTransportCore(library, server)
  queue = new PlayQueue(transport as Transport, asEngine(testEngine()), core, {
    playbackManager: (_, engine, callbacks) => (playback = new TestPlayback(engine, callbacks)),
  })
  transport.tarnRadio = radio = new TarnRadio(core, queue)
  await queue.loadState()
  await radio.loadState()
}

// The server and the library have to be there before open, which hands them to the core.
beforeEach(async () => {
  server = new TestRadioServer()
  library = new TestLibrary()
  errors = []
  bus.addEventHandler('playback.error', onError)
  await open()
})
afterEach(() => bus.removeEventHandler('playback.error', onError))

/**
 * The source id is "source", so the radio that follows an album is asked for as "albumRadio
 * source".
 */
const play = (ids: string, sourceType = 'album') =>
  queue.playTracks('source', 'playNow', 'user', sourceType, undefined, library.offer(ids))
const minutes = (count: number) => app.time.advance(count * 60_000)

test('an evening: the album ends, the radio goes on without a gap until it has nothing more', async () => {
  play('a b c')
  await minutes(9)
  // After 540 s the last of the three tracks is playing and the radio hasn't been asked for yet.
  expect([radio.state, server.asked]).toEqual(['noSession', []])
  await app.time.advance(59_000)
  // One second before the album ends the radio is ready. The 60 tracks come as 5, 20, 20 and 15;
  // the fourth request gets the empty list after which no more are asked for.
  expect([radio.state, server.asked]).toEqual([
    'sessionActive',
    ['new albumRadio source', ...Array(4).fill('next s1 20')],
  ])
  // Playback already holds the first track of the radio while the album still plays, which is why
  // there is no gap.
  expect(playback.queued?.track?.trackId).toBe('1-1')
  // Stops one millisecond before the end of the 63rd track: 3 of the album and 60 of the radio.
  await app.time.advance(63 * 200_000 - 599_000 - 1)
  expect(playback.heard).toEqual([
    'a',
    'b',
    'c',
    ...Array.from({ length: 60 }, (_, index) => `1-${index + 1}`),
  ])
  expect(queue.state).toBe('playing')
  await minutes(1)
  expect([queue.state, radio.state]).toEqual(['stopped', 'noSession'])
  // Tracks may be reported as picked one by one or several in a request, so the lists are split
  // and put together again.
  const heard = server.of('picked').flatMap(request => request.split(' ')[2]!.split(','))
  expect(heard).toEqual(playback.heard.slice(3))
  expect(server.asked.at(-1)).toBe('end s1')
})

test.each<[string, () => unknown, string[]]>([
  ['a mix', () => play('a', 'playableMix'), ['new trackRadio a']],
  [
    'an album without the option',
    () => {
      play('a')
      radio.autoRadio = false
    },
    [],
  ],
  [
    'a loop',
    () => {
      play('a')
      queue.loopMode = 'loop'
    },
    [],
  ],
  [
    'a radio that the user ended',
    () => {
      play('a')
      radio.endSession({ byUser: true })
    },
    [],
  ],
  [
    'a wish to go on',
    () => {
      play('a')
      radio.autoRadio = false
      radio.continueAfter('Joni', 'joni', new Set(['a']), 'playArtist')
    },
    ['new playArtist joni'],
  ],
])('what follows %s', async (_, begin, expected) => {
  begin()
  // One second before the only track ends, when a radio that is to follow has already been asked
  // for. A mix has no radio of its own kind, so its track is the seed.
  await app.time.advance(199_000)
  expect(server.of('new')).toEqual(expected)
})

test('a radio plays at once, and ends when other music is chosen', async () => {
  play('a b')
  radio.playArtistRadio('user', 'me', 'joni')
  await settle()
  // The second track waits in playback and isn't in the queue yet, so it can still give way to the
  // music that is added next.
  expect([layout(queue), playback.queued?.track?.trackId]).toEqual(['a b [1-1]', '1-2'])
  queue.playTracks('source', 'addNext', 'user', 'album', undefined, library.offer('x'))
  await settle()
  expect([radio.state, playback.queued?.track?.trackId]).toEqual(['noSession', 'x'])
})

test.each([
  ['three answers of the server', () => answered(500), 3, 'tarnRadioStartSessionServerError'],
  ['a refusal', () => answered(403), 1, 'tarnRadioStartSessionServerError'],
  ['no connection', async () => ({ error: new GateClosedException() }), 7, 'tarnRadioStartSessionTimeout'],
  ['silence', () => new Promise<never>(() => {}), 2, 'tarnRadioStartSessionTimeout'],
  [
    'nothing alike',
    async () => ({ data: { status: 'failedUnknown' } }),
    1,
    'tarnRadioStartSessionInternalError',
  ],
])('a radio doesn’t start for %s', async (_, answer, attempts, error) => {
  server.tarnRadioSessionNew.mockImplementation(answer as never)
  play('a')
  radio.playTrackRadio('me', 'b')
  // Longer than all attempts: with no connection they begin every 10 s from 0 to 60, and with
  // silence at 0 and 35 s, the second ending at 70. The server's own errors are counted and stop
  // at three, and a refusal stops at the first.
  await app.time.advance(75_000)
  expect([server.tarnRadioSessionNew.mock.calls.length, errors, queue.state]).toEqual([
    attempts,
    [error],
    'paused',
  ])
})

test('a radio that is wanted later doesn’t wait for the one before, which is ended', async () => {
  const first = Promise.withResolvers<never>()
  // Stands in for the server's own answer once, so the second request is the first that it counts
  // and its tracks begin with 1-1.
  server.tarnRadioSessionNew.mockReturnValueOnce(first.promise)
  radio.playTrackRadio('me', 'a')
  await settle()
  radio.playTrackRadio('me', 'b')
  await settle()
  expect(layout(queue)).toBe('[1-1]')
  // The first session starts after all. Its track must not get into the queue, and the server must
  // be told to end it.
  first.resolve({ data: { status: 'ok', sessionId: 'late', items: itemsOf(['x']) } } as never)
  await app.time.advance(3000)
  expect([layout(queue), server.of('end')]).toEqual(['[1-1]', ['end late']])
})

test('a radio that is ended at any moment of its start stays ended', async () => {
  // The 80 rounds share one server, which would otherwise run out of tracks after the first few.
  server.tracksLeft = Number.POSITIVE_INFINITY
  for (let moment = 0; moment < 80; moment++) {
    radio.playTrackRadio('me', 'a')
    // Each awaited promise lets one more step of the start run, so that the radio is ended between
    // different steps from round to round. The moment is part of the comparison to show which one
    // failed.
    for (let step = 0; step < moment; step++) await Promise.resolve()
    radio.endSession({ byUser: true })
    await settle()
    expect([moment, radio.state, errors]).toEqual([moment, 'noSession', []])
  }
})

test('the server hears of likes and dislikes, each session of its own', async () => {
  radio.playTrackRadio('me', 'a')
  await settle()
  const [next] = radio.radioItems
  // The disliked 1-2 is passed over, which makes 1-3 the next; liking that one puts it into the
  // queue.
  radio.notifyUserClickThumbsUpDown(next!, false)
  radio.notifyUserClickThumbsUpDown(radio.nextRadioItem!, true)
  radio.notifyUserClickThumbsUpDown(queue.queue.current!, true)
  radio.notifyUserFeedback(queue.queue.current!, 'notnow')
  expect(layout(queue)).toBe('[1-1] 1-3')
  server.tracksLeft = 5
  radio.playTrackRadio('me', 'b')
  await app.time.advance(30_000)
  // The likes of two tracks go out as one request, in the order in which they were given. They
  // carry the id of the first session although the second has begun, and that first session is
  // ended only after its feedback.
  expect(server.of('picked', 'another', 'up', 'down', 'feedback', 'end')).toEqual([
    'picked s1 1-1',
    'another s1 1-2',
    'picked s1 1-3',
    'picked s2 2-61',
    'up s1 1-3,1-1',
    'feedback s1 1-1 notnow',
    'end s1',
  ])
})

test('a session that the server has lost starts again, and what plays goes on', async () => {
  radio.playTrackRadio('me', 'a')
  await app.time.advance(1000)
  // The answer to the like is what tells the radio that its session is gone.
  server.tarnRadioSessionThumbsUp.mockReturnValueOnce(answered(404) as never)
  server.tracksLeft = 10
  radio.notifyUserClickThumbsUpDown(queue.queue.current!, true)
  await app.time.advance(5000)
  expect([radio.state, radio.sessionId, layout(queue)]).toEqual(['sessionActive', 's2', '[1-1]'])
  // The new session goes on with the tracks left from the old one, so 1-2 is still next.
  expect(playback.queued?.track?.trackId).toBe('1-2')
})

test('the radio goes on after a restart, and sends what it still had to say', async () => {
  server.tarnRadioSessionThumbsUp.mockResolvedValue({ error: new GateClosedException() } as never)
  radio.playTrackRadio('me', 'a')
  await app.time.advance(5000)
  radio.notifyUserClickThumbsUpDown(queue.queue.current!, true)
  await app.time.advance(5000)
  queue.storeState()
  // Changed after the queue was stored and just before the radio is destroyed, and it still has to
  // be there afterwards.
  radio.limitToLibrary = true
  radio.destroy()
  queue.destroy()
  const ids = radio.radioItems.length

  // Forgets the calls from before the restart, so the check at the end sees only what is sent
  // after it.
  server.tarnRadioSessionThumbsUp.mockReset()
  server.tarnRadioSessionThumbsUp.mockResolvedValue({ data: true })
  await open()
  await app.time.advance(5000)
  expect([radio.state, radio.sessionId, queue.state]).toEqual(['sessionActive', 's1', 'paused'])
  expect(radio.limitToLibrary).toBe(true)
  expect([radio.radioItems.length, playback.queued?.track?.trackId]).toEqual([ids, '1-2'])
  expect(server.tarnRadioSessionThumbsUp.mock.calls).toEqual([['s1', ['1-1']]])
})

test('a damaged track of the radio is the only one that is lost', async () => {
  radio.playTrackRadio('me', 'a')
  await app.time.advance(5000)
  queue.storeState()
  radio.destroy()
  queue.destroy()
  const preferences = di.get(PreferencesManager).tarnRadioPreferences
  const { radioItems } = preferences
  // The text of the first item is cut off and can't be parsed. The others must come back all the
  // same.
  preferences.radioItems = ['{"currentTrackIndex":', ...radioItems.slice(1)]
  await open()
  await settle()
  expect(radio.radioItems.length).toBe(radioItems.length - 1)
})

// Over 20 s an attempt every three seconds gives 0, 3 … 18 s, which is seven. The end of the
// session doesn't appear there because it waits for the feedback before it.
test.each<[string, answer: () => unknown, heard: string[]]>([
  ['is refused is dropped', () => answered(400), ['down s1 1-1', 'end s1']],
  ['can’t be taken now is sent again every three seconds', () => answered(503), Array(7).fill('down s1 1-1')],
])('feedback that %s', async (_, answer, heard) => {
  // Otherwise another radio could begin when this one is ended.
  radio.autoRadio = false
  radio.playTrackRadio('me', 'a')
  await app.time.advance(5000)
  // Replaces the function that writes down the request, so it has to do that itself.
  server.tarnRadioSessionThumbsDown.mockImplementation(async (...facts) => {
    server.asked.push(['down', ...facts].join(' '))
    return answer() as never
  })
  radio.notifyUserClickThumbsUpDown(queue.queue.current!, false)
  radio.endSession()
  await app.time.advance(20_000)
  expect(server.of('down', 'end')).toEqual(heard)
})

/**
 * The status is set before it is announced, so that a listener that reads it finds the new one.
 */
const become = (status: typeof core.connectivity.status) => {
  core.connectivity.status = status
  core.connectivity.statusChanges.next(status)
}

test('a track of the radio that ends in a tunnel is not the last', async () => {
  radio.playTrackRadio('me', 'a')
  // Ten seconds before the first track ends. Losing the connection ends the session, but two
  // tracks that were ready move into the queue.
  await app.time.advance(190_000)
  become('offline')
  expect([radio.state, layout(queue)]).toEqual(['noSession', '[1-1] 1-2 1-3'])
  server.tracksLeft = 60
  become('available')
  // That makes 730 s in all: the three tracks last until 600 s, and a track of a second session is
  // playing.
  await minutes(9)
  // Only the session is checked, because the number of the track depends on how many were given
  // before.
  const heard = ['1-1', '1-2', '1-3', expect.stringMatching(/^2-/)]
  expect([queue.state, playback.heard]).toEqual(['playing', heard])
})

test('in a tunnel, what the listener has picked still comes before what the radio offers', async () => {
  radio.playTrackRadio('me', 'a')
  await app.time.advance(5000)
  radio.notifyUserClickThumbsUpDown(radio.nextRadioItem!, true)
  become('offline')
  // The liked 1-2 was already in the queue; the two tracks the radio adds come behind it.
  expect(layout(queue)).toBe('[1-1] 1-2 1-3 1-4')
})

test('after a tunnel that was longer than what was ready, the radio can go on', async () => {
  server.tracksLeft = 600
  radio.playTrackRadio('me', 'a')
  await app.time.advance(5000)
  const notice = (isReachable: boolean) => {
    core.availabilityManager.hasConnectivity = isReachable
    for (const id of ['1-1', '1-2', '1-3']) library.track(id).isAvailableForPlayback = isReachable
    become(isReachable ? 'available' : 'offline')
  }
  notice(false)
  // Long enough for the three tracks to end. Nothing can follow them, so the queue stops at the
  // last and is paused.
  await minutes(10)
  expect([layout(queue), queue.state]).toEqual(['1-1 1-2 [1-3]', 'paused'])
  notice(true)
  queue.setPause('Unpause')
  // Longer than a track of 200 s, so a new session has to have begun by then.
  await minutes(4)
  expect(playback.heard.at(-1)).toMatch(/^2-/)
})

test('a tunnel adds nothing of the radio to a loop', async () => {
  radio.playTrackRadio('me', 'a')
  await app.time.advance(5000)
  queue.loopMode = 'loop'
  become('offline')
  expect(layout(queue)).toBe('[1-1]')
})

test('feedback waits for the connection', async () => {
  radio.playTrackRadio('me', 'a')
  await app.time.advance(5000)
  become('offline')
  await minutes(1)
  // The session has ended for the listener, but the server can't be told yet.
  expect(server.of('end')).toEqual([])
  become('available')
  await settle()
  expect(server.of('end')).toEqual(['end s1'])
})

test('two steps forward at once pass over one track of the radio', async () => {
  radio.playTrackRadio('me', 'a')
  await settle()
  // Both come before anything asynchronous has run, so the second must not depend on the first
  // having settled.
  queue.next()
  queue.next()
  await settle()
  expect([layout(queue), playback.queued?.track?.trackId]).toEqual(['1-1 1-2 [1-3]', '1-4'])
})

const never = () => new Promise<never>(() => {})

test.each<[string, () => unknown]>([
  [
    'was starting',
    () => {
      // Only this request stays without an answer. After the restart the server answers again, so
      // silence then is the radio's own choice.
      server.tarnRadioSessionNew.mockImplementationOnce(never)
      radio.playTrackRadio('me', 'a')
    },
  ],
  [
    'waited for tracks',
    async () => {
      server.tracksLeft = 1
      server.tarnRadioSessionNext.mockImplementationOnce(never)
      radio.playTrackRadio('me', 'a')
      // The only track ends after 200 s, and the radio then waits for the request that is never
      // answered.
      await minutes(5)
    },
  ],
])('a radio that %s doesn’t begin to play when the application is opened again', async (_, begin) => {
  await begin()
  await settle()
  queue.storeState()
  radio.destroy()
  queue.destroy()
  server.tracksLeft = 60
  await open()
  await minutes(1)
  // The playback is new since the restart, so its list holds only what was played after it.
  expect([radio.state, playback.heard]).toEqual(['noSession', []])
})

test('what is cleared stays silent, while a station is no reason to play', async () => {
  const station = { station: { stationId: 'r', name: 'Radio' }, streams: [{ streamId: 's' }] }
  radio.playTrackRadio('me', 'a')
  await settle()
  queue.playRadioStream(station as unknown as StationInfo)
  await minutes(1)
  expect(queue.isPlayingRadioStream).toBe(true)
  queue.clear('all')
  radio.autoRadio = false
  await minutes(1)
  // Only the track from before the station was heard: clearing the queue must not bring the radio
  // back.
  expect([radio.state, queue.state, playback.heard]).toEqual(['noSession', 'stopped', ['1-1']])
})

test('a server whose tracks can’t be played is not asked for ever', async () => {
  radio.playTrackRadio('me', 'a')
  await settle()
  for (let track = 2; track <= 60; track++) library.track(`1-${track}`).isAvailableForPlayback = false
  await minutes(1)
  // Four requests are enough to empty the server: 20, 20 and 15 tracks after the first five, then
  // the empty list.
  expect([server.of('next').length <= 4, radio.nextRadioItem]).toEqual([true, undefined])
})

test('tracks that can’t be played any more make room for others', async () => {
  server.tracksLeft = 200
  radio.playTrackRadio('me', 'a')
  // The first five tracks and four requests of 20 make 85, which is over the 80 at which the
  // session stops asking.
  await minutes(1)
  for (const { tracks } of radio.radioItems) library.track(tracks[0]!.trackId).isAvailableForPlayback = false
  await minutes(10)
  // With nothing left that can play, the session throws its items away and asks again, hence more
  // than the first four requests.
  expect([queue.state, server.of('next').length > 4]).toEqual(['playing', true])
})
