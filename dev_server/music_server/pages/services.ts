/*
 * Builds the landing pages of the streaming services and the lists behind their headings out of
 * the server's own library. A heading is a plain string that goes, together with the service's
 * name, to tracksFor or servicePlaylists, so a landing page and its "view all" list agree only if
 * both pass the same string. Genres travel as paths or as numbers, and both are turned back into
 * names by means of genreTree. Concerts take another way: they are the library's live albums,
 * filtered by artist, venue, song, year or owner.
 */
import { z } from 'zod'
import { json, missing } from '../../http/answers.ts'
import { genreTree } from '../../library/catalogue.ts'
import type { Album, Library, Track } from '../../library/library.ts'
import { allMixes, tracksFor } from '../../library/mixes.ts'
import { newestFirst } from '../../library/relations.ts'
import { openTo } from '../guards.ts'
import { imageUri } from '../metadata.ts'
import type { MusicServer } from '../music_server.ts'
import { mixRecord, servicePlaylists } from '../playlists.ts'
import {
  albumIds,
  artistIds,
  listed,
  pageAnswer,
  pageRequest,
  type Section,
  trackIds,
  withReviews,
} from './page.ts'
import { venuesOf } from './search.ts'

/** What stands under one heading of a service: the same on its landing page and in the list of all of it. */
function albumsUnder(library: Library, service: string, heading: string, genres: string[] = []): Album[] {
  // The albums are those of the tracks chosen for the heading, in the order in which they first
  // turn up. The Set leaves one entry for an album with several tracks, and an id that the library
  // doesn't know drops out.
  const ids = new Set(tracksFor(library, `${service} ${heading}`, genres, 80).map(({ albumId }) => albumId))
  return [...ids].slice(0, 20).flatMap(id => library.albums.get(id) ?? [])
}
/**
 * The "view all" list sends these as they are, while a landing page takes the first 6 of the same
 * tracks.
 */
const tracksUnder = (library: Library, service: string, heading: string, genres: string[] = []): Track[] =>
  tracksFor(library, `${service} ${heading}`, genres, 24)

/**
 * Only "historyMixes" makes a difference, by leaving out the first four: of six mixes it shows the
 * last two, and of four none. Other headings get them all.
 */
const mixesUnder = (library: Library, heading: string) => {
  const mixes = allMixes(library).map(mix => mixRecord(library, mix))
  return heading === 'historyMixes' ? mixes.slice(4) : mixes
}

/** The section's name and the heading under which "view all" asks for the rest. */
type Headings = [section: string, heading: string][]

/**
 * Turns pairs of section name and heading into sections that a page spreads between those it
 * writes by hand. The section name is for the phone, while the heading alone decides what is in
 * it.
 */
const sectionsOf = {
  albums: (library: Library, service: string, list: Headings, genres?: string[]): Section[] =>
    list.map(([name, heading]) => [
      name,
      { albums: albumIds(albumsUnder(library, service, heading, genres)) },
    ]),
  // The same albums as above for the same heading, but each with its review, or null where it has
  // none.
  reviewed: (library: Library, service: string, list: Headings, genres?: string[]): Section[] =>
    list.map(([name, heading]) => [
      name,
      { albums: withReviews(albumsUnder(library, service, heading, genres)) },
    ]),
  /** Only the first ones: phones list them all, one below the other. */
  tracks: (library: Library, service: string, list: Headings, genres?: string[]): Section[] =>
    list.map(([name, heading]) => [
      name,
      { tracks: trackIds(tracksUnder(library, service, heading, genres).slice(0, 6)) },
    ]),
  // Takes no genres, so a genre filter leaves playlists as they are.
  playlists: (library: Library, service: string, list: Headings): Section[] =>
    list.map(([name, heading]) => [name, { playlists: listed(servicePlaylists(library, service, heading)) }]),
}

/**
 * Goes through the whole library, so the artists come in the library's order and not in the order
 * in which they were marked.
 */
