import { clock, type Timer } from '#common/clock.ts'
import { phone } from '#platform/phone.ts'
import { SiriAssistantRequest } from './assistant_request.ts'
import { identifierOf } from './chosen_item.ts'
import { executePlan, type VoicePlayOutcome } from './execute_plan.ts'
import { intentItemOf } from './offer.ts'
import { PlanResolver, type Resolution } from './plan_resolver.ts'
import { PlayingTrackRequests } from './playing_track_requests.ts'
import { answerSiri } from './siri_integration.ts'
import { SpeechAssistantReportsModel } from './speech_assistant_reports_model.ts'
import type { SpeechCore } from './speech_core.ts'
import { voiceLog } from './voice_log.ts'
import { VoiceWaitBudget } from './voice_wait_budget.ts'

/** In milliseconds. The assistant asks first what would play, and then, when the user agrees, to play it. */
const longestHold = 30_000

interface Resolved {
  readonly request: SiriAssistantRequest
  readonly resolution: Resolution
}

/** Answers what people ask the phone's assistant for. */
export class SpeechAssistantHandler {
  readonly #core: SpeechCore
  readonly #stopAnswering: () => void
  #lastRequestId = 0
  /** While it runs, the music waits for the user to have spoken. */
  #hold: Timer | undefined
  /** What was found for the last question, in case it is to be played. */
  #kept: Resolved | undefined

  constructor(core: SpeechCore) {
    this.#core = core
    const playingTrack = new PlayingTrackRequests(core)
    this.#stopAnswering = answerSiri(phone.messenger, {
      playMedia: request => this.#playMedia(request),
      resolveMediaItems: request => this.#resolveMediaItems(request),
      updateAffinity: affinity => playingTrack.updateAffinity(affinity),
      addToLibrary: () => playingTrack.addToLibrary(),
      addToPlaylist: name => playingTrack.addToPlaylist(name),
    })
  }

  /** For whatever was said, also in the car. */
  nextRequestId(): number {
    return ++this.#lastRequestId
  }

  destroy(): void {
    this.#stopAnswering()
    this.#kept = undefined
    this.#release(this.#hold)
  }

  async #resolveMediaItems(requestText: string): Promise<string | undefined> {
    const budget = new VoiceWaitBudget()
    const hold = this.#holdTransport()
    this.#kept = undefined
    try {
      const request = this.#newRequest(requestText)
      voiceLog.info(`Siri resolve request: ${request.report.requestId}`)
      const resolved = await this.#resolve(request, budget)
      const { resolution } = resolved
      // Another question has come meanwhile.
      if (hold === this.#hold && resolution.action === 'play') this.#kept = resolved
      else this.#release(hold)
      const items = resolution.action === 'play' ? [intentItemOf(resolution.offer)] : []
      const answer = JSON.stringify(resolution.action === 'unsupported' ? { unsupported: true } : items)
      voiceLog.fine(`Siri resolve result: ${answer}`)
      return answer
    } catch (error) {
      voiceLog.severe('resolve exception:', error)
      this.#release(hold)
      return undefined
    }
  }

  async #playMedia(requestText: string) {
    const budget = new VoiceWaitBudget()
    const hold = this.#holdTransport()
    const kept = this.#kept
    this.#kept = undefined
    const outcome = await this.#play(requestText, kept, budget, () => hold === this.#hold)
    this.#release(hold)
    return {
      isSuccess: outcome === 'started' || outcome === 'queued',
      isStarting: outcome === 'notStarted',
      requiresAppLaunch: outcome === 'notInitialised',
    }
  }

  /** Tells of it, too. Who asks for something else before it is found gets that alone. */
  async #play(
    requestText: string,
    kept: Resolved | undefined,
    budget: VoiceWaitBudget,
    isWanted: () => boolean,
  ): Promise<VoicePlayOutcome> {
    let resolved: Resolved | undefined
    let outcome: VoicePlayOutcome = 'failed'
    const request = this.#newRequest(requestText)
    try {
      const isKept = isChosenFrom(kept, request)
      if (isKept) voiceLog.fine(`siri playmedia request ${request.report.requestId}: takes what was found`)
      resolved = isKept ? kept : await this.#resolve(request, budget)
      outcome = isWanted()
        ? await executePlan(this.#core, resolved.request, resolved.resolution, budget)
        : 'notStarted'
      if (outcome !== 'started' && outcome !== 'queued') resolved.request.report.action = 'returnError'
    } catch (error) {
      voiceLog.severe('exception', error)
    }
    const { report } = resolved?.request ?? request
    voiceLog.info(`action: ${report.action} --> ${outcome}`)
    SpeechAssistantReportsModel.instance.addReport(this.#core, report)
    return outcome
  }

  #newRequest(text: string): SiriAssistantRequest {
    const request = new SiriAssistantRequest(this.nextRequestId(), text)
    request.generatePlan(this.#core)
    return request
  }

  async #resolve(request: SiriAssistantRequest, budget: VoiceWaitBudget): Promise<Resolved> {
    return { request, resolution: await new PlanResolver(this.#core, request, budget).resolve() }
  }

  // — The music waits while somebody speaks —

  #holdTransport(): Timer {
    if (this.#hold) this.#hold.cancel()
    else this.#core.transport.holdForSiriRequest()
    const hold = clock.after(longestHold, () => {
      voiceLog.warning('no play request followed the resolve; releasing the transport')
      this.#kept = undefined
      this.#release(hold)
    })
    this.#hold = hold
    return hold
  }

  /** Does nothing when a later question holds it. */
  #release(hold: Timer | undefined): void {
    if (!hold || hold !== this.#hold) return
    hold.cancel()
    this.#hold = undefined
    this.#core.transport.releaseAfterSiriRequest()
  }
}

const isChosenFrom = (kept: Resolved | undefined, { chosenItem }: SiriAssistantRequest): kept is Resolved =>
  kept?.resolution.action === 'play' &&
  chosenItem !== undefined &&
  identifierOf(kept.resolution.offer.result) === identifierOf(chosenItem.result)
