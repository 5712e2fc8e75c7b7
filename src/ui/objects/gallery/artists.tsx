/*
 * Fills a sample core with artists, albums and recordings, and shows the views about artists with
 * them. All of that happens once, when the module is loaded: objects are stored under readable
 * ids, and the lists further down refer to them by those ids, much as answers of the server would.
 * The pages then draw the lists inside Sample, which puts the core in scope. The core, the ids and
 * Sample are exported, so other pages share the same objects, and a changed id or count here shows
 * there too.
 */
import type { ReactNode } from 'react'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { Section, wrapped } from '#src/design_system/gallery/section.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { albumMetadata, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import type { Track } from '#src/library/objects/track.ts'
import { CreditSummary } from '#src/records/credit_summary.ts'
import { ArtistMetadata } from '#src/records/metadata.ts'
import type { AlbumsGroup, TracksGroup } from '#src/server_answers/browser_answers.ts'
import { TabletLayoutsScope } from '#src/ui/layout/tablet_layouts_scope.tsx'
import {
  AlbumsRecordingsBrowserPageState,
  BrowserGroupFilters,
  type SelectedBrowser,
} from '#src/ui/lists/albums_recordings_browser_state.ts'
import type { AlbumBrowserState, RecordingBrowserState } from '#src/ui/lists/object_browser_states.ts'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { View } from '#toolkit/views/basic.ts'
import { AlbumArtistNameLinks, ArtistsCollaborationLinks } from '../albums/album_artist_name_links.tsx'
import { AlbumCreditedOn, AlbumRecommendedAlbums } from '../albums/album_carousels.tsx'
import { AlbumsInMyLibrary } from '../albums/albums_in_my_library.tsx'
import { AlbumsRecordingsBrowser } from '../albums/albums_recordings_browser.tsx'
import { ArtistImage } from '../artists/artist_image.tsx'
import { ArtistRelationships } from '../artists/artist_relationships.tsx'
import { ArtistRow } from '../artists/artist_row.tsx'
import { ArtistCarousel, RecommendedArtists } from '../artists/artist_tiles.tsx'
import { CollectionAttributionTile } from '../artists/collection_attribution_tile.tsx'
import { SimilarArtists } from '../artists/similar_artists.tsx'
import { CoreObjectWidget } from '../core_object_widget.tsx'
import { SampleCore, SampleCoreScope } from '../testing/sample_core.tsx'

/** Also for other pages of the gallery. */
export const sampleCore = new SampleCore()
const core = sampleCore
// Replaces getTracks on the existing api object, so whoever already holds that object gets this
// answer as well. Tracks come from the core's own cache, and ids that it doesn't know are left
// out: the answer can be shorter than the question.
Object.assign(core.api, {
  getTracks: async (ids: readonly string[]) => ({
    data: ids.map(id => core.objects.cached('track', id)).filter(track => track !== undefined) as Track[],
  }),
})

/**
 * By artist id, with just the fields that matter for the case: an ordinary name, no pictures, a
 * very long name, one written from right to left, and an artist who is no more than a name.
 */
const artists: Record<string, object> = {
  marrow: { name: 'Tilda Marrow' },
  fenn: { name: 'Oskar Fenn', avatarUri: undefined, photoUri: undefined },
  lowlands: { name: 'The Philharmonic Orchestra and Choir of the Northern Lowlands' },
  arabic: { name: 'تيلدا مارو' },
  voice: { name: 'A Voice', isNameOnly: true, avatarUri: undefined, photoUri: undefined },
}
/**
 * In the order in which they are written above, which the lists below count on: marrow is 0, fenn
 * 1, lowlands 2, arabic 3 and voice 4.
 */
const ids = Object.keys(artists)
for (const [artistId, fields] of Object.entries(artists)) {
  // Pictures for everyone at first. The artist's own fields are spread after them, so the explicit
  // undefined of fenn and voice takes them away again; in the other order both would have
  // pictures.
  const pictures = { avatarUri: `api:avatar ${artistId}`, photoUri: `api:photo ${artistId}` }
  void core.objects.storeObject('artist', ArtistMetadata.parse({ artistId, ...pictures, ...fields }))
}
// Only marrow is added to the library and the favourites, so that the rows show both states next
// to each other.
core.libraryManager.pendingAddToLibrary('me', 'marrow')
core.favoriteManager.pendingAddFavorite('me', 'marrow')

