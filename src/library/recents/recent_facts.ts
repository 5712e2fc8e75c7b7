/*
 * Works out what a recent is about, and from that whether two recents are the same, which keys
 * mark repeats in a list, and which recent an edit still waiting on the phone amounts to. It all
 * rests on one table, whose entries can read a subject's id from a recent and build the subject
 * from an edit. The order of that table decides when a recent carries several subjects. The store
 * is consulted only to look up tags and playlists.
 */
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
import type { ListedObjectType } from '#src/records/model_object_type.ts'
import { Recent } from '#src/server_answers/recent.ts'

export type Subject = Omit<Recent, 'recentId' | 'time' | 'type' | 'profileId' | 'count'>

interface SubjectKind {
  /**
   * None means that the subject is of another kind, and the search goes on to the next entry.
   */
  idOf(subject: Subject): string | undefined
  /**
   * The field it sets may hold nothing, as for a tag that isn't stored; `recentFromMutation`
   * refuses such a subject.
   */
  ofEdit(edit: PendingMutation, store: Store): Subject
}

/** What a recent can be about; the first that it has counts. */
const subjects: { readonly [Type in ListedObjectType | 'text']: SubjectKind } = {
  text: {
    idOf: ({ text }) => text,
    ofEdit: ({ text }) => ({ text }),
  },
  track: {
    // Ahead of the album, so a recent with track "t" and album "a" is about "t".
    idOf: ({ track }) => track?.trackId,
    ofEdit: ({ objectId }) => ({ track: { trackId: objectId } }),
  },
  album: {
    idOf: ({ album }) => album?.albumId,
    ofEdit: ({ objectId }) => ({ album: { albumId: objectId } }),
  },
  artist: {
    idOf: ({ artist }) => artist?.artistId,
    ofEdit: ({ objectId }) => ({ artist: { artistId: objectId } }),
  },
  composition: {
    idOf: ({ composition }) => composition?.compositionId,
    ofEdit: ({ objectId }) => ({ composition: { compositionId: objectId } }),
  },
  tag: {
    idOf: ({ tag }) => tag?.tagId,
    ofEdit: ({ objectId }, store) => ({ tag: StoredTags.get(objectId, store.box(TagData)) }),
  },
  playlist: {
    idOf: ({ playlist }) => playlist?.playlistId,
    ofEdit: ({ objectId }, store) => ({ playlist: StoredPlaylists.get(objectId, store.box(PlaylistData)) }),
  },
  station: {
    idOf: ({ station }) => station?.stationId,
    // Throws when the extra data doesn't describe a station.
    ofEdit: ({ extraData }) => ({ station: Station.parse(extraData) }),
  },
  genre: {
    idOf: ({ genre }) => genre?.name,
    // A genre has no id but its name, so the edit carries the name as its object id.
    ofEdit: ({ objectId: name, localizedName }) => ({ genre: Genre.parse({ name, localizedName }) }),
  },
}
type SubjectType = keyof typeof subjects
/**
 * Keys come in the order in which the table lists them, which makes that order the precedence.
 * Moving an entry changes what recents are about.
 */
const subjectTypes = Object.keys(subjects) as SubjectType[]

/** What a recent or the result of a search is about. A text that was searched for is its own id. */
export function subjectOf(subject: Subject): { objectType: SubjectType; objectId: string } | undefined {
  for (const objectType of subjectTypes) {
    const objectId = subjects[objectType].idOf(subject)
    if (objectId !== undefined) return { objectType, objectId }
  }
  return undefined
}

/** None for a recent that is about nothing, of which the log is told. */
export function recentObjectType(recent: Recent): SubjectType | undefined {
  const objectType = subjectOf(recent)?.objectType
  if (!objectType) {
    const json = JSON.stringify(toJson(Recent, recent))
    // The error is never thrown; it only lends its stack, to show who asked.
    Loggers.general.warning(`bad recent, unknown type: ${json}\n ${stackOf(new Error())}`)
  }
  return objectType
}

/** Two recents that share one of these name the same. */
export function dedupeKeys(recent: Recent): string[] {
  const key = subjectOf(recent)?.objectId
  if (key === undefined) throw new Error('invalid pending recent mutation: no object')
  // A track also goes by its album: track "t" of album "a" gives "t" and "a", so an older recent
  // of album "a" counts as a repeat.
  return recent.text === undefined && recent.track && recent.album ? [key, recent.album.albumId] : [key]
}

/** The same thing in the same list, whenever it was. */
export function isSameRecent(a: Recent, b: Recent): boolean {
  if (a.type !== b.type || a.profileId !== b.profileId) return false
  const [one, other] = [subjectOf(a), subjectOf(b)]
  // Two recents about nothing are not the same, hence the first check.
  return one !== undefined && one.objectType === other?.objectType && one.objectId === other.objectId
}

function subjectOfMutation(edit: PendingMutation, store: Store): Subject {
  // A text outranks the object type that the edit names.
  const type = subjectTypes.find(type => type === (edit.text === undefined ? edit.objectType : 'text'))
  return type ? subjects[type].ofEdit(edit, store) : {}
}

/** What the server will make of an edit that it hasn't heard of. */
export function recentFromMutation(edit: PendingMutation, store: Store): Recent {
  const { objectId: recentId, timestamp: time, profileId, mutationType, type } = edit
  // Everybody sees what was added, and only albums are listed so.
  if (mutationType === 'addToLibrary') {
    return { recentId, time, type: 'add_to_library', count: 1, album: { albumId: recentId } }
  }
  const subject = subjectOfMutation(edit, store)
  // True both for an empty subject, when the type is unknown, and for one whose only value wasn't
  // found in the store.
  if (Object.values(subject).every(value => value === undefined)) {
    throw new Error('invalid pending recent mutation: no object')
  }
  if (!type) throw new Error('invalid pending recent mutation: no type')
  return { recentId, time, type: RecentMutationType.encode(type), profileId, count: 1, ...subject }
}
