import { isValidElement, type ReactNode, useLayoutEffect, useReducer, useRef } from 'react'
import type { Alignment } from '../anchor.ts'
import { fade, type Transition, type TransitionProps, type TransitionStatus, timeOf } from '../transitions.ts'
import { useViewContext } from '../tree/view_context.ts'
import { type ElementProps, element } from './basic.ts'
import { untilMoved } from './until_moved.ts'

export interface SwapperProps extends ElementProps {
  /** One view. Another one, which is one of another type or with another key, takes its place. */
  children?: ReactNode
  transition?: Transition
  /** Where contents of different sizes lie; 'center' unless told otherwise. With 'fill' all are as large as the swapper. */
  alignment?: Alignment | 'fill'
  /** The first content comes like all others, instead of being there at once. */
  appears?: boolean
}

const Stack = element<ElementProps & { alignment: Alignment | 'fill'; children: ReactNode }>('swapper')
const Layer = element<ElementProps & TransitionProps & { children: ReactNode }>('swapped')

interface Content {
  readonly id: number
  view: ReactNode
  status: TransitionStatus
}

function isSame(a: ReactNode, b: ReactNode): boolean {
  if (isValidElement(a) && isValidElement(b)) return a.type === b.type && a.key === b.key
  return isValidElement(a) === isValidElement(b) && !a === !b
}

/** Shows one content at a time. The old one leaves while the new one comes, which lies above it. */
export function Swapper({
  children,
  transition = fade,
  alignment = 'center',
  appears = false,
  ...props
}: SwapperProps) {
  const contents = useRef<Content[]>([])
  const nextId = useRef(0)
  const [, render] = useReducer((count: number) => count + 1, 0)
  const current = contents.current.at(-1)
  if (current && isSame(current.view, children)) current.view = children
  else {
    if (current) current.status = 'reverse'
    const status = current || appears ? 'forward' : 'completed'
    contents.current = [...contents.current, { id: nextId.current++, view: children, status }]
  }
  const end = (content: Content) => {
    if (content.status === 'reverse') contents.current = contents.current.filter(other => other !== content)
    else content.status = 'completed'
    render()
  }
  return (
    <Stack {...props} alignment={alignment}>
      {contents.current.map(content => (
        <Swapped
          key={content.id}
          view={content.view}
          status={content.status}
          transition={transition}
          onEnd={() => end(content)}
        />
      ))}
    </Stack>
  )
}

interface SwappedProps {
  view: ReactNode
  status: TransitionStatus
  transition: Transition
  onEnd: () => void
}

function Swapped({ view, status, transition, onEnd }: SwappedProps) {
  const context = useViewContext()
  const moved = useRef(() => {})
  const latest = useRef(onEnd)
  latest.current = onEnd
  // biome-ignore lint/correctness/useExhaustiveDependencies: a motion keeps the transition that it began with
  useLayoutEffect(() => {
    if (status !== 'forward' && status !== 'reverse') return
    let isCurrent = true
    moved.current = untilMoved(context.element?.tree, timeOf(transition, status), () => {
      if (isCurrent) latest.current()
    })
    return () => {
      isCurrent = false
    }
  }, [status])
  const isLeaving = status === 'reverse'
  return (
    <Layer
      ref={context.ref}
      transition={transition}
      status={status}
      onMoved={direction => direction === status && moved.current()}
      pointerEvents={isLeaving ? 'none' : undefined}
      accessibilityHidden={isLeaving}
    >
      {view}
    </Layer>
  )
}
