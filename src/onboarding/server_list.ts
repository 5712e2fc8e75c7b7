import {
  DiscoveredTarnCore,
  type DiscoveredTarnCore as Server,
} from '#src/connectivity/network/discovery/discovered_tarn_core.ts'
import type { DiscoveryEntry } from '#src/connectivity/network/discovery/discovery_entry.ts'
import { Logger } from '#src/logging/logger.ts'

/** `sessionError`: the cloud can't be asked with the account's session. */
export type ServerListState = 'loading' | 'loaded' | 'failed' | 'sessionError'

/** One server of the account. */
export interface ServerRow {
  readonly coreId: string
  readonly name: string
  /** None when the cloud says something of the server that this version doesn't know. */
  readonly server: Server | undefined
  /** The cloud's entry, to be kept with the binding. */
  readonly record: string
}

export interface ServerList {
  readonly state: ServerListState
  /** In the cloud's order. */
  readonly rows: readonly ServerRow[]
}

export function readableServerOf(entry: DiscoveryEntry): Server | undefined {
  const { data, error } = DiscoveredTarnCore.safeParse(entry)
  if (error) {
    const logger = Logger.named('Connectivity.serverChoice')
    logger.warning(`a server entry does not decode to the old form: ${error.name}`)
  }
  return data
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : '')

export const serverRowOf = (entry: DiscoveryEntry): ServerRow => ({
  coreId: textOf(entry['coreId']),
  name: textOf(entry['name']),
  server: readableServerOf(entry),
  record: JSON.stringify(entry),
})
