/*
 * Holds what people have done with the music: markers, playlists, tags, ratings, recents and
 * plays. The schemas describe both the stored state and the types. `UserData` loads that state and
 * wraps each section in a `Changes`; all of them draw from one revision counter, which is what
 * lets a sync token cover every section with a single number. The setters fill in derived fields
 * before they store an entry, and `flush` passes on to the store.
 */
import { z } from 'zod'
import { clock } from '#common/clock.ts'
import { random } from '#common/random.ts'
import { Changes, type Entries, entriesSchema, type Span } from '../changes.ts'
import type { Library } from '../library/library.ts'
import { Stored } from '../stored.ts'
import { imageUri } from './metadata.ts'

const text = z.string()
/**
 * A field missing from stored data reads as null, so the types need no undefined.
 */
const optionalText = text.nullable().default(null)

const profile = z.object({ profileId: text, name: text, imageUri: optionalText })
export const marker = z.object({
  objectType: z.enum(['album', 'track', 'composition', 'artist']),
  objectId: text,
  marker: z.enum(['library', 'favorite', 'banned']),
  profileId: text,
})
export type Marker = z.infer<typeof marker>

const objectOfProfile = z.object({ objectType: text, objectId: text, profileId: text })
const listenLaterItem = objectOfProfile.extend({ timestamp: text, status: z.enum(['listenLater', 'played']) })

export const tagItem = z.object({ objectType: text, objectId: text, imageUri: optionalText })
const tag = z.object({
  tagId: text,
  profileId: optionalText,
  name: text,
  imageUris: z.array(text),
  itemCount: z.number(),
  items: z.array(tagItem),
  modificationTime: text,
  creationTime: text,
})
export type Tag = z.infer<typeof tag>

export const playlistItem = z.object({ playlistItemId: optionalText, trackId: text })
const playlist = z.object({
  playlistId: text,
  profileId: optionalText,
  name: text,
  curatedBy: optionalText,
  imageUris: z.array(text),
  coverImageUri: optionalText,
  type: text,
  itemCount: z.number(),
  lengthSeconds: z.number(),
  canEdit: z.boolean(),
  canDelete: z.boolean(),
  isDownloadSupported: z.boolean(),
  focusFilterBlob: optionalText,
  modificationTime: text,
  parentId: optionalText,
  items: z.array(playlistItem),
})
export type Playlist = z.infer<typeof playlist>

const playlistFolder = z.object({
  playlistFolderId: text,
  folderType: text,
  name: text,
  parentId: optionalText,
  canEdit: z.boolean(),
  canDelete: z.boolean(),
  allowSubFolders: z.boolean(),
  canAddContent: z.boolean(),
  modificationTime: text,
  isVisible: z.boolean(),
})

const albumRating = z.object({ albumId: text, profileId: text, rating: z.number().nullable() })
/**
 * Loose, because the thing that was played or opened is stored under further fields, such as
 * `station`.
 */
const recent = z.looseObject({
  recentId: text,
  time: text,
  type: text,
  /** None: everybody sees it. */
  profileId: optionalText,
  count: z.number(),
})
export type Recent = z.infer<typeof recent>
const location = z.object({ locationId: text, name: text, isAvailable: z.boolean() })
const metadataObject = z.object({ objectType: text, objectId: text })

const play = z.looseObject({
  profileId: text,
  trackId: text,
  playedSeconds: z.number(),
  startedAt: text.nullable().optional(),
  timestamp: text,
})
export type Play = z.infer<typeof play>

/**
 * This table drives the types, the schema of the stored state, the empty state and the `Changes`
 * objects, so a new section starts with a line here.
 */
const sections = {
  profiles: profile,
  markers: marker,
  listenLaterItems: listenLaterItem,
  tags: tag,
  playlists: playlist,
  playlistFolders: playlistFolder,
  albumRatings: albumRating,
  recents: recent,
  locations: location,
  metadataObjects: metadataObject,
  /** Folders of files that somebody likes or never wants to see; no section of the answer to a sync. */
  folderMarks: z.object({
    profileId: text,
    locationId: text,
    relativePath: text,
    mark: z.enum(['favorite', 'banned']),
  }),
}
type Sections = { [Name in keyof typeof sections]: z.infer<(typeof sections)[Name]> }

/**
 * Building the sections from entries loses their names for the type checker; the cast at the end
 * restores them.
 */
