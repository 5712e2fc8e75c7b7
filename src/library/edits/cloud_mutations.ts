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
  /** Virtual ones stay on the phone. `before` is the preset as it was stored until now. */
  updatePresetInCloud(core: CloudSyncingCore, preset: DSPPreset, before?: JsonObject): void {
    const { dspPresetId, isVirtual } = preset
    if (!isVirtual)
      record(core, 'updateDSPPreset', { dspPresetId, dspPresetData: { ...preset.toJson(), before } })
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
 * What the cloud is told of stored edits, oldest first: one word on each preset, and its removal is the last. An edited
 * sound-processing preset goes there as it is stored by now, unless it is gone.
 */
export function getCloudSyncMutationsPayload(
  mutations: readonly PendingCloudMutation[],
  store: Store,
): JsonObject[] {
  const presets = store.box(DSPPreset)
  const payloadsOf = (idKey: 'dspPresetId' | 'equalizerPresetId') => {
    const ofPresets = Map.groupBy(
      mutations.filter(mutation => mutation[idKey] !== undefined),
      mutation => mutation[idKey]!,
    )
    return [...ofPresets].flatMap(([presetId, edits]) => {
      const edit = edits.find(({ mutationType }) => mutationType.startsWith('remove')) ?? edits.at(-1)!
      const { mutationType, timestamp } = edit
      const data =
        mutationType === 'updateDSPPreset'
          ? DSPPreset.get(presetId, presets)?.toJson()
          : (edit.equalizerPresetData ?? null)
      return data === undefined ? [] : [{ type: wireTypes[mutationType], timestamp, [idKey]: presetId, data }]
    })
  }
  return [...payloadsOf('dspPresetId'), ...payloadsOf('equalizerPresetId')]
}
