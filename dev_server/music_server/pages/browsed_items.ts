/*
 * Turns the albums a profile owns into items of one shape, each with facets to narrow by, texts to
 * search and keys to sort by. Tracks, artists, composers and compositions are reached through
 * those same albums, so ownership is decided in one place. Plays, markers and tags are first
 * gathered into lookups by id, and each item then reads its own from them. The finished lists are
 * held per server until the user data moves to another revision. Sorting is a separate, later
 * step, because some keys depend on the settings of the request.
 */
import { sampleRateOf } from '../../library/audio.ts'
import { genreTree } from '../../library/catalogue.ts'
import type { Album } from '../../library/library.ts'
import type { Facets } from '../focus.ts'
import { musicFolder } from '../metadata.ts'
import type { MusicServer } from '../music_server.ts'
import { type BrowseSettings, genreRecord } from './page.ts'

/** The text or number to sort by, and the mark beside the list where there is one. */
interface SortKey {
  /**
   * All items of a kind need the same type here for one sort, since sorted() looks at the first
   * item alone to choose how to compare.
   */
  key: string | number
  /**
   * Left out for counts, which then give no entries in either index.
   */
  mark?: string
}

/** An item of a browser page: what it is found by, sorted by and narrowed by. */
export interface Item {
  /**
   * Narrowing in the browsers matches these objects by identity, so they must be passed on as they
   * are and not copied.
   */
  facets: Facets
  texts: string[]
  /** By the name of the sort. Some go by what the user has chosen. */
  keys: Record<string, SortKey | ((settings: BrowseSettings) => SortKey)>
}

/**
 * The const assertion makes Kind a union of these five words instead of plain string, so the
 * switch in makeItems can be checked for completeness.
 */
export const kinds = ['album', 'artist', 'track', 'composer', 'composition'] as const
export type Kind = (typeof kinds)[number]

/**
 * Base sensitivity makes "é" and "E" equal, and numeric puts "part 2" before "part 10".
 */
const letters = new Intl.Collator('en', { sensitivity: 'base', numeric: true })
/**
 * One leading article is dropped, and only with a space after it: "The Beatles" gives the key
 * "beatles" and the mark "B", while "Them" stays whole. NFD splits "é" into "e" and its accent, so
 * the first character is a plain letter. Digits, other scripts and an empty text go under "#".
 */
const alphabetical = (text: string) => {
  const key = text.replace(/^(the|a|an) /i, '').toLowerCase()
  const first = key.normalize('NFD').charAt(0).toUpperCase()
  return { key, mark: /[A-Z]/.test(first) ? first : '#' }
}
/**
 * Text order is date order as long as the year comes first: "1999-05-01" is marked "1999".
 */
const dated = (date: string) => ({ key: date, mark: date.slice(0, 4) })

type OrderSetting =
  'orderArtistsByLastFirstName' | 'orderComposersByLastFirstName' | 'orderVariousArtistsAlbumsByAlbumTitle'

/** By one name where the user has chosen so, and else by another. */
function chosen(setting: OrderSetting, name: string, other: string) {
  // Both keys are worked out when the item is made, so a sort under either setting only has to
  // pick one.
  const keys = [alphabetical(name), alphabetical(other)] as const
  return (settings: BrowseSettings) => keys[settings[setting] ? 0 : 1]
}

const location = { id: musicFolder, name: 'Music' }
const isTop = (genre: string) => genre in genreTree
/**
 * A top genre gives undefined, unless it is also listed under another one.
 */
const parentOf = (genre: string) => Object.keys(genreTree).find(top => genreTree[top]?.includes(genre))

/** With those above them, as a focus shows them. */
function genresOf(names: string[]) {
  // A top genre has no parent and stands in for it, and the set then removes the double. Two names
  // under one parent give three entries: the parent, the first and the second.
  const all = new Set(names.flatMap(name => [parentOf(name) ?? name, name]))
  return [...all].map(name => {
    const parent = parentOf(name)
    return { ...genreRecord(name), parentGenre: parent === undefined ? null : genreRecord(parent) }
  })
}

