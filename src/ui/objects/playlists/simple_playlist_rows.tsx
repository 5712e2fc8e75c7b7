/*
 * Builds the rows from which a playlist or a folder is picked. Both rows are a
 * GenericDetailItemRow with its context menu turned off, and both draw their name through
 * NameToChoose, which changes its look while the inherited search holds an expression. Each row
 * listens to its playlist or folder, whose data it reads afresh on each drawing. What a tap does
 * is left to the caller's onTap.
 */
import type { ReactNode } from 'react'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { highlightedSubstringKey } from '#src/design_system/controls/texts/highlighted_substring_text.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { S } from '#src/l10n/s.ts'
import type { AlbumBadgeType } from '#src/library/display/album_badges.ts'
import { DurationDisplayFormatter } from '#src/library/display/duration_display_formatter.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { PlaylistFolder } from '#src/library/playlists/playlist_folder.ts'
import {
  HighlightedBrowserBodyText,
  type HighlightedBrowserBodyTextProps,
  InverseHighlightedSearchBodyScheme,
} from '#src/ui/lists/highlighted_texts.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { AlbumBadgeSet, type AlbumBadgeSetProps } from '../album_badge_set.tsx'
import { PlaylistFolderIcon } from '../folders/playlist_folder_icon.tsx'
import {
  type DetailItemRowOptions,
  GenericDetailItemRow,
  type RowHandler,
} from '../generic_detail_item_row.tsx'
import { PlaylistTileImage, SmartPlaylistIcon } from './playlist_image.tsx'

// What stands where a playlist or a folder is chosen. Menus lead there, so none of it has one.

const line = { flexDirection: 'row', alignItems: 'center', gap: 4 } as const

/**
 * Built once for the module, so that each drawing passes the same set on. A badge type that isn't
 * listed here doesn't show in these rows.
 */
const badges: ReadonlySet<AlbumBadgeType> = new Set([
  'DownloadCompleteAlbumBadge',
  'SmartDownloadCompleteAlbumBadge',
  'DownloadQueuedAlbumBadge',
  'LibraryAlbumBadge',
  'QobuzAlbumBadge',
  'TIDALAlbumBadge',
  'KKBOXAlbumBadge',
  'iTunesAlbumBadge',
])

/**
 * The object and the badge types come after the spread props, so that nothing spread in can
 * replace them.
 */
export const PlaylistBadges = ({
  playlist,
  ...props
}: { playlist: Playlist } & Pick<AlbumBadgeSetProps, 'iconSize' | 'style'>) => (
  <AlbumBadgeSet {...props} object={playlist} includedBadgeTypes={badges} />
)

/** "12 tracks · 48 minutes"; empty for a playlist without any. */
export function playlistSummaryOf(
  { data: { itemCount, lengthSeconds } }: Playlist,
  context: ViewContext,
): string {
  // Either number below 1 empties the whole text: 12 tracks with a length of 0 give '', not "12
  // tracks". A caller that wants the count anyway has to add it, as SimplePlaylistRow does.
  if (itemCount < 1 || lengthSeconds < 1) return ''
  // The context carries the language for both halves of the text. 2880 seconds are the 48 minutes
  // of the example above.
  const length = DurationDisplayFormatter.ofSeconds(lengthSeconds).longSimpleDurationDisplayString(context)
  return `${S.of(context).xTracks(itemCount)} · ${length}`
}

/** While somebody searches, what completes the searched text is set off, and all of it has one colour. */
function NameToChoose({
  colorId,
  searchedColorId = colorIds.primaryText,
  style,
  ...props
}: Pick<HighlightedBrowserBodyTextProps, 'text' | 'automationId' | 'style'> & {
  /**
   * Used while nobody searches. During a search searchedColorId takes over for the matched and the
   * unmatched text alike; passing undefined for it gives the primary text colour.
   */
  colorId: string
  searchedColorId?: string | undefined
}) {
  // No inherited value and a value without an expression both count as not searching.
  const isSearching = useInherited(highlightedSubstringKey)?.searchRegExp !== undefined
  // Common to both forms, so that text, automation id and type size can't drift apart between
  // them.
  const name = { ...props, bodyTextType: 'bodyText1' } as const
  // The keys tell the switcher that these are two different contents. They depend on whether there
  // is a search and not on its text, so typing further letters keeps the same child.
  return (
    <CrossFadeSwitcher rate="slow" alignment="centerStart" style={style}>
      {isSearching ? (
        <InverseHighlightedSearchBodyScheme key="searched">
          <HighlightedBrowserBodyText
            {...name}
            standardColorId={searchedColorId}
            highlightColorId={searchedColorId}
          />
        </InverseHighlightedSearchBodyScheme>
      ) : (
        <HighlightedBrowserBodyText key="plain" {...name} standardColorId={colorId} />
      )}
    </CrossFadeSwitcher>
  )
}

/**
 * What isn't taken out by name, such as onTap, automationId and showType, goes on to
 * GenericDetailItemRow.
 */
