/*
 * Drives a real PlayQueue through its public commands while the engine, the playback manager and
 * the track library are test doubles, and compares what comes of it with short texts. In the text
 * that layout gives, square brackets hold the current entry, a plus joins the tracks of one entry,
 * an apostrophe marks the track it has reached behind its first, and empty brackets stand for a
 * queue that has run past its end. The helpers work on variables that beforeEach fills anew, so
 * they act on whichever queue was opened last. Music passes only as the app's virtual clock is
 * advanced.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { replaceRandom } from '#common/random.ts'
import { di } from '#common/service_locator.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { bus, type Event } from '#src/events/event_bus.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { StationInfo } from '#src/records/live_radio.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import { TestPlayback } from '../testing/test_playback.ts'
import { asEngine, layout, TestLibrary, testEngine, testTransportCore } from '../testing/test_queue.ts'
import type { Transport } from '../transport.ts'
import { TransportError } from '../transport_errors.ts'
import { PlayQueue } from './play_queue.ts'
import type { InsertionPoint, LoopMode } from './play_queue_state.ts'

const app = givenTestApp()
/**
 * Shared by all tests and not rebuilt between them, so a test that switches autoRadio on has to
 * switch it off again.
 */
const transport = { tarnRadio: { autoRadio: false, endSession: vi.fn() }, notifyUserPlayAction: vi.fn() }
let library: TestLibrary
let core: ReturnType<typeof testTransportCore>
let engine: ReturnType<typeof testEngine>
let playback: TestPlayback
let queue: PlayQueue
let errors: string[]
/**
 * Kept as a constant because removing the handler needs the same function that was added.
 */
const onError = ({ payload }: Event<TransportError>) => errors.push(payload.name)

/**
 * Called again within a test, it plays the part of a restart: engine, playback and queue are new,
 * while the library, the core and the stored preferences stay.
 */
function openQueue(): void {
  engine = testEngine()
  queue = new PlayQueue(transport as unknown as Transport, asEngine(engine), core, {
    // The queue's constructor calls this factory, so playback is set once the queue exists, and it
    // holds the callbacks through which the queue gets its reports.
    playbackManager: (_, engine, callbacks) => (playback = new TestPlayback(engine, callbacks)),
  })
  // Failure types go into the same list as the names of errors from the bus, so a test sees both
  // in the order in which they came.
  queue.playbackFailureEvent.subscribe(({ type }) => errors.push(type))
}

beforeEach(() => {
  library = new TestLibrary()
  core = testTransportCore(library)
  errors = []
  bus.addEventHandler('playback.error', onError)
  openQueue()
})
afterEach(() => {
  bus.removeEventHandler('playback.error', onError)
  // The fixed random source of one test must not decide the shuffling in the next.
  replaceRandom(undefined)
})

const play = (action: PlayAction, ids: string, startSeekMs?: number) =>
  queue.playTracks('album', action, 'user', 'album', startSeekMs, library.offer(ids))
/**
 * Looks only at the first track of each entry and takes the first match. In a+b, the entry is
 * found by a, while b throws; of a repeated track, the earliest entry is found.
 */
const itemOf = (id: string) => {
  for (let index = 0; index < queue.queue.length; index++)
    if (queue.queue.at(index)?.tracks[0]?.trackId === id) return queue.queue.at(index)!
  throw new Error(`${id} is not in ${layout(queue)}`)
}
/**
 * The jump is left out when the wanted entry comes first, since playNow has already made it
 * current and playFromHere refuses to go where the queue already is.
 */
const playFrom = (ids: string, current: string) => {
  play('playNow', ids)
  if (!ids.startsWith(current)) queue.playFromHere(itemOf(current), 0)
}
/**
 * Changes the tracks without telling the queue. What the player already has ready therefore stays
 * ready until a command or a report makes the queue look again.
 */
const lose = (...ids: string[]) => {
  for (const id of ids) library.track(id).isAvailableForPlayback = false
}

