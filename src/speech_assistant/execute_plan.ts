/*
 * Carries out a resolution in the player and answers with what became of it. An offer to play and
 * a library shuffle go through begun, which bounds the request in time, and then through startOf,
 * which listens to the player until music is heard or refused. What goes in the queue skips that
 * last step, and resuming is only scheduled. The one VoiceWaitBudget is handed through all these
 * waits, where undefined means that the answer came too late.
 */
import { clock } from '#common/clock.ts'
import { playByName } from '#src/car_library/play_by_name.ts'
import { shuffleDownloads, shuffleLibrary } from '#src/car_library/shuffle_all.ts'
import { bus } from '#src/events/event_bus.ts'
import type { PlayOutcome } from '#src/library/kinds/play.ts'
import type { PlayWish } from '#src/library/kinds/play_from_library.ts'
import type { PlayAllOutcome } from '#src/library/play_requests/play_shuffle_all_helper.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import type { Transport } from '#src/transport/transport.ts'
import type { TransportError } from '#src/transport/transport_errors.ts'
import type { SiriAssistantRequest } from './assistant_request.ts'
import { isRadio, type Offer } from './offer.ts'
import type { Resolution } from './plan_resolver.ts'
import type { SpeechCore } from './speech_core.ts'
import { voiceLog } from './voice_log.ts'
import { describeResult } from './voice_search_result.ts'
import type { VoiceWaitBudget } from './voice_wait_budget.ts'

/**
 * 'refused' comes from the player, after it took the request and then reported an error that stops
 * it. 'failed' means that it did not get that far: nothing to play, a radio while offline, or
 * something that can't be queued.
 */
export type VoicePlayOutcome =
  | 'started'
  /** It is in the queue. */
  | 'queued'
  /** It may still start. */
  | 'notStarted'
  /** The player isn't ready, and hasn't been asked. */
  | 'notInitialised'
  | 'refused'
  | 'failed'

/** In milliseconds. */
const longestInitialisation = 3000
/**
 * Asked for twice when an offer plays, for the request and then for the sound. With the
 * initialisation that makes up to 3000 + 4000 + 4000 = 11000 ms.
 */
const longestStart = 4000
/** The assistant has to let go of the sound first. */
const resumesAfter = 1000

/** Does what was found out, and tells whether music plays. */
export async function executePlan(
  core: SpeechCore,
  request: SiriAssistantRequest,
  resolution: Resolution,
  budget: VoiceWaitBudget,
): Promise<VoicePlayOutcome> {
  const { transport } = core
  const { action } = resolution
  voiceLog.fine(`plan resolver --> action ${action}`)
  if (action === 'error' || action === 'unsupported') return 'failed'
  if (action === 'play') return play(core, request, resolution.offer, budget)
  if (action === 'shuffleLibrary') return shuffle(core, request, budget)
  voiceLog.fine('executing plan --> resume current')
  // Unless playback is to be continued where it was, the current track starts over, so the seek
  // has to come before the delayed resume.
  if (!request.resumePlayback && transport.mode === 'Track') transport.seek(0)
  // Nobody waits for this: 'started' is answered at once, before the player has been asked.
  clock.after(resumesAfter, () => transport.resume())
  return 'started'
}

async function shuffle(
  core: SpeechCore,
  { plan, queueLocation }: SiriAssistantRequest,
  budget: VoiceWaitBudget,
): Promise<VoicePlayOutcome> {
  if (queueLocation !== 'now' && core.transport.hasCurrentTrack) {
    voiceLog.warning('a shuffle cannot go in the queue; the queue is left')
    return 'failed'
  }
  voiceLog.fine('executing plan --> shuffle library')
  const ways = [shuffleDownloads, shuffleLibrary]
  // Downloads go first, also when a resume found an empty player and became a shuffle. Only
  // 'shuffleMyLibrary' turns the order round.
  for (const start of plan === 'shuffleMyLibrary' ? ways.toReversed() : ways) {
    const outcome = await begun(budget, 'library shuffle', () => start(core))
    // Without an answer in time the first way may still start, so the second isn't tried on top of
    // it. Any answer but 'accepted' moves on to the next way.
    if (outcome === undefined) return 'notStarted'
    if (outcome === 'accepted') return startOf(core.transport, budget)
  }
  return 'failed'
}

