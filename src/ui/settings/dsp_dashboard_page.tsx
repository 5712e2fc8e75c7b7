/*
 * Draws the dashboard for the sound: the engine's header, the presets, and the present output
 * device with its functions. `DspDashboardPage` sets up the frame, with its scrolling body and
 * transparent header, and `Dashboard` arranges the parts inside it. The parts take the core from
 * the scope or get it from `Dashboard`, and the headers of presets and device read the preset
 * manager through `useOfPresets`. Whether the screen is wide decides the gaps, the grids and some
 * of the wording.
 */
import { unawaited } from '#common/failures.ts'
import { AutomationIdAnchor } from '#src/design_system/controls/automation_id.tsx'
import { ButtonLabel, TransparentButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { BodyText, SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { UpToStatusBar, usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { NullPageState } from '#src/ui/page_states/page_state.ts'
import { BasePage } from '#src/ui/pages/base_page.tsx'
import { StandardAppBarHeaderSliver } from '#src/ui/pages/headers/page_headers.tsx'
import { StandardScrollViewPageBody } from '#src/ui/pages/page_body.tsx'
import {
  type DspCardGrid,
  DspDashboardBackgroundAccentContentGenerator,
  DspPrimaryFunctionsSettingsSection,
  DspSecondaryFunctionsSettingsSection,
} from '#src/ui/sound/dashboard/dsp_dashboard_sections.tsx'
import { useOfPresets } from '#src/ui/sound/drawers/dsp_preset_change_builder.tsx'
import { DspDeviceSetupButton } from '#src/ui/sound/functions/dsp_device_info_drawer.tsx'
import { DspPresetCarousel } from '#src/ui/sound/presets/dsp_preset_carousel.tsx'
import { DSPPresetManagementDrawer } from '#src/ui/sound/presets/dsp_preset_management_drawer.tsx'
import { SignalPathQualityIndicator } from '#src/ui/sound/signal_path/signal_path_quality_indicator.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

/**
 * Goes to the page's label and to its page state, so both carry the same name.
 */
const name = 'DSP'

/** The first page of the sound's tab: presets, and what is done to the sound of the present output device. */
export const DspDashboardPage = () => (
  <UpToStatusBar>
    <BasePage
      pageLabel={name}
      createPageState={() => new NullPageState(name)}
      createAccent={() => new DspDashboardBackgroundAccentContentGenerator()}
      isSupportingInteractiveRefresh={false}
    >
      {() => (
        <StandardScrollViewPageBody
          revivedOffsetIdentity="DspDashboardPage"
          header={<StandardAppBarHeaderSliver backgroundColor="transparent" showBackButton={false} />}
        >
          <Dashboard />
        </StandardScrollViewPageBody>
      )}
    </BasePage>
  </UpToStatusBar>
)

/**
 * Makes a grid whose columns depend on the width it is asked for: the narrow count below 900,
 * three from 900 on. The primary grid thus has 2 columns at 899 and 3 at 900; the secondary one
 * goes from 1 to 3. The minimum height is the same for both.
 */
const gridOf = (narrowColumns: number, minHeight: number): DspCardGrid => ({
  columnsFor: width => (width < 900 ? narrowColumns : 3),
  minHeight,
})
/**
 * Made once for the module, so the sections get the same objects at each render.
 */
const primaryGrid = gridOf(2, 171)
const secondaryGrid = gridOf(1, 80)

function Dashboard() {
  const core = useCore()
  // A wide screen gets larger gaps, 32 instead of 24 between the groups and 24 instead of 16
  // within the last. It also gets the grids; otherwise the sections receive undefined and use no
  // grid from here.
  const { isWideScreen } = useAppUiConfiguration()
  // Given to the groups one by one and not to the view around them, because the carousel has to
  // stay free of this padding.
  const margins = usePagePadding()
  return (
    <View style={{ gap: isWideScreen ? 32 : 24, paddingTop: 16 }}>
      <View style={margins}>
        <EngineHeader />
      </View>
      <View style={{ gap: 12 }}>
        <View style={margins}>
          <PresetsHeader />
        </View>
        <DspPresetCarousel core={core} />
      </View>
      <View style={[margins, { gap: isWideScreen ? 24 : 16 }]}>
        <DeviceHeader />
        <DspPrimaryFunctionsSettingsSection core={core} tabletGrid={isWideScreen ? primaryGrid : undefined} />
        <DspSecondaryFunctionsSettingsSection
          core={core}
          tabletGrid={isWideScreen ? secondaryGrid : undefined}
        />
      </View>
    </View>
  )
}

/**
 * Shared by the three headers: content at both ends, at least 16 apart. `as const` keeps the
 * values as literal types; widened to `string`, they wouldn't fit a style that accepts certain
 * words only.
 */
const line = { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 16 } as const

/**
 * The column with the logo and subtitle may shrink, so a long translation gives way to the
 * indicator beside it instead of pushing it out of the row.
 */
const EngineHeader = () => (
  <View style={line}>
    <View style={{ gap: 4, flexShrink: 1 }}>
      <TarnImage image="sarnoLogo" />
      <BodyText bodyTextType="bodyText3" automationId="dsp_header_subtitle">
        {useS().precisionAudioControl}
      </BodyText>
    </View>
    <SignalPathQualityIndicator displayType="full" automationId="dsp_signal_path" />
  </View>
)

/**
 * The title and the edit button stand at opposite ends on a narrow screen. On a wide one, the
 * second entry of the style list overrides `justifyContent`, and the button follows the title at
 * the gap of 16.
 */
function PresetsHeader() {
  const s = useS()
  const core = useCore()
  const context = useViewContext()
  const { isWideScreen } = useAppUiConfiguration()
  // Reduced to a yes or no, as the button needs no more: with an empty list of presets there is
  // nothing to edit, and it is disabled.
  const hasPresets = useOfPresets(core, manager => manager.listPresets().length > 0)
  return (
    <View ref={context.ref} style={[line, isWideScreen && { justifyContent: 'flex-start' }]}>
      <SerifHeadingText headingType="heading4" automationId="dsp_presets_title">
        {s.presets}
      </SerifHeadingText>
      <UiLogPoint itemDescription="DSP presets edit button">
        <TransparentButton
          enabledState={hasPresets ? 'enabled' : 'disabled'}
          onTap={() => unawaited(DSPPresetManagementDrawer.show(context, core), 'the list of presets')}
          automationId="dsp_presets_edit"
        >
          <AutomationIdAnchor automationId="dsp_presets_edit_label">
            <ButtonLabel>{inCapitals(s.edit)}</ButtonLabel>
          </AutomationIdAnchor>
        </TransparentButton>
      </UiLogPoint>
    </View>
  )
}

function DeviceHeader() {
  const s = useS()
  const core = useCore()
  const { isWideScreen } = useAppUiConfiguration()
  // The alias comes before the device's own name. If there is neither, the text is empty, so that
  // the heading and its key still get a string.
  const device = useOfPresets(core, ({ currentDevice: { alias, name } }) => alias ?? name) ?? ''
  // The heading is keyed by the device's name: another name is another element to React, which
  // gives the swapper an old and a new one to animate between. Without the key, the text would
  // change in place.
  return (
    <View style={line}>
      <View style={{ flex: 1 }}>
        <BodyText
          bodyTextType="bodyText3"
          colorId={colorIds.secondaryText}
          automationId="dsp_playing_to_label"
        >
          {isWideScreen ? s.output : s.playingTo}
        </BodyText>
        <AnimatedContentSwapper alignment="fill">
          <SerifHeadingText key={device} headingType="heading4" automationId="dsp_device_name">
            {device}
          </SerifHeadingText>
        </AnimatedContentSwapper>
      </View>
      <DspDeviceSetupButton core={core} />
    </View>
  )
}