/** The latest of each sort: those of a large library take seconds to make. */
const latest = new WeakMap<MusicServer, Map<string, { key: string; made: unknown }>>()

/**
 * Holds one result per server and sort, so asking with other values replaces the one before.
 * Whatever make() reads must be part of what was asked or move the revision, or an old result
 * comes back. If make() throws, nothing is stored and the next call tries again.
 */
export function remembered<T>(server: MusicServer, sort: string, asked: unknown, make: () => T): T {
  const key = JSON.stringify([server.userData.revision, asked])
  const all = latest.get(server) ?? new Map()
  // The map is put in place before make() runs, because make() may itself call this for another
  // sort and must find the same map.
  latest.set(server, all)
  if (all.get(sort)?.key !== key) all.set(sort, { key, made: make() })
  return all.get(sort).made
}

/** The items of one profile's library, of whatever kind. */
export const itemsOf = (server: MusicServer, kind: Kind, profileId: string): Item[] =>
  remembered(server, `${kind}s`, profileId, () => makeItems(server, kind, profileId))

/**
 * Builds the lookups in one pass over plays, markers and tags, so that making an item costs a few
 * map reads and not a search through the history.
 */
function makeItems(server: MusicServer, kind: Kind, profileId: string): Item[] {
  const { library, userData } = server
  const plays = new Map<string, { count: number; last: number }>()
  const addPlay = (id: string, time: number) => {
    const entry = plays.get(id) ?? { count: 0, last: 0 }
    // Takes the later time, so the plays need not come in order.
    plays.set(id, { count: entry.count + 1, last: Math.max(entry.last, time) })
  }
  for (const play of userData.plays) {
    // Plays by other profiles, and those of tracks the library does not know, count for nothing.
    const track = play.profileId === profileId ? library.tracks.get(play.trackId) : undefined
    if (!track) continue
    const time = Date.parse(play.timestamp)
    // One play counts for the track, its album and everybody on it. The set keeps somebody who is
    // both artist and composer of the track from getting two plays for one.
    for (const id of new Set([track.id, track.albumId, ...track.artistIds, ...track.composerIds]))
      addPlay(id, time)
  }
  const marked = (marker: 'library' | 'favorite' | 'banned') =>
    new Set(
      userData.all.markers.values.flatMap(entry =>
        entry.marker === marker && entry.profileId === profileId ? entry.objectId : [],
      ),
    )
  const [owned, favorites, banned] = [marked('library'), marked('favorite'), marked('banned')]
  const tags = new Map<string, string[]>()
  for (const tag of userData.all.tags.values) {
    for (const { objectId } of tag.items) tags.set(objectId, [...(tags.get(objectId) ?? []), tag.tagId])
  }
  // An unknown id keeps its place with an empty name.
  const performer = (id: string) => ({ id, name: library.artists.get(id)?.name ?? '' })
  // The flags of the kind come last and so override the defaults, as IsIdentified does for albums.
  const common = (id: string, flags: Record<string, boolean> = {}) => ({
    id,
    flags: { IsBanned: banned.has(id), IsIdentified: true, HasGenres: true, HasDate: true, ...flags },
    plays: plays.get(id)?.count ?? 0,
    playedAt: plays.get(id)?.last,
    isFavorite: favorites.has(id),
    tagIds: tags.get(id) ?? [],
  })
  const mostPlayed = (id: string) => ({ key: plays.get(id)?.count ?? 0 })
  // Each kind below starts from this list, so an album that is not marked as in the library adds
  // nothing.
  const albums = [...library.albums.values()].filter(({ id }) => owned.has(id))
  // An album without artists goes by its title or by its artist text. Any other goes by its first
  // artist's reversed name where the user wants that, and else by the whole artist text.
  const byArtist = ({ artistIds: [artistId], artistText, title }: Album) =>
    artistId === undefined
      ? chosen('orderVariousArtistsAlbumsByAlbumTitle', title, artistText)
      : chosen(
          'orderArtistsByLastFirstName',
          library.artists.get(artistId)?.lastFirst ?? artistText,
          artistText,
        )
  // What an album and its tracks have in common. An album from a service has no location, as it is
  // not in the music folder.
  const sound = (album: Album) => ({
    formats: [album.format ?? 'Flac'],
    sampleRates: [sampleRateOf(album, 'original')],
    bitsPerSample: [16],
    channelLayout: ['Stereo'],
    locations: album.service ? [] : [location],
    genres: genresOf(album.genres),
  })

  switch (kind) {
    case 'album':
      return albums.map(album => {
        // A composer is on many tracks of an album but should be listed once.
        const composers = new Set(library.tracksOf(album).flatMap(({ composerIds }) => composerIds))
        // The ratings are stored under the profile and the album together, with a space between.
        // No rating gives an empty list below, and so no value to count.
        const rating = userData.all.albumRatings.get(`${profileId} ${album.id}`)?.rating
        return {
          facets: {
            ...common(album.id, {
              IsLive: album.live !== undefined,
              IsPick: album.pick ?? false,
              IsCompilation: album.artistIds.length === 0,
              IsDownloadSupported: !album.service,
              IsIdentified: !album.unidentified,
              HasMainImage: true,
            }),
            values: {
              ...sound(album),
              performers: album.artistIds.map(performer),
              composers: [...composers].map(performer),
              labels: [album.label],
              types: [album.type ?? 'Main'],
              ratings: rating ? [rating] : [],
            },
            numbers: {
              TrackCount: album.discs.reduce((sum, { trackIds }) => sum + trackIds.length, 0),
              MediaCount: album.discs.length,
            },
            year: Number(album.date.slice(0, 4)),
            importedAt: Date.parse(album.importDate),
          },
          texts: [album.title, album.artistText],
          keys: {
            date_added: { key: album.importDate, mark: album.importDate.slice(0, 4) },
            most_played: mostPlayed(album.id),
            date: dated(album.date),
            album_artist: byArtist(album),
            album_title: alphabetical(album.title),
          },
        }
      })

    case 'track':
      return albums.flatMap(album => {
        // Worked out once an album: a library has ten times as many tracks.
        const values = sound(album)
        // All tracks of an album share these keys. The sort is stable, so they stay together and
        // in the order that tracksOf gives.
        const names = { album_artist: byArtist(album), album_title: alphabetical(album.title) }
        return library.tracksOf(album).map(track => ({
          facets: {
            ...common(track.id, {
              IsLive: album.live !== undefined,
              IsPick: (album.pick ?? false) && track.number === 2,
              HasLyrics: track.hasLyrics,
              IsAvailable: true,
              IsDownloadSupported: !album.service,
            }),
            values: {
              ...values,
              performers: track.artistIds.map(performer),
              composers: track.composerIds.map(performer),
            },
            numbers: {},
            year: Number(album.date.slice(0, 4)),
            importedAt: Date.parse(album.importDate),
          },
          texts: [track.title, album.title, album.artistText],
          keys: {
            ...names,
            track_title: alphabetical(track.title),
            most_played: mostPlayed(track.id),
          },
        }))
      })

    case 'artist':
    case 'composer': {
      const setting = kind === 'artist' ? 'orderArtistsByLastFirstName' : 'orderComposersByLastFirstName'
      const counts = new Map<string, number>()
      for (const album of albums) {
        // Artists come from the album's own credits, so a guest on a single track does not appear.
        // Composers are credited by track.
        const ids =
          kind === 'artist' ? album.artistIds : library.tracksOf(album).flatMap(track => track.composerIds)
        // Counts albums and not tracks: a composer of twelve tracks on one album gets 1.
        for (const id of new Set(ids)) counts.set(id, (counts.get(id) ?? 0) + 1)
      }
      return [...counts].flatMap(([id, albumCount]) => {
        const artist = library.artists.get(id)
        if (!artist) return []
        // Ids without a composition fall away here, so the count below has only works the library
        // knows, on owned albums or not.
        const works = artist.compositionIds.flatMap(work => library.compositions.get(work) ?? [])
        return {
          facets: {
            ...common(id, { IsClassicalComposer: artist.composer === 'classical' }),
            values: {
              genres: genresOf(artist.genres),
              toplevelGenres: artist.genres.filter(isTop).map(genreRecord),
              countries: [artist.country],
              types: [artist.group ? 'group' : 'individual'],
              periods: [...new Set(works.map(({ period }) => period))],
              birthPlaces: [artist.birthPlace],
              deathPlaces: artist.deathPlace ? [artist.deathPlace] : [],
              locations: [location],
            },
            numbers: { AlbumCount: albumCount },
          },
          texts: [artist.name, ...(artist.nativeName ? [artist.nativeName] : [])],
          keys: {
            name: chosen(setting, artist.lastFirst ?? artist.name, artist.name),
            most_played: mostPlayed(id),
            album_count: { key: albumCount },
            composition_count: { key: works.length },
          },
        }
      })
    }

    case 'composition': {
      const ownAlbums = new Set(albums.map(({ id }) => id))
      return [...library.compositions.values()].flatMap(composition => {
        // Tracks become albums, so three movements on one album are one performance. Albums the
        // user does not own count as well.
        const on = new Set(composition.trackIds.map(id => library.tracks.get(id)?.albumId ?? ''))
        // One owned album is enough for a composition to be listed.
        if (![...on].some(id => ownAlbums.has(id))) return []
        const composer = library.artists.get(composition.composerId)
        return {
          facets: {
            ...common(composition.id, { HasClassicalComposer: true }),
            values: {
              instrumentations: [composition.instrumentation],
              forms: [composition.form],
              periods: [composition.period],
              composers: [performer(composition.composerId)],
              locations: [location],
            },
            numbers: { PerformanceCount: on.size },
          },
          texts: [composition.title, composer?.name ?? ''],
          keys: {
            composer_name: chosen(
              'orderComposersByLastFirstName',
              composer?.lastFirst ?? composer?.name ?? '',
              composer?.name ?? '',
            ),
            date: dated(composition.start),
            composition_title: alphabetical(composition.title),
          },
        }
      })
    }
  }
}

