/*
 * Shows what plays in a bar above the navigation of phones, and holds the hook that tells its
 * users whether there is anything to show. Player and radio state goes through NowPlayingBarRules,
 * whose two answers choose between no content, a line saying that nothing plays, and a row of
 * pageable tracks with a play button. LoadingBar beneath them has a queue listener of its own and
 * reads the transport as it renders.
 */
import { useEffect, useRef } from 'react'
import { AnimatedLoadingBar } from '#src/design_system/controls/indicators/loading_displays.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { useAppBackgroundColor } from '#src/ui/backgrounds/app_background_color.tsx'
import { AnimatedSlideContentSwapper } from '#src/ui/layout/animated_visibility.tsx'
import { usePlayer, usePlayQueueListener } from '#src/ui/play_state/play_queue_listening.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import { useCore } from '../core_scope.tsx'
import { ActiveTrackPagedBuilder } from './active_track_pager.tsx'
import { NowPlayingBarRules, playedFraction } from './now_playing_bar_rules.ts'
import { NowPlayingRow } from './now_playing_row.tsx'
import { PlayQueuePlayStateIcon } from './queue/play_queue_icons.tsx'

export interface NowPlayingBarProps {
  /** Opens the player. */
  showNowPlaying: () => void
  /** Told at first, and after whatever may change it. */
  onVisibilityChange: (isVisible: boolean) => void
}

/** What the bar of phones and the footer of tablets go by. */
export function useNowPlayingContent(onVisibilityChange: (hasContent: boolean) => void) {
  const context = useViewContext()
  // Both rules below read tarnRadio.sessionStarting, which belongs to the radio, so the radio is
  // followed in its own right.
  useListenable(useCore().transport.tarnRadio)
  // Not used for drawing: it is here so that the effect below runs again when the queue's
  // readiness changes, even if hasContent stays the same.
  const readyState = usePlayer(({ playQueue }) => playQueue.readyState)
  const hasContent = usePlayer(NowPlayingBarRules.hasNowPlayingContent)
  // Each condition of this rule is also one of hasNowPlayingContent, so this is never true while
  // hasContent is false.
  const showsPlaybackUi = usePlayer(NowPlayingBarRules.showsPlaybackUi)
  // Callers may pass a new function with every render, as NowPlayingBar does. The ref keeps the
  // newest one within the effect's reach; as a dependency it would cause a report after each of
  // those renders.
  const latest = useRef(onVisibilityChange)
  latest.current = onVisibilityChange
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever hears of it wants to know when the queue is there, too
  useEffect(() => {
    // The callback may change state further up, so it waits until the frame is done. The ref is
    // read only then, which gives the callback of the latest render by that time.
    context.afterFrame(() => latest.current(hasContent))
  }, [context, readyState, hasContent])
  return { context, hasContent, showsPlaybackUi }
}

/** So much of the bar is there to be tapped; above that it only lets the page fade. */
const contentHeight = 48

/** What plays now, above the navigation of phones. A swipe plays the next track. */
export function NowPlayingBar({ showNowPlaying, onVisibilityChange }: NowPlayingBarProps) {
  const s = useS()
  // The page fades behind it whether something plays or not.
  const { context, hasContent, showsPlaybackUi } = useNowPlayingContent(() => onVisibilityChange(true))
  const { color } = useAppBackgroundColor()
  const height = showsPlaybackUi ? 86 : 64
  // Percentage up to which the gradient is solid; the upper 40 or 48 fade out. With playback that
  // is 100 * (86 - 40) / 86, about 53.5%, otherwise 100 * (64 - 48) / 64 = 25%.
  const opaqueTo = (100 * (height - (showsPlaybackUi ? 40 : 48))) / height
  return (
    <UiLogPoint itemDescription="Now playing bar">
      <View ref={context.ref} pointerEvents="box-none" style={{ justifyContent: 'flex-end' }}>
        <View
          pointerEvents="none"
          style={{
            position: 'absolute',
            bottom: 0,
            start: 0,
            end: 0,
            height,
            // Where the system forces its colours, there are no gradients.
            backgroundColor: 'var(--forced-ground)',
            backgroundImage: `linear-gradient(to top, ${color} ${opaqueTo}%, transparent)`,
          }}
        />
        <AnimatedSlideContentSwapper>
          {hasContent && (
            <Pressable
              key="content"
              testID="nowplaying_bar"
              accessibilityRole="button"
              accessibilityHint={s.nowPlaying}
              onPress={showNowPlaying}
              style={{ height: contentHeight }}
            >
              <AnimatedSlideContentSwapper style={{ height: contentHeight - 4 }}>
                {showsPlaybackUi ? <PlaybackRow key="playback" /> : <NothingPlaying key="nothing" />}
              </AnimatedSlideContentSwapper>
              <LoadingBar />
            </Pressable>
          )}
        </AnimatedSlideContentSwapper>
      </View>
    </UiLogPoint>
  )
}

