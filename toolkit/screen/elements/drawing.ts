/*
 * Draws marks as SVG, clips a box to a shape and uncovers a box through growing tiles. Drawings
 * and clips are worked out from the pixel size of their box, so one resize observer serves both
 * and sends each to its own function. A change of marks or shape redraws at once, but only in the
 * document, since a box outside it has no size. Tiles follow an animated style property frame by
 * frame instead.
 */
import { type GradientFill, lengthAlong, type Mark, pathData, type Shape } from '../../drawing.ts'
import { fontStack } from '../../text/fonts.ts'
import { progressName } from '../motion.ts'
import { afterCommit, defineElement, type ScreenNode } from '../nodes.ts'

const namespace = 'http://www.w3.org/2000/svg'
const svgOf = new WeakMap<ScreenNode, SVGSVGElement>()

const sizes = new ResizeObserver(entries => {
  for (const { target } of entries) if (target.screenNode) draw(target.screenNode)
})

function draw(node: ScreenNode): void {
  // Both kinds are observed by the same observer, so the type decides here.
  if (node.type === 'clip') clip(node)
  else drawMarks(node)
}

defineElement('drawing', {
  tag: 'div',
  create(node) {
    const svg = document.createElementNS(namespace, 'svg')
    svgOf.set(node, node.dom.appendChild(svg))
  },
  attached: ({ dom }) => sizes.observe(dom),
  removed: ({ dom }) => sizes.unobserve(dom),
  update(node, changed) {
    if ('marks' in changed && node.dom.isConnected) drawMarks(node)
  },
})

function drawMarks(node: ScreenNode): void {
  const size = { width: node.dom.clientWidth, height: node.dom.clientHeight }
  // The node's id keeps gradient ids apart, since `url(#…)` looks them up in the whole document.
  drawInto(svgOf.get(node)!, node.props.marks as unknown as readonly Mark[], size, `fill-${node.id}`)
}

/** In place of what is there. `fills` begins the ids of its gradients, which no other drawing has. */
export function drawInto(svg: SVGSVGElement, marks: readonly Mark[], size: Size, fills: string): void {
  // Marks are matched to children by index, so the definitions have to go first: with two marks
  // before and three now, the third would otherwise meet `defs` in its place.
  svg.querySelector('defs')?.remove()
  marks.forEach((mark, index) => {
    const tag = 'text' in mark ? 'text' : 'path'
    const before = svg.children[index] as SVGElement | undefined
    const isSame = before?.tagName === tag
    const shape = isSame ? before : document.createElementNS(namespace, tag)
    // What moves to a new look must be the same node.
    if (!isSame && before) before.replaceWith(shape)
    else if (!isSame) svg.append(shape)
    if ('text' in mark) write(shape, mark, size)
    else paint(shape, mark, size, `${fills}-${index}`)
  })
  // With five shapes before and three marks now, the last two go. This has to come before `defs`
  // is appended, which would count as a child too.
  while (svg.children.length > marks.length) svg.lastElementChild!.remove()
  marks.forEach((mark, index) => {
    if ('text' in mark || typeof mark.fill !== 'object') return
    const definitions =
      svg.querySelector('defs') ?? svg.appendChild(document.createElementNS(namespace, 'defs'))
    // The id is built from the same index as the one `paint` refers to, so marks without a
    // gradient leave gaps in the numbers.
    definitions.append(gradient(mark.fill, `${fills}-${index}`))
  })
}

export interface Size {
  width: number
  height: number
}

/** Safari takes a path only as an attribute, and doesn't move it to a new one. */
const knowsPathStyle = CSS.supports('d', 'none')

function paint(dom: SVGElement, mark: Exclude<Mark, { text: string }>, size: Size, fillId: string): void {
  const { fill, stroke, strokeWidth = 1, cap, join, dash, opacity, isCrisp, hasHoles } = mark
  // Without any steps, a lone move keeps the path valid and draws nothing.
  const data = pathData(mark.steps, size) || 'M0 0'
  if (!knowsPathStyle) dom.setAttribute('d', data)
  // Written as styles, since those can go over to new values.
  Object.assign(dom.style, {
    d: `path("${data}")`,
    fill: typeof fill === 'object' ? `url(#${fillId})` : (fill ?? 'none'),
    fillRule: hasHoles ? 'evenodd' : '',
    stroke: stroke ?? 'none',
    strokeWidth: `${strokeWidth}px`,
    strokeLinecap: cap ?? '',
    strokeLinejoin: join ?? '',
    strokeDasharray: dash?.join(' ') ?? '',
    opacity: opacity === undefined ? '' : String(opacity),
    shapeRendering: isCrisp ? 'crispEdges' : '',
  })
}

const anchors = { Start: 'start', Center: 'middle', End: 'end' } as const

