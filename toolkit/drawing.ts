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
export function pathData(steps: readonly PathStep[], size: Size): string {
  const pen = new Pen(size)
  return steps.map(step => pen.draw(step)).join('')
}

class Pen {
  readonly #size: Size
  /** Whether the next line goes on from where the last step ended. */
  #isDown = false

  constructor(size: Size) {
    this.#size = size
  }

  draw(step: PathStep): string {
    if (step[0] === 'line') return this.#line(step)
    if (step[0] === 'curve') return `C${this.#places(step.slice(1) as Along[])}`
    if (step[0] === 'arc') return this.#arc(step)
    this.#isDown = false
    if (step[0] === 'rectangle') return this.#rectangle(step)
    if (step[0] === 'ellipse') return this.#ellipse(step)
    if (step[0] === 'svg') return scaled(step[1], this.#size.width / step[2], this.#size.height / step[3])
    return 'Z'
  }

  #x = (value: Along) => lengthAlong(this.#size.width, value)
  #y = (value: Along) => lengthAlong(this.#size.height, value)

  #places(values: readonly Along[]): string {
    return values.map((value, index) => (index % 2 === 0 ? this.#x(value) : this.#y(value))).join(' ')
  }

  #go(place: string): string {
    const letter = this.#isDown ? 'L' : 'M'
    this.#isDown = true
    return letter + place
  }

  #line([, ...points]: Extract<PathStep, readonly ['line', ...unknown[]]>): string {
    let data = ''
    for (let index = 0; index < points.length; index += 2) {
      data += this.#go(this.#places(points.slice(index, index + 2)))
    }
    return data
  }

  #arc([, x, y, radiusX, radiusY, from, to]: Extract<PathStep, readonly ['arc', ...unknown[]]>): string {
    const [rx, ry] = [this.#x(radiusX), this.#y(radiusY)]
    const at = (angle: number) => {
      const radians = (angle * Math.PI) / 180
      return `${rounded(this.#x(x) + Math.cos(radians) * rx)} ${rounded(this.#y(y) + Math.sin(radians) * ry)}`
    }
    // An arc of a full turn would have no length, so it goes by way of its middle.
    const arc = (end: number) => `A${rx} ${ry} 0 0 ${to > from ? 1 : 0} ${at(end)}`
    return this.#go(at(from)) + arc((from + to) / 2) + arc(to)
  }

  #ellipse([, x, y, radiusX, radiusY]: Extract<PathStep, readonly ['ellipse', ...unknown[]]>): string {
    const [rx, ry] = [this.#x(radiusX), this.#y(radiusY)]
    const half = (way: number) => `a${rx} ${ry} 0 0 1 ${way} 0`
    return `M${this.#x(x) - rx} ${this.#y(y)}${half(2 * rx)}${half(-2 * rx)}Z`
  }

  #rectangle(step: Extract<PathStep, readonly ['rectangle', ...unknown[]]>): string {
    const [x, y, width, height] = [this.#x(step[1]), this.#y(step[2]), this.#x(step[3]), this.#y(step[4])]
    const radius = Math.max(0, Math.min(step[5] ?? 0, width / 2, height / 2))
    if (radius === 0) return `M${x} ${y}h${width}v${height}h${-width}Z`
    const corner = (dx: number, dy: number) => `a${radius} ${radius} 0 0 1 ${dx * radius} ${dy * radius}`
    const [wide, high] = [width - 2 * radius, height - 2 * radius]
    return (
      `M${x + radius} ${y}h${wide}${corner(1, 1)}v${high}${corner(-1, 1)}` +
      `h${-wide}${corner(-1, -1)}v${-high}${corner(1, -1)}Z`
    )
  }
}

/** What the numbers of each command are: places along the width and the height, flags, and others that stay. */
const kinds: Record<string, string> = {
  m: 'xy',
  l: 'xy',
  h: 'x',
  v: 'y',
  c: 'xyxyxy',
  s: 'xyxy',
  q: 'xyxy',
  t: 'xy',
  a: 'xy.ffxy',
}

function scaled(data: string, byX: number, byY: number): string {
  return data.replace(/([a-df-z])([^a-df-z]*)/gi, (_, command: string, rest: string) => {
    const ofCommand = kinds[command.toLowerCase()]
    if (!ofCommand) return command
    const numbers: number[] = []
    for (let at = 0; ; ) {
      const kind = ofCommand[numbers.length % ofCommand.length]
      // Flags may stand right before the next number.
      const number = kind === 'f' ? /[\s,]*([01])/y : /[\s,]*([-+]?(?:\d*\.\d+|\d+)(?:e[-+]?\d+)?)/iy
      number.lastIndex = at
      const found = number.exec(rest)
      if (!found) return command + numbers.join(' ')
      at = number.lastIndex
      numbers.push(rounded(Number(found[1]) * (kind === 'x' ? byX : kind === 'y' ? byY : 1)))
    }
  })
}
