import { BaseDspSettingsDrawer } from '#src/ui/scaffold/base_dsp_settings_drawer.tsx'

/** Where the curve of the parametric equaliser is drawn. */
export class DspParametricEqSettingsDrawer extends BaseDspSettingsDrawer {
  readonly diagnosticName = 'Parametric Equalizer Settings Drawer'

  header() {
    return undefined
  }

  body() {
    return undefined
  }
}
