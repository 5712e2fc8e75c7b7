import { clock, delay } from '#common/clock.ts'
import type { Messenger } from '../channels/messenger.ts'
import { MethodChannel, MissingPluginException } from '../channels/method_channel.ts'

/** What somebody wants to hear, taken apart as assistants do. All of it is optional. */
export interface MediaRequest {
  readonly playShuffled?: boolean
  readonly playbackQueueLocation?: 'now' | 'next' | 'later'
  readonly playbackRepeatMode?: 'none' | 'all' | 'one'
  readonly resumePlayback?: boolean
  readonly mediaSearch?: MediaSearch
}

export interface MediaSearch {
  readonly mediaName?: string
  readonly mediaType?: 'album' | 'artist' | 'music' | 'playlist' | 'track' | 'unknown'
  readonly artistName?: string
  readonly albumName?: string
  readonly genreNames?: readonly string[]
  readonly moodNames?: readonly string[]
  readonly releaseDate?: { readonly startDate?: string; readonly endDate?: string }
  readonly reference?: 'none' | 'my' | 'currentlyPlaying'
  readonly sortOrder?: 'newest' | 'oldest' | 'best' | 'popular' | 'recommended' | 'unknown'
}

export type SpokenRequest =
  | { readonly play: MediaRequest }
  | { readonly affinity: 'like' | 'likeAlbum' | 'dislike' }
  | { readonly addTo: 'library' }
  | { readonly addTo: 'playlist'; readonly name: string }

export interface OfferedItem {
  readonly id: string
  readonly title: string
  readonly artist: string | null
}

/** In milliseconds. So long people wait, and a phone needs to start an application. */
const patience = 10_000
const asksAgainAfter = 250

/** The phone's assistant: has asked for what somebody wants, and knows the application only by its answers. */
export class Assistant {
  readonly #application: MethodChannel

  constructor(messenger: Messenger) {
    this.#application = new MethodChannel('tarn_siri_integration', messenger)
  }

  /** What the assistant says when it is done. */
  async ask(request: SpokenRequest): Promise<string> {
    if ('play' in request) return this.#play(request.play)
    const isDone = await ('affinity' in request
      ? this.#call('onUpdateAffinityRequest', request.affinity)
      : request.addTo === 'library'
        ? this.#call('onAddToLibraryRequest')
        : this.#call('onAddToPlaylistRequest', request.name))
    return isDone === true ? 'OK.' : 'That didn’t work.'
  }

  /** What the application would play: none when it must be asked without, or has nothing that it could play here. */
  async offered(request: MediaRequest): Promise<OfferedItem | 'unsupported' | undefined> {
    const answer = await this.#call('onResolveMediaItemsRequest', JSON.stringify(request))
    const items: unknown = JSON.parse(typeof answer === 'string' ? answer : '[]')
    return Array.isArray(items) ? (items as OfferedItem[])[0] : 'unsupported'
  }

  async #play(request: MediaRequest): Promise<string> {
    const item = await this.offered(request)
    if (item === 'unsupported') return 'That can’t be played here.'
    const mediaItems = item && [{ identifier: item.id, title: item.title, artist: item.artist }]
    const answer = await this.#call('onPlayMediaRequest', JSON.stringify({ ...request, mediaItems }))
    const is = (word: string) => answer instanceof Map && answer.get(word) === true
    if (is('requiresAppLaunch')) return 'Open the application first.'
    if (!is('isSuccess') && !is('isStarting')) return 'I couldn’t find that.'
    return item ? `Here’s ${item.title}${item.artist ? ` by ${item.artist}` : ''}.` : 'OK.'
  }

  /** An application that has just been started may not listen yet. */
  async #call(method: string, argument?: string): Promise<unknown> {
    const end = clock.elapsed() + patience
    for (;;) {
      try {
        return await this.#application.invoke(method, argument)
      } catch (error) {
        if (!(error instanceof MissingPluginException) || clock.elapsed() > end) throw error
        await delay(asksAgainAfter)
      }
    }
  }
}
