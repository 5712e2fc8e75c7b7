/*
 * Draws the logo from one vector asset, in the theme's white or title colour.
 */
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { Svg } from '#toolkit/views/picture.tsx'
import type { Length } from '#toolkit/views/style.ts'

/** As wide as `width` says, or else as high as `height`. */
export function TarnLumoLogo({
  isWhite = false,
  width,
  height,
}: {
  isWhite?: boolean
  width?: Length
  height?: Length
}) {
  const color = useThemeColor(isWhite ? colorIds.white : colorIds.title)
  // The ratio gives the other side: a `width` of 200 makes it 94 high. A `height` beside a `width`
  // is dropped.
  return (
    <Svg
      source="assets/images/onboarding_screen/vector/lumo_logo_icon.svg"
      style={{ color, aspectRatio: 100 / 47, ...(width === undefined ? { height } : { width }) }}
    />
  )
}