const favoriteArtists = ({ library, userData }: MusicServer, profileId: string) =>
  artistIds([...library.artists.values()].filter(({ id }) => userData.isMarked('favorite', id, profileId)))

/** Genres and moods open a page of their own by their path. */
const chips = (names: string[]) =>
  names.map(name => ({
    name,
    path: name.toLowerCase().replace(/\W+/g, '-'),
    image: { uri: imageUri.other('genre', name) },
  }))
/**
 * Shown as chips, where "Slow Evening" gets the path "slow-evening"; the names themselves also
 * serve as headings when playlists of a genre are gathered.
 */
const moods = ['Focus', 'Slow Evening', 'Wake Up', 'On the Road', 'Rainy Day']
/**
 * A path can't be turned back into a name, since runs of other characters have all become "-": a
 * name like "R&B" gives "r-b". So the path of each genre is made anew and compared, and the first
 * that fits wins. Callers have to deal with undefined, for a path that fits none.
 */
const genreOfPath = (path: string) =>
  Object.keys(genreTree).find(name => chips([name])[0]?.path === decodeURIComponent(path))

/** The service has ids of its own for them. */
const genresOfIds = (ids: readonly string[]) =>
  ids.flatMap(id => Object.keys(genreTree)[Number(id) - 1] ?? [])

/** Of all that a service has, under whatever heading, what belongs to one genre. */
function playlistsOfGenre(library: Library, genre: string) {
  // The genre's place in genreTree picks one playlist from under each heading: the third genre
  // takes the one at index 2. This counts on servicePlaylists keeping to the order of genreTree. A
  // heading with a shorter list adds nothing.
  const place = Object.keys(genreTree).indexOf(genre)
  const headings = ['new', 'staffPicks', 'popular', 'essentials', 'justUpdated', 'hiresHeadphone', ...moods]
  const found = headings.flatMap(heading => servicePlaylists(library, 'tidal', heading)[place] ?? [])
  // Leaves one playlist for each name. It stands where the name first came up, but is the one
  // found last.
  return [...new Map(found.map(playlist => [playlist.name, playlist])).values()]
}

const qobuz = openTo.phones.post(
  '/pages/landing-page/qobuz',
  pageRequest.extend({ filterGenreIds: z.array(z.string()) }),
  ({ home, body }) => {
    const { library } = home
    // The ids are the ones sent in the genres section below, counted from 1, so "2" is the second
    // key of genreTree. An id outside the range is dropped. Only the album sections are narrowed
    // by these genres.
    const genres = genresOfIds(body.filterGenreIds)
    return pageAnswer(library, 'qobuzlanding', [
      ['genres', { genres: Object.keys(genreTree).map((name, index) => ({ name, id: String(index + 1) })) }],
      ...sectionsOf.albums(
        library,
        'qobuz',
        [
          ['new_releases.qobuz_grand_selection', 'grandSelection'],
          ['new_releases.still_trending', 'stillTrending'],
          ['new_releases.press_awards', 'pressAwards'],
          ['new_releases.top_albums_on_qobuz', 'topAlbums'],
          ['taste.ideal_discography', 'idealDiscography'],
          ['taste.qobuzissimes', 'qobuzissimes'],
          ['my_qobuz.favorite_albums', 'favoriteAlbums'],
        ],
        genres,
      ),
      ...sectionsOf.playlists(library, 'qobuz', [
        ['playlists.new_releases', 'newReleases'],
        ['playlists.focus', 'focus'],
        ['playlists.listening_with', 'listeningWith'],
        ['playlists.label_stories', 'labelStories'],
        ['playlists.moods', 'moods'],
        ['playlists.qobuz_artists', 'qobuzArtists'],
        ['playlists.events_and_media', 'eventsAndMedia'],
        ['playlists.hifi_audio_partners', 'hifiPartners'],
        ['my_qobuz.my_playlists', 'myPlaylists'],
      ]),
      ['my_qobuz.favorite_artists', { artists: favoriteArtists(home, body.profileId) }],
      ...sectionsOf.tracks(library, 'qobuz', [['my_qobuz.favorite_tracks', 'favoriteTracks']]),
    ])
  },
)

