import type { ReactNode } from 'react'
import { BaseDspSettingsDrawer } from '#src/ui/scaffold/base_dsp_settings_drawer.tsx'

/** Applies a preset for the headphones to the sound. It can't yet. */
export class DspHeadphoneEqSettingsDrawer extends BaseDspSettingsDrawer {
  readonly diagnosticName = 'DspHeadphoneEqSettingsDrawer'
  header(): ReactNode {
    return undefined
  }
  body(): ReactNode {
    return undefined
  }
}
