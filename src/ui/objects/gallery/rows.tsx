/*
 * Builds gallery pages that show track rows, album rows, tiles, live shows and badges with made-up
 * records. A single sample core, created when the module loads, is filled from two tables and
 * shared by the pages through `Sample`, so a change made on one page is made in the core that the
 * others read. The tables' keys serve as object ids, and the widgets are mostly given just an id
 * to look up. The long list works differently: it writes a track's record at the moment its row is
 * rendered.
 */
import { type ReactNode, useState } from 'react'
import { PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { HighlightedSubstringRefStringContainer } from '#src/design_system/controls/texts/highlighted_substring_text.tsx'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { Section, wrapped } from '#src/design_system/gallery/section.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { albumBadgeTypes } from '#src/library/display/album_badges.ts'
import { albumMetadata, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import type { Track } from '#src/library/objects/track.ts'
import { compactTileCaptionsKey } from '#src/ui/sections/compact_tile_captions.ts'
import type { GalleryPage } from '#toolkit/gallery/gallery.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { LazyList } from '#toolkit/views/lazy_list.tsx'
import { AlbumBadgeWrap } from '../album_badge_wrap.tsx'
import { AlbumRow } from '../albums/album_row.tsx'
import { AlbumTile, type AlbumTileFormat } from '../albums/album_tile.tsx'
import { CoreObjectWidget } from '../core_object_widget.tsx'
import { LiveShowCarousel, LiveShowRow, LiveShowTrackTile } from '../shows/live_shows.tsx'
import { SampleCore, SampleCoreScope } from '../testing/sample_core.tsx'
import { TrackRow } from '../tracks/track_row.tsx'
import { TrackTile } from '../tracks/track_tile.tsx'

const core = new SampleCore()
// The id has to equal the `playing` key of `tracks`, or no row below would be the track that was
// put on. The cast is needed because the id is the only field given; title and album come from the
// record stored further down under the same id.
core.transport.playTracks('', 'playNow', 'track', [{ track: { id: 'playing' } as Track }])
const show = {
  performanceDate: '1999-07-04',
  venue: { name: 'The Old Granary', city: 'Boulder', state: 'Colorado', country: 'USA' },
  notes: [],
}
const longTitle =
  'Letters to the Lighthouse, and Other Songs That Were Written in One Winter in a Mill Without Heating'

/**
 * The keys become album ids, and each entry holds only the fields that matter to its case: a date
 * for `plain`, overlong texts and explicit content for `long`, right-to-left script for `arabic`,
 * a performance for `show`. Renaming a key means changing the ids written out as strings in the
 * sections below.
 */
const albums = {
  plain: { title: 'Tidewater', albumArtist: 'Tilda Marrow', releaseDate: '20190704' },
  long: {
    title: longTitle,
    albumArtist: 'Tilda Marrow, Oskar Fenn and the Orchestra of the Northern Lowlands',
    containsExplicitContent: true,
    contentSource: 'Qobuz',
  },
  arabic: { title: 'رسائل إلى المنارة', albumArtist: 'تيلدا مارو', contentSource: 'TIDAL' },
  show: { title: 'Live at the Old Granary', albumArtist: 'The Reed Cutters', showData: show },
}

/**
 * The album as it is embedded in a track: the same fields as the album's own record, plus its id
 * and picture. For `plain` that gives albumId `plain`, title `Tidewater` and imageUri `api:plain`.
 * Since the parameter is a key of `albums`, a misspelt id fails to compile.
 */
const lite = (albumId: keyof typeof albums) => ({ albumId, ...albums[albumId], imageUri: `api:${albumId}` })
/**
 * Some keys, such as `long` and `show`, also occur in `albums`. The records don't clash because
 * they are stored under different types, so whoever reads one has to name the type as well.
 */
const tracks = {
  playing: { title: 'River', album: lite('plain') },
  long: { title: longTitle, album: lite('long'), hasLyrics: true, contentSource: 'Qobuz' },
  unavailable: { title: 'Gone', album: lite('plain'), isAvailableForPlayback: false },
  arabic: { title: 'النهر', album: lite('arabic') },
  show: { title: 'Reed Song', album: lite('show') },
}

// `fields` is spread last, so an entry of the table wins over the picture and import date given
// here. The promise is dropped with `void`: module loading goes on without waiting for the store.
for (const [albumId, fields] of Object.entries(albums))
  void core.objects.storeObject(
    'album',
    albumMetadata(albumId, { imageUri: `api:${albumId}`, importDate: '2026-01-01', ...fields }),
  )
for (const [trackId, fields] of Object.entries(tracks))
  void core.objects.storeObject('track', trackMetadata(trackId, fields))
// These marks are set by id alone, with no object type. `long` and `arabic` are keys of both
// tables, while `playing` is only a track.
core.favoriteManager.pendingAddFavorite('me', 'long')
core.libraryManager.pendingAddToLibrary('me', 'long')
core.libraryManager.pendingAddToLibrary('me', 'playing')
core.banManager.pendingBanItem('me', 'arabic')

const colors = { textStandardColorId: colorIds.caption, textHighlightColorId: colorIds.alert }

const Sample = ({ children }: { children: ReactNode }) => (
  <SampleCoreScope core={core}>{children}</SampleCoreScope>
)

function Rows() {
  const [isFavorite, setFavorite] = useState(false)
  // Reads the album anew at each tap and calls the method opposite to the flag. The first tap
  // finds `isFavorite` false and marks `plain`; the second finds it true and takes the mark away.
  const toggle = async () => {
    const album = await core.objects.readObject('album', 'plain')
    if (isFavorite) album?.unMarkAsFavorite()
    else album?.markAsFavorite()
    // The flag is local to this component and decides only what the next tap does. The rows aren't
    // given it; they get their album from the core.
    setFavorite(!isFavorite)
  }
  // The id `unread` is in neither table, so its row shows how a track without a stored record
  // looks. `playing` comes up several times on purpose: plain, with the details of its file, and
  // beside a 96-wide picture in three alignments.
  return (
    <Sample>
      <Section title="Tracks">
        {Object.keys(tracks).map(id => (
          <TrackRow key={id} trackId={id} showType={id === 'arabic'} />
        ))}
        <TrackRow
          trackId="playing"
          extraInfo={{
            fileName: '01 River.flac',
            fileSize: 31_000_000,
            format: 'flac',
            sampleRate: 96_000,
            bitDepth: 24,
            channels: 2,
            loudnessRange: 7.6,
          }}
        />
        <TrackRow trackId="unread" />
      </Section>
      <Section title="Albums">
        {Object.keys(albums).map(id => (
          <CoreObjectWidget
            key={id}
            type="album"
            objectId={id}
            builder={album => <AlbumRow album={album} showDate={id === 'plain'} showType={id === 'arabic'} />}
          />
        ))}
        <PrimaryButton automationId="favorite" onTap={() => void toggle()}>
          Mark the first as a favourite
        </PrimaryButton>
      </Section>
      <Section title="Live shows">
        <CoreObjectWidget
          type="album"
          objectId="show"
          builder={album => (
            <>
              <LiveShowRow show={album} />
              <LiveShowRow show={album} mode="listenLater" />
            </>
          )}
        />
      </Section>
      <Section title="In other colours, while somebody searches">
        <HighlightedSubstringRefStringContainer searchText="li" searchRegExp={/li/}>
          <CoreObjectWidget
            type="album"
            objectId="show"
            builder={album => (
              <>
                <AlbumRow album={album} {...colors} />
                <LiveShowRow show={album} {...colors} />
              </>
            )}
          />
        </HighlightedSubstringRefStringContainer>
      </Section>
      <Section title="Beside a large picture">
        {(['flex-start', 'center', 'flex-end'] as const).map(alignment => (
          <TrackRow
            key={alignment}
            trackId="playing"
            imageAreaSize={96}
            overrideDetailsColumnAlignment={alignment}
          />
        ))}
      </Section>
    </Sample>
  )
}

/**
 * The type checks that each entry is a valid format, not that the list is complete: a format added
 * to `AlbumTileFormat` gets no tile until it is added here too.
 */
const formats: AlbumTileFormat[] = [
  'albumNameAndAttribution',
  'albumDateNameAndAttribution',
  'albumNameAndAttributionAndDateAdded',
  'albumTypeAndNameAndDate',
  'detail',
]

/**
 * The track `long` stands here twice with the same size, so that the second, under an inherited
 * caption value of 2, can be compared with the first. `LiveShowTrackTile` takes a track and not an
 * id, hence the widget around it that reads `show` first.
 */
const Tiles = () => (
  <Sample>
    <Section title="Albums">
      <View style={[wrapped, { alignItems: 'flex-start' }]}>
        {formats.map(format => (
          <AlbumTile key={format} albumId="plain" size={150} tileFormat={format} />
        ))}
        <AlbumTile albumId="long" size={150} tileFormat="albumNameAndAttribution" displayObjectTypeCaption />
        <AlbumTile albumId="arabic" size={150} tileFormat="albumNameAndAttribution" />
      </View>
    </Section>
    <Section title="Tracks">
      <View style={[wrapped, { alignItems: 'flex-start' }]}>
        <TrackTile trackId="playing" size={150} />
        <TrackTile trackId="long" size={150} />
        <Inherited of={compactTileCaptionsKey} value={2}>
          <TrackTile trackId="long" size={150} automationId="compact_tile" />
        </Inherited>
        <CoreObjectWidget
          type="track"
          objectId="show"
          builder={track => <LiveShowTrackTile track={track} size={150} />}
        />
      </View>
    </Section>
    <Section title="Live shows">
      <LiveShowCarousel shows={[{ albumId: 'show' }]} />
    </Section>
    <Section title="Badges">
      {(['row', 'badgeSmall', 'albumNewRelease', 'badgeMedium'] as const).map(size => (
        <AlbumBadgeWrap key={size} types={albumBadgeTypes} iconSize={size} />
      ))}
      <AlbumBadgeWrap types={albumBadgeTypes} iconSize="badgeSmall" showBadgeBackground />
    </Section>
  </Sample>
)

/** As the store of a phone has them: each is read when it is to be seen. */
function readTrackOfLongList(index: number): string {
  const id = `track ${index}`
  // Written straight into the records and not through `storeObject`, whose promise a render can't
  // wait for. Titles and albums vary by remainder: 0 gets the long title and the show, 7 the long
  // title on `plain`, 11 `River` on the show, and the two meet again at 77. The picture's address
  // follows the spread, so that it replaces the album's shared one and differs from row to row.
  core.repo.records.set(
    id,
    trackMetadata(id, {
      title: `${index}. ${index % 7 === 0 ? longTitle : 'River'}`,
      album: { ...lite(index % 11 === 0 ? 'show' : 'plain'), imageUri: `api:${index}` },
    }),
  )
  // The id is handed out only after its record is in place, since `TrackRow` looks the track up by
  // it. Rendering an index again writes under the same id and adds no second record.
  return id
}

const LongList = () => (
  <Sample>
    <LazyList
      count={25_000}
      rowExtent={87}
      render={index => <TrackRow key={index} trackId={readTrackOfLongList(index)} />}
    />
  </Sample>
)

/**
 * `routedPages` gives several pages for a name, hence the spreads. `Rows` is wrapped in an element
 * so that its state belongs to a component of its own.
 */
export const rowPages: GalleryPage[] = [
  ...routedPages('rows of the library', () => <Rows />),
  ...routedPages('tiles of the library', () => <Tiles />),
  ...routedPages('25,000 tracks', () => <LongList />),
]
