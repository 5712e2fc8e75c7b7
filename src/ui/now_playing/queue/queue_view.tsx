/*
 * Turns the transport's queue into rows for a collection view and passes moves, removals and taps
 * back to the transport. A render splits the queue into past and current entries and wraps them as
 * rows with a memoised view, an optional group and the object they represent. The collection view
 * hands those objects back when a row is moved or removed, so the header of a run of skipped
 * entries acts for all of them. New renders come from the queue listener and, after a move, from a
 * local counter.
 */
import { memo, useReducer } from 'react'
import { SecondaryTextLink } from '#src/design_system/controls/buttons/text_links.tsx'
import {
  type QueueRow,
  QueueTrackDetailsCollectionView,
} from '#src/design_system/controls/tracks/queue_track_details_collection_view.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import type { AlbumBadgeType } from '#src/library/display/album_badges.ts'
import type { QueuePosition, TransportItem } from '#src/transport/tracks/transport_item.ts'
import type { Transport } from '#src/transport/transport.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { MultiPartCompositionTrackSelectionDrawer } from '#src/ui/now_playing/multi_part_composition_drawer.tsx'
import {
  type AlbumBadgeSetConfig,
  albumBadgeSetConfigKey,
  badgeScopes,
} from '#src/ui/objects/album_badge_set.tsx'
import { PlaylistTrackDetails } from '#src/ui/objects/playlists/playlist_track_details.tsx'
import { usePlayQueueListener } from '#src/ui/play_state/play_queue_listening.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { isRun, type QueueEntry, type QueueRowObject, queueEntries, relocate } from './queue_entries.ts'

/** In the drawer of phones, or in the panel of tablets, whose theme has the colour of the row that plays. */
export type QueueRowStyle = 'phone' | 'tablet'
export const tabletQueueHighlightColorId = 'tablet_queue_current_row_highlight'

/** Those that are grey elsewhere. On the colour of a cover that could not be made out. */
const greyBadges: readonly AlbumBadgeType[] = [
  'ListenLater',
  'LibraryAlbumBadge',
  'BannedBadge',
  'QobuzAlbumBadge',
  'TIDALAlbumBadge',
  'KKBOXAlbumBadge',
  'NugsBadge',
  'LyricsAlbumBadge',
]
/**
 * The spread comes first, so these colours replace any that the playlist scope brings. Built once
 * outside the component, the object stays the same from render to render.
 */
const badges: AlbumBadgeSetConfig = {
  ...badgeScopes.playlist,
  colors: Object.fromEntries(greyBadges.map(type => [type, colorIds.dimmedIcon])),
}

/** The play queue: what has played, what plays and what is to come. Rows are played, moved and swiped away. */
export function NowPlayingQueuePlayQueueInterface({ rowStyle = 'phone' }: { rowStyle?: QueueRowStyle }) {
  const s = useS()
  const { transport } = useCore()
  // The count itself is not read; raising it just forces a render.
  const [, showAgain] = useReducer((count: number) => count + 1, 0)
  // Every change counts: the order may be another one though nothing else is.
  usePlayQueueListener({ onPlayQueueChange: () => true })
  const { past, current } = queueEntries(transport.playQueue.queue)
  const rowOf = (entry: QueueEntry): QueueRow<QueueRowObject> => {
    const { key, represents, run, skippedState } = entry
    // A header has no entry of its own, so it is drawn with the first of its run. Its position can
    // be fixed as History because queueEntries gathers runs from that part of the queue alone.
    const [item, position] = isRun(represents)
      ? [represents.items[0]!, 'History' as const]
      : [represents, represents.queuePosition]
    // A skipped entry without neighbours has no run and so no group. A run of three gives four
    // rows with one group key, the first of them marked as header.
    return {
      key,
      represents,
      group: run && { key: run.key, isHeader: skippedState === 'header' },
      view: (
        <EntryRow
          item={item}
          position={position}
          skippedState={skippedState}
          runKey={run?.key}
          runLength={run?.items.length}
          rowStyle={rowStyle}
        />
      ),
    }
  }
  const margin = rowStyle === 'tablet' ? 20 : 16
  // The keys to collapse are collected row by row, so a run of three with key 1 puts 1 into the
  // list four times, and rows outside runs add nothing.
  return (
    <UiLogPoint sectionName="Now Playing Queue Pane">
      <Inherited of={albumBadgeSetConfigKey} value={badges}>
        <QueueTrackDetailsCollectionView
          pastItems={past.map(rowOf)}
          currentItems={current.map(rowOf)}
          currentQueueTitle={currentQueueTitle(s, transport)}
          jumpToCurrentLabel={s.jumpToNowPlaying}
          leadingMargin={margin}
          trailingMargin={margin}
          initiallyCollapsed={past.flatMap(({ run }) => run?.key ?? [])}
          onRelocateItem={(moved, before) => {
            // The transport has to act first, so that the render after it reads the new order. The
            // render is also asked for when relocate changes nothing, as with a run dropped among
            // its own entries.
            relocate(transport, moved, before)
            showAgain()
          }}
          onRemoveItem={removed => transport.removeItems(isRun(removed) ? removed.items : [removed])}
        />
      </Inherited>
    </UiLogPoint>
  )
}

