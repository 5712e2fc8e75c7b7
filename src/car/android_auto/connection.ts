/*
 * Translates the answers of the connectivity into the connection that the car's code works with.
 * `changes` follows whichever start is current and the feed belonging to it, while `connection`
 * reads the same state on demand, without a subscription. Both go through `connectionOf`, so they
 * can't disagree about what a state means.
 */
import { distinctUntilChanged, map, Observable, shareReplay, startWith, switchMap, tap } from 'rxjs'
import type { ValueListenable } from '#common/change_notifier.ts'
import type { CarFeed } from '#src/connectivity/car/car_feed.ts'
import { type CarState, carStateText } from '#src/connectivity/car/car_wait.ts'
import type { CarAnswer } from '#src/connectivity/network/answers/car_answer.ts'
import { followCurrent } from '#src/connectivity/port/follow_current.ts'
import { LoggingCategory } from '#src/logging/logging_category.ts'
import type { ConnectionSource } from './browse/facades.ts'
import type { CarConnection } from './domain.ts'

const connections: Readonly<Record<CarAnswer, CarConnection>> = {
  chosenOffline: 'chosenOffline',
  starting: 'starting',
  notSignedIn: 'notSignedIn',
  noServer: 'noCore',
  noProfile: 'noProfile',
  connecting: 'connecting',
  online: 'online',
}

/**
 * Loading outweighs the answer: a state that says 'online' but is still loading counts as
 * 'starting'.
 */
const connectionOf = ({ answer, loading }: CarState) => (loading ? 'starting' : connections[answer])

const logger = LoggingCategory.androidAuto.child('connectivity')
type Start = { readonly carFeed: CarFeed }

/** The connection from start to start of the connectivity. */
export class CarConnections implements ConnectionSource {
  readonly #start: ValueListenable<Start>
  /** The present one first, then each that is another. */
  readonly changes: Observable<CarConnection>

  constructor(start: ValueListenable<Start>) {
    this.#start = start
    const starts = new Observable<Start>(listener => followCurrent(start, next => listener.next(next)))
    // A new start drops the feed of the former one. States are logged before they are translated,
    // so the log also shows those that `distinctUntilChanged` then holds back. Late subscribers
    // get the latest connection at once; when the last one leaves, the source is let go, and the
    // next begins anew.
    this.changes = starts.pipe(
      switchMap(({ carFeed }) => carFeed.changes.pipe(startWith(carFeed.current))),
      tap(state => logger.info(`car answer: ${carStateText(state)}`)),
      map(connectionOf),
      distinctUntilChanged(),
      shareReplay({ bufferSize: 1, refCount: true }),
    )
  }

  get connection(): CarConnection {
    return connectionOf(this.#start.value.carFeed.current)
  }
}
