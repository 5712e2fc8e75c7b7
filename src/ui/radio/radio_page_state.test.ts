/*
 * Feeds the page states of live radio from a scripted server and checks what they report after
 * each section. The first test follows the choice sent with every request, the second the text
 * search within a category. The order of steps counts in both, because what may be called empty
 * depends on whether the page is still loading.
 */
import { expect, test, vi } from 'vitest'
import type { ObjectPageCore } from '#src/ui/object_pages/object_page_state.ts'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { LiveRadioCategoryPageState, LiveRadioPageState } from './radio_page_state.ts'

function givenServer() {
  const server = new TestPage()
  const getLiveRadioPage = vi.fn(server.open)
  const core = Object.assign(new TestPageCore(), { api: { getLiveRadioPage } })
  const send = (section: string, data: object) => server.send(partOf(`page.liveradio.${section}`, data))
  return { core: core as unknown as ObjectPageCore, getLiveRadioPage, server, send }
}
/**
 * Without names this gives an empty list: a section that has come but holds no station.
 */
const stations = (...names: string[]) => ({ stations: names.map(name => ({ stationId: name, name })) })

test('live radio is asked for anew by distance and language, and has stations until it is known to have none', () => {
  const { core, getLiveRadioPage, server, send } = givenServer()
  const state = new LiveRadioPageState(core)
  send('recently_played', stations())
  const seen = () => [state.isNotEmpty, state.hasFilterMatches]
  expect(seen()).toEqual([true, true])
  for (const section of ['local_stations', 'popular_stations']) send(section, stations())
  send('categories', { categories: [] })
  server.end()
  // `isNotEmpty` turns false only now that loading is over; `hasFilterMatches` stays true because
  // no text was entered.
  expect(seen()).toEqual([false, true])
  send('local_stations', stations('Harbour FM'))
  state.choose({ maxDistance: 50 })
  server.send(partOf('page.liveradio.local_stations'))
  expect(state.stationsOf('local_stations')).toEqual([])
  state.choose({ requireLanguages: ['Czech'] })
  state.choose({ maxDistance: undefined })
  // `toEqual` skips keys that are undefined, so `{}` also matches a request with `categoryId:
  // undefined`.
  expect(getLiveRadioPage.mock.calls).toEqual([
    [{}],
    [{ maxDistance: 50 }],
    [{ maxDistance: 50, requireLanguages: ['Czech'] }],
    [{ requireLanguages: ['Czech'] }],
  ])
  state.dispose()
})

test('a category is searched by names, and nothing counts as not found before all of it is there', () => {
  const { core, getLiveRadioPage, send, server } = givenServer()
  const state = new LiveRadioCategoryPageState(core, 'jazz')
  expect(getLiveRadioPage).toHaveBeenCalledWith({ categoryId: 'jazz' })
  send('category_info', { category: { categoryId: 'jazz', name: 'Jazz' } })
  send('local_stations', stations('Harbour FM', 'Depot Nights'))
  state.textFilter = ' HARB '
  expect(state.stationsOf('local_stations').map(({ name }) => name)).toEqual(['Harbour FM'])
  state.textFilter = 'tromsø'
  // Nothing matches, but `stations` and `categories` are still to come, so it can't be called a
  // failed search yet.
  expect([state.category?.name, state.hasFilterMatches]).toEqual(['Jazz', true])
  send('stations', stations())
  expect(state.hasFilterMatches).toBe(true)
  // There are no categories within it.
  server.send(partOf('page.liveradio.categories'))
  server.end()
  expect(state.hasFilterMatches).toBe(false)
  state.dispose()
})
