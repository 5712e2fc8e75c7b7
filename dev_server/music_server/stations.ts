/*
 * Invents a set of radio stations from a small text table and serves them: as single records, as
 * pages for browsing and as a live stream of one artist's tracks. The table is parsed once at load
 * time into `stations`, whose entries pair the record that phones see with the language, category
 * and artist used for choosing and streaming. Lists, the lookup by id and the pages share those
 * same entries. A station's info carries a signed stream address, and the live route checks that
 * signature before it plays.
 */
import { Readable } from 'node:stream'
import { z } from 'zod'
import { json, missing, page, Refusal } from '../http/answers.ts'
import { onTheAir } from '../library/audio.ts'
import { genreTree } from '../library/catalogue.ts'
import { openTo } from './guards.ts'
import { imageUri } from './metadata.ts'
import type { MusicServer } from './music_server.ts'

/** Name, place, frequency, language, category, and the artist whose music is on the air whenever somebody listens. */
const seeds = `
Harbour FM | Tromsø | 98.4 FM | English | news | halden-winter
Rádio Alfama | Lisbon | 101.1 FM | Portuguese | jazz | mirela-vasko
Long Wave Classics | Dresden | 153 LW | German | classical | teodora-mahr
Depot Nights | Ostrava | | Czech | electronic | ostrava-night-bus
Cerro Tropical | Valparaíso | 89.7 FM | Spanish | latin | faroles-de-abril
Pine Creek Public Radio | Missoula | 90.5 FM | English | folk | hollow-pines-revival
Saltmarsh Offshore | Southwold | 1386 AM | English | pop | saltmarsh-radio
Radio Kammarljus | Malmö | 94.2 FM | Swedish | pop | clara-vennholt
Slow Lift Soul | Bristol | | English | soul | lena-marrowby
Crate & Cake | Lübeck | 105.3 FM | German | hip-hop | dj-marzipan
Foundry Jazz | Leipzig | 88.1 FM | German | jazz | brass-foundry-nine
Kattegat Nine O’Clock | Copenhagen | 243 LW | Danish | classical | nordhavn-chamber
Kōri Drift | Matsumoto | | Japanese | electronic | yuki-tanamori
Bergen Rain Report | Bergen | 99.9 FM | Norwegian | news | glass-harbour
Ferry Hymns | Tromsø | 93.0 FM | Norwegian | folk | maren-skjelvik
Ring Road Traffic | Ghent | 102.7 FM | Dutch | news | quiet-kilometre
Radio Medianoche | Valparaíso | 107.1 FM | Spanish | latin | orquesta-medianoche
Tall Tales | Bristol | | English | hip-hop | tall-order
`
  .trim()
  .split('\n')
  .map(line => {
    // The spaces around a bar are optional in the pattern, so `Ostrava | | Czech` yields an empty
    // text between the two and the later columns stay in place.
    const [name = '', location = '', place = '', language = '', category = '', artist = ''] =
      line.split(/ ?\| ?/)
    // `place` holds the frequency and the band: `98.4 FM` becomes `98.4` and `FM`. Stations
    // without one get null for both.
    const [frequency = null, band = null] = place ? place.split(' ') : []
    // Decomposing first splits an accented letter into letter and mark, so dropping the marks
    // keeps the letter: `Rádio Alfama` gives `radio-alfama`. A run of other characters becomes one
    // hyphen, as in `crate-cake`. Station ids are built from this, so renaming a station changes
    // its id.
    const key = name.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase().replace(/\W+/g, '-')
    return { key, name, location, frequency, band, language, category, artist }
  })

/**
 * The ids are the words in the category column above, and a station with a word that is not here
 * would have no category in its info. `all` belongs to no station; it stands for the whole list.
 */
