import {
  type Change,
  isStyle,
  type Json,
  ownedProps,
  rootId,
  type WireNode,
  type WireProps,
} from '../protocol.ts'
import { applyAccessibility } from './accessibility.ts'
import { type ControlState, updateLooks } from './looks.ts'
import { updateMeasuring } from './measure.ts'
import { endMotion, motionClass, updateMotion } from './motion.ts'
import { connection } from './screen.ts'
import { endObserving } from './sizes.ts'
import { classOf } from './style_sheet.ts'

/** How one type of element is made and kept up to date. */
export interface ElementKind {
  tag: string | ((props: WireProps) => string)
  /** The DOM node that takes the children, where that isn't the element itself. */
  host?(node: ScreenNode): HTMLElement
  /** What it is to who can't see it, unless its properties say that. */
  role?(node: ScreenNode): string | undefined
  create?(node: ScreenNode): void
  /** `changed` has the new values; those that were taken away are in it as undefined. At first it has them all. */
  update?(node: ScreenNode, changed: WireProps): void
  /** After the element has come into the document, children and all. */
  attached?(node: ScreenNode): void
  /** Only where the browser forgets offsets: after anything has got another place or another way of writing. */
  stay?(node: ScreenNode): void
  removed?(node: ScreenNode): void
  /** The phone's state has come anew, and this takes the place of `before`: what a person has done there goes on here. */
  goOn?(node: ScreenNode, before: ScreenNode): void
  commands?: Record<string, (node: ScreenNode, ...args: Json[]) => Json | void | Promise<Json | void>>
}

const kinds = new Map<string, ElementKind>()

export function defineElement(type: string, kind: ElementKind): void {
  kinds.set(type, kind)
}

/** An element of the phone's tree and the DOM node that stands for it. */
export class ScreenNode {
  readonly id: number
  readonly type: string
  readonly kind: ElementKind
  readonly dom: HTMLElement
  readonly host: HTMLElement
  props: WireProps
  /** The commit that brought it. */
  readonly commit = commits
  /** Counts the page's own changes of the value that it owns. */
  revision = 0
  /** Of elements that can be pressed; see `looks.ts`. */
  control: ControlState | undefined
  /** Whether there are others in it that can be pressed. */
  hasControls = false
  /** Classes beside those of its type and style: of what it is at, and of how that makes it look. */
  stateClass = ''
  /** None for the many elements whose look never changes. */
  lookClass: string | undefined

  constructor(id: number, type: string, props: WireProps) {
    const kind = kinds.get(type)
    if (!kind) throw new Error(`The page doesn't know the element "${type}"`)
    this.id = id
    this.type = type
    this.kind = kind
    this.props = props
    this.dom = document.createElement(typeof kind.tag === 'string' ? kind.tag : kind.tag(props))
    this.dom.screenNode = this
    this.host = kind.host?.(this) ?? this.dom
  }

