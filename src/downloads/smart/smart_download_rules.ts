/*
 * Measures the conditions on which smart downloads depend. One half counts the stored downloads by
 * status and by who asked for them, wrapped as a thread function so that it can run away from the
 * calling thread. The other reads the battery and turns it, with facts given by the caller, into a
 * set of required and a set of satisfied conditions. Nothing is decided here: the caller passes
 * isOtherDownloadActive from the first half to the second and compares the two sets.
 */
import { hasPower } from '#platform/battery/battery.ts'
import { differs, oneOf, type Where } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { phone } from '#platform/phone.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { DownloadStatus } from '#src/records/downloads/download_status.ts'
import { itemsWhere } from '../download_queries.ts'

/** What smart downloads may ask for before they do anything. */
export type SmartDownloadEnvironmentRequirement =
  | 'wifiConnectivity'
  | 'deviceCharging'
  | 'deviceMinBatteryCharge'
  | 'unpausedState'
  | 'onlySmartDownloadsQueued'

/** What the downloads are busy with. */
export interface SmartDownloadActivity {
  readonly hasSmartDownloads: boolean
  readonly hasPendingSmartDownloads: boolean
  /** One is in progress, or nothing else is to come. */
  readonly isSmartDownloadActive: boolean
  readonly isOtherDownloadActive: boolean
  /** What the user wants comes first. */
  readonly isOtherDownloadWaiting: boolean
}

export const noSmartDownloadActivity: SmartDownloadActivity = {
  hasSmartDownloads: false,
  hasPendingSmartDownloads: false,
  isSmartDownloadActive: false,
  isOtherDownloadActive: false,
  isOtherDownloadWaiting: false,
}

/**
 * Filtered from the full list of options, so a status added there counts as waiting unless it is
 * excluded here.
 */
const waiting = oneOf(
  DownloadStatus.options.filter(status => !['completed', 'failed', 'inProgress'].includes(status)),
)

export const readSmartDownloadActivity = threadFunction(
  import.meta.url,
  'readSmartDownloadActivity',
  (store: Store): SmartDownloadActivity =>
    store.runInTransaction('read', () => {
      // The counts come from one transaction, so they describe the same moment and can be compared
      // with each other.
      const count = (where: Where<DownloadableEntity>) => store.box(DownloadableEntity).query(where).count()
      const pending = count(itemsWhere.unfinishedSmart)
      const isSmartInProgress = count({ ...itemsWhere.smart, dbStatus: 'inProgress' }) > 0
      const requestContext = differs('smart')
      // With 3 pending smart downloads and 3 unfinished ones in all, the smart ones are active
      // even before one starts; with 5 unfinished, one of them must be in progress. While a smart
      // download runs, isOtherDownloadActive stays false, so a user's download beside it doesn't
      // fail onlySmartDownloadsQueued.
      return {
        hasSmartDownloads: count(itemsWhere.smart) > 0,
        hasPendingSmartDownloads: pending > 0,
        isSmartDownloadActive: isSmartInProgress || (pending > 0 && count(itemsWhere.unfinished) === pending),
        isOtherDownloadActive: !isSmartInProgress && count({ requestContext, dbStatus: 'inProgress' }) > 0,
        isOtherDownloadWaiting: count({ requestContext, dbStatus: waiting }) > 0,
      }
    }),
)

export interface BatteryCharge {
  /** In percent; 0 when unknown. */
  readonly level: number
  readonly hasPower: boolean
}

export async function readBatteryCharge(): Promise<BatteryCharge> {
  // A failed read doesn't reject: the level falls back to 0, which is below the minimum and so
  // counts as not charged.
  const [level, state] = await Promise.all([
    phone.battery.level().catch(() => 0),
    phone.battery.state().catch(() => 'unknown' as const),
  ])
  return { level, hasPower: hasPower(state) }
}

/** In percent. */
const minimumBatteryCharge = 20

export interface SmartDownloadConditions {
  readonly isOnWifi: boolean
  readonly isUnpaused: boolean
  readonly isInBackground: boolean
  readonly isOtherDownloadActive: boolean
}

export interface SmartDownloadRequirements {
  readonly battery: BatteryCharge
  readonly required: ReadonlySet<SmartDownloadEnvironmentRequirement>
  readonly satisfied: ReadonlySet<SmartDownloadEnvironmentRequirement>
}

/** On the screen the battery must have some charge; in the background a charger will do as well. */
export async function smartDownloadRequirements({
  isOnWifi,
  isUnpaused,
  isInBackground,
  isOtherDownloadActive,
}: SmartDownloadConditions): Promise<SmartDownloadRequirements> {
  const battery = await readBatteryCharge()
  const isCharged = battery.level >= minimumBatteryCharge
  // At 15% in the background, deviceCharging is required and external power satisfies it; on the
  // screen, deviceMinBatteryCharge is required at the same level and fails, charger or not. From
  // 20% on, the battery stands in the way of neither.
  const facts: Record<
    SmartDownloadEnvironmentRequirement,
    readonly [isRequired: boolean, isSatisfied: boolean]
  > = {
    deviceMinBatteryCharge: [!isInBackground, isCharged],
    deviceCharging: [isInBackground && !isCharged, battery.hasPower],
    unpausedState: [true, isUnpaused],
    onlySmartDownloadsQueued: [true, !isOtherDownloadActive],
    wifiConnectivity: [true, isOnWifi],
  }
  const those = (at: 0 | 1) =>
    new Set(
      Object.entries(facts)
        .filter(([, fact]) => fact[at])
        .map(([name]) => name as SmartDownloadEnvironmentRequirement),
    )
  return { battery, required: those(0), satisfied: those(1) }
}
