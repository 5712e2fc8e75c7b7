import * as z from 'zod'

/** How the server judged a synchronisation. */
export const SyncResponseStatus = z.enum(['ok', 'coreUpdateRequired', 'clientUpdateRequired', 'unknown'])
export type SyncResponseStatus = z.infer<typeof SyncResponseStatus>

/** No status at all is fine. */
export function syncResponseStatusFrom(status: string | undefined): SyncResponseStatus {
  if (status === undefined) return 'ok'
  const name = status.toLowerCase()
  return SyncResponseStatus.options.find(known => known.toLowerCase() === name) ?? 'unknown'
}