/**
 * The short form of an artist, as albums, credits and compositions embed it. The own fields come
 * last here too, so lite('fenn') has no photo either.
 */
const lite = (artistId: string) => ({ artistId, photoUri: `api:photo ${artistId}`, ...artists[artistId] })
/**
 * Short, long and right-to-left titles. Albums take them in turn: album 4 is called 'Tidewater'
 * again, like album 0.
 */
const titles = [
  'Tidewater',
  'The Mill in Winter, with All Songs of the First Night',
  'رسائل إلى المنارة',
  'Sea Wall',
]
/**
 * From 'album 0' to 'album 10'. The groups below cut this list at fixed places, so another length
 * means looking at those cuts again.
 */
export const albumIds = Array.from({ length: 11 }, (_, index) => `album ${index}`)
for (const [index, albumId] of albumIds.entries()) {
  // The year grows with the index, from 19810704 for album 0 to 19910704 for album 10, so each
  // album has a date of its own.
  const fields = {
    title: titles[index % titles.length],
    albumArtist: 'Tilda Marrow & Oskar Fenn',
    mainArtists: [lite('marrow'), lite('fenn')],
    imageUri: `api:${index}`,
    originalReleaseDate: `${1981 + index}0704`,
    importDate: '2026-01-01',
  }
  // Nothing waits for the result, as this runs while the module loads.
  void core.objects.storeObject('album', albumMetadata(albumId, fields))
}

/**
 * Three recordings with one, two and three parts. The mapping does two things at once: it stores
 * each part as a track and returns its id, so the result is a list of ids for each recording.
 */
export const recordings = Array.from({ length: 3 }, (_, index) =>
  Array.from({ length: index + 1 }, (_, part) => {
    // The recording comes first, then the part, both from 0: the last part of the last one is
    // 'recording 2 2'.
    const trackId = `recording ${index} ${part}`
    // The type serves as the role as well.
    const credit = (type: string, artistId: string) => ({ type, role: type, artist: lite(artistId) })
    // Parts last 1800, 1860 and 1920 seconds. The recording with index 2 ends two days after it
    // began, while the others begin and end on one day, so both forms of the date occur.
    const fields = {
      title: `Part ${part + 1}`,
      trackNumber: part + 1,
      lengthSeconds: 1800 + 60 * part,
      album: { albumId: 'album 1', title: titles[1], albumArtist: 'Tilda Marrow', imageUri: 'api:1' },
      composition: { compositionId: 'wall', title: 'Symphony of the Sea Wall', composers: [lite('marrow')] },
      credits: [
        credit('Ensemble', 'lowlands'),
        credit('Conductor', 'fenn'),
        credit('Composer', 'marrow'),
        credit('MainPerformer', 'arabic'),
      ],
      performanceStartDate: '19991203',
      performanceEndDate: index === 2 ? '19991205' : '19991203',
      performanceLocation: 'The Old Granary, Boulder',
    }
    void core.objects.storeObject('track', trackMetadata(trackId, fields))
    return trackId
  }),
)

/**
 * Every second album counts as in the library. The index comes from the list that is being mapped,
 * so it starts at 0 in each group: album 5 opens the second group and is in the library.
 */
const albumItem = (albumId: string, index: number) => ({
  albumId,
  sortKey: '',
  sources: ['Qobuz'],
  librarySources: [],
  isInLibrary: index % 2 === 0,
})
/**
 * Takes the albums from "from" up to, but without, "to".
 */
const albumsGroup = (type: string, from: number, to: number): AlbumsGroup => ({
  type,
  data: undefined,
  collaboratorName: undefined,
  items: albumIds.slice(from, to).map(albumItem),
})
/**
 * One group for each recording, with its parts as the items; the groups thus have one, two and
 * three tracks.
 */
const recordingGroups: TracksGroup[] = recordings.map(trackIds => ({
  type: undefined,
  data: undefined,
  items: trackIds.map(trackId => ({ trackId, sortKey: '', sources: [], isInLibrary: false })),
}))

/** Lists that have come, and that are sorted in name only. */
class SampleList extends ChangeNotifier {
  /**
   * The object stays the same, and its direction is changed in place by invertSortOrder.
   */
  readonly browserSpec = { ascending: false }
  readonly data: object
  sort: string
  /**
   * Stays false, as the data is there from the start.
   */
  loading = false

  /**
   * The sort is the name of the one that is selected at first; the data is handed on as it is.
   */
  constructor(sort: string, data: object) {
    super()
    this.sort = sort
    this.data = data
  }

