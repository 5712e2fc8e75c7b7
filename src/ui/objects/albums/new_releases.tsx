/*
 * Splits new releases into albums and singles and shows each kind as a tab, in a section of
 * carousels or, where asked for and the screen is wide, in a tablet layout. Album records come in,
 * their ids are resolved to album objects, and one list of tabs built from those feeds either
 * layout. The records themselves are kept for the page that shows all of them. A separate
 * component at the end places recommended albums and artists one above the other.
 */
import { AttributionLeadingTextCard } from '#src/design_system/controls/tiles/attribution_cards.tsx'
import { UiLogPointBuilder } from '#src/design_system/log_points/ui_log_point.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { badgesIn } from '#src/library/display/album_badges.ts'
import { DateStringDisplayFormatter } from '#src/library/display/date_string_display_formatter.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { AlbumWithExtras } from '#src/records/album_records.ts'
import type { ArtistWithExtras } from '#src/records/artist_records.ts'
import type { AlbumId } from '#src/records/object_id.ts'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { AlbumMenu } from '#src/ui/menus/object_menus.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { Carousel } from '#src/ui/scrolling/carousel.tsx'
import { Section, SectionMoreButton } from '#src/ui/sections/section.tsx'
import { TabletNewReleases } from '#src/ui/sections/tablet_new_releases.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { AlbumBadgeSet, badgeScopes } from '../album_badge_set.tsx'
import { RecommendedArtists } from '../artists/artist_tiles.tsx'
import { CoreObjectsWidget } from '../core_object_widget.tsx'
import { GenreRecommendedAlbums } from './album_carousels.tsx'
import { AlbumImage } from './album_image.tsx'
import { AlbumRow } from './album_row.tsx'
import { AlbumTile } from './album_tile.tsx'

export interface NewReleasesOneBoxProps {
  /**
   * Used twice: the ids to look up the albums shown here, and the whole records for the page
   * behind the more button.
   */
  albums: readonly AlbumWithExtras[]
  superTitle: string
  sectionId?: string
  /** Whether wide screens show them in a way of their own. */
  usesWideLayout?: boolean
}

/** New albums and singles; nothing when there are none. */
export const NewReleasesOneBox = (props: NewReleasesOneBoxProps) => (
  <CoreObjectsWidget
    type="album"
    objectIds={props.albums.map(({ albumId }) => albumId)}
    leavesOutMissing
    builder={found => <NewReleases {...props} found={found} />}
  />
)

/**
 * Runs once the albums have been looked up. Its tabs carry what both layouts need, and each layout
 * picks and renames the fields it takes.
 */
