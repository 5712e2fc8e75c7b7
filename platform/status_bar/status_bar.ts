import { type Observable, Subject } from 'rxjs'

export interface StatusBar {
  /** Somebody has tapped it. Not every phone tells. */
  readonly taps: Observable<void>
}

export class StatusBarStandIn implements StatusBar {
  readonly taps = new Subject<void>()
}
