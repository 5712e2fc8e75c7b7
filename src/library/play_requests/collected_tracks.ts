import { random } from '#common/random.ts'
import { sortedBy } from '#common/sorted_by.ts'
import { oneOf } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import { Logger } from '#src/logging/logger.ts'
import type { PlaylistItem } from '#src/records/collection_items.ts'

/** A track, and the entry of the playlist that it comes from. */
export type PlayTrackRef = PlaylistItem

export interface TrackCollection {
  readonly shuffle: boolean
  readonly albumIds?: readonly string[]
  readonly ignoreAlbumBans?: boolean
  readonly trackIds?: readonly string[]
  /** They take the place of the track ids. */
  readonly trackRefs?: readonly PlayTrackRef[]
  readonly playlistIds?: readonly string[]
}

const logger = Logger.named('PlayShuffleAllHelper')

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

/** The tracks in the order in which they are to play. Each list is looked for only when it is asked for. */
export function* listsOf(
  { banManager, playlistManager, store }: ObjectCore,
  collection: TrackCollection,
): Generator<PlayTrackRef[]> {
  const { shuffle, ignoreAlbumBans = false, trackRefs = [], trackIds = [], playlistIds = [] } = collection
  const { albumIds: givenIds = [] } = collection
  const albumIds = ignoreAlbumBans ? givenIds : [...new Set(givenIds)].filter(id => !banManager.isBanned(id))
  const refs = trackRefs.length > 0 ? [...trackRefs] : trackIds.map(refOf)
  for (const id of playlistIds) refs.push(...(playlistManager.getPlaylist(id)?.items ?? []))
  yield* shuffle ? shuffledAlbumTracks(albumIds, store) : albumLists(albumIds, store)
  yield* shuffle ? shuffledTracks(refs, store) : chunksOf(refs.slice(0, mostTracks), listLength)
}