  /**
   * Turns the direction round, tells the listeners and returns the new direction. The first call
   * gives true, as the list starts out descending. The order of the data is not touched.
   */
  invertSortOrder(): boolean {
    this.browserSpec.ascending = !this.browserSpec.ascending
    this.notifyListeners()
    return this.browserSpec.ascending
  }

  /**
   * The new name is set before the listeners are told, so that they already read it when they are
   * called.
   */
  sortBy(sort: string): void {
    this.sort = sort
    this.notifyListeners()
  }
}

/**
 * Each call makes its own lists and filters, so sorting on one page leaves the other alone. The
 * casts are needed because SampleList has just a part of what the real states have; if the browser
 * starts to read another member, the compiler won't notice that it is absent here. The album
 * groups cover all eleven albums with 5, 5 and 1, and the filter's counts, 2 and 1, add up to the
 * three recordings.
 */
const stateOfBrowser = (selectedBrowser: SelectedBrowser) =>
  new AlbumsRecordingsBrowserPageState({
    albums: new SampleList('AlbumsDetailsBrowserSort.popularity', {
      groups: [
        albumsGroup('mainAlbums', 0, 5),
        albumsGroup('otherAlbums', 5, 10),
        albumsGroup('deemphasizedMainAlbums', 10, 11),
      ],
    }) as unknown as AlbumBrowserState,
    recordings: new SampleList('RecordingsDetailsBrowserSort.date', {
      groups: recordingGroups,
      filterInfo: { isCompleteCount: 2, isNotCompleteCount: 1 },
    }) as unknown as RecordingBrowserState,
    filters: new BrowserGroupFilters(core),
    selectedBrowser,
  })
/**
 * Made outside the pages, so a chosen sort or filter survives when a page is drawn anew.
 */
const albumsState = stateOfBrowser('albums')
const recordingsState = stateOfBrowser('recordings')

/**
 * Sort keys are strings, numbers included. The index counts within a group and starts at '0' in
 * each. The 4 is the number of titles, which keeps the lookup in range and makes the exclamation
 * mark true; it has to change along with that list.
 */
const libraryItem = (albumId: string, index: number) => ({
  albumId,
  sortKeys: { popularity: String(index), date: String(index), albumTitle: titles[index % 4]! },
})
/**
 * Albums 0 to 6, 7 and 8, and 9 and 10, so that each album is in exactly one group.
 */
const libraryAlbums = {
  groups: [
    { type: 'mainAlbums', collaboratorName: undefined, items: albumIds.slice(0, 7).map(libraryItem) },
    { type: 'otherAlbums', collaboratorName: undefined, items: albumIds.slice(7, 9).map(libraryItem) },
    { type: 'bootlegs', collaboratorName: undefined, items: albumIds.slice(9).map(libraryItem) },
  ],
}

/**
 * The number of touchstones grows with the index: none for marrow, one for fenn, two for lowlands,
 * three for arabic. Voice asks for four and gets three, since slice stops at the end.
 */
const withTouchstones = ids.map((artistId, index) => ({
  artistId,
  biography: undefined,
  albumIds: undefined,
  trackIds: undefined,
  touchstones: ['The Reed Cutters', 'Moss & Fern', 'Ida of the Long Ice'].slice(0, index),
}))
/**
 * Without marrow, whose relationships these are. The types alternate: fenn and arabic are
 * followed, lowlands and voice are collaborators.
 */
const relationships = ids.slice(1).map((artistId, index) => ({
  artistId,
  type: ['Followed', 'CollaboratorWith'][index % 2]!,
}))
/**
 * Every artist has the same two roles; the remaining lists are empty but present.
 */
const credits = ids.map(artistId =>
  CreditSummary.parse({
    artistId,
    roles: ['Vocals', 'Hammond organ'],
    types: [],
    trackIds: [],
    productionRoles: [],
    performanceRoles: [],
    composerRoles: [],
  }),
)

/**
 * Stands around each page here, so that the views find the sample core and the tablet layouts in
 * scope.
 */
export const Sample = ({ children }: { children: ReactNode }) => (
  <TabletLayoutsScope>
    <SampleCoreScope core={core}>{children}</SampleCoreScope>
  </TabletLayoutsScope>
)

/**
 * The rows differ by id: arabic also shows its type, and fenn has a subtitle and another text
 * colour. Fenn is used again among the pictures because it has none of its own, which shows what
 * stands in their place, round and rectangular.
 */
