/*
 * Keeps the bound server as JSON in the secure storage and the chosen profile in the preferences,
 * and joins the two into one ServerBinding on reading. A write prefers the record the binding
 * brings and falls back on the stored one of the same server, then lays the current endpoints and
 * the remote link over it. Records without usable endpoints are withheld by read and offered by
 * legacyBinding, so that their endpoints can be asked for first.
 */
import * as z from 'zod'
import { type JsonObject, jsonObject } from '#common/json_records.ts'
import type { Preferences } from '#platform/preferences/preferences.ts'
import type { SecureStorage } from '#platform/secure_storage/secure_storage.ts'
import { entryEndpoints, recordEntryOf } from '#src/connectivity/network/discovery/discovery_entry.ts'
import { usableEndpoints } from '#src/connectivity/network/discovery/endpoints.ts'
import { parseTarnLumoLinkAddress } from '#src/connectivity/network/discovery/link_address.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Logger } from '#src/logging/logger.ts'
import type { ServerBinding } from './server_binding.ts'
import { StoredServer } from './stored_server.ts'

const serverKey = 'TarnCoreConnection_discoveredCore'
/** Of older versions. */
const olderServerKey = 'TarnCoreConnection_core'
const olderSuccessKey = 'TarnCoreConnection_lastSuccessfulCoreRequest'
const profileKey = 'ProfilePreferences_selectedProfileId'

const logger = Logger.named('Connectivity.bindingStore')

/**
 * Loose, so that the other fields of a stored record pass through; a strict shape would lose them
 * when the record is written back.
 */
const Named = z.looseObject({ coreId: z.string(), name: z.string() })

/** Which profile was chosen on the bound server. */
const storedProfileIn = (preferences: Preferences): string | undefined => preferences.getText(profileKey)

/** Remembers the bound server and the chosen profile from one start to the next. */
export class TarnBindingStore {
  readonly #storage: Pick<SecureStorage, 'read' | 'write' | 'delete'>
  readonly #preferences: Preferences
  /**
   * The last wrong link as JSON text, kept so that writing the same one again doesn't repeat the
   * warning.
   */
  #lastWrongLink: string | undefined

  constructor(storage: Pick<SecureStorage, 'read' | 'write' | 'delete'>, preferences: Preferences) {
    this.#storage = storage
    this.#preferences = preferences
  }

  async read(): Promise<ServerBinding | undefined> {
    const text = await this.#storage.read(serverKey)
    if (text === undefined) {
      if ((await this.#storage.read(olderServerKey)) !== undefined)
        logger.info('the legacy server record has no endpoint; no binding')
      return undefined
    }
    // The stored text is also handed on as the record, so a binding that was read can be written
    // again without the cloud.
    const binding = this.#bindingOf(text, text)
    return binding.connectivityEndpoints.length > 0 ? binding : undefined
  }

  /** A server that an older version stored in a way that can't be used before the cloud has told its endpoints. */
  readonly legacyBinding = async (): Promise<ServerBinding | undefined> => {
    const text = await this.#storage.read(serverKey)
    if (text !== undefined) {
      // Given no record: a later write has to bring one or find this server's record under the
      // current key.
      const binding = this.#bindingOf(text)
      return binding.connectivityEndpoints.length === 0 ? binding : undefined
    }
    const olderText = await this.#storage.read(olderServerKey)
    return olderText === undefined ? undefined : this.#bindingOf(olderText)
  }

  /** Fails when neither the binding nor what is stored has a record of this server. */
  async writeBinding(binding: ServerBinding): Promise<void> {
    // One that is damaged must not stay for ever.
    const text = await this.#storage.read(serverKey).catch(() => undefined)
    const stored = Named.safeParse(recordEntryOf(text)).data
    // Another server's record must not be mixed with this binding, hence the comparison of ids.
    const kept = stored?.coreId === binding.coreId ? { ...stored, name: binding.name } : undefined
    const server: JsonObject | undefined = this.#freshRecordOf(binding) ?? kept
    if (!server) throw new TypeError(`binding: ${binding.coreId} has no record`)
    // The order counts: the binding's endpoints replace those in the record, and the link comes
    // last so that it can replace or remove an older one.
    const written = {
      ...server,
      connectivityEndpoints: binding.connectivityEndpoints,
      ...this.#linkOf(binding),
    }
    await this.#storage.write(serverKey, JSON.stringify(written))
  }

  async writeProfile(profileId: string | undefined): Promise<void> {
    if (profileId === undefined) await this.#preferences.remove(profileKey)
    else await this.#preferences.setText(profileKey, profileId)
  }

  async clearBinding(): Promise<void> {
    // The older keys go too; otherwise legacyBinding would bring back a server that was unbound.
    for (const key of [serverKey, olderServerKey, olderSuccessKey]) await this.#storage.delete(key)
    await this.#preferences.remove(profileKey)
  }

  #bindingOf(text: string, record?: string): ServerBinding {
    // Text that isn't JSON throws here, and JSON without id or name throws below, so read and
    // legacyBinding reject on a damaged record instead of reporting no binding.
    const server = Named.safeParse(JSON.parse(text)).data
    if (!server) throw new SyntaxError('the server record has no id or name')
    // A list that is present is taken even when empty; the entry's own addresses serve when there
    // is none.
    const chosen = server['connectivityEndpoints']
    return {
      coreId: server.coreId,
      name: server.name,
      connectivityEndpoints: Array.isArray(chosen)
        ? [...new Set(usableEndpoints(chosen))]
        : entryEndpoints(server),
      profileId: storedProfileIn(this.#preferences),
      record,
    }
  }

  #freshRecordOf({ coreId, record }: ServerBinding): JsonObject | undefined {
    if (record === undefined) return undefined
    try {
      const entry = jsonObject.safeParse(JSON.parse(record)).data
      // Parsing and encoding again brings the entry into the form that is stored; fields such as
      // the test's somethingNew are lost on the way.
      const server = entry && z.encode(StoredServer, StoredServer.parse(entry))
      // A record with another id is dropped without a warning, and writeBinding then turns to the
      // stored one.
      return server?.coreId === coreId ? server : undefined
    } catch (error) {
      logger.warning(`the cloud record is not readable: ${errorNameOf(error)}`)
      return undefined
    }
  }

  /** What the binding's own record says of the remote link; nothing when it says nothing of this server. */
  #linkOf({ coreId, record }: ServerBinding): JsonObject {
    const entry = recordEntryOf(record)
    // An empty object leaves the link in the written record alone, whereas the undefined link
    // returned at the end removes it, since JSON.stringify leaves out undefined values.
    if (entry?.['coreId'] !== coreId) return {}
    const address = parseTarnLumoLinkAddress(entry)
    // A link that is missing or null gives undefined here, not a text, so it isn't reported as
    // wrong.
    const wrongLink = address ? undefined : JSON.stringify(entry['tarnLumoLink'] ?? undefined)
    if (wrongLink !== undefined && wrongLink !== this.#lastWrongLink)
      logger.warning('the tarn-lumo-link data of the server has a wrong form')
    // Set on good links too, so a wrong link that returns after a good one is reported again.
    this.#lastWrongLink = wrongLink
    return { tarnLumoLink: address }
  }
}
