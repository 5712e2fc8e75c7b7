/*
 * Draws the playback bar at the foot of wide screens and lets the track be sought along its upper
 * edge. The content hook decides whether there is a bar at all and whether it holds the playback
 * row or the notice that nothing plays; both open the player when pressed. The seek line wraps
 * that content, so its touch area covers the row as well as the thin line. One seek state per
 * mounted line takes in the pointers and the player's progress, and the line and its thumb are
 * drawn from the fraction it holds.
 */
import { type ReactNode, useState } from 'react'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { AnimatedLoadingBar } from '#src/design_system/controls/indicators/loading_displays.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { useAppBackgroundColorType } from '#src/ui/backgrounds/app_background_color.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { useTextDirection } from '#src/ui/layout/text_direction.tsx'
import { usePlayQueueListener } from '#src/ui/play_state/play_queue_listening.tsx'
import { SignalPathQualityIndicator } from '#src/ui/sound/signal_path/signal_path_quality_indicator.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import { Resizing } from '#toolkit/views/resizing.ts'
import { Swapper } from '#toolkit/views/swapper.tsx'
import { TouchArea, type TouchPlace } from '#toolkit/views/touch_area.ts'
import { useCore } from '../core_scope.tsx'
import { ActiveTrackPagedBuilder } from './active_track_pager.tsx'
import { NothingPlaying, type NowPlayingBarProps, useNowPlayingContent } from './now_playing_bar.tsx'
import { NowPlayingBarRules } from './now_playing_bar_rules.ts'
import { NowPlayingRow } from './now_playing_row.tsx'
import { PlayQueueNavigationIcon, PlayQueuePlayStateIcon } from './queue/play_queue_icons.tsx'
import { tabletGlide } from './tablet_now_playing_page.tsx'
import { TabletSeekState } from './tablet_seek_state.ts'

export interface TabletFooterProps extends NowPlayingBarProps {
  /** Opens the player with what comes next. */
  showQueue: () => void
  /**
   * Goes on the outer view, which stays in the tree even when there is no content, unlike the bar
   * inside it.
   */
  automationId: string
}

/**
 * The keys are the values of useAppBackgroundColorType, so a new background type needs an entry
 * here.
 */
const surfaces = { standard: colorIds.dialogSurface, classical: colorIds.classicalBackground }
/**
 * Counts the seek line too: the swapped content gets 92 - 3 = 89. The bar itself takes its height
 * from the app's configuration, and any height beyond 92 shows as plain surface below the content.
 */
const contentHeight = 92

/** What plays now, at the foot of wide screens, with all that steers it. Its upper edge is a line to seek with. */
export function TabletFooter({
  showNowPlaying,
  showQueue,
  onVisibilityChange,
  automationId,
}: TabletFooterProps) {
  // The context's ref has to sit on the outer view, which is there with or without content.
  // hasContent builds or removes the whole bar, while showsPlaybackUi only swaps what is under the
  // seek line.
  const { context, hasContent, showsPlaybackUi } = useNowPlayingContent(onVisibilityChange)
  const { nowPlayingBarTotalHeight } = useAppUiConfiguration()
  const backgroundColor = useThemeColor(surfaces[useAppBackgroundColorType()])
  return (
    <UiLogPoint itemDescription="Now playing bar">
      <Resizing resizes="height" anchor="bottomCenter" motion={tabletGlide}>
        <View ref={context.ref} testID={automationId}>
          {hasContent && (
            <View
              testID="nowplaying_bar"
              motion={tabletGlide}
              style={{ height: nowPlayingBarTotalHeight, backgroundColor }}
            >
              <TabletSeekLine>
                <Swapper
                  alignment="fill"
                  transition={{ away: { opacity: 0 }, ...tabletGlide }}
                  style={{ height: contentHeight - lineHeight }}
                >
                  {showsPlaybackUi ? (
                    <PlaybackRow key="playback" showNowPlaying={showNowPlaying} showQueue={showQueue} />
                  ) : (
                    <Pressable
                      key="nothing"
                      testID="tablet_footer_nothing_playing"
                      onPress={showNowPlaying}
                      style={{ flex: 1 }}
                    >
                      <NothingPlaying />
                    </Pressable>
                  )}
                </Swapper>
              </TabletSeekLine>
            </View>
          )}
        </View>
      </Resizing>
    </UiLogPoint>
  )
}

/**
 * The pressable part with the track and the signal light takes whatever width the buttons leave.
 * The buttons are its siblings, not its children, so a tap on them doesn't open the player as
 * well.
 */
