import { useState } from 'react'
import { ChangeNotifier } from '#common/change_notifier.ts'
import type { Core } from '#src/core/core.ts'
import { DSPPreset } from '#src/database/dsp_preset.ts'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import type { ParametricEqBand, ParametricEqBandType } from '#src/records/sound/parametric_eq.ts'
import { SampleCore } from '#src/ui/objects/testing/sample_core.tsx'
import { View } from '#toolkit/views/basic.ts'
import type { EqualizerCore } from './band_rules.ts'
import { DspEqualizerGraphEditorView } from './graph_editor_view.tsx'
import { DspEqualizerGraphScrollViewPositionController } from './graph_position_controller.ts'

const band = (type: ParametricEqBandType, frequency: number, gainDb: number, q = 1): ParametricEqBand => ({
  type,
  isEnabled: true,
  frequency,
  gainDb,
  q,
  slope: 12,
})

class SamplePresets extends ChangeNotifier {
  readonly selectedPreset = new DSPPreset({
    dspPresetId: 'sample',
    name: 'Sample',
    profileId: 'ana',
    order: 1,
  })

  constructor() {
    super()
    this.selectedPreset.dspSettings.parametricEq = {
      isEnabled: true,
      bands: [
        band('highPass', 30, 0),
        band('lowShelf', 100, 6, 0.7),
        band('peakDip', 700, -8.5, 2),
        band('peakDip', 3000, 5),
        band('highShelf', 9000, -4),
      ],
    }
  }

  updatePreset(): void {
    this.notifyListeners()
  }
}

const core = Object.assign(new SampleCore(), {
  dspPresetsManager: new SamplePresets(),
}) as unknown as Core & EqualizerCore

function Graphs() {
  const [position] = useState(() => new DspEqualizerGraphScrollViewPositionController())
  const [selected, select] = useState('2')
  return (
    <View style={{ height: 320, padding: 16 }}>
      <DspEqualizerGraphEditorView
        core={core}
        positionController={position}
        showBandLoci
        selectedBandId={selected}
        onBandSelection={select}
        labelSize="standard"
      />
    </View>
  )
}

export const equalizerPages = routedPages('equaliser', () => <Graphs />)