/**
 * Sections are sent in the order of this array, which is why sectionsOf is called so often for a
 * single pair. A heading may serve two sections, as "popular" does for the overview and for the
 * playlist tab.
 */
const tidal = openTo.phones.post('/pages/landing-page/tidal', pageRequest, ({ home, body }) => {
  const { library } = home
  return pageAnswer(library, 'tidallanding', [
    ['mixes_for_you', { mixes: mixesUnder(library, 'mixesForYou') }],
    ...sectionsOf.tracks(library, 'tidal', [['recommended_new_tracks', 'recommendedNewTracks']]),
    ...sectionsOf.reviewed(library, 'tidal', [['suggested_new_albums', 'suggestedNewAlbums']]),
    ...sectionsOf.playlists(library, 'tidal', [['playlists_popular', 'popular']]),
    ['history_mixes', { mixes: mixesUnder(library, 'historyMixes') }],
    ...sectionsOf.playlists(library, 'tidal', [['just_updated_playlists', 'justUpdated']]),
    ['explore_genres', { genres: chips(Object.keys(genreTree)) }],
    ...sectionsOf.playlists(library, 'tidal', [['hires_headphone_playlists', 'hiresHeadphone']]),
    ...sectionsOf.reviewed(library, 'tidal', [['staff_picks_albums', 'staffPicksAlbums']]),
    ...sectionsOf.playlists(library, 'tidal', [['staff_picks_playlists', 'staffPicks']]),
    ...sectionsOf.tracks(library, 'tidal', [['staff_picks_tracks', 'staffPicksTracks']]),
    ['explore_moods', { moods: chips(moods) }],
    ...sectionsOf.reviewed(library, 'tidal', [['top_albums', 'topAlbums']]),
    ...sectionsOf.tracks(library, 'tidal', [['top_tracks', 'topTracks']]),
    ...sectionsOf.reviewed(library, 'tidal', [['rising_albums', 'risingAlbums']]),
    ...sectionsOf.tracks(library, 'tidal', [['rising_tracks', 'risingTracks']]),
    ...sectionsOf.playlists(library, 'tidal', [
      ['playlists_new', 'new'],
      ['playlists_staff_picks', 'staffPicks'],
      ['playlists_popular_playlist_tab', 'popular'],
      ['playlists_essential', 'essentials'],
    ]),
    ['collection_favorite_artists', { artists: favoriteArtists(home, body.profileId) }],
    ...sectionsOf.reviewed(library, 'tidal', [['collection_favorite_albums', 'favoriteAlbums']]),
    ...sectionsOf.tracks(library, 'tidal', [['collection_favorite_tracks', 'favoriteTracks']]),
  ])
})

const tidalGenre = openTo.phones.post(
  '/pages/landing-page/tidal/genre',
  pageRequest.extend({ genrePath: z.string() }),
  ({ home: { library }, body }) => {
    const genre = genreOfPath(body.genrePath)
    // Has to come before the sections are built, which would otherwise be given undefined as their
    // genre.
    if (!genre) throw missing('such genre')
    // For albums and tracks the path itself is the heading. The "view all" route for genres passes
    // its path in the same way, so the two must change together.
    return pageAnswer(library, 'tidallanding.genre', [
      ['new_playlists', { playlists: listed(playlistsOfGenre(library, genre)) }],
      ...sectionsOf.reviewed(library, 'tidal', [['new_albums', body.genrePath]], [genre]),
      ...sectionsOf.tracks(library, 'tidal', [['new_tracks', body.genrePath]], [genre]),
    ])
  },
)

/**
 * The path from the mood's chip is used directly as the heading, so a mood needs no lookup as a
 * genre does.
 */
