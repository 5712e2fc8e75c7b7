import { useLayoutEffect, useRef } from 'react'
import { isEqual } from '#common/equality.ts'
import type { Motion } from '../motion.ts'
import { flattenStyle, type TreeElement } from '../tree/tree_element.ts'
import { element, type ViewProps } from './basic.ts'
import { untilMoved } from './until_moved.ts'

export interface MovingProps extends ViewProps {
  motion: Motion
  /**
   * It has arrived at the style that it has now: once for each that it is given, and where it comes from another one
   * also for the first. Whether anybody sees the motion makes no difference.
   */
  onMoved: () => void
}

interface ElementProps extends ViewProps {
  /** Of the motion that the page ends, since it may not know yet of a newer one. */
  motionNumber: number
  onMotionEnd: (motionNumber: number) => void
}
const MovingElement = element<ElementProps>('view')

/** A view whose motions matter to its owner. All others just have a `motion`. */
export function Moving({ onMoved, ...props }: MovingProps) {
  const { style, motion } = props
  const own = useRef<TreeElement>(null)
  const latest = useRef(onMoved)
  latest.current = onMoved
  const arrive = useRef(() => {})
  const target = useRef<{ style: unknown; number: number }>({ style: undefined, number: 0 })
  const flat = flattenStyle(style)
  if (!isEqual(target.current.style, flat))
    target.current = { style: flat, number: target.current.number + 1 }
  const { number } = target.current

  // biome-ignore lint/correctness/useExhaustiveDependencies: only another style starts a motion
  useLayoutEffect(() => {
    if (number === 1 && !motion.from) return
    let isCurrent = true
    const { duration, delay = 0, slowing = 0 } = motion
    arrive.current = untilMoved(own.current?.tree, delay + duration * 2 ** slowing, () => {
      if (isCurrent) latest.current()
    })
    return () => {
      isCurrent = false
    }
  }, [number])

  return (
    <MovingElement
      {...props}
      ref={own}
      motionNumber={number}
      onMotionEnd={ended => ended === number && arrive.current()}
    />
  )
}
