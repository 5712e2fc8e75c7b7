/*
 * Lays out what plays as a picture with one or two lines of text beside it. The row chooses the
 * text in a fixed order: a radio that is starting, then the item's track, then the station known
 * to the transport. All finished text ends in Line, which keeps it to a single line, while
 * Changing slides a line over when its words change.
 */
import type { ReactNode } from 'react'
import {
  BodyText,
  type BodyTextType,
  type TextOverflow,
} from '#src/design_system/controls/texts/styled_text.tsx'
import { BodyTextPlaceholder } from '#src/design_system/controls/texts/text_placeholders.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { venueLocation } from '#src/library/display/album_texts.ts'
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import { artistSummaryString } from '#src/library/display/track_texts.ts'
import type { TrackState } from '#src/library/objects/track.ts'
import type { Station } from '#src/records/live_radio.ts'
import type { TransportItem } from '#src/transport/tracks/transport_item.ts'
import type { TransportTrack } from '#src/transport/tracks/transport_track.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { AnimatedSlideContentSwapper } from '#src/ui/layout/animated_visibility.tsx'
import { useRadioSubtitle } from '#src/ui/play_state/play_queue_listening.tsx'
import { useListenable, useStateOf } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import { NowPlayingImage } from './now_playing_image.tsx'

/**
 * The two text settings travel unchanged from here down to Line; the others are used by the row
 * itself.
 */
export interface NowPlayingRowProps {
  /** Without one it is whatever else plays: a station, or a radio that only starts. */
  item: TransportItem | undefined
  imageSize: number
  imageSpacing: number
  textType: BodyTextType
  textOverflow: TextOverflow
  showsLoadingIndicator?: boolean
}

/** What plays, in two lines beside its picture. */
export function NowPlayingRow({
  item,
  imageSize,
  imageSpacing,
  showsLoadingIndicator,
  ...texts
}: NowPlayingRowProps) {
  const { transport } = useCore()
  // The row reads sessionStarting straight from the radio below, so it has to follow the radio to
  // notice when a start begins or ends.
  useListenable(transport.tarnRadio)
  const track = item?.currentTrack
  // A track rules out a station here. A starting radio goes before both in the text, while the
  // picture still shows the track if the item has one.
  const station = track ? undefined : transport.currentStationInfo?.station
  return (
    <View style={{ flex: 1, flexDirection: 'row', alignItems: 'center' }}>
      <NowPlayingImage
        track={track}
        size={imageSize}
        placeholderCacheUse="forceAnyPlaceholder"
        showsLoadingIndicator={showsLoadingIndicator}
      />
      <AnimatedSlideContentSwapper style={{ flex: 1, marginStart: imageSpacing }}>
        {transport.tarnRadio.sessionStarting ? (
          <RadioStartingText key="starting" {...texts} />
        ) : track ? (
          <TrackTexts key="track" {...texts} track={track} />
        ) : (
          station && <StationTexts key="station" {...texts} station={station} />
        )}
      </AnimatedSlideContentSwapper>
    </View>
  )
}

type TextLook = Pick<NowPlayingRowProps, 'textType' | 'textOverflow'>

/** Of a live show also where it was. */
function artistsAndPlaceOf(track: TrackState): string {
  const { showData } = track.album
  const artists = artistSummaryString(track)
  if (!showData) return artists
  // Either part may be unknown. With a venue 'V' and no location the formatter gets just ['V'],
  // and the line reads 'artists - V'.
  const place = [showData.venue?.name, venueLocation(track.album)].filter(part => part !== undefined)
  return `${artists} - ${GeneralDisplayFormatters.delimitedStringList(place)}`
}

function TrackTexts({ track, ...look }: TextLook & { track: TransportTrack }) {
  // Follows the track's state, so a title or album that changes while the track plays reaches both
  // lines.
  const state = useStateOf(track.track)
  return <TwoLines {...look} title={state.title} subtitle={artistsAndPlaceOf(state)} />
}

/** With what the station says of its programme. */
function StationTexts({ station, ...look }: TextLook & { station: Station }) {
  const { playQueue } = useCore().transport
  // Has to stay above the early return below, since React needs the same hooks in the same order
  // on every render.
  const subtitle = useRadioSubtitle()
  // A station can be known before its name is. While the queue loads, two bars of length 100 and
  // 60 hold the place of the lines; in any other state the texts are shown, even if the name is
  // empty.
  if (!station.name && playQueue.state === 'loading')
    return (
      <View style={{ gap: 2 }}>
        <BodyTextPlaceholder bodyTextType={look.textType} length={100} colorId={colorIds.faintIcon} />
        <BodyTextPlaceholder bodyTextType={look.textType} length={60} colorId={colorIds.faintIcon} />
      </View>
    )
  return <TwoLines {...look} title={station.name} subtitle={subtitle ?? ''} />
}

function useRadioStartingText(): string {
  const s = useS()
  const { wantedRadioSessionType, artistName } = useCore().transport.tarnRadio
  // Only a session of type 'playArtist' names somebody in its text, with '' where the name is
  // missing; other types share one general text.
  return wantedRadioSessionType === 'playArtist'
    ? s.playingArtistNameDots(artistName ?? '')
    : s.startingTarnRadio
}

/**
 * Takes the place of the title and therefore carries its automation id; there is no second line.
 */
const RadioStartingText = (look: TextLook) => (
  <Line {...look} automationId="nowplaying_bar_title" colorId={colorIds.primaryText}>
    {useRadioStartingText()}
  </Line>
)

/**
 * Title and subtitle are swapped separately, so going to another track by the same artists moves
 * only the title.
 */
const TwoLines = ({ title, subtitle, ...look }: TextLook & { title: string; subtitle: string }) => (
  <View style={{ gap: 2 }}>
    <Changing text={title}>
      <Line {...look} isTitle automationId="nowplaying_bar_title" colorId={colorIds.primaryText}>
        {title}
      </Line>
    </Changing>
    <Changing text={subtitle}>
      <Line {...look} automationId="nowplaying_bar_artist" colorId={colorIds.secondaryText}>
        {subtitle}
      </Line>
    </Changing>
  </View>
)

/**
 * The text serves as the key: new words make a new child for the swapper to bring in, while equal
 * words keep the child that is there.
 */
const Changing = ({ text, children }: { text: string; children: ReactNode }) => (
  <AnimatedSlideContentSwapper>
    <View key={text}>{children}</View>
  </AnimatedSlideContentSwapper>
)

interface LineProps extends TextLook {
  isTitle?: boolean
  automationId: string
  colorId: string
  children: string
}

/**
 * What is left in the rest, such as the colour, the automation id and the text itself, goes on to
 * BodyText as it is. Text too long for the one line is handled as textOverflow says.
 */
const Line = ({ textType, textOverflow, isTitle, ...text }: LineProps) => (
  <BodyText
    {...text}
    bodyTextType={textType}
    highlightValue={isTitle}
    wrapText={false}
    maxTextLines={1}
    overflowType={textOverflow}
  />
)
