/*
 * Lists the songs of a live show under their sets and starts playback from the one that is tapped.
 * The track ids come from the cubit's state; the show and its tracks are then looked up by id and
 * handed to the sets. A choice in the set filter goes to the cubit and comes back as new state,
 * which decides what is seen. What is played doesn't depend on it, as each row carries the rest of
 * the whole show from its own place.
 */
import { PrimaryPopUpMenuButton } from '#src/design_system/controls/menus/popup_menus.tsx'
import { BodyText, SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { TrackDetails } from '#src/design_system/controls/tracks/track_details.tsx'
import { UiLogPointBuilder } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { badgesIn } from '#src/library/display/album_badges.ts'
import { DurationDisplayFormatter } from '#src/library/display/duration_display_formatter.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { LiveShowSet } from '#src/records/album_records.ts'
import { ContextMenuButton } from '#src/ui/menus/context_menu_button.tsx'
import { LiveShowTrackMenu } from '#src/ui/menus/object_menus.ts'
import { AlbumBadgeSet } from '#src/ui/objects/album_badge_set.tsx'
import { CoreObjectsWidget, CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import { PlayingIndicator } from '#src/ui/objects/tracks/playing_indicator.tsx'
import { QueueStateBuilder } from '#src/ui/play_state/play_queue_listening.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import type { LiveShowTracksCubit } from './show_page_state.ts'

export interface LiveShowTracksProps {
  albumId: string
  tracks: LiveShowTracksCubit
}

/** What was played, set by set. A tap plays on from there to the end of the show. */
export function LiveShowTracks({ albumId, tracks }: LiveShowTracksProps) {
  const { allTrackIds } = useStateOf(tracks)
  // A song played twice has its id here once: ['a', 'b', 'a'] asks for 'a' and 'b'. Sets relies on
  // it, as it uses track ids as keys and a track's place in this list as the start of what is
  // played.
  return (
    <CoreObjectWidget
      type="album"
      objectId={albumId}
      builder={show => (
        <CoreObjectsWidget
          type="track"
          objectIds={[...new Set(allTrackIds)]}
          leavesOutMissing
          builder={all => <Sets show={show} all={all} tracks={tracks} />}
        />
      )}
    />
  )
}

interface SetsProps extends Pick<LiveShowTracksProps, 'tracks'> {
  show: Album
  /** The tracks of the whole show, as far as the phone has them. */
  all: readonly Track[]
}

function Sets({ show, all, tracks }: SetsProps) {
  const s = useS()
  const { allSets, sets, selectedSet } = useStateOf(tracks)
  // Must stay below the hooks, which have to run in the same order each time.
  if (all.length === 0) return null
  // Counted on allSets and not on sets, so that the menu and the headers stay when a single set is
  // chosen, and with them the way back to the others.
  const hasSeveral = allSets.length > 1
  // Sets may share a name, which the menu then offers once: 'Set 1', 'Encore', 'Encore' make two
  // entries after the one for all sets.
  const names = [...new Set(allSets.map(({ setName }) => setName))]
  return (
    <View style={{ paddingBottom: 40, gap: 24 }}>
      {hasSeveral && (
        <View style={{ flexDirection: 'row', paddingHorizontal: 16 }}>
          <PrimaryPopUpMenuButton
            automationId="live_show_set_filter"
            selectedItemIdentifier={selectedSet}
            menuItems={[
              { identifier: '', title: s.allSets },
              ...names.map(name => ({ identifier: name, title: name })),
            ]}
            choiceHandler={name => {
              tracks.selectSet(name)
              return name
            }}
          />
        </View>
      )}
      {sets.map((set, index) => {
        // Rows are picked from all and not from set.tracks, so they follow the order of all, and a
        // track that the phone lacks has no row.
        const ids = new Set(set.tracks.map(({ trackId }) => trackId))
        // The place counts through the whole show. With all as a, b, c, d and a set of c and d,
        // the row of c has place 2 and plays c, d; that of b plays b, c, d, on into the next set
        // even if that is filtered out. A track found in two sets has a row in both, each starting
        // from the same place.
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: sets may share a name
          <View key={`${set.setName} ${index}`}>
            {hasSeveral && <SetHeader set={set} />}
            {all.map(
              (track, place) =>
                ids.has(track.id) && (
                  <TrackRow key={track.id} show={show} track={track} fromHere={all.slice(place)} />
                ),
            )}
          </View>
        )
      })}
    </View>
  )
}

/**
 * Count and length are those that the set's record states, not sums over the rows, so they may
 * exceed what is listed when tracks are missing.
 */
function SetHeader({ set: { setName, trackCount, lengthSeconds } }: { set: LiveShowSet }) {
  const s = useS()
  const context = useViewContext()
  const borderColor = useThemeColor(colorIds.separator)
  const length = DurationDisplayFormatter.ofSeconds(lengthSeconds).shortDurationPhrase(context)
  // Only the name may shrink: a long one gives way, so that count and length keep their room.
  return (
    <View
      style={{
        flexDirection: 'row',
        alignItems: 'baseline',
        justifyContent: 'space-between',
        gap: 16,
        marginHorizontal: 16,
        paddingBottom: 8,
        borderBottomWidth: 1,
        borderColor,
      }}
    >
      <SerifHeadingText
        headingType="heading4"
        automationId="live_show_set_header_title"
        style={{ flexShrink: 1 }}
      >
        {setName}
      </SerifHeadingText>
      <BodyText
        bodyTextType="bodyText3"
        colorId={colorIds.caption}
        wrapText={false}
        automationId="live_show_set_header_subtitle"
        style={{ flexShrink: 0 }}
      >
        {`${s.xSongs(trackCount)}, ${length}`}
      </BodyText>
    </View>
  )
}

interface TrackRowProps {
  show: Album
  track: Track
  /** It and what follows in the show, whatever sets are seen. */
  fromHere: readonly Track[]
}

function TrackRow({ show, track, fromHere }: TrackRowProps) {
  const title = useStateOf(track, state => state.title)
  // Takes the context of the row's log point, which exists only inside the builder below; the
  // button and the long press share it. The page is the show's already, so the menu does without
  // the way there.
  const showMenu = (context: ViewContext) =>
    LiveShowTrackMenu.show(context, track, { displayGoToShowItem: false })
  return (
    <UiLogPointBuilder
      itemDescription={`Track Row (${title}/${track.id})`}
      builder={context => (
        <TrackDetails
          automationId="live_show_track_row"
          type="singleTrackRepresentation"
          leadingPadding={16}
          detailsLine={
            <View style={{ flexDirection: 'row', alignItems: 'flex-end', paddingVertical: 12 }}>
              <QueueStateBuilder
                track={track}
                builder={state => (
                  <PlayingIndicator state={state} padding={{ paddingEnd: 8, paddingBottom: 3 }} />
                )}
              />
              <BodyText
                bodyTextType="bodyText1"
                highlightValue
                automationId="live_show_track_row_title"
                style={{ flex: 1 }}
              >
                {title}
              </BodyText>
              <AlbumBadgeSet
                object={track}
                includedBadgeTypes={badgesIn.albumTrack}
                style={{ marginStart: 8, paddingBottom: 3 }}
              />
            </View>
          }
          trailingWidget={
            <ContextMenuButton automationId="live_show_track_row_more" onTap={() => showMenu(context)} />
          }
          onTap={() => show.play('playNow', fromHere, { playRequestContextHint: 'leadingExplicitGrouped' })}
          onLongPress={() => showMenu(context)}
        />
      )}
    />
  )
}
