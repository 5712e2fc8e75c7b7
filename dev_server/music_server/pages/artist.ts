/*
 * Answers the phone's requests for the page of an artist and the page of a composition. Each
 * handler looks its object up, gives notFound() if it is unknown, works out the lists that several
 * parts share, and passes pageAnswer pairs of a part's name and its content. For an artist these
 * lists are the albums, works, discography and tracks, from which most other parts are filtered or
 * cut. Relations between artists, albums and works come from the helpers in relations.ts. Nothing
 * in the library or the user data is changed.
 */
import { z } from 'zod'
import type { Album, Artist, Composition } from '../../library/library.ts'
import {
  albumsOf,
  artistsNamed,
  collaborators,
  compositionsOf,
  discographyOf,
  groupsOf,
  mostHeard,
  namesakesOf,
  newestFirst,
  performersOf,
  primeOf,
  related,
  tracksOfArtist,
} from '../../library/relations.ts'
import { openTo } from '../guards.ts'
import { tagsOn } from './album.ts'
import {
  albumIds,
  artistIds,
  compositionIds,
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
 * The keys are strings, so numbers are padded to sort properly as text. A lower place means more
 * popular: 42 gives 000958 and 7 gives 000993. This holds for places up to 1000, beyond which a
 * minus sign would spoil the order. Lower case keeps capitals from affecting the order of titles.
 */
const sortKeys = (album: Album) => ({
  popularity: String(1000 - album.place).padStart(6, '0'),
  date: album.date,
  albumTitle: album.title.toLowerCase(),
})

/**
 * Symphony becomes Symphonies, and Sonata becomes Sonatas.
 */
export const pluralOf = (form: string) => (form.endsWith('y') ? `${form.slice(0, -1)}ies` : `${form}s`)

/**
 * Forms come in the order of their first appearance, and each composition stands under its one
 * form. The composition page uses this as well and picks a single form from the result.
 */
export const byForm = (compositions: Composition[]) => ({
  forms: [...new Set(compositions.map(({ form }) => form))].map(form => ({
    form,
    localizedForm: { name: form, localizedName: form, localizedNamePlural: pluralOf(form) },
    compositions: compositionIds(compositions.filter(composition => composition.form === form)),
  })),
})

/**
 * Goes by the artist's main occupation, so somebody who conducts besides playing an instrument is
 * not included.
 */
const isConductor = ({ plays }: Artist) => plays === 'Conductor'

export const artistPageRoutes = [
  openTo.phones.post('/pages/artist', pageRequest.extend({ artistId: z.string() }), ({ home, body }) => {
    const { library, userData } = home
    const artist = library.artists.get(body.artistId)
    if (!artist) return notFound()
    // Expects the id of an album; tracks are tested through their albumId.
    const isOwned = (id: string) => userData.isMarked('library', id, body.profileId)
    const albums = newestFirst(albumsOf(library, artist))
    const works = compositionsOf(library, artist)
    const discography = discographyOf(library, artist)
    const performed = tracksOfArtist(library, artist)
    // Recordings of the works this artist wrote, whoever performs them.
    const others = works.flatMap(({ trackIds: ids }) => ids.flatMap(id => library.tracks.get(id) ?? []))
    // Each group is copied with only its owned albums, because the full discography is still
    // needed below. Groups left empty are dropped, so owned.length also tells whether the profile
    // has anything by the artist.
    const owned = discography
      .map(group => ({ ...group, albums: group.albums.filter(({ id }) => isOwned(id)) }))
      .filter(group => group.albums.length > 0)
    // Those who neither perform nor write have played in a group, or made others' records.
    const behind = () => discography.flatMap(group => group.albums.flatMap(album => library.tracksOf(album)))
    // The first list that is not empty wins: the artist's own tracks, then recordings of their
    // works. A composer who never performs but has 12 recorded tracks gets those 12. The last
    // resort is a function, so the discography is only walked when both are empty.
    const tracks = mostHeard([performed, others].find(({ length }) => length > 0) ?? behind())
    // Works of which this artist plays at least one track, whoever wrote them.
    const played = [...library.compositions.values()].filter(({ trackIds: ids }) =>
      ids.some(id => library.tracks.get(id)?.artistIds.includes(artist.id)),
    )
    const similar = related(artist, library.artists.values(), 10)
    const partners = collaborators(library, artist)
    // Still newest first, like albums; the popular shows are this same list reversed.
    const shows = albums.filter(({ live }) => live)
    const performers = performersOf(library, works)
    // The composer of the first such work stands for all of them in performing_the_music_of. If
    // the artist plays no known work this is undefined, and so is the part.
    const composerId = played[0]?.composerId
    // Compares the country and not the town, and leaves out the artist, who would otherwise match
    // too.
    const birthplace = [...library.artists.values()].filter(
      ({ country, id }) => country === artist.country && id !== artist.id,
    )
    const isClassical = artist.genres.includes('Classical')
    const prime = primeOf(albums)
    // Takes the first group of the discography; the default covers an artist who has none.
    const [ownAlbums = []] = discography.map(group => group.albums)
    // Sorts a copy, since the array belongs to the discography. A lower place comes first, so 3
    // goes before 17.
    const recommended = ownAlbums.toSorted((one, other) => one.place - other.place)
    // Similar artists get their kind of relationship by position, in a cycle of three: the first
    // and the fourth are Followed, the second Influenced, the third IsAssociatedWith. Similar
    // composers are offered only to an artist who has written something. Parts such as
    // collaborators and in_their_prime may be undefined when there is nothing to tell.
    return pageAnswer(library, 'artist', [
      [
        'info',
        {
          artistId: artist.id,
          tarnArtistId: artist.key,
          birthDate: artist.born ?? null,
          birthPlace: `${artist.birthPlace}, ${artist.country}`,
          deathDate: artist.died ?? null,
          deathPlace: artist.deathPlace ?? null,
          isClassicalComposerOnly: artist.composer === 'classical',
          type: artist.group ? 'group' : 'individual',
          localizedGenres: artist.genres.map(genreRecord),
          tags: tagsOn(home, artist.id),
          isClassical,
          isInLibrary: owned.length > 0,
        },
      ],
      ['popular_tracks', unlessEmpty({ tracks: trackIds(tracks.slice(0, 10)) })],
      [
        'popular_tracks_in_library',
        unlessEmpty({ tracks: trackIds(tracks.filter(({ albumId }) => isOwned(albumId)).slice(0, 10)) }),
      ],
      [
        'library_albums',
        {
          groups: owned.map(group => ({
            type: group.type,
            collaboratorName: null,
            items: group.albums.map(album => ({ albumId: album.id, sortKeys: sortKeys(album) })),
          })),
        },
      ],
      ['library_compositions', unlessEmpty({ items: compositionIds(works) })],
      [
        'recommended_albums',
        unlessEmpty({
          isComposer: artist.composer === 'classical',
          appearsOnAlbumIds: [],
          latestAlbumIds: albums.slice(0, 4).map(({ id }) => id),
          recommendedAlbumIds: recommended.slice(0, 8).map(({ id }) => id),
        }),
      ],
      ['notable_compositions', unlessEmpty(byForm(works))],
      [
        'similar_composers',
        unlessEmpty({
          artists: withBiographies(
            works.length > 0 ? similar.filter(({ composer }) => composer === 'classical') : [],
          ),
        }),
      ],
      ['key_members_of', unlessEmpty({ artists: artistIds(artistsNamed(library, artist.members)) })],
      ['similar_artists', unlessEmpty({ artists: withBiographies(similar) })],
      ['latest_live_shows', unlessEmpty({ shows: albumIds(shows) })],
      ['popular_live_shows', unlessEmpty({ shows: albumIds(shows.toReversed()) })],
      [
        'new_releases_for_fans_of',
        unlessEmpty({
          albums: withReviews(newestFirst(related(artist, library.albums.values(), 12)).slice(0, 6)),
        }),
      ],
      ['top_conductors_of', unlessEmpty({ artists: artistIds(performers.filter(isConductor)) })],
      [
        'performing_the_music_of',
        composerId && {
          artist: { artistId: composerId },
          tracks: trackIds(tracks.filter(({ composerIds }) => composerIds.includes(composerId)).slice(0, 10)),
        },
      ],
      ['top_performers', unlessEmpty({ artists: artistIds(performers) })],
      [
        'relationships',
        unlessEmpty({
          relationships: [
            ...similar.map(({ id }, index) => ({
              artistId: id,
              type: ['Followed', 'Influenced', 'IsAssociatedWith'][index % 3],
            })),
            ...partners.map(({ id }) => ({ artistId: id, type: 'CollaboratorWith' })),
          ],
          artistName: artist.name,
        }),
      ],
      [
        'collaborators',
        partners.length > 0
          ? { artists: artistIds(partners), tracks: trackIds(tracks.slice(0, 6)) }
          : undefined,
      ],
      [
        'artists_born_in',
        unlessEmpty({
          artists: withBiographies(birthplace.slice(0, 8)),
          isGroupsOnly: false,
          location: artist.country,
        }),
      ],
      ['in_their_prime', prime && { ...prime, albums: withReviews(prime.albums) }],
      ['also_known_as', unlessEmpty({ artists: artistIds(namesakesOf(library, artist)) })],
      ['around_the_web', { refs: [{ type: 'OfficialWebsite', url: 'https://artists.example' }] }],
      ['member_of', unlessEmpty({ artists: artistIds(groupsOf(library, artist)) })],
      ['relative_of', unlessEmpty({ artists: artistIds(artistsNamed(library, artist.relatives)) })],
      ['biography', { text: artist.about, author: 'The Tarn Desk' }],
      ...localized('biographyv2', body, 'rovi-artists', artist.about, {
        title: artist.name,
        about: artist.about,
        related: { heading: 'Albums', objects: albums.map(({ id, title }) => ({ id, name: title })) },
      }),
    ])
  }),

  openTo.phones.post(
    '/pages/composition',
    pageRequest.extend({ compositionId: z.string() }),
    ({ home, body }) => {
      const { library } = home
      const composition = library.compositions.get(body.compositionId)
      // The composition may be missing at this point, so the lookup falls back to a blank id and
      // both cases are settled by the one check that follows.
      const composer = library.artists.get(composition?.composerId ?? '')
      // A composition whose composer the library does not know has no page either, as the part
      // popular_form_by_composer needs the composer.
      if (!composition || !composer) return notFound()
      const performers = performersOf(library, [composition])
      // The album of the first track stands for one complete recording of the work.
      const [firstAlbum] = composition.trackIds.map(id => library.tracks.get(id)?.albumId)
      // Tracks from all recordings together, which is why the length below has to pick out one
      // album.
      const ownTracks = composition.trackIds.flatMap(id => library.tracks.get(id) ?? [])
      // The length adds up only the tracks on the first album: movements of 300, 200 and 400
      // seconds there make 900, however many other albums hold the work. A composition without
      // tracks gets 0. Conductors appear among the top performers too, because their own list is
      // filtered from the same one.
      return pageAnswer(library, 'composition', [
        [
          'info',
          {
            compositionId: composition.id,
            lengthSeconds: ownTracks
              .filter(({ albumId }) => albumId === firstAlbum)
              .reduce((sum, { seconds }) => sum + seconds, 0),
            compositionStartDate: composition.start,
            compositionEndDate: composition.end,
            period: composition.period,
            form: composition.form,
            isClassical: true,
            tags: tagsOn(home, composition.id),
          },
        ],
        ['top_performers', unlessEmpty({ artists: artistIds(performers) })],
        [
          'top_conductors',
          unlessEmpty({
            artists: artistIds(performers.filter(isConductor)),
          }),
        ],
        [
          'popular_form_by_composer',
          byForm(compositionsOf(library, composer)).forms.find(({ form }) => form === composition.form),
        ],
        [
          'parts',
          {
            parts: composition.parts.map((title, index) => ({
              sequenceNumber: index + 1,
              title,
              firstLine: null,
              role: null,
              parts: [],
            })),
          },
        ],
        ['description', { text: composition.about, author: 'The Tarn Desk' }],
        ...localized('descriptionv2', body, 'rovi-compositions', composition.about, {
          title: composition.title,
          about: composition.about,
          related: {
            heading: 'Composer',
            objects: [library.artists.get(composition.composerId)].filter(artist => artist !== undefined),
          },
        }),
      ])
    },
  ),
]