function NewReleases({
  albums,
  superTitle,
  sectionId = 'NewReleasesOneBox',
  usesWideLayout = false,
  found,
}: NewReleasesOneBoxProps & { found: readonly Album[] }) {
  const context = useViewContext()
  const s = useS()
  const { isWideScreen } = useAppUiConfiguration()
  // Any other type, or none, counts as an album, so the two tabs together hold every album found
  // and none twice.
  const isSingle = ({ state }: Album) => state.albumType === 'single'
  // The last field is the least number of items for which a more button appears. A lone album gets
  // none, while a lone single does. The constant assertion keeps the tab names as literal types
  // instead of widening them to string.
  const lists = [
    { tab: 'albums', label: s.albums, items: found.filter(album => !isSingle(album)), fewest: 2 },
    { tab: 'singles', label: s.singles, items: found.filter(isSingle), fewest: 1 },
  ] as const
  // Holds the records as passed in, not the albums found, so the full page also receives those
  // that the lookup here left out.
  const all = { albums, allowedBadges: badgeScopes.recommendations.includedBadgeTypes }
  const tabs = lists
    .filter(({ items }) => items.length > 0)
    .map(({ tab, label, items, fewest }) => ({
      label,
      items,
      id: `new_releases_row_${tab}`,
      storageId: `NewReleasesOneBox${tab === 'albums' ? 'Albums' : 'Singles'}`,
      more:
        items.length < fewest
          ? undefined
          : {
              automationId: `section_header_more_new_releases_${tab}`,
              logName: `More button (${tab})`,
              // The page gets albums and singles together, and the last argument names the kind
              // whose button was pressed.
              onPressed: () => Navigate.viewAllAlbums(context, { ...all, title: superTitle }, tab),
            },
    }))
  // Stands after the hooks, and spares both layouts the case of having no tab.
  if (tabs.length === 0) return null
  // Both conditions are needed: a wide screen alone keeps the carousels unless the caller asked
  // for the other layout.
  if (usesWideLayout && isWideScreen) {
    // This layout takes a finished button element, where the section below takes its description.
    // Without one the field stays undefined, since the button is built only if there is something
    // to describe.
    return (
      <TabletNewReleases
        title={superTitle}
        sectionId={sectionId}
        tabs={tabs.map(({ label, more, ...tab }) => ({
          ...tab,
          title: label,
          moreButton: more && <SectionMoreButton {...more} onTap={more.onPressed} />,
        }))}
        tileBuilder={({ id }, size) => (
          <AlbumTile key={id} albumId={id} size={size} tileFormat="albumDateNameAndAttribution" />
        )}
        listItemBuilder={album => (
          <AlbumRow album={album} automationId="album_row" showDownloadIcon={false} showDate />
        )}
      />
    )
  }
  // Each tab has its own storage id for its carousel, such as NewReleasesOneBoxSingles, so the two
  // don't share what is stored under it.
  return (
    <Section
      diagnosticName="New Releases One Box"
      superTitle={superTitle}
      alwaysShowSuperTitle={false}
      sectionId={sectionId}
      tabs={tabs.map(({ label, items, id, storageId, more }) => ({
        label,
        headerItemInfo: more,
        child: (
          <Carousel
            key={id}
            height={168}
            itemWidth={300}
            storageId={storageId}
            automationId={id}
            items={items.map(album => <NewReleaseTile key={album.id} album={album} />)}
          />
        ),
      }))}
    />
  )
}

function NewReleaseTile({ album }: { album: Album }) {
  // Follows the album's state, so the tile redraws when that changes. The default gives the date
  // formatter a string even for an album without a release date.
  const { albumArtist, title, releaseDate = '' } = useStateOf(album)
  // Tapping and long pressing use the context that the log point's builder provides, not one from
  // further up, so navigation and the menu start from this tile.
  return (
    <UiLogPointBuilder
      itemDescription={`New release tile (album ID: ${album.id})`}
      builder={context => (
        <AttributionLeadingTextCard
          automationId="new_release_tile"
          headingText={albumArtist}
          leadingText={title}
          secondaryText={DateStringDisplayFormatter.fromPackedNumericDateString(releaseDate).dateString()}
          footer={
            <AlbumBadgeSet
              object={album}
              includedBadgeTypes={badgesIn.albumRow}
              iconSize="albumNewRelease"
              style={{ paddingTop: 4 }}
            />
          }
          image={<AlbumImage album={album} badgeDisplayRow="top" />}
          onTap={() => Navigate.albumPage(context, album.id)}
          onLongPress={() => AlbumMenu.show(context, album)}
        />
      )}
    />
  )
}

export interface RecommendedAlbumsAndArtistsProps {
  albums: readonly AlbumId[]
  artists: readonly ArtistWithExtras[]
}

/**
 * Either part is left out on its own when it has no entries, and with both empty nothing is drawn.
 * The comparisons with zero matter, because React would print a bare length of 0 as text.
 */
export function RecommendedAlbumsAndArtists({ albums, artists }: RecommendedAlbumsAndArtistsProps) {
  const s = useS()
  return (
    <>
      {albums.length > 0 && <GenreRecommendedAlbums albums={albums} title={s.recommendedAlbums} />}
      {artists.length > 0 && <RecommendedArtists artists={artists} title={s.recommendedArtists} />}
    </>
  )
}
