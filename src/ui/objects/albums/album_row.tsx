/*
 * Draws an album as a row in a list, and exports a rating and the release date text, which the
 * album tiles use too. `AlbumRow` follows the album's state and fills in the texts from it, while
 * the frame and the handling of gestures are left to `GenericDetailItemRow`, which also gets the
 * props that `AlbumRow` doesn't take out by name. The cover, the format line and the badges are
 * given the album object instead and get what they need from that. A tap leads to the album's
 * page, and the menu opens from its button or, unless turned off, from a long press.
 */
import type { ReactNode } from 'react'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { RatingIndicator } from '#src/design_system/controls/indicators/rating_displays.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { addedDaysAgoText } from '#src/library/display/added_days_ago.ts'
import { badgesIn } from '#src/library/display/album_badges.ts'
import {
  albumShownReleaseDate,
  DateStringDisplayFormatter,
} from '#src/library/display/date_string_display_formatter.ts'
import { GeneralDisplayValueTranslators } from '#src/library/display/general_display_formatters.ts'
import type { Album, AlbumState } from '#src/library/objects/album.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import type { DownloadStatus } from '#src/records/downloads/download_status.ts'
import { HighlightedBrowserBodyText, HighlightedRowTitle } from '#src/ui/lists/highlighted_texts.tsx'
import { AlbumMenu } from '#src/ui/menus/object_menus.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import {
  type DownloadableDetailItemAttrOrdering,
  DownloadedFormatLine,
} from '#src/ui/objects/downloading/downloaded_format.tsx'
import { useListenable, useStateOf } from '#toolkit/tree/follow.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import type { Navigator } from '#toolkit/views/navigator.tsx'
import type { Style } from '#toolkit/views/style.ts'
import { AlbumBadgeSet, type BadgeSources } from '../album_badge_set.tsx'
import { type DetailItemRowOptions, GenericDetailItemRow } from '../generic_detail_item_row.tsx'
import { AlbumImage } from './album_image.tsx'

/** "July 4, 2019": when the music first came out. Empty when nobody knows. */
export const releaseDateText = ({
  originalReleaseDate,
  releaseDate,
}: Pick<AlbumState, 'originalReleaseDate' | 'releaseDate'>): string =>
  DateStringDisplayFormatter.fromPackedNumericDateString(
    albumShownReleaseDate(originalReleaseDate, releaseDate) ?? '',
  ).dateString()

/**
 * `detailWidth`, `rowAlignment` and the options of the generic row pass through `AlbumRow`
 * untouched. The three props of `BadgeSources` go to the badges below the texts, not to those on
 * the cover.
 */
export interface AlbumRowProps extends DetailItemRowOptions, BadgeSources {
  album: Album
  /** Of the texts, where they don't take the room that is left. */
  detailWidth?: number | undefined
  /** Below the badges. */
  detailFooter?: ReactNode
  rowAlignment?: Style['alignItems'] | undefined
  /** Above the title. */
  showDate?: boolean | undefined
  /** In place of the word "Album", where `showType` has it. */
  showDateAdded?: boolean | undefined
  /**
   * Not enough by itself: the album's state has to say `isDownloadSupported` as well, or the row
   * gets no `download` at all.
   */
  showDownloadIcon?: boolean | undefined
  /**
   * Travels inside `download`, so it has no effect where the icon is off. The set may hold
   * `undefined`, which lets a caller hide the case of no status too.
   */
  hideDownloadStatuses?: ReadonlySet<DownloadStatus | undefined> | undefined
  /** Of an album that is on the phone. */
  showFormatInformation?: boolean | undefined
  /**
   * Goes to the format line alone, so it matters only together with `showFormatInformation`.
   */
  attributeOrdering?: DownloadableDetailItemAttrOrdering | undefined
  /** Otherwise only its button opens the menu. */
  showMenuOnLongPress?: boolean | undefined
  /** Of the title and the artist. */
  textStandardColorId?: string | undefined
  /** Of what the field above searches for in them. */
  textHighlightColorId?: string | undefined
  /**
   * Replaces the automation id of the title as a whole; the date and the artist keep the ids that
   * derive from the row's own.
   */
  titleKey?: string | undefined
  /** Where the album's page opens. */
  navigator?: Navigator | undefined
  /** The tag whose page the row stands on. */
  withinTag?: Tag | undefined
  /** Before the album's page opens. */
  onTap?: (() => void) | undefined
}

