/*
 * Turns a finished probe, or one that got no pass, into a flat record for analytics. Small
 * functions map one part each to camel case columns; the two exported readers merge these and pass
 * them through `nameColumns`, which drops undefined values and empty lists and adds the probe_
 * prefix in snake case. A mapper can therefore return undefined for whatever it doesn't know. On
 * the way, interface names, failure texts, public addresses and the relay's URL are cut down to
 * what may be told. Nothing here keeps state.
 */
import { snakeCaseOf } from '#common/json_records.ts'
import type { AnalyticsProperties } from '#src/analytics/analytics_event.ts'
import {
  type NetworkTransport,
  networkTransports,
  type PhoneNetwork,
  typeOfNetwork,
  usesVpn,
} from '#src/connectivity/phone_network/phone_network.ts'
import { interfaceKindOf, readStandardInterfaceName } from './interface_names.ts'
import type { NetworkReport, PathSummary, ProbeFailure, ProbeResult, SpeedTest } from './link_answers.ts'
import { parseHostPort } from './network_key.ts'
import type { ProbeTrigger } from './probe_switches.ts'
import type { RelayPassFailure } from './relay_pass_client.ts'
import { scrubFailureText } from './scrub_failure_text.ts'

/**
 * The members of these three types are sent as they stand, so renaming one changes the reported
 * values.
 */
export type ProbeAppState = 'foreground' | 'background_playing' | 'background'
/** How the phone reaches the server without the remote link. */
export type UsualConnection = 'local' | 'port_forwarding' | 'none'
/** What the server's public endpoints have answered. */
export type PortForwarding = 'works' | 'fails' | 'not_tried' | 'none'

/** Under which circumstances the remote link was probed, or was to be. */
export interface ProbeCheckFacts {
  readonly network: PhoneNetwork
  readonly linkVersion: string
  /**
   * Has to be an absolute URL: `checkColumns` parses it, and the URL constructor throws on
   * anything else, which would lose the whole record.
   */
  readonly relayUrl: string
  readonly trigger: ProbeTrigger
  readonly appState: ProbeAppState
  /**
   * Undefined means not known and leaves the property out, while 'none' is an answer of its own
   * and is sent.
   */
  readonly usualConnection: UsualConnection | undefined
  readonly portForwarding: PortForwarding
  /** The result of the server's last port test, as the cloud has it. */
  readonly lookupPortTest: string | undefined
}

export interface ProbeFacts {
  readonly result: ProbeResult
  readonly check: ProbeCheckFacts
}

/** Of a probe that had no pass for the relay. */
export interface NoPassFacts {
  readonly probeId: string
  /**
   * Sent unchanged as probe_no_pass_reason.
   */
  readonly failure: RelayPassFailure
  /** Of the answer, if there was one. */
  readonly status: number | undefined
  readonly check: ProbeCheckFacts
}

/** What the maker is told of a probe. */
export const readProbeProperties = ({ result, check }: ProbeFacts): AnalyticsProperties =>
  nameColumns({
    id: result.probeId,
    version: result.version,
    result: result.outcome,
    incomplete: result.incomplete,
    waitMs: result.windowMs,
    tarnLumoLinkRelayMs: result.tarnLumoLinkRelayMs,
    connectMs: result.connectMs,
    welcomeMs: result.welcomeMs,
    endedEarlyReason: result.endedEarly?.token || undefined,
    networkChanged: result.networkChanged,
    ...pathColumns(result.paths),
    ...speedColumns(result.speedTest),
    ...(result.failure && failureColumns(result.failure)),
    ...(result.network && networkColumns(result.network)),
    ...checkColumns(check),
  })

/** What the maker is told when there was no pass. */
export const readNoPassProperties = ({ probeId, failure, status, check }: NoPassFacts): AnalyticsProperties =>
  nameColumns({
    id: probeId,
    result: 'no_pass',
    noPassReason: failure,
    noPassStatus: status,
    ...checkColumns(check),
  })

/** Leaves out what isn't known. */
const nameColumns = (columns: AnalyticsProperties): AnalyticsProperties =>
  Object.fromEntries(
    Object.entries(columns)
      .filter(([, value]) => value !== undefined && !(Array.isArray(value) && value.length === 0))
      .map(([column, value]) => [`probe_${snakeCaseOf(column)}`, value]),
  )

/**
 * The columns are listed one by one instead of spreading the summary, so a field added to it isn't
 * sent until it is named here. The interface is taken out first because its raw name must not go
 * out: wlan0 is told as it is, for a made-up name the standard name is missing, but its kind is
 * told in both cases.
 */
const pathColumns = ({ directInterface, ...paths }: PathSummary): AnalyticsProperties => ({
  directMs: paths.directMs,
  directFamily: paths.directFamily,
  directKind: paths.directKind?.token,
  directClass: paths.directClass,
  directInterface: directInterface ? readStandardInterfaceName(directInterface) : undefined,
  directInterfaceKind: directInterface ? interfaceKindOf(directInterface) : undefined,
  directTunnel: paths.directTunnel,
  directAtEnd: paths.directAtEnd,
  directRttMs: paths.directRttMs,
  tarnLumoLinkRelayRttMs: paths.tarnLumoLinkRelayRttMs,
  pathKinds: paths.pathKinds,
  pathAtMs: paths.pathAtMs,
  pathChanges: paths.pathChanges,
})

