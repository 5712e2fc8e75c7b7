/*
 * Answers a spoken search with the things of the library, and the user's playlists, whose names
 * come nearest to what was said. The handler gathers the words and genres of the request and tries
 * several ways to read them, one after the other, until one finds something. Those ways mostly go
 * through `hitsNamed`, which asks one `VoiceIndex` for each kind of thing and weighs the answers
 * by artist and by ownership. The hits are then freed of duplicates, sorted, and narrowed to the
 * wanted kind if it is among them. The indexes of a library are built at its first search and
 * shared by later requests.
 */
import { z } from 'zod'
import { sortedBy } from '#common/sorted_by.ts'
import { uniqueBy } from '#common/unique_by.ts'
import { json } from '../../http/answers.ts'
import { genreTree } from '../../library/catalogue.ts'
import type { Library } from '../../library/library.ts'
import { openTo } from '../guards.ts'
import type { MusicServer } from '../music_server.ts'
import { albumsDescribed } from './described_albums.ts'
import { genreRecord, listed } from './page.ts'
import { VoiceIndex } from './voice_index.ts'

const text = z.string().nullish()
const texts = z.array(z.string()).nullish()

/**
 * An item goes in under several names, and `VoiceIndex` keeps the best likeness among them. So a
 * track "Gate" on the album "The Garden" can be found by its bare title, by artist and title, and
 * by "Gate The Garden". Names that are undefined or without words are dropped there, so optional
 * ones need no check here.
 */
function newIndex({ albums, artists, compositions, tracks }: Library) {
  /** Also with the names of those it is by, and of where it is from: "Everling intermezzi", "Gate from The Garden". */
  const titles = (title: string, artistIds: readonly string[], from?: string) => [
    title,
    [...artistIds.map(id => artists.get(id)?.name), title].join(' '),
    from && `${title} ${from}`,
  ]
  return {
    artists: new VoiceIndex(artists.values(), ({ name, nativeName }) => [name, nativeName]),
    albums: new VoiceIndex(albums.values(), ({ title, artistIds, version }) =>
      titles(title, artistIds, version),
    ),
    tracks: new VoiceIndex(
      tracks.values(),
      ({ albumId, title, artistIds, compositionId = '', partName = '' }) => {
        const work = compositions.get(compositionId)
        // `indexOf` counts from 0 and people from 1: the part at index 2 is found as "movement 3
        // of" its work.
        const part = work && `movement ${work.parts.indexOf(partName) + 1} of ${work.title}`
        return [...titles(title, artistIds, albums.get(albumId)?.title), part]
      },
    ),
    compositions: new VoiceIndex(compositions.values(), ({ title, composerId }) =>
      titles(title, [composerId]),
    ),
    genres: new VoiceIndex([...Object.keys(genreTree), ...Object.values(genreTree).flat()], name => [name]),
  }
}
/**
 * Keyed by the library object itself, so another library gets its own indexes, and these can be
 * freed together with it. Names that change within the same object after its first search are not
 * indexed again.
 */
const indexes = new WeakMap<Library, ReturnType<typeof newIndex>>()

/** By how words begin. */
const moods: readonly [heard: RegExp, genre: string][] = [
  [/^(?:relax|calm|chill|mellow|sleep|entspan|ruhig|schlaf|tranquil|relaj|dormir|calme)/i, 'Ambient'],
  [/^(?:sad|melanchol|rain|traurig|triste)/i, 'Singer-Songwriter'],
  [/^(?:happy|party|danc|fröhlich|feier|tanz|alegre|fiesta|bail|joyeu|fête)/i, 'Latin'],
  [/^(?:focus|study|concentrat|konzentr|lernen|estudiar)/i, 'Solo Piano'],
  [/^(?:romantic|love|liebe|romanti|amor)/i, 'Bolero'],
  [/^(?:energ|workout|running|sport|entren)/i, 'Electronic'],
]

/**
 * The one key of `item`, such as `album`, is also what `mediaType` is compared with.
 */
interface Hit {
  /** Under the name of its kind. */
  readonly item: object
  /** How sure it is that this was meant, of 1. */
  readonly sure: number
}

/**
 * With an artist, the artists, genres and playlists are left out, and the rest is scaled by how
 * sure the artist is. An artist nobody knows gives an empty map, which still counts as meant: all
 * then scores 0 and is filtered out, and the caller goes on to its next way.
 */
