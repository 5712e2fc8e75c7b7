/*
 * Shows a playlist as one row of a list and decides which page opens for it. PlaylistRow fills the
 * generic row with picture, name, badges and folder indicators, and leaves the line under the name
 * to SummaryLine. That line shows the downloaded format or, failing that, the summary of the
 * playlist. The choice of page is a function of its own because the tiles use it too, so a
 * playlist leads to the same page from either place.
 */
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import { HighlightedBrowserBodyText } from '#src/ui/lists/highlighted_texts.tsx'
import { PlaylistMenu } from '#src/ui/menus/object_menus.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import {
  type DownloadableDetailItemAttrOrdering,
  useDownloadedFormatText,
} from '#src/ui/objects/downloading/downloaded_format.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import {
  PlaylistParentFolderIndicator,
  PlaylistParentFolderTypeIndicator,
} from '../folders/playlist_folder_icon.tsx'
import { type DetailItemRowOptions, GenericDetailItemRow } from '../generic_detail_item_row.tsx'
import { PlaylistTileImage, SmartPlaylistIcon } from './playlist_image.tsx'
import { PlaylistBadges, playlistSummaryOf } from './simple_playlist_rows.tsx'

/** Those of services, and those that the maker's editors have written, have pages of another kind. */
export function openPlaylist(context: ViewContext, playlist: Playlist): void {
  // The two pages take different things: the editorial page gets the plain data, the details page
  // the Playlist object itself. A streaming playlist goes to the editorial page whatever its type
  // is.
  if (playlist.isStreamingPlaylist || playlist.type === 'tarnEditorial')
    Navigate.editorialPlaylistPage(context, playlist.data)
  else Navigate.playlistDetailsPage(context, playlist)
}

export interface PlaylistRowProps extends DetailItemRowOptions {
  playlist: Playlist
  showDownloadIcon?: boolean | undefined
  /** Of what has come of a playlist that is to be on the phone, in place of its length. */
  showFormatInformation?: boolean | undefined
  attributeOrdering?: DownloadableDetailItemAttrOrdering | undefined
  /** The folder that holds it: behind its length, or in a line of its own. */
  parentFolderIndicator?: 'inlineWithSummary' | 'standalone' | undefined
  /** The service that it comes from. */
  showParentFolderTypeIndicator?: boolean | undefined
  /** Whether the covers of four albums may stand for it. */
  useCollage?: boolean | undefined
  /**
   * An automation ID for the title, not a React key. Without it the ID is derived from that of the
   * row, and failing that it is 'playlist_row_title'.
   */
  titleKey?: string | undefined
  /** The tag whose page the row stands on. */
  withinTag?: Tag | undefined
  /** Before its page opens. */
  onTap?: (() => void) | undefined
}

/** A playlist in a list. */
export function PlaylistRow({
  playlist,
  showDownloadIcon = true,
  showFormatInformation = false,
  attributeOrdering,
  parentFolderIndicator,
  showParentFolderTypeIndicator = false,
  useCollage = true,
  titleKey,
  withinTag,
  onTap,
  ...row
}: PlaylistRowProps) {
  const s = useS()
  // Name, type and badges are read from the playlist object while rendering, and the object stays
  // the same when its contents change. Without listening, the row would go on showing the old
  // name.
  useListenable(playlist)
  const { name, objectId } = playlist
  const part = (partName: string) => derivedAutomationId(row.automationId, partName)
  const showMenu = (context: ViewContext) => PlaylistMenu.show(context, playlist, { withinTag })
  return (
    <GenericDetailItemRow
      {...row}
      typeText={s.playlist}
      itemDescription={`Playlist row (playlist ID: ${objectId}, playlist name: ${name})`}
      image={<PlaylistTileImage playlist={playlist} size={64} useCollage={useCollage} />}
      download={showDownloadIcon && playlist.isDownloadSupported ? { item: playlist } : undefined}
      onTap={context => {
        // Comes in addition to the navigation and can't replace or stop it, short of throwing. It
        // isn't awaited, so only its synchronous work is done before the page is asked for.
        onTap?.()
        openPlaylist(context, playlist)
      }}
      onLongPress={showMenu}
      onContextMenuTap={showMenu}
    >
      <View style={line}>
        <HighlightedBrowserBodyText
          bodyTextType="bodyText2"
          text={name}
          automationId={titleKey ?? part('title') ?? 'playlist_row_title'}
          style={{ flexShrink: 1 }}
        />
        {playlist.type === 'smart' && <SmartPlaylistIcon />}
      </View>
      <SummaryLine
        playlist={playlist}
        automationId={part('subtitle')}
        showFormatInformation={showFormatInformation}
        attributeOrdering={attributeOrdering}
        isFolderShown={parentFolderIndicator === 'inlineWithSummary'}
      />
      <PlaylistBadges playlist={playlist} style={{ paddingStart: 3, marginTop: 4 }} />
      {parentFolderIndicator === 'standalone' && <PlaylistParentFolderIndicator playlist={playlist} />}
      {showParentFolderTypeIndicator && <PlaylistParentFolderTypeIndicator playlist={playlist} />}
    </GenericDetailItemRow>
  )
}

/**
 * Shared by the line of the name and the summary line. It may stand below PlaylistRow because it
 * is read when a row renders, after the module has loaded.
 */
const line = { flexDirection: 'row', alignItems: 'center', gap: 4 } as const

interface SummaryLineProps extends Pick<PlaylistRowProps, 'showFormatInformation' | 'attributeOrdering'> {
  playlist: Playlist
  automationId: string | undefined
  isFolderShown: boolean
}

function SummaryLine({
  playlist,
  automationId,
  showFormatInformation,
  attributeOrdering,
  isFolderShown,
}: SummaryLineProps) {
  const context = useViewContext()
  // The hook has to run on every render, so the condition is in its argument: undefined stands for
  // a row that doesn't want the format.
  const format = useDownloadedFormatText(showFormatInformation ? playlist : undefined, attributeOrdering)
  // An empty format text also gives way to the summary, which ?? would not allow.
  const summary = format || playlistSummaryOf(playlist, context)
  // Keyed by its words, so that new text mounts a new element and CrossFadeSwitcher has an old and
  // a new one to fade between. With a fixed key the words would change in place.
  const text = (words: string) => (
    <BodyText key={words} bodyTextType="bodyText3" colorId={colorIds.secondaryText} wrapText={false}>
      {words}
    </BodyText>
  )
  // The dot goes in front of the folder only when there is a summary to part it from, so the line
  // never begins with a dot.
  return (
    <View testID={automationId} style={line}>
      {summary && (
        <CrossFadeSwitcher rate="slow" alignment="centerStart" style={{ flexShrink: 1 }}>
          {text(summary)}
        </CrossFadeSwitcher>
      )}
      {isFolderShown && <PlaylistParentFolderIndicator playlist={playlist} leading={summary && text('·')} />}
    </View>
  )
}
