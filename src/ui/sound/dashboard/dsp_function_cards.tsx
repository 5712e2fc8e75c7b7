/*
 * Draws the square card of one function of the sound processing, from a table that holds, under
 * each key, its texts, its switch, its drawer and its picture. The card reads its state and
 * subtitle from the selected preset, and the presets manager tells it when an answer has changed.
 * The switch goes the other way: it changes the selected preset in place and then hands it to the
 * manager. Four entries share one way of switching, while the equalizer has its own, as its state
 * lies elsewhere in the preset.
 */
import { unawaited } from '#common/failures.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import { AnalyticsEvent } from '#src/analytics/analytics_event.ts'
import type { Core } from '#src/core/core.ts'
import type { DSPPreset } from '#src/database/dsp_preset.ts'
import { PrimaryLargeSwitchButton } from '#src/design_system/controls/inputs/switches.tsx'
import { SettingsCard } from '#src/design_system/controls/tiles/settings_card.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { S } from '#src/l10n/s.ts'
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import { withDefaults } from '#src/records/sound/dsp_settings.ts'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { useTextDirection } from '#src/ui/layout/text_direction.tsx'
import type { BaseDspSettingsDrawer } from '#src/ui/sound/pieces/base_dsp_settings_drawer.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { Svg, type SvgProps } from '#toolkit/views/picture.tsx'
import type { Style } from '#toolkit/views/style.ts'
import { useOfPresets } from '../drawers/dsp_preset_change_builder.tsx'
import { DspEqualizerSettingsDrawer } from '../equalizer/equalizer_settings_drawer.tsx'
import { DspVolumeLevelingSettingsDrawer } from '../functions/level_drawers.tsx'
import { DspBalanceSettingsDrawer, DspCrossfeedSettingsDrawer } from '../functions/stereo_drawers.tsx'
import { DspHeadphoneEqSettingsDrawer } from '../headphones/headphone_eq_settings_drawer.tsx'

type Texts = Pick<ViewContext, 'read'>

/**
 * The box is laid over an absolutely positioned picture, so it has to say both where the picture
 * stands and, by size or by opposite edges, how large it is.
 */
interface Placement {
  box: Style
  resizeMode?: SvgProps['resizeMode']
}

interface DspFunction {
  /** In the log. */
  name: string
  title: (s: S, isWideScreen: boolean) => string
  /** How it is set. */
  summary: (preset: DSPPreset, context: Texts) => string
  /** What is switched on and off. */
  isEnabled: (preset: DSPPreset) => boolean
  /**
   * Changes the preset in place and doesn't announce it to the presets manager; the caller has to
   * do that afterwards.
   */
  setEnabled: (preset: DSPPreset, isEnabled: boolean, core: Core) => void
  drawer: (core: Core) => BaseDspSettingsDrawer
  /**
   * Runs on each tap, just before the drawer is made.
   */
  onOpen?: () => void
  /**
   * Part of the path of the image asset, so a new name here needs a file to go with it.
   */
  picture: 'equalizer' | 'headphone' | 'crossfeed' | 'volume_leveling' | 'balance'
  onPhones: Placement
  onWideScreens: Placement
}

class HeadphoneEqOpenedAnalyticsEvent extends AnalyticsEvent {
  constructor() {
    super('tarnmobile.dsp.headphone_eq.opened')
  }
}

/**
 * Builds the reading and writing half of an entry for a section whose settings have a plain
 * `isEnabled`. Both halves use the same section, so the switch can't show one and change another.
 * The core, which the card passes as well, isn't needed here.
 */
const switched = (section: 'headphoneEq' | 'crossfeed' | 'volumeLeveling' | 'balance') => ({
  isEnabled: ({ dspSettings }: DSPPreset) => dspSettings[section].isEnabled,
  setEnabled: ({ dspSettings }: DSPPreset, isEnabled: boolean) => {
    dspSettings[section].isEnabled = isEnabled
  },
})

