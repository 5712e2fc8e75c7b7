/** What can be found for who speaks. */
export const voiceSearchResultTypes = ['album', 'track', 'artist', 'playlist', 'genre'] as const
export type VoiceSearchResultType = (typeof voiceSearchResultTypes)[number]
