import { toJson } from '#common/json_records.ts'
import type { Store } from '#platform/object_store/store.ts'
import type { PendingMutation } from '#src/database/pending_mutation.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { TagData } from '#src/database/tag_data.ts'
import { StoredPlaylists } from '#src/library/playlists/stored_playlists.ts'
import { StoredTags } from '#src/library/tags/stored_tags.ts'
import { stackOf } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { RecentMutationType } from '#src/records/edits/recent_mutation_type.ts'
import { Genre } from '#src/records/genre_records.ts'
import { Station } from '#src/records/live_radio.ts'
import { Recent } from '#src/server_answers/recent.ts'

type Subject = Omit<Recent, 'recentId' | 'time' | 'type' | 'profileId' | 'count'>

/** What a recent is about, the first that it has. */
const subjects: readonly [objectType: keyof Subject, idOf: (recent: Recent) => string | undefined][] = [
  ['text', ({ text }) => text],
  ['track', ({ track }) => track?.trackId],
  ['album', ({ album }) => album?.albumId],
  ['artist', ({ artist }) => artist?.artistId],
  ['composition', ({ composition }) => composition?.compositionId],
  ['tag', ({ tag }) => tag?.tagId],
  ['playlist', ({ playlist }) => playlist?.playlistId],
  ['station', ({ station }) => station?.stationId],
  ['genre', ({ genre }) => genre?.name],
]
/** The word for it, and how its id is found. */
export const subjectOf = (recent: Recent) => subjects.find(([objectType]) => recent[objectType] !== undefined)

/** None for a recent that is about nothing, of which the log is told. */
export function recentObjectType(recent: Recent): keyof Subject | undefined {
  const objectType = subjectOf(recent)?.[0]
  if (!objectType) {
    const json = JSON.stringify(toJson(Recent, recent))
    Loggers.general.warning(`bad recent, unknown type: ${json}\n ${stackOf(new Error())}`)
  }
  return objectType
}

/** Two recents that share one of these name the same. */
export function dedupeKeys(recent: Recent): string[] {
  const key = subjectOf(recent)?.[1](recent)
  if (key === undefined) throw new Error('invalid pending recent mutation: no object')
  return recent.text === undefined && recent.track && recent.album ? [key, recent.album.albumId] : [key]
}

/** The same thing in the same list, whenever it was. */
export function isSameRecent(a: Recent, b: Recent): boolean {
  const [objectType, idOf] = subjectOf(a) ?? []
  if (!idOf || a.type !== b.type || a.profileId !== b.profileId) return false
  return subjectOf(b)?.[0] === objectType && idOf(a) === idOf(b)
}

function subjectOfMutation({ text, objectType, objectId, ...edit }: PendingMutation, store: Store): Subject {
  if (text !== undefined) return { text }
  switch (objectType) {
    case 'album':
      return { album: { albumId: objectId } }
    case 'track':
      return { track: { trackId: objectId } }
    case 'artist':
      return { artist: { artistId: objectId } }
    case 'composition':
      return { composition: { compositionId: objectId } }
    case 'genre':
      return { genre: Genre.parse({ name: objectId, localizedName: edit.localizedName }) }
    case 'station':
      return { station: Station.parse(edit.extraData) }
    case 'tag':
      return { tag: StoredTags.get(objectId, store.box(TagData)) }
    case 'playlist':
      return { playlist: StoredPlaylists.get(objectId, store.box(PlaylistData)) }
    default:
      return {}
  }
}

/** What the server will make of an edit that it hasn't heard of. */
export function recentFromMutation(edit: PendingMutation, store: Store): Recent {
  const { objectId: recentId, timestamp: time, profileId, mutationType, type } = edit
  // Everybody sees what was added, and only albums are listed so.
  if (mutationType === 'addToLibrary') {
    return { recentId, time, type: 'add_to_library', count: 1, album: { albumId: recentId } }
  }
  const subject = subjectOfMutation(edit, store)
  if (Object.values(subject).every(value => value === undefined)) {
    throw new Error('invalid pending recent mutation: no object')
  }
  if (!type) throw new Error('invalid pending recent mutation: no type')
  return { recentId, time, type: RecentMutationType.encode(type), profileId, count: 1, ...subject }
}
