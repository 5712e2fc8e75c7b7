/*
 * Checks the section schemas in two ways. Small handmade JSON shows what each reads, fills in or
 * refuses, and that a record survives being written and read again. Then every page is requested
 * from the server that `beforeAll` prepares, and each section that comes back must fit the schema
 * listed for it. At the end the sections seen with content must be exactly those listed, so an
 * outdated name in the table fails as well.
 */
import { firstValueFrom, toArray } from 'rxjs'
import { beforeAll, expect, test } from 'vitest'
import type * as z from 'zod'
import { type JsonObject, toJson } from '#common/json_records.ts'
import { HttpContent } from '#src/connectivity/http/http_content.ts'
import type { PageStream } from '#src/connectivity/services/page_stream.ts'
import { givenRealCloud } from '#src/connectivity/testing/real_cloud.ts'
import { AlbumDiscs } from '#src/records/album_discs.ts'
import { AroundTheWeb } from '#src/records/artist_records.ts'
import { AlbumCreditsSummary } from '#src/records/credit_summary.ts'
import { GenreFull } from '#src/records/genre_records.ts'
import { LocalizedTextBlob, Review } from '#src/records/text_records.ts'
import { askRealServer } from '#src/server_api/testing/real_server.ts'
import {
  AlbumsSearchResults,
  ArtistsSearchResults,
  CompositionsSearchResults,
  InstantSearchResults,
  LiveShowSongs,
  LiveShowVenues,
  TopResult,
  TracksSearchResults,
  VoiceSearchResult,
} from '../search_records.ts'
import {
  AlbumInfoData,
  AlbumVersion,
  AlbumVersions,
  ExploreAlbumsData,
  MoreFromCollaboratorsData,
  SelectedDiscographyData,
  SimilarAlbumsData,
} from './album_sections.ts'
import {
  ArtistInfoData,
  ArtistRelationshipsData,
  ArtistsBornInData,
  artistsByRelationship,
  CollaboratorsData,
  InTheirPrimeData,
  LibraryAlbumsData,
  LibraryCompositionsData,
  PerformingTheMusicOfData,
  RecommendedAlbumsForArtistData,
} from './artist_sections.ts'
import {
  CompositionInfoData,
  CompositionPartsData,
  CompositionsByForm,
  CompositionsByFormData,
} from './composition_sections.ts'
import {
  DailyPicksBox,
  DailyPicksData,
  GenresForYouData,
  RecentListeningData,
  WhatYouveBeenListeningToData,
} from './home_sections.ts'
import {
  AlbumsData,
  AlbumsWithExtrasData,
  ArtistsData,
  ArtistsWithExtrasData,
  GenresData,
  MixesData,
  PlaylistsData,
  ShowsData,
  TagsData,
  TrackListingRowData,
  TracksData,
} from './object_lists.ts'
import { StationsData } from './radio_sections.ts'
import { NugsArtist } from './show_sections.ts'

/**
 * Marks a refusal in the third column. It is compared by `===`, so no row can expect this very
 * text as a record.
 */
const fails = 'fails'

/**
 * Two levels deep, to show that the schema really descends into itself; the innermost part carries
 * the empty list that it must have.
 */
const parts = { parts: [{ title: 'I', parts: [{ title: 'Ia', parts: [] }] }] }
/**
 * What an artist's record gets by default. The row that uses it adds only the ID and the genres.
 */
const artist = { isClassicalComposerOnly: false, isClassical: false, isInLibrary: false, type: 'individual' }

