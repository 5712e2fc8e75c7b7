import { Subscription } from 'rxjs'
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import { networkAnswer } from '#src/connectivity/network/answers/request_answers.ts'
import { screenAnswer } from '#src/connectivity/network/answers/screen_answer.ts'
import type { ServerBinding } from '#src/connectivity/network/binding/server_binding.ts'
import { discoveredOfRecord } from '#src/connectivity/network/discovery/discovery_entry.ts'
import type { ConnectivitySnapshot, Facts } from '#src/connectivity/network/facts.ts'
import { connectivityTypeOf } from '#src/connectivity/port/connectivity_reader.ts'
import type { SessionSnapshot } from '#src/connectivity/session/session_records.ts'
import type { TarnAccount } from '#src/connectivity/session/tarn_account.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { Logger } from '#src/logging/logger.ts'
import { Logging } from '#src/logging/logging.ts'
import type { ConnectivityRoot } from './connectivity_root.ts'

const logger = Logger.named('Connectivity.accountEffects')

class CoreDeselectedAnalyticsEvent extends AnalyticsEvent {
  constructor({ coreId, name, record }: ServerBinding) {
    const machineId = discoveredOfRecord(record)?.machineId ?? ''
    super('tarnmobile.core_deselected', {
      properties: { core_id: `zazido/${coreId}`, machine_id: machineId, name },
    })
  }
}

/** Tells the rest of the application who signs in and out, and the log and the analytics how the connection is. */
export class AccountEffects {
  readonly #root: Pick<ConnectivityRoot, 'session' | 'controller' | 'storedAccount'>
  readonly #subscriptions = new Subscription()
  readonly #superProperties = new Map<string, string>()
  #isSessionSeen = false
  #userId: string | undefined
  /** Whose sign-in was announced. */
  #account: TarnAccount | undefined
  #connection: ConnectivitySnapshot | undefined
  #isOnline: boolean | undefined
  #connectivityType: string | undefined
  #taggedServer: string | undefined

  constructor(root: Pick<ConnectivityRoot, 'session' | 'controller' | 'storedAccount'>) {
    const { session, controller } = root
    this.#root = root
    this.#onSession(session.state)
    this.#onFacts(controller.state)
    this.#subscriptions.add(session.stream.subscribe(state => this.#onSession(state)))
    this.#subscriptions.add(controller.stream.subscribe(facts => this.#onFacts(facts)))
  }

  close(): void {
    this.#subscriptions.unsubscribe()
  }

  #onSession({ state, account }: SessionSnapshot): void {
    if (state === 'loading') return
    const isFirst = !this.#isSessionSeen
    this.#isSessionSeen = true
    if (account) {
      if (account.userId !== this.#userId) this.#logIn(account.userId)
      return
    }
    if (isFirst) bus.emit(new Event('ConnectionEvent.noStoredAccount'))
    this.#logOut()
  }

  #logIn(userId: string): void {
    this.#userId = userId
    const account = this.#root.storedAccount
    if (!account) return logger.warning('a new account of the session is not in the records')
    this.#account = account
    bus.emit(new Event('ConnectionEvent.loggedIn', account))
  }

  #logOut(): void {
    const account = this.#account
    this.#userId = undefined
    this.#account = undefined
    if (account) bus.emit(new Event('ConnectionEvent.clearAccountData', account))
  }

  #onFacts(facts: Facts): void {
    this.#onBinding(facts.connection)
    this.#setSuperProperty('connection_state', facts.connection.verdict)
    this.#setSuperProperty('perceived_connection_state', screenAnswer(facts))
    const { online, type } = networkAnswer(facts)
    const connectivityType = connectivityTypeOf(type)
    if (connectivityType !== this.#connectivityType) Logging.updateAttribute('connectivity', connectivityType)
    this.#connectivityType = connectivityType
    if (online && this.#isOnline === false) bus.emit(new Event('ConnectionEvent.online'))
    this.#isOnline = online
  }

  #setSuperProperty(name: string, value: string): void {
    if (this.#superProperties.get(name) === value) return
    this.#superProperties.set(name, value)
    Analytics.setSuperProperty(name, value)
  }

  #onBinding(connection: ConnectivitySnapshot): void {
    const before = this.#connection
    this.#connection = connection
    const { binding, restoring } = connection
    this.#tagServer((binding ?? restoring)?.coreId)
    if (!binding && before?.binding && before.bindingStored)
      Analytics.report(new CoreDeselectedAnalyticsEvent(before.binding))
  }

  /** The last server's tag stays when there is none any more. */
  #tagServer(coreId: string | undefined): void {
    if (coreId === undefined || coreId === this.#taggedServer) return
    this.#taggedServer = coreId
    Logging.setRemoteTag('core_id', coreId)
    Logging.updateAttribute('core_id', coreId)
  }
}
