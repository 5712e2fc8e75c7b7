/*
 * Sends a wish to the server's voice search and translates the items found into results of the
 * assistant's own kinds. Failed attempts are repeated after a short rest until one succeeds, the
 * error is final, the attempts run out or the wait budget is nearly spent. The caller gets an
 * empty list in each of these failures, and no exception from the search itself.
 */
import { delay, withTimeout } from '#common/clock.ts'
import type { VoiceSearchResult as FoundItem } from '#src/server_answers/search_records.ts'
import { isRefusedForGood } from '#src/transport/request_failures.ts'
import type { SpeechCore } from './speech_core.ts'
import type { SpokenWish } from './spoken_wish.ts'
import { voiceLog } from './voice_log.ts'
import type { VoiceSearchResult } from './voice_search_result.ts'
import type { VoiceWaitBudget } from './voice_wait_budget.ts'

const mostAttempts = 8
const restBetweenAttempts = 250

/** What the server takes the wish for, the best first; nothing when it can't be asked in time. */
export async function searchServer(
  { api, connectivity }: SpeechCore,
  wish: SpokenWish,
  budget: VoiceWaitBudget,
): Promise<readonly VoiceSearchResult[]> {
  if (!connectivity.isOnline) return []
  // A function, because each attempt and each rest leaves less of the budget.
  const timeLeft = () => budget.cap(Number.POSITIVE_INFINITY)
  const artistOnly = wish.isArtistOnly
  // A wish for just an artist sends that name as the name looked for, not as a filter.
  const request = {
    mediaName: artistOnly ? wish.artistName : wish.name,
    mediaType: artistOnly ? 'artist' : wish.mediaType,
    artistName: artistOnly ? undefined : wish.artistName || undefined,
    albumName: wish.albumName || undefined,
    genreNames: wish.genreNames,
    moodNames: wish.moodNames,
    sortOrder: wish.sortOrder,
    rawQuery: undefined,
    assistant: 'siri',
  } as const
  // Ends only by a return: at most eight attempts with seven rests between them.
  for (let attempt = 1; ; attempt++) {
    try {
      const answer = await withTimeout(api.voiceSearch(request), timeLeft(), 'The voice search')
      if ('data' in answer) return answer.data.items.flatMap(item => foundIn(item) ?? [])
      // Thrown into the catch below, so an error in the answer is handled like a failed request.
      throw answer.error
    } catch (error) {
      voiceLog.info(`voice search failure: ${error}`)
      // With no more time left than the rest takes, another attempt would have none.
      const isLast = attempt === mostAttempts || timeLeft() <= restBetweenAttempts
      if (isLast || isRefusedForGood(error)) {
        voiceLog.warning('failure to get a good response from the server')
        return []
      }
      await delay(restBetweenAttempts)
    }
  }
}

/** None for what the assistant has no word for, such as a composition. */
function foundIn({ album, artist, track, genre, playlist }: FoundItem): VoiceSearchResult | undefined {
  if (album) return { type: 'album', id: album.albumId }
  if (artist) return { type: 'artist', id: artist.artistId }
  if (track) return { type: 'track', id: track.trackId }
  if (genre) return { type: 'genre', genre }
  return playlist && { type: 'playlist', id: playlist.playlistId }
}