// Each row has a schema, the JSON given to it and the record expected, or `fails`. The rows cover
// the edges: null and absent lists, 7.9 cut to 7, omitted keys, and genres sent as bare names.
test.each<[z.ZodType, unknown, unknown]>([
  [ShowsData, { shows: null }, { shows: [] }],
  [AlbumsData, {}, fails],
  [AlbumsData, { albums: [{ albumId: 'a' }, { albumId: null }] }, fails],
  [SelectedDiscographyData, { albums: [] }, { isFallback: false, albums: [] }],
  [
    NugsArtist,
    { nugsArtistId: 7.9, artistId: 'a', artistName: 'A' },
    { nugsArtistId: 7, artistId: 'a', artistName: 'A', numShows: 0, numAlbums: 0 },
  ],
  [AlbumVersion, { albumId: 'a' }, { albumId: 'a', formats: [], contentSources: [], contentLocations: [] }],
  [DailyPicksBox, {}, { albums: [] }],
  [CompositionPartsData, parts, parts],
  [CompositionPartsData, { parts: [{ title: 'I' }] }, fails],
  [TopResult, { track: { trackId: 't' }, album: null }, { track: { trackId: 't' } }],
  [TopResult, { album: 'x' }, fails],
  [VoiceSearchResult, { tag: { tagId: 't', name: 'T' } }, {}],
  [AlbumInfoData, { albumId: 'a', mainArtistsIds: [] }, fails],
  [
    ArtistInfoData,
    { artistId: 'a', genres: ['Jazz'] },
    { ...artist, artistId: 'a', localizedGenres: [{ name: 'Jazz' }] },
  ],
])('reads %# or refuses it', (schema, json, expected) => {
  // `safeParse` doesn't throw, so a refusal reaches the comparison below instead of ending the
  // test.
  const { success, data } = schema.safeParse(json)
  // Must return here: a refused input has no `data`, and the checks below would fail on it.
  if (expected === fails) return expect(success).toBe(false)
  // `toEqual` ignores keys that are undefined, which is why the rows needn't list optional fields
  // that stay unset.
  expect(data).toEqual(expected)
  // Goes through real JSON text, which drops undefined keys as sending would. For the artist row
  // this also tests the renaming: `localizedGenres` is written as `genres` and must come back as
  // the same list.
  expect(schema.parse(JSON.parse(JSON.stringify(toJson(schema, data))))).toEqual(data)
})

test('those whom an artist has influenced follow the artist', () => {
  // The type serves as the ID too, so the results below show which entry was kept. The lower-case
  // 'influenced' must turn up in neither, as the names are matched exactly.
  const data = ArtistRelationshipsData.parse({
    relationships: ['Influenced', 'Followed', 'influenced'].map(type => ({ artistId: type, type })),
  })
  // An artist whom this one 'Influenced' counts as a follower, not as an influence.
  expect(artistsByRelationship(data, 'followers')).toEqual([{ artistId: 'Influenced' }])
  expect(artistsByRelationship(data, 'influences')).toEqual([{ artistId: 'Followed' }])
})

const cloud = givenRealCloud()
/**
 * Still undefined while the tables of the tests are built; it may be used only once the hook has
 * run.
 */
let pages: PageStream
beforeAll(async () => {
  ;({ pages } = await askRealServer(cloud.server))
})

/**
 * A fixed local time keeps the request independent of the clock of the machine that runs the test.
 */
const homeRequest = { localTime: '2026-05-01T12:00:00.000+02:00', whatYouveBeenListeningToPeriod: 'week' }
/**
 * Returns a function because the rows are built before `beforeAll` runs; the library is thus read
 * only within the test. For 'album' the result is `{ albumId: id }` for each key of
 * `library.albums`, so the page is requested once for each album.
 */
const everyObject = (kind: 'album' | 'artist' | 'composition') => () =>
  [...cloud.server.musicServer.library[`${kind}s`].keys()].map(id => ({ [`${kind}Id`]: id }))