/** The ids in this order, and where each letter or year begins, from either end. */
export function sorted(items: Item[], sort: string, settings: BrowseSettings) {
  // Settles each key for these settings before sorting, so that comparing does not call the key
  // functions again.
  const keyed = items.map(({ facets: { id }, keys }) => {
    // A sort the items do not have gives equal keys, which leaves them in the order they came in.
    const key = keys[sort] ?? { key: 0 }
    const { mark, ...known } = typeof key === 'function' ? key(settings) : key
    return { id, mark, ...known }
  })
  // An empty list counts as not text, which is harmless with nothing to compare. From 20,000 items
  // on, texts are compared by character code, which puts "é" after "z" and "part 10" before "part
  // 2".
  const isText = typeof keyed[0]?.key === 'string'
  // A collator is slow; most keys differ in what plain comparison sees as well.
  const compare =
    isText && keyed.length < 20_000
      ? (one: string | number, other: string | number) => letters.compare(String(one), String(other))
      : (one: string | number, other: string | number) => (one < other ? -1 : one > other ? 1 : 0)
  keyed.sort((one, other) => compare(one.key, other.key))
  // The marks A, A, B, B, C give the offsets 0, 2 and 4, and in reverse C at 0, B at 1 and A at 3.
  const marksOf = (list: typeof keyed) => {
    const marks: { offset: number; text: string }[] = []
    list.forEach(({ mark }, offset) => {
      // Compared with the last mark only, so "#" can come twice: once for digits before the
      // letters and once for other scripts after them.
      if (mark !== undefined && mark !== marks.at(-1)?.text) marks.push({ offset, text: mark })
    })
    return marks
  }
  // Offsets in the descending index count from the end of primarySort. toReversed makes a copy, so
  // the ascending order stays as it was.
  return {
    primarySort: keyed.map(({ id }) => id),
    ascendingIndex: marksOf(keyed),
    descendingIndex: marksOf(keyed.toReversed()),
  }
}