/** There is no network, and these aren't on the phone. */
const enterTunnel = (...ids: string[]) => {
  // Both halves are needed: the queue counts as cut off only when there is no connectivity and its
  // order finds nothing to go on with.
  core.availabilityManager.hasConnectivity = false
  lose(...ids)
}

// playNow and shuffle don't replace the queue: they append and jump to the first new entry, so c
// ends up behind the current one unheard. With a random source that gives 0, x y is shuffled to y
// x. playFromHere isn't an action that adds tracks, so it is only logged and the queue stays as it
// was.
test.each<[PlayAction, string]>([
  ['playNow', 'a b c [x] y'],
  ['addNext', 'a [b] x y c'],
  ['queue', 'a [b] c x y'],
  ['shuffle', 'a b c [y] x'],
  ['playFromHere', 'a [b] c'],
])('%s makes of a [b] c: %s', async (action, expected) => {
  replaceRandom({ next: () => 0, uuid: () => String(Math.random()) })
  playFrom('a b c', 'b')
  play(action, 'x y')
  expect(layout(queue)).toBe(expected)
  await settle()
  expect(playback.current?.track).toBe(queue.queue.current?.currentTrack)
})

test('what is added to a queue at its end waits there', async () => {
  play('queue', 'a b')
  await settle()
  // With no current entry, the first added one becomes current, but it is loaded paused, so
  // nothing is heard before the user asks for it.
  expect([layout(queue), queue.state, playback.heard]).toEqual(['[a] b', 'paused', []])
  expect(queue.setPause('Unpause')).toBe(true)
  await settle()
  expect([queue.state, playback.heard]).toEqual(['playing', ['a']])
})

test('what is moved behind the end of a queue that has ended waits there', async () => {
  play('playNow', 'a b')
  // A track lasts 200 seconds unless a test says otherwise, so 400 seconds end both and leave no
  // current entry.
  await app.time.advance(400_000)
  expect(layout(queue)).toBe('a b []')
  // The move turns a from history into the only upcoming entry, and as nothing is current, it is
  // taken up at once and loaded paused.
  queue.moveItems([itemOf('a')], 'end')
  await settle()
  expect([layout(queue), queue.state, playback.heard]).toEqual(['b [a]', 'paused', ['a', 'b']])
  expect(queue.setPause('Unpause')).toBe(true)
  await settle()
  expect([queue.state, playback.heard]).toEqual(['playing', ['a', 'b', 'a']])
})

test('tracks of one performance stay together, but a repeated track doesn’t join its first time', () => {
  for (const id of ['a', 'b']) library.track(id, { performanceId: 'P' })
  library.track('d', { performanceId: 'Q' })
  play('playNow', 'a b c d a a')
  expect(layout(queue)).toBe('[a+b] c d a a')
  // Track 0 of this entry is already the current one, so the command changes nothing and says so.
  // Track 1 of the same entry is a real move.
  expect(queue.playFromHere(itemOf('a'), 0)).toBe(false)
  expect(queue.playFromHere(itemOf('a'), 1)).toBe(true)
  expect(layout(queue)).toBe("[a+b'] c d a a")
})

// Several entries keep their order: for after, they are moved last one first, so b goes behind e,
// then a goes behind e, which gives e a b. Moving the current entry keeps it current and changes
// what counts as heard: c before a makes a and b upcoming again, while c after e puts d and e into
// history unplayed.
test.each<[string, InsertionPoint, string | undefined, string]>([
  ['d', 'after', 'f', 'a b [c] e f d'],
  ['f', 'before', 'd', 'a b [c] f d e'],
  ['d', 'end', undefined, 'a b [c] e f d'],
  ['a', 'after', 'd', 'b [c] d a e f'],
  ['e', 'before', 'b', 'a e b [c] d f'],
  ['e', 'after', 'b', 'a b e [c] d f'],
  ['d', 'after', undefined, 'a b [c] d e f'],
  ['c', 'before', 'a', '[c] a b d e f'],
  ['c', 'after', 'a', 'a [c] b d e f'],
  ['c', 'before', 'e', 'a b d [c] e f'],
  ['c', 'after', 'e', 'a b d e [c] f'],
  ['c', 'end', undefined, 'a b d e f [c]'],
  ['ab', 'before', 'e', '[c] d a b e f'],
  ['ab', 'after', 'e', '[c] d e a b f'],
])('%s moved %s %s: %s', async (ids, point, reference, expected) => {
  playFrom('a b c d e f', 'c')
  queue.moveItems([...ids].map(itemOf), point, reference === undefined ? undefined : itemOf(reference))
  expect(layout(queue)).toBe(expected)
  await settle()
  // Moving entries, even the playing one, must neither interrupt it nor start it again.
  expect(playback.heard).toEqual(['c'])
  // What follows is read from the expected text: the first id behind the closing bracket. When the
  // current entry is last, there is none, and nothing may be ready.
  expect(playback.queued?.track?.trackId).toBe(expected.split('] ')[1]?.split(' ')[0])
})