const tidalMood = openTo.phones.post(
  '/pages/landing-page/tidal/mood',
  pageRequest.extend({ moodPath: z.string() }),
  ({ home: { library }, body }) =>
    pageAnswer(
      library,
      'tidallanding.mood',
      sectionsOf.playlists(library, 'tidal', [['playlists', body.moodPath]]),
    ),
)

/**
 * The favorites here are headings like the others and don't depend on the profile that asks.
 */
const kkbox = openTo.phones.post('/pages/landing-page/kkbox', pageRequest, ({ home: { library } }) =>
  pageAnswer(library, 'kkboxlanding', [
    ...sectionsOf.playlists(library, 'kkbox', [
      ['because_you_listened_to', 'becauseYouListened'],
      ['daily_picks_for_you', 'dailyPicks'],
      ['new_hits_playlists', 'newHits'],
      ['sessions_playlists', 'sessions'],
      ['featured_playlists', 'featured'],
      ['genre_playlists', 'genre'],
      ['mood_playlists', 'mood'],
      ['favorite_playlists', 'favoritePlaylists'],
    ]),
    ...sectionsOf.albums(library, 'kkbox', [['favorite_albums', 'favoriteAlbums']]),
    ...sectionsOf.tracks(library, 'kkbox', [['favorite_tracks', 'favoriteTracks']]),
  ]),
)

/**
 * The common start of the show lists, so they all share one order. The filter makes a new array,
 * and the library's own albums are left alone.
 */
const showsOf = (library: Library) => newestFirst([...library.albums.values()].filter(({ live }) => live))

/**
 * Sums up the artists of the given shows, in the order in which they first appear. The number is a
 * place in this list and not a lasting id: the shows of a single year are numbered afresh. An
 * artist that the library lacks is left out but still uses up a number, so if the second of three
 * is missing, 1 and 3 remain. numShows counts only the given shows, numAlbums all of the artist's
 * albums.
 */
const liveArtists = (library: Library, shows: Album[]) =>
  [...new Set(shows.flatMap(({ artistIds: ids }) => ids))].flatMap((id, index) => {
    const artist = library.artists.get(id)
    const own = shows.filter(({ artistIds: ids }) => ids.includes(id))
    return artist
      ? {
          nugsArtistId: index + 1,
          artistId: id,
          artistName: artist.name,
          numShows: own.length,
          numAlbums: artist.albumIds.length,
        }
      : []
  })

const nugs = openTo.phones.post('/pages/landing-page/nugs', pageRequest, ({ home, body }) => {
  const { library, userData } = home
  const shows = showsOf(library)
  const artists = liveArtists(library, shows)
  // The year is the first four characters of the date, and each year is kept once, in the order of
  // the shows.
  const years = [...new Set(shows.map(({ date }) => Number(date.slice(0, 4))))]
  // 2019 / 10 is 201.9, rounded down 201, times 10 gives 2010. The years are sorted into their
  // decades below by the same sum, so no decade is left without a year.
  const decades = [...new Set(years.map(year => Math.floor(year / 10) * 10))]
  // Shows are albums, so a profile's own are those marked as in its library.
  const mine = shows.filter(({ id }) => userData.isMarked('library', id, body.profileId))
  // Several sections share the same arrays. The popular releases are the shows back to front, and
  // toReversed makes a copy for them, because reversing in place would also turn round the
  // recommended shows further down.
  return pageAnswer(library, 'nugslanding', [
    ['followed_artists', { artists: artists.slice(0, 1) }],
    ['recently_added_shows', { shows: albumIds(shows) }],
    ['most_popular_releases', { shows: albumIds(shows.toReversed()) }],
    ['artists_you_might_like', { artists }],
    ['recommended_shows', { shows: albumIds(shows) }],
    ['featured_artists', { artists }],
    ['browse_artists', { artists }],
    [
      'browse_years',
      {
        decades: decades.map(decade => ({
          decadeText: `${decade}s`,
          years: years.filter(year => Math.floor(year / 10) * 10 === decade),
        })),
      },
    ],
    ['my_shows', { shows: albumIds(mine) }],
  ])
})

