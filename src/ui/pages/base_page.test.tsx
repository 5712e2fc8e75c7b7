/*
 * Runs a whole page on a virtual clock and checks when it loads again, when it says that loading
 * has failed, and what its header shows meanwhile. Setup mounts a fresh page inside two nested
 * navigators before each test and fills the shared variables through which the tests reach it.
 * They break or end its data streams by hand, let time pass, and then read the views by id. The
 * last two tests mount the sections alone.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { StateHolder } from '#common/state_holder.ts'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import { phoneControl } from '#platform/phone.ts'
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'
import { givenConnected } from '#src/connectivity/network/testing/test_connectivity.ts'
import type { Core } from '#src/core/core.ts'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { DarkThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { TarnTheme } from '#src/design_system/themes/theme.tsx'
import { Locale } from '#src/l10n/locale.ts'
import { Localizations } from '#src/l10n/localizations.tsx'
import { connectivityKey } from '#src/ui/connectivity_app_providers.tsx'
import { CoreScope } from '#src/ui/core_scope.tsx'
import { ModelessDialogStore } from '#src/ui/overlays/modeless_dialog_manager.tsx'
import { MultipartPageState, type PageCore } from '#src/ui/page_states/multipart_page_state.ts'
import { PageFragment } from '#src/ui/page_states/page_fragments.ts'
import { StandardAppBarHeaderSliver } from '#src/ui/pages/headers/page_headers.tsx'
import { type MountedView, mount } from '#toolkit/testing/mount.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { NavigatorKey, NavigatorView, Route } from '#toolkit/views/navigator.tsx'
import { BasePage } from './base_page.tsx'
import { StandardScrollViewPageBody } from './page_body.tsx'
import { PageSections } from './page_sections.tsx'
import { partOf, TestPage, TestPageCore } from './testing/test_page.ts'

class TestPageState extends MultipartPageState {
  /**
   * Set by the tests. It is a plain field that tells no listener, so views see it only when
   * something else makes them look.
   */
  hasContent = false

  constructor(core: PageCore, page: TestPage) {
    super(core, 'Test')
    this.load(page.open)
  }

  override get receptionSynopsis() {
    return this.hasContent ? 'primarySet' : 'none'
  }
}

let time: VirtualClock
let connected: Facts
let facts: StateHolder<Facts> & { emit(state: Facts): void }
let core: TestPageCore & { probes: number }
let page: TestPage
let state: TestPageState
let screen: MountedView
/**
 * Holds the inner navigator as its home, so a route pushed here covers the page without touching
 * the stack that the page's own route is in.
 */
const outermost = new NavigatorKey()
const navigator = new NavigatorKey()

/**
 * Starts from `connected` each time, not from the latest facts, so a second change replaces the
 * first instead of adding to it.
 */
function changeFacts(connection: Partial<Facts['connection']>): void {
  facts.emit({ ...connected, connection: { ...connected.connection, ...connection } })
}

beforeEach(async () => {
  connected = (await givenConnected()).controller.state
  time = new VirtualClock().install()
  facts = new StateHolder(connected) as typeof facts
  const connectivity = {
    isOffline: false,
    isOnline: true,
    showsOfflineContent: false,
    forcedOffline: false,
    // Reads `core` only when called, which is why it can be written before the new core is
    // assigned below.
    probeForUser: () => core.probes++,
  }
  core = Object.assign(new TestPageCore(), { probes: 0 })
  // Copies into the existing connectivity object, which the page asks anew each time. Tests can
  // therefore change `isOffline` after mounting.
  Object.assign(core.connectivity, connectivity)
  Object.assign(core, { downloadManager: { hasDownloads: true } })
  core.connectivity.serverAnswering = 'no'
  page = new TestPage()
  // Keeps the state that the page makes for itself, so that tests can look at the very one the
  // views follow.
  const create = () => (state = new TestPageState(core, page))
  const home = (
    <BasePage pageLabel="Test" createPageState={create}>
      {() => <StandardScrollViewPageBody header={<StandardAppBarHeaderSliver />} />}
    </BasePage>
  )
  screen = mount(
    <MainThemeProvider data={new DarkThemeData()}>
      <TarnTheme type="dark">
        <Localizations locale={new Locale('en')}>
          <Inherited of={connectivityKey} value={facts as unknown as ConnectivityCubit}>
            <CoreScope core={core as unknown as Core}>
              <ModelessDialogStore>
                <NavigatorView
                  navigatorKey={outermost}
                  home={<NavigatorView navigatorKey={navigator} home={home} />}
                />
              </ModelessDialogStore>
            </CoreScope>
          </Inherited>
        </Localizations>
      </TarnTheme>
    </MainThemeProvider>,
  )
  await settle()
})
afterEach(() => {
  // Unmounting comes first, so that the page's cleanup still runs on the virtual clock.
  screen.unmount()
  time.restore()
})

const pass = async (milliseconds: number) => {
  await time.advance(milliseconds)
  await settle()
}
/**
 * Breaks the load twice, a second apart. Each round takes the newest stream, so one that was
 * opened after the first error is broken in the second round.
 */
const fail = async () => {
  for (const _ of [1, 2]) {
    page.send(partOf('page.test.first', {}))
    page.streams.at(-1)?.error(new Error('broken'))
    await pass(1000)
  }
}
/**
 * The texts inside a prompt are joined without spaces, so title, advice and button run together in
 * what is expected. An empty list means no prompt.
 */
const prompt = () => screen.allById('page_reload_prompt').map(({ text }) => text)