test('shuffle leaves the plain order alone, and what is moved then too', () => {
  replaceRandom({ next: () => 0, uuid: () => String(Math.random()) })
  playFrom('a b c d', 'a')
  queue.moveItems([itemOf('b')], 'after', itemOf('d'))
  queue.setShuffleMode(true)
  // The move has made the plain order to come c d b, and the shuffle turns that into d b c.
  expect(layout(queue)).toBe('[a] d b c')
  queue.moveItems([itemOf('d')], 'after', itemOf('c'))
  expect(layout(queue)).toBe('[a] b c d')
  queue.next()
  queue.setShuffleMode(false)
  // Of the plain order c d b, only c d is still to come once next has taken b.
  expect(layout(queue)).toBe('a [b] c d')
  // An ordinary shuffle with this random source would turn two entries around, as x y above, so
  // the unchanged text shows that no new order was drawn.
  queue.setShuffleKeepingOrder()
  expect(layout(queue)).toBe('a [b] c d')
})

/**
 * The key in the address is what the next test looks for in the stored preferences.
 */
const stream = {
  streamId: 's',
  format: 'mp3',
  uri: 'http://radio/s?key=7c',
  isAvailable: true,
  isDefault: true,
}
const playStation = () =>
  queue.playRadioStream(StationInfo.parse({ station: { stationId: 'r', name: 'Radio' }, streams: [stream] }))

test('a station is there again after a restart, while its address is kept secret', async () => {
  playStation()
  await settle()
  queue.storeState()
  const { radioStream, stationInfo } = di.get(PreferencesManager).playQueuePreferences
  // What is stored may not show the key, yet the reopened queue below must get back the complete
  // stream.
  expect(JSON.stringify([radioStream, stationInfo])).not.toContain('7c')
  openQueue()
  await queue.loadState()
  expect([queue.currentRadioStream, queue.currentStationInfo?.streams]).toEqual([stream, [stream]])
  queue.storeState()
  di.get(PreferencesManager).playQueuePreferences.queue = 'damaged'
  openQueue()
  // A failed load must leave the queue usable: it can play and store again, and what it stores
  // replaces the damaged text.
  await expect(queue.loadState()).rejects.toThrow()
  play('playNow', 'a')
  queue.storeState()
  openQueue()
  await queue.loadState()
  expect([layout(queue), queue.currentRadioStream]).toEqual(['[a]', undefined])
})

test('a station can be stopped and heard again, also without a queue', async () => {
  playStation()
  await settle()
  expect([queue.state, queue.setPause('Pause'), queue.setPause('Unpause')]).toEqual(['playing', true, true])
  // While a station plays, next is refused and only logged, so the station goes on.
  queue.next()
  expect(queue.currentRadioStream).toEqual(stream)
  play('queue', 'a')
  // The added entry becomes current without being loaded, because a station is playing and must
  // not be interrupted.
  expect([layout(queue), queue.state, queue.currentRadioStream]).toEqual(['[a]', 'playing', stream])
  play('queue', 'b')
  queue.removeItems([itemOf('a')])
  expect([layout(queue), queue.state, queue.currentRadioStream]).toEqual(['[b]', 'playing', stream])
  // b is already the current entry, but it isn't what plays, so going to it counts as a change and
  // ends the station.
  expect([queue.playFromHere(itemOf('b'), 0), playback.current?.track?.trackId]).toEqual([true, 'b'])
  queue.clear('all')
  expect(queue.setPause('Unpause')).toBe(false)
})

