/*
 * Holds one server of the choice with two separate things about it: how well it can be reached,
 * and how far an attempt to connect to it has come. The first is worked out from the facts in
 * `server` on `recalculateTarnCoreStatus`, so it is only as fresh as the last such call made while
 * somebody listened. The second follows `selectCore`, which leaves the connecting itself to the
 * function it is given. Both tell the listeners, whereas putting in a new `server` tells nobody.
 */
import { ChangeNotifier } from '#common/change_notifier.ts'
import { clock } from '#common/clock.ts'
import {
  type DiscoveredTarnCore,
  serverInfoOf,
} from '#src/connectivity/network/discovery/discovered_tarn_core.ts'
import { Logger } from '#src/logging/logger.ts'
import type { ConnectResult } from './first_verdict.ts'

/** `done`: the last attempt to connect succeeded. */
export type OnboardingCoreState = 'unselected' | 'selecting' | 'done'

/** What stands between the user and the server. */
export type OnboardingCoreStatus =
  | 'Success'
  /** Reachable in its own network only. */
  | 'Warn'
  | 'WarnUpdateRequired'
  | 'WarnUpdateRequiredNoUpdateAvailable'
  /** This application is too old for the server. */
  | 'WarnClientUpdateRequired'
  | 'ErrorCannotConnect'
  | 'ErrorCoreInaccessible'
  | 'ErrorCouldNotUpdate'

/**
 * In milliseconds, since it is subtracted from `clock.now()` and compared with `getTime()`: twenty
 * seconds.
 */
const recently = 20_000
const logger = Logger.named('OnboardingCore')

/** A server that the user may choose. */
export class OnboardingCore extends ChangeNotifier {
  /** Whoever replaces it notifies. */
  server: DiscoveredTarnCore
  #status: OnboardingCoreStatus = 'ErrorCannotConnect'
  #state: OnboardingCoreState = 'unselected'
  /**
   * Empty at first, so that the first status worked out is logged even if it equals the initial
   * 'ErrorCannotConnect', of which the listeners hear nothing.
   */
  #loggedStatus: OnboardingCoreStatus | undefined

  constructor(server: DiscoveredTarnCore) {
    super()
    this.server = server
  }

  get status(): OnboardingCoreStatus {
    return this.#status
  }

  get state(): OnboardingCoreState {
    return this.#state
  }

  /** As long as nobody shows the server, its status stays as it is. */
  recalculateTarnCoreStatus(): void {
    if (!this.hasListeners) return
    const before = this.#status
    this.#status = statusOf(this.server)
    if (this.#status !== this.#loggedStatus) this.#logStatus()
    if (this.#status !== before) this.notifyListeners()
  }

  async selectCore(connect: (server: DiscoveredTarnCore) => Promise<ConnectResult>): Promise<ConnectResult> {
    this.#enter('selecting')
    // Stays undefined when `connect` throws: the state then goes back to 'unselected', and the
    // error still reaches the caller.
    let result: ConnectResult | undefined
    try {
      result = await connect(this.server)
      return result
    } finally {
      this.#enter(result === 'connected' ? 'done' : 'unselected')
    }
  }

  #enter(state: OnboardingCoreState): void {
    this.#state = state
    logger.fine(`state => OnboardingCoreState.${state}`)
    this.notifyListeners()
  }

  #logStatus(): void {
    this.#loggedStatus = this.#status
    const { server } = this
    logger.info(() => {
      const { clientData } = server
      const facts = [
        `Core sync API: ${server.name} (${server.deviceType}) - status: OnboardingCoreStatus.${this.#status}`,
        `lastSeen: ${server.lastSeen?.toISOString() ?? null}`,
        `coreRecentlySeen: ${isRecentlySeen(server)}`,
        `portTestPassed: ${isPortTestPassed(server)}`,
        `sameNetworkAsDevice: ${server.sameNetworkAsDevice}`,
        `minimum sync API: ${clientData?.minSyncApiVersion ?? null} `,
        `current sync API: ${clientData?.currentSyncApiVersion ?? null}`,
        `update status: ${clientData?.updateStatus ? `UpdateStatus.${clientData.updateStatus}` : null}`,
        `can update (resolved): ${serverInfoOf(server).canUpdateForSync ? 'yes' : 'no'}`,
      ]
      return facts.join(', ')
    })
  }
}

/**
 * The first match wins, and versions come before reachability: with `canUpdateForSync` the status
 * is 'WarnUpdateRequired' even if the server was last seen an hour ago.
 */
function statusOf(server: DiscoveredTarnCore): OnboardingCoreStatus {
  const info = serverInfoOf(server)
  if (info.canUpdateForSync) return 'WarnUpdateRequired'
  if (info.isServerSyncOutOfDate) return 'WarnUpdateRequiredNoUpdateAvailable'
  if (info.isAppSyncOutOfDate) return 'WarnClientUpdateRequired'
  if (server.clientData?.updateStatus === 'error') return 'ErrorCouldNotUpdate'
  if (!isRecentlySeen(server)) return 'ErrorCannotConnect'
  if (isPortTestPassed(server)) return 'Success'
  return server.sameNetworkAsDevice ? 'Warn' : 'ErrorCoreInaccessible'
}

/**
 * Seen 19 seconds ago is recent, exactly 20 seconds ago isn't. A server without `lastSeen` never
 * is, while a time ahead of this clock counts as recent.
 */
const isRecentlySeen = ({ lastSeen }: DiscoveredTarnCore) =>
  lastSeen !== undefined && lastSeen.getTime() > clock.now() - recently

const isPortTestPassed = ({ lastPortTestStatus }: DiscoveredTarnCore) => lastPortTestStatus === 'success'
