import type { AssetName } from '#assets/asset.ts'
import { brightnessAwareAsset } from '#src/design_system/controls/images.tsx'
import { useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { Image, View } from '#toolkit/views/basic.ts'

/** Of each cover: the columns and rows of the grid between which it lies. */
const tiles = [
  [2, 1, 3, 2],
  [0, 0, 2, 2],
  [1, 2, 2, 3],
  [2, 2, 4, 4],
  [4, 2, 5, 3],
  [9, 1, 10, 2],
  [3, 0, 5, 2],
  [8, 3, 9, 4],
  [7, 0, 9, 2],
  [6, 2, 8, 4],
  [5, 0, 6, 4],
  [9, 2, 11, 4],
  [6, 1, 7, 2],
] as const
const columns = [0, 26.91, 53.82, 80.73, 107.64, 134.55, 242.18, 269.09, 296, 322.91, 349.82, 376.73]
const rows = columns.slice(0, 5)
const gap = 6.73
const [width, height] = [370, 100.91]
/** How much farther from the middle the covers are at first. */
const spread = 2.5

const coverOf = (index: number): AssetName =>
  brightnessAwareAsset(
    `assets/images/downloads/bitmap/smart_downloads_album_collage_image_${String(index + 1).padStart(2, '0')}.png`,
    'light',
    { high: 'light' },
  )

/** Covers of albums, which come together from outside. */
export function SmartDownloadsAlbumCollage() {
  const motion = useThemeMotion('slowGeneralWidgetPresentation')
  return (
    <View
      accessibilityHidden
      motion={{ ...motion, from: { opacity: 0.2 } }}
      style={{ width: '100%', aspectRatio: width / height, opacity: 1 }}
    >
      {tiles.map(([start, top, end, bottom], index) => {
        const x = columns[start]! / width
        const y = rows[top]! / height
        const placed = (factor: number) => ({
          start: `${100 * (x + factor * (x - 0.5))}%` as const,
          top: `${100 * (y + factor * (y - 0.5))}%` as const,
        })
        return (
          <Image
            // biome-ignore lint/suspicious/noArrayIndexKey: each place has a cover of its own
            key={index}
            source={coverOf(index)}
            motion={{ ...motion, from: placed(spread) }}
            style={{
              position: 'absolute',
              ...placed(0),
              width: `${100 * ((columns[end]! - gap) / width - x)}%`,
              height: `${100 * ((rows[bottom]! - gap) / height - y)}%`,
            }}
          />
        )
      })}
    </View>
  )
}