export function currentQueueTitle(
  s: Pick<S, 'nothingQueued' | 'upcoming' | 'nowPlaying'>,
  { playQueue, mode }: Pick<Transport, 'playQueue' | 'mode'>,
): string {
  // The current entry decides, not the length: a queue that holds just history also gets this
  // title.
  if (!playQueue.queue.current) return s.nothingQueued
  const plays = playQueue.state === 'loading' || playQueue.state === 'playing'
  // Loading or playing in mode Track gives "now playing"; a paused track, or any other mode, gives
  // "upcoming".
  return plays && mode === 'Track' ? s.nowPlaying : s.upcoming
}

interface EntryRowProps extends Pick<QueueEntry, 'skippedState'> {
  /** Of a run, the first. */
  item: TransportItem
  /**
   * Handed over apart from the item, whose queuePosition can change while the object stays the
   * same. memo compares props shallowly, so it takes a prop of its own for a new position to
   * render the row again.
   */
  position: QueuePosition
  runKey: string | undefined
  /**
   * The header and the entries of a run all get its full length, 3 for a run of three; rows
   * outside runs get undefined.
   */
  runLength: number | undefined
  rowStyle: QueueRowStyle
}

const EntryRow = memo(function EntryRow({
  item,
  position,
  runKey,
  runLength,
  rowStyle,
  ...row
}: EntryRowProps) {
  const { transport } = useCore()
  // A header shares its item with the first entry of the run. The playing mark, the parts link and
  // playing on tap are therefore switched off for it, or both rows would claim them.
  const isHeader = row.skippedState === 'header'
  const hasPlayed = position === 'History'
  const isOnTablet = rowStyle === 'tablet'
  const [first] = item.tracks
  // An entry without tracks keeps its row but draws nothing in it. The return stands after the
  // hook, so the order of hooks does not depend on the item.
  if (!first) return null
  const details = (
    <PlaylistTrackDetails
      {...row}
      track={first.track}
      layout="queue"
      reorderable
      useCompositionTitle={item.tracks.length > 1}
      includeMultipartWork
      isPlayingThisLine={playing => !isHeader && playing?.item === item}
      imageAppearance={hasPlayed && !isOnTablet ? 'faded' : 'normal'}
      skippedGroupKey={runKey}
      skippedCount={runLength}
      highlightColorId={isOnTablet ? tabletQueueHighlightColorId : colorIds.playingQueueRow}
      badgesBeforeDetail={isOnTablet}
      titleAccessory={!isHeader && item.tracks.length > 1 && <PartsLink item={item} />}
      automationIdPrefix="queue_row"
      onTap={() => isHeader || transport.playFromHere(item)}
    />
  )
  if (!isOnTablet) return details
  // On tablets a past row is dimmed as a whole to 0.62, and its image is left normal above so that
  // it is not faded twice. Phones fade the image alone.
  const style = {
    marginHorizontal: 12,
    borderRadius: 8,
    overflow: 'hidden',
    opacity: hasPlayed ? 0.62 : 1,
  } as const
  return <View style={style}>{details}</View>
})

/** Of tracks that are one entry, such as the parts of a work: any of them can be chosen. */
function PartsLink({ item }: { item: TransportItem }) {
  // The ref below ties this context to the view around the link, and the drawer is opened from it.
  const context = useViewContext()
  const s = useS()
  return (
    <UiLogPoint itemDescription="Multi-part track selection">
      <View ref={context.ref}>
        <SecondaryTextLink
          text={s.xParts(item.tracks.length)}
          automationId="queue_parts"
          onTap={() => MultiPartCompositionTrackSelectionDrawer.show(context, item)}
        />
      </View>
    </UiLogPoint>
  )
}
