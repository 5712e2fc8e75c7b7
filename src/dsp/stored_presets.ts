import type { Listenable } from '#common/change_notifier.ts'
import type { Store } from '#platform/object_store/store.ts'
import { DSPPreset } from '#src/database/dsp_preset.ts'
import { EqualizerPreset } from '#src/database/equalizer_preset.ts'
import { DSPPresetCloudSync, EqualizerPresetCloudSync } from '#src/library/edits/cloud_mutations.ts'

/** What the presets need of the `Core`. A profile must be selected. */
export interface PresetsCore {
  readonly store: Store
  readonly profileManager: Listenable & {
    readonly selectedProfile: { readonly profileId: string } | undefined
  }
  cloudSync(): Promise<unknown>
}

/** Edits presets where they are kept: in the store, and from there in the maker's cloud. */
export const StoredPresets = {
  /** With the equaliser preset that it is tied to. Virtual presets stay on the phone. */
  persist(core: PresetsCore, preset: DSPPreset): void {
    core.store.runInTransaction('write', () => {
      const equalizerPresets = core.store.box(EqualizerPreset)
      const tied = preset.equalizerPreset.target
      // One that was deleted must not come back with it.
      if (tied && EqualizerPreset.get(tied.equalizerPresetId, equalizerPresets)) equalizerPresets.put(tied)
      else preset.equalizerPreset.target = undefined
      core.store.box(DSPPreset).put(preset)
      DSPPresetCloudSync.updatePresetInCloud(core, preset)
    })
  },

  /** Gives it another place in the list, and leaves alone what another phone may have set in it. */
  move(core: PresetsCore, preset: DSPPreset, order: number): void {
    core.store.runInTransaction('write', () => {
      preset.order = order
      core.store.box(DSPPreset).put(preset)
      DSPPresetCloudSync.movePresetInCloud(core, preset)
    })
  },

  destroy(core: PresetsCore, preset: DSPPreset): void {
    core.store.runInTransaction('write', () => {
      core.store.box(DSPPreset).remove(preset.id)
      DSPPresetCloudSync.removePresetFromCloud(core, preset)
    })
  },

  persistEqualizer(core: PresetsCore, preset: EqualizerPreset): void {
    core.store.runInTransaction('write', () => {
      core.store.box(EqualizerPreset).put(preset)
      EqualizerPresetCloudSync.updatePresetInCloud(core, preset)
    })
  },

  destroyEqualizer(core: PresetsCore, preset: EqualizerPreset): void {
    core.store.runInTransaction('write', () => {
      core.store.box(EqualizerPreset).remove(preset.id)
      EqualizerPresetCloudSync.removePresetFromCloud(core, preset)
    })
  },
}
