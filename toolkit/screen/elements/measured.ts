import type { Room } from '../../room.ts'
import { afterCommit, defineElement, isNew, nodeAt, type ScreenNode } from '../nodes.ts'
import { Rooms } from '../rooms.ts'
import { settleAfter } from '../settling.ts'
import { observeSizes } from '../sizes.ts'

/** New content isn't painted until it has been built for the room that it has, but for so many milliseconds at most. */
const longestHold = 50

/** What the phone has been told, or has known from the start. */
const known = new WeakMap<ScreenNode, Room>()
const waiting = new Set<ScreenNode>()

defineElement('measured', {
  tag: 'div',
  create: node => known.set(node, node.props.room as Room),
  update: measureSoon,
  attached({ dom }) {
    sizes.observe(dom)
    sizes.observe(dom.parentElement!)
  },
})

const sizes = observeSizes(entries => {
  for (const { target } of entries) {
    for (const dom of [target, ...target.children]) {
      if (dom.screenNode?.type === 'measured') measureSoon(dom.screenNode)
    }
  }
})

function measureSoon(node: ScreenNode): void {
  waiting.add(node)
  afterCommit(measureWaiting)
}

const isSame = (a: Room, b: Room) =>
  (['width', 'height'] as const).every(axis => {
    const [one, other] = [a[axis], b[axis]]
    return one === other || (one !== undefined && other !== undefined && Math.abs(one - other) < 0.1)
  })

/** All that one commit has changed is told in one message, so that the phone answers with one commit. */
function measureWaiting(): void {
  const rooms = new Rooms()
  const changed: [ScreenNode, Room][] = []
  for (const node of waiting) {
    const room = rooms.inside(node.dom)
    if (node.dom.isConnected && !isSame(room, known.get(node)!)) changed.push([node, room])
  }
  waiting.clear()
  for (const [node, room] of changed) {
    known.set(node, room)
    const answer = node.tell('onRoom', room)
    settleAfter(answer)
    if (isNew(node)) hold(newestAround(node), answer)
  }
}

/** The outermost element that has come with the same commit. */
function newestAround(node: ScreenNode): HTMLElement {
  const around = nodeAt(node.dom.parentNode)
  return around && isNew(around) ? newestAround(around) : node.dom
}

/** How many answers each element waits for, unseen. */
const held = new Map<HTMLElement, number>()

function hold(dom: HTMLElement, answer: Promise<void>): void {
  const whole = dom.closest<HTMLElement>('[data-unsettled]') ?? dom
  if (!held.has(whole)) {
    whole.dataset.unsettled = ''
    setTimeout(release, longestHold, whole)
  }
  held.set(whole, (held.get(whole) ?? 0) + 1)
  void answer.then(() => {
    const left = (held.get(whole) ?? 0) - 1
    if (left > 0) held.set(whole, left)
    else release(whole)
  })
}

function release(dom: HTMLElement): void {
  held.delete(dom)
  delete dom.dataset.unsettled
}
