/*
 * Draws one line of a list that is played in order, and decides what a tap on it starts.
 * PlaylistTrackDetails reads the track's state, its availability and the queue's play state, then
 * hands the finished pieces to QueueTrackDetails, which lays them out. A tap goes to the caller's
 * own handler if there is one, otherwise to the playlist, or to a plain request to play where the
 * list is no playlist. SimplePlaylistTrackDetails is the smaller line for one part of a queue
 * entry and speaks to the transport directly.
 */
import type { ReactNode } from 'react'
import { unawaited } from '#common/failures.ts'
import { InteractionHighlighter } from '#src/design_system/controls/interaction_highlighter.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import {
  QueueTrackDetails,
  type QueueTrackDetailsProps,
  useQueueTrackSpec,
} from '#src/design_system/controls/tracks/queue_track_details.tsx'
import { UiLogPoint, UiLogPointBuilder } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { badgesIn } from '#src/library/display/album_badges.ts'
import { artistSummaryString } from '#src/library/display/track_texts.ts'
import type { Track } from '#src/library/objects/track.ts'
import { PlayShuffleAllHelper } from '#src/library/play_requests/play_shuffle_all_helper.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { PlaylistItem } from '#src/records/collection_items.ts'
import type { TransportTrack } from '#src/transport/tracks/transport_track.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { ContextMenuButton } from '#src/ui/menus/context_menu_button.tsx'
import { LiveShowTrackMenu, TrackMenu, type TrackMenuOptions } from '#src/ui/menus/object_menus.ts'
import { useQueueStateWhile } from '#src/ui/play_state/play_queue_listening.tsx'
import { TransportUtility } from '#src/ui/play_state/playing_track.ts'
import { useStateOf } from '#toolkit/tree/follow.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { AlbumBadgeSet } from '../album_badge_set.tsx'
import { PlayingIndicator } from '../tracks/playing_indicator.tsx'
import { TrackRowImage, useIsAvailableForPlayback } from '../tracks/track_row.tsx'

/**
 * Of the picked props, layout and skippedState are also read here; the others pass untouched to
 * QueueTrackDetails.
 */
export interface PlaylistTrackDetailsProps
  extends Pick<
    QueueTrackDetailsProps,
    | 'layout'
    | 'imageAppearance'
    | 'skippedState'
    | 'reorderable'
    | 'leadingWidget'
    | 'titleAccessory'
    | 'backgroundColorId'
  > {
  track: Track
  /** The one that the line is in, and its entry there. */
  playlist?: Playlist | undefined
  /**
   * Goes to the menu alone. What a tap plays comes from itemsFromHere, so setting this doesn't
   * change playback.
   */
  playlistItem?: PlaylistItem | undefined
  /** What a tap plays, from this line on; nothing but the track unless told otherwise. */
  itemsFromHere?: (() => readonly PlaylistItem[]) | undefined
  /** In place of playing. */
  onTap?: (() => void) | undefined
  /** Of a run of skipped tracks. */
  skippedGroupKey?: string
  skippedCount?: number
  /**
   * Applies while this line plays; without it the colour is that of a playing playlist row.
   */
  highlightColorId?: string
  /** Shows the name of the work, not that of its part. */
  useCompositionTitle?: boolean
  /** In one line with the artists. */
  badgesBeforeDetail?: boolean
  /** While one part of a work plays, all of them count as playing. */
  includeMultipartWork?: boolean
  /** Which line plays where a list has a track twice. */
  isPlayingThisLine?: (playing: TransportTrack | undefined) => boolean
  /**
   * The line takes the prefix itself as its id, and its menu button adds "_more": "queue_row"
   * gives "queue_row_more".
   */
  automationIdPrefix?: 'track_row' | 'queue_row'
}

/** With all lines from there on. */
export function playFromLine(playlist: Playlist, items: readonly PlaylistItem[]): void {
  // Ids and items go along together and in the same order, so entry n of one belongs to entry n of
  // the other.
  const trackIds = items.map(({ trackId }) => trackId)
  unawaited(playlist.playAll('playFromHere', trackIds, items), 'playing of a playlist')
}

/** The menu of a track that stands in such a list. */
export function showLineMenu(context: ViewContext, track: Track, options: TrackMenuOptions): void {
  // Both menus get the same options; whether the album carries show data is what picks between
  // them.
  if (track.state.album.showData) LiveShowTrackMenu.show(context, track, options)
  else TrackMenu.show(context, track, options)
}

