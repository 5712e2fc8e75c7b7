/*
 * Finds an offer for the plans that need no words looked up, each as a function of the same
 * context. Most of them collect tracks through the VoiceLibrary and join them with mixOf, which
 * gives none for an empty list. Others go through the OfferFinder, for one album or for the artist
 * of the playing track. The resolver picks the function by plan, and decides what happens when it
 * finds nothing.
 */
import { clock } from '#common/clock.ts'
import { random } from '#common/random.ts'
import { uniqueBy } from '#common/unique_by.ts'
import { artistSummary } from '#src/library/display/track_texts.ts'
import type { AlbumFilters } from './album_filters.ts'
import { isPlayable, mixOf, type Offer } from './offer.ts'
import type { OfferFinder } from './offer_finder.ts'
import type { Plan } from './plan.ts'
import { playingTrackOf, type SpeechCore } from './speech_core.ts'
import type { SpokenWish } from './spoken_wish.ts'
import type { VoiceLibrary } from './voice_library.ts'
import { voiceLog } from './voice_log.ts'

export interface PlanContext {
  readonly core: SpeechCore
  readonly finder: OfferFinder
  readonly library: VoiceLibrary
  readonly wish: SpokenWish
}

type FindOffer = (context: PlanContext) => Promise<Offer | undefined>

const recentAlbums = 10
const albumsToTry = 3

/**
 * Takes a function, not ready filters, because the table below is built once while the wish
 * differs with each request.
 */
const albumsWith =
  (filtersOf: (wish: SpokenWish) => AlbumFilters): FindOffer =>
  async ({ library, wish }) =>
    mixOf(await library.tracksOfSomeAlbums(await library.albumIds(filtersOf(wish))))

/** The first of some albums that can be played; one that can't when none can. */
async function oneOf(albumIds: readonly string[], finder: OfferFinder): Promise<Offer | undefined> {
  // The first album that exists but can't be played. Returning it lets the resolver answer
  // 'unsupported' where nothing at all would be an 'error'.
  let last: Offer | undefined
  for (const id of random.shuffled(albumIds).slice(0, albumsToTry)) {
    const offer = await finder.albumOffer(id)
    if (offer && isPlayable(offer)) return offer
    voiceLog.warning(`a random album, and ${id} cannot be played here`)
    last ??= offer
  }
  return last
}

const recentlyAdded: FindOffer = async ({ library, wish: { addedWithin = Infinity } }) => {
  const albums = await library.recentlyAddedAlbums(recentAlbums)
  // An album without an import date doesn't count as recent, whatever the period.
  const isRecent = (time: Date | undefined) =>
    time !== undefined && clock.now() - time.getTime() <= addedWithin
  const recent = albums.filter(({ state }) => isRecent(state.importDate))
  // With a period of 7 days, albums added 3 and 10 days ago leave the first; if both are older,
  // all that were read play instead. Without a period the filter is passed by, since it would
  // still drop albums that have no date.
  const chosen = addedWithin < Infinity && recent.length > 0 ? recent : albums
  return mixOf(await library.tracksOfAlbums(chosen.map(({ id }) => id)))
}

/** The plans that need no search: what plays comes from the user's library, or is like what plays now. */
export const libraryPlans: Partial<Record<Plan, FindOffer>> = {
  recentlyAdded,
  libraryHiRes: albumsWith(() => ({ isHiRes: true })),
  libraryAlbumsOfKind: albumsWith(({ albumKind }) => ({ kind: albumKind })),

  libraryFavorites: async ({ library }) => {
    const [albums, songs] = await Promise.all([
      library.albumIds({ isFavorite: true }).then(ids => library.tracksOfSomeAlbums(ids)),
      library.favoriteTracks(),
    ])
    // A favourite song on a favourite album is in both lists and would play twice. As albums come
    // first, the mix is usually named after one of them.
    return mixOf(uniqueBy([...albums, ...songs], ({ id }) => id))
  },

  libraryMostPlayed: async ({ library, wish }) =>
    mixOf(
      wish.mostPlayed === 'albums'
        ? await library.tracksOfSomeAlbums(await library.mostPlayedAlbumIds())
        : await library.mostPlayedTracks(),
    ),

  somethingNew: async context => {
    const { library } = context
    const releases = await library.tracksOfSomeAlbums(await library.newReleasesAlbumIds())
    // No tracks from new releases makes mixOf give undefined, and what was added lately takes
    // their place.
    return mixOf(releases) ?? recentlyAdded(context)
  },

  dailyPicks: async ({ finder, library }) => oneOf(await library.dailyPicksAlbumIds(), finder),
  randomAlbum: async ({ finder, library }) => oneOf(await library.allAlbumIds(), finder),

  moreLikeNowPlaying: async ({ core, finder, wish: { mediaType } }) => {
    const track = playingTrackOf(core)
    if (!track) return undefined
    const { id, state } = track
    if (mediaType === 'artist') {
      // Artists that are only a name are passed over, as the offer is looked up by id. If no other
      // is left, nothing is offered.
      const artist = artistSummary(state).find(({ isNameOnly }) => !isNameOnly)
      return artist && finder.offerOf({ type: 'artist', id: artist.artistId })
    }
    if (mediaType === 'album') return finder.albumOffer(state.album.albumId)
    // The flag makes the executor start a radio from this track; without it the absence of tracks
    // would not lead to 'startRadio'.
    return { result: { type: 'track', id }, title: state.title, isRadio: true }
  },
}
