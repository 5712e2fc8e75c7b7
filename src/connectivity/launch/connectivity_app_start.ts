import type { Subscription } from 'rxjs'
import { clock, withTimeout } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import type { Bit } from '#src/bits/bit.ts'
import { Bits } from '#src/bits/bits.ts'
import type { CarConnection } from '#src/connectivity/car/car_connection.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'
import type { RawResponse } from '#src/connectivity/network/raw_result.ts'
import type { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import type { PlaybackRelay } from '#src/connectivity/playback_relay.ts'
import { ConnectivityLogout } from '#src/connectivity/session/connectivity_logout.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Logger } from '#src/logging/logger.ts'
import { AccountEffects } from './account_effects.ts'
import { AppConnectivityPort } from './app_connectivity_port.ts'
import { CloudServices } from './cloud_services.ts'
import { revocationBitName } from './connectivity_parts.ts'
import type { ConnectivityAccount, ConnectivityRoot } from './connectivity_root.ts'
import { flushWhenBackOnline } from './flush_when_back_online.ts'
import { TarnLumoLinkProbes } from './link_probes.ts'
import { resumes } from './resumes.ts'
import type { RootStarts } from './root_starts.ts'

const logger = Logger.named('Connectivity.start')

class AppResumedAnalyticsEvent extends AnalyticsEvent {
  constructor() {
    super('tarnmobile.resumed')
  }
}

/** All that the application has of its connectivity, whether or not that has started yet. */
export class ConnectivityAppStart {
  readonly starts: RootStarts
  /** What everybody reads, asks and changes. */
  readonly port: AppConnectivityPort
  readonly cloudServices: CloudServices
  readonly carConnection: CarConnection
  /** The transport tells it whether music plays. */
  readonly playbackRelay: PlaybackRelay
  /** While its value is true, whoever was signed out elsewhere is offered to log in again. */
  readonly revocationBit: Bit = Bits.get(revocationBitName)
  /** When the application last came to the foreground, if it has: a time of day. */
  activatedAt: number | undefined
  readonly #activation: Subscription
  /** Exists once the connectivity has started. */
  #effects: AccountEffects | undefined
  #flush: Subscription | undefined
  #probes: TarnLumoLinkProbes | undefined

  constructor(starts: RootStarts, carConnection: CarConnection, playbackRelay: PlaybackRelay) {
    this.starts = starts
    this.port = new AppConnectivityPort(starts)
    this.cloudServices = new CloudServices(starts)
    this.carConnection = carConnection
    this.playbackRelay = playbackRelay
    this.#activation = resumes.subscribe(() => {
      this.activatedAt = clock.now()
      Analytics.report(new AppResumedAnalyticsEvent())
    })
  }

  /** Another server may only wait to be bound. */
  get hasServer(): boolean {
    return this.port.server !== undefined
  }

  /** Any request, also to the cloud. */
  send(spec: RequestSpec, signal?: AbortSignal): Promise<RawResponse> {
    return this.cloudServices.send(spec, signal)
  }

  /** Resolves when requests may be made; may take for ever. */
  waitForRoot(): Promise<ConnectivityRoot> {
    return this.starts.waitForRoot()
  }

  /** Ends what the phone's scheduler runs in the background. */
  endTasks(): void {
    this.starts.root?.bridge.endWorkerTasks()
  }

  /** How long to wait before the cloud is asked for servers again after it refused. `attempt` counts from 0. */
  refusedDiscoverWait(attempt: number): number {
    return this.starts.parts.policy.refusedDiscoverWait(attempt)
  }

  /** … while the account is locked. */
  lockedDiscoverWait(attempt: number): number {
    return this.starts.parts.policy.lockedDiscoverWait(attempt)
  }

  /**
   * Tells the rest of the application who signs in, now and later. To be called once, when the event bus has its
   * handlers.
   */
  followRoot(): void {
    unawaited(
      this.starts.waitForRoot().then(root => this.#follow(root)),
      'following the connectivity',
    )
  }

  async close(): Promise<void> {
    this.starts.stop()
    const steps: [what: string, close: () => unknown][] = [
      ['account effects', () => this.#effects?.close()],
      ['analytics flush', () => this.#flush?.unsubscribe()],
      ['tarn-lumo-link probes', () => this.#probes?.close()],
      ['activation', () => this.#activation.unsubscribe()],
      ['root', () => this.starts.close()],
      ['cloud services', () => this.cloudServices.close()],
      ['playback relay', () => this.playbackRelay.close()],
    ]
    for (const [what, close] of steps) {
      try {
        await close()
      } catch (error) {
        logger.warning(`the ${what} did not close: ${errorNameOf(error)}`)
      }
    }
  }

  #follow(root: ConnectivityRoot): void {
    if (this.#effects || this.starts.isStopped) return
    this.#effects = new AccountEffects(root)
    const probes = new TarnLumoLinkProbes(root, this.cloudServices.send)
    this.#probes = probes
    this.#flush = flushWhenBackOnline(root.controller, () => {
      Analytics.flush()
      probes.flushEvents()
    })
  }
}

/** For something that the user does with the account; none when the connectivity doesn't start. */
export async function accountForUserOf({
  starts,
}: ConnectivityAppStart): Promise<ConnectivityAccount | undefined> {
  const noAccount = new Error('no root within the limit')
  try {
    return await starts.waitForRoot({ limit: 10_000, startAgain: true, atLimit: () => noAccount })
  } catch (error) {
    if (error === noAccount) return undefined
    throw error
  }
}

/** Logs out; later, when the connectivity hasn't started yet. */
export async function logOutOf({ starts }: ConnectivityAppStart): Promise<void> {
  const logOut = (root: ConnectivityRoot) =>
    new ConnectivityLogout(root, event => Analytics.report(event)).logout()
  if (starts.root) return logOut(starts.root)
  starts
    .waitForRoot({ startAgain: true })
    .then(logOut)
    .catch(error => logger.severe(`a logout that waited for the root failed: ${errorNameOf(error)}`))
}

/** Whether the storage of the phone has taken it. It may never answer: nobody waits longer than five seconds. */
const isWrittenInTime = (written: Promise<void>): Promise<boolean> =>
  withTimeout(
    written.then(() => true),
    5000,
  ).catch(() => false)

/** Resolves when what is chosen by now is stored, if that ends in time. */
export const choicesStored = ({ starts }: ConnectivityAppStart): Promise<boolean> =>
  isWrittenInTime(starts.controller.value.storeWritten)

/** Leaves the bound server, then goes on. */
export async function disconnectOf<T>(
  { starts }: ConnectivityAppStart,
  goOn: () => T | Promise<T>,
): Promise<T> {
  if (!(await isWrittenInTime(starts.unpair())))
    logger.warning('the store write of an unbind did not end in time')
  return goOn()
}

export const currentFactsOf = ({ port }: ConnectivityAppStart): Facts => port.read(facts => facts)
