import { setImmediate as nextTurn } from 'node:timers/promises'
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import type { ObjectCore, TrackWithSourcePlaylistItemId } from '#src/library/objects/object_core.ts'
import { Logger } from '#src/logging/logger.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import { listsOf, type PlayTrackRef, type TrackCollection } from './collected_tracks.ts'
import { startCount, wishCount } from './latest_wish.ts'
import { reportPlayActionAnalyticsEvent } from './play_action_analytics.ts'
import { type PlayRequestContextHint, PlayRequestManager } from './play_request_manager.ts'

/** `busy`: something else is being played this way, and nothing was done. */
export type PlayAllOutcome = 'accepted' | 'busy' | 'noPlayableTracks'

export interface PlayAllRequest extends TrackCollection {
  /** "playNow" unless it says otherwise. */
  readonly playAction?: PlayAction
  readonly sourceObjectId?: string
  readonly playRequestContextHint?: PlayRequestContextHint | undefined
  readonly voiceAssistant?: boolean | undefined
  /** Music is about to play. */
  readonly onPlaybackAccepted?: () => void
  /** For analytics, and what the tracks are said to come from. */
  readonly itemType: string
  readonly itemCount: number
  /** Where it was asked for; for analytics. */
  readonly playAllBrowser: string
}

const logger = Logger.named('PlayShuffleAllHelper')

/** A collection on its way into the queue. */
interface Gathering {
  /** Behind what there is. */
  readonly isAppended: boolean
  /** The wish that it belongs to; none any more once it plays. */
  wish: number | undefined
  /** The start that it belongs to. */
  start: number
  isStopped?: boolean
}
let gathering: Gathering | undefined

/**
 * Whoever has something else played meanwhile doesn't want the rest of this behind it. While nothing of it plays, the wish for
 * something else is enough.
 */
const isSuperseded = ({ isAppended, isStopped, wish = wishCount(), start }: Gathering) =>
  isStopped || (!isAppended && (wish !== wishCount() || start !== startCount()))

/** Plays large collections: the first tracks at once, and the others as they are found. */
export const PlayShuffleAllHelper = {
  async playAll(core: ObjectCore, request: PlayAllRequest): Promise<PlayAllOutcome> {
    const { trackIds, albumIds, playlistIds, shuffle } = request
    const what = `${shuffle ? 'Shuffle' : 'PlayAll'}: ${trackIds?.length ?? null} trackIds, ${albumIds?.length ?? null} albumIds, ${playlistIds?.length ?? null} playlistIds`
    const isBusy = gathering !== undefined && !isSuperseded(gathering)
    logger.info(
      `PlayShuffleAllHelper.playAll: ${isBusy ? 'already running, call debounced' : 'start'}: ${what}`,
    )
    if (isBusy) return 'busy'
    const { playAction } = request
    const isAppended = playAction === 'addNext' || playAction === 'queue'
    const own = (gathering = { isAppended, wish: wishCount(), start: startCount() })
    try {
      return await play(core, request, own)
    } finally {
      if (gathering === own) gathering = undefined
    }
  },

  /** For who clears the queue: what is still on its way doesn't fill it again. */
  stop(): void {
    if (gathering) gathering.isStopped = true
  },

  /** The same for who waits for the music: resolves as soon as it is about to play, and the rest follows by itself. */
  startAll(core: ObjectCore, request: Omit<PlayAllRequest, 'onPlaybackAccepted'>): Promise<PlayAllOutcome> {
    const accepted = Promise.withResolvers<PlayAllOutcome>()
    const onPlaybackAccepted = () => accepted.resolve('accepted')
    const playing = PlayShuffleAllHelper.playAll(core, { ...request, onPlaybackAccepted })
    unawaited(playing, `playing all of ${request.itemType}`)
    return Promise.race([accepted.promise, playing])
  },
}

/** What takes how long, for the log. */
class RunReport {
  readonly #start = clock.elapsed()
  readonly #lines: string[] = []

  time(step: string): void {
    this.#lines.push(`${step}${Math.round(clock.elapsed() - this.#start)}ms`)
  }

  end(summary: string): void {
    const rule = '===================='
    for (const line of [`: report START ${rule}`, ...this.#lines, summary, `: report END ${rule}`])
      logger.fine(`playAll: ${line}`)
  }
}

async function play(core: ObjectCore, request: PlayAllRequest, own: Gathering): Promise<PlayAllOutcome> {
  const { playAction = 'playNow', shuffle, itemType, itemCount, playAllBrowser } = request
  const { sourceObjectId, playRequestContextHint, voiceAssistant = false } = request
  const isNext = playAction === 'addNext'
  const { isAppended } = own
  const report = new RunReport()
  report.time('beforeStarting: ')
  const source = {
    sourceObjectType: itemType,
    sourceObjectId,
    playRequestContextHint,
    voiceAssistantAidedRequest: voiceAssistant,
  }
  const manager = new PlayRequestManager(core)
  report.time('start: time: ')
  let count = 0
  const playList = async (refs: readonly PlayTrackRef[]) => {
    const tracks = await playableTracks(core, refs)
    const allowed = manager.allowedTracks(
      { objectId: sourceObjectId, objectType: itemType },
      tracks,
      playRequestContextHint,
    )
    if (allowed.length === 0 || isSuperseded(own)) return
    const isFirst = count === 0
    count += allowed.length
    // Not sooner, or whoever plays what can't be had now would lose what is to come.
    if (isFirst && !isAppended) core.transport.clear('upcoming')
    manager.playTracks(isNext ? 'addNext' : isAppended || !isFirst ? 'queue' : 'playNow', tracks, source)
    own.wish = undefined
    own.start = startCount()
    if (isFirst && !isNext) request.onPlaybackAccepted?.()
  }
  // What comes next must come in one piece, or the lists would stand in reverse.
  const next: PlayTrackRef[] = []
  let received = 0
  for (const refs of listsOf(core, request)) {
    if (isSuperseded(own)) break
    const isFirst = received === 0 && refs.length > 0
    received += refs.length
    if (isFirst) report.time('receivedFirstTrackOrTrackList: time: ')
    if (refs.length > 0) report.time(`receivedTrackIds: count: ${refs.length}, time: `)
    if (isNext) next.push(...refs)
    else await playList(refs)
    if (isFirst) report.time('playedFirstTrackOrTrackList: ')
    await nextTurn()
  }
  await playList(next)
  report.time('playedFinalTrackId: ')
  report.end(`tracksPlayed: ${received}`)
  const profileId = core.profileManager.selectedProfile?.profileId
  if (profileId !== undefined) {
    const details = { isShuffle: shuffle, isPlayAll: true, playAllBrowser }
    reportPlayActionAnalyticsEvent(itemCount, itemType, playAction, profileId, details)
  }
  return count > 0 || isSuperseded(own) ? 'accepted' : 'noPlayableTracks'
}

async function playableTracks(
  core: ObjectCore,
  refs: readonly PlayTrackRef[],
): Promise<TrackWithSourcePlaylistItemId[]> {
  const tracks = await Promise.all(
    refs.map(({ trackId }) => core.objects.readObject('track', trackId, { fetchOnDemand: true })),
  )
  return tracks.flatMap((track, index) => {
    const sourcePlaylistItemId = refs[index]!.playlistItemId
    return track?.isAvailableForPlayback ? [{ track, sourcePlaylistItemId }] : []
  })
}
