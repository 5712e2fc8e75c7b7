/*
 * Shows a single track as a tile for carousels that mix it with other things, and plays it on a
 * tap. The tile knows just an id, so picture and caption each wait for the track on their own, and
 * the tap reads it once more when it is needed. All three may fetch it on demand. The caption
 * follows the track and the play queue, and it adapts to a compact setting inherited from the
 * surroundings.
 */
import { unawaited } from '#common/failures.ts'
import type { Core } from '#src/core/core.ts'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useColorTheme } from '#src/design_system/themes/main_theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { Track } from '#src/library/objects/track.ts'
import { latestWish } from '#src/library/play_requests/latest_wish.ts'
import { PlayRequestManager } from '#src/library/play_requests/play_request_manager.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { QueueStateBuilder } from '#src/ui/play_state/play_queue_listening.tsx'
import { compactTileCaptionsKey } from '#src/ui/sections/compact_tile_captions.ts'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { CarouselTile, type CarouselTileOptions } from '../carousel_tile.tsx'
import { CoreObjectWidget } from '../core_object_widget.tsx'
import { GenericTrackImage } from '../generic_images.tsx'
import { PlayingIndicator } from './playing_indicator.tsx'
import { TrackRowActions } from './track_actions.ts'
import { TrackTileImage } from './track_image.tsx'

/** Plays the track now, asking the server for it where the phone doesn't know it. */
export function playTrackOfTile(core: Core, trackId: string): void {
  // Handed to `latestWish`, which supplies the question whether this wish still counts.
  const play = async (isWanted: () => boolean) => {
    // May take a while when the track has to be fetched, and in that time the user can have asked
    // for something else.
    const track = await core.objects.readObject('track', trackId, { fetchOnDemand: true })
    // The wish is checked after the read and not before it, or a slow answer could replace what
    // was chosen in the meantime. If no track is found, nothing happens and the queue stays as it
    // is.
    if (track && isWanted()) new PlayRequestManager(core).playTracks('playNow', [{ track }])
  }
  // The caller gets nothing to wait for: a tap handler returns at once, and the label says what
  // was being done.
  unawaited(latestWish(play, undefined), 'playing a track')
}

export interface TrackTileProps extends CarouselTileOptions {
  trackId: string
}

/** A track among albums and other things. A tap plays it. */
export function TrackTile({ trackId, automationId = 'track_tile', ...tile }: TrackTileProps) {
  const core = useCore()
  const s = useS()
  // Tap and long press work with the id alone, so neither is held back until picture and caption
  // have been read. While the track is on its way a generic picture fills the tile, but the
  // caption names no placeholder of its own.
  return (
    <CarouselTile
      {...tile}
      automationId={automationId}
      typeText={s.track}
      itemDescription={`Track tile (${trackId})`}
      image={
        <CoreObjectWidget
          type="track"
          objectId={trackId}
          fetchOnDemand
          loadingBuilder={() => <GenericTrackImage />}
          builder={track => <TrackTileImage track={track} size={tile.size} hasBadges />}
        />
      }
      caption={
        <CoreObjectWidget
          type="track"
          objectId={trackId}
          fetchOnDemand
          builder={track => <Caption track={track} automationId={automationId} />}
        />
      }
      onTap={() => playTrackOfTile(core, trackId)}
      onLongPress={context => TrackRowActions.showMenu(context, core, trackId)}
    />
  )
}

/**
 * The title with the playing indicator before it, and below it the album's artist and title on one
 * line. Its ids are derived from that of the tile.
 */
function Caption({ track, automationId }: { track: Track; automationId: string }) {
  const { title, album } = useStateOf(track)
  // The presence of the key decides, not its value: anything but undefined makes the caption
  // compact. The title then no longer wraps, and the second line ends in an ellipsis instead of
  // fading out.
  const isCompact = useInherited(compactTileCaptionsKey) !== undefined
  // The indicator is given a fixed colour for light and for dark themes, in place of one looked up
  // by id as the texts have it.
  const { brightness } = useColorTheme()
  return (
    <>
      <View style={{ flexDirection: 'row', alignItems: 'flex-start', maxWidth: '100%' }}>
        <QueueStateBuilder
          track={track}
          builder={state => (
            <PlayingIndicator
              state={state}
              padding={{ paddingTop: 2, paddingEnd: 8 }}
              color={brightness === 'light' ? '#2c2c2e' : '#ffffff'}
            />
          )}
        />
        <BodyText
          bodyTextType="bodyText1"
          highlightValue
          colorId={colorIds.sectionTitle}
          wrapText={!isCompact}
          maxTextLines={isCompact ? 2 : 4}
          overflowType="ellipsis"
          automationId={derivedAutomationId(automationId, 'title')}
          style={{ flexShrink: 1 }}
        >
          {title}
        </BodyText>
      </View>
      <BodyText
        bodyTextType="bodyText2"
        colorId={colorIds.sectionTitle}
        wrapText={false}
        overflowType={isCompact ? 'ellipsis' : 'fade'}
        automationId={derivedAutomationId(automationId, 'subtitle')}
        style={{ maxWidth: '100%' }}
      >
        {`${album.albumArtist} · ${album.title}`}
      </BodyText>
    </>
  )
}