const Rows = () => (
  <Sample>
    <Section title="Rows">
      {ids.map(id => (
        <CoreObjectWidget
          key={id}
          type="artist"
          objectId={id}
          builder={artist => (
            <ArtistRow
              artist={artist}
              showType={id === 'arabic'}
              subTitle={id === 'fenn' ? 'Hammond organ, Conductor' : undefined}
              textColorId={id === 'fenn' ? colorIds.caption : undefined}
            />
          )}
        />
      ))}
    </Section>
    <Section title="Pictures">
      <View style={wrapped}>
        {(['circular', 'interiorCrop', 'rectangular'] as const).map(shape => (
          <ArtistImage key={shape} artistId="marrow" shape={shape} size={100} />
        ))}
        <ArtistImage artistId="fenn" shape="circular" size={100} />
        <ArtistImage artistId="fenn" shape="rectangular" size={160} height={100} compactInitials />
      </View>
    </Section>
    <Section title="Names of an album's artists">
      <CoreObjectWidget
        type="album"
        objectId="album 0"
        builder={album => (
          <>
            <AlbumArtistNameLinks album={album} albumArtistWithLinks={undefined} />
            <AlbumArtistNameLinks
              album={album}
              albumArtistWithLinks="With [[marrow|Tilda Marrow]] at the organ"
            />
            <ArtistsCollaborationLinks album={album} />
          </>
        )}
      />
    </Section>
  </Sample>
)

/**
 * The same ids, each wrapped in an object, as the carousels take them.
 */
export const artistIds = ids.map(artistId => ({ artistId }))

/**
 * The recommended albums are split without overlap: 0 to 3 are for the listener, and 4 to 10 are
 * new releases.
 */
const Sections = () => (
  <Sample>
    <ArtistCarousel artists={artistIds} title="Artists" />
    <ArtistCarousel artists={artistIds} title="Artists" tileType="square" />
    <RecommendedArtists artists={withTouchstones} title="Recommended Artists" />
    <SimilarArtists artists={withTouchstones} />
    <ArtistRelationships artistId="marrow" data={{ relationships, artistName: undefined }} isTappable />
    <AlbumCreditedOn albumId="album 0" credits={{ creditedOn: credits }} />
    <AlbumRecommendedAlbums
      forYou={albumIds.slice(0, 4).map(albumId => ({ albumId }))}
      newReleases={albumIds.slice(4).map(albumId => ({ albumId }))}
    />
  </Sample>
)

/**
 * Three heads below each other: one with a rectangular picture, one with a round picture and a
 * title that may take two lines, and one that has no artist and is disabled.
 */
const Heads = () => (
  <Sample>
    <CoreObjectWidget
      type="artist"
      objectId="marrow"
      builder={artist => (
        <>
          <CollectionAttributionTile
            artist={artist}
            title="Tilda Marrow"
            subtitle="Since 1981"
            playLabel="Play now"
            showLibraryToggle
            startPadding={16}
            endPadding={16}
            image={<ArtistImage artist={artist} shape="rectangular" />}
          />
          <View style={{ height: 24 }} />
          <CollectionAttributionTile
            attributionStyle="circleCroppedImage"
            artist={artist}
            title="The Philharmonic Orchestra of the Northern Lowlands"
            titleMaxLines={2}
            wrapTitle
            playLabel="Play now"
            showLibraryToggle
            image={<ArtistImage artist={artist} shape="circular" size={150} />}
          />
          <View style={{ height: 24 }} />
          <CollectionAttributionTile playLabel="Play now" isEnabled={false} startPadding={16} />
        </>
      )}
    />
  </Sample>
)

/** Artists, and what they have made. */
export const artistPages: GalleryPage[] = [
  ...routedPages('artists', () => <Rows />),
  ...routedPages('sections with artists', () => <Sections />),
  ...routedPages('heads of artists', () => <Heads />),
  ...routedPages('discography', () => (
    <Sample>
      <AlbumsRecordingsBrowser state={albumsState} artistId="marrow" showGroupTitles />
    </Sample>
  )),
  ...routedPages('recordings', () => (
    <Sample>
      <AlbumsRecordingsBrowser state={recordingsState} compositionId="wall" showTitle />
    </Sample>
  )),
  ...routedPages('albums of an artist in the library', () => (
    <Sample>
      <AlbumsInMyLibrary data={libraryAlbums} isClassicalComposerOnly={false} />
    </Sample>
  )),
]
