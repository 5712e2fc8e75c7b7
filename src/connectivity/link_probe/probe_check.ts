/*
 * Runs one check per trigger: it gathers what would be probed, asks for a relay pass, probes, and
 * reports the findings. `#readTarget` ends the check early when a condition isn't met; otherwise
 * its snapshot is handed through the later steps. Since the app may close or the account may
 * change during any wait, these steps look again before they go on. Two memories hold back
 * repeats: the stored history of probes, and a list of missing passes that lives only as long as
 * the object.
 */
import { clock } from '#common/clock.ts'
import { isEqual } from '#common/equality.ts'
import type { AnalyticsProperties } from '#src/analytics/analytics_event.ts'
import type { ServerBinding } from '#src/connectivity/network/binding/server_binding.ts'
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import {
  parseStoredTarnLumoLinkAddress,
  type TarnLumoLinkAddress,
} from '#src/connectivity/network/discovery/link_address.ts'
import type { AppSnapshot, ConnectivitySnapshot } from '#src/connectivity/network/facts.ts'
import { isSessionValid } from '#src/connectivity/network/predicates.ts'
import type { HelloRecord } from '#src/connectivity/network/probing/hello_record.ts'
import { type PhoneNetwork, typeOfNetwork } from '#src/connectivity/phone_network/phone_network.ts'
import { readPhoneNetwork } from '#src/connectivity/phone_network/read_phone_network.ts'
import type { ProbeResult } from './link_answers.ts'
import { type NetworkKey, networkKeyOf } from './network_key.ts'
import { createRandomId } from './probe_diagnostic_ids.ts'
import { probeLogger } from './probe_logger.ts'
import { isProbeDue, isSpeedTestDue, type ProbeKey, type ProbeMemory, withProbe } from './probe_memory.ts'
import {
  type ProbeAppState,
  type ProbeCheckFacts,
  readNoPassProperties,
  readProbeProperties,
} from './probe_properties.ts'
import {
  type ProbeTrigger,
  readTarnLumoLinkProbeBit,
  readTarnLumoLinkProbeSwitches,
} from './probe_switches.ts'
import type { RelayPassMissing, TarnLumoLinkRelayPassClient } from './relay_pass_client.ts'
import { readLookupPortTest, readPortForwarding, readUsualConnection } from './server_paths.ts'
import type { TarnLumoLink } from './tarn_lumo_link.ts'

/**
 * Measured on `clock.elapsed()`, so a change of the time of day neither shortens nor lengthens it.
 */
const noPassGap = 3_600_000
const probeLimit = 25_000

/** What one probe of the remote link has found. */
export interface TarnLumoLinkProbeRecord {
  readonly properties: AnalyticsProperties
  readonly serverId: string
  readonly at: Date
}

export interface ProbeParts {
  readonly controller: Pick<ConnectivityCubit, 'state' | 'stream'>
  readonly helloRecord: HelloRecord
  readonly memory: ProbeMemory
  readonly passClient: Pick<TarnLumoLinkRelayPassClient, 'requestPass'>
  readonly report: (record: TarnLumoLinkProbeRecord) => void
  readonly link: Pick<typeof TarnLumoLink, 'version' | 'createDeviceKey' | 'findPublicAddress' | 'probe'>
}

/** What is to be probed, as it was when the check began. */
interface ProbeTarget {
  /** Who is signed in. */
  readonly account: string
  readonly binding: ServerBinding
  readonly connection: ConnectivitySnapshot
  readonly address: TarnLumoLinkAddress
  readonly network: PhoneNetwork
  readonly key: ProbeKey
  readonly trigger: ProbeTrigger
  readonly appState: ProbeAppState
}

/**
 * Returns undefined so that a caller can log the reason and leave in one statement.
 */
function skip(reason: string): undefined {
  probeLogger.fine(`no tarn-lumo-link probe: ${reason}`)
}

/**
 * The foreground wins: an app that plays while it is in front counts as `foreground`.
 */
