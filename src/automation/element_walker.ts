import type { Place } from '#toolkit/place.ts'
import { type TreeElement, textType } from '#toolkit/tree/tree_element.ts'
import { automationIdOf, type ElementFacts, elementNameOf, factsOf } from './element_facts.ts'

/** What a program reads of one element. What isn't known is left out. */
export type UiNode = {
  instanceId: number
  automationId: string | null
  elementName: string | null
  typeName: string
  /** Whether a person sees it. */
  visible: boolean
  state: ElementFacts['state']
  properties: {
    text?: string
    /** Of the part that is seen, in pixels of the window. */
    bounds?: { x: number; y: number; width: number; height: number }
    /** Not all of it is seen. */
    clipped?: true
    value?: number
    min?: number
    max?: number
    scrollOffset?: number
    maxScrollExtent?: number
    source?: string
  }
  actions: ('click' | 'long_press' | 'scroll' | 'input')[]
  children: UiNode[]
}

/** The elements that a program is told of, by the numbers of their nodes. */
export type InstanceMap = ReadonlyMap<number, TreeElement>

export interface ElementWalkerSnapshot {
  root: UiNode
  instances: InstanceMap
}

/** An element that may become a node, and those in it. */
interface Candidate {
  element: TreeElement
  automationId: string | undefined
  elementName: string | undefined
  facts: ElementFacts
  /** It is kept, but not shown: on a covered page, for one. */
  isOffstage: boolean
  /** It is offstage, but still seen while something else takes its place. */
  isLeaving: boolean
  /** A press on it is one on something around it, which has no automation id of its own. */
  isWithinPressed: boolean
  children: Candidate[]
  place?: Place
}

type Around = Pick<Candidate, 'isOffstage' | 'isLeaving' | 'isWithinPressed'> & { isSelected?: boolean }

const tellsSomething = (facts: ElementFacts) =>
  facts.text ||
  facts.isPicture ||
  facts.isScroller ||
  facts.isDragged ||
  facts.hasLabel ||
  facts.isPressed ||
  facts.isControl

/** Most elements only lay out or paint; for them stand those that they contain. */
function candidatesIn(element: TreeElement, around: Around): Candidate[] {
  if (element.type === textType) return []
  const facts = factsOf(element)
  const automationId = automationIdOf(element)
  const isOffstage = around.isOffstage || element.isOffstage
  const isLeaving = around.isLeaving || element.props['status'] === 'reverse'
  // All that is in a tab is as selected as the tab.
  const isSelected = element.props.accessibilityRole === 'tab' ? facts.state.selected : around.isSelected
  const elementName = automationId ? undefined : elementNameOf(element)
  if (isSelected !== undefined && (automationId || elementName)) facts.state.selected = isSelected
  const isWithinPressed = !automationId && (facts.isPressed === true || around.isWithinPressed)
  const children = element.children.flatMap(child =>
    candidatesIn(child, { isOffstage, isLeaving, isWithinPressed, isSelected }),
  )
  if (element.parent && !automationId && !elementName && !tellsSomething(facts)) return children
  return [
    {
      element,
      automationId,
      elementName,
      facts,
      isOffstage,
      isLeaving,
      isWithinPressed: around.isWithinPressed,
      children,
    },
  ]
}

function* withAllIn(candidate: Candidate): Generator<Candidate> {
  yield candidate
  for (const child of candidate.children) yield* withAllIn(child)
}

/** What is in it, up to and including what programs find by itself. */
function* partsOf({ children }: Candidate): Generator<Candidate> {
  for (const child of children) {
    yield child
    if (!child.automationId) yield* partsOf(child)
  }
}

/**
 * Reads all that is on the screen: the views from the phone, and from the page where they are at this moment. `root` is
 * that of the screen's tree. Rejects with a `NoPageError` without a page.
 */
export async function walkElements(root: TreeElement, nextId: () => number): Promise<ElementWalkerSnapshot> {
  const [top] = candidatesIn(root, { isOffstage: false, isLeaving: false, isWithinPressed: false })
  const shown = [...withAllIn(top!)].filter(({ isOffstage }) => !isOffstage)
  const places = await root.tree.places(shown.map(({ element }) => element))
  for (const [index, candidate] of shown.entries()) candidate.place = places[index]
  const instances = new Map<number, TreeElement>()
  const add = (element: TreeElement) => {
    const id = nextId()
    instances.set(id, element)
    return id
  }
  return { root: nodesOf(top!, add).nodes[0]!, instances }
}

