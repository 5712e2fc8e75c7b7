import * as z from 'zod'
import { timeFrom } from '#common/iso_time.ts'
import { listOf, orElse, orNone, wholeNumber } from '#common/json_records.ts'
import { ListenLaterJson, ObjectIdProfile } from '#src/library/listen_later/listen_later_json.ts'
import { MarkerObjectType, MarkerType } from '#src/records/markers.ts'
import { ProfileJson } from '#src/records/profile_json.ts'
import { ProfileSettings } from '#src/records/profile_settings.ts'
import { PlaylistFolderJson } from '#src/server_answers/playlist_folder_json.ts'
import { PlaylistJson } from '#src/server_answers/playlist_json.ts'
import { Recent } from '#src/server_answers/recent.ts'
import { TagJson } from '#src/server_answers/tag_json.ts'

// What has changed in the server's library since the phone last asked. It is taken whole or not at all: what was left out
// would never come again.

const text = z.string()
const { array } = z

/** A profile's mark on a library object; one that all profiles share has no profile. */
export const Marker = z.object({
  objectType: MarkerObjectType,
  objectId: text,
  profileId: orNone(text),
  marker: MarkerType,
})
export type Marker = z.infer<typeof Marker>

const SyncMetadataObject = z.object({ objectType: text, objectId: text })

const SyncAlbumRating = z.object({ albumId: text, profileId: text, rating: orNone(wholeNumber) })

const Location = z.object({
  locationId: text,
  name: text,
  isAvailable: z.boolean(),
  unavailableReason: orNone(text),
})

/** Without a time that is one, a recent has no place among the others. */
const TimedRecents = array(Recent).transform(recents =>
  recents.filter(({ time }) => !Number.isNaN(timeFrom(time))),
)

const changesOf = <Entry extends z.ZodType>(entry: Entry) =>
  z.object({ added: array(entry), updated: array(entry), removed: array(text) })

export const SyncResponse = z.object({
  /** Up to where the phone will know the library. */
  token: orNone(text),
  /** The library is another one: nothing that the phone knows of it holds any more. */
  reset: orNone(z.boolean()),
  /** There is more to tell. */
  isPartial: orElse(z.boolean(), () => false),
  profiles: orNone(changesOf(ProfileJson)),
  /** Whose metadata has changed. */
  metadataObjects: orNone(z.object({ updated: array(SyncMetadataObject) })),
  markers: orNone(z.object({ added: array(Marker), removed: array(Marker) })),
  listenLaterItems: orNone(
    z.object({
      added: listOf(ListenLaterJson),
      updated: listOf(ListenLaterJson),
      removed: listOf(ObjectIdProfile),
    }),
  ),
  tags: orNone(changesOf(TagJson)),
  playlists: orNone(changesOf(PlaylistJson)),
  playlistFolders: orNone(changesOf(PlaylistFolderJson)),
  albumRatings: orNone(z.object({ updated: array(SyncAlbumRating) })),
  recents: orNone(z.object({ added: TimedRecents, removed: array(text) })),
  locations: orNone(changesOf(Location)),
  hasDownloadableAlbums: orNone(z.boolean()),
  profileSettings: orNone(array(ProfileSettings)),
})
export type SyncResponse = z.infer<typeof SyncResponse>

/** A section of the answer, such as its playlists. */
export type Section<Name extends keyof SyncResponse> = NonNullable<SyncResponse[Name]>

interface Changes {
  readonly added?: readonly unknown[]
  readonly updated?: readonly unknown[]
  readonly removed?: readonly unknown[]
}

/** How many entries a section has. */
export const countOf = ({ added = [], updated = [], removed = [] }: Changes = {}): number =>
  added.length + updated.length + removed.length
