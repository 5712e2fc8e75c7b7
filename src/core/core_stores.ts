import { existsSync, readdirSync } from 'node:fs'
import { readFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { clock, delay } from '#common/clock.ts'
import { di } from '#common/service_locator.ts'
import { directories, writeWholeFile } from '#platform/files/files.ts'
import { isDamaged } from '#platform/object_store/connection.ts'
import { DamagedStoreError, StoreAlreadyOpenError, StoreSchemaError } from '#platform/object_store/errors.ts'
import { rescueRecords } from '#platform/object_store/rescue.ts'
import { Store } from '#platform/object_store/store.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { bugReportEntity } from '#src/database/bug_report_entity.ts'
import { deviceSettingsEntity } from '#src/database/device_settings.ts'
import { downloadableEntity } from '#src/database/downloadable_entity.ts'
import { dspPresetEntity } from '#src/database/dsp_preset.ts'
import { equalizerPresetEntity } from '#src/database/equalizer_preset.ts'
import { openStore } from '#src/database/open_store.ts'
import { pendingCloudMutationEntity } from '#src/database/pending_cloud_mutation.ts'
import { pendingMessageActionEntity } from '#src/database/pending_message_action.ts'
import { pendingMutationEntity } from '#src/database/pending_mutation.ts'
import { getStoreModel } from '#src/database/store_model.ts'
import { lastToldEditEntity } from '#src/database/tokens.ts'
import { trackDownloadEntity } from '#src/database/track_download_entity.ts'
import { bus } from '#src/events/event_bus.ts'
import { StoreOpenFailureEvent } from '#src/events/events.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'

const indexKey = 'StorePreferences_storeIndex'
const openLimit = 10_000
const openPause = 1000

const logger = Logger.named('CoreAndConnectionManager')

const storeIndex = () => di.get(Preferences).getInt(indexKey) ?? latestIndex()

/** Of those that are there, for a phone that has lost its preferences. */
function latestIndex(): number {
  const indexes = readdirSync(directories.documents).map(name => /^objectstore_(\d+)$/.exec(name)?.[1])
  return Math.max(0, ...indexes.map(index => Number(index ?? 0)))
}

/** Of the present server. Every `Core` begins in a directory of its own, since the last one may still be in use. */
export const getStoreDirectory = (): string => storeDirectoryOf(storeIndex())

export const takeNextStoreDirectory = (): Promise<void> =>
  di.get(Preferences).setInt(indexKey, storeIndex() + 1)

/** Of these the server has no other copy. */
const onlyOnPhone = [
  pendingMutationEntity,
  lastToldEditEntity,
  pendingCloudMutationEntity,
  pendingMessageActionEntity,
  downloadableEntity,
  trackDownloadEntity,
  deviceSettingsEntity,
  bugReportEntity,
  // The cloud has those that the user has made, but not those of this phone's own devices.
  equalizerPresetEntity,
  dspPresetEntity,
]

/**
 * Instead of a store that can't be read any more. Its library comes anew from the server; what only the phone knows is taken
 * along, as far as it can be read.
 */
export async function replaceUnreadableStore(): Promise<void> {
  // Where none is noted the latest counts, which must not be one that was cut off here.
  await di.get(Preferences).setInt(indexKey, storeIndex())
  const next = storeDirectoryOf(storeIndex() + 1)
  await deleteStore(next)
  try {
    const store = await openStore(next)
    try {
      rescueRecords(getStoreDirectory(), store, onlyOnPhone)
    } finally {
      store.close()
    }
  } catch (error) {
    logger.warning('error taking along what the unreadable store has', error, stackOf(error))
  }
  await takeNextStoreDirectory()
}

/** Goes on with the present one unless it has another server's library. */
export async function takeStoreDirectoryOf(serverId: string): Promise<string> {
  const owner = await readFile(ownerFileIn(getStoreDirectory()), 'utf8').catch(() => undefined)
  if (owner !== undefined && owner !== serverId) await takeNextStoreDirectory()
  const directory = getStoreDirectory()
  if (owner !== serverId) {
    await writeWholeFile(ownerFileIn(directory), serverId).catch(error =>
      logger.warning('the store has no note of its server', error),
    )
  }
  return directory
}

const ownerFileIn = (directory: string) => join(directory, 'server')

/** Whether a store didn't open, or failed later, because nobody can read it any more. */
export function isUnreadable(error: unknown): boolean {
  const { cause } = error as Error
  // Its description of itself may be damaged too.
  const isNoStore = [DamagedStoreError, StoreSchemaError, SyntaxError].some(type => cause instanceof type)
  return isNoStore || isDamaged(error) || (cause !== undefined && isDamaged(cause))
}

/** Opens the store, or attaches to it when a thread has it open. Tries for ten seconds, as long as that may help. */
export async function createStore(directory: string): Promise<Store> {
  const end = clock.elapsed() + openLimit
  let failure: Error | undefined
  while (clock.elapsed() <= end) {
    try {
      return await tryToOpen(directory)
    } catch (error) {
      logger.warning('error opening store:', error, stackOf(error))
      if (error instanceof StoreSchemaError) {
        bus.emit(new StoreOpenFailureEvent())
        throw new Error(`Unable to open store - ${error} (handled)`, { cause: error })
      }
      failure = new Error('Unable to open store', { cause: error })
      if (isUnreadable(failure)) break
    }
    await delay(openPause)
  }
  throw failure
}

/** What earlier servers have left, as after a crash. */
export async function cleanupOlderStores(): Promise<void> {
  const current = storeIndex()
  for (let index = 0; index < current; index++) await deleteStore(storeDirectoryOf(index))
}

export async function deleteStore(directory: string): Promise<void> {
  if (!existsSync(directory)) return
  logger.info(`  deleting store directory contents: ${directory}`)
  await rm(directory, { recursive: true, force: true })
}

const storeDirectoryOf = (index: number) =>
  join(directories.documents, index < 1 ? 'objectstore/' : `objectstore_${index}/`)

async function tryToOpen(directory: string): Promise<Store> {
  logger.fine(`  createStore: path exists:${existsSync(directory)} store open: ${Store.isOpen(directory)}`)
  try {
    return await openStore(directory)
  } catch (error) {
    if (!(error instanceof StoreAlreadyOpenError)) throw error
    logger.info('Attempting to attach to store after failure to open (store is already open).')
    const store = Store.attach(directory, getStoreModel())
    logger.info('Store attach succeeded.')
    return store
  }
}
