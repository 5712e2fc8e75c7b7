import { z } from 'zod'
import { json, missing, page } from '../http/answers.ts'
import { openTo } from './guards.ts'
import { imageUri } from './metadata.ts'
import type { MusicServer } from './music_server.ts'

const seeds = [
  ['harbour-fm', 'Harbour FM', 'Tromsø', '98.4', 'FM', 'English', 'news', 'halden-winter'],
  ['radio-alfama', 'Rádio Alfama', 'Lisbon', '101.1', 'FM', 'Portuguese', 'jazz', 'mirela-vasko'],
  ['long-wave-classics', 'Long Wave Classics', 'Dresden', '153', 'LW', 'German', 'classical', 'teodora-mahr'],
  ['depot-nights', 'Depot Nights', 'Ostrava', null, null, 'Czech', 'electronic', 'ostrava-night-bus'],
  ['cerro-tropical', 'Cerro Tropical', 'Valparaíso', '89.7', 'FM', 'Spanish', 'latin', 'faroles-de-abril'],
  [
    'pine-creek-public',
    'Pine Creek Public Radio',
    'Missoula',
    '90.5',
    'FM',
    'English',
    'folk',
    'hollow-pines-revival',
  ],
] as const

const categories = [
  ['news', 'News & Talk'],
  ['jazz', 'Jazz'],
  ['classical', 'Classical'],
  ['electronic', 'Electronic'],
  ['latin', 'Latin'],
  ['folk', 'Folk & Roots'],
  ['all', 'All categories'],
] as const

export const stations = seeds.map(([key, name, location, frequency, band, language, category, artist]) => ({
  station: {
    stationId: `station-${key}`,
    name,
    isExplicit: false,
    hasAdvertising: key === 'harbour-fm',
    location,
    frequency,
    band,
    imageUri: imageUri.other('station', key),
  },
  language,
  category,
  artist,
}))

export const stationList = (of = stations) => of.map(({ station }) => station)

const categoryRecord = ([categoryId, name]: (typeof categories)[number]) => ({
  name,
  categoryId,
  imageUri: imageUri.other('station-category', categoryId),
  description: null,
})

function stationInfo(server: MusicServer, stationId: string) {
  const found = stations.find(({ station }) => station.stationId === stationId)
  if (!found) throw missing('such station')
  const track = [...server.library.tracks.values()].find(({ artistIds }) =>
    artistIds.some(id => id.endsWith(`:${found.artist}`)),
  )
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
    streams: track
      ? [
          {
            streamId: `${stationId}-main`,
            format: 'Flac',
            uri: `api:${server.playbackPathOf(track.id, 'cd')}`,
            isAvailable: true,
            isDefault: true,
          },
        ]
      : [],
  }
}

export const stationRoutes = [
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
      categoryId: z.string().nullish(),
      maxDistance: z.number().nullish(),
      requireLanguages: z.array(z.string()).nullish(),
    }),
    ({ body: { categoryId, requireLanguages } }) => {
      const spoken = stations.filter(
        ({ language }) => !requireLanguages?.length || requireLanguages.includes(language),
      )
      const languages = [...new Set(stations.map(({ language }) => language))]
      const part = (name: string, json: unknown) => ({ type: `page.liveradio.${name}`, json })
      const common = [
        part('local_stations', { stations: stationList(spoken.slice(0, 2)) }),
        part('categories', {
          categories: categories
            .filter(([id]) => !categoryId || (categoryId === 'all' && id !== 'all'))
            .map(categoryRecord),
        }),
      ]
      const category = categories.find(([id]) => id === categoryId)
      if (categoryId && !category) throw missing('such category')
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
              part('recently_played', { stations: stationList(stations.slice(0, 1)) }),
              ...common,
              part('popular_stations', { stations: stationList(spoken) }),
              part('languages', { languages }),
            ],
      )
    },
  ),
]
