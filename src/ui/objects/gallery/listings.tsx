/*
 * Shows what albums, playlists, artist heads and the listen-later list look like with longer
 * contents. One core serves all pages; as the module loads, albums and tracks are stored in it
 * first, and the playlist, the listen-later entries and the playing symphony then refer to them by
 * ids such as 'classical 2'. The order of the top-level statements therefore matters. Listed puts
 * that core and a layout configuration for the window's size around each page, and since the core
 * is never replaced, edits carry over from one page to the next.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { ValueNotifier } from '#common/change_notifier.ts'
import { di } from '#common/service_locator.ts'
import type { Store } from '#platform/object_store/store.ts'
import type { PendingMutation } from '#src/database/pending_mutation.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { ListenLaterCubit } from '#src/library/listen_later/listen_later_cubit.ts'
import { albumMetadata, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import type { Track } from '#src/library/objects/track.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { AlbumDiscs } from '#src/records/album_discs.ts'
import { ArtistMetadata, CompositionMetadata } from '#src/records/metadata.ts'
import { TrackListingRow } from '#src/records/track_records.ts'
import { AlbumInfoData, type AlbumVersions } from '#src/server_answers/sections/album_sections.ts'
import { ArtistInfoData } from '#src/server_answers/sections/artist_sections.ts'
import { TransportItem } from '#src/transport/tracks/transport_item.ts'
import { TransportTrack } from '#src/transport/tracks/transport_track.ts'
import {
  InheritedSignaledSwitcherContainer,
  SignalActiveContentSwitchNotification,
} from '#src/ui/controls/signaled_switcher.tsx'
import {
  appUiConfigurationKey,
  uiConfigurationFor,
  useAppUiConfiguration,
} from '#src/ui/layout/app_ui_configuration.ts'
import { TrackDetailsDynamicLayoutCard } from '#src/ui/now_playing/track_details_dynamic_layout_card.tsx'
import { AlbumTracks } from '#src/ui/object_pages/albums/album_tracks.tsx'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { AlbumVersionsSection } from '../albums/album_versions.tsx'
import { ArtistHeader } from '../artists/artist_header.tsx'
import { ListenLaterCollage, ListenLaterRow } from '../listen_later/listen_later_row.tsx'
import { ListenLaterHintTextBlock, ListenLaterSection } from '../listen_later/listen_later_section.tsx'
import {
  QobuzPlaylistsSection,
  TarnEditorialPlaylistRow,
  TarnEditorialPlaylists,
  TidalPlaylistsSection,
} from '../playlists/editorial_playlists.tsx'
import { PlaylistItems } from '../playlists/playlist_items.tsx'
import { SampleCore, SampleCoreScope } from '../testing/sample_core.tsx'
import { TrackTileImage } from '../tracks/track_image.tsx'
import { TrackSearchResults, TracksRow, TrackViewAllMenuHeaderRow } from '../tracks/track_result_sections.tsx'

/** Keeps edits, for as long as the gallery runs. */
class ListingCore extends SampleCore {
  /**
   * push returns the new length, so the first edit gets id 1, the second 2, and 0 is not used. The
   * ids are thus positions plus one, which the store below relies on.
   */
  override readonly mutationsManager = {
    handleMutation: async (mutation: PendingMutation) => {
      mutation.id = this.mutations.push(mutation)
    },
  }
  /**
   * Makes a new object on each read, but always over the same array of edits, so nothing is lost
   * between reads. box ignores which type it is asked for: whatever the box, the pending edits are
   * what it holds.
   */
  override get store() {
    const query = ({ objectId }: { objectId: string }) => ({
      findFirst: () => undefined,
      // Filters when called, not when the query is made, so a query that is kept also finds edits
      // added later.
      findIds: () => this.mutations.filter(edit => edit.objectId === objectId).map(({ id }) => id),
    })
    // Undoes the numbering of handleMutation: id 1 reads index 0, and an id not given out yields
    // undefined. This holds as long as no edit is taken out of the array.
    return { box: () => ({ query, get: (id: number) => this.mutations[id - 1] }) } as unknown as Store
  }
}
const core = new ListingCore()

/**
 * The name is the id as well, so changing a name changes what refers to the artist.
 */
const artist = (name: string) => ({ artistId: name, name })
const [marrow, fenn, lowlands] = ['Tilda Marrow', 'Oskar Fenn', 'Orchestra of the Northern Lowlands'].map(
  artist,
)

const albumOf = (albumId: string, title: string) => ({
  albumId,
  title,
  albumArtist: marrow!.name,
  mainArtists: [marrow],
  imageUri: `api:${albumId}`,
})
const classical = albumOf('classical', 'The Sea Wall')
const box = albumOf('box', 'All the Winters')

