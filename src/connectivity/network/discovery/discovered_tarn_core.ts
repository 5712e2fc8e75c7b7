import * as z from 'zod'
import { isoTime } from '#common/iso_time.ts'
import { orElse, orNone, renamed, toJson, wholeNumber } from '#common/json_records.ts'
import { RemoteConfig } from '#src/bits/remote_config.ts'
import { ServerInfo } from '#src/connectivity/network/answers/server_info.ts'
import { StoredServer } from '#src/connectivity/network/binding/stored_server.ts'
import { discoveredOfEntry } from './discovered_server.ts'

/** One of these, which begin with a capital in JSON. */
function stateOf<const Member extends string>(...members: Member[]) {
  const names = members.map(member => [member, member.charAt(0).toUpperCase() + member.slice(1)])
  return orNone(renamed(Object.fromEntries(names) as { [Key in Member]: Capitalize<Key> }))
}

const flag = orElse(z.boolean(), () => false)

const ClientData = z.object({
  accessStatus: stateOf('ready', 'manualPortInUse', 'multipleNatDetected', 'notReady', 'noInternet'),
  accountStatus: stateOf('noAccountConfigured', 'loggedIn', 'unauthorized', 'banned', 'tokenExpired'),
  loadStatus: stateOf('ready', 'notReady', 'backupInProgress', 'databaseCorrupt'),
  currentSyncApiVersion: orNone(wholeNumber),
  minSyncApiVersion: orNone(wholeNumber),
  updateStatus: stateOf(
    ...(['upToDate', 'checking', 'downloading', 'installing', 'available', 'pending', 'error'] as const),
    ...(['languageDownloading', 'languageInstalling', 'languageError'] as const),
  ),
  serverCapabilities: orNone(z.object({ focusSupported: flag, nugsSupported: flag, boxSetsSupported: flag })),
})

/**
 * A server in the cloud's answer, as the user is shown it to choose from. One with anything that this version doesn't
 * know can't be read.
 */
export const DiscoveredTarnCore = StoredServer.extend({
  lastPortTestAt: orNone(isoTime),
  lastSeen: orNone(isoTime),
  clientData: orNone(ClientData),
})
export type DiscoveredTarnCore = z.infer<typeof DiscoveredTarnCore>

/** Whether the server and this application can exchange the library. */
export const serverInfoOf = (server: DiscoveredTarnCore): ServerInfo =>
  new ServerInfo(discoveredOfEntry(toJson(DiscoveredTarnCore, server)), RemoteConfig.coreSyncApiVersion)
