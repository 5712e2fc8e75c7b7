/*
 * Checks, on a real navigator with a virtual clock, what a page keeps when its views are given up
 * and built again, and which scroll-to-top events it obeys. A test opens the page, scrolls or
 * enters something, releases it and comes back, in that order.
 */
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { bus } from '#src/events/event_bus.ts'
import { ScrollToTopEvent } from '#src/ui/navigation/scroll_to_top_event.ts'
import { mountOnNavigator } from '#toolkit/testing/mount.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Route } from '#toolkit/views/navigator.tsx'
import { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import { useRevivedEnteredState } from './revived_page_scroll_offset.tsx'
import { StandardScrollView } from './standard_scroll_view.tsx'

/** Goes through the same page again and again; each time it is built anew. */
function givenPage() {
  // Each render adds a new handle, so the last is the one in use, and an offset found there can't
  // be left over from an earlier handle.
  const controllers: ScrollHandle[] = []
  const entered: unknown[] = []
  let text = ''
  const Page = () => {
    entered.push(useRevivedEnteredState('page', () => text || undefined))
    const controller = new ScrollHandle()
    controllers.push(controller)
    return (
      <StandardScrollView controller={controller}>
        <View style={{ height: 3000 }} />
      </StandardScrollView>
    )
  }
  const { screen, navigator } = mountOnNavigator(undefined)
  const page = new Route({ build: () => <Page /> })
  return {
    screen,
    entered,
    offset: () => controllers.at(-1)!.offset,
    enter(value: string) {
      text = value
    },
    async open() {
      void navigator.push(page)
      await settle()
    },
    /** Others cover it, and its views are given up. */
    async release() {
      // Has to be set before the other route is pushed: entered state is kept only if the route
      // doesn't maintain its state when the page is unmounted.
      page.maintainState = false
      void navigator.push(new Route({ build: () => undefined }))
      await settle()
    },
    async comeBack() {
      navigator.pop()
      await settle()
    },
  }
}

test('a page that is built anew looks as it was left', async () => {
  const page = givenPage()
  await page.open()
  await page.screen.scroll('page_scroll_view', 1200)
  page.enter('jazz')
  await page.release()
  // Makes sure the views were really gone; otherwise the page would look the same without anything
  // being restored.
  expect(page.screen.has('page_scroll_view')).toBe(false)
  await page.comeBack()
  expect([page.offset(), page.entered.at(-1)]).toEqual([1200, 'jazz'])

  // What was entered is handed back once, and whoever scrolls to the top stays there.
  page.enter('')
  bus.emit(new ScrollToTopEvent('navBarTapped'))
  await settle()
  expect(page.offset()).toBe(0)
  await page.release()
  await page.comeBack()
  // The empty text is handed over as undefined, so "jazz" must not turn up a second time.
  expect([page.offset(), page.entered.at(-1)]).toEqual([0, undefined])
})

test('a tap on a header moves its own page only', async () => {
  const page = givenPage()
  await page.open()
  await page.screen.scroll('page_scroll_view', 500)
  // This handle belongs to no scroller on the page, so the offset has to stay at 500.
  bus.emit(new ScrollToTopEvent('headerTapped', new ScrollHandle()))
  await settle()
  expect(page.offset()).toBe(500)
})
