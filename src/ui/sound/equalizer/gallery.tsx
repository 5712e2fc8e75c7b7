/*
 * Builds a gallery page with one button, which opens the equaliser's settings drawer on a sample
 * core that has five bands filled in.
 */
import { useState } from 'react'
import type { Core } from '#src/core/core.ts'
import { PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import type { ParametricEqBand, ParametricEqBandType } from '#src/records/sound/parametric_eq.ts'
import { TabletLayoutsScope } from '#src/ui/layout/tablet_layouts_scope.tsx'
import { SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { SampleSoundCore } from '../testing/sample_sound_core.ts'
import { DspEqualizerSettingsDrawer } from './equalizer_settings_drawer.tsx'

/**
 * Every sample band is enabled and has a slope of 12; the quality is 1 unless given.
 */
const band = (type: ParametricEqBandType, frequency: number, gainDb: number, q = 1): ParametricEqBand => ({
  type,
  isEnabled: true,
  frequency,
  gainDb,
  q,
  slope: 12,
})

/**
 * The bands cover four types and gains from -8.5 to 6 dB, so boosts, cuts and a fractional value
 * can be seen. The preset is changed in place first and handed to `updatePreset` last, when it is
 * complete.
 */
function sampleCore(): SampleSoundCore {
  const core = new SampleSoundCore()
  const manager = core.dspPresetsManager
  manager.selectedPreset.dspSettings.parametricEq.bands = [
    band('highPass', 30, 0),
    band('lowShelf', 100, 6, 0.7),
    band('peakDip', 700, -8.5, 2),
    band('peakDip', 3000, 5),
    band('highShelf', 9000, -4),
  ]
  manager.selectedPreset.setParametricEqEnabledState(true)
  manager.updatePreset(manager.selectedPreset)
  return core
}

function Opener({ core }: { core: Core }) {
  const context = useViewContext()
  return (
    <View ref={context.ref} style={{ padding: 16 }}>
      <PrimaryButton
        automationId="open_equalizer"
        onTap={() => void new DspEqualizerSettingsDrawer(core).show(context)}
      >
        The parametric equaliser
      </PrimaryButton>
    </View>
  )
}

function Equalizer() {
  // `sampleCore` is passed uncalled, so React uses it for the first drawing only. Called here, it
  // would build another core at each drawing.
  const [core] = useState(sampleCore)
  return (
    <SampleCoreScope core={core}>
      <TabletLayoutsScope>
        <Opener core={core as unknown as Core} />
      </TabletLayoutsScope>
    </SampleCoreScope>
  )
}

export const equalizerPages = routedPages('equaliser', () => <Equalizer />)
