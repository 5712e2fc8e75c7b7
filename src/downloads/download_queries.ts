/*
 * Reads the stored records of downloads for lists, counts, sizes and statuses, and stores the
 * reports of finished downloads that the server is to get. Conditions are plain values: one from
 * itemsWhere or itemsSince can be handed to findItems, which gives back only the id and type of
 * each match. The functions that touch records get the store as their last argument and keep
 * nothing between calls. Only storeCompletions writes, and it looks for waiting reports and adds
 * new ones in a single write transaction.
 */
import { sortedBy } from '#common/sorted_by.ts'
import { allOf, anyOf, differs, oneOf, type Where } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { downloadFactsOf } from '#src/database/download_facts.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { PlaylistData } from '#src/database/playlist_data.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import { DownloadStatus, TrackDownloadStatus } from '#src/records/downloads/download_status.ts'
import type { DownloadableRequestContextType } from '#src/records/downloads/downloadable_request_context_type.ts'
import { DownloadMutations } from './download_mutations.ts'

// What is asked of all records of the downloads, for a queue of background work.

/** An album or a playlist. */
export interface DownloadedItem {
  readonly objectType: 'album' | 'playlist'
  readonly objectId: string
}

type Items = Where<DownloadableEntity>

const smart = { requestContext: 'smart' }
const notSmart = { requestContext: differs('smart') }
/**
 * Narrows smart items by status, for itemsWhere to join with notSmart. A manual item in 'pending'
 * is listed, a smart one in 'pending' isn't. A smart one in 'inProgress' is listed but doesn't
 * match inSession.
 */
const smartOnes = (...statuses: DownloadStatus[]): Items => ({ ...smart, dbStatus: oneOf(statuses) })
const begun: readonly DownloadStatus[] = [
  'completed',
  'conversionEnqueued',
  'waitingToConvert',
  'inProgress',
  'conversionPaused',
  'conversionInProgress',
]
/**
 * Taken from all the options, so a status added to DownloadStatus counts as not begun until it is
 * entered in begun. 'failed' belongs here too, beside 'pending' and 'initializing'.
 */
const notBegun = oneOf(DownloadStatus.options.filter(status => !begun.includes(status)))

/** Of what smart downloads have chosen, the user sees only what has begun. */
export const itemsWhere = {
  unfinished: { dbStatus: differs('completed') },
  unfinishedSmart: { ...smart, dbStatus: differs('completed') },
  /** Without those that have failed. */
  comingSmart: smartOnes(
    ...DownloadStatus.options.filter(status => !['completed', 'failed'].includes(status)),
  ),
  unfinishedManual: { requestContext: 'manual', dbStatus: differs('completed') },
  notBegun: { dbStatus: notBegun },
  notBegunSmart: { ...smart, dbStatus: notBegun },
  smart,
  failedManual: { requestContext: 'manual', dbStatus: 'failed' },
  inSession: anyOf(notSmart, smartOnes('waitingToConvert', 'completed')),
  listed: anyOf(notSmart, smartOnes(...begun)),
} satisfies Record<string, Items>

const itemOf = ({ objectId, objectType }: DownloadableEntity): DownloadedItem => ({
  objectId,
  objectType: objectType as DownloadedItem['objectType'],
})

/** In the order in which they were asked for. */
export const findItems = threadFunction(
  import.meta.url,
  'findItems',
  (where: Items, store: Store): DownloadedItem[] =>
    store.box(DownloadableEntity).query(where).find().map(itemOf),
)

/** What is on the phone, the last completed first. */
export const findCompletedItems = threadFunction(
  import.meta.url,
  'findCompletedItems',
  (store: Store): DownloadedItem[] => {
    const completed = store.box(DownloadableEntity).query({ dbStatus: 'completed' }).find()
    // Without completedAt the time of the request stands in. Date.parse gives NaN for text that is
    // no date, and NaN can't be ordered, so such a record counts as older than all dated ones and
    // ends up last.
    const timeOf = ({ completedAt, requestedAt }: DownloadableEntity) =>
      Date.parse(completedAt ?? requestedAt) || Number.NEGATIVE_INFINITY
    // Sorting by id first gives items with equal times a settled order. This relies on the second
    // sort leaving equals as they stand.
    const byId = sortedBy(completed, ({ objectId }) => objectId)
    return sortedBy(byId, timeOf, false).map(itemOf)
  },
)

/** Downloaded playlists that the library doesn't have. Those made on the phone may be still to be told to the server. */
export function downloadsOfDeletedPlaylists(store: Store): string[] {
  const untold = store.box(PendingMutation).query({ dbMutationType: 'createPlaylist' }).values('objectId')
  const known = new Set([...store.box(PlaylistData).query().values('playlistId'), ...untold])
  const downloaded = store.box(DownloadableEntity).query({ objectType: 'playlist' }).values('objectId')
  // With p1 in the library, p2 in a waiting createPlaylist and p1, p2 and p3 downloaded, only p3
  // comes back.
  return downloaded.filter(id => !known.has(id))
}

/**
 * The two add up to the number of finished tracks: the smart ones are counted and manual is the
 * rest.
 */
export interface TrackCounts {
  readonly manual: number
  readonly smart: number
}

