/*
 * Answers the requests by which phones and cars look through a library. A browser page takes the
 * profile's items, narrows them by the focus, and sends ids in every order the kind offers, with
 * the texts to filter by and the counts for the focus. The focus routes give those counts, or the
 * values of one facet, without the page. Genres are counted from the owned albums, and cars get
 * one order at a time, in portions. Pages and car orders are remembered, since sorting a large
 * library is slow.
 */
import { z } from 'zod'
import { type Answer, json, missing } from '../../http/answers.ts'
import { type Criteria, focused, histogram, itemsToCount, queryInfo } from '../focus.ts'
import { openTo } from '../guards.ts'
import type { MusicServer } from '../music_server.ts'
import { type Item, itemsOf, type Kind, kinds, remembered, sorted } from './browsed_items.ts'
import { type genreRecord, pageAnswer, pageRequest, type Section } from './page.ts'

/**
 * Each name must be a key that makeItems gives that kind. One that is not would be sent in
 * unsorted order, without an error.
 */
const sorts: Record<Kind, string[]> = {
  album: ['date_added', 'most_played', 'date', 'album_artist', 'album_title'],
  artist: ['name', 'most_played', 'album_count'],
  composer: ['name', 'most_played', 'composition_count'],
  composition: ['composer_name', 'date', 'composition_title'],
  track: ['album_artist', 'album_title', 'track_title', 'most_played'],
}

const facetsOf = (items: Item[]) => items.map(({ facets }) => facets)

/**
 * focused() works on facets alone, so the items are found again by the identity of their facets.
 * Without criteria the list itself is returned, and callers must not change it.
 */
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
  openTo.phones.post(`/pages/${kind}browser`, browserRequest, ({ home, body }) => {
    // These three are all that pageOf reads from the body. A further field used there has to be
    // added to the key too, or phones get the page of an earlier request.
    const { profileId, focusCriteria, browseSettings } = body
    // The kind alone names the entry, while itemsOf uses the plural, so a page and its items do
    // not push each other out.
    return remembered(home, kind, [profileId, focusCriteria, browseSettings], () => pageOf(kind, home, body))
  }),
)

function pageOf(kind: Kind, home: MusicServer, body: z.infer<typeof browserRequest>): Answer {
  // Kept beside the narrowed list, because queryInfo is given the whole library together with the
  // criteria.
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
  // With nothing left after narrowing, the sections get undefined in place of empty lists.
  const unlessNone = (list: object) => (items.length > 0 ? list : undefined)
  // The phone fetches the objects as they come into sight: a library is too large for one answer.
  return pageAnswer(undefined, `${kind}browser`, [
    ...sorts[kind].map(
      (sort): Section => [`items.sorted.${sort}`, unlessNone(sorted(items, sort, body.browseSettings))],
    ),
    [
      'items.filter',
      unlessNone(Object.fromEntries(items.map(item => [item.facets.id, item.texts.map(searchable)]))),
    ],
    ...more,
    ['focus_query_info', queryInfo(kind, facetsOf(all), body.focusCriteria)],
  ])
}

/**
 * Criteria are required here, unlike for a page, and fields not named are let through.
 */
const focusRequest = z.looseObject({ profileId: z.string(), focusCriteria: criteria })

