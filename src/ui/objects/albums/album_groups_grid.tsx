/*
 * Shows albums as a grid of which the first rows are seen until it is expanded. AlbumGridRows
 * works out columns and tile size from a width, cuts the albums into rows and gives them by index
 * to SliverExpansionContainer; what a tile looks like is left to its caller. AlbumGroupsGrid is
 * such a caller: it measures the width and fills the grid with AlbumBrowserTile. That tile gets
 * its album through CoreObjectWidget, with a loading indicator until then, and opens the album's
 * page or menu.
 */
import { type ReactNode, useMemo } from 'react'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import {
  type ExpansionLabel,
  SliverExpansionContainer,
} from '#src/design_system/controls/tiles/expansion.tsx'
import { DiscographyTile } from '#src/design_system/controls/tiles/item_tiles.tsx'
import { AlbumGroupsGridRow } from '#src/design_system/controls/tiles/tile_grids.tsx'
import { UiLogPointBuilder } from '#src/design_system/log_points/ui_log_point.tsx'
import type { Album } from '#src/library/objects/album.ts'
import type { AlbumId } from '#src/records/object_id.ts'
import { LoadingIndicator } from '#src/ui/controls/loading_indicators.tsx'
import { WideScreenLayout } from '#src/ui/layout/wide_screen_layout.ts'
import { AlbumMenu } from '#src/ui/menus/object_menus.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import type { BadgeSources } from '../album_badge_set.tsx'
import { CoreObjectWidget } from '../core_object_widget.tsx'
import { AlbumImage } from './album_image.tsx'
import { releaseDateText } from './album_row.tsx'

export interface AlbumBrowserTileProps extends BadgeSources {
  albumId: string
  /**
   * The side of the square cover, and the height of the loading view, so that the tile already
   * takes up that much before the album is there.
   */
  size: number
}

/** An album among all of an artist. */
export const AlbumBrowserTile = ({ albumId, size, ...sources }: AlbumBrowserTileProps) => (
  <CoreObjectWidget
    type="album"
    objectId={albumId}
    fetchOnDemand
    loadingBuilder={() => (
      <View style={{ height: size, justifyContent: 'center' }}>
        <LoadingIndicator indicatorType="shortInline" isVisible />
      </View>
    )}
    builder={album => <Tile {...sources} album={album} size={size} />}
  />
)

/**
 * The sources for badges pass through untouched to AlbumImage. Navigation and the menu use the
 * context that the log point's builder hands over.
 */
function Tile({ album, size, ...sources }: BadgeSources & { album: Album; size: number }) {
  const state = useStateOf(album)
  return (
    <UiLogPointBuilder
      itemDescription={`Album browser tile (album ID: ${album.id})`}
      builder={context => (
        <InteractionScaler>
          <DiscographyTile
            width={size}
            height={size}
            title={state.title}
            albumArtist={state.albumArtist}
            dateText={releaseDateText(state)}
            automationId="album_browser_tile"
            image={
              <AlbumImage
                {...sources}
                album={album}
                size={size}
                badgeDisplayRow="both"
                badgeInset={8}
                dropShadow
              />
            }
            onTap={() => Navigate.albumPage(context, album.id)}
            onLongPress={() => AlbumMenu.show(context, album)}
          />
        </InteractionScaler>
      )}
    />
  )
}

const margin = 16
const gap = 16
const groupDistance = 48

export interface AlbumGridRowsProps<Item extends AlbumId> {
  /**
   * Should stay the same array while its content does, since the rows are cut anew for each new
   * one.
   */
  albums: readonly Item[]
  /** Of the page, or of the part of it that the grid fills. */
  width: number
  /**
   * Called for each album of a row, so the element it returns should carry a key, as in
   * AlbumGroupsGrid.
   */
  tileBuilder: (album: Item, size: number) => ReactNode
  /** Around each row. */
  rowWrapper?: (row: ReactNode, first: Item) => ReactNode
  /** What follows the albums, and is only seen along with all of them. */
  following?: readonly ReactNode[]
  /** So many rows are always seen. */
  collapsedRowCount: number
  labelForState: ExpansionLabel
  /** Among others, which follow at a distance. */
  isGroup?: boolean
}

/** Albums in rows, of which only the first are seen until a person wants all of them. */
export function AlbumGridRows<Item extends AlbumId>({
  albums,
  width,
  tileBuilder,
  rowWrapper = row => row,
  following = [],
  collapsedRowCount,
  labelForState,
  isGroup = false,
}: AlbumGridRowsProps<Item>) {
  const extent = width - 2 * margin
  const columns = WideScreenLayout.albumColumnCountFor(extent, gap)
  // The gaps lie between the columns, one fewer than there are columns. A width of 390 leaves an
  // extent of 358, and two columns then give (358 - 16) / 2 = 171 for each tile.
  const size = (extent - (columns - 1) * gap) / columns
  // Seven albums in three columns give rows of 3, 3 and 1. No row is ever empty, which is what the
  // row[0]! below relies on; without albums there are no rows.
  const rows = useMemo(
    () =>
      Array.from({ length: Math.ceil(albums.length / columns) }, (_, row) =>
        albums.slice(row * columns, (row + 1) * columns),
      ),
    [albums, columns],
  )
  // What follows is counted as items after the rows, so collapsedRowCount covers both: with 4
  // rows, index 5 is following[1].
  const count = rows.length + following.length
  // Keeps a group's distance from being added twice. When some items start out hidden, the 48
  // comes from the padding of the expansion button and the last row keeps its default; when all
  // fit, the last row brings the 48 itself.
  const groupEnd = collapsedRowCount < count ? undefined : groupDistance
  return (
    <SliverExpansionContainer
      itemCount={count}
      itemBuilder={index => {
        // Past the last row this is undefined, and the index, less the number of rows, points into
        // following.
        const row = rows[index]
        if (!row) return <View style={{ paddingTop: 32 }}>{following[index - rows.length]}</View>
        const isLast = index === rows.length - 1
        return rowWrapper(
          <AlbumGroupsGridRow
            tiles={row.map(album => tileBuilder(album, size))}
            columns={columns}
            bottomPadding={isLast ? (isGroup ? groupEnd : 0) : undefined}
          />,
          row[0]!,
        )
      }}
      collapsedItemCount={collapsedRowCount}
      labelForState={labelForState}
      buttonStyle={isGroup && { paddingBottom: groupDistance }}
    />
  )
}

export interface AlbumGroupsGridProps {
  albumIds: readonly string[]
  labelForState: ExpansionLabel
  following?: readonly ReactNode[]
}

/** By it the rows are of one height, however much is known of the albums. */
const cellRatio = 0.7

/** An artist's albums in the library, on phones. */
export function AlbumGroupsGrid({ albumIds, ...rows }: AlbumGroupsGridProps) {
  // Gives the ids the shape AlbumGridRows expects. Without the memo each render would make a new
  // array, and the rows would be cut again each time.
  const albums = useMemo(() => albumIds.map(albumId => ({ albumId })), [albumIds])
  // Measures the place the grid really gets, which need not be the whole screen. A tile of size
  // 171 gets at least 171 / 0.7, about 244, of height; being a minimum, it still lets a longer
  // text make the tile taller.
  return (
    <Measured>
      {({ width }) => (
        <AlbumGridRows
          {...rows}
          albums={albums}
          width={width}
          collapsedRowCount={2}
          tileBuilder={({ albumId }, size) => (
            <View key={albumId} style={{ minHeight: size / cellRatio }}>
              <AlbumBrowserTile albumId={albumId} size={size} />
            </View>
          )}
        />
      )}
    </Measured>
  )
}
