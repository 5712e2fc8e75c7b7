import { z } from 'zod'
import { type Answer, json, missing } from '../../http/answers.ts'
import { genreTree } from '../../library/catalogue.ts'
import type { Album } from '../../library/library.ts'
import { type Criteria, type Facets, focused, histogram, itemsToCount, queryInfo } from '../focus.ts'
import { openTo } from '../guards.ts'
import { musicFolder } from '../metadata.ts'
import type { MusicServer } from '../music_server.ts'
import { genreRecord, pageAnswer, pageRequest, type Section } from './page.ts'

/** An item of a browser page: what it is found by, sorted by and narrowed by. */
interface Item {
  facets: Facets
  texts: string[]
  /** By the name of the sort: the text or number to sort by, and the mark beside the list where there is one. */
  keys: Record<string, { key: string | number; mark?: string }>
}

const kinds = ['album', 'artist', 'track', 'composer', 'composition'] as const
type Kind = (typeof kinds)[number]

const letters = new Intl.Collator('en', { sensitivity: 'base', numeric: true })
const alphabetical = (text: string) => {
  const key = text.replace(/^(the|a|an) /i, '').toLowerCase()
  const first = key.normalize('NFD').charAt(0).toUpperCase()
  return { key, mark: /[A-Z]/.test(first) ? first : '#' }
}
const dated = (date: string) => ({ key: date, mark: date.slice(0, 4) })

const location = { id: musicFolder, name: 'Music' }
const isTop = (genre: string) => genre in genreTree
const parentOf = (genre: string) => Object.keys(genreTree).find(top => genreTree[top]?.includes(genre))

/** With those above them, as a focus shows them. */
function genresOf(names: string[]) {
  const all = new Set(names.flatMap(name => [parentOf(name) ?? name, name]))
  return [...all].map(name => {
    const parent = parentOf(name)
    return { ...genreRecord(name), parentGenre: parent === undefined ? null : genreRecord(parent) }
  })
}

/** The latest of each sort: those of a large library take seconds to make. */
const latest = new WeakMap<MusicServer, Map<string, { key: string; made: unknown }>>()

function remembered<T>(server: MusicServer, sort: string, asked: unknown, make: () => T): T {
  const key = JSON.stringify([server.userData.revision, asked])
  const all = latest.get(server) ?? new Map()
  latest.set(server, all)
  if (all.get(sort)?.key !== key) all.set(sort, { key, made: make() })
  return all.get(sort).made
}

/** The items of one profile's library, of whatever kind. */
const itemsOf = (server: MusicServer, kind: Kind, profileId: string): Item[] =>
  remembered(server, `${kind}s`, profileId, () => makeItems(server, kind, profileId))

function makeItems(server: MusicServer, kind: Kind, profileId: string): Item[] {
  const { library, userData } = server
  const plays = new Map<string, { count: number; last: number }>()
  const addPlay = (id: string, time: number) => {
    const entry = plays.get(id) ?? { count: 0, last: 0 }
    plays.set(id, { count: entry.count + 1, last: Math.max(entry.last, time) })
  }
  for (const play of userData.plays) {
    const track = play.profileId === profileId ? library.tracks.get(play.trackId) : undefined
    if (!track) continue
    const time = Date.parse(play.timestamp)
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
  const performer = (id: string) => ({ id, name: library.artists.get(id)?.name ?? '' })
  const common = (id: string, flags: Record<string, boolean> = {}) => ({
    id,
    flags: { IsBanned: banned.has(id), IsIdentified: true, HasGenres: true, HasDate: true, ...flags },
    plays: plays.get(id)?.count ?? 0,
    playedAt: plays.get(id)?.last,
    isFavorite: favorites.has(id),
    tagIds: tags.get(id) ?? [],
  })
  const mostPlayed = (id: string) => ({ key: plays.get(id)?.count ?? 0 })
  const albums = [...library.albums.values()].filter(({ id }) => owned.has(id))
  const sound = (album: Album) => ({
    formats: [album.format ?? 'Flac'],
    sampleRates: [44100],
    bitsPerSample: [16],
    channelLayout: ['Stereo'],
    locations: album.service ? [] : [location],
    genres: genresOf(album.genres),
  })

  switch (kind) {
    case 'album':
      return albums.map(album => {
        const composers = new Set(library.tracksOf(album).flatMap(({ composerIds }) => composerIds))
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
            album_artist: alphabetical(
              library.artists.get(album.artistIds[0] ?? '')?.lastFirst ?? album.artistText,
            ),
            album_title: alphabetical(album.title),
          },
        }
      })

    case 'track':
      return albums.flatMap(album => {
        // Worked out once an album: a library has ten times as many tracks.
        const values = sound(album)
        const byArtist = alphabetical(album.artistText)
        const byAlbum = alphabetical(album.title)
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
            album_artist: byArtist,
            album_title: byAlbum,
            track_title: alphabetical(track.title),
            most_played: mostPlayed(track.id),
          },
        }))
      })

    case 'artist':
    case 'composer': {
      const counts = new Map<string, number>()
      for (const album of albums) {
        const ids =
          kind === 'artist' ? album.artistIds : library.tracksOf(album).flatMap(track => track.composerIds)
        for (const id of new Set(ids)) counts.set(id, (counts.get(id) ?? 0) + 1)
      }
      return [...counts].flatMap(([id, albumCount]) => {
        const artist = library.artists.get(id)
        if (!artist) return []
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
            name: alphabetical(artist.lastFirst ?? artist.name),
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
        const on = new Set(composition.trackIds.map(id => library.tracks.get(id)?.albumId ?? ''))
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
            composer_name: alphabetical(composer?.lastFirst ?? ''),
            date: dated(composition.start),
            composition_title: alphabetical(composition.title),
          },
        }
      })
    }
  }
}

