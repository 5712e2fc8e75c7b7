/*
 * Decides what to play for a spoken request and starts it. Phrases that name no music in
 * particular resume or shuffle; phrases for the library shuffle. Anything else goes first to the
 * voice search, whose first playable hit is tried, and then to the rows of the ordinary search if
 * there was no hit, the search failed or the player refused. Only a refusal counts as "not
 * started"; other playback failures are thrown to the caller.
 */
import type { PlayWish } from '#src/library/kinds/play_from_library.ts'
import { stackOf } from '#src/logging/logger.ts'
import { LoggingCategory } from '#src/logging/logging_category.ts'
import type { VoiceSearchResult } from '#src/server_answers/search_records.ts'
import { cleanUpAssistantString } from '#src/speech_assistant/assistant_noise.ts'
import { SourceFailure } from '../domain.ts'
import type { BrowseChild } from './browse_child.ts'
import type { BrowseResolver } from './browse_resolver.ts'
import { BrowseUriCodec } from './browse_uri_codec.ts'
import type { CarPlayer, DownloadsSource, VoiceSearchSource } from './facades.ts'
import { decodePlayTarget } from './play_target.ts'

/**
 * Compared with the whole request, trimmed and in lower case: " My Music " matches, while "songs
 * by Satie" goes on to the searches. The entries must therefore be in lower case themselves.
 */
const anyMusic = new Set(['', 'music', 'my music', 'some music', 'songs', 'my songs'])
const wholeLibrary = new Set(['library', 'my library', 'liked songs', 'my liked songs'])

/** What has become of a spoken wish. */
export interface VoiceSearchOutcome {
  readonly isStarted: boolean
  /** How much was found, where something was looked for. */
  readonly hitCount?: number
  /** Of what plays now. */
  readonly kind?: PlayWish['kind']
}

const log = LoggingCategory.androidAuto.child('repository.transport')

/**
 * Tells a refusal of this one thing, after which something else may be tried, from failures such
 * as being offline, which must not be hidden by a fallback.
 */
const isRejection = (failure: unknown) =>
  failure instanceof SourceFailure && failure.error.code === 'playbackRejected'

/** None for what can't be played, such as a composition. */
function wishOf({ album, artist, track, genre, playlist }: VoiceSearchResult): PlayWish | undefined {
  // The order decides when a hit has several of these: album before artist, artist before track. A
  // genre has its name for an id.
  if (album) return { kind: 'album', id: album.albumId, isByVoice: true }
  if (artist) return { kind: 'artist', id: artist.artistId, isByVoice: true }
  if (track) return { kind: 'track', id: track.trackId, isByVoice: true }
  if (genre) return { kind: 'genre', id: genre.name, isByVoice: true }
  return playlist && { kind: 'playlist', id: playlist.playlistId, isByVoice: true }
}

/** The row of that very name, or else the first that isn't there just to say something. */
function topRow(rows: readonly BrowseChild[], words: string): BrowseChild | undefined {
  // A row whose id can't be decoded has no type and stays in. If it is chosen, `#playTopRow` finds
  // that it yields no wish.
  const things = rows.filter(({ mediaId }) => {
    const type = BrowseUriCodec.decode(mediaId)?.type
    return type !== 'notice' && type !== 'search'
  })
  const isNamed = ({ title }: BrowseChild) => title.toLowerCase() === words.toLowerCase()
  // For "blue train", a row "Blue Train" wins over an earlier "Blue"; for "blue tr", no title is
  // equal and the first row is taken.
  return things.find(isNamed) ?? things[0]
}

/** Plays what somebody in the car asks for. The log has only the length of what was said. */
export class VoiceSearchPlayer {
  readonly #player: CarPlayer
  readonly #downloads: Pick<DownloadsSource, 'availability'>
  readonly #browse: Pick<BrowseResolver, 'search'>
  readonly #voice: VoiceSearchSource

  constructor(
    player: CarPlayer,
    downloads: Pick<DownloadsSource, 'availability'>,
    browse: Pick<BrowseResolver, 'search'>,
    voice: VoiceSearchSource,
  ) {
    this.#player = player
    this.#downloads = downloads
    this.#browse = browse
    this.#voice = voice
  }

