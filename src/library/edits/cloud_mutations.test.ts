/*
 * Plays a run of preset edits against a virtual clock and checks both halves of the cloud sync:
 * when it is triggered, and what the stored edits are boiled down to. Both kinds of presets share
 * one debouncer of 5 seconds.
 */
import { expect, test } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { PendingCloudMutation } from '#src/database/pending_cloud_mutation.ts'
import { LibraryTestCore } from '#src/library/testing/library_test_core.ts'
import {
  DSPPresetCloudSync,
  EqualizerPresetCloudSync,
  getCloudSyncMutationsPayload,
} from './cloud_mutations.ts'

test('the cloud hears once of each preset, after the user has come to rest', async () => {
  const time = new VirtualClock().install()
  await using testCore = new LibraryTestCore()
  let cloudSyncs = 0
  const core = Object.assign(testCore, { cloudSync: async () => void cloudSyncs++ })
  EqualizerPresetCloudSync.updatePresetInCloud(core, { equalizerPresetId: 'e', toJson: () => ({}) })
  for (const gain of [1, 2, 3]) {
    DSPPresetCloudSync.updatePresetInCloud(core, {
      dspPresetId: 'd',
      isVirtual: false,
      toJson: () => ({ gain }),
    })
    // Shorter than the 5 seconds of the debouncer, so each edit starts the wait anew.
    await time.advance(4000)
  }
  DSPPresetCloudSync.updatePresetInCloud(core, {
    dspPresetId: 'v',
    isVirtual: true,
    toJson: () => ({}),
  })
  // Made at 12 seconds, so the only sync is due at 17.
  EqualizerPresetCloudSync.removePresetFromCloud(core, { equalizerPresetId: 'e' })
  expect(cloudSyncs).toBe(0)
  await time.advance(5000)
  time.restore()
  const mutations = core.store.box(PendingCloudMutation).getAll()
  // One update and one removal of `e`, three updates of `d`; the virtual `v` is never stored.
  expect([cloudSyncs, mutations.length]).toEqual([1, 5])
  expect(getCloudSyncMutationsPayload(mutations, core.store)).toEqual([
    { type: 'dspPreset.update', timestamp: '2026-01-01T12:00:08.000Z', dspPresetId: 'd', data: { gain: 3 } },
    {
      type: 'equalizerPreset.remove',
      timestamp: '2026-01-01T12:00:12.000Z',
      equalizerPresetId: 'e',
      data: null,
    },
  ])
})
