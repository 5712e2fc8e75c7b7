import { setImmediate as nextTurn } from 'node:timers/promises'
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { random } from '#common/random.ts'
import { sortedBy } from '#common/sorted_by.ts'
import { oneOf } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import type { ObjectCore, TrackWithSourcePlaylistItemId } from '#src/library/objects/object_core.ts'
import { Logger } from '#src/logging/logger.ts'
import type { PlaylistItem } from '#src/records/collection_items.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import { startCount, wishCount } from './latest_wish.ts'
import { reportPlayActionAnalyticsEvent } from './play_action_analytics.ts'
import { type PlayRequestContextHint, PlayRequestManager } from './play_request_manager.ts'

/** A track, and the entry of the playlist that it comes from. */
export type PlayTrackRef = PlaylistItem

/** `busy`: something else is being played this way, and nothing was done. */
export type PlayAllOutcome = 'accepted' | 'busy' | 'noPlayableTracks'

export interface PlayAllRequest {
  readonly shuffle: boolean
  /** "playNow" unless it says otherwise. */
  readonly playAction?: PlayAction
  readonly albumIds?: readonly string[]
  readonly ignoreAlbumBans?: boolean
  readonly trackIds?: readonly string[]
  /** They take the place of the track ids. */
  readonly trackRefs?: readonly PlayTrackRef[]
  readonly playlistIds?: readonly string[]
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

const mostTracks = 500
/** Few, so that there is music at once and the screen never waits. */
const listLength = 10
const mostShuffled = 25_000

const refOf = (trackId: string): PlayTrackRef => ({ trackId, playlistItemId: undefined })

function* chunksOf<T>(items: readonly T[], length: number): Generator<T[]> {
  for (let start = 0; start < items.length; start += length) yield items.slice(start, start + length)
}

/** Whole albums, one after the other. */
function* albumLists(albumIds: readonly string[], store: Store): Generator<PlayTrackRef[]> {
  let count = 0
  for (const trackAlbumId of albumIds) {
    if (count >= mostTracks) return
    const tracks = store.box(CoreObjectState).query({ trackAlbumId }).find()
    const place = ({ metadata }: CoreObjectState) =>
      Number(metadata?.['mediaNumber'] ?? 0) * 1000 + Number(metadata?.['trackNumber'] ?? 0)
    yield sortedBy(tracks, place).map(({ objectId }) => refOf(objectId))
    count += tracks.length
  }
}

/** A few tracks of the first albums, and then some of all. Lists without tracks tell that more is being looked for. */
function* shuffledAlbumTracks(albumIds: readonly string[], store: Store): Generator<PlayTrackRef[]> {
  const others: string[] = []
  let isFirst = true
  for (const chunk of chunksOf(random.shuffled(albumIds), mostTracks / 10)) {
    if (others.length >= mostShuffled) break
    const ofAlbums = store.box(CoreObjectState).query({ trackAlbumId: oneOf(chunk) })
    const trackIds = random.shuffled(ofAlbums.values('objectId'))
    const first: PlayTrackRef[] = isFirst ? trackIds.splice(0, listLength).map(refOf) : []
    isFirst &&= first.length === 0
    yield first
    others.push(...trackIds)
  }
  yield* chunksOf(random.shuffled(others).slice(0, mostTracks).map(refOf), listLength)
}

/** Neighbours of one performance, such as the movements of a symphony, stay together. */
function* shuffledTracks(refs: readonly PlayTrackRef[], store: Store): Generator<PlayTrackRef[]> {
  const performanceIds = new Map<string, unknown>()
  const learn = (start: number) => {
    const trackIds = refs.slice(Math.max(start, 0), start + listLength).map(({ trackId }) => trackId)
    for (const id of trackIds) performanceIds.set(id, undefined)
    try {
      const states = store.box(CoreObjectState).query({ objectId: oneOf(trackIds) })
      for (const { objectId, metadata } of states.find())
        performanceIds.set(objectId, metadata?.['performanceId'] ?? undefined)
    } catch (error) {
      logger.warning('performance grouping failed; shuffling per-track', error)
    }
  }
  const performanceAt = (place: number) => {
    const id = refs[place]?.trackId
    if (id !== undefined && !performanceIds.has(id)) learn(place)
    return id === undefined ? undefined : performanceIds.get(id)
  }
  const continues = (place: number) => {
    const before = performanceAt(place - 1)
    return before !== undefined && before === performanceAt(place)
  }
  let count = 0
  let list: PlayTrackRef[] = []
  // Each performance has one start, so all have the same chance, and only a few need to be looked at.
  for (const start of random.shuffled([...refs.keys()])) {
    if (count >= mostTracks) break
    if (continues(start)) continue
    let end = start + 1
    while (continues(end)) end++
    list.push(...refs.slice(start, end))
    count += end - start
    if (list.length < listLength) continue
    yield list
    list = []
  }
  yield list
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
  if (!isAppended) core.transport.clear('upcoming')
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

/** Each is looked for when the one before it has been played. */
function* listsOf(
  { banManager, playlistManager, store }: ObjectCore,
  request: PlayAllRequest,
): Generator<PlayTrackRef[]> {
  const { shuffle, ignoreAlbumBans = false, trackRefs = [], trackIds = [], playlistIds = [] } = request
  const { albumIds: givenIds = [] } = request
  const albumIds = ignoreAlbumBans ? givenIds : [...new Set(givenIds)].filter(id => !banManager.isBanned(id))
  const refs = trackRefs.length > 0 ? [...trackRefs] : trackIds.map(refOf)
  for (const id of playlistIds) refs.push(...(playlistManager.getPlaylist(id)?.items ?? []))
  yield* shuffle ? shuffledAlbumTracks(albumIds, store) : albumLists(albumIds, store)
  yield* shuffle ? shuffledTracks(refs, store) : chunksOf(refs.slice(0, mostTracks), listLength)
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
