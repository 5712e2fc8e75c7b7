import { IirSos, magnitudeAt } from '#common/iir_filter.ts'
import { progressOf } from '../../curves.ts'
import type { Mark } from '../../drawing.ts'
import type { WireProps } from '../../protocol.ts'
import type { ResponseCurveProps, ResponseRange } from '../../views/response_curve.ts'
import { defineElement, type ScreenNode } from '../nodes.ts'
import { drawInto } from './drawing.ts'

interface Curve {
  svg: SVGSVGElement
  sections: IirSos[]
  /** What the curve comes from, and since when. */
  before: { sections: IirSos[]; since: number } | undefined
  frame: number | undefined
}
const curves = new WeakMap<ScreenNode, Curve>()

const sizes = new ResizeObserver(entries => {
  for (const { target } of entries) if (target.screenNode) draw(target.screenNode)
})

defineElement('response_curve', {
  tag: 'div',
  create(node) {
    const svg = document.createElementNS('http://www.w3.org/2000/svg', 'svg')
    node.dom.append(svg)
    curves.set(node, { svg, sections: sectionsOf(node), before: undefined, frame: undefined })
  },
  attached: ({ dom }) => sizes.observe(dom),
  removed: ({ dom }) => sizes.unobserve(dom),
  update(node, changed) {
    if (!node.dom.isConnected) return
    if ('sections' in changed) goOver(node)
    drawSoon(node)
  },
})

const propsOf = ({ props }: { props: WireProps }) => props as unknown as ResponseCurveProps

const sectionsOf = (node: ScreenNode) =>
  propsOf(node).sections.map(({ b0, b1, b2, a1, a2 }) => new IirSos([b0, b1, b2], [1, a1, a2]))

function goOver(node: ScreenNode): void {
  const curve = curves.get(node)!
  const sections = sectionsOf(node)
  if (String(sections) === String(curve.sections)) return
  curve.before = propsOf(node).blend && { sections: curve.sections, since: performance.now() }
  curve.sections = sections
}

/** Once for the next frame, however much changes until then. */
function drawSoon(node: ScreenNode): void {
  const curve = curves.get(node)!
  curve.frame ??= requestAnimationFrame(() => {
    curve.frame = undefined
    if (node.dom.isConnected) draw(node)
  })
}

function draw(node: ScreenNode): void {
  const curve = curves.get(node)!
  const { range, fill, blend } = propsOf(node)
  const size = { width: node.dom.clientWidth, height: node.dom.clientHeight }
  if (curve.before && !(blend && performance.now() - curve.before.since < blend.duration))
    curve.before = undefined
  const { sections, before } = curve
  let magnitude = (frequency: number) => magnitudeAt(sections, frequency)
  if (before && blend) {
    const progress = progressOf(blend.curve ?? 'linear', (performance.now() - before.since) / blend.duration)
    magnitude = frequency =>
      progress * magnitudeAt(sections, frequency) + (1 - progress) * magnitudeAt(before.sections, frequency)
    drawSoon(node)
  }
  const line = responseLine(magnitude, range, size)
  const marks: Mark[] = [
    { steps: [['line', ...line]], stroke: 'currentColor', strokeWidth: 2, join: 'round' },
  ]
  if (fill) {
    const { width, height } = size
    marks.unshift({ steps: [['line', ...line, width, height, 0, height], ['close']], fill })
  }
  drawInto(curve.svg, marks, size, `fill-${node.id}`)
}

/** How far beyond the box a curve goes that has no end there. */
const beyond = 100

/** Its points, one for each pixel of the width, x and y in turn. */
export function responseLine(
  magnitude: (frequency: number) => number,
  { minFrequency, maxFrequency, minDb, maxDb }: ResponseRange,
  { width, height }: { width: number; height: number },
): number[] {
  const octaves = Math.log(maxFrequency / minFrequency)
  const points: number[] = []
  for (let x = 0; x < width; x++) {
    const gain = 20 * Math.log10(magnitude(minFrequency * Math.exp((x * octaves) / width)))
    const y = ((maxDb - gain) * height) / (maxDb - minDb)
    points.push(x, y === -Infinity ? -beyond : Number.isFinite(y) ? y : height + beyond)
  }
  return points
}
