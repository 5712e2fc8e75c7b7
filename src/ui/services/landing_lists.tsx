/*
 * Gives each kind of list its own way from an answer to the screen: `read` parses the JSON of a
 * section into entries, and `phone` and `wide` lay those entries out. `listSection` calls `read`
 * once when a part arrives, while `ListView` picks one of the two layouts by screen width at each
 * render. What the layouts share comes to them in a `ListFrame`. `inTiles` and `inCarousel` turn a
 * function for one tile into a layout for a whole list, so most kinds only say how a single entry
 * looks.
 */
import { Fragment, type ReactNode } from 'react'
import type { PlaylistData } from '#src/database/playlist_data.ts'
import type { S } from '#src/l10n/s.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { Mix } from '#src/records/mix_records.ts'
import type { AlbumId, ArtistId, TrackId } from '#src/records/object_id.ts'
import {
  AlbumsData,
  ArtistsData,
  MixesData,
  PlaylistsData,
  ShowsData,
  TracksData,
} from '#src/server_answers/sections/object_lists.ts'
import { type NugsArtist, NugsArtistsData } from '#src/server_answers/sections/show_sections.ts'
import { AlbumCarousel } from '#src/ui/objects/albums/album_carousels.tsx'
import { AlbumTile, type AlbumTileFormat } from '#src/ui/objects/albums/album_tile.tsx'
import { ArtistCarousel, ArtistTile } from '#src/ui/objects/artists/artist_tiles.tsx'
import { MixTile } from '#src/ui/objects/discoveries/mix_views.tsx'
import {
  PlaylistCarousel,
  PlaylistTile,
  type PlaylistTileStyle,
} from '#src/ui/objects/playlists/playlist_tile.tsx'
import { LiveShowCarousel, LiveShowTile } from '#src/ui/objects/shows/live_shows.tsx'
import { TrackRowResultsSection } from '#src/ui/objects/tracks/track_result_sections.tsx'
import { TabletTrackGridSection } from '#src/ui/objects/tracks/track_sections.tsx'
import { Carousel } from '#src/ui/scrolling/carousel.tsx'
import { Section } from '#src/ui/sections/section.tsx'
import { TabletTileRowSection } from '#src/ui/sections/tablet_sections.tsx'
import { LiveArtistTile } from './live_artist_tile.tsx'

// How the lists on a streaming service's page are read and shown: a section each, by what is in them.

/** What sections are lists of. */
export interface ListEntries {
  /**
   * Entries are objects that hold an id, not bare strings, which is why the tiles below take
   * `albumId` or `artistId` out of them.
   */
  albums: AlbumId
  artists: ArtistId
  liveArtists: NugsArtist
  mixes: Mix
  playlists: PlaylistData
  /**
   * Shows go by album ids too; `LiveShowTile` gets the `albumId` as its `showId`.
   */
  shows: AlbumId
  tracks: TrackId
}
/**
 * Taken from the keys above, so a kind added there doesn't compile until `listViews` can read and
 * show it.
 */
export type ListKind = keyof ListEntries

/** In what the services differ. */
export interface ListLook {
  readonly albumTileFormat: AlbumTileFormat
  /**
   * The service's usual style. `ListView` puts a section's own style over it before the look gets
   * here.
   */
  readonly playlistCaptionStyle: PlaylistTileStyle
  /** Whether artists whom the phone doesn't know are asked for, one by one. */
  readonly fetchesArtists?: boolean
  /** On wide screens tracks stand in two columns. */
  readonly hasTrackGrid?: boolean
}

/**
 * All that a layout needs besides its entries. Layouts are called as plain functions and not
 * mounted as components, so `ListView` gets `s` and `core` from its hooks and hands them on here.
 */
export interface ListFrame {
  readonly title: string
  readonly superTitle: string | undefined
  readonly moreButton: ReactNode
  readonly ids: { readonly row?: string; readonly section?: string }
  readonly look: ListLook
  readonly s: S
  readonly core: ObjectCore
}

/**
 * Ties the three functions to one entry type, so that what `read` returns is what both layouts
 * accept.
 */
interface ListViews<Entry> {
  readonly read: (json: unknown) => readonly Entry[]
  readonly phone: (entries: readonly Entry[], frame: ListFrame) => ReactNode
  readonly wide: (entries: readonly Entry[], frame: ListFrame) => ReactNode
}

/**
 * Renames the frame's fields to the props of phone sections. `sectionId` marks the whole section
 * and `automationId` the row inside it, so layouts that build their own `Section` take
 * `automationId` out and give it to the carousel.
 */
const onPhone = ({ title, superTitle, moreButton, ids }: ListFrame) => ({
  title,
  superTitle,
  headerItem: moreButton,
  sectionId: ids.section,
  automationId: ids.row,
})

/**
 * `size` is the width that the row has for a tile: 150 in carousels, and on wide screens whatever
 * `TabletTileRowSection` passes to its builder.
 */
type Tile<Entry> = (entry: Entry, size: number, frame: ListFrame) => ReactNode

/**
 * Makes a wide layout from a tile. Tiles are built by index when the row asks for them, and
 * `entries[index]!` relies on the row staying below `itemCount`.
 */
const inTiles =
  <Entry,>(tile: Tile<Entry>): ListViews<Entry>['wide'] =>
  (entries, frame) => (
    <TabletTileRowSection
      title={frame.title}
      moreButton={frame.moreButton}
      sectionKey={frame.ids.section}
      rowAutomationId={frame.ids.row}
      itemCount={entries.length}
      itemBuilder={(index, size) => tile(entries[index]!, size, frame)}
      narrowColumns={3}
      wideColumns={6}
    />
  )

