/*
 * Exchanges preset edits with the cloud in one round, or in two when presets were moved. In a
 * round, `exchange` sends the edits with the stored token, deletes them once the answer is
 * readable, lets `newsIn` drop what was edited again meanwhile, and merges the rest into the
 * store. The new token is stored last. A request that fails leaves both edits and token as they
 * were, so the run can be repeated.
 */
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { oneOf } from '#platform/object_store/conditions.ts'
import type { Store } from '#platform/object_store/store.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { ConnectivityCloudSyncService } from '#src/connectivity/cloud_sync_service.ts'
import { DSPPreset } from '#src/database/dsp_preset.ts'
import { EqualizerPreset } from '#src/database/equalizer_preset.ts'
import { PendingCloudMutation } from '#src/database/pending_cloud_mutation.ts'
import { CloudSyncToken } from '#src/database/tokens.ts'
import { getCloudSyncMutationsPayload } from '#src/library/edits/cloud_mutations.ts'
import { stackOf } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { TaskContext } from '#src/tasks/task_context.ts'
import { StoredToken } from '../sync/stored_token.ts'
import { CloudSyncResponse } from './cloud_sync_response.ts'

/**
 * One entry of the `updated` list: for 'dspPreset' an object of `dspPresetId` and `data`.
 */
type Changed<Kind extends 'dspPreset' | 'equalizerPreset'> = CloudSyncResponse[Kind]['updated'][number]

/**
 * For the task runner: tells the maker's cloud of the presets edited on the phone, and stores those that were edited
 * elsewhere.
 */
export const syncPresets = threadFunction(
  import.meta.url,
  'syncPresets',
  async (context: TaskContext): Promise<void> => {
    const { store } = context
    const logger = context.getLoggerByName('CloudSync')
    const start = clock.elapsed()
    // Read once for both rounds. What is edited from here on waits for the next run.
    const edits = store.box(PendingCloudMutation).getAll()
    // `Object.groupBy` leaves out a group that has no members, hence the defaults.
    const { moves = [], others = [] } = Object.groupBy(edits, ({ isMove }) => (isMove ? 'moves' : 'others'))
    // Runs without edits too, since it also fetches the news. The moves still wait in the store
    // meanwhile, and by that `applyDspPreset` knows whose order to keep.
    await exchange(context, others)
    // The cloud takes only whole presets. By now the phone knows what others have set in those that it has moved.
    if (moves.length > 0) await exchange(context, moves)
    logger.info(`Cloud sync completed, took ${Math.trunc(clock.elapsed() - start)} milliseconds`)
  },
)

/** Sends the edits and takes in what the cloud answers. */
async function exchange(context: TaskContext, edits: readonly PendingCloudMutation[]): Promise<void> {
  const { store, connectivity } = context
  const logger = context.getLoggerByName('CloudSync')
  // The second round finds the token that the first has stored. Before the first synchronisation
  // there is none, and null is sent.
  const token = StoredToken.get(CloudSyncToken, store)
  logger.info(`started cloud sync with ${edits.length} edits, cloud sync token: ${token ?? null}`)

  let response: CloudSyncResponse
  try {
    const source = {
      cloudEndpoints: connectivity.cloudEndpoints,
      send: (...call: Parameters<typeof connectivity.send>) => connectivity.send(...call),
    }
    const request = {
      application: 'lumo',
      token: token ?? null,
      registryPaths: ['lumo/*'],
      mutations: getCloudSyncMutationsPayload(edits, store),
    }
    // The log gets the number of edits in place of the edits: two of them appear as "mutations":2.
    const content = JSON.stringify({ ...request, mutations: edits.length })
    logger.info(`POST request to / with content ${content}`)
    const answer = await new ConnectivityCloudSyncService(source).sync(request)
    response = CloudSyncResponse.parse(answer)
    // Deletes by id what was sent, and not the whole box: edits made during the request must stay.
    // An answer that can't be parsed never gets here.
    store.box(PendingCloudMutation).removeMany(edits.map(({ id }) => id))
  } catch (error) {
    logger.warning('Error on cloud sync request', error, stackOf(error))
    throw error
  }

  // Must come after the deletion above. Otherwise the edits just sent would count as waiting, and
  // their presets would be dropped from the answer.
  const { equalizerPreset, dspPreset } = newsIn(response, store)
  /** One that can't be read or stored holds up no other. */
  const each = <Change>(changes: readonly Change[], apply: (change: Change) => void) => {
    for (const change of changes) {
      try {
        apply(change)
      } catch (error) {
        logger.warning('Skipping a preset of the cloud', error)
      }
    }
  }
  // Not awaited: a listener that fails must not keep the presets or the token from being stored.
  const tell = (event: string) => unawaited(context.emit(event), 'telling of presets from the cloud')
  // Sound-processing presets may refer to the equalisers that came with them.
  store
    .box(EqualizerPreset)
    .query({ equalizerPresetId: oneOf(equalizerPreset.removed) })
    .remove()
  each(equalizerPreset.updated, change => applyEqualizerPreset(change, store))
  if (hasChanges(equalizerPreset)) tell('equalizerPresetsChanged')
  store
    .box(DSPPreset)
    .query({ dspPresetId: oneOf(dspPreset.removed) })
    .remove()
  each(dspPreset.updated, change => applyDspPreset(change, store))
  if (hasChanges(dspPreset)) tell('dspPresetsChanged')

  Loggers.dbOperation.fine(`Cloud Sync - updating cloud sync token ${response.token}`)
  // Comes after the presets: if storing breaks off before this, the next run asks with the old
  // token and gets the same changes again.
  StoredToken.update(CloudSyncToken, store, response.token)
}

