/*
 * Draws the magnitude response of a chain of filter sections as a line in an SVG, with an optional
 * filled area beneath. New props pass through `goOver`, which swaps the sections and remembers the
 * former ones if there is a `blend`, and then `drawSoon`, which gathers changes into one frame. A
 * new size calls `draw` directly. During a blend `draw` asks for the next frame itself, so the
 * animation runs until the duration is over.
 */
import { IirSos, magnitudeAt } from '#common/iir_filter.ts'
import { progressOf } from '../../curves.ts'
import type { Mark } from '../../drawing.ts'
import type { WireProps } from '../../protocol.ts'
import { responseLine } from '../../response_line.ts'
import type { ResponseCurveProps } from '../../views/response_curve.ts'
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
  // Observing also reports the first size, which brings about the first drawing without an update.
  attached: ({ dom }) => sizes.observe(dom),
  removed: ({ dom }) => sizes.unobserve(dom),
  update(node, changed) {
    if (!node.dom.isConnected) return
    if ('sections' in changed) goOver(node)
    drawSoon(node)
  },
})

const propsOf = ({ props }: { props: WireProps }) => props as unknown as ResponseCurveProps

/**
 * The leading 1 is the a0 of each section, so the coefficients must come already divided by it.
 */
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
    // Cleared before drawing, since `draw` calls `drawSoon` during a blend; with the old id still
    // there, no further frame would be requested.
    curve.frame = undefined
    if (node.dom.isConnected) draw(node)
  })
}

function draw(node: ScreenNode): void {
  const curve = curves.get(node)!
  const { range, fill, blend } = propsOf(node)
  const size = { width: node.dom.clientWidth, height: node.dom.clientHeight }
  // A duration of 0 ends here too, before anything is divided by it.
  if (curve.before && !(blend && performance.now() - curve.before.since < blend.duration))
    curve.before = undefined
  const { sections, before } = curve
  let magnitude = (frequency: number) => magnitudeAt(sections, frequency)
  if (before && blend) {
    const progress = progressOf(blend.curve ?? 'linear', (performance.now() - before.since) / blend.duration)
    // Mixes the two magnitudes, not the coefficients: 50 ms into a linear blend of 200 ms, it is a
    // quarter of the new and three quarters of the old.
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
    // Goes on from the line's end to the bottom right and bottom left corners, and stands first in
    // the list, ahead of the line.
    marks.unshift({ steps: [['line', ...line, width, height, 0, height], ['close']], fill })
  }
  drawInto(curve.svg, marks, size, `fill-${node.id}`)
}