/**
 * Makes a phone layout from a tile. `idOf` has to differ between the entries of a list, as it
 * becomes the React key. The tile's size and the carousel's `itemWidth` are both 150 and have to
 * change together, or tiles would no longer fit their places.
 */
const inCarousel =
  <Entry,>(height: number, idOf: (entry: Entry) => string, tile: Tile<Entry>): ListViews<Entry>['phone'] =>
  (entries, frame) => {
    const { automationId, ...section } = onPhone(frame)
    // Elements for all entries are made here at once, unlike in `inTiles`, so a caller with a long
    // list cuts it beforehand, as `liveArtists` does.
    const items = entries.map(entry => <Fragment key={idOf(entry)}>{tile(entry, 150, frame)}</Fragment>)
    return (
      <Section {...section}>
        <Carousel height={height} itemWidth={150} automationId={automationId} items={items} />
      </Section>
    )
  }

/**
 * With `maximum` set to the number of tracks, no row is held back. Wide screens without a track
 * grid use this layout too.
 */
const trackRows: ListViews<TrackId>['phone'] = (tracks, frame) => (
  <TrackRowResultsSection {...onPhone(frame)} tracks={tracks} maximum={tracks.length} />
)

/** Of sections that have all there is. */
const mostInCarousel = 15

const liveArtistTile: Tile<NugsArtist> = (artist, size) => <LiveArtistTile artist={artist} size={size} />
/**
 * Made once for the module, not at each render. Its caller passes at most 15 artists: of 40 the
 * first 15 are shown, of 9 all.
 */
const liveArtistCarousel = inCarousel(214, ({ artistId }) => artistId, liveArtistTile)
const mixTile: Tile<Mix> = (mix, size) => <MixTile mix={mix} size={size} tileStyle="tidal" />

/**
 * Both playlist layouts spread this, so captions are the same on phones and wide screens; the
 * section's title is also the header text of the captions.
 */
const captionsOf = ({ title, look, s }: ListFrame) => ({
  useCollage: false,
  captionStyle: look.playlistCaptionStyle,
  captionHeaderText: title,
  captionAttributionText: s.byKKBOX,
})

export const listViews: { readonly [Kind in ListKind]: ListViews<ListEntries[Kind]> } = {
  albums: {
    read: json => AlbumsData.parse(json).albums,
    phone: (albums, frame) => (
      <AlbumCarousel {...onPhone(frame)} albums={albums} tileFormat={frame.look.albumTileFormat} />
    ),
    wide: inTiles(({ albumId }, size, { look }) => (
      <AlbumTile albumId={albumId} size={size} tileFormat={look.albumTileFormat} />
    )),
  },
  artists: {
    read: json => ArtistsData.parse(json).artists,
    phone: (artists, frame) => (
      <ArtistCarousel {...onPhone(frame)} artists={artists} fetchOnDemand={frame.look.fetchesArtists} />
    ),
    wide: inTiles(({ artistId }, size, { look }) => (
      <ArtistTile artistId={artistId} size={size} fetchOnDemand={look.fetchesArtists} />
    )),
  },
  liveArtists: {
    read: json => NugsArtistsData.parse(json).artists,
    phone: (artists, frame) => liveArtistCarousel(artists.slice(0, mostInCarousel), frame),
    wide: inTiles(liveArtistTile),
  },
  mixes: {
    read: json => MixesData.parse(json).mixes,
    phone: inCarousel(208, ({ mixId }) => mixId, mixTile),
    wide: inTiles(mixTile),
  },
  playlists: {
    read: json => PlaylistsData.parse(json).playlists,
    // Entries are plain data until they are shown; the playlist manager turns each into the
    // playlist object that the views take.
    phone: (playlists, frame) => (
      <PlaylistCarousel
        {...onPhone(frame)}
        {...captionsOf(frame)}
        playlists={playlists.map(data => frame.core.playlistManager.getOrCreatePlaylist(data))}
      />
    ),
    wide: inTiles((data, size, frame) => (
      <PlaylistTile
        {...captionsOf(frame)}
        playlist={frame.core.playlistManager.getOrCreatePlaylist(data)}
        size={size}
      />
    )),
  },
  shows: {
    read: json => ShowsData.parse(json).shows,
    // Like `inCarousel`, but `LiveShowCarousel` makes its own tiles. At most 15 shows go into it,
    // and it carries the row's id while the section keeps its own.
    phone: (shows, frame) => {
      const { automationId, ...section } = onPhone(frame)
      return (
        <Section {...section}>
          <LiveShowCarousel shows={shows.slice(0, mostInCarousel)} automationId={automationId} />
        </Section>
      )
    },
    wide: inTiles(({ albumId }, size) => (
      <LiveShowTile showId={albumId} size={size} fetchOnDemand automationId="live_show_tile" />
    )),
  },
  tracks: {
    read: json => TracksData.parse(json).tracks,
    phone: trackRows,
    // The grid takes bare track ids, so they are taken out of the entries. Where `hasTrackGrid` is
    // unset, wide screens get the same rows as phones.
    wide: (tracks, frame) =>
      frame.look.hasTrackGrid ? (
        <TabletTrackGridSection
          title={frame.title}
          moreButton={frame.moreButton}
          sectionKey={frame.ids.section}
          automationId={frame.ids.row}
          trackIds={tracks.map(({ trackId }) => trackId)}
        />
      ) : (
        trackRows(tracks, frame)
      ),
  },
}
