/*
 * Tries the artist views, and some neighbours for albums and genres, against a SampleCore within
 * the light main theme. The usual path is to store the artist "ida", mount a view with the helper
 * shown, and then read texts or tap parts by their automation ids. Where a change has to travel
 * from an object to the screen, settle is awaited in between. Two tests mount nothing and check
 * plain functions on records made by hand.
 */
import type { ReactNode } from 'react'
import { expect, test, vi } from 'vitest'
import { di } from '#common/service_locator.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { MainThemeProvider } from '#src/design_system/themes/main_theme.tsx'
import { LightThemeData } from '#src/design_system/themes/main_theme_data.ts'
import { TarnTheme } from '#src/design_system/themes/theme.tsx'
import { picturedPerformers } from '#src/library/display/pictured_performers.ts'
import { albumMetadata, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { ArtistMetadata } from '#src/records/metadata.ts'
import { appUiConfigurationKey, uiConfigurationFor } from '#src/ui/layout/app_ui_configuration.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { flattenStyle } from '#toolkit/tree/tree_element.ts'
import type { Style } from '#toolkit/views/style.ts'
import { libraryAlbumsOfGroup } from '../albums/albums_in_my_library.tsx'
import { NewReleasesOneBox } from '../albums/new_releases.tsx'
import { GenreAlbumsInMyLibrary } from '../discoveries/genre_views.tsx'
import { SampleCore, SampleCoreScope } from '../testing/sample_core.tsx'
import { ArtistHeader } from './artist_header.tsx'
import { CollaboratorsOneBox, TopPerformersOneBox } from './artist_one_boxes.tsx'
import { ArtistRelationships } from './artist_relationships.tsx'
import { ArtistRow } from './artist_row.tsx'
import { ArtistCarousel, ArtistTile } from './artist_tiles.tsx'
import { CollectionAttributionTile } from './collection_attribution_tile.tsx'
import { SimilarArtistCard } from './similar_artists.tsx'

givenTestApp()

/**
 * The record has to be stored before the cache can answer, hence the await and the assertion after
 * it. The given fields are spread last, so they win over the id and the name. What comes back is
 * the cached object, whose methods the tests call, and not the record.
 */
async function artistOf(core: SampleCore, fields: object = {}) {
  await core.objects.storeObject('artist', ArtistMetadata.parse({ artistId: 'ida', name: 'Ida', ...fields }))
  return core.objects.cached('artist', 'ida')!
}

/**
 * Only "ida" is ever stored; "nobody" stands for an id that the core can't resolve.
 */
const idaAndNobody = [{ artistId: 'ida' }, { artistId: 'nobody' }]

/**
 * Mounts anew on each call, so several views can be tried in turn on the same core.
 */
const shown = (core: SampleCore, view: ReactNode) =>
  mountControl(
    <MainThemeProvider data={new LightThemeData()}>
      <SampleCoreScope core={core}>{view}</SampleCoreScope>
    </MainThemeProvider>,
  ).screen

test.each([
  [false, true],
  [true, false],
])('an artist of whom only the name is known (%s) has a menu: %s', async (isNameOnly, hasMenu) => {
  const core = new SampleCore()
  const screen = shown(core, <ArtistRow artist={await artistOf(core, { isNameOnly })} automationId="row" />)
  // The name is there in both cases; only the button for the menu depends on the flag.
  expect([screen.byId('row_title').text, screen.has('row_more')]).toEqual(['Ida', hasMenu])
})

test.each([true, false])(
  'the tiles of an artist of whom only the name is known (%s) lead nowhere',
  async isNameOnly => {
    // Stands in for the navigation, so that no page opens and the calls can be counted over all
    // three tiles. It is restored at the end, since the spy sits on an object shared by the whole
    // file.
    const open = vi.spyOn(Navigate, 'artistPage').mockReturnValue(true)
    const core = new SampleCore()
    // Must come before the taps: the round tile looks the flag up in the cache, and would open the
    // page of an artist it doesn't find there.
    await artistOf(core, { isNameOnly })
    const artist = { artistId: 'ida' }
    await shown(core, <ArtistTile {...artist} size={150} />).tap('artist_tile')
    await shown(core, <ArtistCarousel artists={[artist]} tileType="square" />).tap('artist_tile')
    await shown(core, <SimilarArtistCard artist={artist} automationId="artist_card" />).tap('artist_card')
    // Three tiles are tapped once each. The run with false shows that the taps do arrive, without
    // which a count of 0 would prove nothing.
    expect(open.mock.calls.length).toBe(isNameOnly ? 0 : 3)
    open.mockRestore()
  },
)

test('the toggle at the head of a page lifts a ban, and marks what is in the library', async () => {
  const core = new SampleCore()
  const artist = await artistOf(core)
  const tile = (
    <CollectionAttributionTile
      artist={artist}
      title="Ida"
      playLabel="Play"
      automationPrefix="head"
      showLibraryToggle
    />
  )
  const screen = shown(core, tile)
  // Neither banned nor in the library, the artist gets no toggle, although showLibraryToggle is
  // set.
  expect(screen.has('head_favorite')).toBe(false)
  artist.addToLibrary()
  // The tile draws itself again after the artist reports the change; until then there is no toggle
  // to press.
  await settle()
  const press = () => screen.tap('head_favorite')
  await press()
  expect(artist.isFavorite).toBe(true)
  await press()
  expect(artist.isFavorite).toBe(false)
  // Whatever the two marks do to one another, a single press has to leave neither.
  artist.markAsBanned()
  artist.markAsFavorite()
  await settle()
  await press()
  expect([artist.isBanned, artist.isFavorite]).toEqual([false, false])
})

// Each view gets one id that is known and one that isn't, so the unknown one must not keep the
// other from being shown.
test.each<[string, ReactNode]>([
  ['collaborators', <CollaboratorsOneBox key="" data={{ artists: idaAndNobody, tracks: [] }} />],
  ['top performers', <TopPerformersOneBox key="" artistId="nobody" performers={idaAndNobody} />],
  [
    'relationships',
    <ArtistRelationships
      key=""
      artistId="ida"
      data={{
        artistName: 'Ida',
        relationships: idaAndNobody.map(({ artistId }) => ({ artistId, type: 'Followed' })),
      }}
      isTappable
    />,
  ],
  [
    'new releases',
    <NewReleasesOneBox key="" albums={[{ albumId: 'ida' }, { albumId: 'x' }]} superTitle="" />,
  ],
])('%s are shown without those that nobody knows', async (_, view) => {
  const core = new SampleCore()
  await artistOf(core)
  // The album has the same id and title as the artist, so that one expectation serves the views of
  // both kinds.
  await core.objects.storeObject('album', albumMetadata('ida', { title: 'Ida' }))
  const screen = shown(core, view)
  await settle()
  expect(screen.text).toMatch('Ida')
})

test('without a photo, the name of an artist, always white, stands on dark ground in the dark theme too', async () => {
  const core = new SampleCore()
  await artistOf(core)
  // The inner theme overrides the light one that shown puts around every view.
  const header = (
    <TarnTheme type="dark">
      <Inherited of={appUiConfigurationKey} value={uiConfigurationFor({ width: 1180, height: 820 })}>
        <ArtistHeader artistId="ida" info={undefined} isEnabled />
      </Inherited>
    </TarnTheme>
  )
  // The ground is found by its letting touches through. Exactly one such view is expected, black
  // at about half opacity: 7f is 127 of 255.
  const over = shown(core, header).all(({ props }) => props.pointerEvents === 'none')
  expect(over.map(({ props }) => (flattenStyle(props.style) as Style).backgroundColor)).toEqual(['#0000007f'])
})

test('performers with a photo stand for the music of a composer, nobody twice', () => {
  const credit = (type: string, name: string, photoUri?: string) => ({
    type,
    role: type,
    artist: { artistId: name, name, photoUri },
  })
  const ida = credit('MainPerformer', 'Ida', 'api:ida')
  // Unseen drops out for want of a photo, and Tilda as a composer in spite of hers. Ida is on all
  // three tracks but counts once, which leaves Ida and Oskar.
  const tracks = [
    [credit('MainPerformer', 'Unseen'), credit('Composer', 'Tilda', 'api:tilda'), ida],
    [ida, credit('Conductor', 'Oskar', 'api:oskar')],
    [ida],
  ].map(credits => trackMetadata('t', { credits }))
  expect(picturedPerformers(tracks).map(({ name }) => name)).toEqual(['Ida', 'Oskar'])
})

test('albums of the library are sorted on the phone; of several types the first group counts', () => {
  // The popularity is a text that ends in a line break, so sorting has to read the number in it:
  // descending, 10 comes before 2, whereas compared as texts "2" would come first.
  const item = (albumId: string, popularity: string) => ({
    albumId,
    sortKeys: { popularity, date: '', albumTitle: '' },
  })
  const groups = [
    { type: 'composerAlbums', collaboratorName: undefined, items: [item('a', '2\n'), item('b', '10\n')] },
    { type: 'appearanceAlbums', collaboratorName: undefined, items: [item('c', '1\n')] },
  ]
  // The types are named in the opposite order to the groups. The composer albums win because their
  // group comes first, and "c" never appears. A sort that isn't known leaves the items as they
  // were given, "a" before "b".
  const ids = (sort: string) =>
    libraryAlbumsOfGroup({ groups }, ['appearanceAlbums', 'composerAlbums'], {
      sort,
      sortIsAscending: false,
    }).map(({ albumId }) => albumId)
  expect([ids('LibraryAlbumSort.popularity'), ids('unheard of')]).toEqual([
    ['b', 'a'],
    ['a', 'b'],
  ])
})

test("the albums of a genre open with that genre's filter alone", async () => {
  // The tap writes to this same manager, so the filter can be read from it without opening the
  // album browser.
  const preferences = di.get(PreferencesManager)
  const genre = { name: 'Folk', localizedName: 'Volksmusik' }
  const screen = shown(new SampleCore(), <GenreAlbumsInMyLibrary genre={genre} albums={[{ albumId: 'a' }]} />)
  await screen.tap('section_header_more_genre_albums_in_my_library')
  // Further fields may exist, but the list of filters must have exactly this one entry.
  expect(preferences.albumBrowserPreferences.focusFilter).toMatchObject({
    filters: [{ category: 'genres', excluded: false, value: { valueType: 'histogramGenre', value: genre } }],
    criteriaModes: { genres: 'and' },
  })
})
