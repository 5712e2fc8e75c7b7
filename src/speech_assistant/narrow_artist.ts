/*
 * Turns the offer of a whole artist into the tracks that the rest of the wish asks for. The wishes
 * are tried in order: most played, favourites, popular songs, and last the artist's albums,
 * filtered by kind, format, date and favourites. The first that applies mostly decides, and the
 * offer comes back unchanged where there is nothing to narrow.
 */
import type { Album } from '#src/library/objects/album.ts'
import type { Artist } from '#src/library/objects/artist.ts'
import type { Track } from '#src/library/objects/track.ts'
import { albumsToPlay, isHiRes, isOfKind } from './album_filters.ts'
import type { SiriAssistantRequest } from './assistant_request.ts'
import type { Offer } from './offer.ts'
import type { VoiceLibrary } from './voice_library.ts'
import { voiceLog } from './voice_log.ts'

const mostAlbums = 20
const usualTopSongs = 25

/** Of an artist, what the wish names besides: the latest album, the favourites, the best known songs … */
export async function narrowArtist(
  offer: Offer,
  artist: Artist,
  { queueLocation, wish }: SiriAssistantRequest,
  library: VoiceLibrary,
): Promise<Offer | undefined> {
  const { albumKind, isFavorites, reference, releaseEnd, releaseYears } = wish
  // Keeps the artist's name and result on the offer and changes only what plays. An empty list
  // gives undefined, so that the caller can choose a replacement.
  const shuffled = (tracks: readonly Track[]) =>
    tracks.length > 0 ? { ...offer, tracks, isShuffled: true } : undefined
  if (wish.mostPlayed) {
    // If nothing of the artist has been played, the other parts of the wish are still tried.
    const mostPlayed = shuffled(await library.mostPlayedTracks(artist))
    if (mostPlayed) return mostPlayed
  }
  const narrowsAlbums = albumKind || wish.isHiRes || releaseEnd || releaseYears
  // Without hasFocus the favourites are found further down, by reading the artist's library albums
  // and keeping their favourite tracks.
  if (isFavorites && !narrowsAlbums && library.hasFocus) return shuffled(await library.favoriteTracks(artist))
  if (!narrowsAlbums && reference !== 'my' && !isFavorites) {
    // An artist can't wait in the queue, but songs can.
    if (!wish.asksForTopSongs && queueLocation === 'now') return offer
    return shuffled(await library.popularTracks(artist, wish.topSongsCount ?? usualTopSongs)) ?? offer
  }
  const isLibraryOnly = reference === 'my' || isFavorites
  const albums = (await library.albumsOfArtist(artist, mostAlbums, isLibraryOnly))
    .filter(album => isBy(album, artist))
    .filter(({ state }) => !albumKind || isOfKind(albumKind, state))
    .filter(({ state }) => !wish.isHiRes || isHiRes(state.albumFormat))
    .map(({ id, originalReleaseDate, releaseDate }) => ({ id, date: originalReleaseDate ?? releaseDate }))
  // Albums are picked by their original release date where there is one, so a reissue counts for
  // the year in which it first came out.
  const ids = albumsToPlay(albums, releaseEnd, releaseYears).map(({ id }) => id)
  const tracks = (await library.tracksOfAlbums(ids)).filter(({ isFavorite }) => !isFavorites || isFavorite)
  voiceLog.fine(
    `${releaseYears} ${releaseEnd} ${reference} hi-res:${wish.isHiRes}: ${ids.length} albums, ${tracks.length} tracks`,
  )
  // Someone who asked for favourites gets nothing rather than other songs; for the other wishes
  // the whole artist will do.
  if (tracks.length === 0) return isFavorites ? undefined : offer
  // The latest album is one.
  return releaseEnd ? { ...offer, tracks } : shuffled(tracks)
}

/** Not what somebody has only produced or played on. A composer's albums are played by others. */
function isBy({ mainArtists, isComposerRelevant }: Album, { id, state }: Artist): boolean {
  // A missing popularity counts as 0 and a tie is no composer: 40 as composer against 10 as artist
  // is one, 10 against 10 isn't.
  const isComposer = (state.composerPopularity ?? 0) > (state.artistPopularity ?? 0)
  return mainArtists.some(({ artistId }) => artistId === id) || (isComposer && isComposerRelevant)
}
