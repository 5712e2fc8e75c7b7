import { useCallback, useSyncExternalStore } from 'react'
import type { Listenable, ValueListenable } from '#common/change_notifier.ts'
import type { StateHolder } from '#common/state_holder.ts'

/** Renders the view again whenever `listenable` tells of a change; the view reads from it what it needs. */
export function useListenable(listenable: Listenable | undefined): void {
  useAnswerOf(listenable, () => listenable?.version)
}

/** What `ask` finds in the listenable. Only when that is something else, the view is rendered again. */
export function useAnswerOf<L extends Listenable | undefined, T>(
  listenable: L,
  ask: (listenable: L) => T,
): T {
  const subscribe = useCallback(
    (onChange: () => void) => {
      listenable?.addListener(onChange)
      return () => listenable?.removeListener(onChange)
    },
    [listenable],
  )
  return useSyncExternalStore(subscribe, () => ask(listenable))
}

export function useValue<T>(listenable: ValueListenable<T>): T {
  useListenable(listenable)
  return listenable.value
}

/** The holder's state, and its changes; with `select`, only the changes of that part. */
export function useStateOf<S>(holder: StateHolder<S>): S
export function useStateOf<S, T>(holder: StateHolder<S>, select: (state: S) => T): T
export function useStateOf<S, T>(holder: StateHolder<S> | undefined, select: (state: S) => T): T | undefined
export function useStateOf<S, T>(
  holder: StateHolder<S> | undefined,
  select?: (state: S) => T,
): S | T | undefined {
  const subscribe = useCallback(
    (onChange: () => void) => {
      const subscription = holder?.stream.subscribe(onChange)
      return () => subscription?.unsubscribe()
    },
    [holder],
  )
  return useSyncExternalStore(subscribe, () => holder && (select ? select(holder.state) : holder.state))
}
