import type { Messenger } from '#platform/channels/messenger.ts'
import { MethodChannel, MissingPluginException } from '#platform/channels/method_channel.ts'
import { Logger } from '#src/logging/logger.ts'

/** What the phone's assistant can ask for. Requests are texts of JSON. */
export interface SiriRequests {
  /** Plays what was said. */
  playMedia(request: string): Promise<{ isSuccess: boolean; isStarting: boolean; requiresAppLaunch: boolean }>
  /** What would be played, or none; the assistant asks for this first. */
  resolveMediaItems(request: string): Promise<string | undefined>
  updateAffinity(affinity: string): Promise<boolean>
  addToLibrary(): Promise<boolean>
  addToPlaylist(spokenName: string): Promise<boolean>
}

const methods: Record<string, { request: keyof SiriRequests; failure: false | undefined }> = {
  onPlayMediaRequest: { request: 'playMedia', failure: false },
  onResolveMediaItemsRequest: { request: 'resolveMediaItems', failure: undefined },
  onUpdateAffinityRequest: { request: 'updateAffinity', failure: false },
  onAddToLibraryRequest: { request: 'addToLibrary', failure: false },
  onAddToPlaylistRequest: { request: 'addToPlaylist', failure: false },
}

const logger = Logger.named('SiriIntegration')
let answering: SiriRequests | undefined

/** Answers the assistant from now on, in place of whoever did before. Gives a way to stop. */
export function answerSiri(messenger: Messenger, requests: SiriRequests): () => void {
  answering = requests
  new MethodChannel('tarn_siri_integration', messenger).setHandler(answerCall)
  return () => {
    if (answering === requests) answering = undefined
  }
}

async function answerCall(name: string, argument: unknown): Promise<unknown> {
  const method = methods[name]
  if (!method) return undefined
  if (!answering) {
    logger.warning(`no handler yet to process ${name}`)
    throw new MissingPluginException(name)
  }
  try {
    if (method.request === 'addToLibrary') return await answering.addToLibrary()
    if (typeof argument !== 'string') throw new TypeError(`${name} needs a text`)
    return await answering[method.request](argument)
  } catch (error) {
    logger.warning('exception handling the request:', error)
    return method.failure
  }
}
