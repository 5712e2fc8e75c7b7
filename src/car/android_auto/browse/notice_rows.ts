import { type CarConnection, signInErrorOf } from '../../connection.ts'
import { connectionNotice } from '../../connection_notice.ts'
import type { BrowseChild } from './browse_child.ts'
import { BrowseUriCodec } from './browse_uri_codec.ts'

// Whatever list the driver has opened, its first row tells when the library can't be had, and leads to the downloads.

const downloadsId = BrowseUriCodec.encode({ type: 'category', category: 'downloads' })

const words = {
  noCore: 'androidAutoNoTarnServer',
  connecting: 'androidAutoConnectingDownloadsAvailable',
} as const

/** None while the library can be had. `requestedId` is the list that it will stand in. */
export function structuralRowFor(connection: CarConnection, requestedId: string): BrowseChild | undefined {
  const notice = connectionNotice(connection, words, requestedId === downloadsId)
  if (!notice) return undefined
  const { title, subtitle, opensDownloads } = notice
  return {
    mediaId: opensDownloads ? downloadsId : requestedId,
    title,
    subtitle,
    isBrowsable: opensDownloads,
    isPlayable: false,
    icon: opensDownloads ? 'downloads' : undefined,
    childrenStyle: 'list',
    singleItemStyle: 'list',
  }
}

/** The rows below the structural one. One that leads nowhere becomes their heading where they have none. */
export function withStructuralRow(
  rows: readonly BrowseChild[],
  connection: CarConnection,
  requestedId: string,
): readonly BrowseChild[] {
  const structural = structuralRowFor(connection, requestedId)
  if (!structural) return rows
  if (!structural.isBrowsable && rows.length > 0 && rows.every(row => row.groupTitle === undefined))
    return rows.map(row => ({ ...row, groupTitle: structural.title }))
  return [structural, ...rows.filter(row => row.mediaId !== structural.mediaId)]
}

/** Stands in place of what a search would find, while nobody is signed in. */
export function searchSignInNoticeFor(connection: CarConnection, query: string): BrowseChild | undefined {
  const notice = signInErrorOf(connection) && connectionNotice(connection, words, false)
  if (!notice) return undefined
  const isTyped = query.trim() !== ''
  return {
    mediaId: BrowseUriCodec.encode({ type: 'search', query }),
    title: isTyped ? query : notice.title,
    subtitle: isTyped ? notice.title : undefined,
    isBrowsable: true,
    isPlayable: false,
    childrenStyle: 'list',
  }
}
