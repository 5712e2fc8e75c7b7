import type { FrameTimings } from '../frame_timing.ts'
import type { ScreenTree } from './screen_tree.ts'

type Listener = (timings: FrameTimings) => void
const listeners = new WeakMap<ScreenTree, Set<Listener>>()

/**
 * Tells about every second what the frames took in which anything changed, until the function that this answers is
 * called.
 */
export function followFrameTimings(tree: ScreenTree, listener: Listener): () => void {
  const own = listeners.get(tree) ?? new Set()
  listeners.set(tree, own)
  own.add(listener)
  const ask = () => tree.root.command('timeFrames', own.size > 0)
  if (own.size === 1) {
    tree.root.props.onFrameTimings = (timings: FrameTimings) => {
      for (const each of [...own]) each(timings)
    }
    ask()
  }
  tree.isConnected.addListener(ask)
  return () => {
    tree.isConnected.removeListener(ask)
    if (own.delete(listener) && own.size === 0) ask()
  }
}
