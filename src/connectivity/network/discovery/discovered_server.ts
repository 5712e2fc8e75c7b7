import * as z from 'zod'
import { type JsonObject, jsonObject, orElse, renamed } from '#common/json_records.ts'

/** Whether the server itself is signed in. */
const AccountStatus = renamed({
  noAccountConfigured: 'NoAccountConfigured',
  loggedIn: 'LoggedIn',
  unauthorized: 'Unauthorized',
  banned: 'Banned',
  tokenExpired: 'TokenExpired',
  pendingLogin: 'PendingLogin',
  unknown: 'Unknown',
}).catch('unknown')
export type AccountStatus = z.infer<typeof AccountStatus>

const LoadStatus = orElse(
  renamed({
    ready: 'Ready',
    backupInProgress: 'BackupInProgress',
    databaseCorrupt: 'DatabaseCorrupt',
    other: 'Other',
  }),
  () => 'ready' as const,
).catch('other')
export type LoadStatus = z.infer<typeof LoadStatus>

/** Of the server's own software. */
const ServerUpdateStatus = renamed({
  upToDate: 'UpToDate',
  checking: 'Checking',
  downloading: 'Downloading',
  installing: 'Installing',
  available: 'Available',
  pending: 'Pending',
  error: 'Error',
  languageDownloading: 'LanguageDownloading',
  languageInstalling: 'LanguageInstalling',
  languageError: 'LanguageError',
  unknown: 'Unknown',
}).catch('unknown')
export type ServerUpdateStatus = z.infer<typeof ServerUpdateStatus>

export const isUpToDate = (status: ServerUpdateStatus): boolean =>
  status === 'upToDate' || status === 'checking' || status === 'unknown'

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

const version = z.number().transform(Math.trunc).optional().catch(undefined)
const capability = z.boolean().catch(false)
const emptyUnlessObject = jsonObject.catch({})

const ClientData = emptyUnlessObject.pipe(
  z.object({
    accountStatus: AccountStatus,
    loadStatus: LoadStatus,
    currentSyncApiVersion: version,
    minSyncApiVersion: version,
    updateStatus: ServerUpdateStatus,
    serverCapabilities: emptyUnlessObject.pipe(
      z.object({ focusSupported: capability, nugsSupported: capability, boxSetsSupported: capability }),
    ),
  }),
)

const textOf = (value: unknown) => (value === undefined || value === null ? undefined : String(value))

/** Whatever the entry lacks or has in another form gets its default. */
export function discoveredOfEntry(entry: JsonObject): DiscoveredServer {
  const { serverCapabilities, ...client } = ClientData.parse(entry['clientData'])
  return {
    currentSyncApiVersion: undefined,
    minSyncApiVersion: undefined,
    ...client,
    ...serverCapabilities,
    deviceType: textOf(entry['deviceType']) ?? '',
    machineId: textOf(entry['machineId']),
    machineVersion: textOf(entry['machineVersion']),
  }
}
