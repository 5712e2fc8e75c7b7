import type { PlainMessage, S } from '#src/l10n/s.ts'
import type { CarConnection } from '../../connection.ts'
import type { BrowseChild } from './browse_child.ts'
import { BrowseUriCodec } from './browse_uri_codec.ts'

// Whatever list the driver has opened, its first row tells when the library can't be had, and leads to the downloads.

const downloadsId = BrowseUriCodec.encode({ type: 'category', category: 'downloads' })

const signInTexts: Readonly<Partial<Record<CarConnection, PlainMessage>>> = {
  notSignedIn: 'pleaseLoginToUseLumo',
  noCore: 'androidAutoNoTarnServer',
  noProfile: 'noProfileSelected',
}

/** In the list of downloads, and as the second line of the row that leads there from all others. */
const offlineTexts: Readonly<
  Partial<Record<CarConnection, { readonly here: PlainMessage; readonly elsewhere: PlainMessage }>>
> = {
  connecting: { here: 'androidAutoConnecting', elsewhere: 'androidAutoConnectingDownloadsAvailable' },
  chosenOffline: { here: 'lumoIsOffline', elsewhere: 'lumoIsOffline' },
}

/** None while the library can be had. `requestedId` is the list that it will stand in. */
export function structuralRowFor(
  connection: CarConnection,
  requestedId: string,
  s: S,
): BrowseChild | undefined {
  const looks = { isPlayable: false, childrenStyle: 'list', singleItemStyle: 'list' } as const
  const signIn = signInTexts[connection]
  if (signIn) {
    const subtitle = connection === 'notSignedIn' ? s.loginToYourTarnAccount : undefined
    return { mediaId: requestedId, title: s[signIn], subtitle, isBrowsable: false, ...looks }
  }
  const texts = offlineTexts[connection]
  if (!texts) return undefined
  if (requestedId === downloadsId)
    return { mediaId: requestedId, title: s[texts.here], isBrowsable: false, ...looks }
  return {
    mediaId: downloadsId,
    title: s.downloads,
    subtitle: s[texts.elsewhere],
    isBrowsable: true,
    icon: 'downloads',
    ...looks,
  }
}

/** The rows below the structural one. One that leads nowhere becomes their heading where they have none. */
export function withStructuralRow(
  rows: readonly BrowseChild[],
  connection: CarConnection,
  requestedId: string,
  s: S,
): readonly BrowseChild[] {
  const structural = structuralRowFor(connection, requestedId, s)
  if (!structural) return rows
  if (!structural.isBrowsable && rows.length > 0 && rows.every(row => row.groupTitle === undefined))
    return rows.map(row => ({ ...row, groupTitle: structural.title }))
  return [structural, ...rows.filter(row => row.mediaId !== structural.mediaId)]
}

/** Stands in place of what a search would find, while nobody is signed in. */
export function searchSignInNoticeFor(
  connection: CarConnection,
  query: string,
  s: S,
): BrowseChild | undefined {
  const message = signInTexts[connection]
  if (!message) return undefined
  const isTyped = query.trim() !== ''
  return {
    mediaId: BrowseUriCodec.encode({ type: 'search', query }),
    title: isTyped ? query : s[message],
    subtitle: isTyped ? s[message] : undefined,
    isBrowsable: true,
    isPlayable: false,
    childrenStyle: 'list',
  }
}