function speedColumns(test: SpeedTest): AnalyticsProperties {
  // Sent for every state, also for a test that was not asked for.
  const speedState = test.state
  // A refusal has a plain string as its reason, a failed run an object whose token is sent. They
  // can't share one line.
  if (test.state === 'refused') return { speedState, speedReason: test.reason }
  // Past this line the state is done or failed, the two that carry the numbers of a run. A failed
  // run tells what it got through before it ended.
  if (test.state !== 'done' && test.state !== 'failed') return { speedState }
  return {
    speedState,
    speedReason: test.state === 'failed' ? test.reason.token : undefined,
    speedBytes: test.bytes,
    speedFirstByteMs: test.firstByteMs,
    speedTransferMs: test.transferMs,
    speedDirectBytes: test.directBytes,
    speedTarnLumoLinkRelayBytes: test.tarnLumoLinkRelayBytes,
  }
}

function failureColumns(failure: ProbeFailure): AnalyticsProperties {
  const { kind } = failure
  // This kind is explained by the two versions the core accepts, so it has no reason text.
  if (kind === 'version_mismatch')
    return { failure: kind, coreVersionMin: failure.coreMin, coreVersionMax: failure.coreMax }
  return { failure: kind, failureReason: scrubFailureText(textOf(failure)) || undefined }
}

function textOf(failure: ProbeFailure): string {
  // Has to come before the general look at `reason`: here that is an object with a token, below it
  // is a string.
  if (failure.kind === 'closed') return failure.reason.token
  if ('text' in failure) return failure.text
  // A kind without any text, such as core_busy, gives an empty string, which the caller turns into
  // no reason.
  return 'reason' in failure ? failure.reason : ''
}

function networkColumns({ router, localAddrs, ...report }: NetworkReport): AnalyticsProperties {
  const [publicV4, publicV6] = [parseHostPort(report.publicV4), parseHostPort(report.publicV6)]
  // The lists of local addresses have one entry per address in the same order, so entry 1 of each
  // speaks of the same interface. A name that may not be told becomes an empty string rather than
  // being skipped, which would shift the later ones. Without a router its three columns are
  // undefined and fall away.
  return {
    udpV4: report.udpV4,
    udpV6: report.udpV6,
    hasPublicV4: publicV4 !== undefined,
    publicV4Port: publicV4?.port,
    hasPublicV6: publicV6 !== undefined,
    publicV6Port: publicV6?.port,
    captivePortal: report.captivePortal,
    symmetricNat: report.symmetricNat,
    keepsPort: report.keepsPort,
    // These four go side by side.
    localAddrClasses: localAddrs.map(address => address.class),
    localAddrInterfaces: localAddrs.map(address => readStandardInterfaceName(address.interface) ?? ''),
    localAddrKinds: localAddrs.map(address => interfaceKindOf(address.interface)),
    localAddrDefaultRoutes: localAddrs.map(address => address.defaultRoute),
    routerUpnp: router?.upnp,
    routerPcp: router?.pcp,
    routerNatPmp: router?.natPmp,
  }
}

/**
 * Renames cellular and passes the other transports through, so that the type and the list of
 * transports use the same words.
 */
const networkName = <Name extends NetworkTransport>(name: Name) => (name === 'cellular' ? 'mobile' : name)

function checkColumns({ network, ...check }: ProbeCheckFacts): AnalyticsProperties {
  // Both can be missing. Without transports the list below is empty and is dropped; without
  // cellular data the operator, SIM and roaming columns are.
  const { transports, cellular } = network
  const type = typeOfNetwork(network)
  // A type of 'none' is treated like an unknown one and gives no column. Filtering the fixed list
  // of transports, instead of spreading the set, gives the same order for the same transports: a
  // set of vpn and cellular is told as mobile, vpn.
  return {
    networkType: type === undefined || type === 'none' ? undefined : networkName(type),
    networkTransports: networkTransports.filter(name => transports?.has(name)).map(networkName),
    vpn: usesVpn(network),
    networkOperatorName: cellular?.network.name,
    networkOperatorMcc: cellular?.network.mcc,
    networkOperatorMnc: cellular?.network.mnc,
    simOperatorName: cellular?.sim.name,
    simOperatorMcc: cellular?.sim.mcc,
    simOperatorMnc: cellular?.sim.mnc,
    roaming: cellular?.roaming,
    tarnLumoLinkVersion: check.linkVersion,
    tarnLumoLinkRelay: new URL(check.relayUrl).hostname,
    trigger: check.trigger,
    appState: check.appState,
    usualConnection: check.usualConnection,
    portForwarding: check.portForwarding,
    lookupPortTest: check.lookupPortTest,
  }
}
