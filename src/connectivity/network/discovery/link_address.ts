import * as z from 'zod'
import { type DiscoveryEntry, recordEntryOf } from './discovery_entry.ts'

function isRelayUrl(text: string): boolean {
  const url = URL.parse(text)
  return /^https:\/\/[^/\\]/i.test(text) && url !== null && url.username === '' && url.password === ''
}

/** Where a server is found on the relay of the remote link. */
export const TarnLumoLinkAddress = z.object({
  endpointId: z.string().regex(/^[0-9a-f]{64}$/),
  relayUrl: z.string().refine(isRelayUrl),
  protocol: z.int().positive(),
})
export type TarnLumoLinkAddress = z.infer<typeof TarnLumoLinkAddress>

/** The address in a server's entry; none unless it is well formed. */
export const parseTarnLumoLinkAddress = (entry: DiscoveryEntry): TarnLumoLinkAddress | undefined =>
  TarnLumoLinkAddress.safeParse(entry['tarnLumoLink']).data

export interface StoredTarnLumoLinkAddress {
  readonly coreId: string
  readonly address: TarnLumoLinkAddress
}

/** The address in a binding's record. */
export function parseStoredTarnLumoLinkAddress(
  record: string | undefined,
): StoredTarnLumoLinkAddress | undefined {
  const entry = recordEntryOf(record)
  const address = entry && parseTarnLumoLinkAddress(entry)
  return address && typeof entry['coreId'] === 'string' ? { coreId: entry['coreId'], address } : undefined
}
