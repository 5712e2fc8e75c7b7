/*
 * Moves scrollable content in three ways: `scroll` pulls it with a simulated finger, `jump` moves
 * it by a number of pixels, and `reveal` asks the page to bring an element into view. The first
 * two look for a scroller within the target and wait for it to rest before they judge its
 * position; `reveal` needs one among the element's ancestors.
 */
import type { ScrollPlace } from '#toolkit/place.ts'
import { rootId } from '#toolkit/protocol.ts'
import { pullBy } from '#toolkit/tree/injected_input.ts'
import type { TreeElement } from '#toolkit/tree/tree_element.ts'
import { automationIdOf, isScroller } from '../element_facts.ts'
import type { InstanceMap } from '../element_walker.ts'
import { badRequest, Refusal } from '../server/route.ts'
import type { ActionParams, DrellLumoActionRequest } from './action_request.ts'
import { drag } from './finger.ts'
import { pixelsIn, requireParams } from './params.ts'
import {
  ambiguous,
  firstWithin,
  notSupported,
  notVisible,
  pointOn,
  requireOffer,
  staleTarget,
  type Target,
  targetNotFound,
} from './targets.ts'

interface Direction {
  axis: 'x' | 'y'
  /** Whether what lies that way is farther down or to the right. */
  sign: 1 | -1
  /** The end that it leads to. */
  end: 'top' | 'bottom'
}

/**
 * The horizontal directions use the same two ends, so 'right' goes with the position 'bottom'.
 */
const directions: Readonly<Record<string, Direction>> = {
  up: { axis: 'y', sign: -1, end: 'top' },
  down: { axis: 'y', sign: 1, end: 'bottom' },
  left: { axis: 'x', sign: -1, end: 'top' },
  right: { axis: 'x', sign: 1, end: 'bottom' },
}

/**
 * `hasOwn` keeps inherited names such as 'toString' from passing as directions.
 */
const directionIn = ({ direction = '' }: ActionParams): Direction | undefined =>
  Object.hasOwn(directions, direction) ? directions[direction] : undefined

/**
 * Any way but 'down' counts as horizontal.
 */
const isAlong = ({ way }: ScrollPlace, { axis }: Direction) => (way === 'down') === (axis === 'y')

function scrollerIn({ element }: Target): TreeElement {
  const scroller = firstWithin(element, isScroller)
  if (!scroller) throw notSupported(`target type ${element.name} is not scrollable`)
  return scroller
}

/** About two seconds: what moves on then does so by itself. */
const mostFrames = 125

/** Where it comes to rest. */
async function restOf(scroller: TreeElement): Promise<ScrollPlace> {
  // Looks once per frame. The 126th look is returned even if the content still moves, so an
  // endless movement can't hold up the action.
  for (let frames = 1; ; frames++) {
    const [place] = await scroller.tree.places([scroller])
    if (!place?.scroll) throw notVisible()
    if (!place.scroll.isMoving || frames > mostFrames) return place.scroll
    await scroller.tree.nextFrame()
  }
}

/**
 * Twenty pulls move the finger 15 lengths of the target in all. A longer list may end in the
 * refusal 'ScrollPositionNotReached'.
 */
const mostPulls = 20
/** Of the target's own length. */
const pullLength = 0.75

export async function scroll(target: Target, { params }: DrellLumoActionRequest): Promise<void> {
  requireOffer(target, 'scroll')
  if (Object.keys(params).some(name => name !== 'direction' && name !== 'position'))
    throw badRequest('scroll only accepts direction and position params')
  const direction = directionIn(params)
  if (!direction) throw badRequest('scroll direction must be up, down, left, or right')
  const { position } = params
  if (position !== undefined && position !== 'top' && position !== 'bottom')
    throw badRequest('scroll position must be top or bottom')
  const scroller = scrollerIn(target)
  let place = await restOf(scroller)
  // 'up' together with 'bottom' is refused here, before anything is touched.
  if (!isAlong(place, direction) || (position && position !== direction.end))
    throw badRequest('scroll direction does not match its axis and position')

  // One pixel of tolerance: with an extent of 900, an offset of 899 is the bottom. It reads
  // `place` anew at each call, so the loop below must update that variable.
  const isThere = () => (position === 'top' ? place.offset <= 1 : place.offset >= place.extent - 1)
  // Without a position it is a single pull, and how far the content got isn't checked.
  if (!position) return pull(target, direction)
  for (let pulls = 0; pulls < mostPulls && !isThere(); pulls++) {
    await pull(target, direction)
    place = await restOf(scroller)
  }
  if (!isThere()) throw new Refusal(409, 'ScrollPositionNotReached')
}

