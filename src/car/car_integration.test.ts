/*
 * Runs the car integration with a simulated phone and car and checks that the car's screen agrees
 * with the state of the phone. `givenPhone` builds a connected phone whose core a test begins and
 * ends, which the event bus announces. The shared `car` is then plugged in, tapped and spoken to,
 * while `app.time.advance` lets slow answers arrive. The last two tests draw long random histories
 * from seeds, so that a failing one can be repeated by its number. Each test disposes its
 * integration at the end.
 */
import { EMPTY, from, ignoreElements } from 'rxjs'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { ValueNotifier } from '#common/change_notifier.ts'
import { delay } from '#common/clock.ts'
import { setFailureSink } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { Seeded } from '#dev_server/library/seeded.ts'
import { phoneControl } from '#platform/phone.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { CarPlayGridPreference } from '#src/bits/feature_flags.ts'
import { CarConnection } from '#src/connectivity/car/car_connection.ts'
import { CarFeed } from '#src/connectivity/car/car_feed.ts'
import type { ConnectivityAppStart } from '#src/connectivity/launch/connectivity_app_start.ts'
import { isSignedOut } from '#src/connectivity/network/predicates.ts'
import { bindingOf, givenConnected } from '#src/connectivity/network/testing/test_connectivity.ts'
import { keyOf } from '#src/connectivity/session/testing/test_session.ts'
import { ContinueListeningCubit } from '#src/continue_listening/continue_listening_cubit.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { Locale } from '#src/l10n/locale.ts'
import { S } from '#src/l10n/s.ts'
import { SpeechAssistantReportsModel } from '#src/speech_assistant/speech_assistant_reports_model.ts'
import { PlayingCore } from '#src/ui/now_playing/testing/playing_core.ts'
import { CarIntegration, type CarPlayConnectionStatus } from './car_integration.ts'

const app = givenTestApp()
const { car } = phoneControl

/**
 * Filled by the failure sink and, in the random histories, by calls that are rejected; only the
 * tests with seeds expect it to be empty.
 */
const failures: string[] = []
beforeEach(() => {
  S.load(new Locale('en'))
  failures.length = 0
  setFailureSink((error, what) => failures.push(`${what}: ${error}`))
  vi.spyOn(console, 'info').mockImplementation(() => {})
  const nothing = { state: {}, stream: EMPTY, refresh: async () => false }
  di.registerSingleton(ContinueListeningCubit, nothing as unknown as ContinueListeningCubit)
  di.registerSingleton(CarPlayGridPreference, new CarPlayGridPreference(app.preferences))
})
afterEach(async () => {
  // The car outlives the test, so it is unplugged for the next one, and first of all, while the
  // sink still collects what goes wrong on the way.
  await car.plugIn(false)
  setFailureSink(undefined)
  vi.restoreAllMocks()
  vi.unstubAllEnvs()
})

/** Plays, and has a server that takes its time to answer that it doesn't. */
function playingCore(latency: () => number): PlayingCore {
  const core = new PlayingCore()
  const { api } = core
  const slowApi = new Proxy(api, {
    get: (_, call: string) => {
      // What the api has is passed through unless its name begins with `get`. Everything else is
      // answered late, and `latency` is asked anew at each call, so a random one differs from call
      // to call.
      if (call in api && !call.startsWith('get')) return api[call as keyof typeof api]
      // These callers get an observable instead of a promise: after the delay it completes without
      // having emitted anything.
      if (call === 'search' || call.endsWith('Page'))
        return () => from(delay(latency())).pipe(ignoreElements())
      return () => delay(latency()).then(() => ({ error: new Error('No server in this test') }))
    },
  })
  const no = () => false
  const downloadManager = { completedDownloads: async () => [], areAllTracksDownloaded: no, isDownloaded: no }
  const speechAssistantHandler = { nextRequestId: () => 1 }
  // Defined rather than assigned, which also works where the class has only a getter; the three
  // can't be reassigned afterwards.
  return Object.defineProperties(core, {
    api: { value: slowApi },
    downloadManager: { value: downloadManager },
    speechAssistantHandler: { value: speechAssistantHandler },
  })
}