const categories = [
  ['news', 'News & Talk'],
  ['jazz', 'Jazz'],
  ['classical', 'Classical'],
  ['electronic', 'Electronic'],
  ['latin', 'Latin'],
  ['folk', 'Folk & Roots'],
  ['pop', 'Pop & Rock'],
  ['soul', 'Soul & R&B'],
  ['hip-hop', 'Hip-Hop'],
  ['all', 'All categories'],
] as const

/**
 * Only the inner `station` goes out to phones as a station record; language, category and artist
 * stay beside it for filtering and for finding the music.
 */
export const stations = seeds.map(({ key, language, category, artist, ...station }) => ({
  station: {
    ...station,
    stationId: `station-${key}`,
    isExplicit: false,
    hasAdvertising: key === 'harbour-fm',
    imageUri: imageUri.other('station', key),
  },
  language,
  category,
  artist,
}))

export const stationList = (of = stations) => of.map(({ station }) => station)

/**
 * Holds the whole entries, not just the inner records. They are the same objects as in `stations`,
 * on which the removal of duplicates in `recentStations` relies.
 */
export const stationsById = new Map(stations.map(each => [each.station.stationId, each]))

/** What a profile has listened to, the latest first, and some from before anybody counted. */
export function recentStations({ userData }: MusicServer, profileId: string) {
  // The times are compared as text, which is chronological for ISO times of one format. Plays of
  // anything but a known station fall out in the `flatMap`.
  const heard = userData.all.recents.values
    .filter(recent => recent.profileId === profileId && recent.type === 'play')
    .sort((one, other) => other.time.localeCompare(one.time))
    .flatMap(
      ({ station }) =>
        stationsById.get((station as { stationId: string } | undefined)?.stationId ?? '') ?? [],
    )
  // A set keeps the first place of a repeated entry, so what was heard goes ahead of the three
  // fixed stations. Somebody who has heard just Depot Nights gets it first, then Rádio Alfama and
  // Long Wave Classics. With six or more different stations heard, the fixed ones no longer show.
  return stationList([...new Set([...heard, ...stations.slice(1, 4)])].slice(0, 6))
}

/** In kilometres, as if the first towns lay around whoever asks. */
const distances = [5, 40, 90, 200, 400, 700]

/**
 * Top genres whose lower-case name is not a category id; the others need no entry here.
 */
const categoryOfGenre: Record<string, string> = { 'Pop/Rock': 'pop', 'R&B': 'soul' }

/** Those with music of a genre, or of the one around it. */
export const stationsFor = (genre: string) => {
  // Climbs from a subgenre to the top genre that lists it. A name the tree doesn't know is used as
  // it is, and if no category matches, the list is empty.
  const top = Object.keys(genreTree).find(name => name === genre || genreTree[name]?.includes(genre)) ?? genre
  return stations.filter(({ category }) => category === (categoryOfGenre[top] ?? top.toLowerCase()))
}

const categoryRecord = ([categoryId, name]: (typeof categories)[number]) => ({
  name,
  categoryId,
  imageUri: imageUri.other('station-category', categoryId),
  description: null,
})

function stationInfo(server: MusicServer, stationId: string) {
  const found = stationsById.get(stationId)
  // Both the plain station route and the station page come through here, so an unknown id fails
  // alike for both.
  if (!found) throw missing('such station')
  return {
    station: found.station,
    website: `https://${found.station.stationId}.example`,
    keywords: [found.category, found.station.location],
    description: [
      `${found.station.name} has been on the air from ${found.station.location} since somebody found the transmitter.`,
      'In the mornings there are the weather, the ferries and whatever the night has left on the turntable.',
      'From noon on the listeners choose, which is why some afternoons consist of one song.',
      'After midnight nobody speaks, except to say what was played, and now and then to say that it was good.',
    ].join(' '),
    categories: categories.filter(([id]) => id === found.category).map(categoryRecord),
    streams: [
      {
        streamId: `${stationId}-main`,
        format: 'Flac',
        uri: `api:stations/${stationId}/live?signature=${server.signatureOf(stationId)}`,
        isAvailable: true,
        isDefault: true,
      },
    ],
  }
}

