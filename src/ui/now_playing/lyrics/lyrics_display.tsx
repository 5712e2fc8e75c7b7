/*
 * Draws the words of the playing track in an area whose edges fade out. The container owns a
 * LyricsState and passes queue and seek changes on to it; that state decides what is shown, and
 * Content draws it anew at each notification. Timed lines add a second loop: the page reports
 * where the current line stands, LyricsScroll moves the list there, and the list's own scrolling
 * is reported back so that a user who scrolls away is left alone. Order matters at the end, since
 * the words may be cleared only after they have faded.
 */
import { Fragment, memo, useEffect, useMemo, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { ZoomVisibilityPrimaryButton } from '#src/design_system/controls/buttons/composed_buttons.tsx'
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { BodyText, HeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor, useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { OscillatingPointsLoadingIndicator } from '#src/ui/controls/loading_indicators.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { usePlayQueueListener } from '#src/ui/play_state/play_queue_listening.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { NotificationListener, useInherited } from '#toolkit/tree/inherited.tsx'
import { screenKey } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { type AvailableSize, Measured } from '#toolkit/views/measured.tsx'
import { Moving } from '#toolkit/views/moving.tsx'
import { Icon } from '#toolkit/views/picture.tsx'
import { ScrollPlace } from '#toolkit/views/scroll_place.tsx'
import { ScrollNotification, ScrollView } from '#toolkit/views/scroll_view.tsx'
import type { LrcLine } from './lyrics_lines.ts'
import { LyricsScroll } from './lyrics_scroll.ts'
import { LyricsState } from './lyrics_state.ts'

/** Lines grow so far to each side under the pointer. */
const overhang = 8
/** The first and the last pixels fade out. While the whole fades, these parts grow from the middle. */
const edge = 'calc(50% + (32px - 50%) * var(--progress))'
/**
 * The opacity follows the progress as well. At 0 the edges meet in the middle and the black is
 * clear, so nothing shows; at 1 each edge is 32px. Half way, in a box 400px high, an edge is 200 +
 * (32 - 200) * 0.5 = 116px.
 */
const black = 'rgb(0 0 0 / var(--progress))'
const fadingEdges = `linear-gradient(transparent, ${black} ${edge}, ${black} calc(100% - ${edge}), transparent)`

/** The words of the playing track, which fade in and out. Where their times are known, they go along with the music. */
export function LyricsDisplayContainer({ isEnabled }: { isEnabled: boolean }) {
  const core = useCore()
  // One state for each core. The cleanup below cancels its timer and gives up its hold on the
  // screen, so a state that is replaced or unmounted doesn't go on working.
  const state = useMemo(() => new LyricsState(core), [core])
  useEffect(() => () => state.dispose(), [state])
  // The setter starts a request and notifies, which doesn't belong in a render. Setting the same
  // value again does nothing.
  useEffect(() => {
    state.isEnabled = isEnabled
  }, [state, isEnabled])
  // A change of the queue loads anew if the track is another one; otherwise, as after a pause, it
  // just sets the current line and its timer again. Seeking never loads.
  usePlayQueueListener({
    onPlayQueueChange: () => state.followTrack(),
    onSeekChange: () => state.followPosition(),
  })
  // The progress starts from 0, so lyrics that are enabled from the beginning fade in too. When a
  // movement ends, the state is cleared only if they are switched off: clearing it earlier would
  // take the words away in the middle of the fade.
  const motion = useThemeMotion('generalColorTransition')
  return (
    <UiLogPoint sectionName="Lyrics">
      <Moving
        testID="lyrics"
        accessibilityHidden={!isEnabled}
        pointerEvents={isEnabled ? 'auto' : 'none'}
        motion={{ ...motion, from: { progress: 0 } }}
        onMoved={() => isEnabled || state.clear()}
        style={{
          flex: 1,
          marginHorizontal: -overhang,
          progress: isEnabled ? 1 : 0,
          maskImage: fadingEdges,
        }}
      >
        <Measured style={{ flex: 1 }}>{room => <Content state={state} room={room} />}</Measured>
      </Moving>
    </UiLogPoint>
  )
}

/**
 * The key is the type, so a change of type cross-fades, while new lines of the same type would be
 * put in place. Another track goes through `loading` or `none` first. For `nothing`, the view
 * stays empty.
 */
function Content({ state, room }: { state: LyricsState; room: AvailableSize }) {
  useListenable(state)
  const { shown } = state
  return (
    <CrossFadeSwitcher rate="slow" passesConstraintsThrough style={{ flex: 1 }}>
      <View key={shown.type} style={{ flex: 1, justifyContent: 'center' }}>
        {shown.type === 'loading' && (
          <OscillatingPointsLoadingIndicator colorId={colorIds.primaryText} baseOpacity={1} width={100} />
        )}
        {(shown.type === 'none' || shown.type === 'failure') && (
          <NoLyrics hasFailed={shown.type === 'failure'} />
        )}
        {shown.type === 'standard' && (
          <ScrollView
            testID="lyrics_scroll"
            style={{ flex: 1 }}
            contentContainerStyle={{ paddingVertical: 16, paddingHorizontal: overhang }}
          >
            <HeadingText headingType="heading2" scaleFactor={0.86} lineHeightScaleFactor={1.25}>
              {shown.text}
            </HeadingText>
          </ScrollView>
        )}
        {shown.type === 'timecode' && <TimedLyrics state={state} lines={shown.lines} room={room} />}
      </View>
    </CrossFadeSwitcher>
  )
}

/**
 * Stands for two types, a track without lyrics and a failed request, which differ just in the
 * text.
 */
function NoLyrics({ hasFailed }: { hasFailed: boolean }) {
  const s = useS()
  return (
    <View style={{ alignItems: 'center' }}>
      <Icon name="lyrics" size={50} style={{ color: useThemeColor(colorIds.secondaryText) }} />
      <BodyText bodyTextType="bodyText2" alignment="center" style={{ maxWidth: 210 }}>
        {hasFailed ? s.failedLoadingLyrics : s.noLyricsAvailableForThisTrack}
      </BodyText>
    </View>
  )
}

const gap = 8
/** The current line stands so far above the middle. */
const aboveMiddle = 15

interface TimedLyricsProps {
  state: LyricsState
  lines: readonly LrcLine[]
  room: AvailableSize
}

function TimedLyrics({ state, lines, room: { height } }: TimedLyricsProps) {
  const current = state.currentLine
  const padding = Math.max(0, height / 2 - aboveMiddle)
  // Kept for as long as the list is mounted, since it remembers the last target and whether the
  // user has scrolled away. The motion is set at each render, so a change of theme counts from the
  // next movement on.
  const [scroll] = useState(() => new LyricsScroll())
  scroll.motion = useThemeMotion('fastAutoScrollToPosition')
  // The same function at each render, or `memo` on the lines would be of no use and a new current
  // line would draw all of them again.
  const [select] = useState(() => (line: LrcLine) => state.select(line))
  const page = useInherited(screenKey)?.isConnected
  // While the list follows, a change of the page's connection drops the target. The next place
  // then counts as the first one, and the list jumps there instead of gliding.
  useEffect(() => {
    page?.addListener(scroll.forgetPage)
    return () => page?.removeListener(scroll.forgetPage)
  }, [page, scroll])
  return (
    <View style={{ flex: 1 }}>
      <NotificationListener
        of={ScrollNotification}
        onNotification={({ position }) => {
          // Needed to tell the user's scrolling from the list's own, and to show or hide the
          // button below.
          scroll.noteScroll(position)
          return true
        }}
      >
        <ScrollView
          testID="lyrics_scroll"
          handle={scroll.handle}
          style={{ flex: 1 }}
          contentContainerStyle={{ paddingVertical: padding, paddingHorizontal: overhang }}
        >
          {lines.map((line, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the lines never change
            <Fragment key={index}>
              {/* Only the page knows how high the lines are: it has the fonts of all scripts. Taking off the padding there,
                  it never mixes a new one with a place under the old one. */}
              {index === Math.max(0, current) && (
                <ScrollPlace
                  onPlace={({ before }) => scroll.follow(before)}
                  style={{ transform: [{ translateY: -padding }] }}
                />
              )}
              <Line line={line} isSung={index <= current} onTap={select} />
            </Fragment>
          ))}
        </ScrollView>
      </NotificationListener>
      <JumpButton scroll={scroll} />
    </View>
  )
}

interface LineProps {
  line: LrcLine
  /** Or has been. */
  isSung: boolean
  /**
   * Must stay the same function between renders, because `memo` compares it.
   */
  onTap: (line: LrcLine) => void
}

/**
 * An empty line, a pause in the music, can't be tapped. It gets a blank as its text, so that it
 * still takes up the height of a line.
 */
const Line = memo(({ line, isSung, onTap }: LineProps) => (
  <InteractionScaler
    automationId={isSung ? 'lyrics_line_sung' : 'lyrics_line'}
    onTap={line.text ? () => onTap(line) : undefined}
    style={{ marginBottom: gap }}
  >
    <HeadingText
      headingType="heading2"
      accessibilityRole={undefined}
      colorId={isSung ? colorIds.primaryText : colorIds.tertiaryText}
    >
      {line.text || ' '}
    </HeadingText>
  </InteractionScaler>
))

function JumpButton({ scroll }: { scroll: LyricsScroll }) {
  const s = useS()
  // Scrolling notifies often. Listening here draws just the button again, not the list of lines.
  useListenable(scroll)
  // This strip lies over the list at full width; `box-none` lets touches beside the button through
  // to the lines.
  return (
    <View
      pointerEvents="box-none"
      style={{ position: 'absolute', top: 32, start: 0, end: 0, alignItems: 'center' }}
    >
      <ZoomVisibilityPrimaryButton
        visible={scroll.isAway}
        automationId="lyrics_jump"
        onTap={() => unawaited(scroll.comeBack(), 'going back to the current line')}
      >
        {s.jumpToCurrentTime}
      </ZoomVisibilityPrimaryButton>
    </View>
  )
}
