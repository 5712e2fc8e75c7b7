import type { TreeElement } from '#toolkit/tree/tree_element.ts'
import { automationIdOf } from '../element_facts.ts'
import { type InstanceMap, type UiNode, walkElements } from '../element_walker.ts'
import { badRequest, Refusal } from '../server/route.ts'
import type { Point } from './finger.ts'

export const notVisible = (message?: string) => new Refusal(409, 'NotVisible', message)
export const notSupported = (message?: string) => new Refusal(422, 'ActionNotSupported', message)
export const staleTarget = (message?: string) => new Refusal(409, 'StaleTarget', message)
export const targetNotFound = () => new Refusal(404, 'TargetNotFound')
export const ambiguous = () => badRequest('automationId matches more than one element')

/** What an action is done to: an element that is seen, and what a program reads of it. */
export interface Target {
  element: TreeElement
  node: UiNode
}

/** Refuses what isn't there, or isn't seen. */
export type FindTarget = (id: number | string) => Target

function* withAllIn(node: UiNode): Generator<UiNode> {
  yield node
  for (const child of node.children) yield* withAllIn(child)
}

/** All that is on the screen now, for actions that name it. `told` has the numbers that a program knows. */
export async function readTargets(root: TreeElement, told: InstanceMap): Promise<FindTarget> {
  let lastId = 0
  const snapshot = await walkElements(root, () => ++lastId)
  const targets = [...withAllIn(snapshot.root)].map(node => ({
    element: snapshot.instances.get(node.instanceId)!,
    node,
  }))
  return id => {
    if (typeof id === 'number') {
      const target = targets.find(({ element }) => element === told.get(id))
      if (!target) throw staleTarget()
      if (!target.node.visible) throw notVisible()
      return target
    }
    const named = targets.filter(({ node }) => node.automationId === id)
    if (named.length === 0) throw targetNotFound()
    const [target, ...others] = named.filter(({ node }) => node.visible)
    if (!target) throw notVisible()
    if (others.length > 0) throw ambiguous()
    return target
  }
}

export function requireOffer({ element, node }: Target, action: UiNode['actions'][number]): void {
  if (!node.actions.includes(action))
    throw notSupported(`target type ${element.name} does not support ${action}`)
}

/** The element itself or the first one in it that is such; what other automation ids stand for is theirs. */
export function firstWithin(
  element: TreeElement,
  isSuch: (element: TreeElement) => boolean,
): TreeElement | undefined {
  if (element.isOffstage) return undefined
  if (isSuch(element)) return element
  for (const child of element.children) {
    const isOthers = automationIdOf(child) !== undefined && !isSuch(child)
    const found = isOthers ? undefined : firstWithin(child, isSuch)
    if (found) return found
  }
  return undefined
}

/** On its right and lower edges begins what is next to it. */
export const inside = (value: number, low: number, high: number) =>
  Math.min(Math.max(value, low), Math.max(low, high - 0.5))

/**
 * Where a finger touches the target: so far across what is seen of it, as parts of its size, or else in its middle. Refuses
 * where that would be something else.
 */
export async function pointOn({ element, node }: Target, acrossX = 0.5, acrossY = 0.5): Promise<Point> {
  const { tree } = element
  const { bounds } = node.properties
  if (!bounds) throw notVisible()
  const { x, y, width, height } = bounds
  const point = {
    x: inside(x + width * acrossX, x, x + width),
    y: inside(y + height * acrossY, y, y + height),
  }
  let touched = await tree.touchedAt(point)
  while (touched && touched !== element) touched = touched.parent
  if (!touched) throw notVisible()
  return point
}
