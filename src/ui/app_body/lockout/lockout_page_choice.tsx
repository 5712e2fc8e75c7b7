import { connectivityKey } from '#src/app/connectivity/connectivity_app_providers.tsx'
import type { Facts } from '#src/connectivity/network/facts.ts'
import { CoreUpdateUtility } from '#src/core/core_update_utility.ts'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import type { LockoutGate } from './lockout_gate.ts'
import { ServerOfflineLockoutPage } from './server_offline_page.tsx'
import { StandardLockoutPage } from './standard_lockout_page.tsx'
import { SyncMismatchLockoutPage } from './sync_mismatch_page.tsx'

function isSyncOutOfDate(facts: Facts): boolean {
  if (facts.connection.offlineMode) return false
  const { isAppSyncOutOfDate, isServerSyncOutOfDate } = CoreUpdateUtility.serverInfoOf(facts)
  return isAppSyncOutOfDate || isServerSyncOutOfDate
}

/** The page for what locks the application; the first that fits. */
export function LockoutPageChoice({ gate: { types, isSessionRevoked } }: { gate: LockoutGate }) {
  const hasMismatch = useStateOf(useInherited(connectivityKey)!, isSyncOutOfDate)
  if (hasMismatch || types.has('coreSyncVersionMismatch')) return <SyncMismatchLockoutPage />
  if (types.has('tarnServerOfflinePC')) return <ServerOfflineLockoutPage isPc />
  if (types.has('tarnServerOfflineOS')) return <ServerOfflineLockoutPage isPc={false} />
  return <StandardLockoutPage isSessionRevoked={isSessionRevoked} />
}
