/*
 * Makes playlists and mixes out of the tracks of the library and answers the requests for them.
 * Those of the editors and the streaming services are not stored but made anew when asked for, so
 * an id must hold all that is needed to make the same playlist again. `findPlaylist` relies on
 * this: it looks among the user's playlists first, then the editorial ones, and at last reads
 * service and heading out of the id. The routes for tracks and pages build on it and on the mixes.
 */
import { z } from 'zod'
import { genreTree } from '../library/catalogue.ts'
import { idOf, type Library } from '../library/library.ts'
import { allMixes, type Mix, tracksFor } from '../library/mixes.ts'
import { Seeded } from '../library/seeded.ts'
import { openTo } from './guards.ts'
import { imageUri, tracksAnswer } from './metadata.ts'
import type { MusicServer } from './music_server.ts'
import { notFound, pageAnswer, pageRequest, trackIds } from './pages/page.ts'
import type { Playlist } from './user_data.ts'

/**
 * Key, name, genres and description. The id is made from the key, so a changed key is another
 * playlist to whoever kept the old id.
 */
const editorial = [
  [
    'slow-mornings',
    'Slow Mornings',
    ['Folk', 'Solo Piano'],
    'For the hour before anybody asks you anything.',
  ],
  [
    'night-drive',
    'Night Drive, No Destination',
    ['Electronic', 'Dream Pop'],
    'Street lamps in four-four time.',
  ],
  ['kitchen-jazz', 'Kitchen Jazz', ['Jazz'], 'Onions, butter, brushes.'],
  ['four-centuries', 'Four Centuries in an Hour', ['Classical'], 'From Rodez to Dresden by way of Graz.'],
  ['loud-neighbours', 'Loud Neighbours', ['Pop/Rock', 'Hip-Hop'], 'They started it.'],
  ['warm-floors', 'Warm Floors', ['R&B', 'Latin'], 'Dancing shoes are optional.'],
] as const

/**
 * The id also goes into `tracksFor`, so the choice of tracks hangs on the key and not on the name.
 * `count` is what is asked for; `itemCount` and the length are taken from the tracks that came
 * back.
 */
const madePlaylist = (
  library: Library,
  key: string,
  name: string,
  genres: readonly string[],
  type: string,
  count = 20,
): Playlist => {
  const playlistId = idOf.playlist(key)
  const tracks = tracksFor(library, playlistId, [...genres], count)
  return {
    playlistId,
    profileId: null,
    name,
    curatedBy: type === 'tarnEditorial' ? 'The Tarn Desk' : 'Listening Room',
    imageUris: [...new Set(tracks.map(({ albumId }) => albumId))].slice(0, 4).map(imageUri.album),
    coverImageUri: imageUri.other('playlist', key),
    type,
    itemCount: tracks.length,
    lengthSeconds: tracks.reduce((sum, { seconds }) => sum + seconds, 0),
    canEdit: false,
    canDelete: false,
    isDownloadSupported: false,
    focusFilterBlob: null,
    modificationTime: '2026-01-01T00:00:00.000Z',
    parentId: null,
    items: tracks.map(({ id }, index) => ({ playlistItemId: `${key}-${index + 1}`, trackId: id })),
  }
}

export const editorialPlaylists = (library: Library): Playlist[] =>
  editorial.map(([key, name, genres]) => madePlaylist(library, key, name, genres, 'tarnEditorial'))

const ideas: readonly ((genre: string) => string)[] = [
  genre => `${genre} After Dark`,
  genre => `Freshly Pressed ${genre}`,
  genre => `${genre} for Long Trains`,
  genre => `A Sunday of ${genre}`,
  genre => `${genre} in Small Rooms`,
  genre => `First Takes: ${genre}`,
  genre => `${genre}, Windows Open`,
  genre => `Deep in ${genre}`,
  genre => `${genre} Before Breakfast`,
  genre => `The ${genre} Back Shelf`,
  genre => `${genre} Worth Staying Up For`,
]

/**
 * Leaves no dash in a genre, since dashes part the pieces of a key: "R&B" becomes "rb" and
 * "Singer-Songwriter" becomes "singersongwriter".
 */
const keyOf = (genre: string) => genre.toLowerCase().replace(/\W/g, '')

