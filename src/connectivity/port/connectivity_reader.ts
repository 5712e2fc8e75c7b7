import type { Observable } from 'rxjs'
import type { ConnectivityStatus } from '#src/connectivity/network/answers/screen_answer.ts'
import type { NetworkType } from '#src/connectivity/network/facts.ts'
import type { SessionAccount } from '#src/connectivity/session/session_records.ts'

export type ConnectivityType = 'none' | 'wifi' | 'mobile'

export const connectivityTypeOf = (type: NetworkType): ConnectivityType =>
  type === 'cellular' ? 'mobile' : type

/** What the application asks about connectivity, in the main thread as in workers. */
export interface ConnectivityReader {
  readonly isOnline: boolean
  readonly networkType: ConnectivityType
  readonly account: SessionAccount | undefined
  /** The server whose pages are kept. */
  readonly cacheScope: string | undefined
  /** Where to load a picture from; none while only kept ones are to be had. */
  imageUrlOf(address: string): string | undefined
  /** Only changes, as `networkChanges`: nothing comes at once. */
  readonly statusChanges: Observable<ConnectivityStatus>
  readonly networkChanges: Observable<ConnectivityType>
}
