import * as z from 'zod'
import { orElse, orNone, readableItems, readableListOf, wholeNumber } from '#common/json_records.ts'
import { ListenLaterJson, ObjectIdProfile } from '#src/library/listen_later/listen_later_json.ts'
import { MarkerObjectType, MarkerType } from '#src/records/markers.ts'
import { ProfileJson } from '#src/records/profile_json.ts'
import { ProfileSettings } from '#src/records/profile_settings.ts'
import { PlaylistFolderJson } from '#src/server_answers/playlist_folder_json.ts'
import { PlaylistJson } from '#src/server_answers/playlist_json.ts'
import { Recent } from '#src/server_answers/recent.ts'
import { TagJson } from '#src/server_answers/tag_json.ts'

// What has changed in the server's library since the phone last asked. Its form must be right, or nothing of it is taken;
// but the server may be newer than the phone, and an entry of a kind that isn't known here holds up no other.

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

const SyncAlbumRating = z.object({ albumId: text, profileId: text, rating: orNone(wholeNumber) })

const Location = z.object({
  locationId: text,
  name: text,
  isAvailable: z.boolean(),
  unavailableReason: orNone(text),
})

/** By its time it finds its place among the others. */
const TimedRecent = Recent.refine(({ time }) => !Number.isNaN(Date.parse(time)))

const changesOf = <Entry extends z.ZodType>(entry: Entry) =>
  z.object({ added: readableItems(entry), updated: readableItems(entry), removed: array(text) })

export const SyncResponse = z.object({
  /** Up to where the phone will know the library. */
  token: orNone(text),
  /** The library is another one: nothing that the phone knows of it holds any more. */
  reset: orNone(z.boolean()),
  /** There is more to tell. */
  isPartial: orElse(z.boolean(), () => false),
  profiles: orNone(changesOf(ProfileJson)),
  /** Whose metadata has changed. */
  metadataObjects: orNone(z.object({ updated: readableItems(z.object({ objectId: text })) })),
  markers: orNone(z.object({ added: readableItems(Marker), removed: readableItems(Marker) })),
  listenLaterItems: orNone(
    z.object({
      added: readableListOf(ListenLaterJson),
      updated: readableListOf(ListenLaterJson),
      removed: readableListOf(ObjectIdProfile),
    }),
  ),
  tags: orNone(changesOf(TagJson)),
  playlists: orNone(changesOf(PlaylistJson)),
  playlistFolders: orNone(changesOf(PlaylistFolderJson)),
  albumRatings: orNone(z.object({ updated: readableItems(SyncAlbumRating) })),
  recents: orNone(z.object({ added: readableItems(TimedRecent), removed: array(text) })),
  locations: orNone(changesOf(Location)),
  hasDownloadableAlbums: orNone(z.boolean()),
  profileSettings: orNone(readableItems(ProfileSettings)),
})
export type SyncResponse = z.infer<typeof SyncResponse>

/** A section of the answer, such as its playlists. */
export type Section<Name extends keyof SyncResponse> = NonNullable<SyncResponse[Name]>

const lists = ['added', 'updated', 'removed'] as const
type Changes = { readonly [List in (typeof lists)[number]]?: readonly unknown[] | null }

/** How many entries a section has. */
export const countOf = (section?: Changes | null): number =>
  lists.reduce((sum, list) => sum + (section?.[list]?.length ?? 0), 0)

/** How many entries of the server's answer this version of the application can't read. */
export const countUnread = (answer: Readonly<Record<string, unknown>>, response: SyncResponse): number =>
  Object.entries(response).reduce(
    (sum, [name, section]) => sum + countOf(answer[name] as Changes) - countOf(section as Changes),
    0,
  )
