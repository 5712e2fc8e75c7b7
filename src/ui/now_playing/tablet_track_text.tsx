/*
 * Sets the title, artists and, in the large setting, the album of the playing track. The style and
 * the height at hand decide the metrics: the mini ones are fixed, while otherwise the large title
 * is tried first and the medium one is the fallback. Room is reckoned with a capped text scale,
 * and that same scale is inherited by the texts, so what was measured matches what is drawn. The
 * centred style takes none of these metrics and lets a long title scroll instead.
 */
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { MultiRunStyledText } from '#src/design_system/controls/texts/multi_run_styled_text.tsx'
import {
  BodyText,
  HeadingText,
  textScaleKey,
  textThemeIds,
  useTextScale,
} from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { albumShownYear } from '#src/library/display/date_string_display_formatter.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { AlbumLite } from '#src/records/album_records.ts'
import { usePlayer } from '#src/ui/play_state/play_queue_listening.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Marquee } from '#toolkit/views/marquee.ts'
import { nowPlayingArtistRuns } from './now_playing_artist_runs.ts'
import type { TabletTrackDetailsStyle } from './tablet_now_playing_geometry.ts'

/** How the title and what is around it are set. */
export interface TabletTrackTextMetrics {
  titleFontSize: number
  titleLineHeight: number
  titleMaxLines: number
  gapBelowTitle: number
  artistTextType: 'bodyText1' | 'bodyText2'
  /**
   * Factors on the artist text: this one stretches its line height, while `artistScale` enlarges
   * the text itself through the inherited text scale.
   */
  artistLineHeightScale: number
  showsAlbumOverline: boolean
  artistScale: number
  artistOpacity: number
}

const mini: TabletTrackTextMetrics = {
  titleFontSize: 17,
  titleLineHeight: 20,
  titleMaxLines: 1,
  gapBelowTitle: 0,
  artistTextType: 'bodyText2',
  artistLineHeightScale: 1,
  showsAlbumOverline: false,
  artistScale: 1,
  artistOpacity: 1,
}

/**
 * Starts from `mini`, so what isn't named here follows any change made there; `large` in turn
 * builds on this one.
 */
const medium: TabletTrackTextMetrics = {
  ...mini,
  titleFontSize: 26,
  titleLineHeight: 32,
  gapBelowTitle: 8,
  artistTextType: 'bodyText1',
  artistLineHeightScale: 20 / 17,
}

const large: TabletTrackTextMetrics = {
  ...medium,
  titleFontSize: 40,
  titleLineHeight: 46,
  gapBelowTitle: 10,
  artistLineHeightScale: 25 / 24,
  showsAlbumOverline: true,
  artistScale: 24 / 17,
  artistOpacity: 0.7,
}

const mostTitleLines = 3

/** How many lines of the title there is room for, beside others and gaps of so many pixels. */
function titleLinesThatFit(
  { titleLineHeight }: TabletTrackTextMetrics,
  height: number,
  textScale: number,
  others: { lines: number; gaps: number },
): number {
  // Text heights grow with the text scale, gaps don't. At height 120 and scale 1 the large setting
  // leaves 120 - 24 - 50 = 46, which is exactly one title line.
  const left = height - others.gaps - others.lines * textScale
  // The tiny addition keeps an exact fit from being rounded down to one line less when a scale
  // such as 1.2 leaves a fraction just below the whole number. The result is 0 or negative when
  // there is no room, so callers have to handle that.
  return Math.floor((left + 1e-10) / (titleLineHeight * textScale))
}

/** The large title with its album, if a line of it fits. */
export function tabletTrackTextMetricsFor(height: number, textScale: number): TabletTrackTextMetrics {
  // The 24 pixels of gaps are the 14 below the album line and the 10 of `gapBelowTitle` in
  // `large`. Whoever changes either in the layout has to change it here too, or the texts outgrow
  // the height.
  const largeLines = titleLinesThatFit(large, height, textScale, { lines: 20 + 30, gaps: 24 })
  if (largeLines > 0) return { ...large, titleMaxLines: Math.min(mostTitleLines, largeLines) }
  const lines = titleLinesThatFit(medium, height, textScale, { lines: 24, gaps: 8 })
  // At least one line is kept however low the space is. Height 119 at scale 1 just misses a large
  // line and gives floor((119 - 8 - 24) / 32) = 2 medium lines; height 50 gives 0, raised to 1.
  return { ...medium, titleMaxLines: Math.min(mostTitleLines, Math.max(1, lines)) }
}

/** "THE NET LOFT · 2019" */
function tabletAlbumOverline(album: AlbumLite): string {
  const { title, originalReleaseDate, releaseDate, showData } = album
  const year = albumShownYear(originalReleaseDate, showData?.performanceDate, releaseDate)
  // An empty title or missing year is dropped before joining, so no separator is left dangling.
  // Upper case follows the rules of the device's language.
  return [title, year].filter(Boolean).join(' · ').toLocaleUpperCase()
}

