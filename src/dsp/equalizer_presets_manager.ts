import { ChangeNotifier } from '#common/change_notifier.ts'
import { random } from '#common/random.ts'
import { sortedBy } from '#common/sorted_by.ts'
import { type Matches, startsWith } from '#platform/object_store/conditions.ts'
import { EqualizerPreset } from '#src/database/equalizer_preset.ts'
import { selectedProfileId } from '#src/library/objects/object_core.ts'
import type { DSPPresetsManager } from './dsp_presets_manager.ts'
import { EqualizerPresetMigrator } from './preset_migrators.ts'
import { type PresetsCore, StoredPresets } from './stored_presets.ts'
import { nextUniqueName } from './unique_names.ts'

interface EqualizerPresetsCore extends PresetsCore {
  readonly dspPresetsManager:
    | Pick<DSPPresetsManager, 'selectedPreset' | 'forceEqualizerPresetReload' | 'notifyPresetsChange'>
    | undefined
}

/** The named equalisers of the selected profile, which its sound-processing presets can share. */
export class EqualizerPresetsManager extends ChangeNotifier {
  readonly #core: EqualizerPresetsCore

  constructor(core: EqualizerPresetsCore) {
    super()
    this.#core = core
    EqualizerPresetMigrator.migrate(core)
  }

  /** By name, whatever its case. */
  listEqualizerPresets(): EqualizerPreset[] {
    return sortedBy(this.#query({}).find(), ({ name }) => name.toLowerCase())
  }

  /** Flat and switched off; for one that begins otherwise, set its settings and call `saveChanges`. */
  createPreset(name: string): EqualizerPreset {
    return this.#put(this.#newPreset(name, 1))
  }

  /** With what the preset does now, saved or not. */
  copyPreset(name: string, preset: EqualizerPreset): EqualizerPreset {
    const copy = this.#newPreset(name, preset.version)
    copy.equalizerSettings = structuredClone(preset.equalizerSettings)
    copy.restorePointSettings = structuredClone(preset.equalizerSettings)
    return this.#put(copy)
  }

  /** Its curve stays as it is by now, whatever the given one has. */
  renamePreset(name: string, given: EqualizerPreset): EqualizerPreset {
    const preset = this.#query({ equalizerPresetId: given.equalizerPresetId }).findUnique() ?? given
    preset.name = name
    this.#put(preset)
    const tied = this.#core.dspPresetsManager?.selectedPreset.equalizerPreset.target
    if (tied?.equalizerPresetId === preset.equalizerPresetId)
      this.#core.dspPresetsManager?.forceEqualizerPresetReload()
    return preset
  }

  /** Sound-processing presets that used it have their own equaliser again. */
  deletePreset(preset: EqualizerPreset): void {
    StoredPresets.destroyEqualizer(this.#core, preset)
    this.notifyListeners()
  }

  isPresetNameUnique(name: string): boolean {
    return this.#query({ name }).count() === 0
  }

  getUniquePresetName(name: string): string {
    return nextUniqueName(this.#query({ name: startsWith(name) }).values('name'), name)
  }

  saveChanges(preset: EqualizerPreset): EqualizerPreset {
    preset.restorePointSettings = structuredClone(preset.equalizerSettings)
    return this.#put(preset)
  }

  /** To be called after every edit of its settings; without `commitToStore` while a control moves. */
  update(preset: EqualizerPreset, commitToStore = true): EqualizerPreset {
    if (commitToStore) return this.#put(preset)
    this.notifyListeners()
    return preset
  }

  /** To be called when a synchronisation has changed equaliser presets in the store. */
  notifyPresetsChange(): void {
    this.#core.dspPresetsManager?.notifyPresetsChange()
    this.notifyListeners()
  }

  #newPreset(name: string, version: number | undefined): EqualizerPreset {
    const profileId = selectedProfileId(this.#core)
    return new EqualizerPreset({ equalizerPresetId: random.uuid(), name, profileId, version })
  }

  #put(preset: EqualizerPreset): EqualizerPreset {
    StoredPresets.persistEqualizer(this.#core, preset)
    this.notifyListeners()
    return preset
  }

  #query(where: Matches<EqualizerPreset>) {
    const profileId = selectedProfileId(this.#core)
    return this.#core.store.box(EqualizerPreset).query({ ...where, profileId })
  }
}
