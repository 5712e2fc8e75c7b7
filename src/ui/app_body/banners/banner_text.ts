import {
  type ScreenAnswer,
  sessionRevokedAt,
  showsPoorConnectivity,
} from '#src/connectivity/network/answers/screen_answer.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'
import type { S } from '#src/l10n/s.ts'
import { formatTimeAgoDetailed } from '#src/l10n/time_ago.ts'

/** What the banner has to say about the connection. */
export type BannerText =
  | 'offline'
  | 'offlineMode'
  | 'poorConnectivity'
  | 'cloudDown'
  | 'serverDown'
  | 'serverUnreachable'
  | 'backup'
  | 'libraryIssue'
  | 'unauthorized'
  | 'logInAgain'
  | 'connectToContinue'

/** Texts of one family take each other's place at once. */
export const familyOf = (text: BannerText | undefined): BannerText | undefined =>
  text === 'logInAgain' || text === 'connectToContinue' ? 'unauthorized' : text

/** The phone needs a while to find its way back after a time in the background; until then these would often be wrong. */
export const waitsAfterActivation = (text: BannerText): boolean =>
  !['offline', 'offlineMode', 'unauthorized'].includes(familyOf(text)!)

function serverTextOf({ connection: { cloudHint, discovered } }: Facts): BannerText | undefined {
  if (cloudHint === 'portForwarding') return undefined
  if (discovered?.loadStatus === 'backupInProgress') return 'backup'
  if (discovered?.loadStatus === 'databaseCorrupt') return 'libraryIssue'
  return cloudHint === 'notOnline' ? 'serverDown' : 'serverUnreachable'
}

/** `offersLogIn`: whoever was signed out elsewhere can log in from here. None while all is well. */
export function bannerTextOf(
  facts: Facts,
  answer: ScreenAnswer,
  offersLogIn: boolean,
): BannerText | undefined {
  const { offlineMode, poorLink, cloudReach } = facts.connection
  if (answer === 'offline') return offlineMode ? 'offlineMode' : 'offline'
  if (showsPoorConnectivity(answer, poorLink)) return 'poorConnectivity'
  if (answer === 'connected') return cloudReach === 'unreachable' ? 'cloudDown' : undefined
  if (answer === 'serverUnreachable') return serverTextOf(facts)
  if (answer !== 'unauthorized' && answer !== 'sessionExpired' && answer !== 'renewingSession')
    return undefined
  if (!offersLogIn) return 'unauthorized'
  return sessionRevokedAt(facts) ? 'logInAgain' : 'connectToContinue'
}

/** `lastSeen`: when the server last answered. */
export function bannerStringOf(s: S, text: BannerText, lastSeen: Date | undefined): string {
  switch (text) {
    case 'offline':
      return s.offline
    case 'offlineMode':
      return s.offlineModeEnabled
    case 'poorConnectivity':
      return s.poorConnectivity
    case 'cloudDown':
      return s.cloudServicesDown
    case 'serverDown':
      return lastSeen
        ? s.tarnServerLastSeenTimeAgo(formatTimeAgoDetailed(s, lastSeen))
        : s.tarnServerUnreachable
    case 'serverUnreachable':
      return s.tarnServerUnreachable
    case 'backup':
      return s.cantConnectToYourTarnServerBackupInProgress
    case 'libraryIssue':
      return s.cantConnectToYourTarnServerIssueLoadingLibrary
    case 'unauthorized':
      return s.unauthorized
    case 'logInAgain':
      return s.logInAgainToContinue
    case 'connectToContinue':
      return s.cantReachTarnServersConnectToTheInternetToContinue
  }
}