function write(dom: SVGElement, mark: Extract<Mark, { text: string }>, { width, height }: Size): void {
  const { text, x, y, alignment = 'topStart', color, fontFamily, fontSize, fontWeight, letterSpacing } = mark
  dom.textContent = text
  dom.setAttribute('x', String(lengthAlong(width, x)))
  dom.setAttribute('y', String(lengthAlong(height, y)))
  // `topStart` gives `Start`; an alignment with neither ending, such as `center`, gives undefined
  // and is anchored in the middle.
  const side = /Start$|End$/.exec(alignment)?.[0] as keyof typeof anchors | undefined
  Object.assign(dom.style, {
    textAnchor: anchors[side ?? 'Center'],
    dominantBaseline: alignment.startsWith('top') ? 'text-before-edge' : 'central',
    fill: color ?? 'currentColor',
    fontFamily: fontFamily ? fontStack(fontFamily) : '',
    fontSize: fontSize === undefined ? '' : `${fontSize}px`,
    fontWeight: fontWeight === undefined ? '' : String(fontWeight),
    letterSpacing: letterSpacing === undefined ? '' : `${letterSpacing}px`,
    opacity: mark.opacity === undefined ? '' : String(mark.opacity),
  })
}

function gradient({ from, to, stops }: GradientFill, id: string): SVGElement {
  const dom = document.createElementNS(namespace, 'linearGradient')
  const percent = (part: number) => `${part * 100}%`
  const places = { x1: from[0], y1: from[1], x2: to[0], y2: to[1] }
  dom.id = id
  // Percentages then refer to the whole drawing and not to the box of one mark, so marks with
  // equal gradients share one continuous run of colour.
  dom.setAttribute('gradientUnits', 'userSpaceOnUse')
  for (const [name, part] of Object.entries(places)) dom.setAttribute(name, percent(part))
  for (const { at, color } of stops) {
    const stop = dom.appendChild(document.createElementNS(namespace, 'stop'))
    stop.setAttribute('offset', percent(at))
    stop.style.stopColor = color
  }
  return dom
}

defineElement('clip', {
  tag: 'div',
  attached: ({ dom }) => sizes.observe(dom),
  removed: ({ dom }) => sizes.unobserve(dom),
  update(node, changed) {
    if ('shape' in changed && node.dom.isConnected) clip(node)
  },
})

function clip({ dom, props }: ScreenNode): void {
  const { steps, hasHoles } = props.shape as unknown as Shape
  // The border counts here, unlike in `drawMarks`, because `clip-path` measures from the border
  // box.
  const data = pathData(steps, { width: dom.offsetWidth, height: dom.offsetHeight })
  // A shape without steps hides everything; an empty value would take the clip away instead.
  dom.style.clipPath = `path(${hasHoles ? 'evenodd, ' : ''}"${data || 'M0 0'}")`
}

// What moves its progress may be around it, and begins with the same commit.
defineElement('tiles', { tag: 'div', attached: node => afterCommit(() => showTiles(node)) })

/**
 * Calls itself each frame until the progress reaches 1, the box has no size or it has left the
 * document.
 */
function showTiles(node: ScreenNode): void {
  const { dom, props } = node
  const style = getComputedStyle(dom)
  const progress = Number(style.getPropertyValue(progressName))
  const { offsetWidth: width, offsetHeight: height } = dom
  // A side of 0 must not reach `tilePath`: the tile size would be 0 and the number of columns or
  // rows infinite or not a number.
  const isShown = progress >= 1 || width === 0 || height === 0
  dom.style.clipPath = isShown
    ? ''
    : tilePath(props.count as number, progress, width, height, style.direction === 'rtl')
  if (!isShown && dom.isConnected) requestAnimationFrame(() => showTiles(node))
}

function tilePath(count: number, progress: number, width: number, height: number, isRtl: boolean): string {
  // `count` is the number of tiles along the shorter side. A box of 310 by 200 with a count of 4
  // gives a size of 50, 6 columns and 4 rows; each tile is then stretched to about 51.7 by 50, so
  // that no strip is left over.
  const size = Math.min(width, height) / count
  const [columns, rows] = [Math.round(width / size), Math.round(height / size)]
  const tile = { width: width / columns, height: height / rows }
  let data = 'M0 0'
  for (let column = 0; column < columns; column++) {
    const x = column / Math.max(1, columns - 1)
    for (let row = 0; row < rows; row++) {
      // Runs from 0 at the starting top corner to 2 at the opposite one. The divisor is at least
      // 1, so a single column or row doesn't divide by 0.
      const away = (isRtl ? 1 - x : x) + row / Math.max(1, rows - 1)
      // Farther tiles grow faster: at a progress of 0.5 the nearest is half its size, while the
      // farthest comes to 1.2 and is held at 1. The nearest has the factor 1, so all are full when
      // the progress is 1.
      const part = Math.min(1, Math.max(0, progress * (1 + 0.7 * away)))
      const [wide, high] = [tile.width * part, tile.height * part]
      data += `M${(column + 0.5) * tile.width - wide / 2} ${(row + 0.5) * tile.height - high / 2}h${wide}v${high}h${-wide}Z`
    }
  }
  return `path("${data}")`
}