/**
 * Uses start and end instead of left and right, as the other boxes do, so that placements follow
 * the text direction.
 */
const all: Style = { top: 0, bottom: 0, start: 0, end: 0 }
/**
 * Taken off their class, these are called without a `this`, so neither may come to rely on one.
 */
const { gainString, frequencyString } = GeneralDisplayFormatters

/**
 * `satisfies` checks the entries but keeps their exact keys, from which the type of the keys is
 * derived. With a plain type annotation any string would pass as a key.
 */
const dspFunctions = {
  equalizer: {
    name: 'Equalizer',
    title: s => s.equalizer,
    // A preset may have no equalizer preset linked to it, and then the subtitle is empty.
    summary: ({ equalizerPreset }) => equalizerPreset.target?.name ?? '',
    isEnabled: preset => preset.isParametricEqEnabled,
    setEnabled(preset, isEnabled, { equalizerPresetsManager }) {
      preset.setParametricEqEnabledState(isEnabled)
      // The linked equalizer preset goes to its own manager too. Where there is no target or no
      // such manager, only this step drops out; the switch itself has already been set.
      const { target } = preset.equalizerPreset
      if (target) equalizerPresetsManager?.update(target)
    },
    drawer: core => new DspEqualizerSettingsDrawer(core),
    picture: 'equalizer',
    onPhones: { box: all, resizeMode: 'cover' },
    onWideScreens: { box: { start: 0, end: 0, bottom: 0, height: 117 }, resizeMode: 'stretch' },
  },
  headphone_eq: {
    name: 'Headphone Equalizer',
    title: s => s.headphoneEq,
    // Needs both the vendor and the product. With only one of them chosen the subtitle stays empty
    // instead of showing half a name.
    summary: ({ dspSettings: { headphoneEq } }) =>
      headphoneEq.vendor && headphoneEq.product
        ? `${headphoneEq.vendor.name} ${headphoneEq.product.name}`
        : '',
    ...switched('headphoneEq'),
    drawer: core => new DspHeadphoneEqSettingsDrawer(core),
    onOpen: () => Analytics.report(new HeadphoneEqOpenedAnalyticsEvent()),
    picture: 'headphone',
    onPhones: { box: { start: 0, top: 0, width: 121, height: 155 } },
    onWideScreens: { box: { end: 0, top: 0, width: 121, height: 155 } },
  },
  crossfeed: {
    name: 'Crossfeed',
    title: s => s.crossfeed,
    summary({ dspSettings }, context) {
      // The values come with defaults filled in and are shown whether crossfeed is on or off, as
      // the summary doesn't look at the switch.
      const { frequency, feedLevelDb } = withDefaults(dspSettings).crossfeed
      return S.of(context).crossfeedDSPSettingDescription(
        frequencyString(context, frequency),
        gainString(context, feedLevelDb),
      )
    },
    ...switched('crossfeed'),
    drawer: core => new DspCrossfeedSettingsDrawer(core),
    picture: 'crossfeed',
    onPhones: { box: { end: 0, bottom: 0, width: 157, height: 137 } },
    onWideScreens: { box: { end: 0, top: 0, width: 157, height: 137 } },
  },
  volume_leveling: {
    name: 'Volume Leveling',
    title: (s, isWideScreen) => (isWideScreen ? s.volumeLevelingTabletTitle : s.volumeLeveling),
    summary({ dspSettings }, context) {
      const { isEnabled, mode } = withDefaults(dspSettings).volumeLeveling
      // The mode doubles as the key of its text, so each mode needs a text of that name. While
      // leveling is off the mode is kept but not shown.
      return S.of(context)[isEnabled ? mode : 'off']
    },
    ...switched('volumeLeveling'),
    drawer: core => new DspVolumeLevelingSettingsDrawer(core),
    picture: 'volume_leveling',
    onPhones: { box: all, resizeMode: 'cover' },
    onWideScreens: { box: { end: 0, bottom: 0, width: 171, height: 171 } },
  },
  balance: {
    name: 'Balance',
    title: s => s.balance,
    summary({ dspSettings }, context) {
      const s = S.of(context)
      const { monoMode, channelGainDb } = withDefaults(dspSettings).balance
      // Mono comes first and hides the gains. With gains of -3 and 0, stereo names both values,
      // left before right, while mono gives only its own text.
      if (monoMode) return s.balanceDSPSettingDescriptionMono
      const [left, right] = channelGainDb
      return s.balanceDSPSettingDescriptionStereo(gainString(context, left), gainString(context, right))
    },
    ...switched('balance'),
    drawer: core => new DspBalanceSettingsDrawer(core),
    picture: 'balance',
    onPhones: { box: all, resizeMode: 'cover' },
    onWideScreens: { box: { end: 0, bottom: 0, width: 171, height: 171 } },
  },
} satisfies Record<string, DspFunction>
export type DspFunctionKey = keyof typeof dspFunctions

