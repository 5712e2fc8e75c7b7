import * as z from 'zod'
import { orElse, orNone, wholeNumber } from '#common/json_records.ts'
import { usableEndpoint } from '#src/connectivity/network/discovery/endpoints.ts'

const flag = orElse(z.boolean(), () => false)
const endpoints = z.array(
  z.codec(z.string(), z.string(), {
    decode: address => usableEndpoint(address) ?? address,
    encode: address => address,
  }),
)

/**
 * What is stored of a server's entry in the cloud's answer. The states of `clientData` stay the texts that they are, so
 * that a server with a state that this version doesn't know yet can be remembered too.
 */
export const StoredServer = z.object({
  coreId: z.string(),
  machineId: z.string(),
  name: z.string(),
  platform: z.string(),
  osVersion: z.string(),
  machineVersion: z.string(),
  displayVersion: z.string(),
  product: z.string(),
  deviceType: z.string(),
  deviceClass: z.string(),
  isDev: z.boolean(),
  endpoints,
  localEndpoints: endpoints,
  publicEndpoints: endpoints,
  sameNetworkAsDevice: z.boolean(),
  lastPortTestStatus: orNone(z.string()),
  lastPortTestAt: orNone(z.string()),
  lastSeen: orNone(z.string()),
  clientData: orNone(
    z.object({
      accessStatus: orNone(z.string()),
      accountStatus: orNone(z.string()),
      loadStatus: orNone(z.string()),
      currentSyncApiVersion: orNone(wholeNumber),
      minSyncApiVersion: orNone(wholeNumber),
      updateStatus: orNone(z.string()),
      serverCapabilities: orNone(
        z.object({ focusSupported: flag, nugsSupported: flag, boxSetsSupported: flag }),
      ),
    }),
  ),
})
export type StoredServer = z.infer<typeof StoredServer>
