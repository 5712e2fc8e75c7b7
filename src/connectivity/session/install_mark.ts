import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { jsonObject } from '#common/json_records.ts'
import { directories, writeWholeFile } from '#platform/files/files.ts'
import type { Preferences } from '#platform/preferences/preferences.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Logger } from '#src/logging/logger.ts'

const markName = 'TarnCoreConnection_connectionDataOk'

const logger = Logger.named('Connectivity.storedData')

/**
 * Tells that the secure storage is of this installation. It may outlive one, or come back with a backup; the documents
 * don't.
 */
export class InstallMark {
  readonly #preferences: Preferences

  constructor(preferences: Preferences) {
    this.#preferences = preferences
  }

  get #path(): string {
    return join(directories.documents, markName)
  }

  async isSet(): Promise<boolean> {
    // Older versions kept it in the preferences.
    return (await this.#read()) ?? this.#preferences.getBool(markName) ?? false
  }

  async set(): Promise<void> {
    if ((await this.#read()) === true) return
    await writeWholeFile(this.#path, JSON.stringify({ connectionOk: true }))
  }

  /** None when there is no readable file. */
  async #read(): Promise<boolean | undefined> {
    try {
      const { connectionOk } = jsonObject.parse(JSON.parse(await readFile(this.#path, 'utf8')))
      return typeof connectionOk === 'boolean' ? connectionOk : undefined
    } catch {
      return undefined
    }
  }
}

/** Wipes what an earlier installation has left behind. Never fails. */
export async function prepareStoredData(wipe: () => Promise<void>, mark: InstallMark): Promise<void> {
  const attempt = async (what: string, work: () => Promise<void>) => {
    try {
      await work()
    } catch (error) {
      logger.warning(`${what} failed: ${errorNameOf(error)}`)
    }
  }
  if (!(await mark.isSet())) await attempt('the wipe of an earlier install', wipe)
  await attempt('the write of the install mark', () => mark.set())
}
