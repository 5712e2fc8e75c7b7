import { S } from '#src/l10n/s.ts'
import { type CarConnection, signInErrorOf } from '../connection.ts'
import type { BrowseChildren } from './browse/browse_child.ts'
import { BrowseUriCodec } from './browse/browse_uri_codec.ts'
import { searchSignInNoticeFor, structuralRowFor } from './browse/notice_rows.ts'
import { rootTabsFor } from './browse/rows.ts'

// What a car is shown while there is no server's library: the tabs, and why they are empty.

export function childrenWithoutCore(mediaId: string, connection: CarConnection): BrowseChildren {
  const error = signInErrorOf(connection)
  const node = BrowseUriCodec.decode(mediaId)
  // The rows of a search say it themselves.
  if (error) return node?.type === 'search' ? { items: [] } : { items: [], error }
  if (node?.type === 'root') return { items: rootTabsFor(S.current) }
  const row = structuralRowFor(connection, mediaId)
  return { items: row ? [row] : [] }
}

export function resultsWithoutCore(query: string, connection: CarConnection): BrowseChildren {
  const notice = searchSignInNoticeFor(connection, query)
  return notice ? { items: [notice] } : { items: [], error: { code: 'connecting' } }
}
