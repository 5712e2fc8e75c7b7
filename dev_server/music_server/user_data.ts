import { z } from 'zod'
import { clock } from '#common/clock.ts'
import { random } from '#common/random.ts'
import { Changes, type Entries, entriesSchema, type Span } from '../changes.ts'
import { idOf, type Library } from '../library/library.ts'
import { hashOf, Seeded } from '../library/seeded.ts'
import { Stored } from '../stored.ts'
import { imageUri, musicFolder } from './metadata.ts'

const text = z.string()
const optionalText = text.nullable().default(null)

const profile = z.object({ profileId: text, name: text, imageUri: optionalText })
const marker = z.object({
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

const stateSchema = z.object({
  /** Tells this library from another one with the same address: tokens hold only within one. */
  epoch: text,
  revision: z.number(),
  plays: z.array(play),
  sections: z.object(
    Object.fromEntries(
      Object.entries(sections).map(([name, schema]) => [name, entriesSchema(schema as z.ZodType)]),
    ),
  ) as unknown as z.ZodType<{ [Name in keyof Sections]: Entries<Sections[Name]> }>,
})

export const profileIds = {
  ada: '2b1f0c52-6d7e-4c3a-8a55-0f1f6a3f9e01',
  family: '9c7e4d10-3b2a-4f6b-b1d8-7a5c2e8d4f02',
}

const keyOf = (...parts: string[]) => parts.join(' ')
const markerKey = ({ profileId, marker, objectId }: Pick<Marker, 'profileId' | 'marker' | 'objectId'>) =>
  keyOf(profileId, marker, objectId)

/** What the people of one server have made of its music; all of it changes by `/sync`. */
export class UserData {
  readonly #stored: Stored<z.infer<typeof stateSchema>>
  readonly #library: Library
  readonly all: { [Name in keyof Sections]: Changes<Sections[Name]> }
  /** The entries with which playlists and tags were last said to be new, by their ids. */
  readonly creations = new Map<string, readonly unknown[]>()

  constructor(folder: string | undefined, coreId: string, library: Library) {
    this.#library = library
    let isNew = false
    this.#stored = new Stored(folder, `library-${coreId.replace(/[^\w-]/g, '_')}`, stateSchema, () => {
      isNew = true
      const none = Object.fromEntries(Object.keys(sections).map(name => [name, {}]))
      return { epoch: random.uuid(), revision: 0, plays: [], sections: none as never }
    })
    const { value } = this.#stored
    const next = () => {
      this.#stored.changed()
      return ++value.revision
    }
    this.all = Object.fromEntries(
      Object.entries(value.sections).map(([name, entries]) => [name, new Changes(entries as never, next)]),
    ) as never
    if (isNew) this.#furnish()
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
    const isSame = (other: Play) =>
      other.timestamp === timestamp &&
      other.trackId === trackId &&
      other.profileId === profileId &&
      other.startedAt === startedAt
    if (this.plays.some(isSame)) return
    this.plays.push(entry)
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

  /** Completes what follows from a playlist's tracks, and gives every entry an id of the server's own. */
  setPlaylist(entry: Omit<Playlist, 'imageUris' | 'itemCount' | 'lengthSeconds' | 'modificationTime'>): void {
    const albumIds = new Set<string>()
    let lengthSeconds = 0
    for (const { trackId } of entry.items) {
      const track = this.#library.tracks.get(trackId)
      if (!track) continue
      lengthSeconds += track.seconds
      albumIds.add(track.albumId)
    }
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
    const isRoot = folder.parentId === null && folder.name === 'root'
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
    const isSame = (other: Recent) =>
      other.profileId === profileId &&
      other.type === type &&
      Object.entries(object).every(([key, value]) => JSON.stringify(other[key]) === JSON.stringify(value))
    const old = this.all.recents.values.find(isSame)
    if (old?.time === time) return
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
    return new Date(old ? Math.max(now, Date.parse(old) + 1) : now).toISOString()
  }

  /** What the two people of the demo server have been doing so far. */
  #furnish(): void {
    const { ada, family } = profileIds
    const { all } = this
    const { albums, tracks } = this.#library
    // Phones show the latest one first.
    for (const [profileId, name] of [
      [family, 'Family'],
      [ada, 'Ada'],
    ] as const)
      all.profiles.set(profileId, { profileId, name, imageUri: imageUri.other('profile', profileId) })
    all.locations.set(musicFolder, { locationId: musicFolder, name: 'Music', isAvailable: true })

    for (const album of albums.values()) {
      if (album.outside) continue
      for (const profileId of [ada, family]) {
        this.mark({ objectType: 'album', objectId: album.id, marker: 'library', profileId })
      }
    }
    // Phones play whole collections by the tracks that they know; to fetch 100,000 would keep them busy for long.
    const kept = new Map<string, Marker['objectType']>()
    for (const { id, albumId, artistIds, composerIds, compositionId } of [...tracks.values()].slice(0, 400)) {
      if (albums.get(albumId)?.outside) continue
      kept.set(id, 'track')
      for (const artistId of [...artistIds, ...composerIds]) kept.set(artistId, 'artist')
      if (compositionId) kept.set(compositionId, 'composition')
    }
    for (const [objectId, objectType] of kept) {
      for (const profileId of [ada, family]) this.mark({ objectType, objectId, marker: 'library', profileId })
    }
    const album = (key: string) => idOf.album(key)
    const artist = (key: string) => idOf.artist(key)
    const track = (key: string) => idOf.track(key)
    for (const key of ['net-loft', 'after-the-last-tram', 'linka-911', 'everling-lausitz']) {
      this.mark({ objectType: 'album', objectId: album(key), marker: 'favorite', profileId: ada })
    }
    for (const key of ['mirela-vasko', 'saltmarsh-radio', 'jonas-everling']) {
      this.mark({ objectType: 'artist', objectId: artist(key), marker: 'favorite', profileId: ada })
    }
    for (const key of ['net-loft-1-2', 'shipping-forecast-1-6', 'few-adjectives-1-8', 'winter-glass-1-5']) {
      this.mark({ objectType: 'track', objectId: track(key), marker: 'favorite', profileId: ada })
    }
    this.mark({ objectType: 'track', objectId: track('rude-drums-1-5'), marker: 'banned', profileId: family })
    for (const key of ['the-kitchen', 'no-volver-temprano', 'sideways']) {
      this.mark({ objectType: 'album', objectId: album(key), marker: 'favorite', profileId: family })
    }
    for (const key of ['clara-vennholt', 'halden-winter', 'crab-disco']) {
      this.mark({ objectType: 'artist', objectId: artist(key), marker: 'favorite', profileId: family })
    }
    for (const key of ['the-kitchen-1-1', 'rude-drums-1-1', 'net-loft-1-1']) {
      this.mark({ objectType: 'track', objectId: track(key), marker: 'favorite', profileId: family })
    }
    for (const [key, rating] of [
      ['net-loft', 10],
      ['neon-estuary', 8],
      ['ring-road', 5],
    ] as const) {
      const albumId = album(key)
      all.albumRatings.set(keyOf(ada, albumId), { albumId, profileId: ada, rating })
    }

    const root = idOf.playlistFolder('root')
    const evenings = idOf.playlistFolder('evenings')
    this.setFolder({ playlistFolderId: root, name: 'root', parentId: null })
    this.setFolder({ playlistFolderId: evenings, name: 'Evenings', parentId: root })
    const guests = idOf.playlistFolder('guests')
    this.setFolder({ playlistFolderId: guests, name: 'With Guests', parentId: evenings })
    const own = { profileId: ada, curatedBy: null, coverImageUri: null, type: 'tarn', focusFilterBlob: null }
    const rights = { canEdit: true, canDelete: true, isDownloadSupported: true }
    const choose = (genres: string[], count: number) => {
      const chance = new Seeded(genres.join())
      return [...tracks.values()]
        .slice(0, 400)
        .filter(({ albumId }) => {
          const found = albums.get(albumId)
          return found && !found.outside && genres.some(genre => found.genres.includes(genre))
        })
        .map(({ id }) => ({ id, order: chance.next() }))
        .sort((one, other) => one.order - other.order)
        .slice(0, count)
        .map(({ id }) => ({ playlistItemId: null, trackId: id }))
    }
    for (const [key, name, parentId, items] of [
      [
        'sunday-breakfast',
        'Sunday Breakfast',
        root,
        choose(['Nordic Folk', 'Singer-Songwriter', 'Vocal Jazz'], 14),
      ],
      [
        'rain-on-the-window',
        'Rain on the Window',
        evenings,
        choose(['Ambient', 'Solo Piano', 'Dream Pop'], 12),
      ],
      [
        'washing-up',
        'Washing Up, Loudly',
        evenings,
        choose(['Indie Pop', 'Son', 'Instrumental Hip-Hop'], 16),
      ],
      ['long-way-north', 'The Long Way North', root, choose(['Folk', 'Pop/Rock', 'Electronic', 'Jazz'], 60)],
      ['table-for-eight', 'Table for Eight', guests, choose(['Vocal Jazz', 'Neo-Soul', 'Bolero'], 20)],
    ] as const) {
      this.setPlaylist({ ...own, ...rights, playlistId: idOf.playlist(key), name, parentId, items })
    }

    for (const [key, name, albumKeys] of [
      ['on-the-shelf', 'On the vinyl shelf', ['foundry-hours', 'ring-road', 'no-volver-temprano']],
      ['lent', 'Lent to Joss', ['the-attic', 'neon-estuary']],
      [
        'sleep',
        'For falling asleep',
        ['winter-glass', 'everling-nocturnes', 'sisters', 'keeper-of-the-lamp'],
      ],
    ] as const) {
      const items = albumKeys.map(album).map(objectId => ({
        objectType: 'album',
        objectId,
        imageUri: imageUri.album(objectId),
      }))
      this.setTag({ tagId: idOf.tag(key), profileId: ada, name, items })
    }

    for (const relativePath of ['Brass Foundry Nine', 'Wren Calloway/Few Adjectives']) {
      const entry = { locationId: musicFolder, relativePath, profileId: ada, mark: 'favorite' } as const
      all.folderMarks.set(Object.values(entry).join(' '), entry)
    }

    const minute = 60_000
    const ago = (minutes: number) => new Date(clock.now() - minutes * minute).toISOString()
    for (const [index, [objectType, objectId]] of [
      ['album', album('summer-tape')],
      ['album', album('seven-rooms')],
      ['artist', artist('glass-harbour')],
      ['album', album('three-chairs')],
      ['track', track('las-tias-1-3')],
    ].entries() as ArrayIterator<[number, [string, string]]>) {
      for (const profileId of [ada, family]) {
        const object = { objectType, objectId, profileId }
        const timestamp = ago(index * 900)
        all.listenLaterItems.set(listenLaterKey(object), { ...object, timestamp, status: 'listenLater' })
      }
    }
    const played: [string, object][] = [
      ['album', { albumId: album('the-good-ones') }],
      ['artist', { artistId: artist('clara-vennholt') }],
      ['album', { albumId: album('linka-911') }],
      ['album', { albumId: album('harbour-songs') }],
      ['composition', { compositionId: idOf.composition('everling-symphony-4') }],
      ['album', { albumId: album('winter-glass') }],
      ['album', { albumId: album('thank-you-gerald') }],
      ['album', { albumId: album('far-side-of-the-fjord') }],
    ]
    for (const profileId of [ada, family]) {
      for (const [index, [kind, object]] of played.entries())
        this.addRecent({ profileId, type: 'play', [kind]: object }, ago(8000 - index * 900))
      for (const [index, text] of ['wedding songs', 'ferry', 'slow piano'].entries())
        this.addRecent({ profileId, type: 'search', text }, ago(600 - index * 200))
    }
    const added = [...albums.values()].slice(0, 60).filter(({ outside }) => !outside)
    added.sort((one, other) => other.importDate.localeCompare(one.importDate))
    for (const { id: albumId, importDate } of added.slice(0, 8))
      this.addRecent({ profileId: null, type: 'add_to_library', album: { albumId } }, importDate)

    // Everybody has some artists to whom they come back all the time.
    const heard = [...tracks.values()].slice(0, 400).filter(({ albumId }) => !albums.get(albumId)?.outside)
    for (const profileId of [ada, family]) {
      const chance = new Seeded(profileId)
      const loved = heard.filter(({ artistIds }) => hashOf(`${profileId}${artistIds[0]}`) % 4 === 0)
      for (let count = 0; count < 400; count++) {
        const { id: trackId, seconds: playedSeconds } = chance.pick(chance.next() < 0.6 ? loved : heard)
        // Half of it within the last weeks, the rest within a year.
        const timestamp = ago(chance.below(60 * 24 * (count % 2 === 0 ? 28 : 365)))
        this.addPlay({ profileId, trackId, playedSeconds, startedAt: timestamp, timestamp })
      }
    }
  }
}

export const listenLaterKey = (item: { profileId: string; objectType: string; objectId: string }) =>
  keyOf(item.profileId, item.objectType, item.objectId)
