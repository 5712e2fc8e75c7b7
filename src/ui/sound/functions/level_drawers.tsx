/*
 * Supplies the controls for headroom management and for volume leveling. Each section is built
 * from inForce, so defaults show up where the preset has stored nothing, while handlers write to
 * settings. The dropdown and the push buttons call updateSelectedPreset themselves; the sliders
 * only store their number and leave the rest to the slider factory of the base class. Headroom
 * names no switchedFunction, so moving its slider switches nothing on, whereas the volume leveling
 * sliders do switch their function on.
 */
import type { HeadroomManagementMode } from '#src/records/sound/dsp_settings.ts'
import type { VolumeLevelingSettings } from '#src/records/sound/volume_leveling_settings.ts'
import { DspFunctionDrawer } from './dsp_function_drawer.tsx'

/**
 * Keeps a gain within the range of the slider: -42 becomes -30, 3 becomes 0, and -6.5 stays. Used
 * for reading as well as writing, so a stored value outside the range can't put the slider beyond
 * its ends.
 */
const asHeadroom = (gainDb: number) => Math.min(Math.max(gainDb, -30), 0)

/** Makes room for what the other functions add, so that nothing is cut off. */
export class DspHeadroomManagementSettingsDrawer extends DspFunctionDrawer {
  readonly diagnosticName = 'Headroom Management Settings Drawer'
  protected readonly title = 'headroomManagement'
  protected readonly description = 'headroomManagementSettingsDescription'

  controlSlivers() {
    const { headroomManagement, headroomAdjustment, automatic, manual, off } = this.s
    return [
      this.section('Automatic headroom adjustment', () =>
        this.dropdown<`HeadroomManagementMode.${HeadroomManagementMode}`>({
          label: headroomManagement,
          titles: {
            'HeadroomManagementMode.auto': automatic,
            'HeadroomManagementMode.manual': manual,
            'HeadroomManagementMode.off': off,
          },
          selected: `HeadroomManagementMode.${this.inForce.headroomManagement.mode}`,
          // The ids carry the type's name in front, so the mode is what follows the dot:
          // 'HeadroomManagementMode.manual' is stored as 'manual'. The selected id above has to be
          // put together with the same prefix, or no item would match it.
          onChosen: id => {
            this.settings.headroomManagement.mode = id.split('.')[1] as HeadroomManagementMode
            this.updateSelectedPreset()
          },
          automationId: 'dsp_dropdown_headroom_mode',
        }),
      ),
      this.section('Headroom adjustment', () =>
        this.slider({
          isVisible: this.inForce.headroomManagement.mode === 'manual',
          title: headroomAdjustment,
          valueType: 'dB',
          min: -30,
          max: 0,
          minimumIncrement: 0.5,
          value: asHeadroom(this.inForce.headroomManagement.manualGainDb),
          set: value => {
            this.settings.headroomManagement.manualGainDb = asHeadroom(value)
          },
          automationId: 'dsp_slider_headroom_adjustment',
        }),
      ),
    ]
  }
}

/** Has all music play equally loud. */
export class DspVolumeLevelingSettingsDrawer extends DspFunctionDrawer {
  readonly diagnosticName = 'Volume Leveling Settings Drawer'
  protected readonly title = 'volumeLeveling'
  protected readonly description = 'volumeLevelingSettingsDescription'
  /**
   * Gives the header its switch and lets both sliders and the mode buttons switch the function on.
   */
  protected override readonly switchedFunction = 'volumeLeveling'

  controlSlivers() {
    const { auto, track, album, targetVolumeLevel, volumeAdjustmentWhenLoudnessIsUnknown } = this.s
    return [
      this.section('Volume leveling amount', () =>
        this.pushButtons<NonNullable<VolumeLevelingSettings['mode']>>({
          titles: { auto, track, album },
          selected: this.inForce.volumeLeveling.mode,
          onChosen: mode => {
            const { volumeLeveling } = this.settings
            // Compares with the stored mode, not with the one in force. If nothing is stored and a
            // default is shown as selected, choosing that default still gets past this line and is
            // written down. Choosing the mode already stored ends here, without an update.
            if (volumeLeveling.mode === mode) return
            volumeLeveling.mode = mode
            // Both changes to the record come before the update, so one update covers the mode and
            // the switch.
            this.switchOnByUse()
            this.updateSelectedPreset()
          },
          automationId: 'dsp_volume_leveling_mode',
        }),
      ),
      this.section('Target volume level', () =>
        this.slider({
          title: targetVolumeLevel,
          valueType: 'lufs',
          min: -25,
          max: -14,
          minimumIncrement: 1,
          value: this.inForce.volumeLeveling.targetLevelDb,
          // Only stores the number; the slider factory calls this during the move and again at its
          // end, so it has to bear being repeated.
          set: value => {
            this.settings.volumeLeveling.targetLevelDb = value
          },
          automationId: 'dsp_slider_target_volume_level',
        }),
      ),
      this.section('Loudness unknown volume adjustment', () =>
        this.slider({
          title: volumeAdjustmentWhenLoudnessIsUnknown,
          valueType: 'dB',
          min: -15,
          max: -1,
          minimumIncrement: 1,
          value: this.inForce.volumeLeveling.defaultGainDb,
          set: value => {
            this.settings.volumeLeveling.defaultGainDb = value
          },
          automationId: 'dsp_slider_volume_adjustment',
        }),
      ),
    ]
  }
}
