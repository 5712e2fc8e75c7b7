/*
 * Builds the sections of an album's page, of search and of genres that scroll sideways. Rows of
 * albums go through AlbumTileRow, which puts tiles of size 150 into a Carousel; AlbumCarousel adds
 * a heading to it and vanishes when its list is empty. AlbumCreditedOn fills the same kind of
 * carousel with artists and needs the album just for the title in its heading. The lists
 * themselves come ready from the callers.
 */
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { Album } from '#src/library/objects/album.ts'
import type { AlbumCreditsSummary } from '#src/records/credit_summary.ts'
import type { AlbumId } from '#src/records/object_id.ts'
import type { AlbumsSearchResults } from '#src/server_answers/search_records.ts'
import { Carousel } from '#src/ui/scrolling/carousel.tsx'
import { Section, type SectionProps, type SectionTab } from '#src/ui/sections/section.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { BadgeScope } from '../album_badge_set.tsx'
import { rolesText } from '../artists/artist_relationships.tsx'
import { ArtistTile } from '../artists/artist_tiles.tsx'
import { CoreObjectWidget } from '../core_object_widget.tsx'
import { AlbumTile, type AlbumTileProps } from './album_tile.tsx'

/**
 * What is picked from the tile's props goes on to each tile; tileFormat gets its default in
 * AlbumTileRow on the way.
 */
export interface AlbumTileRowProps
  extends Partial<Pick<AlbumTileProps, 'tileFormat' | 'captionColorId' | 'fetchOnDemand'>> {
  /**
   * An album may stand here once, since its albumId is the key of its tile.
   */
  albums: readonly AlbumId[]
  /**
   * The tiles have a size of 150, so the default of 226 leaves 76 beyond it, and the 214 of
   * GenreRecommendedAlbums leaves 64.
   */
  height?: number
  /** By it the row stands where it stood when it is built anew on the same page. */
  storageId?: string
  automationId?: string
}

/** Covers in a row that scrolls sideways, as all sections with albums have them. */
export const AlbumTileRow = ({
  albums,
  height = 226,
  storageId,
  automationId,
  tileFormat = 'albumNameAndAttribution',
  ...tile
}: AlbumTileRowProps) => (
  <Carousel
    height={height}
    itemWidth={150}
    storageId={storageId}
    automationId={automationId}
    items={albums.map(({ albumId }) => (
      <AlbumTile key={albumId} {...tile} albumId={albumId} tileFormat={tileFormat} size={150} />
    ))}
  />
)

/**
 * A tileFormat left out is passed on as undefined and so still gets the default of AlbumTileRow.
 * Section's children and tabs are taken out of the props because the row is the one child here.
 */
export interface AlbumCarouselProps
  extends Omit<SectionProps, 'children' | 'tabs'>,
    Pick<AlbumTileRowProps, 'albums' | 'tileFormat' | 'automationId'> {}

/** Albums under a heading; nothing when there are none. */
export function AlbumCarousel({ albums, tileFormat, automationId, ...section }: AlbumCarouselProps) {
  // Checked before Section is built, so that no heading stands above an empty row.
  if (albums.length === 0) return null
  return (
    <Section {...section}>
      <AlbumTileRow albums={albums} tileFormat={tileFormat} automationId={automationId} />
    </Section>
  )
}

export interface AlbumSearchResultsProps {
  results: AlbumsSearchResults
  /** Shows what was found in the library. */
  isLibrary?: boolean
}

/**
 * Shows one of the two lists and never mixes them. The log point is there even when the chosen
 * list is empty and AlbumCarousel draws nothing.
 */
export const AlbumSearchResults = ({ results, isLibrary = false }: AlbumSearchResultsProps) => (
  <UiLogPoint sectionName="Album Search results">
    <AlbumCarousel
      albums={isLibrary ? results.libraryAlbums : results.albums}
      title={useS().albums}
      titleAutomationId="search_result_section_title"
    />
  </UiLogPoint>
)

export interface AlbumRecommendedAlbumsProps {
  forYou: readonly AlbumId[]
  newReleases: readonly AlbumId[]
}

/** On the page of an album: others that the listener may like. */
export function AlbumRecommendedAlbums({ forYou, newReleases }: AlbumRecommendedAlbumsProps) {
  const s = useS()
  // The order here is the order of the tabs. The two ids serve different names: new releases are
  // stored as "AlbumRecommendedAlbumsNewReleases" and found by automation as
  // "album_recommended_row_new_releases".
  const lists = [
    { label: s.forYou, albums: forYou, id: 'for_you', storageId: 'ForYou' },
    { label: s.newReleases, albums: newReleases, id: 'new_releases', storageId: 'NewReleases' },
  ]
  // A list without albums gets no tab: with forYou empty and some new releases, one tab is left.
  // The key differs between the rows, so that React doesn't take one for the other, with its
  // scroll position, when the tab changes.
  const tabs = lists
    .filter(({ albums }) => albums.length > 0)
    .map(
      ({ label, albums, id, storageId }): SectionTab => ({
        label,
        child: (
          <AlbumTileRow
            key={id}
            albums={albums}
            storageId={`AlbumRecommendedAlbums${storageId}`}
            automationId={`album_recommended_row_${id}`}
          />
        ),
      }),
    )
  // With both lists empty the log point and the heading go as well.
  if (tabs.length === 0) return null
  return (
    <UiLogPoint sectionName="Recommended Albums">
      <BadgeScope of="recommendations">
        <Section superTitle={s.recommendedAlbums} sectionId="AlbumRecommendedAlbums" tabs={tabs} />
      </BadgeScope>
    </UiLogPoint>
  )
}

export interface AlbumCreditedOnProps {
  albumId: string
  credits: Pick<AlbumCreditsSummary, 'creditedOn'>
}

/** Who took part in an album, and how. */
export const AlbumCreditedOn = ({ albumId, credits: { creditedOn } }: AlbumCreditedOnProps) =>
  creditedOn.length === 0 ? null : (
    <CoreObjectWidget
      type="album"
      objectId={albumId}
      builder={album => <CreditedOn album={album} creditedOn={creditedOn} />}
    />
  )

/**
 * Apart from AlbumCreditedOn because useStateOf needs the album itself, which is there only once
 * CoreObjectWidget calls its builder.
 */
function CreditedOn({ album, creditedOn }: { album: Album } & Pick<AlbumCreditsSummary, 'creditedOn'>) {
  const title = useStateOf(album, ({ title }) => title)
  return (
    <Section title={useS().creditedOn(title)} diagnosticName="Credited on album">
      <Carousel
        height={224}
        itemWidth={150}
        items={creditedOn.map(credit => (
          <ArtistTile
            key={credit.artistId}
            artistId={credit.artistId}
            size={150}
            subtitle={rolesText(credit)}
            subtitleMaxLines={3}
          />
        ))}
      />
    </Section>
  )
}

/** Albums like the one whose page it is. */
export const SimilarAlbums = ({ albums }: { albums: readonly AlbumId[] }) => (
  <AlbumCarousel albums={albums} title={useS().similarAlbums} />
)

export interface GenreRecommendedAlbumsProps {
  albums: readonly AlbumId[]
  title: string
}

/**
 * Builds the section itself instead of using AlbumCarousel, as it sets its own row height, caption
 * colour and room below. The section is drawn whatever the length of the list.
 */
export const GenreRecommendedAlbums = ({ albums, title }: GenreRecommendedAlbumsProps) => (
  <Section title={title} padding={{ paddingBottom: 48 }}>
    <AlbumTileRow albums={albums} height={214} captionColorId={colorIds.title} />
  </Section>
)
