import type { Room } from '../room.ts'

type Axis = 'width' | 'height'

const edges = {
  width: { start: 'left', end: 'right', sides: ['Left', 'Right'] },
  height: { start: 'top', end: 'bottom', sides: ['Top', 'Bottom'] },
} as const

const pixels = (text: string) => Number.parseFloat(text) || 0

/**
 * What the style itself says, rather than how long that has become. Where the browser can't tell, a copy that isn't
 * laid out does, inside one of the parent: some rules go by that.
 */
function givenLength(dom: Element, property: string): string {
  if (dom.computedStyleMap) return String(dom.computedStyleMap().get(property))
  const parent = dom.parentElement!.cloneNode() as HTMLElement
  const copy = dom.cloneNode() as HTMLElement
  parent.hidden = true
  parent.appendChild(copy)
  document.body.appendChild(parent)
  const given = getComputedStyle(copy).getPropertyValue(property)
  parent.remove()
  return given
}

/** Whether the style itself says how long it is, rather than what is in it. */
const isGiven = (dom: Element, property: string) => /\d/.test(givenLength(dom, property))

/**
 * How much room there is inside elements: as much as their content could take at most, however little it takes now. It
 * is worked out from the styles around them; trying it out would move all that lies beside them.
 */
export class Rooms {
  readonly #known = {
    width: new Map<Element, number | undefined>(),
    height: new Map<Element, number | undefined>(),
  }

  inside(dom: Element): Room {
    const width = this.#lengthIn(dom, 'width')
    const height = this.#lengthIn(dom, 'height')
    return { ...(width !== undefined && { width }), ...(height !== undefined && { height }) }
  }

  #lengthIn(dom: Element, axis: Axis): number | undefined {
    const known = this.#known[axis]
    if (!known.has(dom)) {
      const length = this.#outerLength(dom, axis)
      const inner = length && length - this.#sum(dom, axis, ['padding', 'border'])
      known.set(dom, inner && Math.max(0, inner))
    }
    return known.get(dom)
  }

  #sum(dom: Element, axis: Axis, kinds: ('padding' | 'border' | 'margin')[]): number {
    const style = getComputedStyle(dom) as unknown as Record<string, string>
    const names = kinds.flatMap(kind =>
      edges[axis].sides.map(side => `${kind}${side}${kind === 'border' ? 'Width' : ''}`),
    )
    return names.reduce((sum, name) => sum + pixels(style[name]!), 0)
  }

  #outerLength(dom: Element, axis: Axis): number | undefined {
    const parent = dom.parentElement
    if (!parent || dom.id === 'screen') return axis === 'width' ? innerWidth : innerHeight
    const style = getComputedStyle(dom)
    const own = pixels(style[axis])
    const most = this.#mostLength(parent, style[axis === 'width' ? 'maxWidth' : 'maxHeight'], axis)
    const length = this.#lengthFrom(parent, dom, style, own, axis)
    return most === undefined ? length : Math.min(length ?? most, most)
  }

  #mostLength(parent: HTMLElement, limit: string, axis: Axis): number | undefined {
    if (limit.endsWith('px')) return pixels(limit)
    const around = limit.endsWith('%') ? this.#lengthIn(parent, axis) : undefined
    return around && (around * pixels(limit)) / 100
  }

  #lengthFrom(
    parent: HTMLElement,
    dom: Element,
    style: CSSStyleDeclaration,
    own: number,
    axis: Axis,
  ): number | undefined {
    if (parent.matches(axis === 'width' ? '.e-scroll[data-sideways]' : '.e-scroll:not([data-sideways])')) {
      return undefined
    }
    const { start, end } = edges[axis]
    if (style.position === 'fixed' || style.position === 'absolute') {
      const block = (dom as HTMLElement).offsetParent
      // In Firefox, what comes covered has no length at first. What is hidden has none anywhere, and no such block.
      const isLaidOut = own > 0 || !block
      if (isGiven(dom, axis) || (isLaidOut && isGiven(dom, start) && isGiven(dom, end))) return own
      return block ? pixels(getComputedStyle(block)[axis]) : undefined
    }
    const around = this.#lengthIn(parent, axis)
    const given = givenLength(dom, axis)
    // A part of something without an end has none either.
    if (/\d/.test(given)) return given.endsWith('px') ? own : around && own
    if (style.aspectRatio !== 'auto') return own
    const { display, flexDirection, alignItems } = getComputedStyle(parent)
    const isRow = flexDirection.startsWith('row')
    if (display === 'grid') {
      if (axis === 'width' || parent.matches('[data-fixed]')) return own
      // All that a swapper shows may be as large as itself.
      if (alignItems !== 'stretch') return undefined
    } else if (display === 'flex' ? isRow === (axis === 'width') : axis === 'height') {
      if (isGiven(dom, 'flex-basis') && style.flexBasis !== '0px') return own
      if (pixels(style.flexGrow) > 0) return around && own
      if (hasSiblings(dom, parent)) return undefined
    }
    return around && around - this.#sum(dom, axis, ['margin'])
  }
}

/** Beside others a view may become as long as it likes; alone it has what is around it to itself. */
function hasSiblings(dom: Element, parent: Element): boolean {
  return [...parent.children].some(
    other =>
      other !== dom && !/absolute|fixed/.test(getComputedStyle(other).position) && other.clientHeight > 0,
  )
}
