/*
 * Draws one track as a row of a list and connects it with playing and with the track menu. The row
 * starts from an id: an empty place of the same height stands there until the track has been read,
 * and then the picture, the texts and the gestures take over. Options for playing travel unchanged
 * from the outer props to the actions, while those about looks end in the details. The parts
 * follow the state of the track themselves, so a change of title, album or availability reaches
 * them without a new id from above. The width of the screen decides how title, artists and album
 * share their room.
 */
import { Fragment, type ReactNode } from 'react'
import { FileSize } from '#common/file_size.ts'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { audioFormatString } from '#src/library/audio_formats.ts'
import { badgesIn } from '#src/library/display/album_badges.ts'
import { listingTitle, showDateAndLocation } from '#src/library/display/album_texts.ts'
import { artistSummaryString, titleWithWorkOnce } from '#src/library/display/track_texts.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { TracksExtraInfo } from '#src/records/folder_records.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { HighlightedBrowserBodyText } from '#src/ui/lists/highlighted_texts.tsx'
import { QueueStateBuilder } from '#src/ui/play_state/play_queue_listening.tsx'
import { useAnswerOf, useStateOf } from '#toolkit/tree/follow.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { LineSeparator, View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import type { Style } from '#toolkit/views/style.ts'
import { AlbumBadgeSet } from '../album_badge_set.tsx'
import { CoreObjectWidget } from '../core_object_widget.tsx'
import { type DetailItemRowOptions, GenericDetailItemRow } from '../generic_detail_item_row.tsx'
import { ShowCard } from '../shows/show_card.tsx'
import { PlayingIndicator } from './playing_indicator.tsx'
import { TrackRowActions, type TrackRowActionsOptions } from './track_actions.ts'
import { TrackTileImage } from './track_image.tsx'

/**
 * What concerns the picture's size and the texts beside it. These props are passed through the row
 * as a whole, and the details pick out what they use.
 */
interface TrackDetailsProps {
  /** Width and height of the picture's place: 64 unless told otherwise. */
  imageAreaSize?: number | undefined
  /**
   * The title and the line below it get ids derived from this one.
   */
  automationId?: string | undefined
  /** Marks the track while it plays. */
  enablePlayingIndicator?: boolean | undefined
  /** What is known of its file, in a line of its own. */
  extraInfo?: TracksExtraInfo | undefined
  /** Begins with the word "Track", as long as it can be played. */
  showAnnotation?: boolean | undefined
  /** Of its texts, whether it can be played or not. */
  textStandardColorId?: string | undefined
  /** Of the lines, where the picture is higher than they are. They stand in the middle unless told otherwise. */
  overrideDetailsColumnAlignment?: Style['justifyContent'] | undefined
}

export interface TrackRowProps extends DetailItemRowOptions, TrackRowActionsOptions, TrackDetailsProps {
  trackId: string
  /** Before it plays. */
  onTap?: (() => void) | undefined
}

/** A track in a list. A tap plays it. */
export function TrackRow({ trackId, ...props }: TrackRowProps) {
  // Taken out here because the waiting row needs it as well. If only the finished row knew the
  // size, the list would jump once the track had been read.
  const { imageAreaSize: imageSize } = props
  return (
    <CoreObjectWidget
      type="track"
      objectId={trackId}
      loadingBuilder={() => <WaitingRow imageSize={imageSize} imagePadding={props.imagePadding} />}
      builder={track => <RowOfTrack {...props} track={track} />}
    />
  )
}

/** Empty, and as high as the row, so that nothing moves when the track has been read. */
export const WaitingRow = ({
  imageSize = 64,
  imagePadding,
}: {
  /**
   * Has to have the same default as the finished row, since both are given the same value, which
   * may be undefined.
   */
  imageSize?: number
  /**
   * Counts towards the height as well: a size of 64 with 16 of padding below keeps a place of 80.
   */
  imagePadding?: Style
}) => (
  <View style={imagePadding}>
    <View style={{ height: imageSize }} />
  </View>
)

/**
 * The row once its track is there. Size, tap callback and automation id are taken out of the props
 * and given defaults or handled here, and what remains goes to the generic row, to the details and
 * to the actions alike.
 */