test('an entry that begins with a track that can’t be played takes the place of a station, too', async () => {
  for (const id of ['b', 'c']) library.track(id, { performanceId: 'P' })
  playFrom('a b c d', 'a')
  lose('b')
  playStation()
  await settle()
  // The entry can be entered because c is available. As b isn't, the queue goes to the entry and
  // then advances within it to c.
  queue.playFromHere(itemOf('b'), 0)
  await settle()
  expect([layout(queue), playback.current?.track?.trackId]).toEqual(["a [b+c'] d", 'c'])
})

test('what is removed is gone, also the playing entry under loop', async () => {
  for (const id of ['c', 'c2']) library.track(id, { performanceId: 'P' })
  playFrom('a b c c2 d e', 'c')
  queue.loopMode = 'loop'
  // The other entries go first, so that the queue can't move on to d. Then the current entry is
  // put at its last track before advancing, which skips c2 as well, and it is removed without
  // being repeated. The forced stop leaves e paused, and nothing was heard since no time had
  // passed.
  queue.removeItems([itemOf('a'), itemOf('c'), itemOf('d')])
  await settle()
  expect([layout(queue), queue.state, playback.heard]).toEqual(['b [e]', 'paused', []])
  // With nothing upcoming, auto clears the whole queue; otherwise it would clear only what is to
  // come.
  queue.clear('auto')
  expect([layout(queue), queue.state]).toEqual(['[]', 'stopped'])
})

// Under loop, an entry that is left is added again at the end: from a b d, five changes of track
// make eight entries, with the second d current and a b to follow.
test.each<[LoopMode, string, heard: string, string]>([
  ['off', 'a b+c d', 'a b c d', "a b+c' d []"],
  ['loopOne', 'a b', 'a a a a a a', '[a] b'],
  ['loop', 'a b d', 'a b d a b d', 'a b d a b [d] a b'],
  ['loop', 'b+c d', 'b c b c b c', "[b+c'] d"],
])('%s plays %s as %s', async (mode, ids, heard, expected) => {
  for (const id of ['b', 'c']) library.track(id, ids.includes('+') ? { performanceId: 'P' } : {})
  play('playNow', ids.replace('+', ' '))
  queue.loopMode = mode
  // One millisecond short of six tracks, so that a sixth one is still playing when the queue is
  // compared.
  await app.time.advance(6 * 200_000 - 1)
  expect([playback.heard.join(' '), layout(queue)]).toEqual([heard, expected])
})

// A round includes what stood before the starting point: from c without d, it goes on with a and
// b. In the last row c and d form one entry whose first track is gone, so it is entered at d.
test.each([
  ['a', 'b d', 'a c a c a c'],
  ['c', 'd', 'c a b c a b'],
  ['c', 'b d', 'c a c a c a'],
  ['a', 'b c d', 'a'],
  ['c', 'b c', 'd a d a d a', 'cd'],
])('on repeat from %s without %s: %s', async (first, gone, heard, performance = '') => {
  for (const id of performance) library.track(id, { performanceId: 'P' })
  playFrom('a b c d', first)
  queue.loopMode = 'loop'
  lose(...gone.split(' '))
  await app.time.advance(6 * 200_000 - 1)
  expect(playback.heard.slice(first === 'a' ? 0 : -6).join(' ')).toBe(heard)
})

test('what is removed isn’t heard, though it was ready to follow', async () => {
  playFrom('a b c', 'a')
  queue.loopMode = 'loop'
  lose('b')
  await settle()
  expect(playback.queued?.track?.trackId).toBe('c')
  queue.removeItems([itemOf('c')])
  // No time has to pass here: each command prepares anew what follows before it returns.
  expect(playback.queued).toBeUndefined()
})

