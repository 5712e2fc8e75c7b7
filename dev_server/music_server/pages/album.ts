/*
 * Answers the phone's requests for the page of an album and the page of a live show. Each handler
 * looks the album up, gives notFound() if there is none to show, and otherwise passes pageAnswer a
 * list of pairs, the name of a part and its content. The functions above the routes build the
 * larger parts from the library and the user data without changing either. Suggestions of other
 * albums and artists come from the relation helpers. Ratings and what counts as owned depend on
 * the profile named in the request.
 */
import { z } from 'zod'
import { type Album, type Library, musicGenres, type Track } from '../../library/library.ts'
import {
  type Contribution,
  collaborators,
  contributionsTo,
  newestFirst,
  related,
  versionsOf,
} from '../../library/relations.ts'
import { openTo } from '../guards.ts'
import { creditsOf, imageUri, recordingDates, roleRecord } from '../metadata.ts'
import type { MusicServer } from '../music_server.ts'
import {
  albumIds,
  artistIds,
  genreRecord,
  localized,
  notFound,
  pageAnswer,
  pageRequest,
  trackIds,
  unlessEmpty,
  withBiographies,
  withReviews,
} from './page.ts'

/**
 * Gives whole tags, not ids, and looks through all of them. Any kind of object id will do, which
 * is why the artist and composition pages use it too. The profile plays no part.
 */
export const tagsOn = ({ userData }: MusicServer, objectId: string) =>
  userData.all.tags.values.filter(({ items }) => items.some(item => item.objectId === objectId))

function info(server: MusicServer, album: Album, profileId: string) {
  // Ratings are kept under the profile id, a space and the album id, so the key must be put
  // together in just this way.
  const rating = server.userData.all.albumRatings.get(`${profileId} ${album.id}`)
  // An import date of 2024-03-09 becomes 20240309. The codes are derived from the album's place:
  // 42 gives the product code 7300000000042, always 13 digits while the place has at most 11, and
  // the catalogue number TL 1042.
  return {
    albumId: album.id,
    mainArtistsIds: album.artistIds,
    rating: rating?.rating ?? null,
    tags: tagsOn(server, album.id),
    localizedGenres: album.genres.map(genreRecord),
    addedDate: album.importDate.slice(0, 10).replaceAll('-', ''),
    ...recordingDates(album),
    labels: [album.label],
    releaseProductCode: `73${String(album.place).padStart(11, '0')}`,
    releaseCountry: null,
    releaseCatalogNumber: `TL ${1000 + album.place}`,
    isIdentified: !album.unidentified,
    albumArtistWithLinks: null,
  }
}

/**
 * Finds the section of a work that a track's part belongs to. The composition's sections run
 * parallel to its parts, so the position of the part name picks the section.
 */
function sectionOf(library: Library, { compositionId = '', partName = '' }: Track): string | null {
  const { parts = [], sections } = library.compositions.get(compositionId) ?? {}
  // With the parts A, B and C, a track of part B gets sections[1]. A part that is not listed gives
  // index -1, which reads undefined and ends as null, as do a missing composition and one without
  // sections.
  return sections?.[parts.indexOf(partName)] ?? null
}

/**
 * A track counts as having an interesting composition as soon as it names one; whether the library
 * knows that composition is not checked.
 */
const listing = (library: Library, album: Album) => ({
  tracks: library.tracksOf(album).map(track => ({
    trackId: track.id,
    credits: creditsOf(library, track),
    isCompositionInteresting: track.compositionId !== undefined,
    sectionName: sectionOf(library, track),
    partName: track.partName ?? null,
    isTrackHidden: false,
  })),
})

const discs = (library: Library, album: Album) => ({
  discs: album.discs.map(({ title, trackIds: ids, albumId }, index) => {
    // A disc may also be an album in its own right, as in a box. It then brings its own date and
    // picture and can be opened; otherwise it takes the date of the whole album and the other two
    // are null.
    const alone = library.albums.get(albumId ?? '')
    const { date } = alone ?? album
    // Discs are numbered from 1 by their position. A track id that the library does not know still
    // counts in trackCount but adds no seconds.
    return {
      mediaNumber: index + 1,
      title: title ?? null,
      year: Number(date.slice(0, 4)),
      releaseDate: date,
      imageUri: alone ? imageUri.album(alone.id) : null,
      trackCount: ids.length,
      lengthSeconds: ids.reduce((sum, id) => sum + (library.tracks.get(id)?.seconds ?? 0), 0),
      openAlbumId: alone?.id ?? null,
    }
  }),
})