const sorts: Record<Kind, string[]> = {
  album: ['date_added', 'most_played', 'date', 'album_artist', 'album_title'],
  artist: ['name', 'most_played', 'album_count'],
  composer: ['name', 'most_played', 'composition_count'],
  composition: ['composer_name', 'date', 'composition_title'],
  track: ['album_artist', 'album_title', 'track_title', 'most_played'],
}

/** The ids in this order, and where each letter or year begins, from either end. */
export function sorted(items: Item[], sort: string) {
  const keyed = items.map(item => ({
    id: item.facets.id,
    ...(item.keys[sort] ?? { key: 0, mark: undefined }),
  }))
  const isText = typeof keyed[0]?.key === 'string'
  // A collator is slow; most keys differ in what plain comparison sees as well.
  const compare =
    isText && keyed.length < 20_000
      ? (one: string | number, other: string | number) => letters.compare(String(one), String(other))
      : (one: string | number, other: string | number) => (one < other ? -1 : one > other ? 1 : 0)
  keyed.sort((one, other) => compare(one.key, other.key))
  const marksOf = (list: typeof keyed) => {
    const marks: { offset: number; text: string }[] = []
    list.forEach(({ mark }, offset) => {
      if (mark !== undefined && mark !== marks.at(-1)?.text) marks.push({ offset, text: mark })
    })
    return marks
  }
  return {
    primarySort: keyed.map(({ id }) => id),
    fallbackSort: [],
    ascendingIndex: marksOf(keyed),
    descendingIndex: marksOf(keyed.toReversed()),
  }
}

const facetsOf = (items: Item[]) => items.map(({ facets }) => facets)

function narrowed(items: Item[], criteria: Criteria | undefined): Item[] {
  if (!criteria) return items
  const left = new Set(focused(facetsOf(items), criteria))
  return items.filter(({ facets }) => left.has(facets))
}

const criteria = z.record(z.string(), z.unknown())
const browserRequest = pageRequest.extend({ focusCriteria: criteria.optional() })

/** As phones look through them. */
const searchable = (text: string) => text.normalize('NFD').toLowerCase()

const pages = kinds.map(kind =>
  openTo.phones.post(`/pages/${kind}browser`, browserRequest, ({ home, body }) =>
    remembered(home, kind, [body.profileId, body.focusCriteria], () => pageOf(kind, home, body)),
  ),
)

function pageOf(kind: Kind, home: MusicServer, body: z.infer<typeof browserRequest>): Answer {
  const all = itemsOf(home, kind, body.profileId)
  const items = narrowed(all, body.focusCriteria)
  const facets = facetsOf(items)
  const withFlag = (flag: string) => facets.flatMap(({ id, flags }) => (flags[flag] ? id : []))
  const more: Section[] = []
  if (kind === 'album')
    more.push(['items.is_download_supported', { albumIds: withFlag('IsDownloadSupported') }])
  if (kind === 'artist' || kind === 'composer') {
    more.push(['items.is_classical', { artistIds: withFlag('IsClassicalComposer') }])
  }
  if (kind === 'composition')
    more.push(['items.is_classical', { compositionIds: facets.map(({ id }) => id) }])
  // The phone fetches the objects as they come into sight: a library is too large for one answer.
  return pageAnswer(undefined, `${kind}browser`, [
    ...sorts[kind].map((sort): Section => [`items.sorted.${sort}`, sorted(items, sort)]),
    ['items.filter', Object.fromEntries(items.map(item => [item.facets.id, item.texts.map(searchable)]))],
    ...more,
    ['focus_query_info', queryInfo(kind, facetsOf(all), body.focusCriteria)],
  ])
}

