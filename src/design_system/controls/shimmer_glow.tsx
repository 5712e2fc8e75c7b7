import type { ReactNode } from 'react'
import { View } from '#toolkit/views/basic.ts'
import { fill, type Style } from '#toolkit/views/style.ts'

export interface ShimmerGlowProps {
  /** What glows. It is drawn twice. */
  children: ReactNode
  blurSigma: number
  /** How much larger the glow is. */
  glowScale: number
  /** Makes the rays wider, and fewer or more of them. */
  shaftDensity?: number
  /** From dark to bright, in milliseconds. */
  pulseDurationMs: number
  /** Then the glow goes out; without it, it never does. */
  pulseRepeatCount?: number
  pulseMinOpacity?: number
  childOpacity?: number
  glowOpacity?: number
}

/** Two sets of rays that turn in opposite directions. */
const shaftSets = [
  { turns: 0.8, width: 8 },
  { turns: -0.13, width: 4 },
]

/**
 * A picture that moves by itself: bright, and half as bright under each of the rays from its middle outwards. It stops
 * after `duration`, in milliseconds: as long as it moves, it is painted for each frame, also where nobody sees it.
 */
function shafts(density: number, duration: number | undefined): string {
  const length = duration === undefined ? 'repeatCount="indefinite"' : `repeatDur="${duration}ms"`
  const step = 180 / 7 / Math.max(density ** 2, 0.1)
  const angles = Array.from({ length: Math.ceil(360 / step - 1e-9) }, (_, index) => index * step)
  const sets = shaftSets.map(({ turns, width }) => {
    const wide = width * density
    const rays = angles.map(
      angle => `<rect x="${-wide / 2}" width="${wide}" height="9999" transform="rotate(${angle})"/>`,
    )
    const turn = `<animateTransform attributeName="transform" type="rotate" from="0" to="${360 * turns}" dur="13s" ${length}/>`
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
  shaftDensity = 1,
  pulseDurationMs,
  pulseRepeatCount,
  pulseMinOpacity = 0,
  childOpacity = 1,
  glowOpacity = 1,
}: ShimmerGlowProps) {
  const least = Math.min(Math.max(pulseMinOpacity, 0), 1)
  const glow: Style = {
    opacity: { from: least * glowOpacity, to: glowOpacity },
    // Where the pulse has ended, this makes the opacity 0.
    progress: least < 1 ? -least / (1 - least) : 0,
    filter: `blur(${Math.max(0, blurSigma)}px)`,
    transform: [{ scale: Math.max(1, glowScale) }],
  }
  const duration = Math.max(0, pulseDurationMs)
  const rounds = pulseRepeatCount === undefined ? undefined : 2 * pulseRepeatCount
  const moves = shafts(shaftDensity, rounds === undefined ? undefined : rounds * duration)
  return (
    <View>
      <View
        accessibilityHidden
        pointerEvents="none"
        loop={{ duration, alternates: true, rounds }}
        style={[fill, glow]}
      >
        <View style={{ flexGrow: 1, maskImage: moves, maskMode: 'luminance' }}>{children}</View>
      </View>
      <View style={{ opacity: childOpacity }}>{children}</View>
    </View>
  )
}
