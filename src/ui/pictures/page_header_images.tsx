import type { ReactNode } from 'react'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { View } from '#toolkit/views/basic.ts'
import { type Color, fill } from '#toolkit/views/style.ts'
import { UriImage } from './uri_image.tsx'

const shade = { backgroundImage: 'linear-gradient(transparent, #00000045)' } as const

/** Darker towards its foot, where texts stand. */
export const PageHeaderPlaceholderImage = ({ color = '#c4c4c4' }: { color?: Color }) => (
  <View style={[fill, shade, { backgroundColor: color }]} />
)

/** The large picture at the head of a page. Until it has come, a smaller one that is on the phone stands in. */
export function PageHeaderImage({ uri }: { uri: string | undefined }) {
  const core = useCore()
  const placeholder = <PageHeaderPlaceholderImage />
  const image = { core, uri, aspectRatio: '4by3', style: fill } as const
  return (
    <UriImage
      {...image}
      placeholder={
        <UriImage
          {...image}
          resCacheLookupType="forceLowerResImage"
          placeholder={placeholder}
          errorContent={placeholder}
        />
      }
      errorContent={placeholder}
    />
  )
}

export interface PageHeaderImageOverlayProps {
  /** Darker towards the foot, or all over. */
  overlayStyle: 'gradient' | 'uniform'
  /** In place of the theme's, for one that is the same all over. */
  color?: Color
  children?: ReactNode
}

/** Lets texts be read that stand on the picture in it. */
export function PageHeaderImageOverlay({ overlayStyle, color, children }: PageHeaderImageOverlayProps) {
  const themed = useThemeColor(colorIds.imageOverlay) ?? '#0000007f'
  return (
    <View style={{ flex: 1, width: '100%' }}>
      {children}
      <View
        pointerEvents="none"
        style={[fill, overlayStyle === 'gradient' ? shade : { backgroundColor: color ?? themed }]}
      />
    </View>
  )
}
