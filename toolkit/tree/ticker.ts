import { useEffect, useRef, useState } from 'react'
import { clock, type Timer } from '#common/clock.ts'
import { progressOf } from '../curves.ts'
import type { Motion } from '../motion.ts'
import { useViewContext, type ViewContext } from './view_context.ts'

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

/** Goes to each new target in the time and curve of `motion`, from where it is. At first it is there. */
export function useMovingNumber(target: number, { duration, curve = 'linear' }: Motion): number {
  const context = useViewContext()
  const [value, setValue] = useState(target)
  const latest = useRef(value)
  latest.current = value
  // biome-ignore lint/correctness/useExhaustiveDependencies: a motion keeps the time and curve that it began with
  useEffect(() => {
    const from = latest.current
    if (from === target) return
    if (duration <= 0) return setValue(target)
    const stop = startTicker(context, elapsed => {
      if (elapsed >= duration) stop()
      setValue(from + (target - from) * progressOf(curve, elapsed / duration))
    })
    return stop
  }, [target])
  return value
}
