import type { SecureStorage } from '#platform/secure_storage/secure_storage.ts'
import { isUnreadable } from '#src/connectivity/box_keys.ts'
import { FormatError, readJson } from '#src/logging/format_error.ts'
import { AuthMobileAppResponse } from '../cloud_keys.ts'
import { type Grant, openAppEntitlement } from './opened_keys.ts'

const authDataKey = 'TarnCoreConnection_authData'
const separator = '<omuo-uijq-dfksxp-lgw-ydxemmert>'
/** Of older versions, which stored a grant in two entries. */
const olderSecretKey = 'TarnCoreConnection_authsk'
const olderAnswerKey = 'TarnCoreConnection_auth'
const olderRefreshKey = 'TarnCoreConnection_nextRefreshTime'

export type SecretTexts = Pick<SecureStorage, 'read' | 'write' | 'delete'>

/** Where the latest grant outlives the application. */
export class AuthDataRepo {
  readonly #storage: SecretTexts

  constructor(storage: SecretTexts) {
    this.#storage = storage
  }

  /** Fails with a `FormatError` when what is stored is damaged. */
  async read(): Promise<Grant | undefined> {
    const text = await this.#storage.read(authDataKey)
    if (text !== undefined) return grantOf(text.split(separator))
    const older = [await this.#storage.read(olderSecretKey), await this.#storage.read(olderAnswerKey)]
    if (older.includes(undefined)) return undefined
    const grant = grantOf(older as string[])
    await this.write(grant)
    await Promise.all([olderSecretKey, olderAnswerKey].map(key => this.#storage.delete(key)))
    return grant
  }

  /** Writes nothing that couldn't be used again. */
  async write(grant: Grant): Promise<void> {
    try {
      openAppEntitlement(grant)
    } catch (error) {
      if (isUnreadable(error)) return
      throw error
    }
    const secretKey = Buffer.from(grant.secretKey).toString('base64')
    await this.#storage.write(authDataKey, secretKey + separator + JSON.stringify(grant.answer))
  }

  async clear(): Promise<void> {
    for (const key of [authDataKey, olderSecretKey, olderAnswerKey, olderRefreshKey])
      await this.#storage.delete(key)
  }
}

function grantOf([secretKey, answer, ...rest]: string[]): Grant {
  if (secretKey === undefined || answer === undefined || rest.length > 0)
    throw new FormatError('a grant that has not two parts')
  return { answer: readJson(AuthMobileAppResponse, answer), secretKey: Buffer.from(secretKey, 'base64') }
}
