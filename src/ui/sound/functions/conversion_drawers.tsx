/*
 * Builds two drawers for a preset's sound conversion, one for sample rates and one for DSD. Their
 * dropdowns and the slider show the value from inForce and write the new one to settings; the
 * dropdowns then call updateSelectedPreset. The row for the fixed rate has no such handler: it
 * opens a menu, which gets the core and sees to the choice itself.
 */
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { S } from '#src/l10n/s.ts'
import type {
  DSDModulator,
  DSDToPCMFilter,
  SampleRateConversionMode,
  SampleRateFilter,
} from '#src/records/sound/dsp_settings.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { DspPresetChangeBuilder, type SoundCore } from '../drawers/dsp_preset_change_builder.tsx'
import {
  DspSettingsDrawerMenuButton,
  DspSettingsDrawerSection,
  type DspSettingsTextSize,
} from '../drawers/dsp_settings_drawer_parts.tsx'
import { DspFixedSampleRateItem } from './dsp_fixed_sample_rate_item.tsx'
import { DspFunctionDrawer } from './dsp_function_drawer.tsx'
import { FixedSampleRateItemsDrawerMenu } from './fixed_sample_rate_items_drawer_menu.tsx'

/**
 * The Record type asks for a title for each mode, so a mode added to the union doesn't compile
 * until it is named here.
 */
const modeTitles = (s: S): Record<SampleRateConversionMode, string> => ({
  forCompatibilityOnly: s.forCompatibilityOnly,
  maxPCMRate: s.maxPcmRate,
  maxPCMRatePowerOf2: s.maxPcmRatePowerOfTwo,
  fixedRate: s.fixedRate,
})

/**
 * Takes its words from the same table as the dropdown, so a mode is called the same elsewhere:
 * 'fixedRate' gives s.fixedRate in both places.
 */
export const sampleRateConversionModeDescription = (
  context: Pick<ViewContext, 'read'>,
  mode: SampleRateConversionMode,
): string => modeTitles(S.of(context))[mode]

/** To which rate sound is converted, and how. */
export class DspSampleRateConversionSettingsDrawer extends DspFunctionDrawer {
  readonly diagnosticName = 'Sample Rate Conversion Settings Drawer'
  protected readonly title = 'sampleRateConversion'
  protected readonly description = 'sampleRateConversionSettingsDescription'

  controlSlivers() {
    const { s } = this
    // The rate row sits in a builder of its own, whose callback works out anew whether the row
    // belongs there, and it needs a key as an element of an array. The words for "default" after a
    // filter's title are mere text: they don't follow the real default if that is changed
    // elsewhere.
    return [
      this.section('Sample rate conversion', () =>
        this.dropdown<SampleRateConversionMode>({
          label: s.sampleRateConversion,
          titles: modeTitles(s),
          selected: this.inForce.sampleRateConversion.mode,
          onChosen: mode => {
            // Choosing the mode that is in force already ends here, so the settings aren't written
            // and the preset isn't updated for nothing.
            if (mode === this.inForce.sampleRateConversion.mode) return
            this.settings.sampleRateConversion.mode = mode
            this.updateSelectedPreset()
          },
          automationId: 'dsp_dropdown_sample_rate_conversion_mode',
        }),
      ),
      <DspPresetChangeBuilder key="rate" core={this.core}>
        {() => this.#fixedRate()}
      </DspPresetChangeBuilder>,
      this.section('Sample rate conversion filter', () =>
        this.dropdown<SampleRateFilter>({
          label: s.sampleRateConversionFilter,
          titles: {
            minimumPhasePrecise: `${s.preciseMinimumPhase} ${s.defaultInParentheses}`,
            linearPhasePrecise: s.preciseLinearPhase,
            minimumPhaseSmooth: s.smoothMinimumPhase,
            linearPhaseSmooth: s.smoothLinearPhase,
          },
          selected: this.inForce.sampleRateConversion.filter,
          onChosen: filter => {
            // As with the mode, the filter in force is no change and leaves the preset alone.
            if (filter === this.inForce.sampleRateConversion.filter) return
            this.settings.sampleRateConversion.filter = filter
            this.updateSelectedPreset()
          },
          automationId: 'dsp_dropdown_sample_rate_conversion_filter',
        }),
      ),
    ]
  }

  /**
   * In modes other than 'fixedRate' the row is false, which React draws as nothing. The narrow
   * layout still returns the swapper then, with nothing in it, so that the swapper stays in place
   * while the row comes and goes; the wide layout returns the row bare. The mode is read from
   * settings, the rate from inForce.
   */
  #fixedRate() {
    const isFixed = this.settings.sampleRateConversion.mode === 'fixedRate'
    const rate = isFixed && (
      <DspSettingsDrawerSection key="rate" logSectionName="Fixed rate">
        <FixedRateButton
          core={this.core}
          textSize={this.textSize}
          sampleRate={this.inForce.sampleRateConversion.sampleRate}
        />
      </DspSettingsDrawerSection>
    )
    return this.isWideScreen ? rate : <AnimatedContentSwapper alignment="fill">{rate}</AnimatedContentSwapper>
  }
}