const stateSchema = z.object({
  /** Tells this library from another one with the same address: tokens hold only within one. */
  epoch: text,
  revision: z.number(),
  plays: z.array(play),
  /** Of the albums that somebody has added, by their ids. */
  importDates: z.record(text, text).default({}),
  sections: z.object(
    Object.fromEntries(
      Object.entries(sections).map(([name, schema]) => [name, entriesSchema(schema as z.ZodType)]),
    ),
  ) as unknown as z.ZodType<{ [Name in keyof Sections]: Entries<Sections[Name]> }>,
})

/**
 * The order of the parts is part of the key: reading, setting and removing must all build it the
 * same way.
 */
const keyOf = (...parts: string[]) => parts.join(' ')
/**
 * The object's type is not in the key, so `isMarked` can do without it. The kind of marker is, so
 * one object may be a favourite and in the library at once.
 */
const markerKey = ({ profileId, marker, objectId }: Pick<Marker, 'profileId' | 'marker' | 'objectId'>) =>
  keyOf(profileId, marker, objectId)

/** What the people of one server have made of its music; all of it changes by `/sync`. */
export class UserData {
  /** Nobody has used the server yet. */
  isNew = false
  readonly #stored: Stored<z.infer<typeof stateSchema>>
  readonly #library: Library
  readonly all: { [Name in keyof Sections]: Changes<Sections[Name]> }
  /** The entries with which playlists and tags were last said to be new, by their ids. */
  readonly creations = new Map<string, readonly unknown[]>()

