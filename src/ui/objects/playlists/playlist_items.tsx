import { type ReactNode, useMemo } from 'react'
import { QueueTrackDetails } from '#src/design_system/controls/tracks/queue_track_details.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { Track } from '#src/library/objects/track.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { PlaylistItem } from '#src/records/collection_items.ts'
import { movedItem, ReorderableOptionList } from '#src/ui/controls/reorderable_options.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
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

export interface PlaylistItemsProps {
  playlist: Playlist
  /** Rows of another look, and how high they are. */
  rowExtent?: number
  rowBuilder?: (line: PlaylistLine) => ReactNode
  /** Of a line whose track neither the phone nor the server has: it can only be moved. */
  goneRowBuilder?: (reorderable: boolean) => ReactNode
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

const PhoneGoneRow = ({ reorderable }: Pick<PlaylistLine, 'reorderable'>) => (
  <QueueTrackDetails
    layout="playlist"
    title={useS().unavailable}
    subtitleWidget={undefined}
    image={<GenericTrackImage />}
    imageAppearance="faded"
    menuButton={undefined}
    onLongPress={() => {}}
    reorderable={reorderable}
    backgroundColorId={colorIds.background}
    currentTrackHighlightColorId={colorIds.playingPlaylistRow}
    automationId="gone_track_row"
  />
)

/** The tracks on the page of a playlist. Of one's own playlist they can be moved. */
export function PlaylistItems({
  playlist,
  rowExtent = 95,
  rowBuilder = phoneRow,
  goneRowBuilder = reorderable => <PhoneGoneRow reorderable={reorderable} />,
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
            const reorderable = canEdit ?? false
            if (!track) return goneRowBuilder(reorderable)
            const line = { playlist, playlistItem: items[index]!, reorderable }
            return rowBuilder({ ...line, track, itemsFromHere: () => items.slice(index) })
          }}
        />
      )}
    />
  )
}
