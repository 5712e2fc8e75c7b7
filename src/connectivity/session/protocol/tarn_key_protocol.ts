import { newBoxKeys, wipeKey } from '#common/boxes.ts'
import { clock } from '#common/clock.ts'
import { isUnreadable } from '#src/connectivity/box_keys.ts'
import { HttpError, isDefect } from '#src/connectivity/http/http_error.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Logger } from '#src/logging/logger.ts'
import { Loggers, logBenchmark } from '#src/logging/logging_category.ts'
import type { AuthServiceProxy, KeypairResponse, MobileServiceProxy } from '../cloud_keys.ts'
import {
  denied,
  granted,
  type KeyProtocol,
  noAnswer,
  type ProtocolResult,
  type RevocationVerdict,
} from '../key_protocol.ts'
import type { KeyMaterial, ServerKeypair } from '../session_records.ts'
import type { TarnAccount } from '../tarn_account.ts'
import type { DoviAccountServerProxy } from './account_server.ts'
import { type AuthRecords, keyMaterialOf } from './auth_records.ts'
import { type KeypairVault, keypairRest } from './keypair_vault.ts'
import { type Grant, openAppEntitlement, openServerKeypair } from './opened_keys.ts'
import { checkSessionRevoked } from './session_verdict.ts'
import type { SSOServiceProxy } from './single_sign_on.ts'

const logger = Logger.named('TarnKeyProtocol')
const day = 86_400_000
const tolerableSkew = 60_000

interface ProtocolParts {
  readonly records: AuthRecords
  readonly vault: KeypairVault
  readonly authService: AuthServiceProxy
  /** A client that signs for the session of this token, and tells when the cloud has answered. */
  readonly mobileServiceFor: (token: string, onDate: (date: string) => void) => MobileServiceProxy
  readonly accountServer: DoviAccountServerProxy
  readonly sso: SSOServiceProxy
  readonly writeAccount: (account: TarnAccount) => Promise<void>
  /** Of this phone. */
  readonly mobileId: string
  readonly revocationCheckOn: () => boolean
}

const dateOf = (text: string | undefined): number | undefined => {
  const time = Date.parse(text ?? '')
  return Number.isNaN(time) ? undefined : time
}

/** A failure as a result; a defect stays a failure. */
function resultOf(error: unknown): ProtocolResult<never> {
  if (isDefect(error)) throw error
  const status = error instanceof HttpError ? error.response?.status : undefined
  return status === 401 || status === 403 ? denied : noAnswer
}

/** The exchanges with the maker's cloud that give keys, or end them. */
export class TarnKeyProtocol implements KeyProtocol {
  readonly #parts: ProtocolParts

  constructor(parts: ProtocolParts) {
    this.#parts = parts
  }

  get revocationCheckOn(): boolean {
    try {
      return this.#parts.revocationCheckOn()
    } catch {
      return false
    }
  }

  async signIn(account: TarnAccount): Promise<ProtocolResult<KeyMaterial>> {
    const { records } = this.#parts
    const isCurrent = records.follow()
    const result = await this.#grant(account, isCurrent)
    if (!isCurrent()) return noAnswer
    if (result.kind !== 'denied') {
      records.account = account
      records.isConfirmed = true
    }
    return result
  }

  async renew(material: KeyMaterial): Promise<ProtocolResult<KeyMaterial>> {
    const { records } = this.#parts
    const { account } = records
    if (account?.userId !== material.account.userId) return denied
    const isCurrent = records.follow()
    const fresh = await this.#fresh(account)
    const result = fresh.kind === 'granted' ? await this.#grant(fresh.value, isCurrent) : fresh
    return isCurrent() ? result : noAnswer
  }