  constructor(folder: string | undefined, coreId: string, library: Library) {
    this.#library = library
    // Characters unfit for a file name become underscores: `a:b` gives `library-a_b`. The function
    // at the end supplies the state of a fresh library; `isNew` has its initial false before the
    // constructor's body runs, so the true set there stands.
    this.#stored = new Stored(folder, `library-${coreId.replace(/[^\w-]/g, '_')}`, stateSchema, () => {
      this.isNew = true
      const none = Object.fromEntries(Object.keys(sections).map(name => [name, {}]))
      return { epoch: random.uuid(), revision: 0, plays: [], importDates: {}, sections: none as never }
    })
    const { value } = this.#stored
    // Every change in any section calls this. It reports the stored state as changed and returns
    // the next revision, so no two changes share a number, whatever their section.
    const next = () => {
      this.#stored.changed()
      return ++value.revision
    }
    this.all = Object.fromEntries(
      Object.entries(value.sections).map(([name, entries]) => [name, new Changes(entries as never, next)]),
    ) as never
    // The dates are kept with the user data but read from the albums, so they have to be copied
    // over at each start.
    this.#dateAlbums()
  }

  get epoch(): string {
    return this.#stored.value.epoch
  }

  get revision(): number {
    return this.#stored.value.revision
  }

  get plays(): Play[] {
    return this.#stored.value.plays
  }

  /** A phone that hasn't heard the answer tells of it again. */
  addPlay(entry: Play): void {
    const { profileId, trackId, timestamp, startedAt } = entry
    // The played seconds are not compared: a repeat that differs only in them is still dropped,
    // and the first report stands.
    const isSame = (other: Play) =>
      other.timestamp === timestamp &&
      other.trackId === trackId &&
      other.profileId === profileId &&
      other.startedAt === startedAt
    if (this.plays.some(isSame)) return
    this.plays.push(entry)
    // Plays are no section and take no revision, so a new one gives phones nothing to sync.
    this.#stored.changed()
  }

  within<Name extends keyof Sections>(name: Name, span: Span) {
    return this.all[name].within(span)
  }

  isMarked(kind: Marker['marker'], objectId: string, profileId: string): boolean {
    return this.all.markers.get(markerKey({ profileId, marker: kind, objectId })) !== undefined
  }

  mark(entry: Marker): void {
    this.all.markers.set(markerKey(entry), entry)
  }

  unmark(entry: Marker): void {
    this.all.markers.remove(markerKey(entry))
  }

  /** An album is in the library since somebody has added it last, however long the server has known it. */
  noteImport(albumId: string, time: string): void {
    this.#stored.value.importDates[albumId] = time
    this.#dateAlbums()
    // Setting the entry gives the album a new revision, and the next sync names it as changed
    // metadata. The date is already on the album by then.
    this.all.metadataObjects.set(albumId, { objectType: 'album', objectId: albumId })
  }

  #dateAlbums(): void {
    for (const [albumId, importDate] of Object.entries(this.#stored.value.importDates)) {
      const album = this.#library.albums.get(albumId)
      // The album object of the library itself is changed. A date for an album that isn't there is
      // skipped but stays stored.
      if (album) album.importDate = importDate
    }
  }

  /** Completes what follows from a playlist's tracks, and gives every entry an id of the server's own. */
  setPlaylist(entry: Omit<Playlist, 'imageUris' | 'itemCount' | 'lengthSeconds' | 'modificationTime'>): void {
    // A set, so several tracks of one album give one picture, in the order in which the albums
    // first appear.
    const albumIds = new Set<string>()
    let lengthSeconds = 0
    for (const { trackId } of entry.items) {
      const track = this.#library.tracks.get(trackId)
      // An unknown track adds neither time nor picture, but it stays in the list and in
      // `itemCount`.
      if (!track) continue
      lengthSeconds += track.seconds
      albumIds.add(track.albumId)
    }
    // An entry whose id is null or starts with `local:` gets a new one; any other id is kept, so
    // that phones recognise the entry after an edit.
    this.all.playlists.set(entry.playlistId, {
      ...entry,
      items: entry.items.map(({ playlistItemId, trackId }) => ({
        playlistItemId:
          playlistItemId && !playlistItemId.startsWith('local:') ? playlistItemId : random.uuid(),
        trackId,
      })),
      imageUris: [...albumIds].slice(0, 4).map(imageUri.album),
      itemCount: entry.items.length,
      lengthSeconds,
      modificationTime: this.#newTime(this.all.playlists.get(entry.playlistId)?.modificationTime),
    })
  }

  setTag(entry: Omit<Tag, 'imageUris' | 'itemCount' | 'modificationTime' | 'creationTime'>): void {
    const old = this.all.tags.get(entry.tagId)
    const modificationTime = this.#newTime(old?.modificationTime)
    // Items without a picture are skipped before the first four are taken. The creation time is
    // that of the first version; for a new tag it equals the modification time.
    this.all.tags.set(entry.tagId, {
      ...entry,
      imageUris: entry.items.flatMap(item => item.imageUri ?? []).slice(0, 4),
      itemCount: entry.items.length,
      modificationTime,
      creationTime: old?.creationTime ?? modificationTime,
    })
  }

  setFolder(folder: {
    playlistFolderId: string
    name: string
    parentId: string | null
    folderType?: string
  }): void {
    const old = this.all.playlistFolders.get(folder.playlistFolderId)
    // Both conditions are needed: a folder of any other name at the top level can still be
    // deleted.
    const isRoot = folder.parentId === null && folder.name === 'root'
    // `folderType` stands before the spread so that a given one replaces `custom`; the fields
    // after it can't be overridden by the caller.
    this.all.playlistFolders.set(folder.playlistFolderId, {
      folderType: 'custom',
      ...folder,
      canEdit: true,
      canDelete: !isRoot,
      allowSubFolders: true,
      canAddContent: true,
      modificationTime: this.#newTime(old?.modificationTime),
      isVisible: true,
    })
  }

  addRecent(entry: { profileId: string | null; type: string } & Record<string, unknown>, time: string): void {
    const { profileId, type, ...object } = entry
    // Only the fields of the new entry are compared, as JSON, so that nested objects count as
    // equal by content.
    const isSame = (other: Recent) =>
      other.profileId === profileId &&
      other.type === type &&
      Object.entries(object).every(([key, value]) => JSON.stringify(other[key]) === JSON.stringify(value))
    const old = this.all.recents.values.find(isSame)
    // The same event told twice has the same time and must not raise the count.
    if (old?.time === time) return
    // A repeat replaces the old entry under a new id: something played twice before and now again
    // becomes one entry with a count of 3. Phones hear of it as one id removed and one entry
    // added.
    if (old) this.all.recents.remove(old.recentId)
    const recentId = random.uuid()
    this.all.recents.set(recentId, {
      recentId,
      time,
      type,
      profileId,
      count: (old?.count ?? 0) + 1,
      ...object,
    })
  }

  flush(): void {
    this.#stored.flush()
  }

  /** Phones compare these texts, so a later change must have a later one, whatever the clock does. */
  #newTime(old?: string): string {
    const now = clock.now()
    // If the clock reads 200 ms and the old time is 500 ms in the same second, the result is 501
    // ms. Without an old time the clock is taken as it is.
    return new Date(old ? Math.max(now, Date.parse(old) + 1) : now).toISOString()
  }
}

/**
 * Unlike the key of a marker, this one includes the object's type. Whoever reads or changes the
 * listen-later list by key has to build it here.
 */
export const listenLaterKey = (item: { profileId: string; objectType: string; objectId: string }) =>
  keyOf(item.profileId, item.objectType, item.objectId)
