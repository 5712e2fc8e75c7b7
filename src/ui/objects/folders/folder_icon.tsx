/*
 * Draws the icon of a folder in the server's storage, with a badge when it is a favourite. The
 * preferences and the entry together decide between two looks: a plain drawing, or a cover clipped
 * to the folder's outline with a frame over it that suits the theme. The plain drawing also stands
 * in while the cover loads or when it can't be shown.
 */
import { di } from '#common/service_locator.ts'
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useTheme, useThemeColor } from '#src/design_system/themes/theme.tsx'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { FolderItem } from '#src/records/folder_records.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { UriImage } from '#src/ui/pictures/uri_image.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Clip } from '#toolkit/views/drawing.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { fill } from '#toolkit/views/style.ts'

/** Of the drawing of a folder, in a box of 48 by 43. */
const outline =
  'M16.4285 2.99034L20.4553 8.91323L20.5868 9.08868L20.7377 9.23957C21.0202 9.48135 21.3801 9.61434 21.7526 9.61385L21.7542 9.61385L42.0269 9.61385L42.432 9.64221L42.8305 9.73784L42.8671 9.74918C43.4597 9.93247 43.9784 10.2996 44.3484 10.7974C44.7183 11.2952 44.9202 11.8978 44.9248 12.518L44.9248 12.5224V36.8385L44.8924 37.2435L44.7939 37.654L44.7755 37.7076C44.5744 38.2931 44.1945 38.8005 43.6893 39.1583C43.1854 39.5151 42.5824 39.705 41.965 39.7013H5.97046L5.56532 39.673L5.16685 39.5773L5.1302 39.566C4.53769 39.3827 4.0189 39.0156 3.64897 38.5178C3.27903 38.0199 3.07715 37.4173 3.07256 36.7971L3.07253 36.7927V5.85318L3.10493 5.44817L3.20345 5.03766L3.22186 4.98404C3.42291 4.39859 3.80286 3.89113 4.30802 3.53337C4.81179 3.1766 5.41467 2.98671 6.03189 2.99034H16.4285Z'
/**
 * The box has the same proportions as the one the component lays out, so the clipped cover keeps
 * the folder's form.
 */
const shape = { steps: [['svg', outline, 48, 43]] } as const

export interface FolderItemFolderIconProps {
  /** The folder, as an entry of the one that holds it. */
  entry: FolderItem
  size: number
  isFavorite?: boolean
}

/** A folder of the server's storage. If people want that, it shows a cover of the music in it. */
export function FolderItemFolderIcon({
  entry: { item },
  size,
  isFavorite = false,
}: FolderItemFolderIconProps) {
  const core = useCore()
  const isLight = useTheme()?.brightnessBias === 'light'
  // The folder is wider than it is high: a size of 96 gives a height of 86, centred in the square
  // with 5 above and below.
  const box = { width: size, height: (size * 43) / 48 }
  const showsCovers = di.get(PreferencesManager).browseSettings.folderBrowserDisplaysCoverArt
  // The entry may have no item, and not each kind of item has a picture. Without an address the
  // plain drawing is shown.
  const imageUri = showsCovers && item && 'imageUri' in item ? item.imageUri : undefined
  // Made before the choice of looks because it calls a hook, which has to run on each render
  // whether or not there is a cover.
  const drawing = (
    <TarnImage image="folderIcon" style={[box, { color: useThemeColor(colorIds.dimmedIcon) }]} />
  )
  return (
    <View style={{ width: size, height: size, justifyContent: 'center' }}>
      <View style={box}>
        {imageUri ? (
          <>
            <Clip shape={shape} style={fill}>
              <UriImage
                core={core}
                uri={imageUri}
                aspectRatio="1by1"
                placeholder={drawing}
                errorContent={drawing}
                style={box}
              />
            </Clip>
            <TarnImage image={isLight ? 'folderOutlineGrey' : 'folderOutlineWhite'} style={[fill, box]} />
          </>
        ) : (
          drawing
        )}
        <CrossFadeSwitcher rate="slow" style={{ position: 'absolute', end: -7, bottom: -7 }}>
          {isFavorite && <FavoriteMark />}
        </CrossFadeSwitcher>
      </View>
    </View>
  )
}

/**
 * A component of its own, so its colour hooks run just while the badge is shown. It stays 28 wide
 * whatever the size of the folder, and the radius of 14 makes it a circle.
 */
const FavoriteMark = () => (
  <View
    style={{
      width: 28,
      height: 28,
      borderRadius: 14,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: useThemeColor(colorIds.action),
    }}
  >
    <Icon name="favorite" size={25} style={{ color: useThemeColor(colorIds.white) }} />
  </View>
)
