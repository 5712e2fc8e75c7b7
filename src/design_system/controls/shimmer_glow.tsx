import type { ReactNode } from 'react'
import { View } from '#toolkit/views/basic.ts'
import { fill, type Style } from '#toolkit/views/style.ts'

export interface ShimmerGlowProps {
  /** What glows. It is drawn twice. */
  children: ReactNode
  blurSigma: number
  /** How much larger the glow is. */
  glowScale: number
  /** From dark to bright, in milliseconds. */
  pulseDurationMs: number
  /** Then the glow goes out; without it, it never does. */
  pulseRepeatCount?: number
  glowOpacity?: number
}

/** Two sets of rays that turn in opposite directions. */
const shaftSets = [
  { turns: 0.8, width: 8 },
  { turns: -0.13, width: 4 },
]

/** A picture that moves by itself: bright, and half as bright under each of the rays from its middle outwards. */
function shafts(): string {
  const step = 180 / 7
  const angles = Array.from({ length: Math.ceil(360 / step - 1e-9) }, (_, index) => index * step)
  const sets = shaftSets.map(({ turns, width }) => {
    const rays = angles.map(
      angle => `<rect x="${-width / 2}" width="${width}" height="9999" transform="rotate(${angle})"/>`,
    )
    const turn = `<animateTransform attributeName="transform" type="rotate" from="0" to="${360 * turns}" dur="13s" repeatCount="indefinite"/>`
    return `<g>${turn}${rays.join('')}</g>`
  })
  const svg =
    '<svg xmlns="http://www.w3.org/2000/svg"><rect width="100%" height="100%" fill="#fff"/>' +
    `<svg x="50%" y="50%" overflow="visible" fill-opacity="0.5">${sets.join('')}</svg></svg>`
  return `url("data:image/svg+xml,${encodeURIComponent(svg)}")`
}

/** Surrounds its content with moving light that comes and goes. */
export function ShimmerGlow({
  children,
  blurSigma,
  glowScale,
  pulseDurationMs,
  pulseRepeatCount,
  glowOpacity = 1,
}: ShimmerGlowProps) {
  const glow: Style = {
    opacity: { from: 0, to: glowOpacity },
    progress: 0,
    filter: `blur(${Math.max(0, blurSigma)}px)`,
    transform: [{ scale: Math.max(1, glowScale) }],
  }
  return (
    <View>
      <View
        accessibilityHidden
        pointerEvents="none"
        loop={{
          duration: Math.max(0, pulseDurationMs),
          alternates: true,
          rounds: pulseRepeatCount === undefined ? undefined : 2 * pulseRepeatCount,
        }}
        style={[fill, glow]}
      >
        <View style={{ flexGrow: 1, maskImage: shafts(), maskMode: 'luminance' }}>{children}</View>
      </View>
      {children}
    </View>
  )
}
