/*
 * Plays random drives against the car's screens and checks that they end up showing the latest
 * data. The sources answer late, fail or never answer, and mark titles with the number of the last
 * change, which makes a stale screen visible. The head unit and the orchestrator talk over a
 * messenger as host and application, and virtual time carries all the waiting. After each drive
 * everything is brought back, and the screen must equal what a fresh reading gives.
 */
import { Subject } from 'rxjs'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { delay } from '#common/clock.ts'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { Seeded } from '#dev_server/library/seeded.ts'
import { CarPlayAppApi, type CarPlayAppApiServer, CarPlayHostApi } from '#platform/car/carplay_api.ts'
import { HeadUnit } from '#platform/car/head_unit.ts'
import { MessengerStandIn } from '#platform/channels/messenger.ts'
import { callerOf, serve } from '#platform/channels/operations.ts'
import { PlaybackEngineStandIn } from '#platform/playback_engine/playback_engine.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { Locale } from '#src/l10n/locale.ts'
import { S } from '#src/l10n/s.ts'
import { CarPlayOrchestrator } from './orchestrator.ts'
import { TestSources } from './testing/test_sources.ts'

let time: VirtualClock
// The texts come first, since they are read from `S.current` whenever a screen is made.
beforeEach(() => {
  S.load(new Locale('en'))
  time = new VirtualClock().install()
})
afterEach(() => time.restore())

type Calls = Record<string, (...asked: unknown[]) => Promise<unknown>>
/**
 * These methods go on answering while the server is away.
 */
const onPhone = [
  'downloaded',
  'playlistDetail',
  'recentlyPlayed',
  'listenLater',
  'queue',
  'completedDownloads',
]

/** Whatever they have is called by the number of its last change, and takes its time. */
function givenSources(chance: Seeded) {
  const sources = new TestSources()
  const { library, browse, downloads, transport } = sources
  const server = { isAway: false }
  const changes = { library: 0, playlists: 0, home: 0, downloads: 0, queue: 0, user: 0 }
  // Marks titles at any depth: with three library changes and one of the user, 'Animals' becomes
  // 'Animals 3 1'.
  const renamed = (value: unknown, number: string): unknown => {
    if (Array.isArray(value)) return value.map(each => renamed(each, number))
    // A Set has no entries of its own as an object and would come out as `{}`, so it passes
    // unchanged.
    if (typeof value !== 'object' || value === null || value instanceof Set) return value
    const entries = Object.entries(value).map(([key, each]) => [
      key,
      key === 'title' ? `${each} ${number}` : renamed(each, number),
    ])
    return Object.fromEntries(entries)
  }
  // Puts a slow, numbered version over each named method on the source itself, so the orchestrator
  // calls it unawares.
  const follow = (source: object, kind: keyof typeof changes, ...names: string[]) => {
    const calls = source as Calls
    for (const name of names) {
      const call = calls[name]!.bind(source)
      calls[name] = async (...asked) => {
        // Taken before the delay: an answer overtaken by a change carries the old number. What is
        // asked for playlists counts their changes, whatever kind the method was given.
        const number = `${changes[asked[0] === 'playlist' ? 'playlists' : kind]} ${changes.user}`
        // 7000 outlasts several short steps of a drive, so answers can arrive in another order
        // than they were asked for.
        await delay(chance.pick([0, 0, 100, 7000]))
        // Looked up after the delay, so a request also suffers when the server goes away while it
        // is under way. It then either fails at once or stays open for good.
        if (server.isAway && !onPhone.includes(name))
          await (chance.below(2) === 0 ? Promise.reject(new Error('no server')) : new Promise(() => {}))
        return renamed(await call(...asked), number)
      }
    }
  }
  follow(library, 'library', 'listing', 'hasLibraryAlbums', 'hasPlaylists')
  follow(library, 'user', 'albumDetail')
  follow(library, 'playlists', 'playlistDetail')
  follow(library, 'downloads', 'downloaded')
  follow(browse, 'home', 'recentlyAdded', 'recentlyPlayed', 'listenLater')
  follow(browse, 'user', 'dailyMixes', 'newReleases', 'playlistsByTarn', 'searchGenres', 'artistPage')
  follow(downloads, 'downloads', 'completedDownloads')
  follow(transport, 'queue', 'queue')
  return { sources, server, changes }
}

