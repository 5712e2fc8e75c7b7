/*
 * Drives a navigator through its public methods and through events as the page would send them,
 * then compares the text on the screen, the list of routes and what observers heard. Whether a
 * page is connected decides how transitions go: without one, `settle` is enough to finish them,
 * while with one a route stays halfway until the test tells its end or disconnects. That is why
 * some tests connect a page and others do not.
 */
import { type ReactNode, useLayoutEffect } from 'react'
import { afterEach, expect, test } from 'vitest'
import { ValueNotifier } from '#common/change_notifier.ts'
import { setFailureSink } from '#common/failures.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { mount, mountOnNavigator } from '../testing/mount.tsx'
import { useValue } from '../tree/follow.ts'
import { Inherited, inheritedKey, useInherited } from '../tree/inherited.tsx'
import { routeKey, useViewContext, type ViewContext } from '../tree/view_context.ts'
import { Pressable, Text, View } from './basic.ts'
import { carried, OpensOutside } from './carried.tsx'
import { showDialog } from './dialog.tsx'
import { type NavigatorObserver, Route, useBackGuard } from './navigator.tsx'
import type { RouteOptions } from './route.ts'
import { useSeen } from './seen.tsx'

afterEach(() => setFailureSink(undefined))

/**
 * A route that shows its own name. The space after it keeps the names apart where the text of
 * several routes is read as one.
 */
const page = <T,>(name: string, options: Partial<RouteOptions<T>> = {}) =>
  new Route<T>({ name, build: () => <Text>{name} </Text>, ...options })

/**
 * The route that is made for a `home` view has no name, so it is called "home" here; "-" means
 * that there is no route at all.
 */
const nameOf = (route: Route | undefined) => (route ? (route.name ?? 'home') : '-')

const namesOf = (routes: readonly Route[]) => routes.map(nameOf)

class Recorder implements NavigatorObserver {
  heard: string[] = []
  /**
   * It has to stand above the four fields below, which call it while the object is being made.
   */
  #note =
    (what: string) =>
    (route: Route, other: Route | undefined): void =>
      void this.heard.push(`${what} ${nameOf(route)}, ${nameOf(other)}`)
  didPush = this.#note('push')
  didPop = this.#note('pop')
  didRemove = this.#note('remove')
  didReplace = this.#note('replace')
  /**
   * Answers what was heard since the last time and empties the list.
   */
  take = () => this.heard.splice(0)
}

test('routes come, answer and go; observers hear of each change, and one that fails harms nobody', async () => {
  const failures: string[] = []
  setFailureSink((_, what) => failures.push(what))
  const observer = new Recorder()
  class Bad implements NavigatorObserver {
    didReplace() {
      throw new Error('bad')
    }
  }
  const { screen, navigator } = mountOnNavigator(<Text>home </Text>, { observers: [new Bad(), observer] })
  const answer = navigator.push(page<number>('a'))
  void navigator.push(page('b'))
  const unanswered = navigator.push(page('c'))
  // The routes are home, a, b and c, so this takes `b` from the middle; `a`, now right beneath the
  // gap, is told as the one below.
  navigator.remove(navigator.routes[2]!)
  const replaced = navigator.replace(page('d'))
  await settle()
  // `c` was replaced without being closed with a value, so its promise settles with none.
  expect([screen.text, await unanswered]).toEqual(['home a d ', undefined])
  expect(observer.take()).toEqual([
    'push home, -',
    'push a, home',
    'push b, a',
    'push c, b',
    'remove b, a',
    'replace d, c',
  ])
  // The values go from the top down: `d` gets "d", `a` gets 4, and the third call finds only the
  // first route and does nothing.
  navigator.pop('d')
  navigator.pop(4)
  navigator.pop('the first stays')
  expect([await replaced, await answer]).toEqual(['d', 4])
  await settle()
  expect([screen.text, navigator.canPop]).toEqual(['home ', false])
  expect(observer.take()).toEqual(['pop d, a', 'pop a, home'])
  // It failed once, at the only `replace`, and the observer after it in the list still heard of
  // that change.
  expect(failures).toEqual(['Bad, which observes a navigator,'])
})