/** An album in a list. */
export function AlbumRow({
  album,
  detailFooter,
  showDate = false,
  showDateAdded = false,
  showDownloadIcon = true,
  hideDownloadStatuses,
  showFormatInformation = false,
  attributeOrdering,
  showMenuOnLongPress = true,
  textStandardColorId,
  textHighlightColorId,
  titleKey,
  navigator,
  withinTag,
  onTap,
  sources,
  librarySources,
  filteringByLibrary,
  ...row
}: AlbumRowProps) {
  const s = useS()
  // Taken without a selector, since the title, the artist, the dates and the download support are
  // all read from it.
  const state = useStateOf(album)
  // With `||` an empty id falls back to 'album_row' just like a missing one. The versions of an
  // album pass 'album_version_row', so their parts derive from that instead.
  const part = (name: string) => derivedAutomationId(row.automationId || 'album_row', name)
  // Serves both the button and the long press, so that the menu knows of `withinTag` whichever way
  // it was opened.
  const showMenu = (context: ViewContext) => AlbumMenu.show(context, album, { withinTag })
  const colors = { standardColorId: textStandardColorId, highlightColorId: textHighlightColorId }
  // The type text falls back in two steps: without `showDateAdded`, or when there is no text for
  // the import date, the row says the word for "Album".
  return (
    <GenericDetailItemRow
      {...row}
      typeText={(showDateAdded && addedDaysAgoText(s, state.importDate)) || s.album}
      itemDescription={`Album row (album ID: ${album.id})`}
      contextMenuAutomationId="album_row_more"
      image={
        <AlbumImage
          album={album}
          size={64}
          placeholderCacheUse="forceAnyPlaceholder"
          badgeDisplayRow="top"
          badgeInset={4}
          dropShadow
        />
      }
      download={
        showDownloadIcon && state.isDownloadSupported
          ? { item: album, hiddenStatuses: hideDownloadStatuses }
          : undefined
      }
      onTap={context => {
        // Nothing waits for its result and it can't call off the navigation by returning
        // something; only if it throws is the next line not reached.
        onTap?.()
        Navigate.albumPage(context, album.id, { navigator })
      }}
      onLongPress={showMenuOnLongPress ? showMenu : undefined}
      onContextMenuTap={showMenu}
    >
      {showDate && (
        <BodyText
          bodyTextType="bodyText3"
          colorId={colorIds.secondaryText}
          automationId={part('date')}
          style={{ marginBottom: 2 }}
        >
          {releaseDateText(state)}
        </BodyText>
      )}
      <HighlightedRowTitle
        {...colors}
        highlightValue
        text={state.title}
        automationId={titleKey ?? part('title')}
      />
      <HighlightedBrowserBodyText
        {...colors}
        bodyTextType="bodyText3"
        text={state.albumArtist}
        automationId={part('artist')}
      />
      {showFormatInformation && <DownloadedFormatLine item={album} ordering={attributeOrdering} />}
      <AlbumBadgeSet
        object={album}
        includedBadgeTypes={badgesIn.albumRow}
        sources={sources}
        librarySources={librarySources}
        filteringByLibrary={filteringByLibrary}
        style={{ paddingStart: 3, marginTop: 4 }}
      />
      {detailFooter}
    </GenericDetailItemRow>
  )
}

export interface AlbumRatingProps {
  album: Album
  /** As the page of the album says, for those whom the user hasn't rated. */
  pageRating: number | undefined
}

/** What the user thinks of an album, or else what everybody does. */
export function AlbumRating({ album, pageRating }: AlbumRatingProps) {
  // The rating is read from the album object and not from a followed state value, so without this
  // line nothing here would draw it anew when the user changes it.
  useListenable(album)
  const action = useThemeColor(colorIds.action)
  // Compared with `undefined` below, so a rating of 0 by the user still counts as their own. With
  // `own` undefined and `pageRating` 4, the indicator shows 4 in its default color; with `own` 2
  // it shows 2 in the action color, whatever the page says; with neither it shows 0.
  const own = album.rating
  return (
    <RatingIndicator
      rating={GeneralDisplayValueTranslators.ratingValueToUiRatingMagnitude(own ?? pageRating ?? 0)}
      color={own === undefined ? undefined : action}
    />
  )
}
