/*
 * Checks which sections a genre's state lists as the parts of its page come in, and which genres
 * it takes for classical. Each test gets a new TestPage as its server. The state begins to load
 * when it is made, so open() comes before the first send, and each test disposes of its state at
 * the end.
 */
import { beforeEach, expect, test } from 'vitest'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { Bits } from '#src/bits/bits.ts'
import type { ObjectPageCore } from '#src/ui/object_pages/object_page_state.ts'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { GenrePageState } from './genre_page_state.ts'

givenTestApp()
let server: TestPage
beforeEach(() => {
  server = new TestPage()
})

const open = () =>
  new GenrePageState(
    Object.assign(new TestPageCore(), { api: { getGenrePage: server.open } }) as unknown as ObjectPageCore,
    'Jazz',
  )
const keysOf = ({ lists }: GenrePageState) => lists.sections.map(({ key }) => key)
/**
 * Without json it is a part that came but has nothing in it.
 */
const part = (name: string, json?: object) => partOf(`page.genre.${name}`, json)
const info = (genre: object) => part('info', { name: 'Jazz', subGenres: [], ...genre })

test.each([[false], [true]])('with live radio switched on (%s) a genre has stations', async hasRadio => {
  // Must be set before open(), as the state reads it while it is being made.
  await Bits.setOverride('tarnmobile.live_radio.enabled', hasRadio)
  const state = open()
  server.send(
    info({}),
    part('your_albums', { albums: [] }),
    part('new_releases_for_fans_of'),
    part('recommended_albums'),
    part('recommended_artists', { artists: [{ artistId: 'a' }] }),
    part('top_composers'),
    part('notable_compositions'),
    part('popular_stations', { stations: [] }),
    part('local_stations', { stations: [] }),
  )
  // Nothing jumps when the next one comes.
  expect(keysOf(state)).toEqual(['header', 'your_albums'])
  // Empty, so it adds no section of its own, but it was the gap that held back what comes after
  // it.
  server.send(part('your_artists'))
  const stations = hasRadio ? ['popular_stations', 'local_stations'] : []
  expect(keysOf(state)).toEqual([
    'header',
    'your_albums',
    'recommended_albums_and_artists',
    ...stations,
    'subgenres',
  ])
  // The empty albums part becomes an empty list, not a missing one.
  expect(state.payload('sections', 'recommended_albums_and_artists')).toEqual({
    albums: [],
    artists: [expect.objectContaining({ artistId: 'a' })],
  })
  state.dispose()
})

// The name or the parent must be exactly 'Classical': Baroque passes by its parent, while
// 'classical' in small letters fails.
test.each([
  [{ name: 'Classical' }, true],
  [{ name: 'Baroque', parent: 'Classical' }, true],
  [{ name: 'classical' }, false],
  [{ name: 'Swing', parent: 'Jazz' }, false],
])('%o is classical: %s', (genre, expected) => {
  const state = open()
  server.send(info(genre))
  expect(state.isClassical).toBe(expected)
  state.dispose()
})