const appStateOf = ({ foreground, playing }: AppSnapshot): ProbeAppState =>
  foreground ? 'foreground' : playing ? 'background_playing' : 'background'

/** Decides whether the server is to be probed from the phone's present network, and does it. */
export class ProbeCheck {
  readonly #parts: ProbeParts
  /**
   * Serves two ends: its signal is handed to the running probe, and its aborted state tells the
   * steps between waits to give up. It can't be reset, so a closed check stays closed.
   */
  readonly #stop = new AbortController()
  /** When a pass was missing, on the clock that only grows. */
  #noPasses: readonly { key: ProbeKey; at: number }[] = []

  constructor(parts: ProbeParts) {
    this.#parts = parts
  }

  async run(trigger: ProbeTrigger): Promise<void> {
    if (this.#isStopped) return
    const target = await this.#readTarget(trigger)
    if (target && !this.#isStopped) await this.#probe(target)
  }

  /** Also ends a probe under way. */
  close(): void {
    this.#stop.abort()
  }

  get #isStopped(): boolean {
    return this.#stop.signal.aborted
  }

  /**
   * The flag, the session and the binding are looked at first, as they need no waiting. The facts
   * are read once, before the first wait, so account, binding and connection belong to the same
   * moment.
   */
  async #readTarget(trigger: ProbeTrigger): Promise<ProbeTarget | undefined> {
    const { controller, memory } = this.#parts
    if (!readTarnLumoLinkProbeBit()) return skip('the flag is off')
    const facts = controller.state
    const { connection, app } = facts
    const account = isSessionValid(facts) ? facts.session.account?.userId : undefined
    if (account === undefined) return skip('no session works')
    const { binding } = connection
    if (!binding) return skip('no server is bound')
    const stored = parseStoredTarnLumoLinkAddress(binding.record)
    // Also true when no address could be read, since undefined differs from the id. An address
    // stored for another server is not used.
    if (stored?.coreId !== binding.coreId) return skip('the server has no tarn-lumo-link address')
    const { address } = stored
    const network = await readPhoneNetwork()
    if (this.#isStopped) return undefined
    const networkKey = await this.#readNetworkKey(network, address)
    if (!networkKey) return skip('the phone has no network')
    const key = { serverId: binding.coreId, network: networkKey }
    // The history can be asked only now, because its key includes the network, which takes the
    // public address to tell.
    if (!isProbeDue(memory.readHistory(), key, clock.now()))
      return skip('the server and the network have a probe')
    if (this.#isInNoPassGap(key)) return skip('the server and the network had no pass')
    return { account, binding, connection, address, network, key, trigger, appState: appStateOf(app) }
  }

  async #readNetworkKey(
    network: PhoneNetwork,
    { relayUrl }: TarnLumoLinkAddress,
  ): Promise<NetworkKey | undefined> {
    // An unknown type is treated like `none`. Leaving here spares the request for the public
    // address, which would need a network.
    if ((typeOfNetwork(network) ?? 'none') === 'none') return undefined
    return networkKeyOf(network, await this.#parts.link.findPublicAddress(relayUrl))
  }

  /**
   * Drops the old entries at each call, which keeps the list short: one from 0 still counts at
   * 3,599,999 and is gone at 3,600,000. Keys are compared by content, as each check builds a new
   * object.
   */
  #isInNoPassGap(key: ProbeKey): boolean {
    this.#noPasses = this.#noPasses.filter(({ at }) => clock.elapsed() - at < noPassGap)
    return this.#noPasses.some(noPass => isEqual(noPass.key, key))
  }

  /**
   * Compares the account of the snapshot with the present one, so that a probe begun for one user
   * is not carried on or reported for another. A session that is no longer valid counts as a
   * change.
   */
  #holdsAccount({ account }: ProbeTarget): boolean {
    const { state } = this.#parts.controller
    const isHeld = isSessionValid(state) && state.session.account?.userId === account
    if (!isHeld) skip('the account changed')
    return isHeld
  }

