/*
 * Follows the genre browser's state through changes of sort and direction, and opens a second
 * state to see that the choice outlives the first.
 */
import { expect, test } from 'vitest'
import { di } from '#common/service_locator.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { API } from '#src/server_api/api.ts'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { GenreBrowserPageState } from './genre_browser_page_state.ts'

givenTestApp()

test('genres are sorted as the user has chosen, also the next time; what has no key comes last', () => {
  const page = new TestPage()
  di.registerSingleton(API, { getGenreBrowserPage: page.open } as Partial<API> as API)
  // Counts are texts, as in the sort keys of the answer. With 9 and 10, comparing them letter by
  // letter would put 9 above 10 and fail the first expectation.
  const itemOf = (name: string, albumCount: string | null) => ({
    genre: { name },
    sortKeys: { name: name.toLowerCase(), albumCount },
    textFilterKeys: [name],
  })
  const items = [itemOf('Jazz', '9'), itemOf('Ambient', '10'), itemOf('Folk', null)]
  const open = () => {
    const state = new GenreBrowserPageState(new TestPageCore())
    page.send(partOf('page.genrebrowser.items', { items }))
    return state
  }
  const state = open()
  const names = ({ genres }: GenreBrowserPageState) => genres.map(({ name }) => name).join()
  expect(names(state)).toBe('Ambient,Jazz,Folk')
  // Jazz and Ambient change places, but Folk has no count and stays last in either direction.
  state.sortIsAscending = true
  expect(names(state)).toBe('Jazz,Ambient,Folk')
  state.sort = 'GenreBrowserSort.name'
  expect([names(state), names(open())]).toEqual(['Ambient,Folk,Jazz', 'Ambient,Folk,Jazz'])
})