/**
 * What goes into the stored metadata of a track, and what goes into its row in the album's
 * listing. Without a row, the track is listed with no credits.
 */
interface SampleTrack {
  fields: object
  row?: object
}

/**
 * Stores an album with its tracks in the core and returns the props that AlbumTracks takes. Track
 * ids are the album id and an index from zero: 'classical 0' is the overture and 'box 59' the last
 * winter song. Other constants use these ids, so inserting a track shifts what they point to.
 */
function storeAlbum(album: ReturnType<typeof albumOf>, genre: string, tracks: readonly SampleTrack[]) {
  void core.objects.storeObject('album', albumMetadata(album.albumId, album))
  const rows = tracks.map(({ fields, row }, index) => {
    const trackId = `${album.albumId} ${index}`
    // Lengths grow by seven seconds, so that they differ: the third track has 180 + 7 * 2 = 194.
    // The track's own fields come last and may override both length and album.
    const track = { lengthSeconds: 180 + 7 * index, album, ...fields }
    void core.objects.storeObject('track', trackMetadata(trackId, track))
    return TrackListingRow.parse({ trackId, credits: [], isCompositionInteresting: true, ...row })
  })
  const { albumId } = album
  const info = AlbumInfoData.parse({ albumId, mainArtistsIds: [marrow!.artistId], genres: [genre] })
  return { albumId, page: { info, tracks: rows } }
}

/**
 * The order counts: the encore takes the first entry alone, the conductor.
 */
const credits = [
  { type: 'Conductor', role: 'Conductor', artist: fenn },
  { type: 'Ensemble', role: 'Orchestra', artist: lowlands },
  { type: 'Composer', role: 'Composer', artist: marrow },
]
/**
 * Spread into the fields of all three movements, so they share one performance and one composition
 * while each has its own title.
 */
const symphony = {
  performanceId: 'symphony',
  composition: { compositionId: 'symphony', title: 'Symphony of the Sea Wall', composers: [marrow] },
  compositionStartDate: '18040000',
  compositionEndDate: '18080000',
}
/**
 * The ids run from 'classical 0' to 'classical 4': the overture, two movements of the first night,
 * Presto of the second night, and an encore that cannot be played. The first and the last belong
 * to no composition.
 */
const listings = [
  storeAlbum(classical, 'Classical', [
    { fields: { title: 'Overture', performanceStartDate: '19590300' } },
    ...['Allegro con brio', 'Andante, so quiet that somebody in the last row asks whether it has ended'].map(
      partName => ({
        fields: { ...symphony, title: partName },
        row: { credits, partName, sectionName: 'First night' },
      }),
    ),
    {
      fields: { ...symphony, title: 'Presto' },
      row: { credits, partName: 'Presto', sectionName: 'Second night' },
    },
    { fields: { title: 'Encore', isAvailableForPlayback: false }, row: { credits: credits.slice(0, 1) } },
  ]),
]

/**
 * Sixty songs on five discs of twelve. Index 12 gives disc 2, track 1, and index 59 gives disc 5,
 * track 12.
 */
const boxSet = storeAlbum(
  box,
  'Folk',
  Array.from({ length: 60 }, (_, index) => ({
    fields: {
      title: `Winter song ${index + 1}`,
      mediaNumber: Math.floor(index / 12) + 1,
      trackNumber: (index % 12) + 1,
    },
  })),
)
/**
 * One entry for each of the five discs of the box. They differ in which fields they carry, such as
 * a title, a year, an image or an openAlbumId, so the headings are seen with and without each.
 */
const discs = new ValueNotifier<AlbumDiscs | undefined>(
  AlbumDiscs.parse({
    discs: [
      { mediaNumber: 1, title: 'CD 1', trackCount: 12, lengthSeconds: 2500 },
      {
        mediaNumber: 2,
        title: 'The Winter of the Long Ice',
        year: 1991,
        imageUri: 'api:2',
        openAlbumId: 'plain',
      },
      { mediaNumber: 3, releaseDate: '19920704', year: 1992, imageUri: 'api:3' },
      { mediaNumber: 4, title: 'Rehearsals', year: 1993 },
      { mediaNumber: 5, title: 'Lost Tapes', year: 1994, openAlbumId: 'long' },
    ],
  }),
)

const playlist = core.playlistManager.getOrCreatePlaylist(
  new PlaylistData({
    playlistId: 'evenings',
    name: 'Evenings',
    canEdit: true,
    items: [
      'classical 0',
      'classical 2',
      'classical 0',
      'classical 4',
      ...boxSet.page.tracks.map(row => row.trackId),
    ].map((trackId, index) => ({ trackId, playlistItemId: `line ${index}` })),
  }),
)

