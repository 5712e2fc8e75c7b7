/*
 * Turns the facts about connectivity into one named status, and a status into what a view shows
 * for it. `connectionStatusOf` lets `screenAnswer` judge the facts first and then refines that
 * answer with details of the connection, such as the state of the cloud or a hint from it.
 * `lookOf` finds the status in a constant table of dots and texts. Both are free of state, so the
 * same input gives the same result.
 */
import { screenAnswer, showsPoorConnectivity } from '#src/connectivity/network/answers/screen_answer.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'
import type { S } from '#src/l10n/s.ts'

/** How one leg of the way to the server is doing. */
export type ConnectionDot = 'connected' | 'notConnected' | 'connecting' | 'notApplicable'

interface Look {
  readonly phone: ConnectionDot
  readonly cloud: ConnectionDot
  readonly server: ConnectionDot
  /** Whether it says when the server last answered. */
  readonly hasLastSeen?: boolean
  /**
   * Texts are functions of the localisation, so the table can be built once and still follow the
   * language in use when a view is rendered.
   */
  readonly title?: (s: S) => string
  /** What helps. */
  readonly hint?: (s: S) => string
}

const notApplicable = { phone: 'notApplicable', cloud: 'notApplicable', server: 'notApplicable' } as const
const allConnected = { phone: 'connected', cloud: 'connected', server: 'connected' } as const
/**
 * Shared by the three statuses in which the cloud answers but the server doesn't; they differ only
 * in title and hint.
 */
const withoutServer = {
  phone: 'notConnected',
  cloud: 'connected',
  server: 'notConnected',
  hasLastSeen: true,
} as const

/** What there is to say about the way from the phone to its server. */
const connectionStatuses = {
  operational: { ...allConnected, title: s => s.connected },
  poorLink: { ...allConnected, title: s => s.poorConnectivity },
  cloudDown: {
    phone: 'notConnected',
    cloud: 'notConnected',
    server: 'notApplicable',
    hasLastSeen: true,
    title: s => s.cloudServicesDown,
    hint: s => s.tarnCloudServiceIsntResponding,
  },
  searching: {
    phone: 'connecting',
    cloud: 'connecting',
    server: 'connecting',
    hasLastSeen: true,
    title: s => s.searchingForYourTarnServer,
  },
  hardOffline: {
    phone: 'notApplicable',
    cloud: 'notConnected',
    server: 'notConnected',
    title: s => s.offline,
  },
  forceOffline: {
    ...notApplicable,
    title: s => s.offlineModeEnabled,
    hint: s => s.disableOfflineModeToReconnect,
  },
  coreDown: {
    ...withoutServer,
    title: s => s.tarnServerUnreachable,
    hint: s => s.checkThatYourTarnServerIsOnAndShowingReady,
  },
  coreUnreachable: {
    ...withoutServer,
    title: s => s.cantConnectToYourTarnServer,
    hint: s => s.tarnServerIsOnlineButLumoCantReachIt,
  },
  portForwarding: {
    ...withoutServer,
    title: s => s.portForwardingIssue,
    hint: s => s.checkLumoSettingsOnYourTarnServer,
  },
  poorConnectivity: {
    phone: 'notConnected',
    cloud: 'notConnected',
    server: 'notConnected',
    hasLastSeen: true,
    title: s => s.poorConnectivity,
    hint: s => s.cantConnectToTheCloudPleaseCheckYourInternetConnection,
  },
  unauthorized: { ...notApplicable, title: s => s.unauthorized },
  unpaired: { phone: 'notApplicable', cloud: 'connected', server: 'notApplicable' },
  signedOut: notApplicable,
} satisfies Record<string, Look>
/**
 * `satisfies` checks the entries without widening the keys, so the names of the statuses come from
 * the table itself. A new entry extends this type; a misspelt name elsewhere fails to compile.
 */
export type ConnectionStatus = keyof typeof connectionStatuses

/**
 * The declared return type is the wider `Look`, which lets a caller read `title`, `hint` or
 * `hasLastSeen` even from entries that lack them, such as `signedOut`.
 */
export const lookOf = (status: ConnectionStatus): Look => connectionStatuses[status]

export function connectionStatusOf(facts: Facts): ConnectionStatus {
  const { poorLink, cloudReach, cloudHint, offlineMode, discovered } = facts.connection
  const answer = screenAnswer(facts)
  const isCloudDown = cloudReach === 'unreachable'
  // This comes before the switch and so takes precedence over it. If it applies and the answer is
  // `connected`, the cloud decides: reachable gives `poorLink`, unreachable gives
  // `poorConnectivity`. With another answer it is `poorConnectivity` in either case.
  if (showsPoorConnectivity(answer, poorLink))
    return answer !== 'connected' || isCloudDown ? 'poorConnectivity' : 'poorLink'
  switch (answer) {
    case 'connected':
      return isCloudDown ? 'cloudDown' : 'operational'
    case 'connecting':
      return 'searching'
    case 'offline':
      return offlineMode ? 'forceOffline' : 'hardOffline'
    case 'serverUnreachable':
      if (cloudHint === 'notOnline') return 'coreDown'
      // A missing hint, or one that isn't named here, ends as `coreUnreachable`.
      return cloudHint === 'portForwarding' ? 'portForwarding' : 'coreUnreachable'
    case 'cloudUnreachable':
      return 'poorConnectivity'
    case 'unpaired':
      // A server that was discovered but isn't paired yet counts as still being searched for.
      return discovered ? 'searching' : 'unpaired'
    case 'loggedOut':
    case 'loggingIn':
      return 'signedOut'
    default:
      // Takes whatever answer has no case above. An answer added to `screenAnswer` later would end
      // up here without a compile error.
      return 'unauthorized'
  }
}
