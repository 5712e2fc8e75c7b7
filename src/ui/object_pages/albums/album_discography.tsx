/*
 * Shows two ways from an album to others: a tabbed section of its artist's albums, and panels that
 * invite to a genre and period. The tabs first look up the albums by id and then show those that
 * were found, in the order of the data. Each panel opens a list of its own albums on a tap, while
 * its play button goes through the albums of all the sections that were passed in.
 */
import { unawaited } from '#common/failures.ts'
import { ExploreGenreOneBoxStructure } from '#src/design_system/controls/tiles/one_boxes.tsx'
import { reportInput, UiLogPointBuilder } from '#src/design_system/log_points/ui_log_point.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { Album } from '#src/library/objects/album.ts'
import type { ExploreAlbumsData, ExploreAlbumsSection } from '#src/server_answers/sections/album_sections.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { SectionObjects } from '#src/ui/object_pages/object_page.tsx'
import { BadgeScope } from '#src/ui/objects/album_badge_set.tsx'
import { AlbumTileRow } from '#src/ui/objects/albums/album_carousels.tsx'
import { AsyncRequestUtility } from '#src/ui/objects/albums/async_request_utility.ts'
import { OneBoxAlbumImage } from '#src/ui/objects/artists/one_box_pictures.tsx'
import { CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import { Section, type SectionTab } from '#src/ui/sections/section.tsx'
import { View } from '#toolkit/views/basic.ts'
import type { SelectedDiscographyOneboxData } from './album_page_sections.tsx'

export interface AlbumSelectedDiscographyProps {
  albumId: string
  data: SelectedDiscographyOneboxData
}

/** More albums of an album's artist. */
export function AlbumSelectedDiscography({ albumId, data }: AlbumSelectedDiscographyProps) {
  // An album can be in both lists, and the Set keeps its first place only. A selection of a and b
  // with a library of b and c asks for a, b and c.
  const albumIds = [...new Set([...data.selection, ...data.library].map(album => album.albumId))]
  if (albumIds.length === 0) return null
  return (
    <CoreObjectWidget
      type="album"
      objectId={albumId}
      builder={album => (
        <SectionObjects
          type="album"
          objectIds={albumIds}
          builder={found => <Discography album={album} data={data} found={found} />}
        />
      )}
    />
  )
}

interface DiscographyProps {
  album: Album
  data: SelectedDiscographyOneboxData
  found: readonly Album[]
}

function Discography({ album, data, found }: DiscographyProps) {
  const s = useS()
  // Used only to test for presence. The rows are still filled from data, so an album that wasn't
  // found drops out without disturbing the order of the rest.
  const foundIds = new Set(found.map(({ id }) => id))
  // Gives an array of one tab or none, so that spreading the results below leaves out an empty
  // list without a further check.
  const tabOf = (list: 'selection' | 'library', label: string, storageId: string): SectionTab[] => {
    const albums = data[list].filter(({ albumId }) => foundIds.has(albumId))
    if (albums.length === 0) return []
    const row = (
      <BadgeScope key={list} of={list === 'library' ? 'library' : 'anything'}>
        <AlbumTileRow
          albums={albums}
          tileFormat="albumNameAndDate"
          storageId={storageId}
          automationId={`album_discography_row_${list === 'library' ? 'library' : 'selected'}`}
        />
      </BadgeScope>
    )
    return [{ label, child: row }]
  }
  const tabs = [
    ...tabOf('selection', s.selectedDiscography, 'AlbumSelectedDiscographyAlbums'),
    ...tabOf('library', s.myLibrary, 'AlbumSelectedDiscographyLibraryAlbums'),
  ]
  // The ids weren't empty, but it may be that none of the albums was found, so emptiness is
  // checked again here.
  if (tabs.length === 0) return null
  return (
    <Section
      diagnosticName="Selected Discography"
      sectionId="AlbumSelectedDiscography"
      superTitle={album.albumArtist}
      tabs={tabs}
    />
  )
}

/** Invitations to albums of a genre from some years. */
export const AlbumExploreAlbums = ({ sections }: ExploreAlbumsData) =>
  sections
    .filter(({ type }) => type === 'explore_genre_by_period')
    // biome-ignore lint/suspicious/noArrayIndexKey: the server may send the same one twice
    .map((section, index) => <ExplorePanel key={index} {...section} sections={sections} />)

/**
 * Receives the fields of its own section spread out, and the whole list beside them. The picture,
 * the texts and the tap use the former; the play button uses the latter.
 */
function ExplorePanel({
  albums,
  genre = '',
  startYear,
  endYear,
  sections,
}: ExploreAlbumsSection & ExploreAlbumsData) {
  const s = useS()
  const core = useCore()
  // Half a period isn't shown: both years are needed for "1950-1959", otherwise the text is empty.
  const period = startYear === undefined || endYear === undefined ? '' : `${startYear}-${endYear}`
  // Undefined for a section without albums, in which case the panel gets no image.
  const [first] = albums
  return (
    <UiLogPointBuilder
      sectionName={`Explore '${genre}'`}
      builder={context => (
        <View style={{ paddingBottom: 48 }}>
          <ExploreGenreOneBoxStructure
            automationId="album_explore"
            preHeader={inCapitals(s.explore)}
            genre={genre}
            period={period}
            image={first && <OneBoxAlbumImage albumId={first.albumId} />}
            actionLabel={inCapitals(s.playTracks)}
            onAction={() => {
              // This context comes from the builder, so the tap is reported from inside the log
              // point that carries the section's name.
              reportInput(context, 'play button', 'tap')
              // Those of all panels, one after the other.
              const albumIds = sections.flatMap(section => section.albums.map(({ albumId }) => albumId))
              unawaited(
                AsyncRequestUtility.playAllTracksForAlbumsById(context, core, albumIds),
                'playing the albums of a genre',
              )
            }}
            onTap={() =>
              Navigate.viewAllAlbums(context, {
                albums: albums.map(({ albumId }) => ({ albumId })),
                title: s.exploreGenreNamePeriod(genre, period),
              })
            }
          />
        </View>
      )}
    />
  )
}
