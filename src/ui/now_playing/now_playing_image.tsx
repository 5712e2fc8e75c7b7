import { RoundProgressIndicator } from '#src/design_system/controls/indicators/round_progress_indicator.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { useThemeMotion } from '#src/design_system/themes/theme.tsx'
import type { AlbumLite } from '#src/records/album_records.ts'
import type { Station } from '#src/records/live_radio.ts'
import type { TransportTrack } from '#src/transport/tracks/transport_track.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { AlbumImage, type PlaceholderImageCacheUse } from '#src/ui/objects/albums/album_image.tsx'
import { StationTileImage } from '#src/ui/objects/discoveries/station_views.tsx'
import { ShowCard } from '#src/ui/objects/shows/show_card.tsx'
import { usePlayQueueListener } from '#src/ui/play_state/play_queue_listening.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import { Swapper } from '#toolkit/views/swapper.tsx'

export interface NowPlayingImageProps {
  /** Without one it is the station that plays. */
  track?: TransportTrack | undefined
  /** Of the square; without it the picture is as large as there is room. */
  size?: number
  /** What may stand in while the picture loads. */
  placeholderCacheUse?: PlaceholderImageCacheUse
  /** Steps back while music is on its way. */
  showsLoadingIndicator?: boolean
}

/** What stands for what plays: a cover, the card of a live show or the sign of a station. */
export function NowPlayingImage({
  track,
  size,
  placeholderCacheUse = 'forceLowResPlaceholder',
  showsLoadingIndicator = false,
}: NowPlayingImageProps) {
  const { transport } = useCore()
  usePlayQueueListener({ changeMask: ['state'], onPlayQueueChange: () => showsLoadingIndicator })
  const isLoading = showsLoadingIndicator && transport.playQueue.state === 'loading'
  const fade = useThemeMotion('generalWidgetSwap')
  const shrink = useThemeMotion('slowGeneralWidgetSwap')
  const look = { size, placeholderCacheUse }
  const station = transport.currentStationInfo?.station
  const scale = isLoading && size ? (size - (size > 64 ? 16 : 8)) / size : 1
  return (
    <UiLogPoint itemDescription="Now Playing Image">
      <View style={size === undefined ? { flex: 1, alignSelf: 'stretch' } : { width: size, height: size }}>
        <View motion={shrink} style={{ flex: 1, opacity: isLoading ? 0.3 : 1, transform: [{ scale }] }}>
          {track ? <TrackPicture track={track} {...look} /> : <Faded {...look} station={station} />}
        </View>
        {showsLoadingIndicator && (
          <View
            pointerEvents="none"
            accessibilityHidden={!isLoading}
            motion={fade}
            style={[overlay, { opacity: isLoading ? 1 : 0 }]}
          >
            {isLoading && <RoundProgressIndicator color="#2c2c2e" style={{ width: 20 }} />}
          </View>
        )}
      </View>
    </UiLogPoint>
  )
}

const overlay = {
  position: 'absolute',
  top: 0,
  bottom: 0,
  start: 0,
  end: 0,
  alignItems: 'center',
  justifyContent: 'center',
} as const

type Look = Pick<NowPlayingImageProps, 'size' | 'placeholderCacheUse'>

const TrackPicture = ({ track, ...look }: Look & { track: TransportTrack }) => (
  <Faded {...look} album={useStateOf(track.track, ({ album }) => album)} />
)

/** Tracks of one album leave its picture as it is. */
function Faded({ album, station, ...look }: Look & { album?: AlbumLite; station?: Station | undefined }) {
  const { duration } = useThemeMotion('generalWidgetSwap')
  return (
    <Swapper
      alignment="fill"
      transition={{ away: { opacity: 0 }, duration, curve: 'linear' }}
      style={{ flex: 1 }}
    >
      <View key={album?.imageUri ?? station?.imageUri ?? ''} style={{ flex: 1 }}>
        {station ? (
          <StationTileImage {...look} station={station} />
        ) : album?.showData ? (
          <ShowCard imageUri={album.imageUri} size={look.size} />
        ) : (
          <AlbumImage {...look} album={album} />
        )}
      </View>
    </Swapper>
  )
}

export interface ImageRoom {
  /** What there is around the picture. */
  width: number
  height: number
  /** At both sides together. */
  horizontalPadding: number
  screen: { width: number; height: number }
  isSmallScreen: boolean
  isWideScreen: boolean
}

/** Of the square picture in the player. */
export function resolveNowPlayingImageSide({
  width,
  height,
  horizontalPadding,
  screen,
  isSmallScreen,
  isWideScreen,
}: ImageRoom): number {
  const most = screen.height * (isSmallScreen ? 0.37 : 0.43)
  if (isWideScreen)
    return Math.min(Number.isFinite(width) ? width : most, Number.isFinite(height) ? height : most)
  const usable = screen.width - horizontalPadding
  // The wider the screen for its height, the more room the controls below need.
  return usable > most ? most * (most / usable) : usable
}
