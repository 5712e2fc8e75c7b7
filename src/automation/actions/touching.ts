/*
 * Turns requests for clicks, long presses, drags, taps and swipes into points and hands these to
 * the finger functions. Actions on a target get their point from pointOn, which throws where the
 * touch would land on something else. Screen actions take bare coordinates instead, and wait for
 * settleRoutes before they work out where to touch.
 */
import type { TreeElement } from '#toolkit/tree/tree_element.ts'
import { settleRoutes } from '../route_transitions.ts'
import { badRequest } from '../server/route.ts'
import type { DrellLumoActionRequest } from './action_request.ts'
import { drag, type Point, press } from './finger.ts'
import { coordinateIn, durationIn, fractionIn, requireParams, wayIn } from './params.ts'
import { type FindTarget, inside, notVisible, pointOn, requireOffer, type Target } from './targets.ts'

export async function click(target: Target, { params }: DrellLumoActionRequest): Promise<void> {
  // A stray param is refused before the offer is checked, so a malformed request is told so even
  // on a target without click.
  if (Object.keys(params).some(name => name !== 'x' && name !== 'y'))
    throw badRequest('click only accepts x and y fraction params')
  const [x, y] = [fractionIn(params, 'x'), fractionIn(params, 'y')]
  requireOffer(target, 'click')
  await press(target.element.tree, await pointOn(target, x, y))
}

export async function longPress(target: Target, { params }: DrellLumoActionRequest): Promise<void> {
  if (Object.keys(params).length > 0) throw badRequest('long_press does not accept params')
  requireOffer(target, 'long_press')
  await press(target.element.tree, await pointOn(target), 600)
}

/** Lifts the target by its middle, and drops it on another one or so far away. */
export async function dragTarget(
  target: Target,
  request: DrellLumoActionRequest,
  find: FindTarget,
): Promise<void> {
  const { type, params } = request
  const { to } = params
  if (to === undefined) requireParams(request, ['by_x', 'by_y'])
  else requireParams(request, ['to'], ['to_x', 'to_y'])
  const from = await pointOn(target)
  // A `to` of digits alone is an element number: '12' looks up 12, while 'row12' is taken for an
  // automation id.
  const goal = to === undefined ? undefined : find(/^\d+$/.test(to) ? Number(to) : to)
  const end = goal
    ? await pointOn(goal, fractionIn(params, 'to_x'), fractionIn(params, 'to_y'))
    : { x: from.x + wayIn(params, 'by_x'), y: from.y + wayIn(params, 'by_y') }
  const { width, height } = sizeOf(target.element)
  if (end.x < 0 || end.x > width || end.y < 0 || end.y > height)
    throw badRequest(`${type} must end inside the screen`)
  // In a window 400 wide, an end at 400 passes the check above and is drawn in to 399.5, since
  // what is next to it begins on the edge.
  const drop = { x: inside(end.x, 0, width), y: inside(end.y, 0, height) }
  // Compared after drawing in: from 399.5, a by_x of 0.5 ends at 399.5 again and is no move.
  if (drop.x === from.x && drop.y === from.y) throw badRequest(`${type} must move the pointer`)
  await drag(target.element.tree, from, drop, { duration: 250, rest: 100 })
}

function sizeOf({ tree }: TreeElement): { width: number; height: number } {
  const window = tree.window.value
  if (!window?.width || !window.height) throw notVisible()
  return window
}

function placeIn(root: TreeElement, { params }: DrellLumoActionRequest, x: string, y: string): Point {
  const { width, height } = sizeOf(root)
  return {
    x: inside(coordinateIn(params, x, width), 0, width),
    y: inside(coordinateIn(params, y, height), 0, height),
  }
}

export async function screenTap(root: TreeElement, request: DrellLumoActionRequest): Promise<void> {
  requireParams(request, ['x', 'y'])
  await settleRoutes(root)
  await press(root.tree, placeIn(root, request, 'x', 'y'))
}

export async function screenSwipe(root: TreeElement, request: DrellLumoActionRequest): Promise<void> {
  requireParams(request, ['x1', 'y1', 'x2', 'y2'], ['duration_ms'])
  const duration = durationIn(request.params)
  await settleRoutes(root)
  // Worked out only after the routes have settled, with the window's size as it is then.
  const [from, to] = [placeIn(root, request, 'x1', 'y1'), placeIn(root, request, 'x2', 'y2')]
  await drag(root.tree, from, to, { duration })
}
