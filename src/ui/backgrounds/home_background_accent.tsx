/*
 * Supplies the gradient and drawings behind pages that look like the home page. `BackgroundAccent`
 * asks the generator for its drawings and for their scroll factor, and both answers hang on the
 * same test: three images that move with the content, or three blurred lights that stay put and
 * are sized by the window. The lights are laid out in a design of fixed coordinates, which is then
 * scaled, centred across and anchored by its lower part.
 */
import type { ReactNode } from 'react'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { rgbaOf, withOpacity } from '#src/design_system/themes/color_values.ts'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useTheme } from '#src/design_system/themes/theme.tsx'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import { BackgroundAccentContentGenerator } from './background_accent.tsx'

const circles = [
  { image: 'homeBgCircle1', size: 500, x: -200, y: -100 },
  { image: 'homeBgCircle2', size: 400, x: 240, y: -200 },
  { image: 'homeBgCircle3', size: 250, x: -200, y: -175 },
] as const

/** That of the home page, and of others that should look as friendly. */
export class HomeBackgroundAccentContentGenerator extends BackgroundAccentContentGenerator {
  readonly #mayScaleToWindow: boolean
  /**
   * The stops give no opacity, so the theme's colours appear at their own. As this class leaves
   * `hasClassicalVariant` false, `setIsClassical` changes nothing and these stops stay in use.
   */
  protected override readonly defaultGradientStops = [
    { colorId: colorIds.homeAccentStart, position: 0 },
    { colorId: colorIds.accentEnd, position: 1 },
  ]

  constructor({ mayScaleToWindow = true } = {}) {
    super()
    this.#mayScaleToWindow = mayScaleToWindow
  }

  /**
   * Both overrides below must use this one test: the lights are as high as the window and would
   * scroll out of sight with a factor of 1.
   */
  #scalesToWindow = (isWideScreen: boolean) => this.#mayScaleToWindow && isWideScreen

  override accent(isWideScreen: boolean): ReactNode {
    if (this.#scalesToWindow(isWideScreen)) return <TabletHomeBackgroundAccent />
    return circles.map(({ image, size, x, y }) => (
      <TarnImage
        key={image}
        image={image}
        style={{ width: size, height: size, transform: [{ translateX: x }, { translateY: y }] }}
      />
    ))
  }

  override scrollOffsetFactor(isWideScreen: boolean): number {
    return this.#scalesToWindow(isWideScreen) ? 0 : 1
  }
}

/** Places and sizes at a scale of 1; the colours go from the first stop down to the second. */
const blurs = [
  { x: 297, y: 297, radius: 297, colors: [0, 0], stops: [0, 100] },
  { x: 937, y: 719, radius: 209, colors: [1, 2], stops: [40.6, 100] },
  { x: 430, y: 1103, radius: 129, colors: [0, 1], stops: [25.9, 100] },
] as const

const accentColorIds = [colorIds.tabletAccent1, colorIds.tabletAccent2, colorIds.tabletAccent3]

/** Three soft lights that go with the size of a tablet's screen. */
function TabletHomeBackgroundAccent() {
  const { width: screenWidth = 0, height = 0 } = useWindow() ?? {}
  const theme = useTheme()
  // Multiplies the theme colour's own opacity: a half opaque one ends at 0.075 in a light theme
  // and 0.125 otherwise.
  const opacity = theme?.brightnessBias === 'light' ? 0.15 : 0.25
  const colors = accentColorIds.map(id => {
    const color = theme?.themeColorsMap.get(id)
    return color ? withOpacity(color, rgbaOf(color).opacity * opacity) : 'transparent'
  })
  // The shorter side decides, so turning the device keeps the scale: 1024 by 768 gives 1.362
  // either way.
  const scale = Math.min(screenWidth, height) < 768 ? 1.158 : 1.362
  return (
    <Measured>
      {({ width }) => {
        const isLandscape = width > height
        // In landscape the centre of the lowest light (y 1103) falls on the bottom edge. In
        // portrait the design starts at least 230 above the top: with a height of 1024 and a scale
        // of 1.362 it starts at about -384.
        const top = isLandscape ? height - 1103 * scale : Math.min(-230, height - 1034 * scale)
        // 1146 is the right edge of the second light (937 + 209), and the first begins at 0, so
        // this centres the group; on narrower screens `start` is negative and both sides are cut
        // off.
        const start = (width - 1146 * scale) / 2
        return (
          <View style={{ height, overflow: 'hidden' }}>
            {blurs.map(({ x, y, radius, colors: [from, to], stops }) => (
              <View
                key={x}
                style={{
                  position: 'absolute',
                  left: start + (x - radius) * scale,
                  top: top + (y - radius) * scale,
                  width: 2 * radius * scale,
                  height: 2 * radius * scale,
                  borderRadius: '50%',
                  backgroundImage: `linear-gradient(${colors[from]} ${stops[0]}%, ${colors[to]} ${stops[1]}%)`,
                  filter: 'blur(80px)',
                }}
              />
            ))}
          </View>
        )
      }}
    </Measured>
  )
}
