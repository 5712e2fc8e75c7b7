/*
 * Puts together the home, search and genre pages from the library and from what a profile has
 * played. The history is summed into minutes per artist, album, genre and day, and from this come
 * the charts, the recent artists and the seeds of the daily picks. The rest is drawn from the
 * catalogue, the playlists and the stations. Everything is worked out anew for each request, and
 * pageAnswer turns the named sections into the answer.
 */
import { z } from 'zod'
import { clock } from '#common/clock.ts'
import { genreTexts, genreTree } from '../../library/catalogue.ts'
import type { Album, Artist } from '../../library/library.ts'
import { allMixes } from '../../library/mixes.ts'
import { collaborators, newestFirst, related, tracksOfArtist } from '../../library/relations.ts'
import { Seeded } from '../../library/seeded.ts'
import { openTo } from '../guards.ts'
import type { MusicServer } from '../music_server.ts'
import { editorialPlaylists, mixRecord, servicePlaylists } from '../playlists.ts'
import { recentStations, stationList, stations, stationsFor } from '../stations.ts'
import { byForm } from './artist.ts'
import {
  albumIds,
  artistIds,
  genreRecord,
  listed,
  notFound,
  pageAnswer,
  pageRequest,
  trackIds,
  unlessEmpty,
  withBiographies,
  withReviews,
} from './page.ts'

const day = 24 * 60 * 60 * 1000

/** How long somebody has listened to what, within some days. */
function listening({ library, userData }: MusicServer, profileId: string, days: number) {
  // A day here is 24 hours back from now and not a calendar day, so the window moves with the
  // clock.
  const since = clock.now() - days * day
  const minutes = {
    artists: new Map<string, number>(),
    albums: new Map<string, number>(),
    genres: new Map<string, number>(),
  }
  // The oldest day is first, and the last place is for the 24 hours up to now.
  const daily = Array.from({ length: days }, () => 0)
  const add = (to: Map<string, number>, key: string, amount: number) =>
    to.set(key, (to.get(key) ?? 0) + amount)
  for (const play of userData.plays) {
    const age = clock.now() - Date.parse(play.timestamp)
    const track = library.tracks.get(play.trackId)
    // Leaves out other profiles, plays dated in the future, those from before the window and those
    // of tracks the library does not know.
    if (play.profileId !== profileId || age < 0 || Date.parse(play.timestamp) < since || !track) continue
    const amount = play.playedSeconds / 60
    // With 28 days, a play of 30 hours ago is one whole day old and goes to place 26, next to the
    // last.
    const place = days - 1 - Math.floor(age / day)
    daily[place] = (daily[place] ?? 0) + amount
    add(minutes.albums, track.albumId, amount)
    // Each artist and each genre gets the full time of the play, so their sums can be more than
    // the time listened.
    for (const id of track.artistIds) add(minutes.artists, id, amount)
    for (const genre of library.albums.get(track.albumId)?.genres ?? []) add(minutes.genres, genre, amount)
  }
  // Ten at most, the longest first. Sorting goes by the rounded minutes, and equal ones stay in
  // the order they were first met.
  const top = (of: Map<string, number>) =>
    [...of]
      .map(([key, amount]) => ({ key, minutesPlayed: Math.round(amount) }))
      .sort((one, other) => other.minutesPlayed - one.minutesPlayed)
      .slice(0, 10)
  return {
    daily: daily.map(Math.round),
    artists: top(minutes.artists),
    albums: top(minutes.albums),
    genres: top(minutes.genres),
  }
}

/**
 * The 28 days, the four week starts and the 27 in the dates belong together, so changing one means
 * changing all.
 */
function recentListening(server: MusicServer, profileId: string) {
  const { daily } = listening(server, profileId, 28)
  // Adds up days that are already rounded, so the weeks and the total agree with the daily numbers
  // sent beside them.
  const weekly = [0, 7, 14, 21].map(start =>
    daily.slice(start, start + 7).reduce((sum, value) => sum + value, 0),
  )
  // Place 27 is today and place 0 is 27 days ago. toISOString gives the dates in UTC.
  return {
    dates: daily.map((_, index) => new Date(clock.now() - (27 - index) * day).toISOString().slice(0, 10)),
    dailyMinutesPlayed: daily,
    maxDailyMinutesPlayed: Math.max(...daily),
    weeklyMinutesPlayed: weekly,
    maxWeeklyMinutesPlayed: Math.max(...weekly),
    totalMinutesPlayed: weekly.reduce((sum, value) => sum + value, 0),
  }
}