  async play(request: string): Promise<VoiceSearchOutcome> {
    const words = request.trim()
    const phrase = words.toLowerCase()
    const what = `playFromSearch(len=${request.length})`
    if (anyMusic.has(phrase)) {
      log.info(`${what}: unspecific`)
      return { isStarted: await this.#playAnything() }
    }
    if (wholeLibrary.has(phrase)) {
      log.info(`${what}: names library`)
      return { isStarted: await this.#shuffle() }
    }
    // The voice search gets the request as it was spoken, since it does its own cleaning, and the
    // rows get the trimmed words. `#playVoiceHit` returns an outcome only if music has started, so
    // undefined is what leads on to the rows.
    return (await this.#playVoiceHit(request)) ?? this.#playTopRow(words, what)
  }

  /** Goes on with what was playing. What plays already goes on by itself. */
  async #playAnything(): Promise<boolean> {
    const { status } = this.#player
    // With nothing to go on with, this becomes a shuffle. While music plays, false is returned:
    // nothing had to be started. Any other status, such as paused, is resumed.
    if (status === 'stopped') return this.#shuffle()
    log.info(`playFromSearch: unspecific, ${status === 'playing' ? 'already playing' : 'resuming'}`)
    if (status === 'playing') return false
    await this.#player.resume()
    return true
  }

  /** The downloads, which play wherever the car goes, or else the whole library. */
  async #shuffle(): Promise<boolean> {
    // If the downloads can't be read, the handler yields undefined. That isn't 'available', so the
    // whole library is shuffled.
    const availability = await this.#downloads.availability().catch(error => {
      log.warning('playFromSearch: downloads unreadable', error)
    })
    const isStarted = async (label: string, start: () => Promise<void>) => {
      log.info(`playFromSearch: shuffling ${label}`)
      try {
        await start()
        return true
      } catch (failure) {
        if (!isRejection(failure)) throw failure
        log.info(`playFromSearch: ${label} shuffle rejected: ${failure}`)
        return false
      }
    }
    // A refused shuffle of the downloads does not lead on to the library; the answer is then
    // false.
    return availability === 'available'
      ? isStarted('downloads', () => this.#player.shuffleDownloads())
      : isStarted('albums', () => this.#player.shuffleAll('album'))
  }

  /** None when there is no such thing, or it is refused. */
  async #playVoiceHit(request: string): Promise<VoiceSearchOutcome | undefined> {
    const what = `voiceSearch(len=${request.length})`
    const wishes = await this.#voiceHits(request, what)
    // Only the first wish is tried. If it is refused, the second is not; the rows of the ordinary
    // search come next.
    const [wish] = wishes
    if (!wish) return undefined
    log.info(`playFromSearch via voiceSearch: ${wish.kind}:${wish.id}`)
    try {
      await this.#player.play(wish)
      return { isStarted: true, hitCount: wishes.length, kind: wish.kind }
    } catch (error) {
      if (!isRejection(error)) throw error
      log.warning(`${what} top hit would not play; using browse rows`, error, stackOf(error))
      return undefined
    }
  }

  async #voiceHits(request: string, what: string): Promise<readonly PlayWish[]> {
    const words = cleanUpAssistantString(request)
    // A request may consist of nothing but what the cleaning removes. Searching for nothing is
    // skipped, and the empty list leads to the rows.
    if (words === '') {
      log.info(`${what} cleaned empty; skipping`)
      return []
    }
    try {
      const hits = await this.#voice.voiceSearch(words, request)
      // The order of the hits is kept, so the first wish is the best-placed hit that can be
      // played. With a composition before an artist, the artist is played and `hitCount` is 1.
      const wishes = hits.map(wishOf).filter(wish => wish !== undefined)
      const dropped = hits
        .filter(hit => !wishOf(hit))
        .map(hit => (hit.composition ? 'composition' : 'unknown'))
      if (dropped.length > 0) log.info(`voiceSearch dropped ${dropped.length}: [${dropped.join(', ')}]`)
      log.info(
        `${what} -> ${wishes.length} hits [${wishes.map(({ kind, id }) => `${kind}:${id}`).join(', ')}]`,
      )
      return wishes
    } catch (error) {
      // Whatever goes wrong in this search counts as no hits, because the ordinary search can
      // still answer.
      log.warning(`${what} failed; using browse rows`, error, stackOf(error))
      return []
    }
  }

  async #playTopRow(words: string, what: string): Promise<VoiceSearchOutcome> {
    const { items, error } = await this.#browse.search(words)
    // Rows that come with an error are a failed search. Without this, an empty list would pass for
    // "nothing found".
    if (error) throw new SourceFailure(error.code, error.message)
    const row = topRow(items, words)
    const wish = row && decodePlayTarget(row.mediaId, { action: 'playNow' })
    if (!wish) {
      log.info(`${what}: ${row ? 'row id did not decode' : 'nothing playable'}`)
      // Counts all rows, including notices that can't be played, so `hitCount` can be 1 although
      // nothing playable was there.
      return { isStarted: false, hitCount: items.length }
    }
    log.info(`playFromSearch ${wish.kind}`)
    // Nothing is left to fall back on, so a refusal here is thrown on, unlike that of a voice hit.
    await this.#player.play({ ...wish, isByVoice: true })
    return { isStarted: true, hitCount: items.length, kind: wish.kind }
  }
}
