import type { IncomingMessage, ServerResponse } from 'node:http'
import { text } from 'node:stream/consumers'
import { clock, delay } from '#common/clock.ts'
import type { Messenger } from '../channels/messenger.ts'
import { MethodChannel, MissingPluginException } from '../channels/method_channel.ts'
import type { SystemPlayer } from '../playback_engine/system_player.ts'
import type { MediaRequest, SpokenRequest } from './spoken_request.ts'
import { understood } from './spoken_sentence.ts'

export interface OfferedItem {
  readonly id: string
  readonly title: string
  readonly artist: string | null
}

/** In milliseconds. So long people wait, and a phone needs to start an application. */
const patience = 10_000
const asksAgainAfter = 250
const openFirst = 'Open the application first.'

/** The phone's assistant: has asked for what somebody wants, and knows the application only by its answers. */
export class Assistant {
  readonly #application: MethodChannel
  readonly #player: SystemPlayer
  /** A wish is gone on with, and waited for, until the next one. */
  #overtaking = Promise.withResolvers<string>()

  constructor(messenger: Messenger, player: SystemPlayer) {
    this.#application = new MethodChannel('tarn_siri_integration', messenger)
    this.#player = player
  }

  /** Answers a sentence. */
  async say(sentence: string): Promise<string> {
    try {
      return await this.ask(understood(sentence))
    } catch (error) {
      if (error instanceof MissingPluginException) return openFirst
      throw error
    }
  }

  /** Answers the sentences that come in requests. */
  readonly serve = async (
    _path: string,
    request: IncomingMessage,
    response: ServerResponse,
  ): Promise<void> => {
    const answer = await this.say(await text(request))
    response.setHeader('Content-Type', 'text/plain; charset=utf-8')
    response.end(answer)
  }

  /** What the assistant says when it is done. */
  async ask(request: SpokenRequest): Promise<string> {
    if ('play' in request) {
      this.#overtaking.resolve('Never mind.')
      this.#overtaking = Promise.withResolvers()
      return Promise.race([this.#overtaking.promise, this.#play(request.play)])
    }
    if ('press' in request) {
      this.#player.press(request.press)
      return 'OK.'
    }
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

  async #play(wish: MediaRequest): Promise<string> {
    const overtaking = this.#overtaking
    // Who names nothing wants to go on.
    const request = wish.mediaSearch ? wish : { ...wish, resumePlayback: true }
    const item = await this.offered(request)
    if (overtaking !== this.#overtaking) return overtaking.promise
    if (item === 'unsupported') return 'That can’t be played here.'
    const mediaItems = item && [{ identifier: item.id, title: item.title, artist: item.artist }]
    const answer = await this.#call('onPlayMediaRequest', JSON.stringify({ ...request, mediaItems }))
    const is = (word: string) => answer instanceof Map && answer.get(word) === true
    if (is('requiresAppLaunch')) return openFirst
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
