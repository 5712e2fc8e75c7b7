import type { Preferences } from '#platform/preferences/preferences.ts'
import { SecureStorage } from '#platform/secure_storage/secure_storage.ts'
import { TarnBindingStore } from '#src/connectivity/network/binding/binding_store.ts'
import type { DiscoveredServer } from '#src/connectivity/network/discovery/discovered_server.ts'
import { discoveredOfRecord } from '#src/connectivity/network/discovery/discovery_entry.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { timeOf } from '#src/logging/format_error.ts'
import { Logger } from '#src/logging/logger.ts'

const forcedOfflineKey = 'ConnectionPreferences_forceOfflineMode'
const lastSuccessKey = 'TarnCoreConnection_lastSuccessfulCoreRequest'

const logger = Logger.named('Connectivity.root')

/** What is stored under this name, or none when it can't be read. */
export async function readOr<T>(
  name: string,
  read: () => T | undefined | Promise<T | undefined>,
): Promise<T | undefined> {
  try {
    return await read()
  } catch (error) {
    logger.warning(`the stored ${name} is not readable: ${errorNameOf(error)}`)
    return undefined
  }
}

/** What the cloud last knew of the bound server, for a worker that runs without the main thread's connectivity. */
export async function storedServer(preferences: Preferences): Promise<DiscoveredServer | undefined> {
  const bindings = new TarnBindingStore(new SecureStorage(), preferences)
  return discoveredOfRecord((await readOr('server record', () => bindings.read()))?.record)
}

async function store(name: string, write: () => Promise<void>): Promise<void> {
  try {
    await write()
  } catch (error) {
    logger.warning(`the ${name} is not stored: ${errorNameOf(error)}`)
  }
}

/** Two facts that the next start of the application begins with. What can't be stored is logged. */
export class StoredValues {
  readonly #preferences: Preferences
  readonly #storage: Pick<SecureStorage, 'read' | 'write'>

  constructor(preferences: Preferences, storage: Pick<SecureStorage, 'read' | 'write'>) {
    this.#preferences = preferences
    this.#storage = storage
  }

  /** The user wants no network to be used. */
  readForcedOffline(): Promise<boolean | undefined> {
    return readOr('offline mode', () => this.#preferences.getBool(forcedOfflineKey))
  }

  writeForcedOffline(isOffline: boolean): Promise<void> {
    return store('offline mode', () => this.#preferences.setBool(forcedOfflineKey, isOffline))
  }

  /** When the server answered last: a time of day. */
  readLastSuccess(): Promise<number | undefined> {
    return readOr('time of the last success', async () => {
      const text = await this.#storage.read(lastSuccessKey)
      return text === undefined ? undefined : timeOf(text)
    })
  }

  writeLastSuccess(time: number): Promise<void> {
    return store('time of the last success', () =>
      this.#storage.write(lastSuccessKey, new Date(time).toISOString()),
    )
  }
}
