/*
 * Carries out one synchronisation in a task. It reads the stored token and the waiting edits,
 * posts them, stores the answer and tells the main thread through events. Edits are removed as
 * soon as the server answers ok, before the sections of the answer are checked, so a later failure
 * doesn't send them again. Events are sent between the stages, so that what is already known gets
 * out even if the next stage throws. Errors in the exchange, in the status and in storing are
 * reported to analytics and then thrown on.
 */
import * as z from 'zod'
import { clock } from '#common/clock.ts'
import { orNone } from '#common/json_records.ts'
import { aloneIn } from '#platform/object_store/alone_in.ts'
import type { Store } from '#platform/object_store/store.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import type { AnalyticsProperties } from '#src/analytics/analytics_event.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { Token } from '#src/database/tokens.ts'
import { getSyncMutationsPayload, removeOrphanedMutations } from '#src/library/edits/sync_mutations.ts'
import { noteTold } from '#src/library/edits/told_edits.ts'
import { stackOf } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { syncResponseStatusFrom } from '#src/records/sync_response_status.ts'
import type { TaskContext } from '#src/tasks/task_context.ts'
import { tellOfCompleteLibrary } from './apply/apply_collections.ts'
import { processSync } from './apply/apply_sync.ts'
import { LibraryWriter } from './apply/library_writer.ts'
import { logFineChunkedIds } from './log_fine_chunked_ids.ts'
import { StoredToken } from './stored_token.ts'
import { SyncEventSender } from './sync_events.ts'
import { countOf, SyncResponse } from './sync_response.ts'
import { SyncSender } from './sync_sender.ts'

export interface SyncTaskParameters {
  readonly syncApiVersion: number
  /** The language of the screens. */
  readonly uiLanguage: string
  readonly isInitialSync: boolean
  /** The server offers live concerts. */
  readonly supportsShows: boolean
  /** The last answer was not all. */
  readonly continuesPartialSync: boolean
}

/** The server is too old for the phone, or the phone for the server. */
class InvalidSyncResponseException extends Error {
  /**
   * The error has no message, so this name is all that its text shows.
   */
  override name = 'InvalidSyncResponseException'
}

/** Knows how long the last ones took in this thread. */
const sender = new SyncSender()

/**
 * Checks no more than the status, which is enough to settle the edits. Being loose, it keeps the
 * other fields for `SyncResponse.parse`.
 */
const Answer = z.looseObject({ status: orNone(z.string()) })

/**
 * For the task runner: tells the server of the edits made on the phone, and stores what has changed in the library.
 * Whatever interrupts it, the next one goes on from there.
 */
export const syncLibrary = threadFunction(
  import.meta.url,
  'syncLibrary',
  async (context: TaskContext, parameters: SyncTaskParameters): Promise<void> => {
    const { store, logger, connectivity } = context
    const http = context.getLoggerByName('Http Request')
    const events = new SyncEventSender(context)
    const start = clock.elapsed()
    const elapsed = () => clock.elapsed() - start
    logger.info('started sync')
    const token = StoredToken.get(Token, store)
    logger.info(`current token: ${token ?? null}`)
    const began = elapsed()

    // `payloads` is what the server gets, `sent` are the stored edits behind it, which are removed
    // after an ok, and `unsendable` is looked at again once the library is complete.
    const { payloads, sent, unsendable } = getSyncMutationsPayload(store.box(PendingMutation).getAll(), store)
    // Sends whatever else still waits together with the analytics. After a network error the end
    // equals the time of the answer, so the client's share is 0. Failures pass no response and are
    // counted as an empty one.
    const report = (error: string | undefined, answeredAt: number, response?: SyncResponse) => {
      events.add('syncAnalyticsEvent', {
        is_initial: parameters.isInitialSync,
        is_successful: error === undefined,
        error,
        ...durationsOf(began, answeredAt, error === 'network_error' ? answeredAt : elapsed()),
        mutation_count: payloads.length,
        ...countsOf(response),
      })
      events.send()
    }

    let answer: z.infer<typeof Answer>
    try {
      // Reading the body belongs to the exchange, so JSON that can't be parsed is reported as
      // `network_error` too.
      answer = await exchange()
    } catch (error) {
      http.warning(`POST request to /sync failed with error ${error}`)
      report('network_error', elapsed())
      throw error
    }
    const answered = elapsed()

    const status = syncResponseStatusFrom(answer.status)
    // Sent before the sections are parsed, because an answer that asks for an update may have
    // sections that the phone can't read, and the user must still hear of the status.
    events.add('syncResponseStatus', status)
    events.send()
    const response = SyncResponse.parse(answer)
    events.add('hasDownloadableAlbums', response.hasDownloadableAlbums)
    events.add('profileSettings', response.profileSettings)
    events.send()
    logger.info(`received syncResponse ${summaryOf(response)}`)
    // From here on nothing is stored unless the status is ok. The waiting edits were kept as well.
    if (status !== 'ok') {
      logger.severe(`Sync response status is not ok: ${status} (raw: ${answer.status})`)
      report('bad_sync_response_status', answered)
      throw new InvalidSyncResponseException()
    }
    const read = elapsed()

    try {
      const writer = new LibraryWriter(store, { logger, events })
      // A task in the background synchronises too.
      const hasMore = await aloneIn(store.directory, 'sync', () => processSync(writer, response, token))
      // Whoever is selected may have come with an earlier piece, or be still to come.
      const haveProfilesChanged = countOf(response.profiles) > 0 || parameters.continuesPartialSync
      // Pieces with profiles stay silent while more is to come. The last one tells of them even if
      // it has none itself, because `continuesPartialSync` is true by then.
      if (haveProfilesChanged && !hasMore) events.add('profilesChanged')
      // True after a reset, for a phone without a token and for the later pieces of a divided
      // answer. Other answers hold only differences, which have told of themselves one by one.
      const isWholeLibrary = response.reset || token === undefined || parameters.continuesPartialSync
      if (isWholeLibrary && !hasMore) tellOfCompleteLibrary(writer)
      // `||` stops at a true `hasMore`, so orphaned edits are removed only when no piece is
      // outstanding. Their result then decides the flag. The event leaves with the report below.
      events.add('isPartialSync', hasMore || removeOrphanedMutations(unsendable, store))
    } catch (error) {
      logger.severe(`error processing sync: ${error}`, error, stackOf(error))
      report('unhandled_exception', answered)
      throw error
    }
    const end = elapsed()
    // Stands after the `catch`, so that an error here isn't reported as one in storing.
    report(undefined, answered, response)
    logger.info(timingReport({ began, answered, read, end }))

    /** The edits are the server's as soon as it has said so. Told again, they would undo what others do meanwhile. */
    async function exchange(): Promise<z.infer<typeof Answer>> {
      const { syncApiVersion, supportsShows, uiLanguage } = parameters
      // JSON drops a field that is `undefined`, so a missing token is written as `null`.
      const request = {
        syncApiVersion,
        token: token ?? null,
        supportsLocations: true,
        supportsSmartPlaylists: true,
        supportsListenLater: true,
        supportsShows,
        clientRendersPlaylistCoverImages: true,
        mutations: payloads,
        uiLanguage,
      }
      // The log gets the number of edits in place of the edits themselves.
      const content = JSON.stringify({ ...request, mutations: payloads.length })
      http.info(`POST request to /sync with content ${content}`)
      // Noted before the request goes out, so the note exists even if no answer arrives.
      noteTold(sent, store)
      const { json, status } = await sender.post(connectivity.requests, request, parameters)
      // The body may come as text or already parsed.
      const answer = Answer.parse(typeof json === 'string' ? JSON.parse(json) : json)
      // After any other status, or an error above, the edits stay and go out with the next
      // synchronisation.
      if (syncResponseStatusFrom(answer.status) === 'ok') removeMutations(sent, store)
      http.info(`POST request to /sync returned ${status}`)
      return answer
    }
  },
)