/** A track in a list that is played in its order: a playlist, the play queue, a mix. */
export function PlaylistTrackDetails({
  track,
  playlist,
  playlistItem,
  itemsFromHere = () => [{ trackId: track.id, playlistItemId: undefined }],
  onTap,
  layout,
  skippedState = 'none',
  skippedGroupKey,
  skippedCount,
  highlightColorId = colorIds.playingPlaylistRow,
  useCompositionTitle = false,
  badgesBeforeDetail = false,
  includeMultipartWork = false,
  isPlayingThisLine = () => true,
  automationIdPrefix = 'track_row',
  ...look
}: PlaylistTrackDetailsProps) {
  const core = useCore()
  const s = useS()
  const state = useStateOf(track)
  const isAvailable = useIsAvailableForPlayback(track)
  // 64 stands in where the layout has no spec or the spec names no artwork width. A width of 0
  // would be kept, as ?? replaces just null and undefined.
  const imageSize = useQueueTrackSpec(layout)?.artworkWidth ?? 64
  // Undefined here means that this line isn't the playing one, and the indicator and the highlight
  // below both rest on that. Where a list has a track twice, the first test holds for both lines;
  // isPlayingThisLine tells them apart, and its default of true would mark both.
  const playState = useQueueStateWhile(
    queue =>
      TransportUtility.isCurrentlyPlayingTrack(core, track, { includeMultipartWork }) &&
      isPlayingThisLine(queue.currentlyPlaying),
  )
  const { album, composition, title } = state
  const play = () => {
    // Asked at the tap and not while drawing, so that the list is taken as it is at that moment
    // and drawing many lines doesn't build many lists.
    const items = itemsFromHere()
    const trackIds = items.map(({ trackId }) => trackId)
    // A real playlist starts its own playback; the request below is for lists without one.
    if (playlist) return playFromLine(playlist, items)
    // The count is of what will be played, not of the whole list: a tap on the third of ten lines,
    // with the items from there on, gives 8. With the default for itemsFromHere it is 1.
    const request = { itemCount: items.length, itemType: 'playlist', playAllBrowser: 'PlaylistDetailPage' }
    unawaited(
      PlayShuffleAllHelper.playAll(core, { ...request, shuffle: false, trackIds, trackRefs: items }),
      'playing of a list',
    )
  }
  // Shared by the menu button and the long press. The context comes from the log point's builder,
  // so the menu opens from within that log point.
  const showMenu = (context: ViewContext) =>
    showLineMenu(context, track, { withinPlaylist: playlist, playlistItem })
  // The style is left to the caller because the badges stand in one of two places: before the
  // artists, or in a section of their own.
  const badgeSet = (style: object) => (
    <AlbumBadgeSet object={track} includedBadgeTypes={badgesIn.playlistLine} style={style} />
  )
  // The album's title joins in for two layouts: "Artist · Album" there, "Artist" alone elsewhere.
  // Joining a list keeps the separator away when there is one name.
  const names = [artistSummaryString(state)]
  if (layout === 'playlist' || layout === 'ArtistPage') names.push(album.title)
  // Shrinks so that a long text is cut with an ellipsis beside the badges and doesn't push past
  // the row.
  const details = (
    <BodyText bodyTextType="bodyText3" maxTextLines={1} overflowType="ellipsis" style={{ flexShrink: 1 }}>
      {names.join(' · ')}
    </BodyText>
  )
  // An unavailable track gets no tap handler, even if the caller gave one, but its menu still
  // opens by button or long press. The header of a skipped run ignores the long press. The
  // composition's title is chosen with ||, so an empty one falls back to the track's title.
  return (
    <UiLogPointBuilder
      itemDescription={`PlaylistTrackDetails (trackId: ${track.id})`}
      builder={context => (
        <QueueTrackDetails
          {...look}
          layout={layout}
          skippedState={skippedState}
          skippedItemCount={skippedCount}
          collapseGroupKey={skippedGroupKey}
          automationId={automationIdPrefix}
          title={(useCompositionTitle && composition?.title) || title}
          image={<TrackRowImage track={track} size={imageSize} />}
          subtitleWidget={
            badgesBeforeDetail ? (
              <View style={{ flexDirection: 'row', alignItems: 'center' }}>
                {badgeSet({ marginEnd: 8 })}
                {details}
              </View>
            ) : (
              details
            )
          }
          badgeSection={!badgesBeforeDetail && badgeSet({ paddingStart: 3, marginTop: 4 })}
          playingIndicator={
            <PlayingIndicator state={playState ?? 'stopped'} padding={{ paddingEnd: 8, paddingBottom: 3 }} />
          }
          menuButton={
            <ContextMenuButton automationId={`${automationIdPrefix}_more`} onTap={() => showMenu(context)} />
          }
          statusText={isAvailable ? undefined : s.unavailable}
          isCurrentTrack={playState !== undefined}
          currentTrackHighlightColorId={highlightColorId}
          onTap={isAvailable ? (onTap ?? play) : undefined}
          onLongPress={() => skippedState !== 'header' && showMenu(context)}
        />
      )}
    />
  )
}

export interface SimplePlaylistTrackDetailsProps {
  /** A part of an entry of the play queue. */
  part: TransportTrack
  /**
   * Runs right after the transport has been told to play, without waiting for the music to start.
   */
  onPlayed: () => void
}

/** One of the tracks that stand in the play queue as one entry, such as the parts of a work. A tap plays on from it. */
export function SimplePlaylistTrackDetails({ part, onPlayed }: SimplePlaylistTrackDetailsProps): ReactNode {
  const { transport } = useCore()
  const { title, partName } = useStateOf(part.track)
  // Compares the part object itself, not its track: another object for the same track doesn't mark
  // this line as playing.
  const playState = useQueueStateWhile(queue => queue.currentlyPlaying === part)
  return (
    <UiLogPoint itemDescription={`Track details - track index ${part.index}`}>
      <InteractionHighlighter
        highlightCompositingMode="overlay"
        automationId="queue_part_row"
        onTap={() => {
          // The item says which queue entry to play and the index where in it to begin: an index
          // of 2 skips the parts at 0 and 1.
          transport.playFromHere(part.item, { trackIndex: part.index })
          onPlayed()
        }}
      >
        <View style={{ flexDirection: 'row', alignItems: 'flex-end', paddingVertical: 24 }}>
          <View style={{ minWidth: 22 }}>
            <PlayingIndicator state={playState ?? 'stopped'} padding={{ paddingEnd: 8, paddingBottom: 3 }} />
          </View>
          <BodyText
            bodyTextType="bodyText1"
            highlightValue
            wrapText={false}
            overflowType="fade"
            style={{ flex: 1 }}
          >
            {partName ?? title}
          </BodyText>
        </View>
      </InteractionHighlighter>
    </UiLogPoint>
  )
}
