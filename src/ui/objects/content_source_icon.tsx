import { TarnImage } from '#src/design_system/controls/images.tsx'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import type { ContentSource } from '#src/records/content_source.ts'
import { Icon } from '#toolkit/views/picture.tsx'

export interface ContentSourceIconProps {
  source: ContentSource
  size?: number
  colorId: string
  /** A plain mark in this colour too, in place of the service's coloured one. */
  useQobuzIconFont?: boolean
}

/** The mark of the streaming service that something comes from; nothing for the library's own. */
export function ContentSourceIcon({ source, size, colorId, useQobuzIconFont }: ContentSourceIconProps) {
  const color = useThemeColor(colorId) ?? 'grey'
  const square = (factor = 1) => size !== undefined && { width: size * factor, height: size * factor }
  switch (source) {
    case 'tidal':
      return <Icon name="tidal" size={size && size * 1.1} style={{ color }} />
    case 'qobuz':
      if (useQobuzIconFont) return <Icon name="qobuz" size={size} style={{ color }} />
      return <TarnImage image="qobuzLogoSmall" style={square()} />
    case 'kkbox':
      return <TarnImage image="kkboxSmall" style={[square(0.8), { color }]} />
    case 'nugs':
      return <TarnImage image="nugsLogoSmall" style={square()} />
    case 'unknown':
      return null
  }
}
