import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { Artist } from '#src/library/objects/artist.ts'
import type { Tag } from '#src/library/tags/tag.ts'
import { HighlightedBrowserBodyText, HighlightedRowTitle } from '#src/ui/lists/highlighted_texts.tsx'
import { ArtistMenu } from '#src/ui/menus/object_menus.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { useStateOf } from '#toolkit/tree/follow.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { type DetailItemRowOptions, GenericDetailItemRow } from '../generic_detail_item_row.tsx'
import { ArtistImage, ArtistImageBlankPlaceholder } from './artist_image.tsx'

export interface ArtistRowProps extends DetailItemRowOptions {
  artist: Artist
  /** Under the name, such as what the artist did on an album. */
  subTitle?: string | undefined
  /** Of the name. */
  textColorId?: string | undefined
  /** Of the name, in place of the row's own. */
  titleKey?: string | undefined
  /** The tag whose page the row stands on. */
  withinTag?: Tag | undefined
  /** Before the artist's page opens. */
  onTap?: (() => void) | undefined
  /** In place of the artist's page. */
  open?: (() => void) | undefined
}

/** An artist in a list. One of whom only the name is known leads nowhere. */
export function ArtistRow({
  artist,
  subTitle,
  textColorId,
  titleKey,
  withinTag,
  onTap,
  open,
  isInteractive = true,
  useContextMenu = true,
  ...row
}: ArtistRowProps) {
  const s = useS()
  const { name, isNameOnly } = useStateOf(artist)
  const part = (name: string) => derivedAutomationId(row.automationId || 'artist_row', name)
  const showMenu = (context: ViewContext) => ArtistMenu.show(context, artist, { withinTag })
  return (
    <GenericDetailItemRow
      {...row}
      isInteractive={isInteractive && !isNameOnly}
      useContextMenu={useContextMenu && !isNameOnly}
      typeText={s.artist}
      itemDescription={`Artist row (${name}/${artist.id})`}
      image={
        <ArtistImage
          artist={artist}
          shape="circular"
          size={64}
          placeholderCacheUse="forceAnyPlaceholder"
          loadingPlaceholder={<ArtistImageBlankPlaceholder />}
          fadeInErrorContent
        />
      }
      onTap={context => {
        onTap?.()
        if (open) open()
        else Navigate.artistPage(context, artist.id)
      }}
      onLongPress={showMenu}
      onContextMenuTap={showMenu}
    >
      <HighlightedRowTitle
        text={name}
        standardColorId={textColorId}
        automationId={titleKey ?? part('title')}
      />
      {subTitle !== undefined && (
        <HighlightedBrowserBodyText
          bodyTextType="bodyText3"
          text={subTitle}
          standardColorId={colorIds.secondaryText}
          automationId={part('subtitle')}
          style={{ paddingTop: 2 }}
        />
      )}
    </GenericDetailItemRow>
  )
}
