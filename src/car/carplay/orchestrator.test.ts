/*
 * Runs the orchestrator against test sources and a virtual clock, and compares what the car is
 * told, in order, with what is expected. `givenCar` attaches a scene and collects each push as a
 * short text in one list; `open` adds the answer to an opening, and `after` moves the clock and
 * empties the list. Each expectation therefore covers only what has come since the one before. The
 * exact milliseconds matter, as many tests stop just before and just after a limit.
 */
import { Subject } from 'rxjs'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { clock, delay } from '#common/clock.ts'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import type { ScreenData, ScreenKind } from '#platform/car/carplay_api.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { Locale } from '#src/l10n/locale.ts'
import { S } from '#src/l10n/s.ts'
import { defaultLimits } from './limits.ts'
import { CarPlayOrchestrator } from './orchestrator.ts'
import { item, items, TestSources } from './testing/test_sources.ts'

let time: VirtualClock
beforeEach(() => {
  // Loaded before each test, because one of them changes to German and the expected texts are
  // English.
  S.load(new Locale('en'))
  time = new VirtualClock().install()
})
afterEach(() => time.restore())

/** A car that has just come, and what it is told. */
function givenCar() {
  const sources = new TestSources()
  const told: string[] = []
  const gridRule = { landscape: 720, portrait: 720, userPrefersGrid: false, minPixels: 1024 }
  const gridRules = { current: gridRule, changes: new Subject<void>() }
  // The title and the number of rows in each section: 'Queue 1 1' is two sections with one row
  // each. Without sections the empty subtitle stands there.
  const shown = ({ title, sections, emptySubtitle }: ScreenData) => {
    const rows = sections.map(({ rows }) => rows.length)
    return `${title} ${rows.join(' ') || emptySubtitle}`
  }
  const orchestrator = new CarPlayOrchestrator(sources, gridRules, {
    rootStateChanged: () => told.push('root'),
    screenDataChanged: (registrationId, data) => told.push(`${registrationId}: ${shown(data)}`),
    nowPlayingChanged: ({ shuffleMode }) => told.push(`shuffle ${shuffleMode}`),
    popToRoot: () => told.push('pop'),
    showAlert: ({ message, dismissLabel }) => told.push(`${message} [${dismissLabel}]`),
  })
  // With other audio playing, so that attaching doesn't itself resume the music.
  orchestrator.attach('scene', true)
  return {
    sources,
    orchestrator,
    gridRules,
    open: async (kind: ScreenKind, id?: string) => {
      const opening = { ref: { kind, id }, screenId: kind, registrationId: `${kind}${id ?? ''}` }
      // A rejection becomes text as well, so it can be compared in the list and doesn't end the
      // test as an unhandled one.
      const first = orchestrator.screens.open(opening).then(shown, error => `failed: ${error.message}`)
      first.then(text => told.push(`opened ${text}`))
      // Lets everything run that needs no time; an opening that has to wait is still pending
      // afterwards.
      await time.advance(0)
    },
    /** What it is told in so many milliseconds. */
    after: async (milliseconds: number) => {
      await time.advance(milliseconds)
      // `splice(0)` returns the entries and removes them in one step.
      return told.splice(0)
    },
  }
}

