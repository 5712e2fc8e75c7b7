/*
 * Drives the one shared NavigationConfig through a mounted navigator and checks the stack, the
 * highlighted tab and the events that come of it. Since that object and the event bus outlive a
 * test, each test unmounts its screen and removes the handlers it added.
 */
import { expect, test, vi } from 'vitest'
import { ValueNotifier } from '#common/change_notifier.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { bus } from '#src/events/event_bus.ts'
import { mount } from '#toolkit/testing/mount.tsx'
import { NotificationListener } from '#toolkit/tree/inherited.tsx'
import { Text } from '#toolkit/views/basic.ts'
import { NavigatorView } from '#toolkit/views/navigator.tsx'
import { MusicAppPageRoute } from './music_app_page_route.ts'
import { dspTab, homeTab, navTabs } from './nav_tabs.ts'
import { NavigationConfig } from './navigation_config.ts'
import { TabChangedNotification, TabChangedNotificationGenerator } from './tab_changed_notification.ts'

/**
 * Each page shows just its route name. The factory and the observers both come from
 * NavigationConfig, since highlighting tabs and noting route names depend on them.
 */
function mountPages() {
  const generateRoute = NavigationConfig.routeFactorySingleNavStack(
    ({ name, data }) => new MusicAppPageRoute({ name, data, build: () => <Text>{name}</Text> }),
  )
  return mount(
    <NavigatorView
      navigatorKey={NavigationConfig.navigatorKey}
      initialRoute="/home"
      generateRoute={generateRoute}
      observers={NavigationConfig.observers}
    />,
  )
}

const names = () => NavigationConfig.navigatorKey.current?.routes.map(({ name }) => name)
/**
 * Takes the current index from the highlighted tab, as the bar would report it.
 */
const tap = (index: number) =>
  NavigationConfig.onBottomNavBarTap({
    index,
    currentIndex: navTabs.indexOf(NavigationConfig.navTabNotifier.value),
  })

test('all tabs share one stack; a second tap leads back to the first page, and there to its top', async () => {
  const onScroll = vi.fn()
  bus.addEventHandler('scroll_to_top_event', onScroll)
  const screen = mountPages()
  tap(2)
  const navigator = NavigationConfig.navigatorKey.current!
  void navigator.pushNamed('/albumDetails')
  expect(names()).toEqual(['/home', '/my_music', '/albumDetails'])
  await settle()
  // Counted from the top, the album page is 0 and the library 1, both below the window of 2; home
  // is 2 and loses its views. The observer works in a microtask, hence the wait before.
  expect(navigator.routes.map(({ maintainState }) => maintainState)).toEqual([false, true, true])
  tap(2)
  expect(names()).toEqual(['/my_music'])
  const onReselected = vi.fn()
  Object.assign(navigator.current!, { onReselected })
  tap(2)
  await settle()
  // Both repeated taps on the library emit the scroll event, which makes two. Only the last one
  // found the first page on top, so `onReselected` ran once.
  expect([onReselected.mock.calls.length, onScroll.mock.calls.length]).toEqual([1, 2])

  tap(1)
  navigator.pop()
  expect(NavigationConfig.navTabNotifier.value.key).toBe('my_music')
  NavigationConfig.returnToHome()
  expect([names(), NavigationConfig.navTabNotifier.value.key]).toEqual([['/home'], 'home'])
  bus.removeEventHandler('scroll_to_top_event', onScroll)
  screen.unmount()
})

test('the playlists stand right above the library', async () => {
  const screen = mountPages()
  NavigationConfig.openPlaylists()
  expect(names()).toEqual(['/home', '/my_music', '/playlistBrowser'])
  void NavigationConfig.navigatorKey.current?.pushNamed('/albumDetails')
  expect(NavigationConfig.isPlaylistsShown).toBe(true)
  // Two routes now lie above the library, so this call removes both and pushes the playlists anew;
  // the next finds them alone and only emits the event.
  NavigationConfig.openPlaylists()
  expect(names()).toEqual(['/home', '/my_music', '/playlistBrowser'])
  const onScroll = vi.fn()
  bus.addEventHandler('scroll_to_top_event', onScroll)
  NavigationConfig.openPlaylists()
  await settle()
  expect([names()?.length, onScroll.mock.calls.length]).toEqual([3, 1])
  bus.removeEventHandler('scroll_to_top_event', onScroll)
  screen.unmount()
  expect(NavigationConfig.currentNavigatorState).toBeUndefined()
})

test('views above the pages hear once of each change of the main tab', async () => {
  const activeTab = new ValueNotifier(homeTab)
  const heard: string[] = []
  const screen = mount(
    <NotificationListener of={TabChangedNotification} onNotification={({ tab }) => void heard.push(tab.key)}>
      <TabChangedNotificationGenerator activeTab={activeTab} />
    </NotificationListener>,
  )
  // Home is the starting value and the second dspTab changes nothing, so one notification remains
  // of three assignments.
  for (const tab of [homeTab, dspTab, dspTab]) {
    activeTab.value = tab
    await settle()
  }
  expect(heard).toEqual(['dsp_dashboard'])
  screen.unmount()
})