test('a named route may take the place of those above the one that stays; an unknown name changes nothing', async () => {
  const observer = new Recorder()
  const { screen, navigator } = mountOnNavigator(undefined, {
    initialRoute: '/home',
    observers: [observer],
    generateRoute: ({ name, data }) => (name.startsWith('/') ? page(name, { data }) : undefined),
  })
  for (const name of ['/a', '/b', '/c']) void navigator.pushNamed(name)
  observer.take()
  void navigator.pushNamedAndRemoveUntil('/d', ({ name }) => name === '/a', 7)
  // The new route is told first, over the one that was on top. Then those removed follow from the
  // top down, both with `/a` beneath them, as it is the highest that stays.
  expect(observer.take()).toEqual(['push /d, /c', 'remove /c, /a', 'remove /b, /a'])
  expect(navigator.current).toMatchObject({ name: '/d', data: 7, isCurrent: true, isActive: true })
  expect(await navigator.pushNamed('nothing')).toBe(undefined)
  // No route stays, so even the first one goes and the new one takes its place as the first.
  void navigator.pushNamedAndRemoveUntil('/home', () => false)
  await settle()
  expect([screen.text, navigator.current!.isFirst]).toEqual(['/home ', true])
})

test('a transition lasts until the page tells its end, or nobody sees it any more', async () => {
  const { screen, navigator } = mountOnNavigator(<Text>home </Text>)
  const connection = { send: () => {} }
  screen.tree.connect(connection)
  const routeOf = (name: string) =>
    screen.all(({ type, text }) => type === 'route' && text.startsWith(name))[0]!
  const home = navigator.current!
  const a = page('a')
  void navigator.push(a)
  await settle()
  // The route beneath follows the status of the opaque one above it.
  expect([a.status.value, home.coverStatus.value]).toEqual(['forward', 'forward'])
  // It is still seen during the transition, but no longer to be used.
  expect(routeOf('home').props).toMatchObject({ isCovered: false, isInert: true })
  await screen.fire(routeOf('a'), 'onMoved', 'forward')
  expect([a.status.value, home.coverStatus.value]).toEqual(['completed', 'completed'])
  expect(routeOf('home').props).toMatchObject({ isCovered: true })

  navigator.pop()
  await settle()
  expect(routeOf('a').props).toMatchObject({ status: 'reverse', isInert: true })
  expect(routeOf('home').props).toMatchObject({ isCovered: false, isInert: false })
  // Told late, of the way in.
  await screen.fire(routeOf('a'), 'onMoved', 'forward')
  // The route is on its way out by now, so the end of a way in does not count and it stays.
  expect(screen.text).toBe('home a ')
  // With nobody left to tell the end, the transition ends by itself.
  screen.tree.disconnect(connection)
  await settle()
  expect([screen.text, a.status.value, home.coverStatus.value]).toEqual(['home ', 'dismissed', 'dismissed'])
})

test('two quick taps open one route', async () => {
  const { screen, navigator } = mountOnNavigator(
    <Pressable testID="open" onPress={() => void navigator.push(page('a'))}>
      <Text>home </Text>
    </Pressable>,
  )
  const { id } = screen.byId('open')
  const tap = { id, name: 'onPress' }
  // Both taps come in one message, with no time between them for the screen to be built again.
  screen.tree.receive({ type: 'events', events: [tap, tap] })
  await settle()
  expect(namesOf(navigator.routes)).toEqual(['home', 'a'])
})

test('what a new route takes the place of is seen until it has come, and no longer if it leaves before', async () => {
  const { screen, navigator } = mountOnNavigator(<Text>home </Text>)
  void navigator.push(page('a'))
  // Connected only now, so that the transition of `b` waits for a word that never comes.
  screen.tree.connect({ send: () => {} })
  void navigator.replace(page('b'))
  await settle()
  // `a` is no longer among the routes but still shown, since `b` has not arrived.
  expect([screen.text, namesOf(navigator.routes)]).toEqual(['home a b ', ['home', 'b']])
  // `b` now leaves before it has arrived: `a` goes at once, while `b` stays for its way out.
  navigator.pop()
  await settle()
  expect([screen.text, namesOf(navigator.routes)]).toEqual(['home b ', ['home']])
})

