import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { NotificationListener, useInherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { type KeptValues, keptValuesKey } from '#toolkit/views/kept_values.ts'
import type { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import { ScrollNotification } from '#toolkit/views/scroll_view.tsx'
import { TouchArea } from '#toolkit/views/touch_area.ts'
import { useReturnTo } from './return_to.ts'

export const savedOffsetKey = (identity: unknown) => ['scroll offset', identity]

/**
 * Where a page's scroller stood when the page was given up because others cover it. The page that is built in its place
 * goes there again, unless somebody has touched it by then.
 */
export function RevivedPageScrollOffset({
  controller,
  identity,
  children,
}: {
  controller: ScrollHandle
  identity: unknown
  children?: ReactNode
}) {
  const context = useViewContext()
  const kept = useInherited(keptValuesKey)
  const offset = useRef(0)
  const key = savedOffsetKey(identity)
  const saved = () => kept?.read(key) as number | undefined
  const forget = () => kept?.write(key, undefined)
  const keep = () => kept?.write(key, offset.current || undefined)
  // A scroller that takes the place of this one, when the page has loaded, goes where this one has come to.
  const wayBack = useReturnTo(saved, controller, () => saved() !== undefined && keep())

  // biome-ignore lint/correctness/useExhaustiveDependencies: what goes by another identity is mounted anew
  useLayoutEffect(
    () => () => {
      const { route } = context
      if (!route?.isActive || route.maintainState) return
      const isOnItsWay = wayBack.isOpen && saved() !== undefined
      if (!isOnItsWay) keep()
    },
    [],
  )

  const follow = ({ depth, change, position }: ScrollNotification) => {
    if (depth > 0) return
    offset.current = position.offset
    if (change === 'start' && position.isByUser) forget()
  }
  return (
    <NotificationListener of={ScrollNotification} onNotification={follow}>
      <TouchArea ref={context.ref} onTouchDown={forget} style={{ flex: 1 }}>
        {children}
      </TouchArea>
    </NotificationListener>
  )
}

/** Keeps what somebody has entered in a page in case the page is given up, and hands it to the one built in its place. */
export function useRevivedEnteredState<T>(name: string, enteredState: () => T | undefined): T | undefined {
  const context = useViewContext()
  const kept = useInherited(keptValuesKey)
  const taken = useRef<{ value: T | undefined }>(undefined)
  taken.current ??= { value: takeEnteredState(kept, name) }
  const latest = useRef(enteredState)
  latest.current = enteredState
  useLayoutEffect(
    () => () => {
      const { route } = context
      if (route?.isActive && !route.maintainState) kept?.write(['entered state', name], latest.current())
    },
    [context, kept, name],
  )
  return taken.current.value
}

function takeEnteredState<T>(kept: KeptValues | undefined, name: string): T | undefined {
  const key = ['entered state', name]
  const value = kept?.read(key) as T | undefined
  kept?.write(key, undefined)
  return value
}