const focusCalls = kinds.flatMap(kind => [
  openTo.phones.post(`/focus/${kind}browser`, focusRequest, ({ home, body }) =>
    json(queryInfo(kind, facetsOf(itemsOf(home, kind, body.profileId)), body.focusCriteria)),
  ),
  openTo.phones.post(
    `/focus/${kind}browser/:list`,
    focusRequest.extend({ textFilter: z.string().nullish(), category: z.string().optional() }),
    ({ home, params: { list = '' }, body }) => {
      // Turns the name in the path into that of a facet: "birthplaces" becomes "birthPlaces", and
      // "artists" becomes the category asked for, or "performers" without one.
      const facet = list === 'artists' ? (body.category ?? 'performers') : list.replace('places', 'Places')
      if (!/^[a-zA-Z]+$/.test(facet)) throw missing('such list')
      // Without a filter this is empty, and every name includes it.
      const words = body.textFilter?.toLowerCase() ?? ''
      const all = facetsOf(itemsOf(home, kind, body.profileId))
      const counted = itemsToCount(facet, all, focused(all, body.focusCriteria), body.focusCriteria)
      return json(
        histogram(counted, ({ values }) => values[facet] ?? []).filter(({ value }) => {
          // Values are either records with a name, such as genres, or plain ones. A sample rate of
          // 48000 is searched as text, so "48" finds it.
          const name = typeof value === 'object' ? (value as { name: string }).name : String(value)
          return name.toLowerCase().includes(words)
        }),
      )
    },
  ),
])

const genreBrowser = openTo.phones.post('/pages/genrebrowser', pageRequest, ({ home, body }) => {
  const albums = itemsOf(home, 'album', body.profileId)
  // Items carry the parents of their genres as well, so an album that only names an inner genre
  // also counts for the one above it.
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
const carRequest = pageRequest.extend({
  surface: z.string(),
  sort: z.string(),
  offset: z.int().min(0).optional(),
  count: z.int().min(0).optional(),
})

/**
 * Gives ids directly where the list is short or a range is asked for. Otherwise it describes
 * chunks by letter or year, whose offsets and counts can then be asked for as ranges.
 */
const carLibrary = openTo.phones.post('/browse/carlibrary/:kind', carRequest, ({ home, params, body }) => {
  const kind = carSorts[params.kind ?? '']
  if (!kind) throw missing('such list')
  const items = itemsOf(home, kind, body.profileId)
  const { profileId, browseSettings } = body
  const { primarySort, ascendingIndex } = remembered(
    home,
    `car ${kind} ${body.sort}`,
    [profileId, browseSettings],
    () => sorted(items, body.sort, browseSettings),
  )
  // A key that depends on the settings is a function and counts as text here, as those are all
  // names.
  const key = items[0]?.keys[body.sort]
  const isNumber = typeof key === 'object' && typeof key.key === 'number'
  // Counts and import dates start from the highest, so the most played come first. The other
  // sorts, release date among them, go upwards.
  const isNewestFirst = isNumber || body.sort === 'date_added'
  // The remembered list is shared between requests. Reversing it in place would turn it round
  // again each time.
  const ids = isNewestFirst ? primarySort.toReversed() : primarySort
  const threshold = body.surface === 'carplay' ? 499 : 150
  const answer = { threshold, totalCount: ids.length }
  if (body.offset !== undefined || body.count !== undefined) {
    const offset = body.offset ?? 0
    return json({ ...answer, ids: ids.slice(offset, offset + (body.count ?? threshold)) })
  }
  // The index has offsets from the ascending order, which do not fit a reversed list. A reversed
  // one is therefore cut at the threshold instead of chunked.
  if (ids.length <= threshold || isNewestFirst) return json({ ...answer, ids: ids.slice(0, threshold) })
  // With a threshold of 150, 400 ids, A at 0 and B at 180, A has 180 in parts of 150 and 30, and B
  // has 220 in parts of 150 and 70.
  const chunks = ascendingIndex.map(({ offset, text: label }, index) => {
    // The last mark has no next one and runs to the end of the list.
    const count = (ascendingIndex[index + 1]?.offset ?? ids.length) - offset
    // A letter with too many of them has them in parts, which phones number.
    const parts = Array.from({ length: Math.ceil(count / threshold) }, (_, part) => ({
      offset: offset + part * threshold,
      count: Math.min(threshold, count - part * threshold),
      label,
    }))
    // A chunk that fits in one part has no children at all.
    return { offset, count, label, ...(parts.length > 1 && { children: parts }) }
  })
  return json({ ...answer, chunks })
})

export const browserRoutes = [...pages, ...focusCalls, genreBrowser, carLibrary]