/** What a streaming service offers under one of its headings: a playlist for each genre. */
export function servicePlaylists(library: Library, service: string, heading: string): Playlist[] {
  // "New Releases" becomes "New_Releases", and doing it again changes nothing. That must stay so:
  // `findPlaylist` passes in the heading as it stands in the id and has to get the same keys and
  // names.
  const words = heading.replace(/\W/g, '_')
  // Where to begin in `ideas`. Each genre takes the next one, going round at the end: from 9, the
  // genres get 9, 10, 0, 1 and so on, so neighbours have different titles.
  const first = new Seeded(`${service} ${words}`).below(ideas.length)
  return Object.keys(genreTree).map((genre, index) => {
    const key = `${service}-${words}-${keyOf(genre)}`
    const name = ideas[(first + index) % ideas.length]!(genre)
    return madePlaylist(library, key, name, [genre], service, 12)
  })
}

export function findPlaylist({ library, userData }: MusicServer, id: string): Playlist | undefined {
  const own =
    userData.all.playlists.get(id) ?? editorialPlaylists(library).find(({ playlistId }) => playlistId === id)
  if (own) return own
  // "40:1:tidal-New_Releases-jazz" gives "tidal" and "New_Releases". The heading ends at the first
  // dash, which it can't contain itself. A service that isn't named here would have playlists that
  // can be listed but not opened.
  const [, service, heading] = /^40:1:(tidal|qobuz|kkbox)-(\w+)-/.exec(id) ?? []
  if (!service || !heading) return undefined
  // The whole id is compared, so one that ends in an unknown genre finds nothing.
  return servicePlaylists(library, service, heading).find(({ playlistId }) => playlistId === id)
}

export const mixRecord = (library: Library, mix: Mix) => {
  // The artists of twelve of its tracks, each once; ids without an artist in the library drop out.
  const touchstones = [
    ...new Set(tracksFor(library, mix.id, mix.genres, 12).flatMap(({ artistIds }) => artistIds)),
  ].flatMap(id => library.artists.get(id)?.name ?? [])
  const artist = mix.artistId
  // One of the two descriptions is filled and the other is null, in step with `descriptionType`.
  return {
    mixId: mix.id,
    descriptionType: artist ? 'ArtistMix' : 'GenreMix',
    artistMixDescription: artist
      ? {
          artistName: mix.title,
          photoUri: imageUri.artist(artist),
          avatarUri: imageUri.artist(artist),
          touchstones: touchstones.slice(0, 4),
        }
      : null,
    genreMixDescription: artist
      ? null
      : {
          genreName: mix.title,
          imageUris: [imageUri.other('mix', mix.id)],
          touchstones: touchstones.slice(0, 4),
        },
  }
}

/**
 * Undefined if there is no such mix, which the routes turn into an empty list.
 */
export const mixTracks = (library: Library, id: string) => {
  const mix = allMixes(library).find(entry => entry.id === id)
  return mix && tracksFor(library, mix.id, mix.genres, 25)
}

/**
 * The two routes for tracks answer an unknown id with an empty list, while the pages answer that
 * it was not found.
 */
export const playlistRoutes = [
  openTo.phones.post('/playlists/:id/tracks', z.unknown(), ({ home, params }) =>
    tracksAnswer(
      home.library,
      (findPlaylist(home, params.id ?? '')?.items ?? []).map(({ trackId }) =>
        home.library.tracks.get(trackId),
      ),
    ),
  ),
  openTo.phones.post('/mixes/:id/tracks', z.unknown(), ({ home, params }) =>
    tracksAnswer(home.library, mixTracks(home.library, params.id ?? '') ?? []),
  ),
  openTo.phones.post('/pages/playlist', pageRequest.extend({ playlistId: z.string() }), ({ home, body }) => {
    const playlist = findPlaylist(home, body.playlistId)
    if (!playlist) return notFound()
    // Set for editorial playlists alone. For the others the genre is read from the end of the id,
    // and the dash before it keeps a short key from matching the tail of a longer one.
    const text = editorial.find(([key]) => idOf.playlist(key) === playlist.playlistId)
    // The items have a section of their own, so the playlist under `info` goes without them.
    return pageAnswer(home.library, 'playlist', [
      ['items', { items: playlist.items }],
      [
        'info',
        {
          playlist: { ...playlist, items: [] },
          description: text?.[3] ?? null,
          externalLink: text ? `https://playlists.example/${text[0]}` : null,
          genres:
            text?.[2] ?? Object.keys(genreTree).filter(genre => body.playlistId.endsWith(`-${keyOf(genre)}`)),
        },
      ],
    ])
  }),
  openTo.phones.post(
    '/pages/mix',
    pageRequest.extend({ mixId: z.string() }),
    ({ home: { library }, body }) => {
      const mix = allMixes(library).find(({ id }) => id === body.mixId)
      if (!mix) return notFound()
      return pageAnswer(library, 'mix', [
        ['info', { mix: mixRecord(library, mix) }],
        ['items', { items: [{ tracks: trackIds(mixTracks(library, mix.id) ?? []) }] }],
      ])
    },
  ),
]