test('tracks that can’t be played are passed over, in both directions', async () => {
  playFrom('a b c d e', 'c')
  lose('b', 'd')
  await settle()
  expect(playback.queued?.track?.trackId).toBe('e')
  queue.next()
  expect(layout(queue)).toBe('a b c d [e]')
  // Each step back passes over a missing track: from e over d to c, then from c over b to a. Both
  // happen before five seconds have played, or they would restart the track instead.
  queue.previous()
  queue.previous()
  expect(layout(queue)).toBe('[a] b c d e')
  await app.time.advance(6000)
  queue.playFromHere(itemOf('c'), 0)
  // Exactly the limit of 5000 milliseconds, which already counts as restarting, so c begins again.
  await app.time.advance(5000)
  queue.previous()
  expect([layout(queue), playback.currentSeekPosition]).toEqual(['a b [c] d e', 0])
  lose('a')
  // Neither a nor b can be had now, so there is nothing to go back to and c stays.
  queue.previous()
  expect(layout(queue)).toBe('a b [c] d e')
  queue.playFromHere(itemOf('e'), 0)
  await app.time.advance(200_000)
  lose('c', 'e')
  queue.previous()
  expect([layout(queue), queue.state]).toEqual(['a b c d e []', 'stopped'])
})

test('a loop in which nothing can be played ends', async () => {
  playFrom('a b', 'a')
  queue.loopMode = 'loop'
  await settle()
  lose('a', 'b')
  // Without the radio, next would be refused, because nothing that follows can be played. With it,
  // the queue may move on, and finds its end.
  transport.tarnRadio.autoRadio = true
  queue.next()
  transport.tarnRadio.autoRadio = false
  await settle()
  expect([layout(queue), queue.state, playback.current]).toEqual(['a b []', 'stopped', undefined])
})

test.each<LoopMode>(['off', 'loopOne', 'loop'])(
  'in a tunnel, the queue waits where it is: %s',
  async mode => {
    playFrom('a b c d', 'b')
    queue.loopMode = mode
    await settle()
    // The radio alone would allow next, so this shows that being cut off is checked first.
    transport.tarnRadio.autoRadio = true
    enterTunnel('a', 'b', 'c', 'd')
    queue.next()
    expect([queue.nextAllowed, layout(queue), queue.state]).toEqual([false, 'a [b] c d', 'playing'])
    // What is on the phone can be had.
    library.track('d').isAvailableForPlayback = true
    // With d at hand the queue is no longer cut off, and c is passed over.
    queue.next()
    transport.tarnRadio.autoRadio = false
    expect(layout(queue)).toMatch(/\[d\]/)
  },
)

test('what was ready when a tunnel began is heard in it, unless the user wants something else to follow', async () => {
  playFrom('a b c d', 'a')
  await settle()
  enterTunnel('a', 'b', 'c', 'd')
  await app.time.advance(200_000)
  expect([layout(queue), queue.state]).toEqual(['a [b] c d', 'playing'])

  core.availabilityManager.hasConnectivity = true
  for (const id of 'abcd') library.track(id).isAvailableForPlayback = true
  queue.processConnectionChange()
  enterTunnel('a', 'b', 'c', 'd')
  // The command prepares anew, and since d can't be had either, nothing may be left ready.
  queue.removeItems([itemOf('c')])
  expect(playback.queued?.track).toBeUndefined()
})

test('after a tunnel, a work goes on with the part that couldn’t be had in it', async () => {
  for (const id of 'abc') library.track(id, { performanceId: 'work' })
  playFrom('a b c d', 'a')
  await settle()
  enterTunnel('a', 'b', 'c', 'd')
  // a and b take 400 seconds, b because it was ready in time. Then the entry waits at c, paused,
  // instead of going on to d.
  await app.time.advance(500_000)
  expect([layout(queue), queue.state]).toEqual(["[a+b+c'] d", 'paused'])
})

test('what was ready when a tunnel began is heard in it also before a download', async () => {
  playFrom('a b c d', 'a')
  await settle()
  enterTunnel('a', 'b', 'c')
  // b was ready and ends at 400 seconds; c is passed over for d, which is still available.
  await app.time.advance(500_000)
  expect(playback.heard).toEqual(['a', 'b', 'd'])
})