/**
 * Groups the contributions to all tracks of the album by artist, once for each list on the credits
 * part of the page.
 */
function credits(library: Library, album: Album) {
  // Each contribution is copied with the id of its track, because after the flattening nothing
  // else would tell where it came from.
  const all = library
    .tracksOf(album)
    .flatMap(track => contributionsTo(library, track).map(entry => ({ ...entry, trackId: track.id })))
  // Only contributions of the given kinds are looked at, so the roles and trackIds of an entry
  // leave out what the same artist did in another capacity.
  const summary = (kinds: Contribution['type'][]) => {
    const own = all.filter(({ type }) => kinds.includes(type))
    // The groups come in the order in which artists first appear, so the credits follow the order
    // of the tracks.
    return [...Map.groupBy(own, ({ artist }) => artist.id)].map(([artistId, entries]) => {
      // Names a role once, however many tracks it was played on.
      const rolesOf = (...types: Contribution['type'][]) =>
        [...new Set(entries.filter(({ type }) => types.includes(type)).map(({ role }) => role))].map(
          roleRecord,
        )
      return {
        artistId,
        roles: rolesOf(...kinds),
        types: [...new Set(entries.map(({ type }) => type))],
        trackIds: [...new Set(entries.map(({ trackId }) => trackId))],
        productionRoles: rolesOf('Production'),
        performanceRoles: rolesOf('MainPerformer', 'Conductor', 'Ensemble', 'Performer'),
        composerRoles: rolesOf('Composer'),
      }
    })
  }
  // Worked out first because alsoPerformsOn leaves these artists out. Someone who conducts track 1
  // and merely performs on track 3 is listed under creditedOn alone, with track 1 only.
  const main = summary(['MainPerformer', 'Conductor', 'Ensemble'])
  return {
    creditedOn: main,
    alsoPerformsOn: summary(['Performer']).filter(
      ({ artistId }) => !main.some(credit => credit.artistId === artistId),
    ),
    composers: summary(['Composer']),
    production: summary(['Production']),
  }
}

function versions(server: MusicServer, album: Album, profileId: string) {
  // The path within the music folder is given only for local versions; one from a service has no
  // location. The version whose page is open is the primary one.
  const all = versionsOf(server.library, album).map(version => ({
    albumId: version.id,
    version: version.version ?? null,
    trackCount: server.library.tracksOf(version).length,
    formats: ['FLAC 44.1 kHz 16bit'],
    contentSources: [version.service ?? 'Local'],
    isPrimary: version.id === album.id,
    contentLocations: version.service
      ? []
      : [{ location: 'Music', path: [version.artistText, version.title] }],
  }))
  const isInLibrary = (id: string) => server.userData.isMarked('library', id, profileId)
  // What decides is whether the profile has the version in its library, not whether it comes from
  // a service. So each version lands in exactly one of the two filled lists.
  return {
    libraryGroupVersions: all.filter(({ albumId }) => isInLibrary(albumId)),
    libraryOtherVersions: [],
    streamingVersions: all.filter(({ albumId }) => !isInLibrary(albumId)),
  }
}