test('open screens follow what they show, and hear nothing of what looks the same', async () => {
  const { sources, orchestrator, open, after } = givenCar()
  const { library, downloads, transport } = sources
  await open('queue')
  await open('playlists')
  expect(await after(1000)).toEqual(['opened Queue 1 1', 'opened Playlists 2', 'root'])

  transport.queue = async () => ({ upcoming: [] })
  // Twenty changes in one go give a single rebuild, and so one push. The playlists are rebuilt
  // too, but look the same and aren't sent. The second 'on' is no change either.
  for (let change = 0; change < 20; change++) transport.queueChanges.next()
  library.changes.next('playlists')
  downloads.changes.next()
  transport.change({ shuffleMode: 'on' })
  transport.change({ shuffleMode: 'on' })
  transport.playbackErrors.next('Silence')
  expect(await after(2000)).toEqual(['Silence [Dismiss]', 'queue: Queue No items to display', 'shuffle on'])

  // Always something new, and each build takes a second.
  let count = 0
  library.listing = async () => {
    await delay(1000)
    return { items: items('playlist', ++count) }
  }
  // The last tick is at 300. The result comes at 1450 after a second of building, so the build
  // began at 450, once the changes had paused.
  const changes = clock.every(100, () => library.changes.next('playlists'))
  await after(350)
  changes.cancel()
  expect(await after(1099), 'while the first is built').toEqual([])
  // These arrive one millisecond before the build ends. They are neither lost nor built three
  // times: one more build follows directly and brings 'Playlists 2' a second later.
  for (let change = 0; change < 3; change++) library.changes.next('playlists')
  expect(await after(1), 'after the last change').toEqual(['playlists: Playlists 1'])
  expect(await after(1000), 'at once after the first').toEqual(['playlists: Playlists 2'])
  expect(await after(10_000)).toEqual([])

  // Has no effect, since the queue is open under another registration. The playlists are closed
  // with the right one, so only the queue is heard of below.
  orchestrator.screens.close({ screenId: 'queue', registrationId: 'an older one' })
  orchestrator.screens.close({ screenId: 'playlists', registrationId: 'playlists' })
  transport.queue = async () => ({ current: item('track', '1'), upcoming: [] })
  library.changes.next('playlists')
  transport.queueChanges.next()
  expect(await after(5000)).toEqual(['queue: Queue 1'])

  // Detaching a scene that isn't attached returns false and changes nothing; after the real one
  // has gone, further changes reach nobody.
  expect([orchestrator.detach('another'), orchestrator.detach('scene')]).toEqual([false, true])
  transport.queueChanges.next()
  transport.change({ shuffleMode: 'off' })
  expect(await after(5000)).toEqual([])
})

test('home waits for no shelf, and is drawn again when a late one has come', async () => {
  const { sources, open, after } = givenCar()
  const { browse } = sources
  Object.assign(browse, { showListenLaterOnHome: false })
  browse.playlistsByTarn = async () => []
  browse.newReleases = async () => []
  let reads = 0
  const late = (milliseconds: number, count: number) => async () => {
    await delay(milliseconds)
    return items('mix', count)
  }
  browse.recentlyAdded = async () => {
    reads++
    return items('album', 1)
  }
  // Later than the five seconds that home waits when it has something to show. It opens at 5000
  // with two shelves, and the mixes join them at 7000.
  browse.dailyMixes = late(7000, 3)
  await open('home')
  expect(await after(4999)).toEqual(['root'])
  expect(await after(1)).toEqual(['opened Home 6 1'])
  expect(await after(5000)).toEqual(['home: Home 6 1 3'])
  // The second drawing uses the shelves that are already there; the late one doesn't cause the
  // others to be read again.
  expect(reads).toBe(1)

  // What was there stays until it is known that it has gone.
  browse.dailyMixes = late(7000, 0)
  browse.recentlyPlayed = async () => items('playlist', 2)
  browse.changes.next()
  expect(await after(6000)).toEqual(['home: Home 2 1 3'])
  expect(await after(6000)).toEqual(['home: Home 2 1'])
  expect(reads).toBe(2)
})

test('home without anything is a failure only while something may be missing', async () => {
  const { sources, open, after } = givenCar()
  const { browse } = sources
  Object.assign(browse, { showListenLaterOnHome: false })
  const shelves = ['recentlyPlayed', 'recentlyAdded', 'dailyMixes', 'newReleases', 'playlistsByTarn'] as const
  // Every shelf has answered, so it is certain that there is nothing, and an empty home is a
  // proper result.
  for (const shelf of shelves) browse[shelf] = async () => []
  await open('home')
  expect(await after(1000)).toEqual(['opened Home No items to display', 'root'])

  // Now nothing is known, so the opening fails instead of claiming to be empty.
  for (const shelf of shelves) browse[shelf] = () => Promise.reject(new Error('no server'))
  await open('home')
  expect(await after(0)).toEqual([expect.stringContaining('failed: home: no rows')])
  // A failed opening schedules an update, so the screen fills without being asked for again. One
  // shelf is enough, though the others still fail.
  browse.newReleases = async () => items('album', 1)
  expect(await after(4000)).toEqual(['home: Home 1'])
})

