/*
 * Paints two layers: the artwork's colour below, and above it a wash from the theme that holds the
 * children. A new palette changes only the lower layer, which goes over to its colour with the
 * chosen motion, while the display mode affects only the wash.
 */
import { type ReactNode, useRef } from 'react'
import type { Palette } from '#platform/painter/palette.ts'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useColorTheme } from '#src/design_system/themes/main_theme.tsx'
import { useThemeColor, useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { useTextDirection } from '#src/ui/layout/text_direction.tsx'
import { View } from '#toolkit/views/basic.ts'
import { preferredColorOf, readableGround } from './selected_image_palette_colors.ts'

export type ImagePaletteDisplayMode = 'animatedGradient' | 'staticGradient' | 'staticColor'

/**
 * The prop's type is derived from these keys, so a rate added here can be used at once.
 */
const rates = {
  fast: 'generalCrossFade',
  medium: 'slowGeneralColorTransition',
  slow: 'verySlowGeneralColorTransition',
} as const
export type ImagePaletteDisplayTransitionRate = keyof typeof rates

export interface AnimatedImagePaletteGradientProps {
  /** Of the artwork. For one without colours the first one's colour does. */
  palette: Palette | undefined
  displayMode: ImagePaletteDisplayMode
  transitionRate?: ImagePaletteDisplayTransitionRate
  children?: ReactNode
}

/**
 * The angle ends a full 360 degrees from where it began, so with a linear curve the loop restarts
 * without a visible jump.
 */
const turn = { duration: 20_000, curve: 'linear' } as const

/** Fills its place with the colour of an artwork, under a wash that lets texts be read. */
export function AnimatedImagePaletteGradient({
  palette,
  displayMode,
  transitionRate = 'fast',
  children,
}: AnimatedImagePaletteGradientProps) {
  const usual = useThemeColor(colorIds.plainText) ?? '#000000'
  const text = useThemeColor(colorIds.title) ?? '#000000'
  const light = useThemeColor(colorIds.lightWash) ?? '#00000080'
  const dense = useThemeColor(colorIds.denseWash) ?? '#00000080'
  const flat = useThemeColor(colorIds.scrollLabelSubtitle)
  const motion = useThemeMotion(rates[transitionRate])
  const { brightness } = useColorTheme()
  const own = palette && preferredColorOf(palette)
  // Only a light theme pales the colour, measured against the title colour under the light end of
  // the wash. For a dark blue such as #14145c that can mean about 27% white, as the test of
  // `readableGround` shows.
  const preferred = own && brightness === 'light' ? readableGround(own, text, light) : own
  // Set once, on the first render. If no palette was there yet, the plain text colour remains the
  // fallback, even after coloured artworks have been shown.
  const first = useRef(preferred ?? usual).current
  // The light end starts at the top left for left-to-right texts and at the top right for the
  // others.
  const angle = useTextDirection() === 'ltr' ? 135 : 225
  const wash =
    displayMode === 'staticColor'
      ? { backgroundColor: flat }
      : {
          progress: 0,
          backgroundImage: `linear-gradient(calc(${angle}deg + 360deg * var(--progress)), ${light}, ${dense})`,
        }
  return (
    <View motion={motion} style={{ flex: 1, backgroundColor: preferred ?? first }}>
      <View loop={displayMode === 'animatedGradient' ? turn : undefined} style={[{ flex: 1 }, wash]}>
        {children}
      </View>
    </View>
  )
}