export const albumPageRoutes = [
  openTo.phones.post('/pages/album', pageRequest.extend({ albumId: z.string() }), async ({ home, body }) => {
    const { library, userData } = home
    const album = library.albums.get(body.albumId)
    if (!album) return notFound()
    const artists = album.artistIds.flatMap(id => library.artists.get(id) ?? [])
    // A set of ids, so that an album shared by two of the artists appears once.
    const theirs = new Set(artists.flatMap(({ albumIds: ids }) => ids))
    const others = newestFirst([...library.albums.values()].filter(({ id }) => theirs.has(id))).filter(
      ({ id }) => id !== album.id,
    )
    // Filtering keeps the order, so the owned albums are newest first as well.
    const owned = others.filter(({ id }) => userData.isMarked('library', id, body.profileId))
    const close = related(album, library.albums.values(), 18)
    // At most six, and no more than half rounded up, so that something is left for
    // recommended_for_you: of 18 related albums 6 are taken, of 5 only 3.
    const fresh = newestFirst(close).slice(0, Math.min(6, Math.ceil(close.length / 2)))
    const partners = collaborators(library, album)
    // Years of one decade share their first three digits, so 1987 goes with 1981 but not with
    // 1990.
    const byDecade = related(album, library.albums.values(), 40).filter(
      ({ date }) => date.slice(0, 3) === album.date.slice(0, 3),
    )
    // From 1987 the digits 198 and a 0 make 1980, and the section then runs to 1989.
    const decade = Number(`${album.date.slice(0, 3)}0`)
    // Similar artists are sought for the first known artist only, and an album without one has no
    // such content. In recommended_for_you the albums in fresh are left out by comparing the
    // objects themselves, so both lists must hold the library's own albums and not copies.
    return pageAnswer(library, 'album', [
      ['info', info(home, album, body.profileId)],
      ['tiny_cover', await home.pictures.get(album.id, 'cover', 16, 16, album.place)],
      ['tracks', listing(library, album)],
      ['discs', discs(library, album)],
      ['selected_discography', unlessEmpty({ isFallback: false, albums: albumIds(others) })],
      ['selected_discography_in_library', unlessEmpty({ isFallback: false, albums: albumIds(owned) })],
      [
        'more_from_collaborators',
        unlessEmpty({
          albums: albumIds(
            partners.flatMap(({ albumIds: ids }) => ids.flatMap(id => library.albums.get(id) ?? [])),
          ),
          artists: artistIds(partners),
        }),
      ],
      ['recommended_new_releases', unlessEmpty({ albums: withReviews(fresh) })],
      [
        'recommended_for_you',
        unlessEmpty({ albums: albumIds(close.filter(other => !fresh.includes(other)).slice(0, 8)) }),
      ],
      [
        'similar_artists',
        artists[0] &&
          unlessEmpty({ artists: withBiographies(related(artists[0], library.artists.values(), 8)) }),
      ],
      ['similar_albums', unlessEmpty({ albums: albumIds(close.slice(0, 12)), similarityType: 'genre' })],
      [
        'explore_albums',
        unlessEmpty({
          sections:
            byDecade.length > 0
              ? [
                  {
                    albums: albumIds(byDecade),
                    type: 'explore_genre_by_period',
                    genre: musicGenres(album)[0] ?? null,
                    startYear: decade,
                    endYear: decade + 9,
                  },
                ]
              : [],
        }),
      ],
      ['credits', credits(library, album)],
      ['review', album.review ? { text: album.review, author: 'The Tarn Desk' } : undefined],
      ...localized('reviewv2', body, 'rovi-albums', album.review, {
        title: album.title,
        about: album.review ?? `an album by ${album.artistText}.`,
        related: {
          heading: 'Musicians',
          objects: album.artistIds.flatMap(id => library.artists.get(id) ?? []),
        },
      }),
      ['versions', versions(home, album, body.profileId)],
    ])
  }),

  openTo.phones.post(
    '/pages/show',
    pageRequest.extend({ albumId: z.string() }),
    ({ home: { library }, body }) => {
      const album = library.albums.get(body.albumId)
      // An album that exists but was not recorded live has no show page either.
      if (!album?.live) return notFound()
      const shows = [...library.albums.values()].filter(({ live, id }) => live && id !== album.id)
      const [artist] = album.artistIds.flatMap(id => library.artists.get(id) ?? [])
      // Compares the artist line as printed, not the ids, so a show billed with an additional
      // guest does not count as the artist's own.
      const own = shows.filter(({ artistText }) => artistText === album.artistText)
      return pageAnswer(library, 'show', [
        ['info', { albumId: album.id, lengthSeconds: library.secondsOf(album), albumArtistWithLinks: null }],
        [
          'tracks',
          {
            sets: album.discs.map(({ title, trackIds: ids }, index) => {
              // Unknown tracks are dropped before counting, so the count, the length and the list
              // of a set agree. A second disc without a title is called Set 2.
              const tracks = ids.flatMap(id => library.tracks.get(id) ?? [])
              return {
                setName: title ?? `Set ${index + 1}`,
                trackCount: tracks.length,
                lengthSeconds: tracks.reduce((sum, { seconds }) => sum + seconds, 0),
                tracks: trackIds(tracks),
              }
            }),
          },
        ],
        ['latest_live_shows', unlessEmpty({ shows: albumIds(newestFirst(own)) })],
        ['popular_live_shows', unlessEmpty({ shows: albumIds(own) })],
        ['fans_also_listened_to', unlessEmpty({ shows: albumIds(shows) })],
        [
          'similar_artists',
          artist && unlessEmpty({ artists: withBiographies(related(artist, library.artists.values(), 8)) }),
        ],
      ])
    },
  ),
]