test('home waits longer while it has nothing at all', async () => {
  const { sources, open, after } = givenCar()
  // Nothing has come after five seconds, so home isn't opened empty at that point but waits for
  // the first shelves at 7000.
  const late = () => delay(7000).then(() => items('album', 1))
  const { browse } = sources
  Object.assign(browse, { showListenLaterOnHome: false, recentlyPlayed: late, recentlyAdded: late })
  // The last shelf never answers. It holds up neither the opening nor, in the minute that follows,
  // causes another push.
  Object.assign(browse, { dailyMixes: late, newReleases: late, playlistsByTarn: () => new Promise(() => {}) })
  await open('home')
  expect(await after(8000)).toEqual(['root', 'opened Home 1 1 1 1'])
  expect(await after(60_000)).toEqual([])
})

test('the way to a list is there before it is known whether the list is empty', async () => {
  const { sources, open, after } = givenCar()
  // Never answers, and the screen still opens after two seconds with the row in place. Only the
  // certain `false` for albums takes a row away.
  sources.library.hasLibraryArtists = () => new Promise(() => {})
  sources.library.hasLibraryAlbums = async () => false
  await open('libraryRoot')
  expect(await after(1999)).toEqual(['root'])
  expect(await after(1)).toEqual(['opened My library 3'])
})

test('a screen that fails stays as it is, unless it is another user’s', async () => {
  const { sources, open, after } = givenCar()
  const { library, browse } = sources
  await open('libraryAlbums')
  await after(1000)
  const { listing } = library
  let attempts = 0
  library.listing = async () => {
    attempts++
    throw new Error('no server')
  }
  library.changes.next('library')
  expect(await after(60_000)).toEqual([])
  // The first try and two more, three seconds apart; then the rebuild gives up and the old content
  // stays.
  expect(attempts).toBe(3)

  bus.emit(new Event('core.profile.changed'))
  // The content now belongs to another profile, so the first failed attempt already clears it.
  // 'Albums' may stay, because a title without an id says nothing about the user.
  expect(await after(200)).toEqual(['libraryAlbums: Albums No items to display'])
  library.listing = listing
  // Clearing doesn't end the attempts: the next one, after the rest of three seconds, succeeds.
  expect(await after(3000)).toEqual(['libraryAlbums: Albums 1 2'])

  await open('artistDetail', '5')
  await after(0)
  browse.artistPage = () => Promise.reject(new Error('not this user’s'))
  bus.emit(new Event('core.profile.changed'))
  // A screen about one thing sends the car back to the root first. Its title would name that
  // thing, so it is cleared as well, which leaves the two spaces.
  expect(await after(200)).toEqual(['pop', 'artistDetail5:  No items to display'])
})

test('a screen that was left while it was built isn’t built again, though it has failed', async () => {
  const { sources, orchestrator, open, after } = givenCar()
  let builds = 0
  sources.browse.artistPage = async () => {
    builds++
    await delay(1000)
    throw new Error('the server has gone')
  }
  await open('artistDetail', '5')
  // The build is still running. Its failure reaches whoever asked, but the update it schedules
  // belongs to a closed screen and has no effect, so there is no second build.
  orchestrator.dispose()
  expect(await after(60_000)).toEqual(['opened failed: the server has gone'])
  expect(builds).toBe(1)
})