test('a page without content says that it failed while somebody looks at it, and loads again when asked to', async () => {
  await fail()
  expect(prompt()).toEqual(['Something went wrongTry again or listen to your downloadsRetry'])

  // Another page covers it; when that goes, the page tries again by itself.
  void navigator.current!.push(new Route({ build: () => undefined }))
  await pass(1000)
  expect(prompt()).toEqual([])
  // Counted while the page is still covered, so the one stream more can only come from going back.
  const before = page.streams.length
  navigator.current!.pop()
  await pass(1000)
  expect(page.streams.length).toBe(before + 1)

  // Going back has begun a new load, which must fail as well before there is a retry button to
  // tap.
  await fail()
  await screen.tap('page_reload_retry')
  expect([state.loadInitiation, core.probes]).toEqual(['interactive', 1])
  await pass(1000)
  expect(prompt()).toEqual([])

  // What can still be read needs no prompt.
  state.hasContent = true
  await fail()
  // Loading has failed, but `primarySet` makes `primaryContentReceived` true, and so
  // `hasNothingToShow` is false.
  expect([state.loadFailed, prompt()]).toEqual([true, []])
})

test('a menu or a drawer over the whole application hides the prompt as long as it is open', async () => {
  await fail()
  void outermost.current!.push(new Route({ build: () => undefined, isOpaque: false }))
  await pass(1000)
  expect(prompt()).toEqual([])
  outermost.current!.pop()
  await pass(1000)
  // Nothing fails in between, so this prompt still tells of the old failure.
  expect(prompt()).toHaveLength(1)
})

// Only the facts differ between the rows; `core.connectivity` says online in each, so the wording
// has to come from the facts.
test.each<[string, Partial<Facts['connection']>, string[]]>([
  ['no network', { online: false }, ['OfflineReconnect and try again or listen to your downloads']],
  ['a choice to be offline', { offlineMode: true }, []],
  [
    'no server',
    { verdict: 'unreachable', cloudReach: 'reachable' } as Partial<Facts['connection']>,
    ["Can't connect to your Tarn ServerCheck your Tarn Server and try again or listen to your downloads"],
  ],
])('what it says with %s', async (_, connection, texts) => {
  changeFacts(connection)
  await fail()
  expect(prompt()).toEqual(texts)
})

test('coming back to the application loads a failed page again, but only with a network', async () => {
  await fail()
  const before = page.streams.length
  const comeBack = async () => {
    phoneControl.lifecycle.report('paused')
    phoneControl.lifecycle.report('resumed')
    // `before` is taken once, so the results add up over calls: 0 and then 1 means that the first
    // return opened nothing and the second one stream.
    await settle()
    return page.streams.length - before
  }
  Object.assign(core.connectivity, { isOffline: true })
  expect(await comeBack()).toBe(0)
  Object.assign(core.connectivity, { isOffline: false })
  expect(await comeBack()).toBe(1)
})

test('the header shows that a page loads: after a while the first time, and for a moment when it is pulled', async () => {
  const atEnd = () => screen.allById('page_loading_more').length
  // Counts the progress bars that accessibility can see, less the one at the end of the list,
  // which belongs to loading more and not to the header.
  const marches = () =>
    screen.all(({ props }) => props.accessibilityRole === 'progressbar' && !props.accessibilityHidden)
      .length - atEnd()
  await pass(1100)
  expect(marches()).toBe(0)
  // Nothing after 1100 ms and a bar after 1300 ms: the delay of a first load ends between the two.
  await pass(200)
  expect(marches()).toBe(1)
  state.hasContent = true
  page.end()
  await settle()
  expect(marches()).toBe(0)

  state.reload('interactive')
  await settle()
  const atOnce = marches()
  await pass(400)
  // The bar is there at once and gone 400 ms later, although the load is still going on.
  expect([atOnce, marches(), state.isLoading]).toEqual([1, 0, true])
  // What comes by itself while there is something to see needs no sign.
  page.end()
  state.reload()
  // Longer than the 1300 ms that were enough for a bar on the first load, so its absence isn't
  // just the delay.
  await pass(2000)
  expect(marches()).toBe(0)
})

test('only the sections whose data are new are built again', async () => {
  const built: string[] = []
  const build = ({ key }: PageFragment) => {
    built.push(key)
    return undefined
  }
  const [header, tracks] = [new PageFragment('header'), new PageFragment('tracks')]
  const sections = mount(<PageSections fragments={[header, tracks]} buildFromFragment={build} />)
  // The header is the same object as before, while the tracks are a new one with the same key.
  // Identity decides, so only `tracks` is built a second time.
  sections.show(<PageSections fragments={[header, new PageFragment('tracks')]} buildFromFragment={build} />)
  expect(built).toEqual(['header', 'tracks', 'tracks'])
  // `afterEach` knows only `screen`; what a test mounts besides, it has to unmount itself.
  sections.unmount()
})

test('a page shows 35 sections; a text that it has in many languages is one of them', () => {
  const sections = (name: string) => Array.from({ length: 40 }, (_, index) => new PageFragment(name + index))
  const built: string[] = []
  const page = mount(
    <PageSections
      fragments={[...sections('review'), ...sections('tracks')]}
      filter={({ key }) => (key.startsWith('review') ? 'allowFirstMatch' : 'allow')}
      buildFromFragment={({ key }) => void built.push(key)}
    />,
  )
  // The 40 reviews shrink to one, which leaves 41 sections, and the limit cuts these to `review0`
  // and `tracks0` to `tracks33`. Were the limit applied before the filter, no track would be left.
  expect([built.length, ...built.slice(0, 2)]).toEqual([35, 'review0', 'tracks0'])
  page.unmount()
})
