import { useEffect, useRef, useState } from 'react'
import type { ValueListenable } from '#common/change_notifier.ts'
import { clock } from '#common/clock.ts'
import { isEqual } from '#common/equality.ts'
import { unawaited } from '#common/failures.ts'
import { DebouncingValueNotifier } from '#common/throttling.ts'
import { bus, type Event, type EventHandler } from '#src/events/event_bus.ts'
import { useValue } from '#toolkit/tree/follow.ts'

/** Calls `handler`, as it is by then, for every event whose name begins with `prefix`, while the view is there. */
export function useBusEventHandler<P>(prefix: string, handler: EventHandler<P>): void {
  const latest = useRef(handler)
  latest.current = handler
  useEffect(() => {
    let isThere = true
    const listener = (event: Event<P>) => (isThere ? latest.current(event) : undefined)
    bus.addEventHandler(prefix, listener)
    return () => {
      isThere = false
      bus.removeEventHandler(prefix, listener)
    }
  }, [prefix])
}

/** When the last event came whose name begins with one of `prefixes`, while the view is there; each renders it again. */
export function useLastBusEvent(...prefixes: string[]): Date | undefined {
  const [handledAt, setHandledAt] = useState<Date>()
  // biome-ignore lint/correctness/useExhaustiveDependencies: other names are other texts
  useEffect(() => {
    const listener = () => setHandledAt(new Date(clock.now()))
    for (const prefix of prefixes) bus.addEventHandler(prefix, listener)
    return () => {
      for (const prefix of prefixes) bus.removeEventHandler(prefix, listener)
    }
  }, [prefixes.join()])
  return handledAt
}

/** Calls `handler`, as it is by then, with every new value while the view is there. */
export function useValueHandler<T>(listenable: ValueListenable<T>, handler: (value: T) => void): void {
  const latest = useRef(handler)
  latest.current = handler
  useEffect(() => {
    const listener = () => latest.current(listenable.value)
    listenable.addListener(listener)
    return () => listenable.removeListener(listener)
  }, [listenable])
}

/**
 * What `make` last gave: it is called at first, and whenever `trigger` has another value. None before it has given any.
 * What an earlier call gives after a later one has begun is not wanted any more.
 */
export function usePromised<R>(make: () => Promise<R>, trigger: unknown): R | undefined {
  const [result, setResult] = useState<{ value: R }>()
  const called = useRef<{ trigger: unknown }>(undefined)
  const isThere = useRef(true)
  useEffect(() => {
    isThere.current = true
    return () => {
      isThere.current = false
    }
  }, [])
  useEffect(() => {
    if (called.current && isEqual(called.current.trigger, trigger)) return
    const call = { trigger }
    called.current = call
    const use = (value: R) => {
      if (isThere.current && called.current === call) setResult({ value })
    }
    unawaited(make().then(use), 'what a view waits for')
  })
  return result?.value
}

/** Follows `value` with a delay, so that what goes to and fro quickly doesn't flicker. */
export function useSettledValue<T>(value: T): T {
  const own = useRef<DebouncingValueNotifier<T>>(undefined)
  own.current ??= new DebouncingValueNotifier(value)
  const notifier = own.current
  useEffect(() => {
    notifier.value = value
  }, [notifier, value])
  useEffect(() => () => notifier.dispose(), [notifier])
  return useValue(notifier)
}
