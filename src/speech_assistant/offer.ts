import type { Track } from '#src/library/objects/track.ts'
import { identifierOf } from './chosen_item.ts'
import type { VoiceSearchResult } from './voice_search_result.ts'

/** What is offered to who asked, and plays when it is taken. */
export interface Offer {
  readonly result: VoiceSearchResult
  readonly title: string
  readonly artist?: string | undefined
  /**
   * What plays, perhaps in place of all that the result has; empty when the result exists but can't be played here. Without
   * them it plays as a whole: artists and genres, and playlists, which may be long.
   */
  readonly tracks?: readonly Track[]
  /** Something similar plays. */
  readonly isRadio?: boolean
  /** The tracks have no order of their own. */
  readonly isShuffled?: boolean
}

/** Of tracks of any albums, under the name of the first. */
export function mixOf(tracks: readonly Track[]): Offer | undefined {
  const [first] = tracks
  if (!first) return undefined
  const { albumArtist: artist, albumId: id, title } = first.state.album
  return { result: { type: 'album', id }, title, artist, tracks }
}

export const isPlayable = ({ tracks }: Offer): boolean => tracks?.length !== 0

/** The server chooses what plays. */
export const isRadio = ({ isRadio = false, result, tracks }: Offer): boolean =>
  isRadio || (!tracks && result.type !== 'playlist')

/** What the assistant is told of an offer. */
export function intentItemOf(offer: Offer): object {
  const { artist = null, result, title } = offer
  const radioNames = { genre: 'alg_radio', track: 'radio', album: 'radio' }
  const names: Record<string, string> = isRadio(offer) ? radioNames : {}
  return { id: identifierOf(result), title, artist, type: names[result.type] ?? result.type }
}