/** Others may have been made since they were read. */
function removeMutations(sent: readonly PendingMutation[], store: Store): void {
  if (sent.length === 0) return
  const types = new Set(sent.map(({ mutationType }) => mutationType))
  Loggers.syncManager.fine(
    `sync ok: removing ${sent.length} pending mutation(s) [types: ${[...types].join(', ')}]`,
  )
  // Removed by id and not by emptying the box, which would take newer edits along.
  const ids = sent.map(({ id }) => id)
  logFineChunkedIds('  removed mutation ids', ids.map(String))
  store.box(PendingMutation).removeMany(ids)
}

/**
 * The total is the sum of the truncated parts, so the three figures agree. For 0.6, 120.4 and
 * 150.9 the parts are 119 and 30 and the total is 149, where truncating the whole span would give
 * 150.
 */
function durationsOf(began: number, answered: number, ended: number): AnalyticsProperties {
  const core = Math.trunc(answered - began)
  const client = Math.trunc(ended - answered)
  return { total_duration_ms: core + client, core_duration_ms: core, client_duration_ms: client }
}

const countsOf = (response: Partial<SyncResponse> = {}): AnalyticsProperties => ({
  sync_markers_count: countOf(response.markers),
  sync_playlists_count: countOf(response.playlists),
  sync_playlist_folders_count: countOf(response.playlistFolders),
  sync_tags_count: countOf(response.tags),
  sync_profiles_count: countOf(response.profiles),
  sync_album_ratings_count: countOf(response.albumRatings),
  sync_metadata_objects_count: countOf(response.metadataObjects),
})

/** The first answer of a large library has megabytes. */
const summaryOf = ({ token, reset, isPartial, ...response }: SyncResponse): string =>
  JSON.stringify({ token, reset, isPartial, ...countsOf(response) })

/**
 * All four times count from the start of the task, so each stage is a difference. With 5, 125, 135
 * and 200 the lines show 5, 120, 10, 65 and a total of 200. The labels are padded to one width to
 * align the numbers.
 */
function timingReport({ began, answered, read, end }: Record<'began' | 'answered' | 'read' | 'end', number>) {
  const lines: [label: string, milliseconds: number][] = [
    ['Init time (until /sync request is fired):', began],
    ['Request time:', answered - began],
    ['Main response parsing:', read - answered],
    ['Sync processing:', end - read],
    ['Total sync time:', end],
  ]
  return [
    '### sync timing report ###',
    ...lines.map(([label, milliseconds]) => `      ${label.padEnd(45)}${Math.trunc(milliseconds)} ms`),
    '    ',
  ].join('\n')
}
