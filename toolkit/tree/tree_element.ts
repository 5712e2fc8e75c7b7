import { isEqual } from '#common/equality.ts'
import { isStyle, type Json, ownedProps, type WireNode, type WireProps } from '../protocol.ts'
import { keyOf, type Maker, nameOf } from './makers.ts'
import type { ScreenTree } from './screen_tree.ts'
import { sharedStyles, shareStyle } from './shared_styles.ts'

export type Props = Record<string, unknown>

export const textType = '#text'

/** The text that is all there is in an element; none if it has other elements, or nothing. */
export function textIn(children: unknown): string | undefined {
  if (typeof children === 'string' || typeof children === 'number') return String(children)
  if (!Array.isArray(children) || children.length === 0) return undefined
  return children.every(child => typeof child === 'string' || typeof child === 'number')
    ? children.join('')
    : undefined
}

const noChildren: TreeElement[] = []
const noProps: WireProps = {}

/** A node of the light tree that the renderer keeps. Refs on toolkit views give one of these. */
export class TreeElement {
  readonly id: number
  readonly type: string
  readonly tree: ScreenTree
  props: Props
  /** By this the element's component and key can be found. */
  maker: Maker | undefined
  wireProps: WireProps
  parent: TreeElement | undefined
  readonly children: TreeElement[]
  /** Whether it is on the screen, or would be if there were a page. */
  isAttached = false
  /** Properties as a page that comes later needs them: where a scroller stands by now, for one. */
  remember: (() => WireProps) | undefined
  /** The newest revision of the page's own value that the phone has heard of. */
  revision = 0

  constructor(tree: ScreenTree, id: number, type: string, props: Props) {
    this.tree = tree
    this.id = id
    this.type = type
    this.props = props
    // A piece of text has neither; there are so many of them that it shows.
    this.children = type === textType ? noChildren : []
    this.wireProps = type === textType ? noProps : toWire(props)
  }

  /** Of the component that has made it and nothing around it; else its type. */
  get name(): string {
    return nameOf(this.maker) ?? this.type
  }

  /** The React key of the element or of the component that has made it. */
  get key(): string | undefined {
    return keyOf(this.maker)
  }

  /** Whether it is kept without being shown, as what lies under an opaque route, or is on its way out. */
  get isOffstage(): boolean {
    const { isCovered, hidden, status } = this.props
    if (isCovered === true || hidden === true || status === 'reverse') return true
    const { style } = this.wireProps
    const own = (typeof style === 'number' ? sharedStyles[style] : style) as { display?: string } | undefined
    return own?.display === 'none'
  }

  /** Whether it lies on a route that another one covers, or that is leaving; the page may not have heard of that yet. */
  get isInert(): boolean {
    const { takesTouches } = this.props as { takesTouches?: () => boolean }
    return takesTouches?.() === false || this.parent?.isInert === true
  }

  /** All text below, as a reader sees it. */
  get text(): string {
    if (this.type === textType) return String(this.props.text)
    return textIn(this.props.children) ?? this.children.map(child => child.text).join('')
  }

  /** Tells the page's element to do something, such as "focus". Nothing happens while no page is there. */
  command(name: string, ...args: Json[]): void {
    if (this.isAttached) this.tree.send({ type: 'command', id: this.id, name, args })
  }

  /** Asks the page's element for something; rejects when the page is gone or doesn't answer in time. */
  ask(name: string, ...args: Json[]): Promise<Json> {
    return this.tree.ask(this.id, name, ...args)
  }

  ownedValue(): Json {
    return this.wireProps[ownedProps[this.type] ?? '']
  }

  *descendants(): Generator<TreeElement> {
    yield this
    for (const child of this.children) yield* child.descendants()
  }

  /** Enters itself and all below, or takes them out again. Nobody asks for a piece of text by its number. */
  attach(elements: Map<number, TreeElement>): void {
    this.isAttached = true
    if (this.type === textType) return
    elements.set(this.id, this)
    for (const child of this.children) child.attach(elements)
  }

  detach(elements: Map<number, TreeElement>): void {
    this.isAttached = false
    if (this.type === textType) return
    elements.delete(this.id)
    for (const child of this.children) child.detach(elements)
  }

  toWireNode(): WireNode {
    if (this.type === textType) return [this.id, String(this.props.text)]
    const props = this.remember ? { ...this.wireProps, ...this.remember() } : this.wireProps
    const content = textIn(this.props.children) ?? this.children.map(child => child.toWireNode())
    return [this.id, this.type, props, content]
  }
}

/** Handlers stay in the phone; the page only hears that there is one, and of nobody else's events. */
export function toWire(props: Props): WireProps {
  const wire: WireProps = {}
  for (const name in props) {
    const value = isStyle(name) ? flattenStyle(props[name]) : props[name]
    if (name === 'children' || name === 'ref' || value === undefined) continue
    wire[name] =
      typeof value === 'function' ? true : isStyle(name) ? shareStyle(value as Json) : (value as Json)
  }
  return wire
}

/** Lists of styles, as views are given them, become one; later ones win and empty places are skipped. */
export function flattenStyle(style: unknown): Json {
  if (!Array.isArray(style)) return (style || undefined) as Json
  return Object.assign({}, ...style.map(flattenStyle)) as Json
}

export function changedProps(
  before: WireProps,
  after: WireProps,
): { changed: WireProps; removed: string[] } | undefined {
  const changed: WireProps = {}
  let isChanged = false
  for (const name in after) {
    if (isEqual(before[name], after[name])) continue
    changed[name] = after[name]
    isChanged = true
  }
  const removed = Object.keys(before).filter(name => !(name in after))
  return isChanged || removed.length > 0 ? { changed, removed } : undefined
}
