/*
 * Mounts the two kinds of search box on a navigator and drives them as a hand would, by typing,
 * tapping, leaving the field and going back. What came of it is read from the state objects, not
 * from what is drawn.
 */
import type { ReactNode } from 'react'
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { Locale } from '#src/l10n/locale.ts'
import { Localizations } from '#src/l10n/localizations.tsx'
import { BaseSearchPageState } from '#src/ui/lists/base_search_page_state.ts'
import { DefaultSearchEditBox, SwappableSearchFilterEditBox } from '#src/ui/lists/search_edit_boxes.tsx'
import { SearchFilter } from '#src/ui/lists/search_filter.ts'
import { mountOnNavigator } from '#toolkit/testing/mount.tsx'
import { Text } from '#toolkit/views/basic.ts'

const inEnglish = (view: ReactNode) => <Localizations locale={new Locale('en')}>{view}</Localizations>

test('a filter field comes in place of the heading, and stays for as long as it filters', async () => {
  const filter = new SearchFilter()
  const { screen } = mountOnNavigator(
    inEnglish(
      <SwappableSearchFilterEditBox filter={filter} automationId="filter">
        <Text>Albums</Text>
      </SwappableSearchFilterEditBox>,
    ),
  )
  // Leaving the field is the moment when the filter decides whether it stays: with 'fern' in it it
  // does, with two blanks it goes.
  const leave = () => screen.fire(screen.byId('filter'), 'onBlur')
  filter.open()
  await settle()
  await screen.type('filter', 'fern')
  await leave()
  expect(filter.isShown).toBe(true)

  // The button empties the field first, and takes it away then.
  await screen.tap('filter_clear')
  // The first tap takes the text alone. The field stays and keeps the focus, so that something
  // else can be typed at once.
  expect([filter.text.text, filter.isShown, filter.focus.hasFocus]).toEqual(['', true, true])
  await screen.tap('filter_clear')
  expect(filter.isShown).toBe(false)

  // Nothing but blanks filters nothing.
  filter.open()
  await settle()
  await screen.type('filter', '  ')
  await leave()
  expect(filter.isShown).toBe(false)
  screen.unmount()
})

test('back ends a search before it leaves the page', async () => {
  const state = new BaseSearchPageState()
  const { screen, navigator } = mountOnNavigator(inEnglish(<DefaultSearchEditBox state={state} />))
  await screen.type('search_field', 'nils')
  expect(state.showsLanding.value).toBe(false)
  // This back is spent on the search: the text goes and the landing returns.
  expect(await navigator.maybePop()).toBe(true)
  expect([state.searchTextEditingController.text, state.showsLanding.value]).toEqual(['', true])

  // Only blanks: there is nothing to empty.
  await screen.type('search_field', ' ')
  await screen.tap('search_clear')
  // The first tap leaves the blank where it is and only brings the landing back.
  expect([state.searchTextEditingController.text, state.showsLanding.value]).toEqual([' ', true])
  // Nobody searches yet.
  await screen.tap('search_clear')
  // From the landing the same button does the other half: it removes the blank and leaves the
  // landing hidden.
  expect([state.searchTextEditingController.text, state.showsLanding.value]).toEqual(['', false])
  screen.unmount()
})
