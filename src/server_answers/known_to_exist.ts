import type { JsonObject } from '#common/json_records.ts'
import { anyOf, oneOf } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { LibraryItem, markedObjectIds } from '#src/database/marks.ts'
import { Profile } from '#src/database/profile.ts'
import { readPage, withoutBody } from '#src/database/stored_page.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import { readMetadata } from '#src/records/metadata.ts'
import type { ResponseFragment } from '#src/records/response_fragment.ts'
import { sortedIdsOf } from './library_page_fragments.ts'

// That there is nothing comes unsealed: anyone in the network can say so. What the library has comes sealed, with the
// synchronisations. Where the first denies the second, the phone keeps what it knows.

type Fragments = readonly ResponseFragment[]

/** Those of the objects that are in somebody's library or downloaded. */
export function knownToExist(objectIds: readonly string[], store: Store): ReadonlySet<string> {
  if (objectIds.length === 0) return new Set()
  const profileIds = store.box(Profile).query().values('profileId')
  const wanted = oneOf(objectIds)
  return new Set([
    ...inLibraryOf(profileIds, objectIds, store),
    ...store.box(DownloadableEntity).query({ objectId: wanted }).values('objectId'),
    ...store.box(TrackDownloadEntity).query({ trackId: wanted }).values('trackId'),
  ])
}

/** What of a page is to be kept under its key; none when it denies an album that is known to exist. */
export function believedPage(key: string, sent: Fragments, store: Store): Fragments | undefined {
  const [, page = '', question = ''] = /^\/pages\/(\w+)\/(\{.*)$/s.exec(key) ?? []
  if (page === 'album' || page === 'show') return believedAlbum(page, question, sent, store)
  if (/^(album|artist|track|composer|composition|genre)browser$/.test(page))
    return believedLists(key, JSON.parse(question).profileId, sent, store)
  return sent
}

/** Without these parts, nobody can open or play it. */
function believedAlbum(page: string, question: string, sent: Fragments, store: Store): Fragments | undefined {
  const vital = [`page.${page}.info`, `page.${page}.tracks`]
  const isDenial = ({ type = '', isEmpty }: ResponseFragment) =>
    type === 'page.not_found' || (isEmpty && vital.includes(type))
  const believed = sent.filter(part => !isDenial(part))
  if (vital.every(wanted => believed.some(({ type }) => type === wanted))) return believed
  return knownToExist([JSON.parse(question).albumId], store).size === 0 ? sent : undefined
}

/** The library in one order, or its genres. */
const isList = ({ type = '', isEmpty }: ResponseFragment) => !isEmpty && /\.items(\.sorted\..+)?$/.test(type)
const isDeniedList = ({ type = '', isEmpty }: ResponseFragment) =>
  isEmpty && /\.items(\.sorted\..+|\.filter)?$/.test(type)

/** A list that isn't even named is one that the server has no more. */
function believedLists(key: string, profileId: string, sent: Fragments, store: Store): Fragments {
  const hasLists = sent.some(isList)
  if (hasLists && !sent.some(isDeniedList)) return sent
  const stored = readPage(key, store)?.fragments ?? []
  if (!hasLists && !isStillInLibrary(stored.find(isList), profileId, store)) return sent
  // The bodies of long parts are there already.
  const known = stored.map(part => (part.entity?.apart ? withoutBody(part) : part))
  if (!hasLists) return known
  const listOf = (denied: ResponseFragment) =>
    [...sent, ...known].find(({ type, isEmpty }) => type === denied.type && !isEmpty)
  return sent.map(part => (isDeniedList(part) && listOf(part)) || part)
}

const askedAtOnce = 1000

/** Whether the profile still has something of what a list had. Genres don't tell what is theirs. */
function isStillInLibrary(list: ResponseFragment | undefined, profileId: string, store: Store): boolean {
  if (!list) return false
  if (list.type === 'page.genrebrowser.items') {
    const marks = anyOf<LibraryItem>({ profileId }, { profileId: undefined })
    return store.box(LibraryItem).query(marks, { limit: 1 }).count() > 0
  }
  const ids = idsIn(list)
  if (!list.type?.startsWith('page.artistbrowser.'))
    return someOf(ids, some => inLibraryOf([profileId], some, store).length > 0)
  // Artists are marked for single tracks, too, but listed only for their albums.
  const artistIds = new Set(ids)
  const marked = [undefined, profileId].flatMap(id => markedObjectIds(store.box(LibraryItem), id))
  return someOf(marked, some => haveAlbumBy(artistIds, some, store))
}

/** Whether it is so for a part of them. */
function someOf(ids: readonly string[], isSo: (some: readonly string[]) => boolean): boolean {
  for (let start = 0; start < ids.length; start += askedAtOnce)
    if (isSo(ids.slice(start, start + askedAtOnce))) return true
  return false
}

function haveAlbumBy(artistIds: ReadonlySet<string>, objectIds: readonly string[], store: Store): boolean {
  const notTracks = { objectId: oneOf(objectIds), trackAlbumId: undefined }
  const mainArtists = store
    .box(CoreObjectState)
    .query(notTracks)
    .find()
    .flatMap(({ metadata }) => readMetadata('album', metadata)?.mainArtists ?? [])
  return mainArtists.some(({ artistId }) => artistIds.has(artistId))
}

/** None of a list that nobody can read. */
function idsIn(list: ResponseFragment): readonly string[] {
  try {
    return sortedIdsOf(list.jsonData as JsonObject)
  } catch {
    return []
  }
}

/** Those that one of the profiles has, or everybody. */
function inLibraryOf(profileIds: readonly string[], objectIds: readonly string[], store: Store): string[] {
  const marks = new Map(
    [undefined, ...profileIds].flatMap(profileId =>
      objectIds.map(objectId => [new LibraryItem({ objectId, profileId }).key, objectId]),
    ),
  )
  const key = oneOf([...marks.keys()])
  const found = store.box(LibraryItem).query({ key }).values('key')
  return found.map(key => marks.get(key)!)
}
