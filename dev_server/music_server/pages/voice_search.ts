import { z } from 'zod'
import { sortedBy } from '#common/sorted_by.ts'
import { uniqueBy } from '#common/unique_by.ts'
import { VoiceIndex } from '#common/voice_index.ts'
import { json } from '../../http/answers.ts'
import { genreTree } from '../../library/catalogue.ts'
import type { Library } from '../../library/library.ts'
import { openTo } from '../guards.ts'
import type { MusicServer } from '../music_server.ts'
import { genreRecord, listed } from './page.ts'

const text = z.string().nullish()
const texts = z.array(z.string()).nullish()

function newIndex({ albums, artists, compositions, tracks }: Library) {
  /** Also with the name of whoever it is by: "Everling intermezzi". */
  const titles = (title: string, artistId: string | undefined) => [
    title,
    `${artists.get(artistId ?? '')?.name ?? ''} ${title}`,
  ]
  return {
    artists: new VoiceIndex(artists.values(), ({ name, nativeName }) => [name, nativeName]),
    albums: new VoiceIndex(albums.values(), ({ title, artistIds }) => titles(title, artistIds[0])),
    tracks: new VoiceIndex(tracks.values(), ({ title, artistIds, compositionId = '', partName = '' }) => {
      const work = compositions.get(compositionId)
      const part = work && `movement ${work.parts.indexOf(partName) + 1} of ${work.title}`
      return [...titles(title, artistIds[0]), part]
    }),
    compositions: new VoiceIndex(compositions.values(), ({ title, composerId }) => titles(title, composerId)),
    genres: new VoiceIndex([...Object.keys(genreTree), ...Object.values(genreTree).flat()], name => [name]),
  }
}
const indexes = new WeakMap<Library, ReturnType<typeof newIndex>>()

const moods: readonly [heard: RegExp, genre: string][] = [
  [/relax|calm|chill|mellow|sleep|entspan|ruhig|schlaf|tranquil|relaj|dormir|calme/i, 'Ambient'],
  [/sad|melanchol|rain|traurig|triste/i, 'Singer-Songwriter'],
  [/happy|party|danc|fröhlich|feier|tanz|alegre|fiesta|bail|joyeu|fête/i, 'Latin'],
  [/focus|study|concentrat|konzentr|lernen|estudiar/i, 'Solo Piano'],
  [/romantic|love|liebe|romanti|amor/i, 'Bolero'],
  [/energ|workout|running|sport|entren/i, 'Electronic'],
]

/** In one name: "Ring Road by Quiet Kilometre". */
const byArtist = /^(?<name>.+?)\s+(?:by|von|de|di|par|av|af|door|от)\s+(?<artist>.+)$/iu

interface Hit {
  /** Under the name of its kind. */
  readonly item: object
  /** How sure it is that this was meant, of 1. */
  readonly sure: number
}

function hitsNamed(home: MusicServer, profileId: string, name: string, artist?: string): Hit[] {
  const { library, userData } = home
  const index = indexes.getOrInsertComputed(library, newIndex)
  const meant = artist ? index.artists.find(artist) : undefined
  const by = (...artistIds: string[]) =>
    meant ? Math.max(0, ...artistIds.map(id => meant.get(library.artists.get(id)!) ?? 0)) : 1
  /** The user's own music goes before that of the streaming services. */
  const own = (albumId: string) => (userData.isMarked('library', albumId, profileId) ? 1 : 0.9)
  const playlists = userData.all.playlists.values.filter(playlist => playlist.profileId === profileId)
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
      const find = (name: string, artist?: string | null) =>
        hitsNamed(home, profileId, name, artist ?? undefined)
      const name = body.mediaName || albumName || artistName || ''
      const artist = name === artistName ? undefined : artistName
      const inOne = artist ? undefined : byArtist.exec(name)?.groups
      const hits = [...find(name, artist), ...(inOne ? find(inOne['name']!, inOne['artist']) : [])]
      const genres = [...(body.genreNames ?? []), ...moodGenres([...(body.moodNames ?? []), name])]
      const found = uniqueBy(hits.length > 0 ? hits : genres.flatMap(genre => find(genre)), ({ item }) =>
        JSON.stringify(item),
      )
      const items = sortedBy(found, ({ sure }) => Math.round(sure * 10), false).map(({ item }) => item)
      const wanted = items.filter(item => mediaType && mediaType in item)
      return json({ items: (wanted.length > 0 ? wanted : items).slice(0, count) })
    },
  ),
]

const moodGenres = (words: readonly string[]) =>
  moods.filter(([heard]) => words.some(word => heard.test(word))).map(([, genre]) => genre)