  async #probe(target: ProbeTarget): Promise<void> {
    if (!this.#holdsAccount(target)) return
    const { link, passClient, memory } = this.#parts
    // The two belong together: the pass is requested for this `endpointId`, and the probe must run
    // with the `secretKey` of the same pair.
    const { secretKey, endpointId } = link.createDeviceKey()
    const answer = await passClient.requestPass(endpointId)
    if (answer.pass === undefined) {
      skip('no tarn-lumo-link relay pass')
      return this.#reportNoPass(target, answer)
    }
    // The request for the pass may have taken a while, so both conditions are checked again before
    // the probe starts.
    if (this.#isStopped || !this.#holdsAccount(target)) return
    const { address } = target
    const result = await link.probe(
      {
        secretKey,
        coreEndpointId: address.endpointId,
        tarnLumoLinkRelayUrl: address.relayUrl,
        tarnLumoLinkRelayPass: answer.pass,
        speedTest:
          readTarnLumoLinkProbeSwitches().speedTestEnabled &&
          isSpeedTestDue(memory.readLastSpeedTest(), clock.now()),
        deadline: probeLimit,
      },
      this.#stop.signal,
    )
    await this.#finishProbe(target, result)
  }

  async #finishProbe(target: ProbeTarget, result: ProbeResult): Promise<void> {
    const { memory } = this.#parts
    const endedAt = new Date(clock.now())
    const { state } = result.speedTest
    // Comes before the check below on purpose: a speed test that ran counts towards the next one's
    // due time even if its result is dropped. In the other states none ran, and the stored time
    // stays.
    if (state === 'done' || state === 'failed') await memory.writeLastSpeedTest(endedAt)
    if (this.#isStopped || !this.#holdsAccount(target)) return
    probeLogger.info(`a tarn-lumo-link probe ended: ${result.outcome}, trigger ${target.trigger}`)
    // An incomplete probe is reported as well; it is only kept out of the history, so it doesn't
    // hold back the next one.
    this.#report(target, readProbeProperties({ result, check: this.#readCheckFacts(target) }))
    // Otherwise the next reason to probe is taken.
    if (result.outcome !== 'incomplete' && !result.networkChanged)
      await memory.writeHistory(withProbe(memory.readHistory(), { key: target.key, endedAt }))
  }

  /**
   * Without a `failure` nothing is reported and no gap begins, so the next trigger may ask for a
   * pass again.
   */
  #reportNoPass(target: ProbeTarget, { failure, status }: RelayPassMissing): void {
    if (!failure || this.#isStopped || !this.#holdsAccount(target)) return
    this.#noPasses = [...this.#noPasses, { key: target.key, at: clock.elapsed() }]
    const check = this.#readCheckFacts(target)
    this.#report(target, readNoPassProperties({ probeId: createRandomId(), failure, status, check }))
  }

  #report({ binding }: ProbeTarget, properties: AnalyticsProperties): void {
    this.#parts.report({ properties, serverId: binding.coreId, at: new Date(clock.now()) })
  }

  #readCheckFacts({ binding, address, ...target }: ProbeTarget): ProbeCheckFacts {
    const { controller, helloRecord, link } = this.#parts
    // It may have changed since, unless another server was chosen.
    const present = controller.state.connection
    // If server A was probed and A is still bound, the present facts are used, which may be richer
    // after the probe. If B or nothing is bound by now, the snapshot from the start of the check
    // is used, so that facts of B are never told of A.
    const connection = present.binding?.coreId === binding.coreId ? present : target.connection
    const server = connection.binding ?? binding
    return {
      network: target.network,
      linkVersion: link.version,
      relayUrl: address.relayUrl,
      trigger: target.trigger,
      appState: target.appState,
      usualConnection: readUsualConnection(connection),
      portForwarding: readPortForwarding(server, helloRecord),
      lookupPortTest: readLookupPortTest(server),
    }
  }
}
