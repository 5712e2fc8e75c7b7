import type { Facts } from '#src/connectivity/network/facts.ts'
import { CoreUpdateUtility } from '#src/core/core_update_utility.ts'
import { useConnectivity } from '../../connectivity_app_providers.tsx'
import type { LockoutType } from './lockout_type.ts'
import { ServerOfflineLockoutPage } from './server_offline_page.tsx'
import { StandardLockoutPage } from './standard_lockout_page.tsx'
import { SyncMismatchLockoutPage } from './sync_mismatch_page.tsx'

function isSyncOutOfDate(facts: Facts): boolean {
  if (facts.connection.offlineMode) return false
  const { isAppSyncOutOfDate, isServerSyncOutOfDate } = CoreUpdateUtility.serverInfoOf(facts)
  return isAppSyncOutOfDate || isServerSyncOutOfDate
}

interface LockoutPageChoiceProps {
  /** Given by whoever knows, since a page that fades away still shows what has locked the application. */
  types: ReadonlySet<LockoutType>
  isSessionRevoked: boolean
}

/** The page for what locks the application; the first that fits. */
export function LockoutPageChoice({ types, isSessionRevoked }: LockoutPageChoiceProps) {
  const hasMismatch = useConnectivity(isSyncOutOfDate)
  if (hasMismatch || types.has('coreSyncVersionMismatch')) return <SyncMismatchLockoutPage />
  if (types.has('tarnServerOfflinePC')) return <ServerOfflineLockoutPage isPc />
  if (types.has('tarnServerOfflineOS')) return <ServerOfflineLockoutPage isPc={false} />
  return <StandardLockoutPage isSessionRevoked={isSessionRevoked} />
}
