import { delay } from '#common/clock.ts'
import type { TreeElement } from '#toolkit/tree/tree_element.ts'

const frame = 16
/** About two seconds: what still moves then may never come to rest. */
const mostFrames = 125

const isMoving = ({ type, props, children }: TreeElement): boolean =>
  (type === 'route' && (props.status === 'forward' || props.status === 'reverse')) || children.some(isMoving)

/** Waits while pages, dialogs and sheets come or go: neither what was there nor what will be can be used yet. */
export async function settleRoutes(root: TreeElement): Promise<void> {
  for (let frames = 0; frames < mostFrames && isMoving(root); frames++) await delay(frame)
}
