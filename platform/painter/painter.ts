import { type Canvas, createCanvas, type SKRSContext2D } from '@napi-rs/canvas'
import { registerFonts } from './fonts.ts'
import type { Picture } from './picture.ts'

export interface Box {
  x: number
  y: number
  width: number
  height: number
}

/** As in a view's style; a line is as high as its font asks for unless `lineHeight` says otherwise. */
export interface TextStyle {
  fontFamily: string
  fontSize: number
  fontWeight?: number
  fontStyle?: 'normal' | 'italic'
  lineHeight?: number
  letterSpacing?: number
  color: string
}

/** One line of text that has found its width. */
export interface Line {
  readonly text: string
  readonly width: number
  readonly height: number
  readonly style: TextStyle
  readonly baseline: number
}

/**
 * Draws with no screen, in the manner of the web's canvas: `context` takes paths, colours and transforms, and the
 * methods here add what a canvas lacks.
 */
export class Painter {
  #context: SKRSContext2D

  constructor(context: SKRSContext2D) {
    this.#context = context
    context.imageSmoothingQuality = 'medium'
  }

  /** Within `layer` that layer's own. */
  get context(): SKRSContext2D {
    return this.#context
  }

  /** Runs this and undoes what it changed of transform, clip and style. */
  saved(draw: () => void): void {
    this.context.save()
    try {
      draw()
    } finally {
      this.context.restore()
    }
  }

  clippedToCircle(x: number, y: number, radius: number, draw: () => void): void {
    this.saved(() => {
      this.context.beginPath()
      this.context.arc(x, y, radius, 0, 2 * Math.PI)
      this.context.clip()
      draw()
    })
  }

  /** A line along a circle, clockwise from the top, with round ends. `part` is how much of the circle it covers. */
  arc(x: number, y: number, radius: number, part: number, width: number, color: string): void {
    this.saved(() => {
      this.context.beginPath()
      this.context.arc(x, y, radius, -Math.PI / 2, 2 * Math.PI * Math.min(part, 1) - Math.PI / 2)
      this.context.lineWidth = width
      this.context.lineCap = 'round'
      this.context.strokeStyle = color
      this.context.stroke()
    })
  }

  /**
   * Draws a picture into a box: stretched, whole and centred (`contain`), or filling the box with its middle
   * (`cover`). A tint replaces its colours and keeps its shape.
   */
  picture(
    picture: Picture,
    box: Box,
    { fit = 'fill', tint }: { fit?: 'fill' | 'contain' | 'cover'; tint?: string } = {},
  ): void {
    const ratios = [box.width / picture.width, box.height / picture.height]
    const scale = fit === 'contain' ? Math.min(...ratios) : Math.max(...ratios)
    const width = fit === 'fill' ? box.width : picture.width * scale
    const height = fit === 'fill' ? box.height : picture.height * scale
    const left = box.x + (box.width - width) / 2
    const top = box.y + (box.height - height) / 2
    const draw = () => {
      this.context.beginPath()
      this.context.rect(box.x, box.y, box.width, box.height)
      this.context.clip()
      this.context.drawImage(picture.source, left, top, width, height)
    }
    if (tint === undefined) return this.saved(draw)
    this.layer(draw, () => {
      this.context.globalCompositeOperation = 'source-in'
      this.context.fillStyle = tint
      this.context.fillRect(box.x, box.y, box.width, box.height)
    })
  }

  /**
   * Draws on a layer of its own, then lets `finish` change that layer (with `destination-in` or `source-in`, say)
   * before it goes onto what is there.
   */
  layer(draw: () => void, finish: () => void): void {
    const below = this.#context
    const { width, height } = below.canvas
    const above = createCanvas(width, height).getContext('2d')
    above.setTransform(below.getTransform())
    above.imageSmoothingQuality = 'medium'
    this.#context = above
    try {
      this.saved(draw)
      this.saved(finish)
    } finally {
      this.#context = below
    }
    this.saved(() => {
      below.resetTransform()
      below.drawImage(above.canvas, 0, 0)
    })
  }

  /** Draws something of which the last `length` of the box fades out to the right. */
  fadedOut(box: Box, length: number, draw: () => void): void {
    this.layer(draw, () => {
      const end = box.x + box.width
      const fade = this.context.createLinearGradient(end - length, 0, end, 0)
      fade.addColorStop(0, '#000')
      fade.addColorStop(1, 'transparent')
      this.context.globalCompositeOperation = 'destination-in'
      this.context.fillStyle = fade
      this.context.fillRect(box.x, box.y, box.width, box.height)
    })
  }

  /** Prepares one line of text; what is wider than `maxWidth` ends with "…". */
  line(text: string, style: TextStyle, maxWidth = Number.POSITIVE_INFINITY): Line {
    registerFonts()
    return withFont(this.context, style, () => {
      const widthOf = (part: string) => this.context.measureText(part).width
      let width = widthOf(text)
      if (width > maxWidth) {
        const letters = Array.from(segments.segment(text), ({ segment }) => segment)
        let fitting = 0
        let tooMany = letters.length
        while (fitting + 1 < tooMany) {
          const middle = (fitting + tooMany) >> 1
          if (widthOf(`${letters.slice(0, middle).join('')}…`) <= maxWidth) fitting = middle
          else tooMany = middle
        }
        text = `${letters.slice(0, fitting).join('').trimEnd()}…`
        width = widthOf(text)
      }
      const { fontBoundingBoxAscent: ascent, fontBoundingBoxDescent: descent } = this.context.measureText('x')
      const height = style.lineHeight ?? style.fontSize * 1.2
      return { text, width, height, style, baseline: (height - ascent - descent) / 2 + ascent }
    })
  }

  /** Draws a line of text with its upper left corner here. */
  text(line: Line, x: number, y: number): void {
    withFont(this.context, line.style, () => {
      this.context.fillStyle = line.style.color
      this.context.fillText(line.text, x, y + line.baseline)
    })
  }
}

const segments = new Intl.Segmenter('en', { granularity: 'grapheme' })

function withFont<T>(context: SKRSContext2D, style: TextStyle, action: () => T): T {
  const { fontStyle = 'normal', fontWeight = 400, fontSize, fontFamily, letterSpacing = 0 } = style
  context.save()
  try {
    context.font = `${fontStyle} ${fontWeight} ${fontSize}px '${fontFamily}', 'Noto Sans', 'Noto Sans Symbols', sans-serif`
    context.letterSpacing = `${letterSpacing}px`
    context.textBaseline = 'alphabetic'
    return action()
  } finally {
    context.restore()
  }
}

export class Painting {
  readonly #canvas: Canvas

  constructor(canvas: Canvas) {
    this.#canvas = canvas
  }

  /** None if it can't be encoded. */
  async toPng(): Promise<Uint8Array | undefined> {
    try {
      return await this.#canvas.encode('png')
    } catch {
      return undefined
    }
  }
}

/** Paints a picture of this many pixels. */
export function paint(width: number, height: number, draw: (painter: Painter) => void): Painting {
  const canvas = createCanvas(width, height)
  draw(new Painter(canvas.getContext('2d')))
  return new Painting(canvas)
}