function RowOfTrack({
  track,
  imageAreaSize = 64,
  onTap,
  automationId = 'track_row',
  ...props
}: Omit<TrackRowProps, 'trackId'> & { track: Track }) {
  const core = useCore()
  const s = useS()
  // Serves both the long press and the context menu, so the two open the same menu with the same
  // options.
  const showMenu = (context: ViewContext) => TrackRowActions.showMenu(context, core, track.id, props)
  return (
    <GenericDetailItemRow
      {...props}
      automationId={automationId}
      typeText={s.track}
      itemDescription={`Track row (${track.id})`}
      imageSize={imageAreaSize}
      image={<TrackRowImage track={track} size={imageAreaSize} />}
      onTap={context => {
        // The callback comes first, so the caller can act before the queue changes. It also runs
        // for a track that can't be played, so it is no sign that playing has begun.
        onTap?.()
        TrackRowActions.play(context, core, track.id, props)
      }}
      onLongPress={showMenu}
      onContextMenuTap={showMenu}
    >
      <TrackDetails {...props} imageAreaSize={imageAreaSize} automationId={automationId} track={track} />
    </GenericDetailItemRow>
  )
}

/** Live shows have pictures of their own kind. */
export const TrackRowImage = ({ track, size }: { track: Track; size: number }) => {
  // Followed instead of read once, so the kind of picture changes along when the album turns out
  // to have show data.
  const { album } = useStateOf(track)
  if (album.showData) return <ShowCard imageUri={album.imageUri} size={size} />
  return <TrackTileImage track={track} size={size} placeholderCacheUse="forceAnyPlaceholder" />
}

/** Whether it can be played now, which depends on the connection and on what is on the phone. */
export const useIsAvailableForPlayback = (track: Track): boolean =>
  useAnswerOf(track, ({ isAvailableForPlayback }) => isAvailableForPlayback)

/**
 * For a text that must stay on one line and fades out where it is too long.
 */
const oneLine = { wrapText: false, overflowType: 'fade' } as const

/**
 * The texts beside the picture, from top to bottom: a word on the kind or on the missing
 * availability, the title, artists with album, the date and place of a show, badges and facts
 * about the file. The first two exclude each other, so at most one line stands above the title.
 */
function TrackDetails({
  track,
  automationId,
  enablePlayingIndicator = true,
  extraInfo,
  showAnnotation = false,
  textStandardColorId,
  imageAreaSize: minHeight,
  overrideDetailsColumnAlignment: justifyContent,
}: TrackDetailsProps & { track: Track }) {
  const s = useS()
  const { isWideScreen } = useAppUiConfiguration()
  const state = useStateOf(track)
  const isAvailable = useIsAvailableForPlayback(track)
  const { album } = state
  // A colour from the caller wins even for a track that can't be played. The line that says so
  // keeps its alert colour, so the difference still shows.
  const colorId = textStandardColorId ?? (isAvailable ? colorIds.title : colorIds.unavailableTitle)
  // Built once, because it stands either beside the playing indicator or alone. It may shrink, so
  // that a long title gives way to the indicator and wraps instead of pushing it out.
  const title = (
    <HighlightedBrowserBodyText
      bodyTextType="bodyText2"
      text={isWideScreen ? titleWithWorkOnce(state) : state.title}
      standardColorId={colorId}
      wrapText
      maxTextLines={2}
      overflowType="ellipsis"
      automationId={derivedAutomationId(automationId, 'title')}
      style={{ flexShrink: 1 }}
    />
  )
  // Without an alignment from the caller there is no style at all, and the lines are just as high
  // as they need to be. With one, the column becomes at least as high as the picture, 64 for
  // instance, since only spare height lets the lines move to its top or end.
  return (
    <View style={justifyContent && { minHeight, justifyContent }}>
      {showAnnotation && isAvailable && (
        <BodyText bodyTextType="bodyText3" colorId={colorIds.secondaryText}>
          {s.track}
        </BodyText>
      )}
      {!isAvailable && (
        <BodyText bodyTextType="bodyText3" colorId={colorIds.alert} style={{ marginBottom: 2 }}>
          {s.unavailable}
        </BodyText>
      )}
      {enablePlayingIndicator ? (
        <View style={{ flexDirection: 'row', alignItems: 'flex-end' }}>
          <QueueStateBuilder
            track={track}
            builder={queueState => (
              <PlayingIndicator state={queueState} padding={{ paddingEnd: 8, paddingBottom: 3 }} />
            )}
          />
          {title}
        </View>
      ) : (
        title
      )}
      <Summary
        artists={artistSummaryString(state)}
        album={listingTitle(album)}
        colorId={colorId}
        automationId={derivedAutomationId(automationId, 'subtitle')}
      />
      {album.showData && (
        <HighlightedBrowserBodyText
          {...oneLine}
          bodyTextType="bodyText3"
          text={showDateAndLocation(album)}
          standardColorId={colorIds.caption}
          style={{ marginTop: 2 }}
        />
      )}
      <AlbumBadgeSet
        object={track}
        includedBadgeTypes={badgesIn.trackRow}
        style={{ paddingStart: 3, marginTop: 4 }}
      />
      {extraInfo && <TechnicalDetails {...extraInfo} />}
    </View>
  )
}

