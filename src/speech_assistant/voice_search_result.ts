import type { Genre } from '#src/records/genre_records.ts'

/** What can be found for who speaks. */
const voiceSearchResultTypes = ['album', 'track', 'artist', 'playlist', 'genre'] as const
export type VoiceSearchResultType = (typeof voiceSearchResultTypes)[number]

export const isVoiceSearchResultType = (word: string): word is VoiceSearchResultType =>
  (voiceSearchResultTypes as readonly string[]).includes(word)

/** A thing of the library by its id, or a genre. */
export type VoiceSearchResult =
  | { readonly type: Exclude<VoiceSearchResultType, 'genre'>; readonly id: string }
  | { readonly type: 'genre'; readonly genre: Genre }

/** "album id:1:2". */
export const describeResult = (result: VoiceSearchResult | { type: string; id: string }): string =>
  `${result.type} id:${'genre' in result ? result.genre.name : result.id}`