/** The application without its views, and with a `Core` that comes and goes as a test wants it. */
async function givenPhone(latency = () => 5000) {
  const connectivity = await givenConnected()
  const start = new ValueNotifier({ carFeed: new CarFeed(connectivity.controller) })
  const appStart = { starts: { current: start }, carConnection: new CarConnection() }
  const integration = new CarIntegration(appStart as unknown as ConnectivityAppStart)
  const statuses: CarPlayConnectionStatus[] = []
  const phone = {
    ...connectivity,
    integration,
    /** Of the car's connection. */
    statuses,
    core: undefined as PlayingCore | undefined,
    // Read from the feed at each access. Whoever destructures it, as `bothScreens` does, holds the
    // answer of that moment.
    get answer() {
      return start.value.carFeed.current.answer
    },
    init: () => integration.init((_, status) => statuses.push(status)),
    async beginCore() {
      // The core is already playing when the event goes out, so listeners find a filled queue. A
      // second call replaces the core without an `endCore` in between, which the random histories
      // do as well.
      phone.core = playingCore(latency)
      await phone.core.play(5, 1)
      bus.emit(new Event('CoreEvent.coreCreationSuccess', phone.core))
    },
    endCore() {
      phone.core = undefined
      bus.emit(new Event('CoreEvent.coreDestroyed'))
    },
  }
  return phone
}
type Phone = Awaited<ReturnType<typeof givenPhone>>

/**
 * Keyed by the answer of the car feed; an answer without an entry means that the car ought to show
 * its tabs.
 */
const reasons: Readonly<Record<string, string>> = {
  notSignedIn: 'Please login to use Lumo\nLogin to your Tarn account',
  noServer: 'No Tarn Server connected',
  noProfile: 'No profile selected',
}

/** Until the end of the test the phone serves a car that is sent whole screens. */
async function chooseOtherKind(): Promise<void> {
  // The stubbed variable is undone by `afterEach`, but the kind of the shared car isn't, so it is
  // set back separately.
  vi.stubEnv('LUMO_CAR', 'carplay')
  await car.choose('carPlay')
  onTestFinished(() => car.choose('androidAuto'))
}

/** What the car shows, and what it ought to show of the phone as it is now. */
function bothScreens({ core, answer }: Phone) {
  const { isPluggedIn, tabs, whyNoTabs, page, player, queue } = car.screen.value
  const reason = isPluggedIn ? reasons[answer] : undefined
  // For an unplugged car the phone's half is blank as well: no tabs, no reason, no title and an
  // empty queue. When plugged in, the queue counts the current entry too, so 4 upcoming ones make
  // 5.
  const { playQueue } = (isPluggedIn && core?.playing) || {}
  const { current, upcomingLength = 0 } = playQueue?.queue ?? {}
  return {
    car: {
      tabs: tabs.length,
      whyNoTabs,
      isLoading: page?.isLoading ?? false,
      title: player?.title,
      state: player?.state,
      queue: queue.length,
    },
    phone: {
      tabs: isPluggedIn && !reason ? 4 : 0,
      whyNoTabs: reason,
      isLoading: false,
      title: playQueue?.currentlyPlaying?.track.state.title,
      state: playQueue?.state,
      queue: current ? 1 + upcomingLength : 0,
    },
  }
}

test('a car that was there before the application is served at once', async () => {
  const phone = await givenPhone()
  await car.plugIn(true)
  // Plugged in, but nobody serves the car before `init`.
  expect(car.screen.value.tabs).toEqual([])
  // The car and the core are both there before `init`, so the integration has to take up what it
  // finds and can't count on a further event.
  await phone.beginCore()
  await phone.init()
  await app.time.advance(60_000)
  const { car: seen, phone: expected } = bothScreens(phone)
  expect(seen).toEqual(expected)
  expect(phone.statuses).toEqual(['connected'])
  await car.plugIn(false)
  expect(phone.statuses).toEqual(['connected', 'disconnected'])
  phone.integration.dispose()
})

test('rows that a server no longer has are not shown, though it took them long to come', async () => {
  const phone = await givenPhone()
  await phone.init()
  await car.plugIn(true)
  await phone.beginCore()
  await app.time.advance(0)
  // Asked of the host directly, so that the promise can be kept and awaited after the core has
  // gone.
  const genres = car.host.application.getChildren('tarn://browse', undefined)
  // Lets the request set out while there is still a core; with a latency of 5000 ms its answer
  // comes long after `endCore`.
  await app.time.advance(0)
  phone.endCore()
  await app.time.advance(60_000)
  expect(await genres).toEqual({ items: [] })
  phone.integration.dispose()
})

test.each([true, false])('what takes long plays only in the car (still there: %s)', async staysIn => {
  const phone = await givenPhone()
  await phone.init()
  await car.plugIn(true)
  await phone.beginCore()
  await app.time.advance(0)
  const playArtist = vi.fn()
  // The artist is found after 5 seconds, while the car is pulled out, in one of the two cases,
  // after 1 second. The call is answered with `started` either way, but `playArtist` may run only
  // if the car is still there.
  Object.assign(phone.core!.objects, { readObject: () => delay(5000).then(() => ({ playArtist })) })
  const asked = car.host.application.playMediaId('tarn://artist/joni?action=playNow', undefined)
  await app.time.advance(1000)
  await car.plugIn(staysIn)
  await app.time.advance(10_000)
  expect([await asked, playArtist.mock.calls.length]).toEqual(['started', staysIn ? 1 : 0])
  phone.integration.dispose()
})

