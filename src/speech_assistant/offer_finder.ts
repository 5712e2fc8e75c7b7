/*
 * Looks up one result by its type and makes an offer with a title, an artist and, where they are
 * known, the tracks that can be played here. Reads go through the wait budget or the VoiceLibrary.
 * Callers rely on three answers: no offer for what is missing or late, an empty track list for
 * what exists but can't be played, and no track list for what plays as a whole.
 */
import { hasTrack } from '#src/library/kinds/find_things.ts'
import { libraryKinds } from '#src/library/kinds/library_kinds.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Offer } from './offer.ts'
import type { SpeechCore } from './speech_core.ts'
import type { VoiceLibrary } from './voice_library.ts'
import { voiceLog } from './voice_log.ts'
import type { VoiceSearchResult } from './voice_search_result.ts'
import type { VoiceWaitBudget } from './voice_wait_budget.ts'

/** Makes offers of what has been found. None for what isn't there, or can't be read in time. */
export class OfferFinder {
  readonly #core: SpeechCore
  readonly #budget: VoiceWaitBudget
  readonly #library: VoiceLibrary

  constructor(core: SpeechCore, budget: VoiceWaitBudget, library: VoiceLibrary) {
    this.#core = core
    this.#budget = budget
    this.#library = library
  }

  async offerOf(result: VoiceSearchResult): Promise<Offer | undefined> {
    // Needs no reading, since the result carries the genre itself, so this offer can't be late.
    if (result.type === 'genre') return { result, title: libraryKinds.genre.title(result.genre) }
    if (result.type === 'album') return this.albumOffer(result.id)
    if (result.type === 'track') return this.#trackOffer(result.id)
    if (result.type === 'playlist') return this.#playlistOffer(result.id)
    const { find, title } = libraryKinds.artist
    const artist = await this.#budget.resultOf(`artist ${result.id}`, () => find(this.#core, result.id))
    return artist && { result, title: title(artist) }
  }

  async #playlistOffer(id: string): Promise<Offer | undefined> {
    const playlist = this.#core.playlistManager.getPlaylist(id)
    // It may be empty.
    if (!playlist?.isAvailableForPlayback) return undefined
    const offer: Offer = { result: { type: 'playlist', id }, title: playlist.name }
    const ids = playlist.items.map(({ trackId }) => trackId)
    // Without items there is nothing to test, so the tracks themselves are fetched. If there are
    // none, the empty list marks the playlist as unplayable instead of letting it play as a whole.
    if (ids.length === 0) {
      const tracks = await this.#budget.resultOf(`playlist ${id}`, () => playlist.getTracks())
      return tracks && { ...offer, tracks: playableOf(tracks) }
    }
    // Asks only whether there is a track that can be played, so the offer of a long playlist needs
    // no track list. Undefined means not known in time, which is not the same as false.
    const isPlayable = await this.#budget.resultOf(`playlist ${id}`, () => hasTrack(this.#core, ids, canPlay))
    if (isPlayable === undefined) return undefined
    return isPlayable ? offer : { ...offer, tracks: [] }
  }

  async albumOffer(id: string): Promise<Offer | undefined> {
    const { find, subtitle, title } = libraryKinds.album
    // Both reads run side by side, so that one wait doesn't follow the other.
    const [album, tracks] = await Promise.all([
      this.#budget.resultOf(`album ${id}`, () => find(this.#core, id)),
      this.#library.allTracksOfAlbum(id),
    ])
    // No tracks at all counts as not found. An album of 12 tracks with 10 available is offered
    // with 10, and with none available it is offered with an empty list.
    if (!album || tracks.length === 0) return undefined
    return {
      result: { type: 'album', id },
      title: title(album),
      artist: subtitle!(album),
      tracks: playableOf(tracks),
    }
  }

  async #trackOffer(id: string): Promise<Offer | undefined> {
    const { find } = libraryKinds.track
    const track = await this.#budget.resultOf(`track ${id}`, () => find(this.#core, id))
    if (!track) return undefined
    // Where the track has a composition, its title is the one that is offered.
    const { composition, title } = track.state
    voiceLog.finer(`trackmetadata title: '${title}'`)
    return {
      result: { type: 'track', id },
      title: composition?.title ?? title,
      artist: artistsOf(track),
      tracks: playableOf([track]),
    }
  }
}

/** Whose album it is on; of many the first two. */
function artistsOf({ state: { album } }: Track): string {
  const names = (album.mainArtists ?? []).slice(0, 2).map(({ name }) => name)
  // Without main artists the join gives an empty text, and the album artist is used.
  return names.join(', ') || album.albumArtist
}

const canPlay = ({ isAvailableForPlayback }: Track) => isAvailableForPlayback
const playableOf = (tracks: readonly Track[]) => tracks.filter(canPlay)