  /** What was there before the phone's state came anew has nothing to say any more. */
  get #isPresent(): boolean {
    return this.commit >= firstCommit
  }

  #isHeard(name: string): boolean {
    return this.#isPresent && Boolean(this.props[name])
  }

  /** Tells the phone, if it listens. */
  emit(name: string, payload?: Json): void {
    if (this.#isHeard(name)) connection().emit(this.id, name, payload)
  }

  /** As `emit`; settles once the phone has handled it and all that this changed is in the document. */
  async tell(name: string, payload?: Json): Promise<void> {
    if (this.#isHeard(name)) await connection().tell({ id: this.id, name, payload })
  }

  /**
   * As `emit`, for what changes with every movement: one is on its way at a time, and the newest of those that wait
   * goes next. Any other event of this element waits for none of them and comes after them.
   */
  emitLive(name: string, payload?: Json): void {
    if (this.#isHeard(name)) connection().emitLive({ id: this.id, name, payload })
  }

  /** Tells the phone of a change that the page made to the value it owns. */
  emitOwned(name: string, payload: Json): void {
    if (this.#isPresent) connection().emit(this.id, name, payload, ++this.revision)
  }

  /** As `emitOwned`, for a value that changes with every movement. */
  emitOwnedLive(name: string, payload: Json): void {
    if (this.#isPresent) connection().emitLive({ id: this.id, name, payload, revision: ++this.revision })
  }

  update(changed: WireProps): void {
    applyCommon(this, changed)
    this.kind.update?.(this, changed)
  }
}

declare global {
  // A property of the node itself: with thousands of them, a map on the side costs more than the nodes.
  interface Node {
    screenNode?: ScreenNode
    textId?: number
  }
}

const nodes = new Map<number, ScreenNode>()
const texts = new Map<number, Text>()
let sharedStyles: Json[] = []

export function addSharedStyles(first: number, styles: Json[]): void {
  sharedStyles = [...sharedStyles.slice(0, first), ...styles]
}

function fetchStyles(props: WireProps): void {
  for (const name in props) {
    const value = props[name]
    if (typeof value === 'number' && isStyle(name)) props[name] = sharedStyles[value]
  }
}

export const nodeById = (id: number) => nodes.get(id)

/** The element that `target` belongs to, or the nearest one around it. */
export function nodeAt(target: EventTarget | null): ScreenNode | undefined {
  for (let dom = target as Node | null; dom; dom = dom.parentNode) {
    if (dom.screenNode) return dom.screenNode
  }
  return undefined
}

function build(wire: WireNode): Node {
  if (wire.length === 2) {
    const text = document.createTextNode(wire[1])
    text.textId = wire[0]
    texts.set(wire[0], text)
    return text
  }
  const [id, type, props, content] = wire
  fetchStyles(props)
  const node = new ScreenNode(id, type, props)
  nodes.set(id, node)
  node.kind.create?.(node)
  if (typeof content === 'string') node.host.textContent = content
  else for (const child of content) place(node, build(child), null)
  node.update(props)
  if (node.kind.attached) justAttached.push(node)
  return node.dom
}

let justAttached: ScreenNode[] = []
/** Whether the present commit may have cost something its offset. */
let isOffsetLost = false
const waitingWork = new Set<() => void>()
let isCommitting = false
let commits = 0
/** That which brought the phone's whole state. */
let firstCommit = 0

/** Whether the element has come with the commit that is being applied. */
export const isNew = ({ commit }: ScreenNode): boolean => isCommitting && commit === commits

/**
 * Runs `work` once the whole commit stands in the document, ahead of everything else; here layout may be read. Between
 * commits it runs at the end of the present step, and so still before the next frame.
 */
export function afterCommit(work: () => void): void {
  if (!isCommitting && waitingWork.size === 0) queueMicrotask(runWaitingWork)
  waitingWork.add(work)
}

function runWaitingWork(): void {
  for (const work of waitingWork) {
    waitingWork.delete(work)
    work()
  }
}

function commit(change: () => void): void {
  isCommitting = true
  commits++
  try {
    change()
    if (isOffsetLost) stay()
    const attached = justAttached
    justAttached = []
    for (const node of attached) node.kind.attached!(node)
    runWaitingWork()
  } finally {
    isCommitting = false
  }
}

function stay(): void {
  isOffsetLost = false
  for (const node of nodes.values()) if (!isNew(node)) node.kind.stay?.(node)
}

const domOf = (id: number): Node | null => nodes.get(id)?.dom ?? texts.get(id) ?? null

function forget(dom: Node): void {
  const node = dom.screenNode
  if (node) {
    node.kind.removed?.(node)
    endMotion(node)
    nodes.delete(node.id)
  } else if (dom.textId !== undefined) texts.delete(dom.textId)
  if (dom instanceof Element) endObserving(dom)
  for (let child = dom.firstChild; child; child = child.nextSibling) forget(child)
}

/** Replaces everything by the phone's present state. */
export function showState(children: WireNode[]): void {
  const before = [...nodes.values()]
  const focused = nodeAt(document.activeElement)
  commit(() => {
    firstCommit = commits
    buildAnew(children)
  })
  for (const old of before) {
    const node = nodes.get(old.id)
    if (node && node !== old) node.kind.goOn?.(node, old)
  }
  // It may have been scrolled out of sight since.
  if (focused) nodes.get(focused.id)?.dom.focus({ preventScroll: true })
}

function buildAnew(children: WireNode[]): void {
  const root = nodes.get(rootId) ?? new ScreenNode(rootId, 'root', {})
  for (const child of [...root.host.childNodes]) {
    forget(child)
    child.remove()
  }
  nodes.clear()
  texts.clear()
  nodes.set(rootId, root)
  setClasses(root)
  document.getElementById('screen')!.replaceChildren(root.dom)
  for (const child of children) place(root, build(child), null)
}

/** Unlike a new insertion, this keeps the focus, and what is typed there. */
function move(host: Element, dom: Node, before: Node | null): void {
  if (host.moveBefore) return host.moveBefore(dom, before)
  // In Safari, which hasn't that yet, what has the focus stays, and those between go to its other side.
  if (!dom.contains(document.activeElement)) return void host.insertBefore(dom, before)
  const all = [...host.childNodes]
  const [from, to] = [all.indexOf(dom as ChildNode), before ? all.indexOf(before as ChildNode) : all.length]
  if (to < from) (dom as ChildNode).after(...all.slice(to, from))
  else (dom as ChildNode).before(...all.slice(from + 1, to))
}

/** Tried out, since nothing else tells. Firefox and Safari also say nothing when they turn what scrolls sideways. */
const forgetsOffsets = (() => {
  const { body } = document
  const dom = document.createElement('div')
  dom.style.cssText = 'height: 9px; overflow: hidden'
  dom.innerHTML = '<br><br>'
  body.append(dom)
  dom.scrollTop = 1
  move(body, dom, body.firstChild)
  const isForgotten = dom.scrollTop === 0
  dom.remove()
  return isForgotten
})()

const apply: { [K in Change[0]]: (...change: Extract<Change, [K, ...unknown[]]>) => void } = {
  insert: (_, parent, before, wire) => place(nodes.get(parent), build(wire), before ? domOf(before) : null),
  move(_, parent, before, id) {
    const dom = domOf(id)
    const host = nodes.get(parent)?.host
    if (!dom || !host) return
    move(host, dom, before ? domOf(before) : null)
    isOffsetLost = forgetsOffsets
  },
  remove(_, id) {
    const dom = domOf(id)
    if (!dom) return
    forget(dom)
    // Not every browser tells that the focus goes with it.
    if (dom.contains(document.activeElement)) (document.activeElement as HTMLElement).blur()
    ;(dom as ChildNode).remove()
  },
  update(_, id, props, removed, revision) {
    const node = nodes.get(id)
    if (!node) return
    const changed = { ...props }
    fetchStyles(changed)
    for (const name of removed) changed[name] = undefined
    const owned = ownedProps[node.type]
    if (owned && owned in changed && revision < node.revision) delete changed[owned]
    Object.assign(node.props, changed)
    node.update(changed)
  },
  text(_, id, text) {
    const node = texts.get(id) ?? nodes.get(id)?.host
    if (node) node.textContent = text
  },
  answer(_, id, revision, value) {
    const node = nodes.get(id)
    const owned = node && ownedProps[node.type]
    if (!owned || revision < node.revision || value === undefined) return
    node.props[owned] = value
    node.update({ [owned]: value })
  },
  handled: (_, number) => connection().handled(number),
}

export function applyChanges(changes: Change[]): void {
  commit(() => {
    for (const change of changes) (apply[change[0]] as (...change: Change) => void)(...change)
  })
}

/** Elements whose look has more classes than those of their style add them here, by a name of their own. */
export function setStateClass(node: ScreenNode, name: string): void {
  node.stateClass = name
  setClasses(node)
}

export function setLookClass(node: ScreenNode, name: string): void {
  if (node.lookClass === name) return
  node.lookClass = name
  setClasses(node)
}

function setClasses(node: ScreenNode): void {
  const { dom, type, props, stateClass, lookClass } = node
  let classes = `e-${type}`
  const own = classOf(props.style)
  if (own) classes += ` ${own}`
  if (props.motion) classes += ` ${motionClass(node)}`
  if (stateClass) classes += ` ${stateClass}`
  if (lookClass) classes += ` ${lookClass}`
  dom.className = classes
}

/**
 * Puts `dom` among the children of `parent`. Only what has a child with a place of its own is positioned, along with
 * all its children, so that they lie over each other in their order: a layer for every element would cost a third of
 * all layout time.
 */
function place(parent: ScreenNode | undefined, dom: Node, before: Node | null): void {
  parent?.host.insertBefore(dom, before)
  if (dom.screenNode) positionParent(dom.screenNode)
}

function positionParent({ dom, props }: ScreenNode): void {
  const style = props.style as WireProps | undefined
  if (style?.position === 'absolute') dom.parentElement?.setAttribute('data-positioned', '')
}

function applyCommon(node: ScreenNode, changed: WireProps): void {
  if ('style' in changed || !node.dom.className) {
    setClasses(node)
    positionParent(node)
    if ((node.props.style as WireProps | undefined)?.direction) isOffsetLost = forgetsOffsets
  }
  updateLooks(node, changed)
  updateMotion(node, changed)
  if ('hidden' in changed) node.dom.hidden = changed.hidden === true
  if ('testID' in changed) setAttribute(node.dom, 'data-testid', changed.testID)
  if ('pointerEvents' in changed) setAttribute(node.dom, 'data-touches', changed.pointerEvents)
  updateMeasuring(node, changed)
  applyAccessibility(node, changed)
}

export function setAttribute(dom: HTMLElement, name: string, value: Json): void {
  if (value === undefined || value === '' || value === false) dom.removeAttribute(name)
  else dom.setAttribute(name, value === true ? '' : String(value))
}