/** Of the finished ones. Those that also the user wants count as the user's. */
export const countTracksByType = threadFunction(
  import.meta.url,
  'countTracksByType',
  (store: Store): TrackCounts => {
    const smartItems = new Set(store.box(DownloadableEntity).query(smart).values('objectId'))
    const tracks = store.box(TrackDownloadEntity).query({ dbStatus: 'completed' }).find()
    // A track is smart only when all items that refer to it are. The check of the length is needed
    // because every() is true for an empty list: a track without references counts as manual. With
    // A smart and B manual, tracks referenced by [A], [A, B] and [] give one smart and two manual.
    const smartTracks = tracks.filter(
      ({ referencedBy }) => referencedBy.length > 0 && referencedBy.every(id => smartItems.has(id)),
    )
    return { manual: tracks.length - smartTracks.length, smart: smartTracks.length }
  },
)

const pageSize = 1000

/** In bytes: of the finished tracks that items of these contexts need. */
export const measureDownloads = threadFunction(
  import.meta.url,
  'measureDownloads',
  (types: readonly DownloadableRequestContextType[], store: Store): number => {
    // The contexts choose items, not tracks. A track that a manual and a smart item share is
    // therefore counted in full when either context is asked for, and sizes asked for separately
    // can add up to more than the whole.
    const ids = new Set(
      store
        .box(DownloadableEntity)
        .query({ requestContext: oneOf(types) })
        .values('objectId'),
    )
    const query = store.box(TrackDownloadEntity).query({ dbStatus: 'completed' }, { limit: pageSize })
    let size = 0
    for (;;) {
      const tracks = query.find()
      // Added once for each track, however many of the chosen items refer to it.
      for (const { referencedBy, downloadedSize } of tracks)
        if (referencedBy.some(id => ids.has(id))) size += downloadedSize
      // A page that isn't full is the last one. 2500 tracks are read as 1000, 1000 and 500; with
      // exactly 2000, a third, empty page ends the loop.
      if (tracks.length < pageSize) return size
      query.offset += pageSize
    }
  },
)

/**
 * Items are keyed by objectId, tracks by trackId. readStatuses asks once for each status, all
 * within one read transaction, so a record whose status changes meanwhile is neither missed nor
 * found under two statuses.
 */
export interface StoredStatuses {
  readonly items: ReadonlyMap<string, DownloadStatus>
  readonly tracks: ReadonlyMap<string, TrackDownloadStatus>
}

/** By the ids. */
export const readStatuses = threadFunction(
  import.meta.url,
  'readStatuses',
  (store: Store): StoredStatuses =>
    store.runInTransaction('read', () => ({
      items: new Map(
        DownloadStatus.options.flatMap(status =>
          store
            .box(DownloadableEntity)
            .query({ dbStatus: status })
            .values('objectId')
            .map(id => [id, status] as const),
        ),
      ),
      tracks: new Map(
        TrackDownloadStatus.options.flatMap(status =>
          store
            .box(TrackDownloadEntity)
            .query({ dbStatus: status })
            .values('trackId')
            .map(id => [id, status] as const),
        ),
      ),
    })),
)

/** Those of the user's and of smart downloads, since a time. */
export const itemsSince = (time: string, more: Items = {}): Items =>
  allOf<DownloadableEntity>({ requestedAt: { test: 'atLeast', value: time } }, more)

interface CompletionOptions {
  readonly objectIds: readonly string[]
  readonly profileId: string
  /** Of downloads, where the item's own isn't known. */
  readonly quality: string
}

/** Has the server told of finished downloads, unless that is about to happen. Gives what it will be told. */
export const storeCompletions = threadFunction(
  import.meta.url,
  'storeCompletions',
  ({ objectIds, profileId, quality }: CompletionOptions, store: Store): string[] =>
    store.runInTransaction('write', () => {
      const mutations = store.box(PendingMutation)
      // Reports that still wait in the store, whatever their profile.
      const told = new Set(mutations.query({ dbMutationType: 'downloadCompleted' }).values('objectId'))
      // Callers may pass ids that are unknown or unfinished: they drop out here. Given a, b and c,
      // with a report waiting for a and c still in progress, only b is reported.
      const items = store
        .box(DownloadableEntity)
        .query({ objectId: oneOf(objectIds), dbStatus: 'completed' })
        .find()
        .filter(({ objectId }) => !told.has(objectId))
      const untold = items.map(({ objectId, objectType, desiredDownloadQualityLevel, requestContext }) =>
        DownloadMutations.markDownloadAsCompletedMutation({
          ...{ objectId, objectType, profileId },
          downloadMode: requestContext ?? 'manual',
          downloadQuality: desiredDownloadQualityLevel ?? quality,
          downloadSizeBytes: downloadFactsOf(objectId, store).downloadedSize,
        }),
      )
      // Stored in the same transaction that looked for waiting reports. Were the two apart, two
      // callers could both find an item untold and report it twice.
      mutations.putMany(untold)
      return untold.map(
        ({ objectId, downloadMode, downloadSizeBytes }) =>
          `ID - ${objectId}, download mode - ${downloadMode}, size - ${downloadSizeBytes} bytes`,
      )
    }),
)
