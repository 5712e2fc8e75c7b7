import type { JsonObject } from '#common/json_records.ts'
import { Debouncing } from '#common/throttling.ts'
import type { Store } from '#platform/object_store/store.ts'
import { DSPPreset } from '#src/database/dsp_preset.ts'
import type { EqualizerPreset } from '#src/database/equalizer_preset.ts'
import { PendingCloudMutation } from '#src/database/pending_cloud_mutation.ts'
import { type ObjectCore, selectedProfileId } from '#src/library/objects/object_core.ts'
import type { CloudMutationType } from '#src/records/edits/cloud_mutation_type.ts'

type CloudSyncingCore = Pick<ObjectCore, 'store' | 'profileManager'> & { cloudSync(): Promise<unknown> }

/** As the cloud names them. */
const wireTypes: Record<CloudMutationType, string> = {
  updateDSPPreset: 'dspPreset.update',
  removeDSPPreset: 'dspPreset.remove',
  updateEqualizerPreset: 'equalizerPreset.update',
  removeEqualizerPreset: 'equalizerPreset.remove',
}

/** A slider that moves makes many edits; the cloud hears of them when it has come to rest. */
const cloudSyncs = new Debouncing({ duration: 5000 })

/** Stores an edit of a preset at once. */
function record(
  core: CloudSyncingCore,
  mutationType: CloudMutationType,
  preset: Partial<PendingCloudMutation>,
): void {
  const mutation = new PendingCloudMutation({ ...preset, profileId: selectedProfileId(core), mutationType })
  core.store.box(PendingCloudMutation).put(mutation)
  cloudSyncs.debounce(() => core.cloudSync())
}

/** Tells the maker's cloud of sound-processing presets. */
export const DSPPresetCloudSync = {
  /** Virtual ones stay on the phone. */
  updatePresetInCloud(
    core: CloudSyncingCore,
    preset: Pick<DSPPreset, 'dspPresetId' | 'isVirtual' | 'toJson'>,
  ): void {
    const { dspPresetId, isVirtual } = preset
    if (!isVirtual) record(core, 'updateDSPPreset', { dspPresetId, dspPresetData: preset.toJson() })
  },

  /** Its place in the list has changed, and nothing else. */
  movePresetInCloud(core: CloudSyncingCore, preset: DSPPreset): void {
    const { dspPresetId, isVirtual } = preset
    if (!isVirtual)
      record(core, 'updateDSPPreset', { dspPresetId, dspPresetData: { ...preset.toJson(), isMove: true } })
  },

  removePresetFromCloud(core: CloudSyncingCore, { dspPresetId }: Pick<DSPPreset, 'dspPresetId'>): void {
    record(core, 'removeDSPPreset', { dspPresetId })
  },
}

/** Tells the maker's cloud of equaliser presets. */
export const EqualizerPresetCloudSync = {
  updatePresetInCloud(
    core: CloudSyncingCore,
    preset: Pick<EqualizerPreset, 'equalizerPresetId' | 'toJson'>,
  ): void {
    const { equalizerPresetId } = preset
    record(core, 'updateEqualizerPreset', { equalizerPresetId, equalizerPresetData: preset.toJson() })
  },

  removePresetFromCloud(
    core: CloudSyncingCore,
    { equalizerPresetId }: Pick<EqualizerPreset, 'equalizerPresetId'>,
  ): void {
    record(core, 'removeEqualizerPreset', { equalizerPresetId })
  },
}

/**
 * What the cloud is told of stored edits, oldest first: one word on each preset, and its removal is the last. One that was
 * only moved goes there as it is stored by now, unless it has been removed elsewhere.
 */
export function getCloudSyncMutationsPayload(
  mutations: readonly PendingCloudMutation[],
  store: Store,
): JsonObject[] {
  const presets = store.box(DSPPreset)
  const payloadsOf = (
    idKey: 'dspPresetId' | 'equalizerPresetId',
    dataKey: 'dspPresetData' | 'equalizerPresetData',
  ) => {
    const ofPresets = Map.groupBy(
      mutations.filter(mutation => mutation[idKey] !== undefined),
      mutation => mutation[idKey]!,
    )
    return [...ofPresets].flatMap(([presetId, edits]) => {
      const edit = edits.find(({ mutationType }) => mutationType.startsWith('remove')) ?? edits.at(-1)!
      const { mutationType, timestamp, isMove } = edit
      const data = isMove ? DSPPreset.get(presetId, presets)?.toJson() : (edit[dataKey] ?? null)
      return data === undefined ? [] : [{ type: wireTypes[mutationType], timestamp, [idKey]: presetId, data }]
    })
  }
  return [
    ...payloadsOf('dspPresetId', 'dspPresetData'),
    ...payloadsOf('equalizerPresetId', 'equalizerPresetData'),
  ]
}
