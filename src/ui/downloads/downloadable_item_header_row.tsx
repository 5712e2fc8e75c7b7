/*
 * Heads the menu of an album or a playlist with an icon, the title and a line of facts. The
 * download's status supplies the kind of request, which picks the icon, while the cache of
 * download data, asked by the object's id, supplies format, size and quality. Either may be
 * missing, and then its part is left out while the title stays.
 */
import type { ReactNode } from 'react'
import { FileSize } from '#common/file_size.ts'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { useIsWide } from '#src/design_system/controls/drawers/sheet_max_width.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { ListIdHelper } from '#src/ui/menus/list_id.tsx'
import { IconRegion } from '#src/ui/menus/list_menu.tsx'
import { useAlbumDownloadStatus } from '#src/ui/objects/downloading/album_download_status.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

/** What the menu of a download is about: whose wish it was, and what of it is on the phone. */
export function DownloadableItemHeaderRow({ object }: { object: Album | Playlist }) {
  const context = useViewContext()
  const { downloadDataCache } = useCore().downloadManager
  const download = useAlbumDownloadStatus(object)
  const isWide = useIsWide()
  // Read at the time of rendering, so facts that reach the cache later show with the next render.
  const facts = downloadDataCache.getKeyCachedData(object.objectId)
  const quality = facts?.downloadQualityLevel
  // Parts that are unknown turn out falsy and are filtered out before the join, so no stray dots
  // remain. With no format, a size of 0 and a known quality, the line is the quality alone; with
  // no facts it is empty and isn't rendered. As the line is also the key of its text, a changed
  // fact counts as new content to the swapper.
  const description = [
    facts?.formatInfo?.format?.toUpperCase(),
    facts && facts.downloadedSize >= 1 && FileSize.getReadableSize(facts.downloadedSize, 0),
    quality && GeneralDisplayFormatters.downloadQualityString(context, quality),
  ]
    .filter(Boolean)
    .join(' · ')
  return (
    <View
      ref={context.ref}
      style={{ flexDirection: 'row', alignItems: 'center', marginStart: isWide ? 0 : -10 }}
    >
      <IconRegion>{iconOf(download?.requestContextType)}</IconRegion>
      <View style={{ flex: 1 }}>
        <BodyText bodyTextType="bodyText1" highlightValue maxTextLines={2} automationId="download_menu_title">
          {object.objectType === 'album' ? object.title : object.name}
        </BodyText>
        <AnimatedContentSwapper alignment="fill">
          {description && (
            <BodyText key={description} bodyTextType="bodyText3" colorId={colorIds.secondaryText}>
              {description}
            </BodyText>
          )}
        </AnimatedContentSwapper>
      </View>
    </View>
  )
}

/**
 * Without a known kind of request the result is undefined, and the region around it is rendered
 * with no icon.
 */
const iconOf = (requestContextType: 'manual' | 'smart' | undefined): ReactNode =>
  requestContextType &&
  ListIdHelper.itemIcon(requestContextType === 'smart' ? 'smartdownload' : 'viewAllDownloads')
