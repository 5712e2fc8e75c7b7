/*
 * Builds the pieces that say what a live show is and let it be played, from art and venue to play
 * controls and notes. Those in the head accept a show that is still undefined and draw a
 * placeholder, so the head can be laid out before anything is read. The album object supplies
 * date, venue and notes, while ShowInfoData from the server supplies the artist credit and the
 * length. The play controls follow a LiveShowTracksCubit for the chosen track ids and turn them
 * into tracks only when pressed.
 */
import type { ReactNode } from 'react'
import { unawaited } from '#common/failures.ts'
import { BodyText, SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import {
  BodyTextPlaceholder,
  SerifHeadingTextPlaceholder,
} from '#src/design_system/controls/texts/text_placeholders.tsx'
import { InitialPlaceholderReveal } from '#src/design_system/controls/tiles/placeholders.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { hasArtistLinks } from '#src/library/display/album_artist_links.ts'
import { venueLocation } from '#src/library/display/album_texts.ts'
import { localizedDate } from '#src/library/display/localized_date.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Track } from '#src/library/objects/track.ts'
import { shownDate } from '#src/records/performance_date.ts'
import type { ShowInfoData } from '#src/server_answers/sections/show_sections.ts'
import {
  type PlayStateAccessory,
  SectionPlayStateControls,
} from '#src/ui/controls/section_play_state_controls.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { WrappedItemArrangementView } from '#src/ui/layout/wrapped_items.tsx'
import { PlayMenu } from '#src/ui/menus/object_menus.ts'
import {
  albumCoverSize,
  readTracks,
  useScreenHeight,
  WithAlbum,
} from '#src/ui/object_pages/albums/album_header.tsx'
import { FactText, FormatFact, LengthFact } from '#src/ui/object_pages/albums/album_info.tsx'
import {
  AlbumArtistNameLinks,
  ArtistNameLinks,
  type ArtistNameLinksProps,
} from '#src/ui/objects/albums/album_artist_name_links.tsx'
import { AlbumImage } from '#src/ui/objects/albums/album_image.tsx'
import { CoreObjectWidget } from '#src/ui/objects/core_object_widget.tsx'
import { ShowCard } from '#src/ui/objects/shows/show_card.tsx'
import { MarkdownRenderer } from '#src/ui/objects/texts/markdown_renderer.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import type { LiveShowTracksCubit } from './show_page_state.ts'

/**
 * Pieces that take this have to draw something of much the same size for undefined, or the page
 * jumps when the show arrives.
 */
export interface ShowPartProps {
  /** None while it is still being read. */
  show: Album | undefined
}

/**
 * Undefined until the server's answer is there. It comes independently of the show, so a piece
 * that needs both must check both.
 */
interface ShowInfoProps {
  info: ShowInfoData | undefined
}

// — What it is, as phones and tablets show it —

export const ShowArt = ({ show, size }: ShowPartProps & { size: number }) => (
  <View testID="live_show_art" style={{ width: size, height: size }}>
    {show ? (
      <ShowCard imageUri={show.imageUri} size={size} />
    ) : (
      <AlbumImage album={undefined} size={size} placeholderCacheUse="forceAnyPlaceholder" />
    )}
  </View>
)

interface LineProps {
  text: string | undefined
  automationId: string
  bodyTextType?: 'bodyText1' | 'bodyText2'
}

/** Keeps its place until there is something to read. */
function Line({ text, automationId, bodyTextType = 'bodyText2' }: LineProps) {
  // Undefined and an empty text both lead to the placeholder below.
  if (text)
    return (
      <BodyText bodyTextType={bodyTextType} automationId={automationId}>
        {text}
      </BodyText>
    )
  // Takes the text type of the line to come, so that the heights agree and what stands beneath
  // does not move when the text replaces it.
  return (
    <InitialPlaceholderReveal>
      <BodyTextPlaceholder bodyTextType={bodyTextType} length={110} colorId={colorIds.initialsFill} />
    </InitialPlaceholderReveal>
  )
}

/**
 * A bodyTextType left undefined may be passed straight on: the default in Line also applies to an
 * explicit undefined, which gives bodyText2.
 */
type LineLook = ShowPartProps & Pick<LineProps, 'bodyTextType'>

export function ShowDate({ show, bodyTextType }: LineLook) {
  // Any gap in this chain, from an undefined show to a missing date, ends in an undefined text and
  // so in the placeholder.
  const date = show?.showData?.performanceDate
  // The pattern asks for year, full month name and day in the order of the locale, such as August
  // 27, 1972 in American English.
  const text = date && localizedDate(shownDate(date), 'yMMMMd')
  return <Line text={text} automationId="live_show_date" bodyTextType={bodyTextType} />
}

export const ShowLocation = ({ show, bodyTextType }: LineLook) => (
  <Line text={show && venueLocation(show)} automationId="live_show_location" bodyTextType={bodyTextType} />
)

export function ShowVenue({ show, isLarge = false }: ShowPartProps & { isLarge?: boolean }) {
  // Chosen once for the placeholder and the heading, so that both take up the same height in
  // either layout.
  const headingType = isLarge ? 'heading1' : 'heading3'
  const name = show?.showData?.venue?.name
  if (!name)
    return (
      <InitialPlaceholderReveal>
        <SerifHeadingTextPlaceholder headingType={headingType} length={250} colorId={colorIds.initialsFill} />
      </InitialPlaceholderReveal>
    )
  // A long name is first shrunk, down to 40 when large and 27 otherwise, and cut with an ellipsis
  // if three lines still do not hold it. Stretching gives it the full width of its column, since a
  // parent that centres its children would otherwise fit it to its content.
  return (
    <SerifHeadingText
      headingType={headingType}
      alignment={isLarge ? undefined : 'center'}
      maxTextLines={3}
      shrinkToFit
      minimumFontSize={isLarge ? 40 : 27}
      overflowType="ellipsis"
      automationId="live_show_venue"
      style={{ alignSelf: 'stretch' }}
    >
      {name}
    </SerifHeadingText>
  )
}

/** Who played; a credit without links of its own leads to the first of them as a whole. */
export function ShowArtists({
  show,
  info,
  alignment,
}: ShowPartProps & ShowInfoProps & Pick<ArtistNameLinksProps, 'alignment'>) {
  // Both are needed before a credit can be chosen: the info may bring links, and the show has the
  // artist ids to fall back on. Without a text, Line goes to its placeholder, which makes no use
  // of the automationId.
  if (!show || !info) return <Line text={undefined} automationId="" bodyTextType="bodyText1" />
  const { albumArtistWithLinks } = info
  if (hasArtistLinks(albumArtistWithLinks))
    return <AlbumArtistNameLinks album={show} albumArtistWithLinks={albumArtistWithLinks} />
  const { albumArtist, mainArtists } = show.state
  // The server's credit comes before the album's own, which steps in only for null or undefined.
  // With no main artists the single piece gets an undefined artistId, but its text is still handed
  // on.
  const text = albumArtistWithLinks ?? albumArtist
  return <ArtistNameLinks alignment={alignment} pieces={[{ text, artistId: mainArtists[0]?.artistId }]} />
}

/** What a show is, at the head of its page on phones. */
export function LiveShowHeader({ albumId, info }: ShowInfoProps & { albumId: string }) {
  const padding = usePagePadding()
  // Measured from the screen's height with the function that the album header exports, so a change
  // there resizes this art too.
  const size = albumCoverSize(useScreenHeight())
  // In the style below, the page padding is spread before paddingBottom, so the 16 wins over any
  // bottom padding that it brings.
  return (
    <UiLogPoint sectionName="LiveShowHeader">
      <WithAlbum albumId={albumId}>
        {show => (
          <View style={{ alignItems: 'center', ...padding, paddingBottom: 16, gap: 4 }}>
            <View style={{ paddingVertical: 16, marginBottom: 12 }}>
              <ShowArt show={show} size={size} />
            </View>
            <ShowDate show={show} />
            <ShowVenue show={show} />
            <ShowLocation show={show} />
            <ShowArtists show={show} info={info} alignment="center" />
          </View>
        )}
      </WithAlbum>
    </UiLogPoint>
  )
}

// — Playing it —

interface ShowPlayControlsProps extends ShowPartProps {
  /**
   * The cubit itself and not a list of ids: the controls follow it, so choosing another set
   * changes what the next press plays.
   */
  tracks: LiveShowTracksCubit
  accessories?: readonly PlayStateAccessory[]
}

/** Plays the set that was chosen, or all of them. */
export function ShowPlayControls({ show, tracks, accessories }: ShowPlayControlsProps) {
  const s = useS()
  const context = useViewContext()
  const core = useCore()
  const { selectedTrackIds } = useStateOf(tracks)
  // Makes a press handler from an action. The ids are those of the latest render, but the tracks
  // are read at the press, so they are looked up afresh each time. Without a show, or when none of
  // the tracks is found, the action is not called and nothing plays or opens.
  const withTracks = (use: (show: Album, tracks: Track[]) => void) => () => {
    const start = async () => {
      const found = await readTracks(core, selectedTrackIds)
      if (show && found.length > 0) use(show, found)
    }
    // Reading is asynchronous while the handler returns nothing, so the promise is handed over
    // here with a label that names the action.
    unawaited(start(), 'playing a live show')
  }
  // The ref ties the context to this view; the menu of the long press is opened with that context.
  return (
    <View ref={context.ref}>
      <SectionPlayStateControls
        automationId="live_show_play_now"
        playLabel={s.playNow}
        isEnabled={show !== undefined}
        onPlay={withTracks((found, list) =>
          found.play('playNow', list, { playRequestContextHint: 'explicitGrouped' }),
        )}
        onPlayLongPress={withTracks((found, list) => PlayMenu.show(context, found, list))}
        secondToggleIcon={show?.isBanned && <Icon name="ban" size={35} />}
        secondToggleLogName="BannedToggle"
        secondToggleAccessibilityLabel={s.unbanThisShow}
        onSecondToggle={() => {
          // The toggle has an icon only while the show is banned. Pressing it lifts the ban, and
          // the returned value reports the state the toggle ends in.
          show?.unMarkAsBanned()
          return 'deactivated'
        }}
        accessories={accessories}
      />
    </View>
  )
}

/**
 * Looks the show up by its id for itself, so it does not depend on the header having been drawn.
 */
export const LiveShowPlayNowSection = ({
  albumId,
  tracks,
}: Pick<ShowPlayControlsProps, 'tracks'> & { albumId: string }) => (
  <UiLogPoint sectionName="LiveShowPlayNowSection">
    <View style={{ paddingBottom: 16 }}>
      <WithAlbum albumId={albumId}>{show => <ShowPlayControls show={show} tracks={tracks} />}</WithAlbum>
    </View>
  </UiLogPoint>
)

// — More about it —

export const notesOf = ({ showData }: Album): string => (showData?.notes ?? []).join('\n')

/** How long it is and in what format, and what there is to say about it. */
export function LiveShowInfo({ albumId, info }: { albumId: string; info: ShowInfoData }): ReactNode {
  const s = useS()
  const { isWideScreen } = useAppUiConfiguration()
  const padding = usePagePadding()
  // The length comes from the server's info, the format and the notes from the album object. An
  // album without a format shows one fact fewer.
  return (
    <CoreObjectWidget
      type="album"
      objectId={albumId}
      builder={show => {
        // Empty when there are no notes, and then the markdown block is left out. Several notes
        // are joined by single line breaks, so the renderer gets one text.
        const notes = notesOf(show)
        return (
          <View style={{ ...padding, paddingVertical: 24, gap: 24 }}>
            <WrappedItemArrangementView separated alignment={isWideScreen ? 'flex-start' : 'center'}>
              <LengthFact seconds={info.lengthSeconds} />
              <FactText>{s.show}</FactText>
              {show.state.albumFormat && <FormatFact album={show} />}
            </WrappedItemArrangementView>
            {notes && <MarkdownRenderer markdown={notes} />}
          </View>
        )
      }}
    />
  )
}
