import { clock } from '#common/clock.ts'
import type { ScreenTree } from '../tree/screen_tree.ts'

/** How much longer than it should a page may take before the phone goes on without it. */
const patience = 1000

/**
 * Calls `end` once: when the function that this answers is called, as the page tells that it has moved something all
 * the way, or as soon as nobody sees that any more.
 */
export function untilMoved(tree: ScreenTree | undefined, time: number, end: () => void): () => void {
  let isOver = false
  const finish = () => {
    if (isOver) return
    isOver = true
    timer?.cancel()
    tree?.isConnected.removeListener(finishUnseen)
    tree?.window.removeListener(finishUnseen)
    end()
  }
  const finishUnseen = () => {
    if (!tree?.isConnected.value || tree.window.value?.visible === false) finish()
  }
  const timer = time > 0 ? clock.after(time + patience, finish) : undefined
  tree?.isConnected.addListener(finishUnseen)
  tree?.window.addListener(finishUnseen)
  if (timer) finishUnseen()
  else finish()
  return finish
}