export interface TabletTrackDetailsProps {
  track: Track
  style: TabletTrackDetailsStyle
  /** There is for the wrapping style. */
  height: number
}

/** The texts of the playing track, on the player's page of tablets. They grow with the phone's text size only a little. */
export function TabletTrackDetails({ track, style, height }: TabletTrackDetailsProps) {
  // A phone scale of 1.5 becomes 1.2 here, while 0.9 stays 0.9, since there is no lower bound.
  const textScale = Math.min(1.2, useTextScale())
  const metrics = style === 'mini' ? mini : tabletTrackTextMetricsFor(height, textScale)
  // The keys carry the track's id, so another track is new content to the swapper rather than an
  // update of the old. The `centred_` prefix makes a change of style count as new content as well.
  // The mini text stands outside the swapper and is replaced at once.
  return (
    <Inherited of={textScaleKey} value={textScale}>
      {style === 'mini' ? (
        <TrackText key={`mini_${track.id}`} track={track} metrics={metrics} />
      ) : (
        <AnimatedContentSwapper alignment="fill" style={{ width: '100%' }}>
          {style === 'centred' ? (
            <CentredTrackText key={`centred_${track.id}`} track={track} />
          ) : (
            <TrackText key={track.id} track={track} metrics={metrics} />
          )}
        </AnimatedContentSwapper>
      )}
    </Inherited>
  )
}

function TrackText({ track, metrics }: { track: Track; metrics: TabletTrackTextMetrics }) {
  const context = useViewContext()
  // Already capped, as it is the value that `TabletTrackDetails` hands down and not the phone's
  // own.
  const textScale = useTextScale()
  const state = useStateOf(track)
  const { titleFontSize: fontSize, titleLineHeight: lineHeight, titleMaxLines, artistScale } = metrics
  // The raised scale is wrapped around the artists alone, so title and album line keep theirs. In
  // the large setting at scale 1.2 the artists get 1.2 * 24 / 17, about 1.69.
  return (
    <View ref={context.ref} style={{ alignItems: 'flex-start' }}>
      {metrics.showsAlbumOverline && (
        <BodyText
          bodyTextType="bodyText2"
          colorId={colorIds.tertiaryText}
          textStyle={{ letterSpacing: 2.4 }}
          lineHeightScaleFactor={10 / 9}
          scaleFactor={1}
          maxTextLines={1}
          overflowType="ellipsis"
          automationId="nowplaying_album_overline"
          style={{ marginBottom: 14, maxWidth: '100%' }}
        >
          {tabletAlbumOverline(state.album)}
        </BodyText>
      )}
      <HeadingText
        headingType="heading2"
        textStyle={{ fontSize, lineHeight }}
        scaleFactor={1}
        maxTextLines={titleMaxLines}
        overflowType="ellipsis"
        automationId="nowplaying_title"
        style={{ marginBottom: metrics.gapBelowTitle, maxWidth: '100%' }}
      >
        {state.title}
      </HeadingText>
      <Inherited of={textScaleKey} value={textScale * artistScale}>
        <MultiRunStyledText
          styleRunSpecs={nowPlayingArtistRuns(context, state, {
            textThemeId: textThemeIds.body(metrics.artistTextType),
            lineHeightScaleFactor: metrics.artistLineHeightScale,
          })}
          maxTextLines={1}
          overflowType="ellipsis"
          automationId="nowplaying_artist"
          style={{ opacity: metrics.artistOpacity, maxWidth: '100%' }}
        />
      </Inherited>
    </View>
  )
}

function CentredTrackText({ track }: { track: Track }) {
  const context = useViewContext()
  const state = useStateOf(track)
  // The title scrolls only during playback; in other states the marquee is told not to run.
  const isPlaying = usePlayer(({ playQueue }) => playQueue.state === 'playing')
  // Keyed by title, the marquee starts afresh when the title changes instead of going on from the
  // old offset. Font size, line height, gap and the 20 / 17 repeat the values of `medium` and have
  // to be kept in step with it by hand.
  return (
    <View ref={context.ref} style={{ gap: 8 }}>
      <View testID="nowplaying_title">
        <Marquee
          key={state.title}
          speed={50}
          gap={40}
          delay={3000}
          rest={3000}
          fadeStart={32}
          fadeEnd={32}
          isRunning={isPlaying}
        >
          <HeadingText
            headingType="heading2"
            textStyle={{ fontSize: 26, lineHeight: 32 }}
            scaleFactor={1}
            wrapText={false}
          >
            {state.title}
          </HeadingText>
        </Marquee>
      </View>
      <MultiRunStyledText
        styleRunSpecs={nowPlayingArtistRuns(context, state, {
          textThemeId: textThemeIds.body('bodyText1'),
          lineHeightScaleFactor: 20 / 17,
        })}
        alignment="center"
        wrapText={false}
        overflowType="ellipsis"
        automationId="nowplaying_artist"
        style={{ marginHorizontal: 32 }}
      />
    </View>
  )
}
