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

export const isPlayable = ({ tracks }: Offer): boolean => tracks?.length !== 0

/** What the assistant is told of an offer. */
export function intentItemOf({ artist, isRadio, result, title, tracks }: Offer): object {
  const { type } = result
  const playsRadio = isRadio || (type === 'genre' && !tracks)
  const kind = playsRadio && type !== 'playlist' && type !== 'artist' ? 'radio' : type
  return {
    id: identifierOf(result),
    title,
    artist: artist ?? null,
    type: playsRadio && type === 'genre' ? 'alg_radio' : kind,
  }
}
