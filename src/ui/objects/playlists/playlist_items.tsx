import { type ReactNode, useMemo } from 'react'
import { QueueTrackDetails } from '#src/design_system/controls/tracks/queue_track_details.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { Track } from '#src/library/objects/track.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { PlaylistItem } from '#src/records/collection_items.ts'
import { movedItem, ReorderableOptionList } from '#src/ui/controls/reorderable_options.tsx'
import { ContextMenuButton } from '#src/ui/menus/context_menu_button.tsx'
import { GoneTrackMenu } from '#src/ui/menus/object_menus.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { CoreObjectsWidget } from '../core_object_widget.tsx'
import { GenericTrackImage } from '../generic_images.tsx'
import { isPlayingThisLine } from './playing_playlist_line.ts'
import { PlaylistTrackDetails } from './playlist_track_details.tsx'

/** Of each line, so that it stays the same when it is moved. A track can stand in a playlist twice. */
export function lineKeys(items: readonly PlaylistItem[]): string[] {
  const counts = new Map<string, number>()
  return items.map(({ playlistItemId, trackId }) => {
    const name = playlistItemId ?? trackId
    const count = counts.get(name) ?? 0
    counts.set(name, count + 1)
    return `${count} ${name}`
  })
}

/** One line of a playlist, as its row needs it. */
export interface PlaylistLine {
  track: Track
  playlist: Playlist
  playlistItem: PlaylistItem
  /** What a tap plays. */
  itemsFromHere: () => readonly PlaylistItem[]
  /** Whether it can be moved. */
  reorderable: boolean
}

/** One whose track neither the phone nor the server has: it can still be moved, and taken out. */
export type GonePlaylistLine = Pick<PlaylistLine, 'playlist' | 'playlistItem' | 'reorderable'>

/** Opens the menu of such a line; none where it can't be taken out. */
export function useGoneLineMenu({
  playlist,
  playlistItem,
  reorderable,
}: GonePlaylistLine): (() => void) | undefined {
  const context = useViewContext()
  if (!reorderable || playlistItem.playlistItemId === undefined) return undefined
  return () => GoneTrackMenu.show(context, playlist, playlistItem)
}

export interface PlaylistItemsProps {
  playlist: Playlist
  /** Rows of another look, and how high they are. */
  rowExtent?: number
  rowBuilder?: (line: PlaylistLine) => ReactNode
  goneRowBuilder?: (line: GonePlaylistLine) => ReactNode
  /** Of a row while it is dragged. */
  draggedColorId?: string
}

const phoneRow = (line: PlaylistLine) => (
  <PlaylistTrackDetails
    {...line}
    layout="playlist"
    backgroundColorId={colorIds.background}
    isPlayingThisLine={playing =>
      isPlayingThisLine(playing, line.playlist.objectId, line.playlistItem.playlistItemId)
    }
  />
)

function PhoneGoneRow(line: GonePlaylistLine) {
  const s = useS()
  const showMenu = useGoneLineMenu(line)
  return (
    <QueueTrackDetails
      layout="playlist"
      title={s.unavailable}
      subtitleWidget={undefined}
      image={<GenericTrackImage />}
      imageAppearance="faded"
      menuButton={showMenu && <ContextMenuButton automationId="gone_track_row_more" onTap={showMenu} />}
      onLongPress={() => showMenu?.()}
      reorderable={line.reorderable}
      backgroundColorId={colorIds.background}
      currentTrackHighlightColorId={colorIds.playingPlaylistRow}
      automationId="gone_track_row"
    />
  )
}

/** The tracks on the page of a playlist. Of one's own playlist they can be moved. */
export function PlaylistItems({
  playlist,
  rowExtent = 95,
  rowBuilder = phoneRow,
  goneRowBuilder = line => <PhoneGoneRow {...line} />,
  draggedColorId,
}: PlaylistItemsProps) {
  useListenable(playlist)
  const { items } = playlist
  const { canEdit } = playlist.data
  const order = useMemo(() => lineKeys(items), [items])
  return (
    <ReorderableOptionList
      order={order}
      itemExtent={rowExtent}
      draggedColorId={draggedColorId}
      onReorder={(from, to) => {
        const moved = movedItem(items, from, to)
        if (moved.some((item, index) => item !== items[index])) playlist.reorderItems(moved)
      }}
      itemBuilder={index => (
        <CoreObjectsWidget
          key={items[index]!.trackId}
          type="track"
          objectIds={[items[index]!.trackId]}
          fetchOnDemand
          leavesOutMissing
          builder={([track]) => {
            const line = { playlist, playlistItem: items[index]!, reorderable: canEdit ?? false }
            if (!track) return goneRowBuilder(line)
            return rowBuilder({ ...line, track, itemsFromHere: () => items.slice(index) })
          }}
        />
      )}
    />
  )
}