export interface SimplePlaylistRowProps extends Pick<DetailItemRowOptions, 'automationId' | 'showType'> {
  playlist: Playlist
  /**
   * Changes the look alone: the picture is drawn at half opacity, the smart playlist's icon at
   * 0.6, the name in the disabled colour. onTap is handed on all the same.
   */
  isDisabled?: boolean
  showBadges?: boolean
  /** How many tracks it has, and how long they are. */
  showTrackSummary?: boolean
  /**
   * On unless turned off; handed to the picture.
   */
  useCollage?: boolean
  /** Of the square around the picture, and of the picture itself. */
  imageBoxSize: number
  /**
   * May exceed the box. A picture of 48 in a box of 40 starts at the same edge as a smaller one
   * and reaches 8 beyond the other edge.
   */
  tileImageSize: number
  /** The last line. */
  subtitle?: ReactNode
  onTap: RowHandler
}

/** A playlist in few lines and without a menu, where one is chosen. */
export function SimplePlaylistRow({
  playlist,
  isDisabled = false,
  showBadges = false,
  showTrackSummary = false,
  useCollage = true,
  imageBoxSize,
  tileImageSize,
  subtitle,
  ...row
}: SimplePlaylistRowProps) {
  const s = useS()
  // The name and the data are read straight from the playlist object, so without this a change in
  // it wouldn't redraw the row.
  useListenable(playlist)
  const { itemCount } = playlist.data
  const context = useViewContext()
  // The summary line is left out for a playlist with no tracks, even where it was asked for. With
  // 12 tracks of unknown length the summary is empty, and the count alone takes its place.
  return (
    <GenericDetailItemRow
      {...row}
      useContextMenu={false}
      typeText={s.playlist}
      imageSize={imageBoxSize}
      image={
        <View
          style={{
            width: imageBoxSize,
            height: imageBoxSize,
            // A larger picture still begins where those of other rows do.
            alignItems: 'flex-start',
            justifyContent: 'center',
            opacity: isDisabled ? 0.5 : 1,
          }}
        >
          <PlaylistTileImage playlist={playlist} size={tileImageSize} useCollage={useCollage} />
        </View>
      }
    >
      <View testID={derivedAutomationId(row.automationId, 'title')} style={[line, { gap: 8 }]}>
        <NameToChoose
          text={playlist.name}
          colorId={isDisabled ? colorIds.disabledTitle : colorIds.title}
          style={{ flexShrink: 1 }}
        />
        {playlist.type === 'smart' && (
          <View style={{ opacity: isDisabled ? 0.6 : 1 }}>
            <SmartPlaylistIcon />
          </View>
        )}
        {showBadges && <PlaylistBadges playlist={playlist} iconSize="badgeMedium" />}
      </View>
      {showTrackSummary && itemCount > 0 && (
        <BodyText
          bodyTextType="bodyText3"
          colorId={colorIds.secondaryText}
          wrapText={false}
          overflowType="fade"
          style={{ marginTop: 2 }}
        >
          {playlistSummaryOf(playlist, context) || s.xTracks(itemCount)}
        </BodyText>
      )}
      {subtitle && <View style={{ marginTop: 2 }}>{subtitle}</View>}
    </GenericDetailItemRow>
  )
}

/**
 * The size serves twice: for the icon and for the room that the row keeps for it. Names line up
 * between rows only where these sizes agree, as 22 and 23 shift the text by one.
 */
const appearances = {
  normal: { colorId: colorIds.dimmedIcon, size: 22 },
  disabled: { colorId: colorIds.disabledOutline, size: 22 },
  emphasized: { colorId: colorIds.objectIcon, size: 23 },
  emphasizedMedium: { colorId: colorIds.objectIcon, size: 22 },
  uniform: { colorId: colorIds.objectIcon, size: 23 },
}
/**
 * Taken from the table's keys, so a new entry there is at once a permitted appearance.
 */
export type SimplePlaylistFolderRowAppearance = keyof typeof appearances

export interface SimplePlaylistFolderRowProps {
  folder: PlaylistFolder
  appearance?: SimplePlaylistFolderRowAppearance
  /**
   * The name's id is derived from it, so rows with different ids also have titles that can be told
   * apart.
   */
  automationId?: string
  onTap: RowHandler
}

/** A folder in one line, where one is chosen. */
export function SimplePlaylistFolderRow({
  folder,
  appearance = 'normal',
  automationId = 'playlist_folder_row',
  onTap,
}: SimplePlaylistFolderRowProps) {
  const s = useS()
  // A renamed folder redraws through this, as its name is asked for during drawing.
  useListenable(folder)
  const { colorId, size } = appearances[appearance]
  // The other appearances change just the icon; this one also dims the name, with or without a
  // search.
  const isDisabled = appearance === 'disabled'
  // A folder without a parent is the root and is labelled as all playlists instead of by its own
  // name.
  return (
    <GenericDetailItemRow
      automationId={automationId}
      useContextMenu={false}
      imageSize={size}
      image={<PlaylistFolderIcon folder={folder} size={size} colorId={colorId} />}
      onTap={onTap}
    >
      <NameToChoose
        colorId={isDisabled ? colorIds.disabledTitle : colorIds.title}
        searchedColorId={isDisabled ? colorIds.disabledTitle : undefined}
        text={folder.parentId === undefined ? s.allPlaylists : folder.getName(s)}
        automationId={derivedAutomationId(automationId, 'title')}
      />
    </GenericDetailItemRow>
  )
}
