/*
 * Draws a playlist as rows 96 high for wide layouts. PlaylistItems turns the playlist into lines
 * and calls one of two row builders, one for lines with a track and one for lines reported as
 * gone. Both rows share the same styles, so they line up in a list that is told a single fixed
 * extent. A track row works out whether its track can be played and hands that to its text block,
 * which also follows the queue to show whether this very line is playing.
 */
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPointBuilder } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { badgesIn } from '#src/library/display/album_badges.ts'
import { listingTitle } from '#src/library/display/album_texts.ts'
import { DurationDisplayFormatter } from '#src/library/display/duration_display_formatter.ts'
import { artistSummaryString } from '#src/library/display/track_texts.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { HighlightedBrowserBodyText } from '#src/ui/lists/highlighted_texts.tsx'
import { ContextMenuButton } from '#src/ui/menus/context_menu_button.tsx'
import { AlbumBadgeSet, BadgeScope } from '#src/ui/objects/album_badge_set.tsx'
import { GenericTrackImage } from '#src/ui/objects/generic_images.tsx'
import { isPlayingThisLine } from '#src/ui/objects/playlists/playing_playlist_line.ts'
import {
  type GonePlaylistLine,
  PlaylistItems,
  type PlaylistLine,
  useGoneLineMenu,
} from '#src/ui/objects/playlists/playlist_items.tsx'
import { playFromLine, showLineMenu } from '#src/ui/objects/playlists/playlist_track_details.tsx'
import { PlayingIndicator } from '#src/ui/objects/tracks/playing_indicator.tsx'
import { TrackRowImage, useIsAvailableForPlayback } from '#src/ui/objects/tracks/track_row.tsx'
import { useQueueStateWhile } from '#src/ui/play_state/play_queue_listening.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { ReorderHandle } from '#toolkit/views/reorder.tsx'

/** The tracks of a playlist on wide screens. */
export const PlaylistTabletTrackList = ({ playlist }: { playlist: Playlist }) => (
  <BadgeScope of="playlist">
    <PlaylistItems
      playlist={playlist}
      rowExtent={96}
      rowBuilder={line => <PlaylistTabletTrackRow {...line} />}
      goneRowBuilder={line => <GoneRow {...line} />}
      draggedColorId={colorIds.background}
    />
  </BadgeScope>
)

/**
 * The height has to equal the rowExtent handed to PlaylistItems; change both together, or the rows
 * no longer fill the space the list reckons with.
 */
const row = { flexDirection: 'row', alignItems: 'center', gap: 16, height: 96 } as const
/**
 * Overflow is hidden so that the image is cut to the rounded corners. The 64 goes with the size
 * given to TrackRowImage below.
 */
const picture = { width: 64, height: 64, borderRadius: 4, overflow: 'hidden' } as const

/**
 * Keeps the layout of a normal row but dims a generic image and says that the track is
 * unavailable; the row itself has no tap action. The drag handle stays in a reorderable playlist,
 * so such a line can still be moved.
 */
function GoneRow(line: GonePlaylistLine) {
  const s = useS()
  // Where this gives nothing, the menu button is left out altogether instead of being shown
  // without effect.
  const showMenu = useGoneLineMenu(line)
  return (
    <View style={row}>
      {line.reorderable && <PlaylistTabletDragHandle />}
      <View style={[picture, { opacity: 0.4 }]}>
        <GenericTrackImage />
      </View>
      <BodyText bodyTextType="bodyText1" highlightValue colorId={colorIds.secondaryText} style={{ flex: 1 }}>
        {s.unavailable}
      </BodyText>
      {showMenu && <ContextMenuButton width={44} automationId="gone_track_row_more" onTap={showMenu} />}
    </View>
  )
}

/**
 * A tap plays from this line on. itemsFromHere is called at the tap and not while rendering, so
 * the rest of the playlist is not gathered for rows that are merely shown. An unavailable track
 * ignores taps but keeps its menu, both by long press and by the button.
 */