/** A function of the sound processing: how it is set, its switch, and the way to its drawer. */
export function DspFunctionCard({ core, functionKey }: { core: Core; functionKey: DspFunctionKey }) {
  const context = useViewContext()
  const s = useS()
  const { isWideScreen } = useAppUiConfiguration()
  // The annotation widens the entry to the common shape, so `onOpen` can be read even where an
  // entry has none. The rest collects what isn't named before it, which is the two placements.
  const { name, title, summary, isEnabled, setEnabled, drawer, onOpen, picture, ...placements }: DspFunction =
    dspFunctions[functionKey]
  // Without a presets manager there is no answer, and the card shows as switched off.
  const isOn = useOfPresets(core, ({ selectedPreset }) => isEnabled(selectedPreset)) ?? false
  const subtitle = useOfPresets(core, ({ selectedPreset }) => summary(selectedPreset, context))
  const open = () => {
    onOpen?.()
    unawaited(drawer(core).show(context), name)
  }
  // The parameter is the new state and hides the one that was rendered. The preset is looked up at
  // the time of the tap and changed first, then passed on, so that the manager receives it with
  // the new state. Without a manager nothing happens.
  const toggle = (isOn: boolean) => {
    const manager = core.dspPresetsManager
    if (!manager) return
    setEnabled(manager.selectedPreset, isOn, core)
    manager.updatePreset(manager.selectedPreset)
  }
  const label = title(s, isWideScreen)
  return (
    <UiLogPoint itemDescription={`DSP Function - ${name}`}>
      <SettingsCard
        type="square"
        fillsHeight
        title={label}
        subtitle={subtitle}
        titleBottomPadding={24}
        activationState={isOn ? 'activated' : 'deactivated'}
        onTap={open}
        background={
          <TileImage
            picture={picture}
            placement={isWideScreen ? placements.onWideScreens : placements.onPhones}
          />
        }
        content={
          <PrimaryLargeSwitchButton
            key={functionKey}
            value={isOn}
            valueChangeHandler={toggle}
            accessibilityLabel={label}
            automationId="dsp_function_toggle"
            style={{ alignSelf: 'flex-start' }}
          />
        }
        automationId={`dsp_function_row_${functionKey}`}
      />
    </UiLogPoint>
  )
}

function TileImage({ picture, placement }: { picture: DspFunction['picture']; placement: Placement }) {
  const color = useThemeColor(colorIds.action)
  // They leave room for the switch at the start side.
  const scaleX = useTextDirection() === 'rtl' ? -1 : 1
  // The box comes last in the style and so wins over the common part. From right to left, a box at
  // the end edge, as for crossfeed, moves to the left, and the flip turns the drawing itself to
  // match.
  return (
    <Svg
      source={`assets/images/image_icons/vector/${picture}_tile_icon.svg`}
      resizeMode={placement.resizeMode}
      style={[{ position: 'absolute', color, transform: [{ scaleX }] }, placement.box]}
    />
  )
}