function PlaybackRow({ showNowPlaying, showQueue }: Pick<TabletFooterProps, 'showNowPlaying' | 'showQueue'>) {
  const s = useS()
  const { pageMargin } = useAppUiConfiguration()
  const window = useWindow()
  // Until the window is known the narrower limit holds. The track pager may grow to 418 + 60 = 478
  // in landscape and 407 + 60 = 467 otherwise, where 60 equals the image of 48 and its spacing of
  // 12.
  const isLandscape = window !== undefined && window.width > window.height
  // The disc has the colour of the other icons and its symbol that of the background, so play and
  // pause appear cut out of it. The symbol's 22 and twice its padding of 13 make 48, so the whole
  // disc can be hit.
  const circle = useThemeColor(colorIds.objectIcon)
  // An icon of 26 with 9 around it makes a target of 44. The row's end padding is less by the same
  // 9, so that the last icon, not its invisible padding, keeps to the page margin; a margin under
  // 9 gives 0. Change both together.
  const skip = { iconSize: 26, hitAreaPadding: { padding: 9 } }
  return (
    <View
      style={{
        flex: 1,
        flexDirection: 'row',
        alignItems: 'center',
        paddingStart: pageMargin,
        paddingEnd: Math.max(0, pageMargin - 9),
      }}
    >
      <Pressable
        accessibilityRole="button"
        accessibilityHint={s.nowPlaying}
        onPress={showNowPlaying}
        style={{ flex: 1, alignSelf: 'stretch', flexDirection: 'row', alignItems: 'center', gap: 4 }}
      >
        <ActiveTrackPagedBuilder
          testID="nowplaying_bar_track_pager"
          style={{ flex: 1, height: 56, maxWidth: (isLandscape ? 418 : 407) + 60 }}
          builder={item => (
            <View style={{ flex: 1 }}>
              <NowPlayingRow
                item={item}
                imageSize={48}
                imageSpacing={12}
                textType="bodyText2"
                textOverflow="ellipsis"
              />
            </View>
          )}
        />
        <View style={{ width: 44, height: 44, alignItems: 'center', justifyContent: 'center' }}>
          <SignalPathQualityIndicator displayType="lightOnly" automationId="tablet_footer_signal_path" />
        </View>
      </Pressable>
      <InteractiveIcon
        icon="queue"
        size={24}
        hitAreaPadding={{ padding: 10 }}
        defaultColorId={colorIds.objectIcon}
        automationId="tablet_footer_queue"
        accessibilityLabel={s.queue}
        onTap={showQueue}
        style={{ marginEnd: 4 }}
      />
      <PlayQueueNavigationIcon {...skip} iconType="previous" automationId="tablet_footer_previous" />
      <View
        style={{
          width: 48,
          height: 48,
          marginHorizontal: 16,
          borderRadius: 24,
          alignItems: 'center',
          justifyContent: 'center',
          backgroundColor: circle,
        }}
      >
        <PlayQueuePlayStateIcon
          iconSize={22}
          hitAreaPadding={{ padding: 13 }}
          defaultColorId={colorIds.background}
          activatedColorId={colorIds.background}
          loadingIndicatorColorId={colorIds.background}
          automationId="nowplaying_bar_play_pause"
        />
      </View>
      <PlayQueueNavigationIcon {...skip} iconType="next" automationId="tablet_footer_next" />
    </View>
  )
}

// — The line along the upper edge —

const lineHeight = 3
/**
 * Four times as thick as the line, the thumb is centred on it by a top of (3 - 12) / 2 = -4.5. It
 * is drawn outside the clipped view of the line, which would cut it off. Its negative start margin
 * grows with the fraction, 0 at the start, -6 halfway and -12 at the end, so it never sticks out
 * at either side.
 */
const thumbSize = 12

/** How far the track has come, above what it is dragged over to go elsewhere. */
function TabletSeekLine({ children }: { children: ReactNode }) {
  const { transport } = useCore()
  // Made once per mounted line, since it has to remember pointers and an unfinished drag from one
  // render to the next. The listener below passes it the player's progress along with the track,
  // and skips reports without one.
  const [seek] = useState(() => new TabletSeekState(transport))
  usePlayQueueListener({
    onPlayQueueChange: () => true,
    onSeekChange: (_, track) => {
      if (track) seek.follow(track)
    },
  })
  useListenable(seek)
  const isLeftToRight = useTextDirection() === 'ltr'
  const color = useThemeColor(colorIds.accent)
  const trackColor = useThemeColor(colorIds.flatSliderInactiveTrack)
  // A line that can't be sought loses its drag axis and its thumb, but pointers are still reported
  // to the state, which therefore knows of fingers that were already down.
  const { isSeekable, fraction } = seek
  // Turns a place into a fraction of the track, counted from the side where reading starts: x =
  // 250 of 1000 is 0.25 from left to right and 0.75 from right to left. Without the check, a width
  // of 0 would lead to a division by zero.
  const drag = ({ x, width }: TouchPlace) => {
    const part = width > 0 ? x / width : 0
    seek.dragTo(isLeftToRight ? part : 1 - part)
  }
  return (
    <TouchArea
      testID="tablet_footer_seek"
      dragAxis={isSeekable ? 'horizontal' : undefined}
      dragEdge={44}
      onTouchDown={({ pointer }) => seek.touch(pointer)}
      onTouchUp={({ pointer }) => seek.leave(pointer)}
      onTouchCancel={({ pointer }) => seek.interrupt(pointer)}
      onDragStart={drag}
      onDrag={drag}
      onDragEnd={() => seek.endDrag()}
      onDragCancel={() => seek.cancelDrag()}
    >
      <View style={{ height: lineHeight, overflow: 'hidden', backgroundColor: trackColor }}>
        <AnimatedLoadingBar
          isLoading={transport.playQueue.state === 'loading'}
          progress={fraction}
          minWidth={NowPlayingBarRules.showsPlaybackUi(transport) ? 8 : 0}
        />
      </View>
      {children}
      {isSeekable && (
        <View
          pointerEvents="none"
          style={{
            position: 'absolute',
            top: (lineHeight - thumbSize) / 2,
            start: `${100 * fraction}%`,
            marginStart: -thumbSize * fraction,
            width: thumbSize,
            height: thumbSize,
            borderRadius: thumbSize / 2,
            backgroundColor: color,
          }}
        />
      )}
    </TouchArea>
  )
}
