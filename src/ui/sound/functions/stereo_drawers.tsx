/*
 * Supplies the controls for balance and for crossfeed, both of which have a switch in the header
 * that using a control turns on. Balance keeps its two gains as one pair, so each slider has to
 * write the other channel's value along with its own. Crossfeed has no stored record of the chosen
 * amount: the marked button is worked out from frequency and feed level, and choosing a button
 * overwrites both sliders' values.
 */
import { type CrossfeedPreset, crossfeedPresets } from '#src/records/sound/dsp_settings.ts'
import { DspSettingsSwitch } from '../drawers/dsp_settings_drawer_parts.tsx'
import { DspFunctionDrawer } from './dsp_function_drawer.tsx'

/**
 * Limits what a slider shows; the stored value stays as it is until the slider is moved. A
 * frequency of 2500 is shown as 2000.
 */
const within = (value: number, min: number, max: number) => Math.min(Math.max(value, min), max)

/** How loud each ear hears its side. */
export class DspBalanceSettingsDrawer extends DspFunctionDrawer {
  readonly diagnosticName = 'Balance Settings Drawer'
  protected readonly title = 'balance'
  protected readonly description = 'balanceDspSettingsDescription'
  protected override readonly switchedFunction = 'balance'

  controlSlivers() {
    const { leftGain, rightGain, enableMonoMode } = this.s
    return [
      this.section('Left gain', () => this.#gain(leftGain, 0)),
      this.section('Right gain', () => this.#gain(rightGain, 1)),
      this.section('Mono mode', () => (
        <DspSettingsSwitch
          label={enableMonoMode}
          value={this.inForce.balance.monoMode}
          onChanged={monoMode => {
            // Switching mono mode off counts as use too, and so also turns balance on.
            this.settings.balance.monoMode = monoMode
            this.switchOnByUse()
            this.updateSelectedPreset()
          }}
          textSize={this.textSize}
          automationId="dsp_switch_mono_mode"
        />
      )),
    ]
  }

  /**
   * Channel 0 is left and 1 is right, matching the positions in channelGainDb.
   */
  #gain(title: string, channel: 0 | 1) {
    return this.slider({
      title,
      valueType: 'dB',
      min: -15,
      max: 0,
      minimumIncrement: 0.1,
      value: within(this.inForce.balance.channelGainDb[channel], -15, 0),
      // Builds a new pair instead of writing into the one from inForce, which may hold defaults.
      // The other side is read at the time of the change, so an earlier move of its slider is
      // kept: with [-3, 0] in force, setting the right to -6 stores [-3, -6].
      set: value => {
        const [left, right] = this.inForce.balance.channelGainDb
        this.settings.balance.channelGainDb = channel === 0 ? [value, right] : [left, value]
      },
      automationId: channel === 0 ? 'dsp_slider_left_gain' : 'dsp_slider_right_gain',
    })
  }
}

/** Lets headphones sound like loudspeakers, of which each ear hears both. */
export class DspCrossfeedSettingsDrawer extends DspFunctionDrawer {
  readonly diagnosticName = 'Crossfeed Settings Drawer'
  protected readonly title = 'crossfeed'
  protected readonly description = 'crossfeedSettingsDescription'
  protected override readonly switchedFunction = 'crossfeed'

  controlSlivers() {
    const { low, medium, high, frequency, feedLevel } = this.s
    return [
      this.section('Crossfeed amount', () =>
        this.pushButtons<CrossfeedPreset>({
          titles: { low, medium, high },
          selected: this.#matchingPreset(),
          onChosen: preset => {
            // Copies the preset's values into the existing record, so fields the preset doesn't
            // have, such as the switch, are left alone.
            Object.assign(this.settings.crossfeed, crossfeedPresets[preset])
            this.switchOnByUse()
            this.updateSelectedPreset()
          },
          automationId: 'dsp_crossfeed_amount',
        }),
      ),
      this.section('Crossfeed frequency', () =>
        this.slider({
          title: frequency,
          valueType: 'hz',
          headerAlignment: 'flex-end',
          min: 300,
          max: 2000,
          minimumIncrement: 1,
          value: within(this.inForce.crossfeed.frequency, 300, 2000),
          set: value => {
            this.settings.crossfeed.frequency = value
          },
          automationId: 'dsp_slider_frequency',
        }),
      ),
      this.section('Crossfeed feed level', () =>
        this.slider({
          title: feedLevel,
          valueType: 'dB',
          headerAlignment: 'flex-end',
          min: 1,
          max: 15,
          minimumIncrement: 0.5,
          value: within(this.inForce.crossfeed.feedLevelDb, 1, 15),
          set: value => {
            this.settings.crossfeed.feedLevelDb = value
          },
          automationId: 'dsp_slider_feed_level',
        }),
      ),
    ]
  }

  /**
   * Finds the preset whose frequency and feed level both equal the values in force, without
   * rounding or limiting them. Moving either slider off a preset's value therefore leaves no
   * button marked, and moving it back marks the button again. Should two presets be equal, the
   * first key wins.
   */
  #matchingPreset(): CrossfeedPreset | undefined {
    const { frequency, feedLevelDb } = this.inForce.crossfeed
    const presets = Object.keys(crossfeedPresets) as CrossfeedPreset[]
    return presets.find(
      preset =>
        crossfeedPresets[preset].frequency === frequency &&
        crossfeedPresets[preset].feedLevelDb === feedLevelDb,
    )
  }
}
