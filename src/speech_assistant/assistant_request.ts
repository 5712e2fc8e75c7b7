import type { PlayAction } from '#src/records/play_action.ts'
import type { LoopMode } from '#src/transport/queue/play_queue_state.ts'
import { choosePlan } from './choose_plan.ts'
import type { ChosenItem } from './chosen_item.ts'
import type { Plan } from './plan.ts'
import { PlayListSelector, type PlaylistsCore } from './playlist_selector.ts'
import { readSpokenWish } from './read_spoken_wish.ts'
import { SiriIntent } from './siri_intent.ts'
import { SpeechAssistantReport } from './speech_assistant_report.ts'
import { SpokenWish } from './spoken_wish.ts'
import { voiceLog } from './voice_log.ts'
import { describeResult } from './voice_search_result.ts'

/** They have no order of their own. */
const shuffledPlans: readonly Plan[] = [
  ...(['recentlyAdded', 'libraryAlbumsOfKind', 'libraryFavorites'] as const),
  ...(['libraryHiRes', 'libraryMostPlayed'] as const),
]
/** One album, which plays as it is. */
const albumPlans: readonly Plan[] = ['dailyPicks', 'randomAlbum']

/** Something that was said to the assistant, and what is to be done about it. */
export class SiriAssistantRequest {
  readonly report: SpeechAssistantReport
  wish = new SpokenWish()
  chosenItem: ChosenItem | undefined
  repeatMode: LoopMode | undefined
  queueLocation: 'now' | 'next' | 'later' = 'now'
  /** Go on where it was, instead of starting the track again. */
  resumePlayback = false
  /** Asked for, or best for what was found. */
  playShuffled = false
  #plan: Plan = 'error'

  constructor(requestId: number, requestText: string) {
    const agentData = requestText
    this.report = new SpeechAssistantReport({
      assistantName: 'siri',
      requestId,
      agentData,
      action: 'exception',
    })
  }

  get plan(): Plan {
    return this.#plan
  }

  get playAction(): PlayAction {
    if (this.queueLocation !== 'now') return this.queueLocation === 'next' ? 'addNext' : 'queue'
    const isShuffled = this.playShuffled && !albumPlans.includes(this.plan)
    return isShuffled || shuffledPlans.includes(this.plan) ? 'shuffle' : 'playNow'
  }

  /** Without one that makes sense, the plan is to fail. */
  generatePlan(core: PlaylistsCore): void {
    voiceLog.info(`siri request: ${this.report.requestId}`)
    try {
      this.#setPlan(this.#read(SiriIntent.parse(JSON.parse(this.report.agentData)), core))
    } catch (error) {
      voiceLog.severe('error generating plan', error)
    }
  }

  #read(intent: SiriIntent, core: PlaylistsCore): Plan {
    const { mediaItems, mediaSearch, playbackRepeatMode, playbackQueueLocation = 'now' } = intent
    this.playShuffled = intent.playShuffled
    this.resumePlayback = intent.resumePlayback
    this.queueLocation = playbackQueueLocation
    this.repeatMode = playbackRepeatMode && (playbackRepeatMode === 'one' ? 'loopOne' : 'loop')
    if (mediaSearch) this.wish = readSpokenWish(mediaSearch)
    this.chosenItem = mediaItems
    if (mediaItems) {
      voiceLog.info(`assistant chose ${describeResult(mediaItems.result)} '${mediaItems.title}'`)
      return 'chosen'
    }
    if (!mediaSearch) return 'resume'
    return choosePlan(this.wish, mediaSearch, intent, new PlayListSelector(core))
  }

  #setPlan(plan: Plan, how = 'plan'): void {
    this.#plan = plan
    this.report.plan = plan
    voiceLog.info(`${how}: ${plan}`)
  }

  /** False where there is nothing to look for. */
  switchToSearchPlan(): boolean {
    if (this.wish.isEmpty) return false
    this.#setPlan('search', 'plan switched to')
    return true
  }

  /** Looks for a name that was taken for a phrase. */
  searchForNameBeforeFilter(): boolean {
    return this.wish.nameInsteadOfFilter() && this.switchToSearchPlan()
  }
}
