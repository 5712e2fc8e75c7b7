import { existsSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { clock, delay } from '#common/clock.ts'
import { di } from '#common/service_locator.ts'
import { directories } from '#platform/files/files.ts'
import { StoreAlreadyOpenError, StoreSchemaError } from '#platform/object_store/errors.ts'
import { Store } from '#platform/object_store/store.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { openStore } from '#src/database/open_store.ts'
import { getStoreModel } from '#src/database/store_model.ts'
import { bus } from '#src/events/event_bus.ts'
import { StoreOpenFailureEvent } from '#src/events/events.ts'
import { Logger, stackOf } from '#src/logging/logger.ts'

const indexKey = 'StorePreferences_storeIndex'
const openLimit = 10_000
const openPause = 1000

const logger = Logger.named('CoreAndConnectionManager')

const storeIndex = () => di.get(Preferences).getInt(indexKey) ?? 0

/** Of the present server. Every `Core` begins in a directory of its own, since the last one may still be in use. */
export const getStoreDirectory = (): string => storeDirectoryOf(storeIndex())

export const takeNextStoreDirectory = (): Promise<void> =>
  di.get(Preferences).setInt(indexKey, storeIndex() + 1)

/** Opens the store, or attaches to it when a thread has it open. Tries for ten seconds. */
export async function createStore(directory: string): Promise<Store> {
  const end = clock.elapsed() + openLimit
  while (clock.elapsed() <= end) {
    const store = await tryToOpen(directory)
    if (store) return store
    await delay(openPause)
  }
  throw new Error('Unable to open store')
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

async function tryToOpen(directory: string): Promise<Store | undefined> {
  try {
    return await openStore(directory)
  } catch (error) {
    logger.warning('error opening store', error, stackOf(error))
    if (error instanceof StoreSchemaError) {
      bus.emit(new StoreOpenFailureEvent())
      throw new Error(`Unable to open store - ${error} (handled)`)
    }
    return error instanceof StoreAlreadyOpenError ? tryToAttach(directory) : undefined
  }
}

function tryToAttach(directory: string): Store | undefined {
  logger.info('Attempting to attach to store after failure to open (store is already open).')
  try {
    return Store.attach(directory, getStoreModel())
  } catch (error) {
    logger.warning('Store attach failed', error, stackOf(error))
    return undefined
  }
}
