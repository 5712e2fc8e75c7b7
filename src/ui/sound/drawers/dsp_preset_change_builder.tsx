import type { ReactNode } from 'react'
import type { Core } from '#src/core/core.ts'
import type { DSPPreset } from '#src/database/dsp_preset.ts'
import type { DSPPresetsManager } from '#src/dsp/dsp_presets_manager.ts'
import { useAnswerOf, useListenable } from '#toolkit/tree/follow.ts'

export type SoundCore = Pick<Core, 'dspPresetsManager'>

/** The preset in force; each change of it, and of the presets there are, renders the view again. */
export function useSelectedPreset({ dspPresetsManager }: SoundCore): DSPPreset | undefined {
  useListenable(dspPresetsManager)
  return dspPresetsManager?.selectedPreset
}

/** What is read from the presets. Only another answer renders the view again, not each step of a slider. */
export function useOfPresets<T extends string | boolean | undefined>(
  { dspPresetsManager: manager }: SoundCore,
  read: (manager: DSPPresetsManager) => T,
): T | undefined {
  return useAnswerOf(manager, () => manager && read(manager))
}

/** Builds its content again whenever presets, or settings of the selected one, have changed. */
export function DspPresetChangeBuilder({ core, children }: { core: SoundCore; children: () => ReactNode }) {
  useSelectedPreset(core)
  return children()
}