test('in a tunnel nothing waits any more for the server', async () => {
  const { sources, open, after } = givenCar()
  sources.library.listing = () => new Promise(() => {})
  await open('libraryAlbums')
  expect(await after(1000)).toEqual(['root'])
  sources.connection.next('connecting')
  // The change of connection starts a new build, which finishes although `listing` still doesn't
  // answer.
  expect(await after(200)).toEqual(['root', 'libraryAlbums: Albums 1 1'])
  // The first build runs into its limit of 30 seconds. By then the screen has content, so the
  // opening is answered with that instead of an error.
  expect(await after(60_000), 'what was asked for first').toEqual(['opened Albums 1 1'])
})

test('the car may have other room at any time', async () => {
  const { sources, orchestrator, gridRules, open, after } = givenCar()
  await open('libraryAlbums')
  await after(1000)
  const tabs = () => orchestrator.rootState.tabs?.map(({ title }) => title)
  expect(tabs()).toEqual(['Home', 'Search', 'My library', 'Downloads'])
  orchestrator.setLimits({ ...defaultLimits, items: 2, tabs: 2 })
  expect(await after(200)).toEqual(['libraryAlbums: Albums 1 1', 'root'])
  expect(tabs()).toEqual(['Home', 'Search'])
  // The same limits again, and grid rules that announce a change without having one, lead to no
  // push.
  orchestrator.setLimits({ ...defaultLimits, items: 2, tabs: 2 })
  gridRules.changes.next()
  expect(await after(1000)).toEqual([])
  orchestrator.setLimits({ ...defaultLimits, tabs: 0 })
  // The function itself is passed, since the error comes from reading `rootState`.
  expect(tabs).toThrow('at least one tab')

  sources.connections.isLoading = true
  // The limit of no tabs still holds here, so this also shows that loading is looked at before the
  // tabs are.
  expect(orchestrator.rootState).toEqual({ kind: 'unknown' })
})

test('of several wishes the last one is heard, and none after the drive', async () => {
  const { sources, orchestrator, after } = givenCar()
  const { transport } = sources
  const tap = (objectId: string) =>
    orchestrator.execute({ kind: 'playItem', playTarget: { behavior: 'mix', objectId, shuffle: false } })
  const heard = () => transport.played.splice(0).map(({ objectId }) => objectId)
  transport.playsAfter = 5000
  const first = tap('slow')
  await after(1000)
  transport.playsAfter = 0
  await tap('quick')
  await after(10_000)
  // The slow wish is overtaken after one second and never plays, yet its caller gets an ordinary
  // success and no error.
  expect([await first, heard()]).toEqual([{ ok: true }, ['quick']])

  transport.playsAfter = 5000
  void tap('late')
  await after(1000)
  // One second into a wait of five, so the wish is still open when the car leaves, and it is
  // dropped.
  orchestrator.detach('scene')
  await after(10_000)
  expect(heard()).toEqual([])
})

test('all that is open speaks another language as soon as the phone does', async () => {
  const { open, after } = givenCar()
  await open('libraryAlbums')
  await after(1000)
  // Before the event, because those who hear it read the texts at once.
  S.load(new Locale('de'))
  bus.emit(new Event('app.locale.changed'))
  // Nothing about the playback has changed; what is playing is told again all the same, along with
  // the root and the screen.
  expect(await after(1000)).toEqual(['libraryAlbums: Alben 1 2', 'root', 'shuffle off'])
})

// Music resumes only where both hold: nothing else is heard in the car, and the queue has
// something to play.
test.each<[isOtherAudio: boolean, hasMusic: boolean, hasResumed: boolean]>([
  [false, true, true],
  [true, true, false],
  [false, false, false],
])(
  'another is heard in the car: %s, there is music in the queue: %s',
  async (isOther, hasMusic, hasResumed) => {
    const { sources, orchestrator, after } = givenCar()
    if (!hasMusic) sources.transport.queue = async () => ({ upcoming: [] })
    orchestrator.attach('another', isOther)
    await after(0)
    expect(sources.transport.hasResumed).toBe(hasResumed)
  },
)
