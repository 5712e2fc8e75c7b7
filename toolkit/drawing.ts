/** A place or length along one axis of the box: pixels, or a part of the box's length there and pixels beyond. */
export type Along = number | readonly [part: number, pixels: number]

/** Angles are degrees, clockwise from three o'clock. */
export type PathStep =
  /** A line through these points, x and y in turn, which goes on from the step before unless that was closed. */
  | readonly ['line', ...Along[]]
  | readonly ['curve', x1: Along, y1: Along, x2: Along, y2: Along, x: Along, y: Along]
  | readonly ['arc', x: Along, y: Along, radiusX: Along, radiusY: Along, from: number, to: number]
  | readonly ['close']
  // These three are closed by themselves.
  | readonly ['rectangle', x: Along, y: Along, width: Along, height: Along, radius?: number]
  | readonly ['ellipse', x: Along, y: Along, radiusX: Along, radiusY: Along]
  /** SVG path data made for a box of this size, stretched to the present one. */
  | readonly ['svg', data: string, width: number, height: number]

/** A shape by its outline. Where parts of it lie over each other an even number of times, `hasHoles` leaves it out. */
export type Shape = { steps: readonly PathStep[]; hasHoles?: boolean }

export type GradientFill = {
  /** Points of the box, as parts of its width and height. */
  from: readonly [x: number, y: number]
  to: readonly [x: number, y: number]
  stops: readonly { at: number; color: string }[]
}

export type Mark =
  | (Shape & {
      fill?: string | GradientFill
      stroke?: string
      /** 1 unless told otherwise. */
      strokeWidth?: number
      cap?: 'butt' | 'round' | 'square'
      join?: 'miter' | 'round' | 'bevel'
      /** Lengths of dashes and gaps in turn. */
      dash?: readonly number[]
      opacity?: number
      /** Straight lines keep to whole pixels. */
      isCrisp?: boolean
    })
  | {
      text: string
      x: Along
      y: Along
      /** Which point of the text stands there; 'topStart' unless told otherwise. */
      alignment?: 'topStart' | 'topCenter' | 'topEnd' | 'centerStart' | 'center' | 'centerEnd'
      color?: string
      fontFamily?: string
      fontSize?: number
      fontWeight?: number
      letterSpacing?: number
      opacity?: number
    }

interface Size {
  width: number
  height: number
}

const rounded = (value: number) => Math.round(value * 1000) / 1000

/** The length in pixels. */
export const lengthAlong = (length: number, value: Along) =>
  rounded(typeof value === 'number' ? value : value[0] * length + value[1])

/** SVG path data of the shape in a box of this size. */
export function pathData(steps: readonly PathStep[], { width, height }: Size): string {
  const x = (value: Along) => lengthAlong(width, value)
  const y = (value: Along) => lengthAlong(height, value)
  let isOpen = false
  const go = () => {
    const letter = isOpen ? 'L' : 'M'
    isOpen = true
    return letter
  }
  return steps
    .map((step): string => {
      switch (step[0]) {
        case 'line': {
          let data = ''
          for (let index = 1; index < step.length; index += 2) {
            data += `${go()}${x(step[index] as Along)} ${y(step[index + 1] as Along)}`
          }
          return data
        }
        case 'curve': {
          const [, x1, y1, x2, y2, endX, endY] = step
          return `C${x(x1)} ${y(y1)} ${x(x2)} ${y(y2)} ${x(endX)} ${y(endY)}`
        }
        case 'arc': {
          const [, centreX, centreY, radiusX, radiusY, from, to] = step
          const radius = { x: x(radiusX), y: y(radiusY) }
          const at = (angle: number) => {
            const radians = (angle * Math.PI) / 180
            const place = [
              x(centreX) + Math.cos(radians) * radius.x,
              y(centreY) + Math.sin(radians) * radius.y,
            ]
            return place.map(rounded).join(' ')
          }
          // An arc of a full turn would have no length, so it goes by way of its middle.
          const arc = (end: number) => `A${radius.x} ${radius.y} 0 0 ${to > from ? 1 : 0} ${at(end)}`
          return `${go()}${at(from)}${arc((from + to) / 2)}${arc(to)}`
        }
        case 'close':
          isOpen = false
          return 'Z'
        case 'rectangle': {
          const [, left, top, wide, high, radius = 0] = step
          isOpen = false
          return rectangle(x(left), y(top), x(wide), y(high), radius)
        }
        case 'ellipse': {
          const [, centreX, centreY, radiusX, radiusY] = step
          const [rx, ry, cx, cy] = [x(radiusX), y(radiusY), x(centreX), y(centreY)]
          isOpen = false
          return `M${cx - rx} ${cy}a${rx} ${ry} 0 0 1 ${2 * rx} 0a${rx} ${ry} 0 0 1 ${-2 * rx} 0Z`
        }
        case 'svg':
          isOpen = false
          return scaled(step[1], width / step[2], height / step[3])
      }
    })
    .join('')
}

function rectangle(x: number, y: number, width: number, height: number, wanted: number): string {
  const radius = Math.max(0, Math.min(wanted, width / 2, height / 2))
  if (radius === 0) return `M${x} ${y}h${width}v${height}h${-width}Z`
  const corner = (dx: number, dy: number) => `a${radius} ${radius} 0 0 1 ${dx * radius} ${dy * radius}`
  const [wide, high] = [width - 2 * radius, height - 2 * radius]
  return (
    `M${x + radius} ${y}h${wide}${corner(1, 1)}v${high}${corner(-1, 1)}` +
    `h${-wide}${corner(-1, -1)}v${-high}${corner(1, -1)}Z`
  )
}

/** Which of a command's numbers lie along the width and the height; others, such as an arc's flags, stay. */
const axes: Record<string, string> = {
  m: 'xy',
  l: 'xy',
  h: 'x',
  v: 'y',
  c: 'xyxyxy',
  s: 'xyxy',
  q: 'xyxy',
  t: 'xy',
  a: 'xy...xy',
  z: '',
}

function scaled(data: string, byX: number, byY: number): string {
  return data.replace(/([a-z])([^a-z]*)/gi, (_, command: string, rest: string) => {
    const along = axes[command.toLowerCase()] ?? ''
    const numbers = rest.match(/-?(?:\d*\.\d+|\d+)(?:e[-+]?\d+)?/gi) ?? []
    const placed = numbers.map((number, index) => {
      const axis = along[index % along.length]
      return rounded(Number(number) * (axis === 'x' ? byX : axis === 'y' ? byY : 1))
    })
    return command + placed.join(' ')
  })
}
