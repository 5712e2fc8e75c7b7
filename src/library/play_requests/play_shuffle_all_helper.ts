import { random } from '#common/random.ts'
import { sortedBy } from '#common/sorted_by.ts'
import { oneOf } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { StoreBackgroundOpQueueManager } from '#src/database/store_background_op_queue_manager.ts'
import type { PlayRequestContextHint } from '#src/library/objects/behaviours.ts'
import type { ObjectCore, TrackWithSourcePlaylistItemId } from '#src/library/objects/object_core.ts'
import { Logger } from '#src/logging/logger.ts'
import type { PlaylistItem } from '#src/records/collection_items.ts'
import type { PlayAction } from '#src/records/play_action.ts'
import { reportPlayActionAnalyticsEvent } from './play_action_analytics.ts'
import { PlayRequestManager } from './play_request_manager.ts'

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
  /** Music is about to play. */
  readonly onPlaybackAccepted?: () => void
  /** For analytics, and what the tracks are said to come from. */
  readonly itemType: string
  readonly itemCount: number
  /** Where it was asked for; for analytics. */
  readonly playAllBrowser: string
}

interface Selection {
  readonly shuffle: boolean
  readonly albumIds: readonly string[]
  readonly trackRefs: readonly PlayTrackRef[]
}

const mostTracks = 500
/** Few, so that there is music at once. */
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
    if (tracks.length > 0) yield sortedBy(tracks, place).map(({ objectId }) => refOf(objectId))
    count += tracks.length
  }
}

function shuffledAlbumTracks(albumIds: readonly string[], store: Store): PlayTrackRef[][] {
  const trackIds: string[] = []
  for (const chunk of chunksOf(random.shuffled(albumIds), mostTracks)) {
    if (trackIds.length >= mostShuffled) break
    const ofAlbums = store.box(CoreObjectState).query({ trackAlbumId: oneOf(chunk) })
    trackIds.push(...ofAlbums.values('objectId'))
  }
  const refs = random
    .shuffled(trackIds)
    .slice(0, listLength + mostTracks)
    .map(refOf)
  return [refs.slice(0, listLength), refs.slice(listLength)].filter(list => list.length > 0)
}

/** Neighbours of one performance, such as the movements of a symphony, stay together. */
function performancesOf(refs: readonly PlayTrackRef[], store: Store): PlayTrackRef[][] {
  const performanceIds = new Map<string, unknown>()
  for (const chunk of chunksOf(refs, mostTracks)) {
    const ids = oneOf(chunk.map(({ trackId }) => trackId))
    for (const { objectId, metadata } of store.box(CoreObjectState).query({ objectId: ids }).find()) {
      performanceIds.set(objectId, metadata?.['performanceId'] ?? undefined)
    }
  }
  const groups: PlayTrackRef[][] = []
  let previous: unknown
  for (const ref of refs) {
    const performanceId = performanceIds.get(ref.trackId)
    if (performanceId !== undefined && performanceId === previous) groups.at(-1)!.push(ref)
    else groups.push([ref])
    previous = performanceId
  }
  return groups
}

function shuffledTracks(refs: readonly PlayTrackRef[], store: Store): PlayTrackRef[][] {
  const shuffled: PlayTrackRef[] = []
  for (const group of random.shuffled(performancesOf(refs, store))) {
    if (shuffled.length >= mostTracks) break
    shuffled.push(...group)
  }
  return [...chunksOf(shuffled, listLength)]
}

/** For any thread: the tracks to play, in lists of which the first is short. */
const selectTracks = threadFunction(
  import.meta.url,
  'selectTracks',
  ({ shuffle, albumIds, trackRefs }: Selection, store: Store): PlayTrackRef[][] =>
    shuffle
      ? [...shuffledAlbumTracks(albumIds, store), ...shuffledTracks(trackRefs, store)]
      : [...albumLists(albumIds, store), ...chunksOf(trackRefs.slice(0, mostTracks), listLength)],
)

const logger = Logger.named('PlayShuffleAllHelper')
let isRunning = false

/** Plays large collections: the first tracks at once, and the others as they are found. */
export const PlayShuffleAllHelper = {
  async playAll(core: ObjectCore, request: PlayAllRequest): Promise<PlayAllOutcome> {
    const { trackIds, albumIds, playlistIds, shuffle } = request
    const what = `${shuffle ? 'Shuffle' : 'PlayAll'}: ${trackIds?.length ?? null} trackIds, ${albumIds?.length ?? null} albumIds, ${playlistIds?.length ?? null} playlistIds`
    logger.info(
      `PlayShuffleAllHelper.playAll: ${isRunning ? 'already running, call debounced' : 'start'}: ${what}`,
    )
    if (isRunning) return 'busy'
    isRunning = true
    try {
      return await play(core, request)
    } finally {
      isRunning = false
    }
  },
}

async function play(core: ObjectCore, request: PlayAllRequest): Promise<PlayAllOutcome> {
  const { playAction = 'playNow', shuffle, itemType, itemCount, playAllBrowser } = request
  const isNext = playAction === 'addNext'
  const isAppended = isNext || playAction === 'queue'
  if (!isAppended) core.transport.clear('upcoming')
  const selection = selectionOf(core, request)
  const lists =
    (await StoreBackgroundOpQueueManager.executeOperation(
      core.store,
      selectTracks.with(selection),
      'generalQueryOp',
    ).catch(() => undefined)) ?? selectTracks.run(selection, core.store)
  let isAccepted = false
  // What comes next must come in one piece, or the lists would stand in reverse.
  for (const refs of isNext ? [lists.flat()] : lists) {
    const tracks = await playableTracks(core, refs)
    if (tracks.length === 0) continue
    const action = isNext ? 'addNext' : isAppended || isAccepted ? 'queue' : 'playNow'
    new PlayRequestManager(core).playTracks(action, tracks, {
      sourceObjectType: itemType,
      sourceObjectId: request.sourceObjectId,
      playRequestContextHint: request.playRequestContextHint,
    })
    if (!isAccepted && !isNext) request.onPlaybackAccepted?.()
    isAccepted = true
  }
  const profileId = core.profileManager.selectedProfile?.profileId
  if (profileId !== undefined) {
    const details = { isShuffle: shuffle, isPlayAll: true, playAllBrowser }
    reportPlayActionAnalyticsEvent(itemCount, itemType, playAction, profileId, details)
  }
  return isAccepted ? 'accepted' : 'noPlayableTracks'
}

function selectionOf({ banManager, playlistManager }: ObjectCore, request: PlayAllRequest): Selection {
  const { shuffle, albumIds = [], ignoreAlbumBans = false, trackRefs = [], trackIds = [] } = request
  const playlistItems = (request.playlistIds ?? []).flatMap(
    id => playlistManager.getPlaylist(id)?.items ?? [],
  )
  return {
    shuffle,
    albumIds: ignoreAlbumBans ? albumIds : [...new Set(albumIds)].filter(id => !banManager.isBanned(id)),
    trackRefs: [...(trackRefs.length > 0 ? trackRefs : trackIds.map(refOf)), ...playlistItems],
  }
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