/**
 * Has to be rendered inside Listed, as the hook reads the configuration provided there.
 */
const Album = ({ listing, ...props }: { listing: typeof boxSet; discs?: typeof discs }) => (
  <AlbumTracks {...listing} {...props} tabletRows={useAppUiConfiguration().isWideScreen} />
)

function Listed({ children }: { children: ReactNode }) {
  // Without a window, or with a size left out, the layout falls back to 390 by 844.
  const { width = 390, height = 844 } = useWindow() ?? {}
  return (
    <Inherited of={appUiConfigurationKey} value={uiConfigurationFor({ width, height })}>
      <SampleCoreScope core={core}>{children}</SampleCoreScope>
    </Inherited>
  )
}

/**
 * The given fields win, so passing version as undefined removes the long text instead of keeping
 * the default.
 */
const versionOf = (albumId: string, fields: object) => ({
  albumId,
  version: 'Remastered, with two songs that were found behind a wall of the studio',
  trackCount: 12,
  formats: ['FLAC 96 kHz 24bit', 'MP3 320 kbps'],
  contentSources: [],
  isPrimary: false,
  contentLocations: [],
  ...fields,
})
/**
 * The same two albums appear in several groups, so an album id alone does not identify a version
 * here. The last one has a single track, for the wording of one.
 */
const versions: AlbumVersions = {
  libraryGroupVersions: [
    versionOf('box', { contentLocations: [{ location: 'NAS', path: ['Music', 'Folk', 'All the Winters'] }] }),
    versionOf('classical', { version: undefined }),
  ],
  libraryOtherVersions: [versionOf('box', { formats: ['AAC'] })],
  streamingVersions: [
    versionOf('box', { contentSources: ['TIDAL'], formats: ['FLAC 44.1 kHz 16bit'] }),
    versionOf('classical', { contentSources: ['Qobuz'], trackCount: 1 }),
  ],
}

/**
 * Passed to the sections directly and not stored in the core. The second one alone names a
 * curator.
 */
const editorial = ['Rain on Tin Roofs', 'Songs for the Last Ferry Home, and for the First One Out'].map(
  (name, index) =>
    new PlaylistData({
      playlistId: name,
      name,
      curatedBy: index > 0 ? 'Tilda Marrow' : undefined,
      imageUris: [`api:${index}`],
      itemCount: 20,
      lengthSeconds: 4000,
    }),
)

const Versions = () => (
  <AlbumVersionsSection
    versions={versions}
    currentAlbumId="classical"
    isTabletLayout={useAppUiConfiguration().isWideScreen}
  />
)

const SomeTracks = () => {
  const tracks = boxSet.page.tracks.slice(0, 5)
  // A track that is not cached becomes an empty list, which flatMap drops, so the row gets no
  // undefined entries.
  const objects = tracks.flatMap(({ trackId }) => core.objects.cached('track', trackId) ?? [])
  return (
    <>
      <TrackSearchResults results={{ tracks, libraryTracks: [] }} libraryOnly={false} />
      <TracksRow tracks={objects} isInteractive={false} useContextMenu={false} />
      <TrackViewAllMenuHeaderRow superTitle="Tilda Marrow" title="All tracks" />
    </>
  )
}

/**
 * The pairs put the type first, while pendingAddToListenLater takes the id first; the loop below
 * swaps them.
 */
const toHear: [type: 'album' | 'artist' | 'track', id: string][] = [
  ['album', 'classical'],
  ['album', 'box'],
  ['track', 'box 1'],
  ['artist', marrow!.artistId],
  ['track', 'classical 2'],
]
/**
 * The same artist id with a native name and pictures added. It is a copy: the albums and credits
 * above keep the plain marrow.
 */
const pictured = { ...marrow, nativeName: 'تيلدا مارو', avatarUri: 'api:avatar', photoUri: 'api:photo' }
void core.objects.storeObject('artist', ArtistMetadata.parse(pictured))
void core.objects.storeObject('artist', ArtistMetadata.parse({ ...lowlands, avatarUri: 'api:avatar 2' }))
// Has to come before listenLater is made, because listOf starts loading at once and should find
// these entries.
for (const [type, id] of toHear) core.listenLaterManager.pendingAddToListenLater(id, type, 'me')
const profile = { profileId: 'me' }
/**
 * Asks for no more of the manager than listenLaterObjects, so the empty list below can be given as
 * a one-method object. The cubit is returned while its first load is still under way, so views
 * must cope with a state that is not yet a list.
 */
const listOf = (listenLaterManager: Pick<typeof core.listenLaterManager, 'listenLaterObjects'>) => {
  const cubit = new ListenLaterCubit({ profile, listenLaterManager })
  void cubit.reload()
  return cubit
}
const listenLater = listOf(core.listenLaterManager)
const nothingToHear = listOf({ listenLaterObjects: async () => [] })

