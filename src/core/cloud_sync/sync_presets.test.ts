/*
 * Runs the real `syncPresets` on a temporary store, with answers of the cloud that are written out
 * here. The inner `sync` does one run, while `requests` and `events` collect what was sent and
 * what was emitted. The steps share one store, so each relies on the token, presets and edits that
 * the step before has left.
 */
import { expect, test } from 'vitest'
import type { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import { DSPPreset } from '#src/database/dsp_preset.ts'
import { EqualizerPreset } from '#src/database/equalizer_preset.ts'
import { PendingCloudMutation } from '#src/database/pending_cloud_mutation.ts'
import { temporaryStore } from '#src/database/testing/temporary_store.ts'
import { CloudSyncToken } from '#src/database/tokens.ts'
import type { TaskContext } from '#src/tasks/task_context.ts'
import { syncPresets } from './sync_presets.ts'

/**
 * Later fields win, so a test can spoil a single one: `name: 5` makes a preset that can't be read.
 */
const dspData = (dspPresetId: string, fields: object) => ({
  dspPresetId,
  data: { dspPresetId, name: 'Sofa', profileId: 'me', order: 1, ...fields },
})
const none = { updated: [], removed: [] }

test('edited presets go to the cloud, others come from there; a bad one holds up none', async () => {
  using temporary = temporaryStore()
  const { store } = temporary
  const [equalizers, presets, edits] = [EqualizerPreset, DSPPreset, PendingCloudMutation].map(type =>
    store.box<object>(type),
  )
  const requests: unknown[] = []
  const events: string[] = []
  const logger = { info() {}, warning() {} }
  const sync = async (answer: object, meanwhile = () => {}) => {
    const connectivity = {
      cloudEndpoints: { cloudSyncService: 'http://cloud' },
      send: async ({ path, body }: RequestSpec) => {
        requests.push([path, JSON.parse(Buffer.from(body!).toString())])
        // Runs when the request has been sent and the answer is not there yet, as an edit by the
        // user might.
        meanwhile()
        return { result: { status: 200 }, headers: {}, body: Buffer.from(JSON.stringify(answer)) }
      },
    }
    const emit = async (event: string) => void events.push(event)
    await syncPresets.run({
      store,
      connectivity,
      emit,
      getLoggerByName: () => logger,
    } as unknown as TaskContext)
  }

  const edit = (mutationType: 'removeDSPPreset' | 'updateDSPPreset', dspPresetId: string) =>
    store
      .box(PendingCloudMutation)
      .put(new PendingCloudMutation({ profileId: 'me', mutationType, dspPresetId, timestamp: 'now' }))
  edit('removeDSPPreset', 'old')
  const flat = {
    equalizerPresetId: 'flat',
    data: { equalizerPresetId: 'flat', name: 'Flat', profileId: 'me' },
  }
  // Lists that are left out count as empty, and a registry entry needs no value. Of each kind one
  // preset is bad, and comes before the good one, which must be stored all the same.
  await sync({
    token: '1',
    registry: { updated: [{ path: 'lumo/x', value: 1 }, { path: 'lumo/y' }] },
    equalizerPreset: { updated: [{ equalizerPresetId: 'bad', data: {} }, flat] },
    dspPreset: { updated: [dspData('bad', { name: 5 }), dspData('sofa', { equalizerPreset: 'flat' })] },
  })
  // A single request: no edit is a move, so there is no second exchange.
  expect(requests).toEqual([
    [
      'http://cloud/2/lumo/sync',
      {
        application: 'lumo',
        token: null,
        registryPaths: ['lumo/*'],
        mutations: [{ type: 'dspPreset.remove', timestamp: 'now', dspPresetId: 'old', data: null }],
      },
    ],
  ])
  // `splice(0)` also empties the list, so that the next check sees new events alone.
  expect(events.splice(0)).toEqual(['equalizerPresetsChanged', 'dspPresetsChanged'])
  expect([equalizers, presets, edits].map(box => box!.count())).toEqual([1, 1, 0])
  expect(DSPPreset.get('sofa', store.box(DSPPreset))?.equalizerPreset.target?.name).toBe('Flat')

  const change = dspData('sofa', { name: 'Bed', equalizerPreset: 'flat' })
  // The equaliser is removed before the preset is stored. The preset still names "flat", finds
  // nothing under it, and ends without an equaliser.
  await sync({
    token: '2',
    registry: none,
    equalizerPreset: { removed: ['flat'] },
    dspPreset: { updated: [change] },
  })
  const preset = DSPPreset.get('sofa', store.box(DSPPreset))
  expect([preset?.name, preset?.equalizerPreset.target]).toEqual(['Bed', undefined])
  expect(store.box(CloudSyncToken).getAll()).toMatchObject([{ token: '2' }])
  // This answer lacks the lists of changes and fails to parse, before anything is stored. The
  // token stays at "2", so the next run asks from there again.
  await expect(sync({ token: '3' })).rejects.toThrow()
  expect(store.box(CloudSyncToken).getAll()).toMatchObject([{ token: '2' }])
  expect(events.splice(0)).toEqual(['equalizerPresetsChanged', 'dspPresetsChanged'])

  // What was edited in between stays, and is sent the next time.
  const older = { token: '3', registry: none, equalizerPreset: none }
  // The edit is made after this run has read its own, so it is not deleted with them. As it
  // concerns "sofa", the cloud's "Hall" is passed over, "Bed" stays, and no event is emitted.
  await sync({ ...older, dspPreset: { updated: [dspData('sofa', { name: 'Hall' })] } }, () =>
    edit('updateDSPPreset', 'sofa'),
  )
  expect([DSPPreset.get('sofa', store.box(DSPPreset))?.name, edits!.count(), events]).toEqual(['Bed', 1, []])
})