interface Nodes {
  /** One, or those within what has none of its own. */
  nodes: UiNode[]
  /** Whether one types into them by way of what is around. */
  takesInput: boolean
}

function nodesOf(candidate: Candidate, add: (element: TreeElement) => number): Nodes {
  const { element, automationId, elementName, facts, isOffstage, place } = candidate
  const isShown = place?.seen !== undefined && !place.isHidden
  const isKept = !element.parent || isShown || (isOffstage && (automationId ?? elementName) !== undefined)
  // Before those in it.
  const instanceId = isKept ? add(element) : 0
  const parts = candidate.children.map(child => nodesOf(child, add))
  const children = parts.flatMap(({ nodes }) => nodes)
  const takesInput = facts.isField === true || parts.some(part => part.takesInput)
  if (!isKept) return { nodes: children, takesInput }
  const isEmptied = automationId !== undefined && children.length === 0 && hidesAll(candidate)
  const node: UiNode = {
    instanceId,
    automationId: automationId ?? null,
    elementName: elementName ?? null,
    typeName: element.name,
    visible: isShown && !place.isCovered && !isEmptied,
    state: stateOf(candidate),
    properties: propertiesOf(candidate),
    actions: [...actionsOf(candidate), ...(takesInput ? (['input'] as const) : [])],
    children,
  }
  return { nodes: [node], takesInput: takesInput && !automationId }
}

/** Whether there is something in it, but nothing that is shown. */
function hidesAll(candidate: Candidate): boolean {
  const { facts, children } = candidate
  if (tellsSomething(facts) || children.some(({ isLeaving }) => isLeaving)) return false
  return children.some(({ isOffstage, place }) => isOffstage || place?.isHidden)
}

/** An automation id stands for all that it is around: by it programs find what is in there. */
function find<T>(candidate: Candidate, fact: (candidate: Candidate) => T | undefined): T | undefined {
  const own = fact(candidate)
  if (own !== undefined || !candidate.automationId) return own
  for (const part of partsOf(candidate)) {
    const found = fact(part)
    if (found !== undefined) return found
  }
  return undefined
}

const isScroller = (candidate: Candidate) =>
  find(candidate, ({ facts }) => facts.isScroller || undefined) === true

function stateOf(candidate: Candidate): UiNode['state'] {
  const { state } = candidate.facts
  // What scrolls does so whatever the first button in it is like.
  const control = isScroller(candidate)
    ? undefined
    : find(candidate, ({ facts }) => (facts.isControl ? facts.state : undefined))
  return {
    enabled: state.enabled ?? control?.enabled,
    checked: state.checked ?? control?.checked,
    selected: state.selected,
    focused: state.focused ?? control?.focused,
  }
}

function propertiesOf(candidate: Candidate): UiNode['properties'] {
  const { facts, place } = candidate
  const text = find(candidate, part =>
    part !== candidate && part.automationId ? undefined : part.facts.text || undefined,
  )
  const scroll = find(candidate, part => (part.facts.isScroller ? part.place?.scroll : undefined))
  return {
    text: text ?? (candidate.automationId && !facts.hasLabel ? facts.meaning || undefined : undefined),
    bounds: place?.seen,
    clipped: place && isClipped(place) ? true : undefined,
    ...find(candidate, part => part.facts.slider),
    scrollOffset: scroll?.offset,
    maxScrollExtent: scroll?.extent,
    source: find(candidate, part => part.facts.source),
  }
}

function isClipped({ box, seen }: Place): boolean {
  if (!seen) return true
  const differences = [
    seen.x - box.x,
    seen.y - box.y,
    seen.x + seen.width - box.x - box.width,
    seen.y + seen.height - box.y - box.height,
  ]
  return differences.some(difference => Math.abs(difference) > 0.01)
}

function actionsOf(candidate: Candidate): UiNode['actions'] {
  const { automationId, isWithinPressed } = candidate
  const isPressed =
    find(candidate, part =>
      part.facts.isPressed && (part === candidate || !part.automationId) ? true : undefined,
    ) ??
    (automationId !== undefined && isWithinPressed)
  return [
    ...(isPressed ? (['click', 'long_press'] as const) : []),
    ...(isScroller(candidate) ? (['scroll'] as const) : []),
  ]
}
