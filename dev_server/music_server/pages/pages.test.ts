/*
 * Runs the page routes end to end: the tests share one development server and one signed-in phone,
 * and read each page as the list of fragments that the phone receives. They check that objects are
 * described ahead of the sections naming them, that search forgives a slip of the keys, that the
 * counts of the album browser add up, and that artists follow the order asked for. The server must
 * be up and the phone signed in before a test asks for a page.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { idOf } from '../../library/library.ts'
import { type DevServer, startDevServer } from '../../start.ts'
import { TestPhone } from '../../testing/test_phone.ts'
import { profileIds } from '../demo_people.ts'

let server: DevServer
let phone: TestPhone

beforeAll(async () => {
  server = await startDevServer()
  phone = new TestPhone(server)
  await phone.signIn()
})
afterAll(() => server.close())

/**
 * With two text sources asked for, a page that has localized texts sends a section for each of
 * them.
 */
const common = {
  profileId: profileIds.ada,
  browseSettings: { localizationContentSources: ['rovi-albums:en', 'wikipedia:en'] },
}
/**
 * Takes a quoted string only if it is an id from its first character to its last, so an id inside
 * a path or a Markdown link doesn't count. A value that is undefined has no JSON text, hence the
 * null, and no match gives an empty set.
 */
const idsIn = (value: unknown) =>
  new Set(JSON.stringify(value ?? null).match(/(?<=")(46|47|49|100):1:[^"/]+(?=")/g))

test.each([
  ['home', { localTime: '2026-01-02T08:00:00.000+01:00', whatYouveBeenListeningToPeriod: 'week' }],
  ['album', { albumId: idOf.album('net-loft') }],
  ['album', { albumId: idOf.album('everling-chamber') }],
  ['show', { albumId: idOf.album('pines-red-barn') }],
  ['artist', { artistId: idOf.artist('jonas-everling') }],
  ['composition', { compositionId: idOf.composition('everling-intermezzi') }],
  ['genre', { genre: 'Jazz' }],
  ['playlist', { playlistId: idOf.playlist('kitchen-jazz') }],
  ['mix', { mixId: 'mix-jazz' }],
  ['search', { q: 'everling' }],
  ['instantsearch', { q: 'la' }],
  ['searchlanding', {}],
  ['folderbrowser', {}],
  [
    'folderdetails',
    { contentLocation: { locationId: 'music-folder', relativePath: 'Quiet Kilometre/Ring Road' } },
  ],
  ['liveradio', {}],
  ['station', { stationId: 'station-radio-alfama' }],
  ['landing-page/tidal', {}],
  ['landing-page/tidal/genre', { genrePath: 'jazz' }],
  ['landing-page/qobuz', { filterGenreIds: ['2'] }],
  ['landing-page/kkbox', {}],
  ['landing-page/nugs', {}],
])('the page %s %o describes every object before the section that names it', async (path, body) => {
  const fragments = await phone.page(`/pages/${path}`, { ...common, ...body })
  // Grows in the order of sending, so an object that arrives after the section naming it fails the
  // test.
  const described = new Set<string | undefined>()
  for (const { type, id, json } of fragments) {
    if (type.startsWith('object.')) described.add(id)
    else expect([...idsIn(json)].filter(named => !described.has(named))).toEqual([])
  }
  // A description at the very end would belong to no section, and an empty answer fails here too.
  expect(fragments.at(-1)?.type).toMatch(/^page\./)
})

// "evreling" is "everling" with two neighbouring letters swapped, which the second pass of the
// search accepts.
test.each([
  ['evreling', true],
  ['marzpian', true],
  ['zzzqqq', false],
])('a search for "%s" finds something: %s', async (q, isFound) => {
  const fragments = await phone.page('/pages/instantsearch', { ...common, q })
  // The results are the last fragment, since the objects they name are sent ahead of them.
  const { items } = fragments.at(-1)!.json as { items: object[] }
  expect(items.length > 0).toBe(isFound)
})

test('a browser narrows by what its own counts offer', async () => {
  const path = '/pages/albumbrowser'
  type Info = { totalCount: number; genres: { value: { name: string }; count: number }[] }
  const focus = async (focusCriteria?: object) => {
    const fragments = await phone.page(path, { ...common, version: 3, focusCriteria })
    return fragments.find(({ type }) => type === 'page.albumbrowser.focus_query_info')?.json as Info
  }
  const all = await focus()
  for (const genre of all.genres.slice(0, 5)) {
    // A count is a promise: requiring the genre leaves exactly that many albums, and excluding it
    // leaves the rest.
    expect((await focus({ genresMode: 0, requireGenres: [genre] })).totalCount).toBe(genre.count)
    expect((await focus({ genresMode: 0, excludeGenres: [genre] })).totalCount).toBe(
      all.totalCount - genre.count,
    )
  }
  const [first, second] = all.genres
  const both = await focus({ genresMode: 0, requireGenres: [first, second] })
  const either = await focus({ genresMode: 1, requireGenres: [first, second] })
  // Albums with both genres are counted twice on the right. With counts of 5 and 3 and 2 albums
  // shared, both is 2 and either is 6, and 2 + 6 = 5 + 3.
  expect(both.totalCount + either.totalCount).toBe(first!.count + second!.count)
  // Where any will do, more can be chosen.
  expect(either.genres).toEqual(all.genres)
})

test('artists are in the order of their first names or their last, as the phone asks', async () => {
  const [mirelaVasko, yukiTanamori] = ['mirela-vasko', 'yuki-tanamori'].map(idOf.artist)
  const order = async (orderArtistsByLastFirstName: boolean) => {
    const asked = { ...common, browseSettings: { orderArtistsByLastFirstName } }
    const fragments = await phone.page('/pages/artistbrowser', asked)
    const names = fragments.find(({ type }) => type === 'page.artistbrowser.items.sorted.name')!
    const { primarySort } = names.json as { primarySort: string[] }
    // The other artists are left out, so the test holds whoever else is in the library.
    return primarySort.filter(id => id === mirelaVasko || id === yukiTanamori)
  }
  // Mirela comes before Yuki, but Tanamori before Vasko, so the two settings must give opposite
  // orders.
  const firstNames = [mirelaVasko, yukiTanamori]
  // The first setting is asked for again at the end, to show that the order of one request doesn't
  // stick to the next.
  expect([await order(false), await order(true), await order(false)]).toEqual([
    firstNames,
    firstNames.toReversed(),
    firstNames,
  ])
})
