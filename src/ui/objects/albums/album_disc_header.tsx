/*
 * Draws the heading above the tracks of one disc. AlbumDiscHeader picks one of two layouts: a
 * single line with the disc's number when little is known, or a fuller one with image, title and
 * date. Both pass their props on to the same play button, statistics and versions button, which
 * take from them what they need. Nothing is kept here: data comes in by the props, and taps go out
 * through onPlay and onShowVersions.
 */
import type { ReactNode } from 'react'
import { PrimaryPlayIconButton } from '#src/design_system/controls/buttons/composed_buttons.tsx'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { StandardSeparator } from '#src/design_system/controls/separators.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { DateStringDisplayFormatter } from '#src/library/display/date_string_display_formatter.ts'
import { DurationDisplayFormatter } from '#src/library/display/duration_display_formatter.ts'
import type { AlbumDisc } from '#src/records/album_discs.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import type { StyleProp } from '#toolkit/views/style.ts'

export interface AlbumDiscHeaderProps {
  discNumber: number
  /** What is known of it. */
  disc: AlbumDisc | undefined
  trackCount: number
  /**
   * With undefined or 0 the count of tracks is shown alone.
   */
  lengthSeconds: number | undefined
  image?: ReactNode
  /** None where nothing on it can be played. */
  onPlay: (() => void) | undefined
  /** There is no button for its other versions without it. */
  onShowVersions: (() => void) | undefined
  /** The play button stands in the middle of it, above those of the rows. */
  playButtonBoxWidth?: number | undefined
}

/** "July 4, 2019", or only the year. */
const discDateText = ({ releaseDate = '', year }: AlbumDisc): string | undefined =>
  DateStringDisplayFormatter.fromPackedNumericDateString(releaseDate).dateString() || year?.toString()

/** Heads a disc in the track list of an album of several. */
export function AlbumDiscHeader(props: AlbumDiscHeaderProps) {
  const { disc } = props
  // Empty strings count as unknown, so a disc with title "" and nothing else gets the single line.
  // What decides is the disc's own imageUri, not the image in the props. The test of disc also
  // lets TypeScript see that it is defined where FullBody gets it.
  const isPlain = !disc || !(disc.title || disc.imageUri || disc.year !== undefined || disc.releaseDate)
  return (
    <View testID="album_disc_header" style={{ paddingHorizontal: 16, paddingTop: 24, gap: 12 }}>
      {isPlain ? <PlainBody {...props} /> : <FullBody {...props} disc={disc} />}
      <StandardSeparator />
    </View>
  )
}

const row = { flexDirection: 'row', alignItems: 'center' } as const

/**
 * The number's text grows to fill the line, which pushes the statistics and the versions button to
 * its end.
 */
const PlainBody = (props: AlbumDiscHeaderProps) => (
  <View style={row}>
    <PlayButton {...props} />
    <BodyText bodyTextType="bodyText1" highlightValue wrapText={false} style={{ flexGrow: 1 }}>
      {useS().discX(props.discNumber)}
    </BodyText>
    <Statistics {...props} />
    <VersionsButton {...props} style={{ marginStart: 12 }} />
  </View>
)

/**
 * The versions button lies over the top end corner, outside the flow, so the title keeps 32 free
 * there: 16 for the icon and 16 for the padding before it. The automatic top margin moves the line
 * with the play button to the bottom when the image is taller than the text. Beside an image that
 * button no longer stands above those of the rows, so playButtonBoxWidth is dropped and the usual
 * margin applies.
 */
function FullBody(props: AlbumDiscHeaderProps & { disc: AlbumDisc }) {
  const s = useS()
  const { disc, image, onShowVersions } = props
  // The formatter's full date wins; when it gives an empty text, the year is used, so a disc with
  // just the year 2019 shows "2019". With neither, the line is left out.
  const date = discDateText(disc)
  return (
    <View style={{ flexDirection: 'row', gap: 16 }}>
      {image && <View style={{ width: 88, height: 88 }}>{image}</View>}
      <View style={{ flex: 1 }}>
        {disc.title && (
          <BodyText
            bodyTextType="bodyText1"
            highlightValue
            style={{ marginBottom: 4, marginEnd: onShowVersions ? 32 : 0 }}
          >
            {disc.title}
          </BodyText>
        )}
        {date && <Secondary>{date}</Secondary>}
        <Secondary>{s.discX(props.discNumber)}</Secondary>
        <View style={[row, { justifyContent: 'space-between', marginTop: 'auto', paddingTop: 8 }]}>
          <PlayButton {...props} playButtonBoxWidth={image ? undefined : props.playButtonBoxWidth} />
          <Statistics {...props} />
        </View>
      </View>
      <VersionsButton {...props} style={{ position: 'absolute', top: 0, end: 0 }} />
    </View>
  )
}

const Secondary = ({ children }: { children: string }) => (
  <BodyText
    bodyTextType="bodyText3"
    colorId={colorIds.secondaryText}
    wrapText={false}
    style={{ marginBottom: 4 }}
  >
    {children}
  </BodyText>
)

/**
 * Given a box width, the button is centred in it and has no margin; without one it has 12 after
 * it. Where nothing can be played, the button is disabled instead of left out, so the layout stays
 * the same.
 */
const PlayButton = ({ onPlay, playButtonBoxWidth }: AlbumDiscHeaderProps) => (
  <View style={playButtonBoxWidth ? { width: playButtonBoxWidth, alignItems: 'center' } : { marginEnd: 12 }}>
    <PrimaryPlayIconButton
      sizeCategory="small"
      automationId="album_disc_play"
      accessibilityLabel={useS().playNow}
      enabledState={onPlay ? 'enabled' : 'disabled'}
      onTap={onPlay}
    />
  </View>
)

function Statistics({ trackCount, lengthSeconds }: AlbumDiscHeaderProps) {
  const context = useViewContext()
  const s = useS()
  const count = s.xTracks(trackCount)
  // A length of 0 or undefined is not formatted but stays falsy, and the choice below then shows
  // the count by itself, so a 0 never appears as text.
  const length =
    lengthSeconds && DurationDisplayFormatter.ofSeconds(lengthSeconds).shortDurationPhrase(context)
  return (
    <BodyText bodyTextType="bodyText1" highlightValue alignment="end" style={{ flexShrink: 1 }}>
      {length ? s.trackCountAndDuration(count, length) : count}
    </BodyText>
  )
}

/**
 * Each layout places the button by style: at the end of the line, or in the corner of the fuller
 * heading. useS runs before the early return, since hooks may not depend on onShowVersions.
 */
function VersionsButton({ onShowVersions, style }: AlbumDiscHeaderProps & { style: StyleProp }) {
  const { otherVersions } = useS()
  if (!onShowVersions) return null
  return (
    <InteractiveIcon
      iconWidget={<TarnImage image="versionsIcon" style={{ width: 16, height: 16 }} />}
      defaultColorId={colorIds.secondaryText}
      hitAreaPadding={{ paddingStart: 16, paddingTop: 4, paddingBottom: 16 }}
      automationId="album_disc_versions"
      accessibilityLabel={otherVersions}
      onTap={onShowVersions}
      style={style}
    />
  )
}
