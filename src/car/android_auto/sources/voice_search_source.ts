/*
 * Passes spoken words to the server's voice search in a single request, sent through `inTime` and
 * unwrapped by `answered`, and gives back the items of the answer.
 */
import { answered } from '#src/connectivity/services/api_response.ts'
import type { Core } from '#src/core/core.ts'
import type { VoiceSearchResult } from '#src/server_answers/search_records.ts'
import type { VoiceSearchSource } from '../browse/facades.ts'
import { inTime } from './server_answers.ts'

/** What the server makes of spoken words. */
export class AndroidAutoVoiceSearchSource implements VoiceSearchSource {
  readonly #core: Core

  constructor(core: Core) {
    this.#core = core
  }

  async voiceSearch(mediaName: string, rawQuery: string): Promise<readonly VoiceSearchResult[]> {
    // Only the name and the raw words are known here, so the type is `unknown` and genre, artist,
    // album and mood stay empty.
    const search = inTime(
      'the voice search',
      this.#core.api.voiceSearch({
        mediaName,
        mediaType: 'unknown',
        rawQuery,
        genreNames: [],
        artistName: undefined,
        albumName: undefined,
        moodNames: undefined,
        assistant: 'android_auto',
      }),
    )
    return (await answered(search)).items
  }
}