test('another language leaves the driver where he is, and the music as it is', async () => {
  await chooseOtherKind()
  const phone = await givenPhone(() => 0)
  await phone.init()
  await phone.beginCore()
  await car.plugIn(true)
  await app.time.advance(1000)
  // Not awaited, because what it waits for may come only when the time is advanced.
  void car.openTab('downloads')
  await app.time.advance(1000)
  const { playing } = phone.core!
  // Paused first, so that music set going again by the change of language would show in the state.
  playing.setPause('Pause')
  // The texts are loaded before the event goes out, so whoever reacts to it reads the German ones,
  // such as `Start` on the first tab.
  S.load(new Locale('de'))
  bus.emit(new Event('app.locale.changed', new Locale('de')))
  await app.time.advance(1000)
  const { openTab, tabs } = car.screen.value
  expect([openTab, tabs[0]?.title]).toEqual(['downloads', 'Start'])
  expect(playing.playQueue.state).toBe('paused')
  phone.integration.dispose()
})

test('a driver who has logged out is asked to log in, also when the phone is offline by choice', async () => {
  await chooseOtherKind()
  const phone = await givenPhone()
  await phone.init()
  // The phone stays offline for the whole test: the first reason shown is the missing connection,
  // and logging out has to replace it all the same.
  phone.controller.setForcedOffline(true)
  await car.plugIn(true)
  await app.time.advance(1000)
  const before = car.screen.value.whyNoTabs
  await phone.session.logout()
  await app.time.advance(1000)
  expect([before, car.screen.value.whyNoTabs]).toEqual([
    'Please connect to your Core',
    'Please login to use Lumo',
  ])
  phone.integration.dispose()
})

test('the driver hears of a trouble once in a while, and of each wish that comes to nothing', async () => {
  const phone = await givenPhone()
  await phone.init()
  await car.plugIn(true)
  // Counts notices by how far the id of the latest one has risen; with no notice yet the count
  // starts from 0.
  const noticesOf = async (wish: () => Promise<void>) => {
    const before = car.screen.value.notice?.id ?? 0
    await wish()
    await app.time.advance(0)
    return (car.screen.value.notice?.id ?? 0) - before
  }
  const search = () => car.search('herons')
  // The same trouble met twice at one moment brings one notice, and after 5 seconds it is told
  // again. A pressed button is a wish of its own, so below each press brings a notice.
  expect([await noticesOf(search), await noticesOf(search)]).toEqual([1, 0])
  await app.time.advance(5000)
  expect(await noticesOf(search)).toBe(1)
  const next = () => car.press('next')
  expect([await noticesOf(next), await noticesOf(next)]).toEqual([1, 1])
  expect(car.screen.value.notice?.text).toBe('Connecting to your Tarn Server')
  await expect(car.host.application.resolveArtwork('cover', 100)).rejects.toMatchObject({
    code: 'notAuthenticated',
    message: 'resolveArtwork failed',
  })
  await phone.beginCore()
  expect(await noticesOf(() => phone.session.logout())).toBe(1)
  expect(car.screen.value.notice?.text).toBe('Please login to use Lumo')
  // The spoken command can't be carried out after the logout, but it still leaves a report with
  // the name that was understood.
  await car.say('play Blue')
  const [report] = SpeechAssistantReportsModel.instance.reports
  expect([report?.agentData, report?.action]).toEqual(['Blue', 'returnError'])
  phone.integration.dispose()
})