/** The answer, without presets that were edited here while it was on its way: those edits will reach the cloud next. */
function newsIn({ equalizerPreset, dspPreset }: CloudSyncResponse, store: Store) {
  const edits = store.box(PendingCloudMutation).getAll()
  // Moves don't count as edits here, because a moved preset must take in the settings of others
  // before it is sent whole. An id that an edit lacks adds undefined to the set, which equals no
  // preset's id.
  const edited = new Set(
    edits.filter(({ isMove }) => !isMove).flatMap(edit => [edit.dspPresetId, edit.equalizerPresetId]),
  )
  const isNew = (presetId: string) => !edited.has(presetId)
  return {
    equalizerPreset: {
      removed: equalizerPreset.removed.filter(isNew),
      updated: equalizerPreset.updated.filter(({ equalizerPresetId }) => isNew(equalizerPresetId)),
    },
    dspPreset: {
      removed: dspPreset.removed.filter(isNew),
      updated: dspPreset.updated.filter(({ dspPresetId }) => isNew(dspPresetId)),
    },
  }
}

/**
 * Counts what `newsIn` has left, whether or not each of them could be stored.
 */
const hasChanges = ({ updated, removed }: Record<'updated' | 'removed', readonly unknown[]>) =>
  updated.length + removed.length > 0

/** What the phone alone knows of a stored preset stays. */
function applyEqualizerPreset({ equalizerPresetId, data }: Changed<'equalizerPreset'>, store: Store): void {
  const box = store.box(EqualizerPreset)
  const sent = EqualizerPreset.fromJson(data)
  // The stored object is changed rather than replaced, so the fields not copied below keep their
  // values. A preset unknown here is stored as it was sent.
  const preset = EqualizerPreset.get(equalizerPresetId, box) ?? sent
  const { name, equalizerSettings, restorePointSettings } = sent
  box.put(Object.assign(preset, { name, equalizerSettings, restorePointSettings }))
}

function applyDspPreset({ dspPresetId, data }: Changed<'dspPreset'>, store: Store): void {
  const box = store.box(DSPPreset)
  const sent = DSPPreset.fromJson(data)
  const preset = DSPPreset.get(dspPresetId, box) ?? sent
  const { name, icon, isVirtual, dspSettings, restorePointSettings } = sent
  // `newsIn` has already dropped presets with other edits, so what is found here is a move that is
  // still to be sent.
  const isMoved = store
    .box(PendingCloudMutation)
    .getAll()
    .some(edit => edit.dspPresetId === dspPresetId)
  // With order 3 here after a move and 1 in the cloud, 3 stays and goes out in the second round,
  // while name and settings come from the cloud.
  const { order } = isMoved ? preset : sent
  Object.assign(preset, { name, icon, order, isVirtual, dspSettings, restorePointSettings })
  // An id that is missing, or that no stored equaliser has, gives undefined and so clears the
  // reference.
  const equalizerOf = (id: unknown) =>
    typeof id === 'string' ? EqualizerPreset.get(id, store.box(EqualizerPreset)) : undefined
  preset.equalizerPreset.target = equalizerOf(data['equalizerPreset'])
  preset.restorePointEqPreset.target = equalizerOf(data['restorePointEqPreset'])
  box.put(preset)
}
