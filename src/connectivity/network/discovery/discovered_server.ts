/** Whether the server itself is signed in. */
export type AccountStatus =
  'noAccountConfigured' | 'loggedIn' | 'unauthorized' | 'banned' | 'tokenExpired' | 'pendingLogin' | 'unknown'

export type LoadStatus = 'ready' | 'backupInProgress' | 'databaseCorrupt' | 'other'

export type ServerUpdateStatus =
  | 'upToDate'
  | 'checking'
  | 'downloading'
  | 'installing'
  | 'available'
  | 'pending'
  | 'error'
  | 'languageDownloading'
  | 'languageInstalling'
  | 'languageError'
  | 'unknown'

/** What the cloud knows about a server. */
export interface DiscoveredServer {
  readonly accountStatus: AccountStatus
  readonly deviceType: string
  readonly loadStatus: LoadStatus
  readonly currentSyncApiVersion: number | undefined
  /** The oldest that the server accepts. */
  readonly minSyncApiVersion: number | undefined
  readonly updateStatus: ServerUpdateStatus
  readonly focusSupported: boolean
  readonly nugsSupported: boolean
  readonly boxSetsSupported: boolean
  readonly machineId: string | undefined
  readonly machineVersion: string | undefined
}
