/*
 * Draws folders of the server's storage, and what lies in them, as rows and tiles for lists and
 * cards. A list hands each entry to FolderItemRow, which lets rowOf choose the row by the entry's
 * type and by the shape of its item. Folders, storage locations and favourite tiles open the same
 * details page through Navigate.folderDetails, with a location as its argument. The views keep no
 * state of their own: what they show follows from their props and the theme.
 */
import type { ReactNode } from 'react'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { PrimaryToggleIconButton } from '#src/design_system/controls/buttons/toggle_buttons.tsx'
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPointBuilder } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { FolderItem, FolderLocation } from '#src/records/folder_records.ts'
import { BaseRowCard } from '#src/ui/layout/row_card.tsx'
import { HighlightedBrowserBodyText } from '#src/ui/lists/highlighted_texts.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { GenericDetailItemRow } from '../generic_detail_item_row.tsx'
import { AuxFileRow, SkippedFileRow, TrackFileRow } from './file_rows.tsx'
import { FolderItemFolderIcon } from './folder_icon.tsx'
import { FolderLocationPathIndicator } from './folder_path.tsx'

// Folders of the server's storage.

/** A folder in another one. */
export function FolderRow({
  entry,
  automationId = 'folder_row',
}: {
  entry: FolderItem
  /**
   * Also the stem from which the title and the subtitle derive their own ids, so another value
   * here changes all three.
   */
  automationId?: string
}) {
  // The defaults stand in for undefined fields only: a folder without a name shows an empty title,
  // and one without a count is treated as having 0 tracks.
  const { pathName = '', trackCount = 0, contentLocation } = entry
  const s = useS()
  // The second line is left out at 0 tracks. The comparison matters: a bare trackCount before the
  // && would hand the number 0 itself to the view, while trackCount > 0 gives false, which draws
  // nothing.
  return (
    <GenericDetailItemRow
      automationId={automationId}
      useContextMenu={false}
      imageSize={48}
      image={<FolderItemFolderIcon entry={entry} size={48} />}
      onTap={context => Navigate.folderDetails(context, contentLocation)}
    >
      <HighlightedBrowserBodyText
        bodyTextType="bodyText2"
        text={pathName}
        automationId={derivedAutomationId(automationId, 'title')}
      />
      {trackCount > 0 && (
        <HighlightedBrowserBodyText
          bodyTextType="bodyText3"
          standardColorId={colorIds.tertiaryText}
          text={s.xTracks(trackCount)}
          automationId={derivedAutomationId(automationId, 'subtitle')}
        />
      )}
    </GenericDetailItemRow>
  )
}

/** One entry of a folder, whatever it is. All pictures stand below each other, behind the numbers of tracks. */
export const FolderItemRow = ({ entry }: { entry: FolderItem }) => (
  <CrossFadeSwitcher rate="slow" passesConstraintsThrough>
    <View key={entry.type} style={entry.type !== 'track' && { paddingStart: 32 }}>
      {rowOf(entry)}
    </View>
  </CrossFadeSwitcher>
)

/**
 * Picks the row by type, then checks that the item has the field that belongs to that type. The
 * "in" checks narrow the item for the compiler and also hold at run time: an entry of type 'track'
 * whose item has a fileKey but no trackId passes every branch and ends as null.
 */
function rowOf(entry: FolderItem): ReactNode {
  const { type, item, pathName: fileName = '', contentLocation } = entry
  // Has to come before the check for an item, since a folder's row needs just the entry; the other
  // way round, folders without an item would disappear.
  if (type === 'folder') return <FolderRow entry={entry} />
  // A file's row is built from its item, so without one there is nothing to draw. The caller's
  // padded View still stands around the null.
  if (!item) return null
  if (type === 'track' && 'trackId' in item)
    return <TrackFileRow automationId="track_row" trackId={item.trackId} />
  if (type === 'auxFile' && 'fileKey' in item)
    return <AuxFileRow fileName={fileName} contentLocation={contentLocation} file={item} />
  if (type === 'skippedFile' && 'reason' in item) return <SkippedFileRow fileName={fileName} file={item} />
  return null
}

/**
 * What a storage location's row takes; the id is again the stem for those of the title and the
 * path.
 */
interface FolderLocationRowProps {
  location: FolderLocation
  automationId?: string
}

/** One of the server's storage locations. */
export function FolderLocationRow({
  location,
  automationId = 'folder_location_row',
}: FolderLocationRowProps) {
  // The folder picture gets its tint from the theme through this hook, which therefore has to run
  // on each render, before the return.
  const color = useThemeColor(colorIds.dimmedIcon)
  // The default music folder shows its name alone; a location of another type has its path as a
  // second line.
  return (
    <GenericDetailItemRow
      automationId={automationId}
      useContextMenu={false}
      imageSize={48}
      image={<TarnImage image="folderIcon" style={{ width: 48, height: 48, color }} />}
      onTap={context => Navigate.folderDetails(context, location)}
    >
      <HighlightedBrowserBodyText
        bodyTextType="bodyText2"
        standardColorId={colorIds.title}
        text={location.name}
        automationId={derivedAutomationId(automationId, 'title')}
      />
      {location.locationType !== 'defaultMusicFolder' && (
        <FolderLocationPathIndicator
          location={location}
          automationId={derivedAutomationId(automationId, 'subtitle')}
        />
      )}
    </GenericDetailItemRow>
  )
}

/** A favourite folder. */
export const FolderItemTile = ({ entry }: { entry: FolderItem }) => {
  // The name is also the key inside the switcher, so a tile that gets an entry with another name
  // swaps its whole content instead of changing the text in place.
  const { pathName = '', contentLocation } = entry
  // The tap navigates with the context that the builder receives, which lies within the log point,
  // so the tile needs no context from its parent.
  return (
    <UiLogPointBuilder
      itemDescription={`Folder tile (${pathName})`}
      builder={context => (
        <CrossFadeSwitcher rate="slow" passesConstraintsThrough>
          <InteractionScaler
            key={pathName}
            automationId="folder_tile"
            onTap={() => Navigate.folderDetails(context, contentLocation)}
            style={{ alignItems: 'center', gap: 6 }}
          >
            <FolderItemFolderIcon entry={entry} size={48} isFavorite />
            <HighlightedBrowserBodyText
              bodyTextType="bodyText2"
              standardColorId={colorIds.title}
              text={pathName}
              alignment="center"
              wrapText
              maxTextLines={2}
              overflowType="ellipsis"
              automationId="folder_tile_title"
            />
          </InteractionScaler>
        </CrossFadeSwitcher>
      )}
    />
  )
}

/** Stands where favourite folders will be. */
export const FolderFavoritesRowCard = () => (
  <BaseRowCard automationId="folder_favorites_card">
    <View
      style={{
        flexDirection: 'row',
        alignItems: 'center',
        gap: 16,
        paddingHorizontal: 12,
        paddingVertical: 10,
      }}
    >
      {/* It only shows which button is meant. */}
      <View accessibilityHidden pointerEvents="none">
        <PrimaryToggleIconButton
          sizeCategory="large"
          accessibilityLabel={useS().favorite}
          stateChangeValidator={() => 'deactivated'}
        >
          <Icon name="notFavorite" size={35} />
        </PrimaryToggleIconButton>
      </View>
      <BodyText bodyTextType="bodyText2" colorId={colorIds.title} style={{ flex: 1 }}>
        {useS().clickTheFavoriteButtonOnAFolderToAddItToYourFavorites}
      </BodyText>
    </View>
  </BaseRowCard>
)
