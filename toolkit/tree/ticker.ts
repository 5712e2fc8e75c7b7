import { clock, type Timer } from '#common/clock.ts'
import type { ViewContext } from './view_context.ts'

const frameTime = 16

/**
 * Calls `onTick` for every frame, with the milliseconds since the start, until the function that this answers is called.
 * It waits until the page has laid out what the last call changed. For motions that only the phone can compute; all
 * others are described to the page.
 */
export function startTicker(context: ViewContext, onTick: (elapsed: number) => void): () => void {
  const start = clock.elapsed()
  let isOver = false
  let timer: Timer | undefined
  const tick = () => {
    if (isOver) return
    onTick(clock.elapsed() - start)
    context.afterFrame(wait)
  }
  const wait = () => {
    if (!isOver) timer = clock.after(frameTime, tick)
  }
  wait()
  return () => {
    isOver = true
    timer?.cancel()
  }
}
