/** How a motion proceeds between its start and its end: a cubic curve as CSS writes it, or a straight line. */
export type Curve = 'linear' | readonly [x1: number, y1: number, x2: number, y2: number]

export const ease: Curve = [0.25, 0.1, 0.25, 1]
export const easeIn: Curve = [0.42, 0, 1, 1]
export const easeOut: Curve = [0, 0, 0.58, 1]
export const easeInOut: Curve = [0.42, 0, 0.58, 1]

const cubic = (a: number, b: number, t: number) => {
  const rest = 1 - t
  return 3 * rest * rest * t * a + 3 * rest * t * t * b + t * t * t
}

/** The progress of a motion, 0 to 1 and possibly beyond in between, when `time` of it (0 to 1) is over. */
export function progressOf(curve: Curve, time: number): number {
  if (time <= 0) return 0
  if (time >= 1) return 1
  if (curve === 'linear') return time
  const [x1, y1, x2, y2] = curve
  let low = 0
  let high = 1
  // Twenty halvings find the place to a millionth, which is finer than any pixel.
  for (let step = 0; step < 20; step++) {
    const middle = (low + high) / 2
    if (cubic(x1, x2, middle) < time) low = middle
    else high = middle
  }
  return cubic(y1, y2, (low + high) / 2)
}

// The named ones that designers use: of power 2 (quad) to 5 (quint), and along a wave or a circle.
export const easeInQuad: Curve = [0.55, 0.085, 0.68, 0.53]
export const easeOutQuad: Curve = [0.25, 0.46, 0.45, 0.94]
export const easeOutCubic: Curve = [0.215, 0.61, 0.355, 1]
export const easeInOutSine: Curve = [0.445, 0.05, 0.55, 0.95]
/** What leaves with it keeps the fifth power of the rest of its time. */
export const easeOutQuint: Curve = [0.23, 1, 0.32, 1]
export const easeInOutCirc: Curve = [0.785, 0.135, 0.15, 0.86]

/** The same way backwards: what was slow at the start is slow at the end. */
export function flipped(curve: Curve): Curve {
  if (curve === 'linear') return curve
  const [x1, y1, x2, y2] = curve
  return [1 - x2, 1 - y2, 1 - x1, 1 - y1]
}