test('a seek near the end goes on, unless nobody knows where the end is', async () => {
  playFrom('a b', 'a')
  queue.seek(197_000)
  // Of 200 seconds, 3000 milliseconds are left, which is still a seek. One millisecond further
  // leaves 2999, and that means the next track.
  await settle()
  expect([layout(queue), playback.currentSeekPosition]).toEqual(['[a] b', 197_000])
  queue.seek(197_001)
  expect(layout(queue)).toBe('a [b]')
  // Where nothing follows, nothing happens.
  queue.seek(199_000)
  await settle()
  // The seek was taken as next, which isn't allowed behind the last track, so the position doesn't
  // change either.
  expect([layout(queue), playback.currentSeekPosition]).toEqual(['a [b]', 0])
  library.track('endless', { lengthSeconds: undefined })
  play('playNow', 'endless x')
  // Without a known length there is no end to be near to, so this remains a plain seek.
  queue.seek(10_000)
  expect(layout(queue)).toBe('a b [endless] x')
})

test('what the player has ready is known; nothing follows a station', async () => {
  playFrom('a b', 'a')
  await settle()
  expect(queue.currentlyQueued).toBe(itemOf('b').tracks[0])
  playStation()
  await settle()
  expect(queue.currentlyQueued).toBeUndefined()
})

const fail = (error: TransportError) => playback.callbacks.onLoadFailed(error)

// The first kind of failure moves the queue on and is told once for three times; the second leaves
// it where it is and is told each time.
test.each<[TransportError, string, string[]]>([
  [
    TransportError.playbackUriNotAvailableForStreamingQobuz,
    'a b [c]',
    [TransportError.playbackUriNotAvailableForStreamingQobuz.name],
  ],
  [TransportError.playbackFailedOpen, '[a] b c', Array(3).fill('playbackFailedOpen')],
])('%s three times: %s', async (error, expected, told) => {
  playFrom('a b c', 'a')
  for (let time = 0; time < 3; time++) fail(error)
  await settle()
  expect([layout(queue), errors]).toEqual([expected, told])
})

test('a service that plays elsewhere is passed over four times; then the first track can be had back', async () => {
  playFrom('a b c d e f', 'a')
  // Four failures lead from a to e. The fifth stays at e and is the only one told.
  for (let time = 0; time < 5; time++) fail(TransportError.playbackUriKKBoxPlayingOnAnotherDevice)
  await settle()
  expect([layout(queue), errors]).toEqual(['a b c d [e] f', ['playbackUriKKBoxPlayingOnAnotherDevice']])
  expect(queue.takeHeldTrack()).toEqual({ item: itemOf('a'), trackIndex: 0, isCurrent: false })
  // Taking the held track also gives it up, so it can be had only once.
  expect(queue.takeHeldTrack()).toBeUndefined()
})

test('an entry that is left when the engine stops is played, or said to be impossible', async () => {
  playFrom('a b c', 'a')
  await settle()
  // With nothing ready, the engine stops when a ends, and the queue has to start b itself.
  playback.queued = undefined
  await app.time.advance(200_000)
  expect([layout(queue), playback.heard]).toEqual(['a [b] c', ['a', 'b']])
  lose('c')
  await app.time.advance(200_000)
  expect([layout(queue), queue.state, errors]).toEqual(['a b c []', 'stopped', ['queue unavailability']])
})

test('a short track counts as heard when it ends, and not when it is skipped', async () => {
  for (const id of ['a', 'b', 'c']) library.track(id, { lengthSeconds: 4 })
  playFrom('a b c', 'a')
  // a ends after four seconds and b has played for one when it is skipped; c then plays to its
  // end.
  await app.time.advance(5000)
  queue.next()
  await app.time.advance(10_000)
  const isHeard = (id: string) => itemOf(id).tracks[0]?.played
  expect([layout(queue), ...['a', 'b', 'c'].map(isHeard)]).toEqual(['a b c []', true, false, true])
})