/** A car, and an application that knows nothing but these sources. */
async function givenCar(sources: TestSources) {
  const messenger = new MessengerStandIn()
  const host = callerOf(messenger, CarPlayHostApi)
  // Stays the same for the whole drive, as nothing is ever emitted on its `changes`.
  const gridRule = { landscape: 720, portrait: 720, userPrefersGrid: false, minPixels: 1024 }
  const orchestrator = new CarPlayOrchestrator(
    sources,
    { current: gridRule, changes: new Subject() },
    {
      rootStateChanged: () => void host.rootStateChanged(1, 0),
      screenDataChanged: (id, data) => void host.screenDataChanged(1, 0, data.screenId, id, data),
      nowPlayingChanged: config => void host.nowPlayingChanged(1, 0, config),
      popToRoot: () => void host.popToRoot(1),
      showAlert: alert => void host.showAlert(1, '', alert),
    },
  )
  const { screens } = orchestrator
  const application: Partial<CarPlayAppApiServer> = {
    getRootState: () => orchestrator.rootState,
    getScreenData: (ref, screenId, registrationId) => screens.open({ ref, screenId, registrationId }),
    getNowPlayingConfig: () => orchestrator.nowPlaying,
    executeAction: action => orchestrator.execute(action),
    onScreenDisposed: (screenId, registrationId) => screens.close({ screenId, registrationId }),
    onTabSelected: () => {},
    onCarPlayConnected: scene => void orchestrator.attach(scene, false),
    onCarPlayDisconnected: scene => void orchestrator.detach(scene),
    limitsChanged: limits => orchestrator.setLimits(limits),
  }
  serve(messenger, CarPlayAppApi, application as CarPlayAppApiServer)
  // The car sits at the other end of the messenger, so whatever it shows has crossed the channel.
  const car = new HeadUnit(messenger.otherEnd, new PlaybackEngineStandIn())
  void car.choose('carPlay')
  void host.setDartReady(1, true)
  void car.plugIn(true)
  // Longer than the slowest answer of 7000, so the first screen has had time to load.
  await time.advance(10_000)
  return car
}

test.each(Array.from({ length: 30 }, (_, drive) => drive))(
  'after drive %s the car shows what there is',
  async drive => {
    // One generator serves the delays, the failures and the driver's choices, so a drive can be
    // repeated by its number. An additional pick anywhere shifts all that follow.
    const chance = new Seeded(`drive ${drive}`)
    const { sources, server, changes } = givenSources(chance)
    const { library, browse, downloads, transport, connection } = sources
    const car = await givenCar(sources)
    const seen = () => car.screen.value
    const rows = () => seen().page?.sections.flatMap(section => section.rows) ?? []
    const renewLanguage = () => bus.emit(new Event('app.locale.changed'))
    // Counts before it tells, so that whoever asks again on the signal already gets the new
    // number.
    const change = (kind: keyof typeof changes, tell: () => void) => () => {
      changes[kind]++
      tell()
    }
    // The server must be back before the connection says so, or the requests this sets off would
    // fail again.
    const comeBack = () => {
      server.isAway = false
      connection.next('connecting')
      connection.next('online')
    }
    // What may happen at a step. Tapping stands here twice to come up more often; a tap or a tab
    // with nothing to pick from falls back to an empty id.
    const life = [
      () => car.openTab(chance.pick(seen().tabs)?.id ?? ''),
      () => car.tap(chance.pick(rows())?.id ?? ''),
      () => car.tap(chance.pick(rows())?.id ?? ''),
      () => car.goBack(),
      () => car.drive(chance.below(2) === 0),
      () => car.plugIn(chance.below(4) > 0),
      () => {
        // Tells nobody: requests fail while the connection may still count as online.
        server.isAway = true
      },
      () => connection.next(server.isAway ? 'connecting' : 'online'),
      () => connection.next(chance.pick(['chosenOffline', 'notSignedIn', 'starting'])),
      comeBack,
      change('library', () => library.changes.next('library')),
      change('playlists', () => library.changes.next('playlists')),
      change('home', () => browse.changes.next()),
      change('downloads', () => downloads.changes.next()),
      change('queue', () => transport.queueChanges.next()),
      change('user', () => bus.emit(new Event('core.profile.changed'))),
      renewLanguage,
    ]
    for (let step = 0; step < 40; step++) {
      void chance.pick(life)()
      // With a step of 0, the next event comes before delayed answers have arrived.
      await time.advance(chance.pick([0, 0, 100, 1000, 20_000]))
    }
    // The drive may have ended unplugged or without a server, and then there would be nothing to
    // compare.
    void car.plugIn(true)
    comeBack()
    await time.advance(120_000)
    const shown = seen()
    // What is empty says why, and whoever reads it anew sees the same.
    expect(shown.page?.isLoading).toBe(false)
    // A message passes, being no number; without one, there must be at least one row.
    expect(shown.page?.message ?? rows().length).not.toBe(0)
    // No count has changed, so the titles read anew must carry the same numbers. A screen stuck at
    // 'Animals 2 0' would now turn into 'Animals 3 0' and fail the comparison.
    renewLanguage()
    await time.advance(60_000)
    expect(seen()).toEqual(shown)
    // Unplugs and lets what is due run while the virtual clock is still installed.
    void car.plugIn(false)
    await time.advance(0)
  },
)