/** Lets the driver do anything, while anything happens around him. Gives the calls that still wait for an answer. */
async function liveThrough(phone: Phone, chance: Seeded) {
  const { controller, session, transport } = phone
  const waiting = new Set<string>()
  // Keeps a call in `waiting` until it is answered, be it with an error. An unplugged car rejects
  // with `channel-error`, which counts as an answer; other errors are added to `failures`.
  const ask = (what: string, answer: Promise<unknown>) => {
    const call = `${what} ${waiting.size}`
    waiting.add(call)
    const isUnplugged = (error: { code?: string }) => error.code === 'channel-error'
    answer.then(
      () => waiting.delete(call),
      error => {
        waiting.delete(call)
        if (!isUnplugged(error)) failures.push(`${call}: ${error}`)
      },
    )
  }
  const rows = () => car.screen.value.page?.sections.flatMap(section => section.rows) ?? []
  // With an empty list the id is `none`, so the driver also taps on things that don't exist.
  const idOf = (items: readonly { readonly id: string }[]) => chance.pick(items)?.id ?? 'none'
  const buttons = ['play', 'next', 'previous', 'shuffle', 'repeat', 'favorite', 'radio'] as const
  const driver = [
    () => ask('tap', car.tap(idOf(rows()))),
    () => ask('tab', car.openTab(idOf(car.screen.value.tabs))),
    () => ask('say', car.say(chance.pick(['music', 'blue']))),
    () => ask('press', car.press(chance.pick(buttons))),
  ]
  const life = [
    () => ask('plug', car.plugIn(chance.below(4) > 0)),
    () => phone.beginCore(),
    () => phone.endCore(),
    () => bus.emit(new Event('core.profile.changed', 'ada')),
    () => bus.emit(new Event('app.locale.changed', new Locale('en'))),
    () => session.logout(),
    () => session.onLoggedIn(keyOf('ada')),
    () => controller.selectServer(bindingOf('core', { profileId: chance.pick(['ada', undefined]) })),
    () => controller.unpair(),
    () => transport.servers.set('http://home/', chance.pick(['usual', 'silent', 500])),
    () => controller.setForcedOffline(chance.below(2) === 0),
    () => controller.onOsConnectivity(chance.below(2) === 0, { type: 'wifi' }),
  ]
  for (let step = 0; step < 40; step++) {
    // The list is drawn before the action, so the twelve events of `life` don't crowd out the four
    // things the driver does. Nothing is awaited here: the next step may come while `beginCore` or
    // a call is still under way.
    chance.pick(chance.pick([driver, life]))()
    // The doubled 0 makes it more frequent that steps follow each other with no time between them.
    await app.time.advance(chance.pick([0, 0, 100, 3000]))
  }
  return { waiting, life }
}

const seeds = Array.from({ length: 30 }, (_, seed) => seed)

test.each(seeds)(
  'whatever history %s brings, the car and the phone agree and every call is answered',
  async seed => {
    const chance = new Seeded(`car ${seed}`)
    const phone = await givenPhone(() => chance.pick([0, 100, 5000, 30_000]))
    await phone.init()
    const { waiting, life } = await liveThrough(phone, chance)
    // Only with a server there is something on this page.
    await car.openTab('tarn://library')
    // One more event after the page was opened, so the car has to follow a change that comes while
    // the page may still be loading.
    chance.pick(life)()
    // Four times the longest latency of 30 seconds, so a call that still waits after this has been
    // left without an answer.
    await app.time.advance(120_000)
    expect([[...waiting], failures]).toEqual([[], []])
    const { car: seen, phone: expected } = bothScreens(phone)
    expect(seen).toEqual(expected)

    // Whoever reads it anew sees the same.
    const sections = () => {
      const { tabs, page } = car.screen.value
      // Without tabs the page isn't compared, whatever it still holds.
      return tabs.length > 0 ? page?.sections : undefined
    }
    const shown = sections()
    // Has the car read its page anew although the phone is the same, so the rows must come out
    // equal to those shown before.
    bus.emit(new Event('core.profile.changed', 'ada'))
    await app.time.advance(60_000)
    expect(sections()).toEqual(shown)
    phone.integration.dispose()
  },
)

test.each(seeds)('so do a car of the other kind and the phone after history %s', async seed => {
  await chooseOtherKind()
  const chance = new Seeded(`other car ${seed}`)
  const phone = await givenPhone(() => chance.pick([0, 100, 5000, 30_000]))
  await phone.init()
  const { waiting } = await liveThrough(phone, chance)
  await app.time.advance(120_000)
  expect([[...waiting], failures]).toEqual([[], []])

  const { isPluggedIn, tabs, whyNoTabs, page, queue } = car.screen.value
  const { core, answer } = phone
  const { current, upcomingLength = 0 } = core?.playing.playQueue.queue ?? {}
  // This kind of car needs a core as well as a server; an answer of `notSignedIn` or `noProfile`
  // alone doesn't take its tabs away.
  const isServed = isPluggedIn && core !== undefined && answer !== 'noServer'
  // The feed's answer alone isn't enough: a phone that is offline by choice can be signed out too,
  // and the driver must then be asked to log in.
  const mustSignIn = answer === 'notSignedIn' || isSignedOut(phone.controller.state)
  const excuse = mustSignIn ? 'Please login to use Lumo' : 'Please connect to your Core'
  // A car that isn't served has no page at all, so `isLoading` is undefined there and not false;
  // the excuse is shown only while it is plugged in.
  expect([tabs.length, whyNoTabs, page?.isLoading, queue.length]).toEqual(
    isServed
      ? [4, undefined, false, current ? 1 + upcomingLength : 0]
      : [0, isPluggedIn ? excuse : undefined, undefined, 0],
  )
  phone.integration.dispose()
})