function PlaylistTabletTrackRow(line: PlaylistLine) {
  const { track, playlist, playlistItem, itemsFromHere, reorderable } = line
  const isAvailable = useIsAvailableForPlayback(track)
  // The selector narrows what is followed here to the length; TrackLines follows the full state by
  // itself. An undefined length and a length of 0 both leave the text out, so a row never claims a
  // duration of zero.
  const lengthSeconds = useStateOf(track, state => state.lengthSeconds)
  // The playlist and its item go along with the track because the menu is for this line, and the
  // same track may stand in other lines too.
  const showMenu = (context: ViewContext) =>
    showLineMenu(context, track, { withinPlaylist: playlist, playlistItem })
  return (
    <UiLogPointBuilder
      itemDescription={`Playlist track row (trackId: ${track.id})`}
      builder={context => (
        <InteractionScaler
          automationId="track_row"
          onTap={() => isAvailable && playFromLine(playlist, itemsFromHere())}
          onLongPress={() => showMenu(context)}
          style={row}
        >
          {reorderable && <PlaylistTabletDragHandle />}
          <View style={picture}>
            <TrackRowImage track={track} size={64} />
          </View>
          <TrackLines {...line} isAvailable={isAvailable} />
          {lengthSeconds !== undefined && lengthSeconds > 0 && (
            <BodyText
              bodyTextType="bodyText3"
              colorId={colorIds.secondaryText}
              maxTextLines={1}
              automationId="track_row_length"
            >
              {DurationDisplayFormatter.ofSeconds(lengthSeconds).numericDurationString()}
            </BodyText>
          )}
          <ContextMenuButton width={44} automationId="track_row_more" onTap={() => showMenu(context)} />
        </InteractionScaler>
      )}
    />
  )
}

/**
 * The negative start margin pulls the handle 8 towards the edge, so its 40 take up only 32 of the
 * row's width before the gap of 16.
 */
function PlaylistTabletDragHandle() {
  const color = useThemeColor(colorIds.secondaryText)
  return (
    <ReorderHandle testID="track_row_drag_handle" style={{ width: 40, height: 40, marginStart: -8 }}>
      <Icon name="dragHandle" size={40} style={{ color }} />
    </ReorderHandle>
  )
}

/**
 * The title may shrink and is cut with an ellipsis, so a long one gives way to the playing
 * indicator beside it and does not push it out.
 */
function TrackLines({ track, playlist, playlistItem, isAvailable }: PlaylistLine & { isAvailable: boolean }) {
  const s = useS()
  const state = useStateOf(track)
  // A track can stand in a playlist twice, so a matching track id is not enough: the playing item
  // must also belong to this playlist and this playlistItemId. Where the hook gives no state, the
  // indicator gets 'stopped'.
  const playState = useQueueStateWhile(
    ({ currentlyPlaying }) =>
      currentlyPlaying?.track.id === track.id &&
      isPlayingThisLine(currentlyPlaying, playlist.objectId, playlistItem.playlistItemId),
  )
  // Empty parts are dropped before joining, so a track with an artist but no album title reads as
  // the artist alone, without a dangling separator.
  const names = [artistSummaryString(state), listingTitle(state.album)].filter(Boolean)
  return (
    <View style={{ flex: 1 }}>
      <View style={{ flexDirection: 'row', alignItems: 'flex-end' }}>
        <PlayingIndicator state={playState ?? 'stopped'} padding={{ paddingEnd: 8, paddingBottom: 3 }} />
        <HighlightedBrowserBodyText
          bodyTextType="bodyText1"
          highlightValue
          text={state.title}
          standardColorId={isAvailable ? colorIds.title : colorIds.unavailableTitle}
          wrapText={false}
          overflowType="ellipsis"
          automationId="track_row_title"
          style={{ flexShrink: 1 }}
        />
      </View>
      <BodyText
        bodyTextType="bodyText2"
        colorId={isAvailable ? colorIds.secondaryText : colorIds.unavailableTitle}
        maxTextLines={1}
        overflowType="ellipsis"
      >
        {names.join(' · ')}
      </BodyText>
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: 8 }}>
        {!isAvailable && (
          <BodyText bodyTextType="bodyText3" colorId={colorIds.alert} maxTextLines={1}>
            {s.unavailable}
          </BodyText>
        )}
        <AlbumBadgeSet object={track} includedBadgeTypes={badgesIn.playlistTableLine} />
      </View>
    </View>
  )
}
