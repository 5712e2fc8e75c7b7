import { distinctUntilChanged, map, Observable, shareReplay, startWith, switchMap, tap } from 'rxjs'
import type { CarKind } from '#common/car.ts'
import type { ValueListenable } from '#common/change_notifier.ts'
import type { CarFeed } from '#src/connectivity/car/car_feed.ts'
import { type CarState, carStateText } from '#src/connectivity/car/car_wait.ts'
import type { CarAnswer } from '#src/connectivity/network/answers/car_answer.ts'
import { followCurrent } from '#src/connectivity/port/follow_current.ts'
import { LoggingCategory } from '#src/logging/logging_category.ts'

/** What a car can have of the phone, or why it can't. */
export type CarConnection =
  'chosenOffline' | 'notSignedIn' | 'noCore' | 'noProfile' | 'starting' | 'connecting' | 'online'

const connections: Readonly<Record<CarAnswer, CarConnection>> = {
  chosenOffline: 'chosenOffline',
  starting: 'starting',
  notSignedIn: 'notSignedIn',
  noServer: 'noCore',
  noProfile: 'noProfile',
  connecting: 'connecting',
  online: 'online',
}

const connectionOf = ({ answer, loading }: CarState) => (loading ? 'starting' : connections[answer])

const signInErrors = {
  notSignedIn: { code: 'notAuthenticated' },
  noCore: { code: 'noCore' },
  noProfile: { code: 'noProfile' },
} as const

/** What the driver has to do on the phone before there is any music; none when that isn't what is missing. */
export const signInErrorOf = (
  connection: CarConnection,
): (typeof signInErrors)[keyof typeof signInErrors] | undefined =>
  connection in signInErrors ? signInErrors[connection as keyof typeof signInErrors] : undefined

/** Whether nothing but downloads can be played. A start that takes its time is trusted to find the server. */
export const isOffline = (connection: CarConnection): boolean =>
  connection === 'connecting' || connection === 'chosenOffline'

type Start = { readonly carFeed: CarFeed }

/** Each kind of car has words of its own in the log. */
function logFor(kind: CarKind): (state: CarState) => void {
  if (kind === 'androidAuto') {
    const logger = LoggingCategory.androidAuto.child('connectivity')
    return state => logger.info(`car answer: ${carStateText(state)}`)
  }
  const logger = LoggingCategory.carPlayV2.child('connectivity')
  let last: string | undefined
  return state => {
    const text = carStateText(state)
    if (last !== undefined && text !== last) logger.fine(`CarPlay session: ${text}`)
    last = text
  }
}

/** The connection from start to start of the connectivity. */
export class CarConnections {
  readonly #start: ValueListenable<Start>
  /** The present one first, then each that is another. */
  readonly changes: Observable<CarConnection>
  /** Whether somebody has to sign in, now and from now on. */
  readonly signedOut: Observable<boolean>

  constructor(start: ValueListenable<Start>, kind: CarKind) {
    this.#start = start
    const starts = new Observable<Start>(listener => followCurrent(start, next => listener.next(next)))
    this.changes = starts.pipe(
      switchMap(({ carFeed }) => carFeed.changes.pipe(startWith(carFeed.current))),
      tap(logFor(kind)),
      map(connectionOf),
      distinctUntilChanged(),
      shareReplay({ bufferSize: 1, refCount: true }),
    )
    this.signedOut = starts.pipe(switchMap(({ carFeed }) => carFeed.signedOut))
  }

  get current(): CarConnection {
    return connectionOf(this.#start.value.carFeed.current)
  }

  /** Whether it will soon be known, so that a car had better wait. */
  get isLoading(): boolean {
    return this.#start.value.carFeed.current.loading
  }
}