test('the queue comes back after a restart, as it was', async () => {
  replaceRandom({ next: () => 0, uuid: () => String(Math.random()) })
  for (const id of ['c', 'd']) library.track(id, { performanceId: 'P' })
  playFrom('a b c d e f', 'b')
  queue.setShuffleMode(true)
  queue.loopMode = 'loop'
  // A place this close to the end comes back as 198 seconds, while the 10 seconds in the next test
  // come back unchanged.
  await app.time.advance(199_000)
  queue.storeState()
  const before = layout(queue)
  const id = queue.queue.current?.transportItemId

  library.gone.add('a')
  openQueue()
  await queue.loadState()
  // a is missing from the library, so the text is the former one without its first two characters.
  expect([layout(queue), queue.state, queue.loopMode]).toEqual([before.slice(2), 'paused', 'loop'])
  expect([queue.queue.current?.transportItemId, playback.currentSeekPosition]).toEqual([id, 198_000])
  expect(playback.heard).toEqual([])

  // Without a network some tracks can't be had; they must not be lost for that.
  queue.storeState()
  library.gone.clear()
  openQueue()
  await queue.loadState()
  expect(layout(queue)).toBe(before)
  queue.setShuffleMode(false)
  expect(layout(queue)).toBe('a [b] c+d e f')
})

// Missing entries are kept in their places when the queue is stored again, and commands apply to
// them as well: clearing what is to come drops the unseen d along with e, while b stays in
// history.
test.each<[gone: string, found: string, act: () => void, stored: string]>([
  ['b d', 'a [c] e', () => queue.next(), 'a b c d [e]'],
  ['b d', 'a [c] e', () => queue.removeItems([itemOf('a'), itemOf('c')]), 'b d [e]'],
  ['a b c', '[d] e', () => queue.next(), 'a b c d [e]'],
  ['a b c d e', '[]', () => play('playNow', 'f'), 'a b c d e [f]'],
  ['b d', 'a [c] e', () => queue.clear('auto'), 'a b [c]'],
])('without a network %s are missing in %s, but not for ever', async (gone, found, act, stored) => {
  playFrom('a b c d e', 'c')
  await app.time.advance(10_000)
  queue.storeState()
  for (const id of gone.split(' ')) library.gone.add(id)
  core.connectivity.status = 'offline'
  openQueue()
  await queue.loadState()
  // The stored position belongs to c. When c is missing, another entry takes its place and starts
  // at 0.
  expect([layout(queue), playback.currentSeekPosition]).toEqual([found, found.includes('[c]') ? 10_000 : 0])
  act()
  queue.storeState()
  library.gone.clear()
  openQueue()
  await queue.loadState()
  expect(layout(queue)).toBe(stored)
})

test('a queue that has become too long loses its oldest entries', () => {
  playFrom('a b', 'b')
  // Two entries and 24,999 more are one above the limit of 25,000, so a, the oldest, goes and the
  // current b stays.
  play('queue', Array.from({ length: 24_999 }, (_, index) => `n${index}`).join(' '))
  expect(queue.queue.length).toBe(25_000)
  expect(layout(queue).slice(0, 6)).toBe('[b] n0')
})

test('the system’s player is told what plays, and its picture once', async () => {
  const picture = Buffer.from('\xff\xd8\xff\xe0', 'latin1')
  const { getImageData } = core.cache.artworkCache
  getImageData.mockResolvedValue(picture)
  const album = { albumId: 'A', title: 'Blue', albumArtist: 'Joni', imageUri: 'cover' }
  library.track('a', { album })
  const changes: unknown[][] = []
  queue.transportStatusEvent.subscribe(({ transportStatus, clearArtwork, artworkMimeType }) =>
    changes.push([transportStatus['state'], clearArtwork, artworkMimeType]),
  )
  playFrom('a b', 'a')
  // The engine double only records these callbacks. Until they are called, the queue neither
  // listens to buttons nor updates the status every 500 milliseconds.
  for (const [ready] of engine.whenInitialised.mock.calls) ready(engine)
  await app.time.advance(2000)
  expect(JSON.parse(engine.updateStatus.mock.lastCall![0])).toEqual({
    now_playing: {
      one_line: 'a',
      two_line_title: 'a',
      two_line_subtitle: 'Joni',
      three_line_title: 'a',
      three_line_subtitle: 'Joni',
      three_line_subsubtitle: 'Blue',
      length: 200,
    },
    loop: 'disabled',
    shuffle: false,
    state: 'playing',
    is_previous_allowed: false,
    is_next_allowed: true,
    is_play_allowed: false,
    is_pause_allowed: true,
    is_seek_allowed: true,
    seek: 2,
    client_type: 'tarn lumo',
  })
  queue.next()
  await app.time.advance(1000)
  // Many status updates have run by now, but the picture was sent once, and once taken away for b,
  // which has none.
  expect(engine.updateArtwork.mock.calls).toEqual([
    ['image/jpeg', picture],
    ['', undefined],
  ])
  expect(changes.at(-1)).toEqual(['playing', true, undefined])
  expect(changes).toContainEqual(['playing', false, 'image/jpeg'])
  // Ends the repeating status timer, which would otherwise outlive the test.
  await core.disposer.disposeAll()
})

