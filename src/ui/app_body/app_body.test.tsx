/*
 * Mounts the application's frame with plain pages and a fake core, then drives it as a user, the
 * phone or the server would: by taps, the back button, bus events, lockouts and the loss of the
 * core. `beforeEach` builds the transport, the core and the screen anew and puts the shared
 * navigation and phone state back before it mounts. The tests then change something, let `settle`
 * run what is pending, and look at route names, page titles and what lies over the pages.
 * Navigation, lifecycle, lockout and the event bus are module-wide, so what a test changes there
 * outlasts its screen unless it is put back.
 */
import { EMPTY } from 'rxjs'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { ChangeNotifier, NullableObjValueWrapper } from '#common/change_notifier.ts'
import { StateHolder } from '#common/state_holder.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { phoneControl } from '#platform/phone.ts'
import { Bit } from '#src/bits/bit.ts'
import { Bits } from '#src/bits/bits.ts'
import type { ConnectivityAppStart } from '#src/connectivity/launch/connectivity_app_start.ts'
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import { givenConnected } from '#src/connectivity/network/testing/test_connectivity.ts'
import type { Core } from '#src/core/core.ts'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { DarkThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { TarnTheme } from '#src/design_system/themes/theme.tsx'
import { LocalNotificationService } from '#src/downloads/local_notification_service.ts'
import { bus, Event, type EventHandler } from '#src/events/event_bus.ts'
import { Locale } from '#src/l10n/locale.ts'
import { TrackRequestFailureEvent } from '#src/library/objects/play_behavior.ts'
import { StationWithoutStreamsEvent } from '#src/library/objects/playable_station.ts'
import { QueueListenerLists, QueueSubscriptions } from '#src/transport/queue/queue_subscriptions.ts'
import { StringInputModal } from '#src/ui/drawers/string_input_modal.tsx'
import { showWarningPrompt } from '#src/ui/drawers/warning_prompt_drawer.tsx'
import { appUiSessionPreferencesKey } from '#src/ui/layout/app_ui_session_preferences.tsx'
import { homeTab } from '#src/ui/navigation/nav_tabs.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { NavigationConfig } from '#src/ui/navigation/navigation_config.ts'
import { ToastBar } from '#src/ui/toasts/toasts.tsx'
import { type MountedView, mount, phoneWindow } from '#toolkit/testing/mount.tsx'
import { FocusController } from '#toolkit/tree/focus.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { Text } from '#toolkit/views/basic.ts'
import { showSheet } from '#toolkit/views/sheet.tsx'
import type { Style } from '#toolkit/views/style.ts'
import { appStartKey, connectivityKey } from '../connectivity_app_providers.tsx'
import { forcedLockout } from './lockout/lockout_type.ts'
import { MainAppContainer } from './main_app_container.tsx'
import { TarnMobileAppMaterialApp } from './tarn_mobile_app_material_app.tsx'

/** In the place of a real page, which would need a whole `Core`. */
const PlainPage = ({ name }: { name: string }) => <Text testID="page_title">{name}</Text>
// Vitest moves these calls above the imports, before `PlainPage` has a value. That works because
// the factories only return components, which read `PlainPage` when they are rendered.
vi.mock('#src/ui/home/home_page.tsx', () => ({ HomePage: () => <PlainPage name="Home" /> }))
vi.mock('#src/ui/search/search_page.tsx', () => ({ SearchPage: () => <PlainPage name="Search" /> }))
vi.mock('#src/ui/object_pages/albums/album_page.tsx', () => ({ AlbumPage: () => <PlainPage name="Album" /> }))
vi.mock('#src/ui/home/message_page.tsx', () => ({ MessagePage: () => <PlainPage name="Messages" /> }))
vi.mock('#src/ui/browsers/download_browser_page.tsx', () => ({
  DownloadBrowserPage: () => <PlainPage name="Downloads" />,
}))
vi.mock('#src/ui/my_library/my_library_page.tsx', () => ({
  MyLibraryPage: () => <PlainPage name="Library" />,
}))
vi.mock('#src/ui/browsers/playlist_browser_page.tsx', () => ({
  PlaylistBrowserPage: () => <PlainPage name="Playlists" />,
}))

/**
 * Real subscription lists with just enough queue state around them for the frame to mount: a queue
 * that is ready, stopped and empty.
 */
class TestTransport extends QueueSubscriptions {
  readonly listeners = new QueueListenerLists()
  readonly playQueue = { readyState: 'ready', state: 'stopped', queue: { length: 0 } }
  readonly tarnRadio = new ChangeNotifier()
  readonly pauses: unknown[] = []
  /**
   * Keeps the arguments of a call as one array, so a test sees how often the music was paused as
   * well as with what.
   */
  setPause(...pause: unknown[]) {
    this.pauses.push(pause)
  }
}

/**
 * Setting this to undefined takes the core away from the mounted frame, and setting it again
 * brings the pages back.
 */
const activeCore = new NullableObjValueWrapper<Core>()
let screen: MountedView
let transport: TestTransport
const probe = vi.fn()
/** What the maker has to say, until it was seen. */
let messages: { template: { title: string; body: string } }[]
/**
 * Looking at a message leaves it in the list and only `deleteMessage` removes it, so a test can
 * tell a message that was merely hidden from one that was dismissed. Both read `messages` when
 * called, so they follow the new list of each test.
 */
const messagingManager = {
  isAskedFor: false,
  getHeroMessage: () => messages[0],
  deleteMessage: () => messages.shift(),
}

beforeEach(async () => {
  messages = []
  const { state } = (await givenConnected()).controller
  const facts = new StateHolder({ ...state, connection: { ...state.connection, discovered: undefined } })
  transport = new TestTransport()
  const port = {
    screen: 'connected',
    screenChanges: EMPTY,
    serverAnsweringChanges: EMPTY,
    endpointToUseChanges: EMPTY,
    holdSyncMismatchWatch: () => {},
    probeForUser: probe,
  }
  const downloadManager = { progressNotifier: { finishedSessions: EMPTY } }
  const core = { transport, connectivity: port, downloadManager, isShuttingDown: false, messagingManager }
  const isReady = { initialSyncCompleted: true, profile: {} }
  // The core has to be a notifier itself, as it is the value of `activeCore`; the cast covers
  // everything of a `Core` that these tests don't provide.
  activeCore.value = Object.assign(new ChangeNotifier(), core, isReady) as unknown as Core
  const appStart = { revocationBit: new Bit('offer') }
  // Both outlive a screen, so they are set before mounting; otherwise a test could start on the
  // tab, or in the background state, that the one before it ended with.
  NavigationConfig.navTabNotifier.value = homeTab
  phoneControl.lifecycle.report('resumed')
  screen = mount(
    <MainThemeProvider data={new DarkThemeData()}>
      <TarnTheme type="dark">
        <Inherited of={appStartKey} value={appStart as ConnectivityAppStart}>
          <Inherited of={connectivityKey} value={facts as ConnectivityCubit}>
            <TarnMobileAppMaterialApp
              locale={new Locale('en')}
              home={<MainAppContainer activeCore={activeCore} />}
            />
          </Inherited>
        </Inherited>
      </TarnTheme>
    </MainThemeProvider>,
  )
  // Without this the tests would begin before the pending work of the first mount is done.
  await settle()
})
// The lockout is lifted here too, because a test that fails halfway would otherwise leave it in
// force for the next one.
afterEach(() => {
  screen.unmount()
  forcedLockout.value = undefined
})

/**
 * Lists the pages that are mounted, also those covered by another: with the messages opened over
 * the first tab it gives `['Home', 'Messages']`.
 */
const titles = () => screen.allById('page_title').map(({ text }) => text)
/**
 * Presses back once and gives the route names that are left.
 */
const back = async () => {
  await screen.back()
  return NavigationConfig.routeNames.value
}
/**
 * A function, since the navigator goes and comes with the core and the lockout; a context that was
 * kept could belong to one that is gone.
 */
const context = () => NavigationConfig.navigatorKey.current!.context

test('back leads through the pages to the first tab, and from there out of the application', async () => {
  await screen.tap('search')
  Navigate.albumPage(context(), '47:1:a')
  // The same album is in front already, so nothing is opened and the call says so; the list below
  // therefore holds `/albumDetails` once.
  expect(Navigate.albumPage(context(), '47:1:a')).toBe(false)
  await settle()
  expect(NavigationConfig.routeNames.value).toEqual(['/home', '/search', '/albumDetails'])
  expect(await back()).toEqual(['/home', '/search'])
  // What is beneath a tab's first page was shown before it.
  expect(await back()).toEqual(['/home'])
  // The second press only reached the first tab; the application is still in front.
  expect([NavigationConfig.navTabNotifier.value.key, phoneControl.lifecycle.state.value]).toEqual([
    'home',
    'resumed',
  ])
  // With nothing left to close, the third press sends the application to the background and leaves
  // the routes as they are.
  expect(await back()).toEqual(['/home'])
  expect(phoneControl.lifecycle.state.value).toBe('paused')
  await screen.tap('phone_open_app')
  expect(phoneControl.lifecycle.state.value).toBe('resumed')
})

test('what was opened above the application goes with its server', async () => {
  // The promise isn't awaited, as the sheet stays open for the rest of the test.
  void showSheet(context(), () => <Text>Sheet</Text>)
  await settle()
  expect(screen.has('Sheet')).toBe(true)
  activeCore.value = undefined
  await settle()
  expect([screen.has('Sheet'), screen.has('Home')]).toEqual([false, false])
})

test('a page that is opened is seen, also from what lies over the others, and when it is there already', async () => {
  let inSheet!: ViewContext
  const Sheet = () => {
    inSheet = useViewContext()
    return <Text>Sheet</Text>
  }
  // The openers are functions because `inSheet` gets its value only when the sheet is rendered,
  // after this table is made. The last case asks for the album that the second has just opened:
  // nothing new is pushed, yet the sheet has to close so that the page can be seen.
  const cases: [albumId: string, opener: () => ViewContext, isNew: boolean][] = [
    ['47:1:a', () => inSheet, true],
    ['47:1:b', context, true],
    ['47:1:b', () => inSheet, false],
  ]
  for (const [albumId, opener, isNew] of cases) {
    void showSheet(context(), () => <Sheet />)
    await settle()
    expect(Navigate.albumPage(opener(), albumId)).toBe(isNew)
    await settle()
    expect([NavigationConfig.currentRouteItemId, screen.has('Sheet')]).toEqual([albumId, false])
  }
})

test('the pages stay when the screen becomes wide, and the rail leads to the playlists', async () => {
  await screen.tap('search')
  const page = screen.byText('Search')
  // A width of 800 exchanges the bottom bar for the rail; the search page found before is compared
  // with the one found afterwards.
  screen.tree.window.value = { ...phoneWindow, width: 800, height: 1200 }
  await settle()
  expect([screen.has('bottom_nav_bar'), screen.has('nav_rail'), screen.byText('Search')]).toEqual([
    false,
    true,
    page,
  ])
  const scrolls: unknown[] = []
  const hear: EventHandler = event => scrolls.push(event.payload)
  bus.addEventHandler('scroll_to_top_event', hear)
  // The first tap opens the playlists, the second meets a tab that is already open and asks it to
  // scroll to the top. So two taps give a single event.
  for (const _ of [1, 2]) await screen.tap('playlists')
  bus.removeEventHandler('scroll_to_top_event', hear)
  // Nobody tapped the library, yet `/my_music` lies beneath the playlists, so that back leads
  // there first.
  expect(NavigationConfig.routeNames.value).toEqual(['/home', '/search', '/my_music', '/playlistBrowser'])
  expect(scrolls).toEqual(['navBarTapped'])
})

test('a lockout takes the place of all pages and what lies over them, and stops the music; there is no way back out of it', async () => {
  void showSheet(context(), () => <Text>Sheet</Text>)
  new ToastBar('info', { title: 'Toast' }).show(context())
  await settle()
  forcedLockout.value = 'tarnServerOfflineOS'
  await settle()
  // The pause is expected exactly once, with the lockout as its reason.
  expect([titles(), screen.has('Sheet'), screen.has('Toast'), transport.pauses]).toEqual([
    [],
    false,
    false,
    [['Pause', { reason: 'lockout' }]],
  ])
  await screen.tap('lockout_retry')
  expect(probe).toHaveBeenCalledOnce()
  await screen.back()
  // Back neither closes the lockout nor sends the application to the background, although without
  // a lockout it would do the latter on the first tab.
  expect([screen.has('lockout_retry'), phoneControl.lifecycle.state.value]).toEqual([true, 'resumed'])
  forcedLockout.value = undefined
  await settle()
  expect(titles()).toEqual(['Home'])
})

test('the button of developers is large on the tablet page of an offline server alone', async () => {
  // `value` is read through a getter, so the getter is what gets replaced. Restoring it in
  // `onTestFinished` also happens when an expectation fails, which a last line in the test
  // wouldn't guarantee.
  const offered = vi.spyOn(Bits.get('tarnmobile.dev_modal.enabled'), 'value', 'get').mockReturnValue(true)
  onTestFinished(() => offered.mockRestore())
  const heights: unknown[] = []
  for (const width of [390, 800])
    for (const lockout of ['tarnServerOfflinePC', 'standardLockout'] as const) {
      screen.tree.window.value = { ...phoneWindow, width, height: 1200 }
      forcedLockout.value = lockout
      await settle()
      const [size] = screen.byId('dev_fab').parent!.props.style as Style[]
      heights.push(size!.height)
    }
  // In the order of the loops: both lockouts at width 390, then both at 800. Only the third, the
  // offline server on the wide screen, gives 48.
  expect(heights).toEqual([40, 40, 48, 40])
})

test('a message of the maker waits as long as somebody types, and comes again when a lockout has taken it away', async () => {
  void new StringInputModal('New playlist').show(context())
  await settle()
  messages.push({ template: { title: 'News from the maker', body: '' } })
  bus.emit(new Event('messaging.updated_messages', undefined))
  await settle()
  const isSeen = () => screen.has('News from the maker')
  expect(isSeen()).toBe(false)
  // Stands for a text field with the focus. It takes over before the dialog closes, so the message
  // has to go on waiting for a reason other than the dialog.
  const field = new FocusController()
  field.attach(screen.tree.root, true)
  await screen.tap('string_input_cancel')
  expect(isSeen()).toBe(false)
  field.lost()
  await settle()
  expect(isSeen()).toBe(true)
  // The lockout hides the message without deleting it, so it is still first in the list when the
  // pages return.
  forcedLockout.value = 'tarnServerOfflineOS'
  await settle()
  expect(isSeen()).toBe(false)
  forcedLockout.value = undefined
  await settle()
  expect(isSeen()).toBe(true)
  await screen.back()
  // Dismissed with back, the message is deleted as well and can't come again.
  expect([isSeen(), messages]).toEqual([false, []])
})

test('what came before there were pages is shown with them: a message of the maker, and where a notification leads', async () => {
  const core = activeCore.value
  // From here until the core is back no page is mounted, so both the message and the tap on the
  // notification arrive while nothing can show them.
  activeCore.value = undefined
  await settle()
  messages.push({ template: { title: 'News from the maker', body: '' } })
  messagingManager.isAskedFor = true
  bus.emit(new Event('messaging.push_notification_clicked', undefined))
  activeCore.value = core
  await settle()
  expect([titles(), screen.has('News from the maker')]).toEqual([['Home', 'Messages'], true])
  // It isn't read when the application ends, or asks who listens.
  activeCore.value = undefined
  await settle()
  // `{}` matches any object, but the lengths of the arrays have to agree: one message is still
  // there, because taking the pages away didn't count as reading it.
  expect([screen.has('News from the maker'), messages]).toMatchObject([false, [{}]])
})

// Each row gives the words for the test's name, the title of the page expected on top, and the
// action that stands for the tap.
test.each([
  [
    'of the maker',
    'Messages',
    () => {
      messagingManager.isAskedFor = true
      bus.emit(new Event('messaging.push_notification_clicked', undefined))
    },
  ],
  [
    'about downloads',
    'Downloads',
    () => LocalNotificationService.instance.onTap?.('downloadsHavePausedDueToOverheating'),
  ],
])('where a notification %s leads is seen, also when the player is open', async (_, title, tap) => {
  void showSheet(context(), () => <Text>Player</Text>)
  await settle()
  tap()
  await settle()
  // The page lies over the first tab, and the open sheet had to go, as it would have covered the
  // page.
  expect([titles(), screen.has('Player')]).toEqual([['Home', title], false])
})

test('what goes wrong while music plays is said once', async () => {
  const { error } = transport.listeners
  // Three reports of the same failure, two of them alike, leave one toast; the two events that
  // follow add one each, which makes three in all.
  for (const retry of ['notApplicable', 'noRetriesLeft', 'noRetriesLeft'] as const)
    error.notify(transport as never, 'startupFailure', retry)
  bus.emit(new TrackRequestFailureEvent())
  bus.emit(new StationWithoutStreamsEvent())
  await settle()
  expect(screen.allById('toast_bar').map(({ text }) => text)).toEqual([
    expect.stringContaining("Couldn't start playback, try again"),
    expect.stringContaining("Couldn't load tracks"),
    expect.stringContaining('No streams available for this station'),
  ])
})

test('how many warnings are open is known for as long as the application runs', async () => {
  const count = () => context().read(appUiSessionPreferencesKey)?.get('_WarningPromptDrawerOpenCount')
  const prompt = { type: 'standard', title: 'Sure?', body: null, confirmText: 'Yes', onConfirm() {} } as const
  // Not awaited yet, because the promise settles only when the prompt is answered. The count has
  // to be 1 as soon as the call returns, before anything has settled.
  const asked = showWarningPrompt(context(), prompt)
  expect(count()).toBe(1)
  await settle()
  await screen.tap('prompt_cancel')
  await asked
  // Closing gives the count back, so it returns to 0 instead of growing with each prompt.
  expect(count()).toBe(0)
})
