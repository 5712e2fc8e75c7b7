/*
 * Polls the battery once a minute and shares the readings among all subscribers through one timer.
 */
import { Observable, share } from 'rxjs'
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import type { BatteryState } from '#platform/battery/battery.ts'
import { phone } from '#platform/phone.ts'

export interface BatteryInfo {
  /** In percent. */
  readonly level: number
  readonly state: BatteryState
  readonly isInSaverMode: boolean
}

/**
 * The three facts are read side by side, and one failure drops the whole reading.
 */
async function read(): Promise<BatteryInfo> {
  const { battery } = phone
  const [level, state, isInSaverMode] = await Promise.all([
    battery.level(),
    battery.state(),
    battery.isInSaverMode(),
  ])
  return { level, state, isInSaverMode }
}

/** A reading every minute while anybody listens, the first after a minute. */
export const batteryInfoStream: Observable<BatteryInfo> = new Observable<BatteryInfo>(subscriber => {
  // A failed reading goes to `unawaited` and not to the subscriber, so the stream lives on and the
  // next minute tries again.
  const timer = clock.every(60_000, () =>
    unawaited(
      read().then(info => subscriber.next(info)),
      'reading the battery',
    ),
  )
  // `share` runs this when the last subscriber leaves.
  return () => timer.cancel()
}).pipe(share())