async function play(
  core: SpeechCore,
  request: SiriAssistantRequest,
  offer: Offer,
  budget: VoiceWaitBudget,
): Promise<VoicePlayOutcome> {
  const { connectivity, transport } = core
  if (isRadio(offer) && !connectivity.isOnline) return 'failed'
  voiceLog.fine(`selected for playback: ${describeResult(offer.result)}`)
  // The promise is mapped to true, so that a player which is ready can't be mistaken for the
  // undefined of a wait that ran out.
  const isReady = await budget.waitFor(
    'error playing item; transport not initialised',
    () => transport.ready.then(() => true),
    longestInitialisation,
  )
  if (!isReady) return 'notInitialised'
  const isQueued = request.queueLocation !== 'now' && transport.hasCurrentTrack
  if (isQueued && isRadio(offer)) {
    voiceLog.warning('a radio cannot go in the queue; the queue is left as it was')
    return 'failed'
  }
  const action = isQueued ? request.playAction : playActionNow(request, offer)
  const begin = () => playByName(core, { ...whatPlays(offer), action })
  const what = isRadio(offer) ? `starting radio for ${offer.result.type}` : 'playing'
  const outcome = await begun(budget, `${what} ${offer.title}`, begin)
  // An outcome that is there but isn't 'started' is final, such as the 'nothingToPlay' that begun
  // makes of an exception. Undefined leaves open whether music comes.
  if (outcome !== 'started') return outcome ? 'failed' : 'notStarted'
  // startOf would say nothing about what was queued: the track that already plays would count as
  // 'started', and a paused player would use up the whole wait.
  if (isQueued) return 'queued'
  // The repeat mode is set after 'notStarted' too, because the music may still come; only a
  // refusal leaves the mode as it was.
  const start = await startOf(transport, budget)
  // A radio goes on by itself.
  if (request.repeatMode && !isRadio(offer) && start !== 'refused') transport.loopMode = request.repeatMode
  return start
}

/** In an empty queue, "next" is now. */
function playActionNow({ playAction, queueLocation }: SiriAssistantRequest, offer: Offer): PlayAction {
  // Only the offer's own flag counts here. isRadio() is also true for an artist or genre without
  // tracks, and those go on to 'playNow' or 'shuffle'.
  if (offer.isRadio) return 'startRadio'
  const isShuffled = offer.isShuffled || (queueLocation === 'now' && playAction === 'shuffle')
  return isShuffled ? 'shuffle' : 'playNow'
}

function whatPlays({ result, tracks }: Offer): Pick<PlayWish, 'kind' | 'id' | 'trackIds'> {
  const trackIds = tracks?.map(({ id }) => id)
  if (result.type !== 'genre') return { kind: result.type, id: result.id, trackIds }
  // A genre has only a radio of its own.
  const [first] = tracks ?? []
  // Chosen tracks of a genre are played as if from the album of the first, with trackIds naming
  // what really plays. Without tracks the genre goes by its name.
  return first
    ? { kind: 'album', id: first.state.album.albumId, trackIds }
    : { kind: 'genre', id: result.genre.name }
}

/** What came of it; none when that isn't known in time, and music may still come. */
function begun(
  budget: VoiceWaitBudget,
  what: string,
  begin: () => Promise<PlayOutcome | PlayAllOutcome>,
): Promise<PlayOutcome | PlayAllOutcome | undefined> {
  // Exceptions are caught inside the wait, so that undefined is left to mean lateness alone. A
  // failed shuffle then lets the next way have its turn.
  const beginning = async () => {
    try {
      const outcome = await begin()
      voiceLog.info(`${what}: ${outcome}`)
      return outcome
    } catch (error) {
      voiceLog.warning(`${what} failed`, error)
      return 'nothingToPlay'
    }
  }
  return budget.waitFor("playback did not start within Siri's time", beginning, longestStart)
}

/** Whether the music plays, is refused, or takes too long. */
async function startOf(transport: Transport, budget: VoiceWaitBudget): Promise<VoicePlayOutcome> {
  const { promise, resolve } = Promise.withResolvers<VoicePlayOutcome>()
  const onState = () => {
    if (transport.playQueue.state === 'playing') resolve('started')
  }
  const onError = (_: unknown, error: TransportError) => {
    // Errors of other classes don't end the wait, as playback may still follow.
    if (error.interruptionClass !== 'stop') return
    voiceLog.warning('playback requested, and refused:', error)
    resolve('refused')
  }
  bus.addEventHandler('playback.playqueue.state', onState)
  transport.subscribeOnDevError(onError)
  // Asked once by hand after subscribing: the player may be playing already, and no further event
  // would tell.
  onState()
  try {
    const failure = 'playback requested, but not started'
    return (await budget.waitFor(failure, () => promise, longestStart)) ?? 'notStarted'
  } finally {
    // Runs after a timeout as well; otherwise each voice request would leave its two handlers
    // behind.
    bus.removeEventHandler('playback.playqueue.state', onState)
    transport.unsubscribeOnDevError(onError)
  }
}