  async fetchKeypair({ token }: KeyMaterial, coreId: string): Promise<ProtocolResult<ServerKeypair>> {
    if (token === '') return noAnswer
    const isCurrent = this.#parts.records.follow()
    let date: string | undefined
    const service = this.#parts.mobileServiceFor(token, answered => {
      date = answered
    })
    try {
      const keypair = await service.keypair(coreId)
      return isCurrent() ? this.#keep(coreId, keypair, dateOf(date)) : noAnswer
    } catch (error) {
      const result = resultOf(error)
      return isCurrent() ? result : noAnswer
    } finally {
      service.close()
    }
  }

  checkRevocation(): Promise<RevocationVerdict> {
    return checkSessionRevoked(this.#parts.accountServer, this.#parts.records.account)
  }

  /** Ends the sign-in at the cloud, of whoever is signed in unless an account is given. */
  async signOut(account = this.#parts.records.account): Promise<void> {
    if (!account) return
    const { sso, accountServer } = this.#parts
    try {
      if (account.logoutToken !== undefined) await sso.logout(account.logoutToken)
      else await accountServer.logout(account.token)
    } catch (error) {
      if (isDefect(error)) throw error
      logger.warning(`a cloud logout that failed: ${errorNameOf(error)}`)
    }
  }

  async #grant(account: TarnAccount, isCurrent: () => boolean): Promise<ProtocolResult<KeyMaterial>> {
    if (!isCurrent()) return noAnswer
    const { publicKey, secretKey } = newBoxKeys()
    const start = clock.elapsed()
    try {
      const answer = await this.#parts.authService.auth({
        product: 'TarnLumo',
        mobileId: this.#parts.mobileId,
        token: account.token,
        userId: account.userId,
        publicKey: publicKey.toString('base64'),
      })
      logBenchmark('Auth', new Map([['Token refresh', Math.round(clock.elapsed() - start)]]))
      return this.#takeGrant(account, { answer, secretKey: Uint8Array.from(secretKey) }, isCurrent)
    } catch (error) {
      if (error instanceof HttpError) warnOfSkew(dateOf(error.response?.headers['date']))
      return resultOf(error)
    } finally {
      wipeKey(secretKey)
    }
  }

  #takeGrant(account: TarnAccount, grant: Grant, isCurrent: () => boolean): ProtocolResult<KeyMaterial> {
    return ifOpened('a grant', () => {
      const { start } = openAppEntitlement(grant)
      warnOfSkew(start && start * 1000)
      const material = keyMaterialOf(account, grant)
      if (!isCurrent()) return noAnswer
      this.#parts.records.addGrant(grant)
      return granted(material)
    })
  }

  /** The account with a login token that has been found good since the start. */
  async #fresh(account: TarnAccount): Promise<ProtocolResult<TarnAccount>> {
    const { records, accountServer, writeAccount } = this.#parts
    if (!account.requiresTokenRefresh || records.isConfirmed) return granted(account)
    const login = await ifAnswered(accountServer.loginToken(account.token))
    if (records.account !== account) return noAnswer
    if (login?.status === 'Unauthorized') return denied
    if (login?.status !== 'Success' || login.token === undefined) return noAnswer
    const { token, expiration } = login
    const renewed = { ...account, token }
    if (expiration !== undefined)
      renewed.tokenExpiration = new Date(clock.now() + expiration * day).toISOString()
    records.account = renewed
    try {
      await writeAccount(renewed)
    } catch (error) {
      if (isDefect(error)) throw error
      logger.warning(`an account that the store did not save: ${errorNameOf(error)}`)
    }
    return records.account === renewed ? this.#named(renewed) : noAnswer
  }

  async #named(account: TarnAccount): Promise<ProtocolResult<TarnAccount>> {
    const { records, accountServer } = this.#parts
    const info = await ifAnswered(accountServer.userInfo(account.token))
    if (records.account !== account || info?.status !== 'Success') return noAnswer
    const { user } = info
    const named = user
      ? { ...account, email: user.email, firstName: user.firstname, lastName: user.lastname }
      : account
    records.account = named
    records.isConfirmed = true
    return granted(named)
  }

  #keep(
    coreId: string,
    closed: KeypairResponse,
    cloudDate: number | undefined,
  ): ProtocolResult<ServerKeypair> {
    return ifOpened('a keypair', () => {
      const keypair = openServerKeypair(closed)
      const { receive, transmit, source } = keypairRest(keypair, cloudDate)
      const end = `the source of the end of a keypair: ${source}`
      if (receive <= 0) {
        Loggers.httpRequest.warning(`${end}; its receive key has ended`)
        return noAnswer
      }
      this.#parts.vault.put(keypair, receive)
      Loggers.httpRequest.info(end)
      return granted({ serverId: coreId, keypairId: keypair.keypairId, validTo: clock.now() + transmit })
    })
  }
}

/** None when it fails. */
async function ifAnswered<T>(answer: Promise<T>): Promise<T | undefined> {
  try {
    return await answer
  } catch (error) {
    if (isDefect(error)) throw error
    return undefined
  }
}

/** `take` opens what the cloud has sealed. */
function ifOpened<T>(what: string, take: () => ProtocolResult<T>): ProtocolResult<T> {
  try {
    return take()
  } catch (error) {
    if (!isUnreadable(error)) throw error
    logger.warning(`${what} that does not open: ${errorNameOf(error)}`)
    return noAnswer
  }
}

function warnOfSkew(cloudTime: number | undefined): void {
  if (cloudTime === undefined) return
  const skew = clock.now() - cloudTime
  if (Math.abs(skew) <= tolerableSkew) return
  const minutes = Math.trunc(Math.abs(skew) / 60_000)
  const [device, server] = [clock.now(), cloudTime].map(time => new Date(time).toISOString())
  logger.warning(
    `device clock may be out of sync: device is ${minutes}min ${skew < 0 ? 'behind' : 'ahead'} server (device=${device}, server=${server}) — an incorrect device clock can cause auth failures`,
  )
}
