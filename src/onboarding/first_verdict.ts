import {
  concat,
  filter,
  firstValueFrom,
  fromEvent,
  map,
  merge,
  Observable,
  of,
  startWith,
  switchMap,
  take,
} from 'rxjs'
import { clock } from '#common/clock.ts'
import { isEqual } from '#common/equality.ts'
import type { RootStarts } from '#src/connectivity/launch/root_starts.ts'
import { eraOf, type FactsEra } from '#src/connectivity/network/binding/legacy_restore.ts'
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'
import { isBound } from '#src/connectivity/network/predicates.ts'
import { followCurrent } from '#src/connectivity/port/follow_current.ts'

/** `closed`: whoever wanted to connect has left, or another account or server has come. */
export type ConnectResult = 'connected' | 'timedOut' | 'closed'

interface Verdict {
  readonly result: ConnectResult
  /** The server answers, but not to this phone. */
  readonly isRefused?: boolean
}

const limit = 30_000

/** Of the latest start of the connectivity, and of those that follow. */
const controllersOf = ({ controller }: RootStarts): Observable<ConnectivityCubit> =>
  new Observable(listener => followCurrent(controller, current => listener.next(current)))

const factsOf = (controller: ConnectivityCubit): Observable<Facts> =>
  controller.stream.pipe(startWith(controller.state))

/** The facts as they are, and each time they change. */
export const allFacts = (starts: RootStarts): Observable<Facts> =>
  controllersOf(starts).pipe(switchMap(factsOf))

/** Waits for the first answer of the server that was just bound. Gives also the account and the binding it waited with. */
export async function firstVerdictOf(
  starts: RootStarts,
  signal: AbortSignal,
): Promise<Verdict & { readonly era: FactsEra | undefined }> {
  let era: FactsEra | undefined
  const verdictIn = (facts: Facts): Verdict | undefined => {
    if (!isEqual(era, eraOf(facts))) return { result: 'closed' }
    const isReachable = facts.connection.verdict === 'reachable'
    return isReachable ? { result: 'connected', isRefused: !isBound(facts) } : undefined
  }
  const verdicts = controllersOf(starts).pipe(
    filter(controller => !controller.isClosed),
    take(1),
    switchMap(controller => {
      era = eraOf(controller.state)
      return factsOf(controller)
    }),
    map(verdictIn),
    filter(verdict => verdict !== undefined),
  )
  const timeIsUp = new Observable<Verdict>(listener => {
    const timer = clock.after(limit, () => listener.next({ result: 'timedOut' }))
    return () => timer.cancel()
  })
  const closed: Verdict = { result: 'closed' }
  const isLeft = fromEvent(signal, 'abort').pipe(map(() => closed))
  const verdict = await firstValueFrom(merge(concat(verdicts, of(closed)), timeIsUp, isLeft))
  return { ...verdict, era }
}