/** A few handfuls of albums a day, each with what it grew from; other ones tomorrow. */
function dailyPicks({ library }: MusicServer, date: string, heard: Artist[]) {
  // Seeded by the date alone, so the choice does not change with each visit on the same day as
  // long as the albums and the artists heard stay the same.
  const chance = new Seeded(date)
  // Takes only the first 200 albums, which bounds the work, and leaves out those without an artist
  // of their own.
  const albums = [...library.albums.values()].slice(0, 200).filter(({ artistIds: ids }) => ids.length > 0)
  const pick = (among: Album[]) => chance.pick(among)
  // The place in this list matters too: it chooses the artist, which new release is shown and
  // whether an artist is named as the seed.
  const reasons = ['listened', 'new_release', 'added', 'similar', 'new_release', 'similar']
  const boxes = reasons.map((reason, index) => {
    // Goes round when there are fewer artists than boxes: two artists take turns, three boxes
    // each. With no history there is none.
    const artist = heard.length > 0 ? heard[index % heard.length] : undefined
    const own = albums.filter(({ artistIds: ids }) => artist && ids.includes(artist.id))
    // Without an artist, or with none of the artist's albums among these, any album can be the
    // seed.
    const seed = pick(own.length > 0 ? own : albums)
    // A new release names no seed. Of the others, only those at an even place name the artist,
    // which are the first and the third box.
    const isNew = reason === 'new_release'
    // The two new releases are at places 1 and 4, so they show the second and the fifth newest
    // album and not the same one twice.
    const picks = isNew ? newestFirst(albums).slice(index, index + 1) : related(seed, albums, 8)
    return {
      oneBoxType: 'dailyPicks',
      reason,
      itemType: 'album',
      albums: albumIds(picks),
      displayAlbums: albumIds(picks.slice(0, 3)),
      displayArtists: picks.slice(0, 3).map(({ artistText }) => artistText),
      seedAlbum: isNew ? null : { albumId: seed.id },
      seedArtist: !isNew && artist && index % 2 === 0 ? { artistId: artist.id } : null,
      genres: reason === 'similar' ? seed.genres : [],
    }
  })
  return { boxes, generatedForDate: date }
}

/**
 * Up to four artists for each genre, the first ones in the order of the library.
 */
const genresForYou = ({ library }: MusicServer, names: string[]) => ({
  genres: names.map(genre => ({
    genre,
    localizedGenre: genreRecord(genre),
    artists: artistIds(
      [...library.artists.values()].filter(({ genres }) => genres.includes(genre)).slice(0, 4),
    ),
  })),
})