/** "View all" of a heading on a landing page. */
const viewAll = [
  openTo.phones.post(
    '/tidal/genre/:list/:path',
    pageRequest,
    ({ home: { library }, params: { list, path = '' } }) => {
      const genre = genreOfPath(path)
      // Checked before the kind of list, so an unknown genre is reported even if the list is
      // unknown too.
      if (!genre) throw missing('such genre')
      if (list === 'albums') return json({ albums: albumIds(albumsUnder(library, 'tidal', path, [genre])) })
      if (list === 'tracks') return json({ tracks: trackIds(tracksUnder(library, 'tidal', path, [genre])) })
      // Playlists are gathered by the genre's name, while albums and tracks above also need the
      // path as their heading.
      if (list === 'playlists') return json({ playlists: listed(playlistsOfGenre(library, genre)) })
      throw missing('such list')
    },
  ),
  ...['tidal', 'qobuz', 'kkbox'].map(service =>
    openTo.phones.post(
      `/${service}/:list/:heading`,
      pageRequest.extend({ filterGenreIds: z.array(z.string()).default([]) }),
      ({ home, params: { list, heading = '' }, body }) => {
        const { library } = home
        // Only albums heed the genre filter, which is empty when the phone sends none. Mixes are
        // chosen by heading alone, whatever the service, and artists are the profile's favorites
        // under whatever heading.
        switch (list) {
          case 'albums':
            return json({
              albums: albumIds(albumsUnder(library, service, heading, genresOfIds(body.filterGenreIds))),
            })
          case 'tracks':
            return json({ tracks: trackIds(tracksUnder(library, service, heading)) })
          case 'playlists':
            return json({ playlists: listed(servicePlaylists(library, service, heading)) })
          case 'mixes':
            return json({ mixes: mixesUnder(library, heading) })
          case 'artists':
            return json({ artists: favoriteArtists(home, body.profileId) })
        }
        // Reached only for a list that has no case above, as each case returns.
        throw missing('such list')
      },
    ),
  ),
]

/**
 * Lists of shows behind a venue, a song or an artist. Years are compared as the beginning of the
 * date's text, so "2019" fits "2019-07-20", and a song must have exactly the title that was sent.
 */
const shows = [
  openTo.phones.get('/shows/venue/:id', ({ home, params }) => {
    // The id is the number that the search page sent. Both get it from venuesOf, so it leads back
    // to the same venue while the library stays the same. It arrives as text and has to be made a
    // number for the comparison.
    const venue = venuesOf(home).find(({ id }) => id === Number(params.id))
    return json({ shows: albumIds(showsOf(home.library).filter(({ live }) => live?.venue === venue?.name)) })
  }),
  openTo.phones.get('/shows/song/:name', ({ home: { library }, params }) =>
    json({
      shows: albumIds(
        showsOf(library).filter(show => library.tracksOf(show).some(({ title }) => title === params.name)),
      ),
    }),
  ),
  openTo.phones.get(
    '/shows/by_artist/:id/in_year/:year',
    ({ home: { library }, params: { id = '', year = '' } }) =>
      json({
        shows: albumIds(
          showsOf(library).filter(show => show.artistIds.includes(id) && show.date.startsWith(year)),
        ),
      }),
  ),
  openTo.phones.get('/shows/artists/by_year/:year', ({ home: { library }, params: { year = '' } }) =>
    json({
      artists: liveArtists(
        library,
        showsOf(library).filter(({ date }) => date.startsWith(year)),
      ),
    }),
  ),
]

export const serviceRoutes = [qobuz, tidal, tidalGenre, tidalMood, kkbox, nugs, ...viewAll, ...shows]
