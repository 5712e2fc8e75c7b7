import type { ReactNode } from 'react'
import type { Core } from '#src/core/core.ts'
import type { DSPPreset } from '#src/database/dsp_preset.ts'
import { useListenable } from '#toolkit/tree/follow.ts'

export type SoundCore = Pick<Core, 'dspPresetsManager'>

/** The preset in force; each change of it, and of the presets there are, renders the view again. */
export function useSelectedPreset({ dspPresetsManager }: SoundCore): DSPPreset | undefined {
  useListenable(dspPresetsManager)
  return dspPresetsManager?.selectedPreset
}

/** Builds its content again whenever presets, or settings of the selected one, have changed. */
export function DspPresetChangeBuilder({ core, children }: { core: SoundCore; children: () => ReactNode }) {
  useSelectedPreset(core)
  return children()
}
