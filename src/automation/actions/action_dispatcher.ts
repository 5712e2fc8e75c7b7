import { isEqual } from '#common/equality.ts'
import type { Json } from '#toolkit/protocol.ts'
import type { TreeElement } from '#toolkit/tree/tree_element.ts'
import type { InstanceMap } from '../element_walker.ts'
import { settleRoutes } from '../route_transitions.ts'
import { badRequest, Refusal } from '../server/route.ts'
import { answerOfPage } from '../state_capture.ts'
import type { DrellLumoActionRequest } from './action_request.ts'
import { jump, reveal, scroll } from './scrolling.ts'
import { type FindTarget, notSupported, readTargets, type Target } from './targets.ts'
import { click, dragTarget, longPress, screenSwipe, screenTap } from './touching.ts'
import { input, keyPress, keyPressInFocus } from './typing.ts'

/** What the answer has beside "success". */
type Result = Record<string, Json> | void

type ActionOnTarget = (target: Target, request: DrellLumoActionRequest, find: FindTarget) => Promise<Result>
type ActionOnScreen = (root: TreeElement, request: DrellLumoActionRequest) => Promise<Result>

const onTargets = new Map<string, ActionOnTarget>([
  ['click', click],
  ['long_press', longPress],
  ['input', input],
  ['keypress', keyPress],
  ['scroll', scroll],
  ['jump', jump],
  ['drag', dragTarget],
])

/** Those that need no target. */
const onScreen = new Map<string, ActionOnScreen>([
  ['keypress', keyPressInFocus],
  ['screentap', screenTap],
  ['screenswipe', screenSwipe],
])

/**
 * Uses the screen as a person does. `root` is that of the screen's tree; `told` has the numbers that the last answer of
 * "/state" gave. Rejects with a `Refusal` where a person couldn't do it, either.
 */
export const dispatchAction = (
  told: InstanceMap,
  request: DrellLumoActionRequest,
  root: TreeElement,
): Promise<Result> => answerOfPage(dispatch(told, request, root), 'act')

async function dispatch(
  told: InstanceMap,
  request: DrellLumoActionRequest,
  root: TreeElement,
): Promise<Result> {
  const { type, id } = request
  if (id === undefined) {
    const action = onScreen.get(type)
    if (!action) throw badRequest('pointer actions require a target id')
    return action(root, request)
  }
  const action = onTargets.get(type)
  if (!action && onScreen.has(type)) throw badRequest(`${type} does not take a target id`)
  if (!action && type !== 'reveal') throw notSupported()
  await settleRoutes(root)
  if (!action) return reveal(root, told, request)
  const { target, find } = await standingTarget(root, told, id)
  if (target.node.state.enabled === false) throw new Refusal(422, 'Disabled')
  return action(target, request, find)
}

/** What still moves then may never come to rest. */
const mostMoves = 60

/** Waits while the target is on its way: a finger would come to where it has been. */
async function standingTarget(
  root: TreeElement,
  told: InstanceMap,
  id: number | string,
): Promise<{ target: Target; find: FindTarget }> {
  for (let moves = 0; ; moves++) {
    const find = await readTargets(root, told)
    const target = find(id)
    await root.tree.nextFrame()
    const [place] = await root.tree.places([target.element])
    if (isEqual(place?.seen, target.node.properties.bounds) || moves === mostMoves) return { target, find }
  }
}