export const homeRoutes = [
  openTo.phones.post(
    '/pages/home',
    pageRequest.extend({ localTime: z.string(), whatYouveBeenListeningToPeriod: z.string() }),
    ({ home, body }) => {
      const { library } = home
      const { profileId, localTime, whatYouveBeenListeningToPeriod: period } = body
      // The names are also sent to the phone as the valid periods, so an entry added here is
      // offered there too.
      const periods: Record<string, number> = { week: 7, month: 30, year: 365 }
      // A period that is not in the list is counted as a week.
      const heard = listening(home, profileId, periods[period] ?? 7)
      // Goes by the last 28 days whatever period was chosen, so changing the chart does not change
      // the artists or the picks. Ids without an artist are dropped.
      const recentArtists = listening(home, profileId, 28).artists.flatMap(
        ({ key }) => library.artists.get(key) ?? [],
      )
      // Undefined in a library without compositions, and its section then has no content.
      const classical = [...library.compositions.values()][0]
      // The artists come by time listened, so this is the circle of the most heard one who has
      // worked with anybody. It is undefined when none has.
      const [partner] = recentArtists
        .map(artist => collaborators(library, artist))
        .filter(({ length }) => length > 0)
      // The first ten characters of the phone's local time are its date, so the daily picks change
      // at the user's midnight and not the server's.
      return pageAnswer(library, 'home', [
        ['daily_picks', dailyPicks(home, localTime.slice(0, 10), recentArtists)],
        [
          'new_releases_for_you',
          { albums: withReviews(newestFirst([...library.albums.values()].slice(0, 200)).slice(0, 10)) },
        ],
        ['your_daily_mixes', { mixes: allMixes(library).map(mix => mixRecord(library, mix)) }],
        ['recent_listening', recentListening(home, profileId)],
        [
          'what_youve_been_listening_to',
          {
            isProfileEmpty: heard.albums.length === 0,
            period,
            validPeriods: Object.keys(periods),
            topArtists: heard.artists.map(({ key, minutesPlayed }) => ({ artistId: key, minutesPlayed })),
            maxArtistMinutesPlayed: heard.artists[0]?.minutesPlayed ?? 0,
            topAlbums: heard.albums.map(({ key, minutesPlayed }) => ({ albumId: key, minutesPlayed })),
            maxAlbumMinutesPlayed: heard.albums[0]?.minutesPlayed ?? 0,
            genres: heard.genres.map(({ key, minutesPlayed }) => ({
              genre: genreRecord(key),
              minutesPlayed,
            })),
          },
        ],
        ['tarn_editorial_playlists', { playlists: listed(editorialPlaylists(library)) }],
        ['recently_played_stations', { stations: recentStations(home, profileId) }],
        ['local_stations', { stations: stationList(stations.slice(0, 6)) }],
        ['your_recent_artists', unlessEmpty({ artists: artistIds(recentArtists) })],
        ['genres_for_you', genresForYou(home, Object.keys(genreTree).slice(0, 6))],
        [
          'performing_the_music_of',
          classical && {
            artist: { artistId: classical.composerId },
            tracks: classical.trackIds.map(trackId => ({ trackId })),
          },
        ],
        [
          'collaborators',
          partner && {
            artists: artistIds(partner),
            tracks: trackIds(partner.flatMap(artist => tracksOfArtist(library, artist)).slice(0, 8)),
          },
        ],
        ...['tidal', 'kkbox', 'qobuz'].map(
          service =>
            [`${service}_playlists`, { playlists: listed(servicePlaylists(library, service, 'new')) }] as [
              string,
              unknown,
            ],
        ),
      ])
    },
  ),

  openTo.phones.post('/pages/searchlanding', pageRequest, ({ home }) =>
    pageAnswer(home.library, 'searchlanding', [
      ['popular_stations', { stations: stationList() }],
      ['services', { services: ['tidal', 'qobuz', 'kkbox', 'nugs'] }],
      ['genres_for_you', genresForYou(home, Object.keys(genreTree))],
    ]),
  ),

  openTo.phones.post('/pages/genre', pageRequest.extend({ genre: z.string() }), ({ home, body }) => {
    const { library, userData } = home
    // Undefined for a top genre, which is listed under no other.
    const parent = Object.keys(genreTree).find(name => genreTree[name]?.includes(body.genre))
    const inner = genreTree[body.genre] ?? []
    // A genre is known if it is under another or is a top one itself. Only a name that is neither
    // gives not found.
    if (!parent && !(body.genre in genreTree)) return notFound()
    // Looks for this very name: an album that lists only an inner genre does not belong to the one
    // above it on this page.
    const belongs = ({ genres }: { genres: string[] }) => genres.includes(body.genre)
    const albums = [...library.albums.values()].filter(belongs)
    const artists = [...library.artists.values()].filter(belongs)
    const owned = albums.filter(({ id }) => userData.isMarked('library', id, body.profileId))
    // Artists of this genre with at least one owned album in it. Owning something of theirs in
    // another genre is not enough.
    const ownArtists = artists.filter(({ albumIds: ids }) =>
      owned.some((album: Album) => ids.includes(album.id)),
    )
    const composers = artists.filter(({ composer }) => composer === 'classical')
    // Chosen by composer: a work is listed when its composer belongs to this genre and is
    // classical, whatever the work itself is.
    const works = [...library.compositions.values()].filter(({ composerId }) =>
      composers.some(({ id }) => id === composerId),
    )
    // Used twice below, whole as the popular stations and with its first one alone as the local
    // station.
    const close = stationsFor(body.genre)
    // Most of the lists go through unlessEmpty, since a genre may well have no owned albums,
    // composers or stations. The recommended albums leave out owned ones by identity, which works
    // because both lists hold the same objects.
    return pageAnswer(library, 'genre', [
      [
        'info',
        {
          ...genreRecord(body.genre),
          subGenres: inner.map(genreRecord),
          parent: parent ?? null,
          localizedParent: parent ?? null,
          description: genreTexts[body.genre] ?? null,
        },
      ],
      ['your_albums', unlessEmpty({ albums: withReviews(owned.slice(0, 20)) })],
      ['your_artists', unlessEmpty({ artists: withBiographies(ownArtists.slice(0, 20)) })],
      ['new_releases_for_fans_of', unlessEmpty({ albums: withReviews(newestFirst(albums).slice(0, 8)) })],
      [
        'recommended_albums',
        unlessEmpty({ albums: withReviews(albums.filter(album => !owned.includes(album)).slice(0, 8)) }),
      ],
      ['recommended_artists', unlessEmpty({ artists: withBiographies(artists.slice(0, 8)) })],
      ['top_composers', unlessEmpty({ artists: withBiographies(composers) })],
      ['notable_compositions', unlessEmpty(byForm(works))],
      ['popular_stations', unlessEmpty({ stations: stationList(close) })],
      ['local_stations', unlessEmpty({ stations: stationList(close.slice(0, 1)) })],
    ])
  }),
]