/** Hides what has less room than a letter and the dot after it ask for. */
const noSplinters = 'inset(-8px calc((16px - 100%) * 1000) -8px -8px)'

/**
 * Artists and album arrive as separate finished texts, because the wide layout shrinks them
 * separately.
 */
interface SummaryProps {
  artists: string
  album: string
  colorId: string
  automationId: string | undefined
}

/** On wide screens the names of artists give way to the album. */
function Summary({ artists, album, colorId, automationId }: SummaryProps) {
  const { isWideScreen } = useAppUiConfiguration()
  const look = { bodyTextType: 'bodyText3', standardColorId: colorId, wrapText: false } as const
  // On a narrow screen both are joined into one text. The album comes last in it, so the artists
  // keep their place at the start.
  if (!isWideScreen)
    return (
      <HighlightedBrowserBodyText
        {...look}
        text={`${artists} · ${album}`}
        automationId={automationId}
        style={{ marginTop: 2 }}
      />
    )
  // The artists shrink a thousand times as readily as the album. If they ask for 100 and the album
  // for 200, with 60 too little, the artists lose about 59.9 and the album 0.1. Once their part is
  // narrower than 16px, the clip hides it with its dot: at 15px the inset from the right is
  // 1000px, at 20px it is -4000px and cuts nothing.
  return (
    <View testID={automationId} style={{ flexDirection: 'row', marginTop: 2 }}>
      <View style={{ flexDirection: 'row', flexShrink: 1000, clipPath: noSplinters }}>
        <HighlightedBrowserBodyText
          {...look}
          text={artists}
          overflowType="ellipsis"
          style={{ flexShrink: 1 }}
        />
        {/* By itself, it stands between them even when they are written from right to left. */}
        <HighlightedBrowserBodyText {...look} text=" · " style={{ flexShrink: 0 }} />
      </View>
      <HighlightedBrowserBodyText {...look} text={album} style={{ flexShrink: 1 }} />
    </View>
  )
}

/**
 * The fields not named here are gathered in `sound` and go on to the format text, where the bit
 * depth is expected under another name.
 */
function TechnicalDetails({ fileName, fileSize, format, loudnessRange, ...sound }: TracksExtraInfo) {
  // The icon needs the colour itself, whereas the texts beside it take the id and look it up.
  const color = useThemeColor(colorIds.tertiaryText)
  const look = { bodyTextType: 'bodyText3', standardColorId: colorIds.tertiaryText } as const
  const textOf = (text: string) => (
    <HighlightedBrowserBodyText {...look} wrapText={false} overflowType="ellipsis" text={text} />
  )
  // The names serve as keys and are not shown. The loudness range is rounded to a whole number, so
  // 7.6 reads as 8.
  const facts: [name: string, fact: ReactNode][] = [
    ['name', textOf(fileName)],
    ['format', textOf(audioFormatString({ ...sound, format, bitsPerSample: sound.bitDepth }))],
    [
      'loudness range',
      <View key="range" style={{ flexDirection: 'row', alignItems: 'center' }}>
        <Icon name="dynamicRange" size={20} style={{ color }} />
        {textOf(String(Math.round(loudnessRange)))}
      </View>,
    ],
    ['size', textOf(FileSize.getReadableSize(fileSize, 2))],
  ]
  // A separator goes before each fact except the first, three for the four facts. Where the row is
  // too narrow, the facts continue on the next line.
  return (
    <View style={{ flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center' }}>
      {facts.map(([name, fact], index) => (
        <Fragment key={name}>
          {index > 0 && <LineSeparator>{textOf(' · ')}</LineSeparator>}
          {fact}
        </Fragment>
      ))}
    </View>
  )
}
