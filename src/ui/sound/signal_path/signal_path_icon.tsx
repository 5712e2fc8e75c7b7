/*
 * Draws the sign for a signal path element from a table that gives each key its picture, size and
 * optional shift. The keys of that table are also the exported key type and the exported list, so
 * a new row extends all three at once.
 */
import { TarnImage, type TarnImageName } from '#src/design_system/controls/images.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import type { ContentSource } from '#src/records/content_source.ts'
import { ContentSourceIcon } from '#src/ui/objects/content_source_icon.tsx'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import type { Color } from '#toolkit/views/style.ts'

interface Look {
  /** An icon, a drawing, or the mark of a streaming service. */
  icon?: IconName
  image?: TarnImageName
  source?: ContentSource
  /**
   * Width and height alike for a drawing, in the same units as the offset.
   */
  size: number
  /** What looks centred may not be: so many pixels to the right, and down. */
  offset?: readonly [x: number, y: number]
}

/**
 * `satisfies` checks each row against `Look` without widening the keys to `string`, which keeps
 * `SignalPathIconKey` a union of exact names.
 */
const looks = {
  airplay: { image: 'airPlayIcon', size: 19.71 },
  cast: { icon: 'cast', size: 20 },
  devialet: { image: 'devialetAirIcon', size: 24, offset: [1.2, 0] },
  download: { icon: 'downloads', size: 26 },
  encoding: { image: 'encodingIcon', size: 20.42, offset: [0, 1] },
  file: { icon: 'file', size: 33.8, offset: [1, 0] },
  kef: { icon: 'kef', size: 12 },
  kkbox: { source: 'kkbox', size: 28.6 },
  meridian: { image: 'meridianIcon', size: 19.5 },
  nugs: { source: 'nugs', size: 28 },
  qobuz: { source: 'qobuz', size: 39 },
  tarnLumo: { icon: 'tarnLumo', size: 31.2, offset: [0, -1] },
  songcast: { image: 'songcastIcon', size: 21.6 },
  sonos: { icon: 'sonos', size: 22, offset: [0, -1.5] },
  tidal: { source: 'tidal', size: 26 },
  volumeHigh: { icon: 'volume', size: 28.8 },
  wifi: { icon: 'wifi', size: 40 },
} as const satisfies Record<string, Look>
export type SignalPathIconKey = keyof typeof looks
export const signalPathIconKeys = Object.keys(looks) as SignalPathIconKey[]

/** What an element of the signal path is, as a sign. */
export function SignalPathIcon({
  iconKey,
  color = '#000000',
}: {
  iconKey: SignalPathIconKey
  color?: Color
}) {
  // The `Look` annotation makes the optional fields readable on rows that lack them. Without an
  // offset the shift is [0, 0]; `sonos` with [0, -1.5] moves up by 1.5. The given color reaches
  // icons and drawings, while service marks take the theme's title color.
  const { icon, image, source, size, offset: [x, y] = [0, 0] }: Look = looks[iconKey]
  return (
    <View style={{ transform: [{ translateX: x }, { translateY: y }] }}>
      {icon && <Icon name={icon} size={size} style={{ color }} />}
      {image && <TarnImage image={image} style={{ width: size, height: size, color }} />}
      {source && <ContentSourceIcon source={source} size={size} colorId={colorIds.title} useQobuzIconFont />}
    </View>
  )
}
