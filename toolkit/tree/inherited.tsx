import {
  createContext,
  type ReactNode,
  useContext,
  useLayoutEffect,
  useRef,
  useSyncExternalStore,
} from 'react'
import { ChangeNotifier } from '#common/change_notifier.ts'

/** Names a kind of value that views find above them. */
export interface InheritedKey<T> {
  readonly name: string
  /** Whether a new value is no change for those who follow it. */
  readonly isSame: (before: T, after: T) => boolean
  /** Dialogs, sheets, menus and floating entries take it from the view that opened them. */
  readonly isCarried?: boolean
}

/** `isSame` is identity unless told otherwise. */
export function inheritedKey<T>(
  name: string,
  isSame: InheritedKey<T>['isSame'] = Object.is,
): InheritedKey<T> {
  return { name, isSame }
}

/** A message that rises from a view until a listener stops it. */
export type Notification = object
type NotificationClass<N extends Notification> = abstract new (...args: never[]) => N

/** One place in the chain of what stands above a view: a value, or a listener for notifications. */
export class Scope extends ChangeNotifier {
  readonly above: Scope | undefined
  key: InheritedKey<unknown> | undefined
  value: unknown
  onNotification: ((notification: Notification) => boolean) | undefined
  /** The place of the view that opened what is below, where that stands elsewhere in the tree. */
  opener: Scope | undefined

  constructor(above: Scope | undefined) {
    super()
    this.above = above
  }

  /** The nearest scope that holds a value of exactly this kind. */
  holderOf(key: InheritedKey<never>): Scope | undefined {
    let scope: Scope | undefined = this
    while (scope && scope.key !== key) {
      const holder: Scope | undefined = key.isCarried ? scope.opener?.holderOf(key) : undefined
      if (holder) return holder
      scope = scope.above
    }
    return scope
  }
}

const ScopeContext = createContext<Scope | undefined>(undefined)

export function useScope(): Scope | undefined {
  return useContext(ScopeContext)
}

function useOwnScope(): Scope {
  const above = useScope()
  const own = useRef<Scope>(undefined)
  if (own.current?.above !== above || !own.current) own.current = new Scope(above)
  return own.current
}

/** Gives a value to all views below. */
export function Inherited<T>({
  of: key,
  value,
  children,
}: {
  of: InheritedKey<T>
  value: T
  children?: ReactNode
}) {
  const scope = useOwnScope()
  const before = scope.value as T
  const isChanged = scope.key !== undefined && !key.isSame(before, value)
  scope.key = key as InheritedKey<unknown>
  // A value that counts as the same keeps its old object, so that followers see no change either.
  if (isChanged || scope.value === undefined) scope.value = value
  // Views below that didn't render along with this one hear of the change once it is on the screen.
  useLayoutEffect(() => {
    if (isChanged) scope.notifyListeners()
  })
  return <ScopeContext.Provider value={scope}>{children}</ScopeContext.Provider>
}

/** What is below finds the carried values where `opener` does, and follows them there. */
export function OpenedFrom({ opener, children }: { opener: Scope | undefined; children?: ReactNode }) {
  const scope = useOwnScope()
  scope.opener = opener
  return <ScopeContext.Provider value={scope}>{children}</ScopeContext.Provider>
}

const followNothing = () => () => {}

/** The nearest value of this kind above, and its changes; none when nothing above has one. */
export function useInherited<T>(key: InheritedKey<T>): T | undefined {
  const holder = useScope()?.holderOf(key as InheritedKey<never>)
  return useSyncExternalStore(
    holder
      ? onChange => {
          holder.addListener(onChange)
          return () => holder.removeListener(onChange)
        }
      : followNothing,
    () => holder?.value as T | undefined,
  )
}

/** Hears the notifications of one class that rise from below; answering true stops them here. */
export function NotificationListener<N extends Notification>({
  of: kind,
  onNotification,
  children,
}: {
  of: NotificationClass<N>
  onNotification: (notification: N) => boolean | void
  children?: ReactNode
}) {
  const scope = useOwnScope()
  scope.onNotification = notification =>
    notification instanceof kind && onNotification(notification as N) === true
  return <ScopeContext.Provider value={scope}>{children}</ScopeContext.Provider>
}

/** Sends a notification upwards from `scope`; says whether a listener stopped it. */
export function notifyFrom(scope: Scope | undefined, notification: Notification): boolean {
  for (let place = scope; place; place = place.above) {
    if (place.onNotification?.(notification)) return true
  }
  return false
}
