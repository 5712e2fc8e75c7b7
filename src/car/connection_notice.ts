import { type PlainMessage, S } from '#src/l10n/s.ts'
import { type CarConnection, isOffline } from './connection.ts'

/** Why the library can't be had, as the first row of a list says it. */
export interface ConnectionNotice {
  readonly title: string
  readonly subtitle?: string | undefined
  /** The row leads to what can be played all the same. */
  readonly opensDownloads: boolean
}

/** What each kind of car says in its own words. */
export interface NoticeWords {
  readonly noCore: PlainMessage
  /** Where the downloads are one tap away. */
  readonly connecting: PlainMessage
}

/** None while the library can be had. */
export function connectionNotice(
  connection: CarConnection,
  words: NoticeWords,
  isAmongDownloads: boolean,
): ConnectionNotice | undefined {
  const s = S.current
  if (connection === 'notSignedIn')
    return { title: s.pleaseLoginToUseLumo, subtitle: s.loginToYourTarnAccount, opensDownloads: false }
  if (connection === 'noCore') return { title: s[words.noCore], opensDownloads: false }
  if (connection === 'noProfile') return { title: s.noProfileSelected, opensDownloads: false }
  if (!isOffline(connection)) return undefined
  const isChosen = connection === 'chosenOffline'
  if (isAmongDownloads)
    return { title: isChosen ? s.lumoIsOffline : s.androidAutoConnecting, opensDownloads: false }
  return {
    title: s.downloads,
    subtitle: isChosen ? s.lumoIsOffline : s[words.connecting],
    opensDownloads: true,
  }
}
