import { withOpacity } from '#src/design_system/themes/color_values.ts'
import { View } from '#toolkit/views/basic.ts'
import { type Color, fill } from '#toolkit/views/style.ts'

/** Darkens the lower part of a mix's header picture, and lets its lower edge fade into the page's background. */
export function MixTabletHeaderShade({ background }: { background: Color }) {
  const intoPage = [
    `${withOpacity(background, 0)} calc(100% - 36px)`,
    `${background} calc(100% - 6px)`,
    `${background} 100%`,
  ]
  const shade = ['#00000000 0%', '#00000000 35%', '#00000099 70%', '#000000d9 100%']
  return (
    <View
      pointerEvents="none"
      style={[fill, { backgroundImage: [intoPage, shade].map(stops => `linear-gradient(${stops})`).join() }]}
    />
  )
}