/** Each page with what it is asked for, and how its sections are read. */
test.each<[page: string, requests: () => JsonObject[], records: Record<string, z.ZodType>]>([
  [
    'home',
    () => [homeRequest],
    {
      daily_picks: DailyPicksData,
      new_releases_for_you: AlbumsWithExtrasData,
      your_daily_mixes: MixesData,
      recent_listening: RecentListeningData,
      what_youve_been_listening_to: WhatYouveBeenListeningToData,
      tarn_editorial_playlists: PlaylistsData,
      recently_played_stations: StationsData,
      local_stations: StationsData,
      your_recent_artists: ArtistsData,
      genres_for_you: GenresForYouData,
      performing_the_music_of: PerformingTheMusicOfData,
      collaborators: CollaboratorsData,
      tidal_playlists: PlaylistsData,
      kkbox_playlists: PlaylistsData,
      qobuz_playlists: PlaylistsData,
    },
  ],
  [
    'album',
    everyObject('album'),
    {
      info: AlbumInfoData,
      tracks: TrackListingRowData,
      discs: AlbumDiscs,
      selected_discography: SelectedDiscographyData,
      selected_discography_in_library: SelectedDiscographyData,
      more_from_collaborators: MoreFromCollaboratorsData,
      recommended_new_releases: AlbumsWithExtrasData,
      recommended_for_you: AlbumsData,
      similar_artists: ArtistsWithExtrasData,
      similar_albums: SimilarAlbumsData,
      explore_albums: ExploreAlbumsData,
      credits: AlbumCreditsSummary,
      review: Review,
      reviewv2: LocalizedTextBlob,
      versions: AlbumVersions,
    },
  ],
  [
    'artist',
    everyObject('artist'),
    {
      info: ArtistInfoData,
      popular_tracks: TracksData,
      popular_tracks_in_library: TracksData,
      library_albums: LibraryAlbumsData,
      library_compositions: LibraryCompositionsData,
      recommended_albums: RecommendedAlbumsForArtistData,
      notable_compositions: CompositionsByFormData,
      similar_composers: ArtistsWithExtrasData,
      similar_artists: ArtistsWithExtrasData,
      latest_live_shows: ShowsData,
      popular_live_shows: ShowsData,
      new_releases_for_fans_of: AlbumsWithExtrasData,
      performing_the_music_of: PerformingTheMusicOfData,
      top_performers: ArtistsData,
      relationships: ArtistRelationshipsData,
      collaborators: CollaboratorsData,
      artists_born_in: ArtistsBornInData,
      in_their_prime: InTheirPrimeData,
      around_the_web: AroundTheWeb,
      biography: Review,
      biographyv2: LocalizedTextBlob,
    },
  ],
  [
    'composition',
    everyObject('composition'),
    {
      info: CompositionInfoData,
      top_performers: ArtistsData,
      top_conductors: ArtistsData,
      popular_form_by_composer: CompositionsByForm,
      parts: CompositionPartsData,
      description: Review,
      descriptionv2: LocalizedTextBlob,
    },
  ],
  [
    'genre',
    () => [{ genre: 'Jazz' }, { genre: 'Classical' }],
    {
      info: GenreFull,
      your_albums: AlbumsWithExtrasData,
      your_artists: ArtistsWithExtrasData,
      new_releases_for_fans_of: AlbumsWithExtrasData,
      recommended_albums: AlbumsWithExtrasData,
      recommended_artists: ArtistsWithExtrasData,
      top_composers: ArtistsWithExtrasData,
      notable_compositions: CompositionsByFormData,
      popular_stations: StationsData,
      local_stations: StationsData,
    },
  ],
  [
    'search',
    () => [{ q: 'a' }, { q: 'an' }],
    {
      top_result: TopResult,
      artists: ArtistsSearchResults,
      albums: AlbumsSearchResults,
      tracks: TracksSearchResults,
      playlists: PlaylistsData,
      tags: TagsData,
      composers: ArtistsSearchResults,
      compositions: CompositionsSearchResults,
      show_songs: LiveShowSongs,
      show_venues: LiveShowVenues,
      genres: GenresData,
      stations: StationsData,
    },
  ],
  ['instantsearch', () => [{ q: 'a' }], { results: InstantSearchResults }],
])('the sections of the page "%s" are what the server sends', async (page, requests, records) => {
  const browseSettings = {
    localizationContentSources: ['rovi-albums:en', 'rovi-artists:en', 'rovi-compositions:en'],
  }
  // Takes the first profile; the others aren't tested.
  const [profileId] = cloud.server.musicServer.userData.all.profiles.values.map(profile => profile.profileId)
  // Collects over all requests of the page, since a section may be empty for one album and filled
  // for the next.
  const read = new Set<string>()
  for (const request of requests()) {
    // The request's own fields come first in the spread, so a `profileId` or `browseSettings` in a
    // row would be overwritten.
    const content = HttpContent.fromJson({ ...request, profileId, browseSettings })
    // `toArray` waits for the page's stream to complete and gives all its fragments as one value,
    // which `firstValueFrom` turns into a promise. A stream that never completes would hold the
    // test until it times out.
    for (const fragment of await firstValueFrom(pages.post(`/pages/${page}`, content).pipe(toArray()))) {
      // The type has three parts divided by dots, of which the first is ignored: 'x.album.info'
      // gives the page 'album' and the name 'info'. A fragment without a type gives no page, and
      // thus no record below.
      const [, ofPage, name = ''] = fragment.type?.split('.') ?? []
      const record = ofPage === page ? records[name] : undefined
      // Sections that aren't listed are passed over, so a new one from the server doesn't fail the
      // test. Empty ones aren't counted as read: a section that is empty in every answer is missed
      // by the last check.
      if (!record || fragment.isEmpty) continue
      // The type stands on both sides just so that a failure names the section next to zod's
      // error.
      expect([fragment.type, record.safeParse(fragment.jsonData).error]).toEqual([fragment.type, undefined])
      read.add(name)
    }
  }
  // Sorted because fragments may arrive in any order. As only listed names are ever added, a
  // difference means that a listed section never came with content.
  expect([...read].sort()).toEqual(Object.keys(records).sort())
})