test('a picture that couldn’t be had is asked for again after some seconds, while its track plays', async () => {
  const { getImageData } = core.cache.artworkCache
  library.track('a', { album: { albumId: 'A', title: 'Blue', albumArtist: 'Joni', imageUri: 'cover' } })
  playFrom('a', 'a')
  for (const [ready] of engine.whenInitialised.mock.calls) ready(engine)
  await app.time.advance(5000)
  queue.setPause('Pause')
  await app.time.advance(60_000)
  // A whole minute passes while paused, and the picture isn't asked for again.
  expect(getImageData).toHaveBeenCalledTimes(1)
  getImageData.mockResolvedValue(Buffer.from('\x89PNG', 'latin1'))
  queue.setPause('Unpause')
  await app.time.advance(10_000)
  expect(getImageData).toHaveBeenCalledTimes(2)
  expect(engine.updateArtwork.mock.lastCall).toEqual(['image/png', expect.anything()])
  await core.disposer.disposeAll()
})

test('buttons act, and allow to play here when they start the music', async () => {
  playFrom('a b c', 'a')
  for (const [ready] of engine.whenInitialised.mock.calls) ready(engine)
  const [press] = engine.subscribeTransportControl.mock.lastCall!
  const heard: string[] = []
  queue.transportControlEvent.subscribe(({ control }) => heard.push(String(control)))
  const { confirmDeviceTakeover } = core.api
  press('{"button":"pause"}')
  press('{"button":"play","reason":"audio-focus-gain"}')
  press('{"button":"eject"}')
  // Neither pausing, nor playing because audio focus came back, nor an unknown button may claim
  // this device.
  expect([layout(queue), confirmDeviceTakeover.mock.calls.length]).toEqual(['[a] b c', 0])
  press('{"button":"next"}')
  press('{"button":"enableshuffle"}')
  expect([layout(queue), queue.shuffleModeActive]).toEqual(['a [b] c', true])
  expect(confirmDeviceTakeover).toHaveBeenCalledOnce()
  expect(heard[1]).toBe('[TransportControl buttonPlay reason:audioFocusGain]')
  await core.disposer.disposeAll()
})

test('a listener hears of the queue as it is afterwards, and fails alone', async () => {
  const heard: unknown[] = []
  queue.subscribeOnChange(() => Promise.reject(new Error('a listener’s own affair')))
  queue.subscribeOnChange(() => heard.push(layout(queue)))
  queue.subscribeOnNext((_, transition, from) => heard.push([transition, from?.trackId]))
  playFrom('a b', 'a')
  queue.next()
  // News is delivered later, not within the command, so listeners find the queue as both commands
  // left it and don't see a as current.
  expect(heard).toEqual([])
  await settle()
  expect(new Set(heard.filter(news => typeof news === 'string'))).toEqual(new Set(['a [b]']))
  // Only next tells of a transition; starting the queue with playNow doesn't.
  expect(heard.filter(news => typeof news === 'object')).toEqual([['user', 'a']])
  queue.destroy()
  heard.length = 0
  queue.clear('all')
  await settle()
  expect(heard).toEqual([])
})