const focusRequest = z.looseObject({ profileId: z.string(), focusCriteria: criteria })

const focusCalls = kinds.flatMap(kind => [
  openTo.phones.post(`/focus/${kind}browser`, focusRequest, ({ home, body }) =>
    json(queryInfo(kind, facetsOf(itemsOf(home, kind, body.profileId)), body.focusCriteria)),
  ),
  openTo.phones.post(
    `/focus/${kind}browser/:list`,
    focusRequest.extend({ textFilter: z.string().nullish(), category: z.string().optional() }),
    ({ home, params: { list = '' }, body }) => {
      const facet = list === 'artists' ? (body.category ?? 'performers') : list.replace('places', 'Places')
      if (!/^[a-zA-Z]+$/.test(facet)) throw missing('such list')
      const words = body.textFilter?.toLowerCase() ?? ''
      const all = facetsOf(itemsOf(home, kind, body.profileId))
      const counted = itemsToCount(facet, all, focused(all, body.focusCriteria), body.focusCriteria)
      return json(
        histogram(counted, ({ values }) => values[facet] ?? []).filter(({ value }) => {
          const name = typeof value === 'object' ? (value as { name: string }).name : String(value)
          return name.toLowerCase().includes(words)
        }),
      )
    },
  ),
])

const genreBrowser = openTo.phones.post('/pages/genrebrowser', pageRequest, ({ home, body }) => {
  const albums = itemsOf(home, 'album', body.profileId)
  const genres = histogram(
    albums.map(({ facets }) => facets),
    ({ values }) => values.genres ?? [],
  )
  return pageAnswer(undefined, 'genrebrowser', [
    [
      'items',
      {
        items: genres.map(({ value, count }) => {
          const genre = value as ReturnType<typeof genreRecord>
          return {
            genre,
            sortKeys: { name: genre.name.toLowerCase(), albumCount: String(count) },
            textFilterKeys: [genre.name],
          }
        }),
      },
    ],
  ])
})

const carSorts: Record<string, Kind> = { albums: 'album', artists: 'artist' }
const carRequest = z.looseObject({
  profileId: z.string(),
  surface: z.string(),
  sort: z.string(),
  offset: z.int().min(0).optional(),
  count: z.int().min(0).optional(),
})

const carLibrary = openTo.phones.post('/browse/carlibrary/:kind', carRequest, ({ home, params, body }) => {
  const kind = carSorts[params.kind ?? '']
  if (!kind) throw missing('such list')
  const items = itemsOf(home, kind, body.profileId)
  const { primarySort, ascendingIndex } = remembered(home, `car ${kind} ${body.sort}`, body.profileId, () =>
    sorted(items, body.sort),
  )
  const isNumber = typeof items[0]?.keys[body.sort]?.key === 'number'
  const isNewestFirst = isNumber || body.sort === 'date_added'
  const ids = isNewestFirst ? primarySort.toReversed() : primarySort
  const threshold = body.surface === 'carplay' ? 499 : 150
  const answer = { threshold, totalCount: ids.length }
  if (body.offset !== undefined || body.count !== undefined) {
    const offset = body.offset ?? 0
    return json({ ...answer, ids: ids.slice(offset, offset + (body.count ?? threshold)) })
  }
  if (ids.length <= threshold || isNewestFirst) return json({ ...answer, ids: ids.slice(0, threshold) })
  const chunks = ascendingIndex.map(({ offset, text: label }, index) => {
    const count = (ascendingIndex[index + 1]?.offset ?? ids.length) - offset
    // A letter with too many of them has them in parts, which phones number.
    const parts = Array.from({ length: Math.ceil(count / threshold) }, (_, part) => ({
      offset: offset + part * threshold,
      count: Math.min(threshold, count - part * threshold),
      label,
    }))
    return { offset, count, label, ...(parts.length > 1 && { children: parts }) }
  })
  return json({ ...answer, chunks })
})

export const browserRoutes = [...pages, ...focusCalls, genreBrowser, carLibrary]
