import * as z from 'zod'
import { isoTime } from '#common/iso_time.ts'
import { toJsonText } from '#common/json_records.ts'
import { oneByOne } from '#common/one_by_one.ts'
import { isUnreadable } from '#src/connectivity/box_keys.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { FormatError, readJson } from '#src/logging/format_error.ts'
import { Logger } from '#src/logging/logger.ts'
import { KeypairResponse } from '../cloud_keys.ts'
import type { KeyStore } from '../key_protocol.ts'
import type { KeyMaterial, ServerKeypair } from '../session_records.ts'
import { TarnAccount } from '../tarn_account.ts'
import { AuthDataRepo, type SecretTexts } from './auth_data_repo.ts'
import { type AuthRecords, endedKeyOf, keyMaterialOf } from './auth_records.ts'
import type { KeypairVault } from './keypair_vault.ts'

const accountKey = 'TarnCoreConnection_tarnAccountInfo'
const keypairKey = 'Connectivity_serverKeypair'

const logger = Logger.named('TarnKeyStore')

const StoredKeypair = z.object({
  /** Whose session fetched it. */
  userId: z.string(),
  serverId: z.string(),
  validTo: isoTime,
  keypair: KeypairResponse,
})

/** The account that was signed in last. Fails with a `FormatError` when what is stored is damaged. */
export async function readStoredAccount(storage: SecretTexts): Promise<TarnAccount | undefined> {
  const text = await storage.read(accountKey)
  if (text === undefined) return undefined
  try {
    return readJson(TarnAccount, text)
  } catch (error) {
    throw new FormatError(`a stored account that does not parse: ${errorNameOf(error)}`)
  }
}

/** Keeps the session from one start to the next: the account, its latest grant and the server's keypair. */
export class TarnKeyStore implements KeyStore {
  readonly #storage: SecretTexts
  readonly #authData: AuthDataRepo
  readonly #records: AuthRecords
  readonly #vault: KeypairVault
  #storedAccount: TarnAccount | undefined
  /** Of the grant that is stored. */
  #storedToken: string | undefined
  /** All that changes the storage happens in the order in which it was asked for. */
  readonly #inTurn = oneByOne()

  constructor(storage: SecretTexts, records: AuthRecords, vault: KeypairVault) {
    this.#storage = storage
    this.#authData = new AuthDataRepo(storage)
    this.#records = records
    this.#vault = vault
  }

  /** What the session goes on with. Without a usable grant that is an ended key, which is then renewed. */
  async read(): Promise<KeyMaterial | undefined> {
    const isCurrent = this.#records.follow()
    const account = await readStoredAccount(this.#storage)
    const material = account && (await this.#readMaterial(account))
    const keypairText = material && (await this.#storage.read(keypairKey))
    if (!isCurrent()) return undefined
    if (account) {
      this.#records.account = account
      this.#records.isConfirmed = false
      this.#storedAccount = account
    }
    this.#storedToken = material?.token
    const keypair = material && this.#restoredKeypair(keypairText, material.account.userId)
    if (!keypair) await this.#inTurn(() => this.#storage.delete(keypairKey))
    if (!isCurrent() || !account) return undefined
    return material?.withKeypair(keypair) ?? endedKeyOf(account)
  }

  /** Fails for a key that the signed-in account wasn't granted. */
  async write(material: KeyMaterial): Promise<void> {
    const { account } = this.#records
    const { token, keypair } = material
    if (account?.userId !== material.account.userId)
      throw new Error('the key is not of the signed-in account')
    const isCurrent = this.#records.follow()
    const grant = this.#records.pendingGrant(token)
    const isNew = token !== this.#storedToken
    if (token !== '' && isNew && !grant) throw new Error('the key is not a grant of the protocol')
    if (account !== this.#storedAccount) await this.writeAccount(account)
    if (!isCurrent()) return
    if (token === '') {
      this.#storedToken = undefined
      await this.#inTurn(() => this.#authData.clear())
    } else if (isNew && grant) {
      await this.#inTurn(() => this.#authData.write(grant))
      if (!isCurrent()) return
      this.#storedToken = token
    }
    await this.#writeKeypair(token === '' ? undefined : keypair, account.userId)
    this.#records.forgetGrantsUntil(token)
  }

  readonly writeAccount = async (account: TarnAccount): Promise<void> => {
    const isCurrent = this.#records.follow()
    await this.#inTurn(() => this.#storage.write(accountKey, toJsonText(TarnAccount, account)))
    if (isCurrent()) this.#storedAccount = account
  }

  async clear(): Promise<void> {
    this.#records.clear()
    this.#vault.clear()
    this.#storedAccount = undefined
    this.#storedToken = undefined
    await this.#inTurn(async () => {
      await this.#authData.clear()
      await this.#storage.delete(accountKey)
      await this.#storage.delete(keypairKey)
    })
  }

  async #readMaterial(account: TarnAccount): Promise<KeyMaterial | undefined> {
    try {
      const grant = await this.#inTurn(() => this.#authData.read())
      return grant && keyMaterialOf(account, grant)
    } catch (error) {
      if (!isUnreadable(error)) throw error
      logger.warning(`a stored grant that does not parse: ${errorNameOf(error)}`)
      return undefined
    }
  }

  #restoredKeypair(text: string | undefined, userId: string): ServerKeypair | undefined {
    if (text === undefined) return undefined
    try {
      const stored = readJson(StoredKeypair, text)
      if (stored.userId !== userId || !this.#vault.restore(stored.keypair)) return undefined
      const { serverId, keypair, validTo } = stored
      return { serverId, keypairId: keypair.keypairId, validTo: validTo.getTime() }
    } catch (error) {
      if (!isUnreadable(error)) throw error
      logger.warning(`a stored keypair that does not parse: ${errorNameOf(error)}`)
      return undefined
    }
  }

  #writeKeypair(held: ServerKeypair | undefined, userId: string): Promise<void> {
    const keypair = held && this.#vault.byId(held.keypairId)
    if (!held || !keypair) return this.#inTurn(() => this.#storage.delete(keypairKey))
    const { serverId, validTo } = held
    const stored = { userId, serverId, validTo: new Date(validTo), keypair }
    return this.#inTurn(() => this.#storage.write(keypairKey, toJsonText(StoredKeypair, stored)))
  }
}