test('a covered page rests, or gives up its views and leaves its values to the next ones', async () => {
  const Page = () => {
    const route = useInherited(routeKey)!
    const key = [Page, 'offset']
    const kept = route.kept.read(key)
    // Without dependencies the cleanup also runs when the view is built again, not just when it
    // goes. The value is read while building, before that cleanup, so what it writes is seen by a
    // later build only.
    useLayoutEffect(() => () => route.kept.write(key, route.isActive ? 'scrolled' : undefined))
    return (
      <Text>
        {useSeen() ? 'seen' : 'resting'} {String(kept)}
      </Text>
    )
  }
  const { screen, navigator } = mountOnNavigator(<Page />)
  const home = navigator.current!
  // It is not opaque, so home beneath it is still seen; the next page is opaque and lets both
  // rest.
  void navigator.push(page('dialog', { isOpaque: false }))
  await settle()
  expect(screen.text).toBe('seen undefineddialog ')
  void navigator.push(page('page'))
  await settle()
  expect(screen.text).toBe('resting undefineddialog page ')
  // Home now gives up its views while covered. Their cleanup leaves "scrolled" behind, which the
  // views built after the return read.
  home.maintainState = false
  await settle()
  expect(screen.text).toBe('dialog page ')
  navigator.popUntil(({ isFirst }) => isFirst)
  await settle()
  expect(screen.text).toBe('seen scrolled')
})

test('back guards are asked from the outside in, and the first refusal ends it', async () => {
  const asked: string[] = []
  const refusing = new Set(['outer'])
  const Guard = ({ name, children }: { name: string; children?: ReactNode }) => {
    useBackGuard(async () => {
      asked.push(name)
      return !refusing.has(name)
    })
    return <View>{children}</View>
  }
  // Guards take their order number while building, where the outer view comes first; the layout
  // effects that add them run for the inner one first.
  const guarded = (
    <Guard name="outer">
      <Guard name="inner" />
    </Guard>
  )
  const { screen, navigator } = mountOnNavigator(<Text>home</Text>)
  void navigator.push(page('a', { build: () => guarded }))
  await settle()
  await screen.back()
  // The outer guard refused, so the inner one was not even asked and the route is still there.
  expect([asked.splice(0), navigator.canPop]).toEqual([['outer'], true])
  refusing.clear()
  await screen.back()
  expect([asked.splice(0), navigator.canPop]).toEqual([['outer', 'inner'], false])
  // Only the first route is left and no guard objects, so the answer is that nothing was closed.
  expect(await navigator.maybePop()).toBe(false)
})

test('a dialog opens on the outermost navigator with the theme of its opener or of what is around it, or not at all', async () => {
  const themeKey = carried(inheritedKey<string>('theme'))
  // Set whenever an `Opener` is built, so it belongs to the tree that was mounted last.
  let context!: ViewContext
  const Opener = () => {
    context = useViewContext()
    return null
  }
  const Themed = () => <Text>{useInherited(themeKey)}</Text>
  const theme = new ValueNotifier('dark')
  const Theme = ({ children }: { children: ReactNode }) => (
    <Inherited of={themeKey} value={useValue(theme)}>
      {children}
    </Inherited>
  )
  const opener = (
    <Theme>
      <Opener />
    </Theme>
  )
  const { screen, navigator } = mountOnNavigator(opener)
  const answer = showDialog<string>(context, () => <Themed />, { label: 'Question' })
  await settle()
  expect(screen.text).toBe('dark')
  // The open dialog follows the theme of its opener, not just the value from when it was opened.
  theme.value = 'light'
  await settle()
  expect(screen.text).toBe('light')
  expect(screen.all(({ props }) => props.accessibilityRole === 'dialog')).toHaveLength(1)
  navigator.pop('yes')
  expect(await answer).toBe('yes')

  const dismissed = showDialog(navigator.context, () => <Text>Sure?</Text>)
  await settle()
  await screen.fire(screen.byText('Sure?'), 'onBarrierPress')
  expect(await dismissed).toBe(undefined)

  // There is no navigator around this one, so the dialog does not open and the answer is none.
  mount(opener)
  expect(await showDialog(context, () => <Themed />)).toBe(undefined)

  const list = (
    <Theme>
      <OpensOutside>
        <Inherited of={themeKey} value="of a list">
          <Opener />
        </Inherited>
      </OpensOutside>
    </Theme>
  )
  const page = mountOnNavigator(list)
  void showDialog(context, () => <Themed />)
  await settle()
  // The theme comes from around `OpensOutside`, not the nearer one "of a list"; it is "light"
  // since the change above.
  expect(page.screen.text).toBe('light')
})