void core.objects.storeObject('composition', CompositionMetadata.parse(symphony.composition))

/** The movements of the symphony, of which the second one plays. */
function playSymphony(): Track {
  // So that there are both layouts.
  di.get(PreferencesManager).nowPlayingPanePreferences.lyricsDisplayEnabled = true
  // The movements are at indexes 1 to 3; 0 is the overture and 4 the encore.
  const movements = [1, 2, 3].map(index => core.objects.cached('track', `classical ${index}`)!)
  const parts = movements.map(
    track => new TransportTrack({ track, profileId: 'me', sourceObjectType: 'album', agent: 'user' }),
  )
  // The same index has to appear three times: here, in the currently playing part, and in the
  // track that is returned. Otherwise the card would show another movement than the one that
  // plays.
  TransportItem.of(parts).currentTrackIndex = 1
  // Written into the player of the shared core, so the symphony is still playing there after the
  // page is left.
  Object.assign(core.player.playQueue, { state: 'playing', currentlyPlaying: parts[1], queue: [] })
  return movements[1]!
}

function WhatPlays() {
  // As an initializer, playSymphony runs on the first render and not on later ones. It changes
  // preferences and the play queue, which should not happen again with each render, and it has
  // done so before the cards below are rendered.
  const [track] = useState(playSymphony)
  // Large when the layout is vertical, small beside the text when it is horizontal.
  const artwork = (isVertical: boolean) => <TrackTileImage track={track} size={isVertical ? 300 : 56} />
  return (['vertical', 'horizontal'] as const).map(preferredAxis => (
    <TrackDetailsDynamicLayoutCard
      key={preferredAxis}
      track={track}
      preferredAxis={preferredAxis}
      artwork={artwork}
      artworkBottomSpace={isVertical => (isVertical ? 24 : 0)}
    />
  ))
}

/** As soon as a page has come. */
function Signal() {
  const context = useViewContext()
  // React runs the effects of earlier siblings first, so as the last child Signal notifies after
  // the effects of the artist headers. void keeps the result of notify from being taken for a
  // cleanup.
  useEffect(() => void context.notify(new SignalActiveContentSwitchNotification()), [context])
  return null
}

const artistInfo = ArtistInfoData.parse({ artistId: '', tarnArtistId: 'sample', genres: [] })

function ToHear() {
  // The state is a string as long as there is no list to show, so the rows below wait until it is
  // something else. The second section always gets an empty list, to show what it looks like with
  // nothing saved.
  const state = useStateOf(listenLater)
  return (
    <>
      <ListenLaterSection cubit={listenLater} />
      <ListenLaterSection cubit={nothingToHear} />
      <ListenLaterHintTextBlock blockType="introduction" />
      <ListenLaterCollage />
      {typeof state !== 'string' &&
        state.map(item => <ListenLaterRow key={item.objectId} item={item} useContextMenu isManaged />)}
    </>
  )
}

/** What albums and playlists list. */
export const listingPages: GalleryPage[] = [
  ...routedPages('tracks of an album', () => (
    <Listed>
      {listings.map(listing => (
        <Album key={listing.albumId} listing={listing} />
      ))}
    </Listed>
  )),
  ...routedPages('discs of an album', () => (
    <Listed>
      <Album listing={boxSet} discs={discs} />
    </Listed>
  )),
  ...routedPages('versions of an album', () => (
    <Listed>
      <Versions />
    </Listed>
  )),
  ...routedPages('playlists by editors, and tracks that were found', () => (
    <Listed>
      <TarnEditorialPlaylists playlists={editorial} />
      {editorial.map(data => (
        <TarnEditorialPlaylistRow key={data.playlistId} playlist={data} />
      ))}
      <TidalPlaylistsSection playlists={editorial} />
      <QobuzPlaylistsSection playlists={editorial} />
      <SomeTracks />
    </Listed>
  )),
  ...routedPages('the head of an artist', () => (
    <Listed>
      <InheritedSignaledSwitcherContainer>
        {[marrow, lowlands].map(artist => (
          <ArtistHeader key={artist!.artistId} artistId={artist!.artistId} info={artistInfo} isEnabled />
        ))}
        <Signal />
      </InheritedSignaledSwitcherContainer>
    </Listed>
  )),
  ...routedPages('what plays', () => (
    <Listed>
      <WhatPlays />
    </Listed>
  )),
  ...routedPages('what to listen to later', () => (
    <Listed>
      <ToHear />
    </Listed>
  )),
  ...routedPages('tracks of a playlist', () => (
    <Listed>
      <PlaylistItems playlist={playlist} />
    </Listed>
  )),
]