export const stationRoutes = [
  openTo.players.get('/stations/:id/live', ({ home, params: { id = '' }, query }) => {
    const found = stationsById.get(id)
    if (!found) throw missing('such station')
    // The signature covers the station id alone and is the one that `stationInfo` puts into the
    // address, so both places must sign the same text.
    if (query.get('signature') !== home.signatureOf(id)) throw new Refusal(403, 'The address is not signed')
    // The colon makes the artist's name match as the whole last part of the id, not as the tail of
    // a longer name.
    const songs = [...home.library.tracks.values()].filter(({ artistIds }) =>
      artistIds.some(artistId => artistId.endsWith(`:${found.artist}`)),
    )
    // The stream is read piece by piece as the player takes it, instead of being put together
    // beforehand.
    return {
      status: 200,
      headers: { 'content-type': 'application/ogg' },
      body: { kind: 'stream', stream: Readable.from(onTheAir(songs, home.library)) },
    }
  }),
  openTo.phones.get('/stations/:id', ({ home, params }) => json(stationInfo(home, params.id ?? ''))),
  openTo.phones.post('/pages/station', z.object({ stationId: z.string() }), ({ home, body }) => {
    const info = stationInfo(home, body.stationId)
    return page([{ type: 'page.station.info', json: info }])
  }),
  openTo.phones.post('/pages/stationbrowser', z.unknown(), () =>
    page([
      {
        type: 'page.stationbrowser.items',
        json: {
          items: stationList().map(station => ({
            station,
            sortKeys: { name: station.name.toLowerCase() },
            textFilterKeys: [station.name, station.location],
          })),
        },
      },
    ]),
  ),
  openTo.phones.post(
    '/pages/liveradio',
    z.object({
      profileId: z.string(),
      categoryId: z.string().nullish(),
      maxDistance: z.number().nullish(),
      requireLanguages: z.array(z.string()).nullish(),
    }),
    ({ home, body: { profileId, categoryId, maxDistance, requireLanguages } }) => {
      // A missing or empty list of languages means all of them.
      const spoken = stations.filter(
        ({ language }) => !requireLanguages?.length || requireLanguages.includes(language),
      )
      // Distances go by position after the language filter, so they belong to places in the list
      // and not to stations. With a `maxDistance` of 100 the first three remain (5, 40 and 90);
      // without one, up to six.
      const near = spoken
        .slice(0, distances.length)
        .filter((_, index) => distances[index]! <= (maxDistance ?? Number.POSITIVE_INFINITY))
      // Taken from all stations rather than the filtered ones, so that the choice of languages
      // doesn't shrink once one has been chosen.
      const languages = [...new Set(stations.map(({ language }) => language))]
      const part = (name: string, json: unknown) => ({ type: `page.liveradio.${name}`, json })
      // Shared by both forms of the page. Without a category every category is listed, under `all`
      // every one but itself, and under a particular one none.
      const common = [
        part('local_stations', { stations: stationList(near) }),
        part('categories', {
          categories: categories
            .filter(([id]) => !categoryId || (categoryId === 'all' && id !== 'all'))
            .map(categoryRecord),
        }),
      ]
      const category = categories.find(([id]) => id === categoryId)
      if (categoryId && !category) throw missing('such category')
      // A category page opens with the category and lists its stations, or every spoken one for
      // `all`. The front page shows recent and popular stations instead.
      return page(
        category
          ? [
              part('category_info', { category: categoryRecord(category) }),
              ...common,
              part('stations', {
                stations: stationList(
                  spoken.filter(station => [station.category, 'all'].includes(categoryId ?? '')),
                ),
              }),
              part('languages', { languages }),
            ]
          : [
              part('recently_played', { stations: recentStations(home, profileId) }),
              ...common,
              part('popular_stations', { stations: stationList(spoken) }),
              part('languages', { languages }),
            ],
      )
    },
  ),
]