function hitsNamed(home: MusicServer, profileId: string, name: string, artist?: string): Hit[] {
  const { library, userData } = home
  const index = indexes.getOrInsertComputed(library, newIndex)
  const meant = artist ? index.artists.find(artist) : undefined
  // The surest of an item's artists counts. The leading 0 matters for an item without artists, as
  // `Math.max()` of nothing is -Infinity.
  const by = (...artistIds: string[]) =>
    meant ? Math.max(0, ...artistIds.map(id => meant.get(library.artists.get(id)!) ?? 0)) : 1
  /** The user's own music goes before that of the streaming services. */
  const own = (albumId: string) => (userData.isMarked('library', albumId, profileId) ? 1 : 0.9)
  // These belong to one profile, so their index is made anew for each call and not kept in
  // `indexes`.
  const playlists = userData.all.playlists.values.filter(playlist => playlist.profileId === profileId)
  // The factors multiply: an album heard with 0.9, by an artist heard with 0.8, that is not the
  // user's own, ends at 0.9 * 0.8 * 0.9 = 0.648.
  const hits = <T>(found: Map<T, number>, itemOf: (thing: T) => object, worth = (_: T) => 1): Hit[] =>
    [...found].map(([thing, sure]) => ({ item: itemOf(thing), sure: sure * worth(thing) }))
  const unlessByArtist = meant
    ? []
    : [
        ...hits(index.artists.find(name), ({ id }) => ({ artist: { artistId: id } })),
        ...hits(index.genres.find(name), genre => ({ genre: genreRecord(genre) })),
        ...hits(new VoiceIndex(playlists, playlist => [playlist.name]).find(name), playlist => ({
          playlist: listed([playlist])[0],
        })),
      ]
  // What is about equally sure stays in this order.
  return [
    ...unlessByArtist,
    ...hits(
      index.compositions.find(name),
      ({ id }) => ({ composition: { compositionId: id } }),
      ({ composerId }) => by(composerId),
    ),
    ...hits(
      index.albums.find(name),
      ({ id }) => ({ album: { albumId: id } }),
      ({ artistIds, id }) => by(...artistIds) * own(id),
    ),
    ...hits(
      index.tracks.find(name),
      ({ id }) => ({ track: { trackId: id } }),
      ({ albumId, artistIds, composerIds }) => by(...artistIds, ...composerIds) * own(albumId),
    ),
  ].filter(({ sure }) => sure > 0)
}

export const voiceSearchRoutes = [
  openTo.phones.post(
    '/search/voice',
    z.looseObject({
      mediaName: text,
      mediaType: text,
      artistName: text,
      albumName: text,
      genreNames: texts,
      moodNames: texts,
      rawQuery: text,
      count: z.int().positive(),
      profileId: z.string(),
    }),
    ({ home, body }) => {
      const { albumName, artistName, count, mediaType, profileId } = body
      const find = (name: string, artist?: string) => hitsNamed(home, profileId, name, artist)
      // Drops what is null, missing or empty. The order decides which text becomes `name`: the
      // media name, else the album, else the artist.
      const words = [body.mediaName, albumName, artistName].flatMap(word => word || [])
      const [name = ''] = words
      const genres = [...(body.genreNames ?? []), ...moodGenres([...(body.moodNames ?? []), name])]
      const isWholeSentence = mediaType === 'unknown' && words.length === 1 && genres.length === 0
      const described = isWholeSentence ? albumsDescribed(home, profileId, name) : []
      // Functions, so that a later way costs nothing once an earlier one has found something. If
      // just the artist was given, `name` equals `artistName` and the second way is skipped, since
      // it would leave out the artist itself.
      const ways = [
        () => described.map(albumId => ({ item: { album: { albumId } }, sure: 1 })),
        () => (artistName && name !== artistName ? find(name, artistName) : []),
        // "Ohio by Morning" is a title, and "Gate from The Garden" says where it is.
        () => find(words.join(' ')),
        () => genres.flatMap(genre => find(genre)),
      ]
      const hits = ways.reduce<Hit[]>((found, way) => (found.length > 0 ? found : way()), [])
      // Two genres can bring the same item. Each hit is a new object, so they are compared by
      // their JSON.
      const found = uniqueBy(hits, ({ item }) => JSON.stringify(item))
      // In tenths: 0.94 and 0.86 both become 9 and count as equally sure, which leaves the order
      // of `hitsNamed` to decide between them.
      const items = sortedBy(found, ({ sure }) => Math.round(sure * 10), false).map(({ item }) => item)
      // A wish and not a condition: if nothing of that kind was found, all the items are sent.
      const wanted = items.filter(item => mediaType && mediaType in item)
      return json({ items: (wanted.length > 0 ? wanted : items).slice(0, count) })
    },
  ),
]

/**
 * Names are split because the patterns match the start of a word: "rainy party" gives
 * Singer-Songwriter and Latin, in the order of `moods`.
 */
const moodGenres = (names: readonly string[]) => {
  const words = names.flatMap(name => name.split(' '))
  return moods.filter(([heard]) => words.some(word => heard.test(word))).map(([, genre]) => genre)
}
