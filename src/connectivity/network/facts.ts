import type { SessionSnapshot } from '#src/connectivity/session/session_records.ts'
import type { ServerBinding } from './binding/server_binding.ts'
import type { DiscoveredServer } from './discovery/discovered_server.ts'

export type NetworkType = 'none' | 'wifi' | 'cellular'

/** How the bound server has answered of late. */
export type ServerVerdict =
  'unknown' | 'unconfirmed' | 'reachable' | 'failing' | 'unstable' | 'unreachable' | 'incompatible'

/** Whether all endpoints are to be asked anew: the network changed, or came back. */
export type RecheckDue = 'none' | 'afterChange' | 'afterLoss'
export type Reach = 'unknown' | 'reachable' | 'unreachable'
/** What the cloud says about why a server can't be reached. */
export type CloudHint = 'none' | 'notOnline' | 'portForwarding' | 'updateRequired' | 'accountIssue'
/** Of an update of the server's software that the user asked for. */
export type UpdateWatch = 'none' | 'watching' | 'ended' | 'timedOut'
export type LockoutReason = 'pairingRefused' | 'serverAccountIssue' | 'serverUpdateRequired' | 'serverOffline'

/** What is known of the network, the bound server and the cloud. */
export interface ConnectivitySnapshot {
  readonly online: boolean
  /** The user wants no network to be used. */
  readonly offlineMode: boolean
  /** Without its profile while nobody is signed in. */
  readonly binding: ServerBinding | undefined
  /** Stored by an older version without endpoints; the cloud must be asked for them. */
  readonly restoring: ServerBinding | undefined
  readonly verdict: ServerVerdict
  /** For 30 seconds or more. */
  readonly unreachableLong: boolean
  readonly recheckDue: RecheckDue
  readonly cloudReach: Reach
  readonly cloudHint: CloudHint
  readonly discovered: DiscoveredServer | undefined
  readonly networkType: NetworkType
  readonly poorLink: boolean
  /** A hello was lost, but other calls still had bytes: nobody knows whether the server answers. */
  readonly heldByTraffic: boolean
  /** Of an exchange with the server, as the time of day. */
  readonly lastSuccessAt: number | undefined
  readonly updateWatch: UpdateWatch
  /** Shown on until it is known to be over. */
  readonly keptLockout: LockoutReason | undefined
  /** On the clock that only grows. */
  readonly verdictSince: number
  readonly networkEpoch: number
  readonly bindingEpoch: number
  /** The binding outlives the application. */
  readonly bindingStored: boolean
  /** The endpoint that requests last went to. */
  readonly lastSendTo: string | undefined
}

/** What the application is doing. */
export interface AppSnapshot {
  readonly foreground: boolean
  readonly playing: boolean
  readonly carAttached: boolean
  readonly backgroundTask: boolean
  /** A request to the server waits to learn whether it may go. */
  readonly requestWaits: boolean
}

/** All that every answer about connectivity is derived from. */
export interface Facts {
  readonly connection: ConnectivitySnapshot
  readonly session: SessionSnapshot
  readonly app: AppSnapshot
  /** Grows with every published change. */
  readonly revision: number
  readonly rootStarted: boolean
}

export const initialApp: AppSnapshot = {
  foreground: true,
  playing: false,
  carAttached: false,
  backgroundTask: false,
  requestWaits: false,
}

export const initialConnection: ConnectivitySnapshot = {
  online: false,
  offlineMode: false,
  binding: undefined,
  restoring: undefined,
  verdict: 'unknown',
  unreachableLong: false,
  recheckDue: 'none',
  cloudReach: 'unknown',
  cloudHint: 'none',
  discovered: undefined,
  networkType: 'none',
  poorLink: false,
  heldByTraffic: false,
  lastSuccessAt: undefined,
  updateWatch: 'none',
  keptLockout: undefined,
  verdictSince: 0,
  networkEpoch: 0,
  bindingEpoch: 0,
  bindingStored: false,
  lastSendTo: undefined,
}
