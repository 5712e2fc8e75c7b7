import { heardWords } from '#common/heard_name.ts'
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

  /** The spoken name tells whether only a part of a work is meant. */
  async offerOf(result: VoiceSearchResult, spokenName = ''): Promise<Offer | undefined> {
    if (result.type === 'genre') return { result, title: libraryKinds.genre.title(result.genre) }
    if (result.type === 'album') return this.albumOffer(result.id)
    if (result.type === 'track') return this.#trackOffer(result.id, spokenName)
    const { type, id } = result
    const facts = libraryKinds[type]
    const thing = await this.#budget.resultOf(`${type} ${id}`, () => facts.find(this.#core, id))
    // A playlist may be empty.
    return thing?.isAvailableForPlayback ? { result, title: facts.title(thing as never) } : undefined
  }

  async albumOffer(id: string): Promise<Offer | undefined> {
    const { find, subtitle, title } = libraryKinds.album
    const [album, tracks] = await Promise.all([
      this.#budget.resultOf(`album ${id}`, () => find(this.#core, id)),
      this.#library.allTracksOfAlbum(id),
    ])
    if (!album || tracks.length === 0) return undefined
    return {
      result: { type: 'album', id },
      title: title(album),
      artist: subtitle!(album),
      tracks: playableOf(tracks),
    }
  }

  async #trackOffer(id: string, spokenName: string): Promise<Offer | undefined> {
    const { find } = libraryKinds.track
    const track = await this.#budget.resultOf(`track ${id}`, () => find(this.#core, id))
    if (!track) return undefined
    const { album, composition, performanceId, title } = track.state
    voiceLog.finer(`trackmetadata title: '${title}'`)
    const isWhole = performanceId !== undefined && !namesPart(spokenName, track)
    const parts = isWhole ? await this.#library.allTracksOfAlbum(album.albumId) : []
    const recording = parts.filter(({ state }) => state.performanceId === performanceId)
    return {
      result: { type: 'track', id },
      title: composition?.title ?? title,
      artist: artistsOf(track),
      tracks: playableOf(recording.length > 1 ? recording : [track]),
    }
  }

  /** The best recording of a work. */
  async workOffer(compositionId: string): Promise<Offer | undefined> {
    const tracks = await this.#library.tracksOfWork(compositionId)
    const [first] = tracks
    if (!first) return undefined
    return {
      result: { type: 'track', id: first.id },
      title: first.state.composition?.title ?? first.state.title,
      artist: artistsOf(first),
      tracks: playableOf(tracks),
    }
  }
}

/** Whose album it is on; of many the first two. */
function artistsOf({ state: { album } }: Track): string {
  const names = (album.mainArtists ?? []).slice(0, 2).map(({ name }) => name)
  return names.join(', ') || album.albumArtist
}

const playableOf = (tracks: readonly Track[]) => tracks.filter(track => track.isAvailableForPlayback)

const partWords = /\b(?:movement|part|satz|teil|mouvement|movimiento)\b/i

/** "… the third movement", or "… Langsam". */
function namesPart(spokenName: string, { state: { composition, partName = '' } }: Track): boolean {
  if (partWords.test(spokenName)) return true
  const ofWork = new Set(heardWords(composition?.title ?? ''))
  const ofPart = heardWords(partName).filter(word => word.length > 2 && !ofWork.has(word))
  const spoken = heardWords(spokenName)
  return ofPart.some(word => spoken.includes(word))
}