/**
 * The height of 44 fits the swapper around it, which is contentHeight - 4; less 4 of padding, 40
 * remain for the picture. The mask fades 16 at both edges, so that pages slide in and out softly,
 * and the padding of 16 in each page keeps a resting picture clear of that fade.
 */
const PlaybackRow = () => (
  <View style={{ flexDirection: 'row', height: 44, paddingBottom: 4, paddingEnd: 5 }}>
    <ActiveTrackPagedBuilder
      testID="nowplaying_bar_track_pager"
      style={{
        flex: 1,
        minWidth: 0,
        height: 40,
        maskImage: 'linear-gradient(90deg, transparent, #000 16px calc(100% - 16px), transparent)',
      }}
      builder={item => (
        <View style={{ flex: 1, height: 40, paddingStart: 16 }}>
          <NowPlayingRow
            item={item}
            imageSize={40}
            imageSpacing={8}
            textType="bodyText3"
            textOverflow="fade"
            showsLoadingIndicator
          />
        </View>
      )}
    />
    <View style={{ width: 48, alignItems: 'center', justifyContent: 'center' }}>
      <PlayQueuePlayStateIcon
        hitAreaPadding={{ paddingStart: 16, paddingEnd: 8, paddingVertical: 8 }}
        automationId="nowplaying_bar_play_pause"
      />
    </View>
  </View>
)

/**
 * In the bar this shows in just one case: the queue has entries, but no track is current, no
 * station plays and no radio is starting. That is the only state in which the two rules differ.
 */
export const NothingPlaying = () => (
  <View style={{ flex: 1, alignItems: 'center', justifyContent: 'center' }}>
    <BodyText bodyTextType="bodyText3" highlightValue>
      {useS().nothingPlaying}
    </BodyText>
  </View>
)

/** How far the track has come. */
function LoadingBar() {
  const { transport } = useCore()
  const { color } = useAppBackgroundColor()
  usePlayQueueListener({
    changeMask: ['state', 'currentlyPlaying'],
    // State, position and duration are read from the transport during rendering, so the callbacks
    // have no work of their own and only answer true to have the line drawn again.
    onPlayQueueChange: () => true,
    onReadyStateChange: () => true,
    onSeekChange: () => true,
  })
  // While something plays the filled part is at least 8 wide, so a track shows up from its very
  // start; otherwise that minimum is 0 and the line can be empty.
  return (
    <View style={{ height: 3, borderRadius: 1.5, backgroundColor: color, paddingHorizontal: 16 }}>
      <View
        style={{
          height: 2,
          overflow: 'hidden',
          backgroundColor: useThemeColor(colorIds.flatSliderInactiveTrack),
        }}
      >
        <AnimatedLoadingBar
          isLoading={transport.playQueue.state === 'loading'}
          progress={playedFraction(transport)}
          minWidth={NowPlayingBarRules.showsPlaybackUi(transport) ? 8 : 0}
        />
      </View>
    </View>
  )
}
