import { DSPPreset } from '#src/database/dsp_preset.ts'
import { EqualizerPreset } from '#src/database/equalizer_preset.ts'
import type { ParametricEqSettings } from '#src/records/sound/parametric_eq.ts'
import { type PresetsCore, StoredPresets } from './stored_presets.ts'

interface Migration<Preset> {
  readonly toVersion: number
  migrate(preset: Preset): void
}

/** A slope was once the order of its filter, and is now in dB per octave. */
const withSlopesInDb = (settings: ParametricEqSettings): ParametricEqSettings => ({
  ...settings,
  bands: settings.bands?.map(band => ({
    ...band,
    slope: band.slope === undefined ? undefined : band.slope * 6,
  })),
})

const dspMigrations: readonly Migration<DSPPreset>[] = [
  {
    toVersion: 1,
    migrate(preset) {
      // The bands of a tied preset are migrated with the equaliser preset.
      if (preset.equalizerPreset.target) return
      const settings = preset.dspSettings
      preset.dspSettings = { ...settings, parametricEq: withSlopesInDb(settings.parametricEq) }
    },
  },
]

const equalizerMigrations: readonly Migration<EqualizerPreset>[] = [
  {
    toVersion: 1,
    migrate(preset) {
      preset.equalizerSettings = withSlopesInDb(preset.equalizerSettings)
    },
  },
]

/** Whether any of them was of an older version. */
function migrateAll<Preset extends { version: number | undefined }>(
  presets: readonly Preset[],
  migrations: readonly Migration<Preset>[],
): boolean {
  let hasMigrated = false
  for (const preset of presets) {
    for (const { toVersion, migrate } of migrations) {
      if ((preset.version ?? 0) >= toVersion) continue
      migrate(preset)
      preset.version = toVersion
      hasMigrated = true
    }
  }
  return hasMigrated
}

/** Brings stored presets, of all profiles, to what this version of the application expects. */
export const DSPPresetMigrator = {
  migrate(core: PresetsCore): void {
    const presets = core.store.box(DSPPreset).getAll()
    if (!migrateAll(presets, dspMigrations)) return
    for (const preset of presets) StoredPresets.persist(core, preset)
  },
}

export const EqualizerPresetMigrator = {
  migrate(core: PresetsCore): void {
    const box = core.store.box(EqualizerPreset)
    const presets = box.getAll()
    if (migrateAll(presets, equalizerMigrations)) box.putMany(presets)
  },
}
