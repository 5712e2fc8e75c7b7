import { unawaited } from '#common/failures.ts'
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import type { RequestGate } from '#src/connectivity/network/gate/request_gate.ts'
import type { ProtocolResult } from '#src/connectivity/session/key_protocol.ts'
import { endedKeyOf } from '#src/connectivity/session/protocol/auth_records.ts'
import type { SessionCubit } from '#src/connectivity/session/session_cubit.ts'
import type { KeyMaterial, SessionAccount } from '#src/connectivity/session/session_records.ts'
import type { TarnAccount } from '#src/connectivity/session/tarn_account.ts'
import type { IsolateRequestBridge } from '#src/connectivity/workers/isolate_request_bridge.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Logger } from '#src/logging/logger.ts'
import type { ConnectivityParts } from './connectivity_parts.ts'

const logger = Logger.named('Connectivity.root')

/** Signing in and out. */
export interface ConnectivityAccount {
  /** Who is signed in, with all that the account services gave. */
  readonly storedAccount: TarnAccount | undefined
  readonly sessionAccount: SessionAccount | undefined
  /** False when the cloud refuses the account, or when somebody has logged out meanwhile. */
  signIn(account: TarnAccount): Promise<boolean>
  logout(): Promise<void>
}

interface RootParts {
  readonly parts: ConnectivityParts
  readonly session: SessionCubit
  readonly controller: ConnectivityCubit
  readonly gate: RequestGate
  readonly bridge: IsolateRequestBridge
  readonly close: () => void
}

/** The connectivity once it has started. */
export class ConnectivityRoot implements ConnectivityAccount {
  readonly parts: ConnectivityParts
  readonly session: SessionCubit
  readonly controller: ConnectivityCubit
  /** The way out for all requests of this thread. */
  readonly gate: RequestGate
  /** Where workers learn how to make their own. */
  readonly bridge: IsolateRequestBridge
  readonly close: () => void
  /** A sign-in during which this grows has lost its purpose. */
  #logouts = 0
  #lastLogout: Promise<void> = Promise.resolve()
  #signingIn: TarnAccount | undefined

  constructor({ parts, session, controller, gate, bridge, close }: RootParts) {
    this.parts = parts
    this.session = session
    this.controller = controller
    this.gate = gate
    this.bridge = bridge
    this.close = close
  }

  get storedAccount(): TarnAccount | undefined {
    return this.parts.storedAccount()
  }

  get sessionAccount(): SessionAccount | undefined {
    return this.session.state.account
  }

  async signIn(account: TarnAccount): Promise<boolean> {
    const logouts = this.#logouts
    const result = await this.#askForKey(account, logouts)
    if (logouts !== this.#logouts) return false
    if (!result || result.kind === 'denied') {
      unawaited(this.#signOut(account), 'signing out at the cloud')
      return false
    }
    // Without an answer the session asks again by itself.
    await this.session.onLoggedIn(result.kind === 'granted' ? result.value : endedKeyOf(account))
    return logouts === this.#logouts
  }

  async logout(): Promise<void> {
    this.#logouts++
    this.controller.unpair()
    unawaited(this.#signOut(), 'signing out at the cloud')
    this.#lastLogout = this.session.logout()
    await this.#lastLogout
  }

  /** None when it failed, or when somebody has logged out meanwhile. */
  async #askForKey(account: TarnAccount, logouts: number): Promise<ProtocolResult<KeyMaterial> | undefined> {
    this.#signingIn = account
    try {
      await this.#lastLogout
      return logouts === this.#logouts ? await this.parts.protocol.signIn(account) : undefined
    } catch (error) {
      logger.warning(`a login that failed: ${errorNameOf(error)}`)
      return undefined
    } finally {
      if (this.#signingIn === account) this.#signingIn = undefined
    }
  }

  async #signOut(account = this.#signingIn): Promise<void> {
    try {
      await this.parts.protocol.signOut(account)
    } catch (error) {
      logger.warning(`a defect stopped the cloud logout: ${errorNameOf(error)}`)
    }
  }
}