/** As a finger that pulls the content its way. */
async function pull(target: Target, { axis, sign }: Direction): Promise<void> {
  const { element } = target
  // Checked for each pull, since the content may have been replaced after the one before.
  if (!element.isAttached) throw staleTarget('the scroll target left the tree mid-gesture')
  const from = await pointOn(target)
  const [place] = await element.tree.places([element])
  if (!place) throw notVisible()
  const length = axis === 'y' ? place.box.height : place.box.width
  // The finger goes against the direction: for 'down' on a target 600 high it moves from y 500 to
  // 500 - 450 = 50.
  const to = { ...from, [axis]: from[axis] - sign * length * pullLength }
  await drag(element.tree, from, to, { duration: 240, rest: 100 })
}

export async function jump(
  target: Target,
  request: DrellLumoActionRequest,
): Promise<{ offset: number; max: number }> {
  requireOffer(target, 'scroll')
  const scroller = scrollerIn(target)
  requireParams(request, ['direction', 'pixels'])
  const direction = directionIn(request.params)
  const place = await restOf(scroller)
  if (!direction || !isAlong(place, direction)) {
    throw badRequest(
      'jump direction must be up or down on a vertical scrollable, left or right on a horizontal one',
    )
  }
  const pixels = pixelsIn(request.params) * direction.sign
  // 'left' with 40 pixels is -40 by now. Where the content runs to the left, the sign is turned
  // round, and 40 is sent.
  await pullBy(scroller, place.way === 'left' ? -pixels : pixels)
  // Read again after the movement, so the answer has the offset reached and not the one asked for.
  const { offset, extent: max } = await restOf(scroller)
  return { offset, max }
}

/** Unlike other actions, this one also finds what is scrolled away, and brings it to the middle of all that scrolls it. */
export async function reveal(
  root: TreeElement,
  told: InstanceMap,
  { id, params }: DrellLumoActionRequest,
): Promise<void> {
  if (Object.keys(params).length > 0) throw badRequest('reveal takes no params')
  // A number is looked up among those of the last answer, a name in the tree as it is now. An
  // unknown number therefore counts as stale, an unknown name as not found.
  const element = typeof id === 'number' ? told.get(id) : onlyNamed(root, id!)
  if (!element?.isAttached) throw staleTarget()
  // Starts at the parent, so a scroller doesn't count as its own surroundings.
  let around = element.parent
  while (around && !isScroller(around)) around = around.parent
  if (!around) throw notSupported(`target type ${element.name} is not inside a scrollable`)
  await root.tree.ask(rootId, 'bringIntoView', element.id, 0.5, 0, 'linear')
}

function onlyNamed(root: TreeElement, id: string): TreeElement | undefined {
  // Collects every match instead of stopping at the first, because a name that fits two elements
  // is refused.
  const [element, ...others] = [...shownIn(root)].filter(element => automationIdOf(element) === id)
  if (!element) throw targetNotFound()
  if (others.length > 0) throw ambiguous()
  return element
}

function* shownIn(element: TreeElement): Generator<TreeElement> {
  // Leaves out everything below as well, so a name on an offstage page is neither found nor
  // counted as a duplicate.
  if (element.isOffstage) return
  yield element
  for (const child of element.children) yield* shownIn(child)
}