interface FixedRateButtonProps {
  core: SoundCore
  textSize: DspSettingsTextSize
  sampleRate: number
}

/**
 * A component of its own because it needs a hook for its context, which a drawer's method can't
 * call. The View takes the context's ref, and the same context is handed to the menu when the
 * button is tapped. The rate is drawn as 'fullScreenValue' with large text and as 'small' with any
 * other size.
 */
function FixedRateButton({ core, textSize, sampleRate }: FixedRateButtonProps) {
  const context = useViewContext()
  return (
    <View ref={context.ref}>
      <DspSettingsDrawerMenuButton
        label={S.of(context).sampleRate}
        valueBuilder={() => (
          <DspFixedSampleRateItem
            core={core}
            sampleRate={sampleRate}
            size={textSize === 'large' ? 'fullScreenValue' : 'small'}
          />
        )}
        onTap={() => FixedSampleRateItemsDrawerMenu.show(context, core)}
        automationId="dsp_menu_button_fixed_sample_rate"
        textSize={textSize}
      />
    </View>
  )
}

/** How DSD becomes sound for devices that don't take it. */
export class DspDsdSettingsDrawer extends DspFunctionDrawer {
  readonly diagnosticName = 'DSD Settings Drawer'
  protected readonly title = 'dsd'
  protected readonly description = 'dsdSettingsDescription'

  controlSlivers() {
    const { s } = this
    // On a wide screen it gives undefined, which leaves the padding to the section. Else the sides
    // get 16 and the space below differs: 38 under the filter, 52 under the modulator.
    const spaced = (paddingBottom: number) =>
      this.isWideScreen ? undefined : { paddingStart: 16, paddingEnd: 16, paddingBottom }
    return [
      this.section(
        'DSD to PCM filter',
        () =>
          this.dropdown<DSDToPCMFilter>({
            label: s.dsdToPcmFilter,
            titles: {
              lowPass24KHz: s.conservative24KhzLowPass,
              lowPass30KHz: s.recommended30KhzLowPass,
              lowPass50KHz: s.permissive50KhzLowPass,
              unfiltered: s.unfilteredUseWithCaution,
            },
            selected: this.inForce.dsd.dsdToPcmFilter,
            onChosen: filter => {
              this.settings.dsd.dsdToPcmFilter = filter
              this.updateSelectedPreset()
            },
            automationId: 'dsp_dropdown_dsd_to_pcm_filter',
          }),
        spaced(38),
      ),
      this.section('DSD to PCM gain', () =>
        this.slider({
          title: s.dsdToPcmGain,
          valueType: 'dB',
          min: 0,
          max: 6,
          value: this.inForce.dsd.dsdToPcmGainDb,
          // Stores the gain and no more; unlike the dropdowns' handlers it doesn't call
          // updateSelectedPreset. The slider's ends keep the value between 0 and 6 dB.
          set: value => {
            this.settings.dsd.dsdToPcmGainDb = value
          },
          automationId: 'dsp_slider_dsd_to_pcm_gain',
        }),
      ),
      this.section(
        'Sigma-Delta modulator',
        () =>
          this.dropdown<DSDModulator>({
            label: s.sigmaDeltaModulator,
            titles: {
              fifthOrder: s.fifthOrder,
              seventhOrder: s.seventhOrder,
              fifthOrderClans: `${s.fifthOrderClans} ${s.defaultInParentheses}`,
              seventhOrderClans: s.seventhOrderClans,
            },
            selected: this.inForce.dsd.modulator,
            onChosen: modulator => {
              if (modulator === this.settings.dsd.modulator) return
              this.settings.dsd.modulator = modulator
              this.updateSelectedPreset()
            },
            automationId: 'dsp_dropdown_sigma_delta_modulator',
          }),
        spaced(52),
      ),
    ]
  }
}
