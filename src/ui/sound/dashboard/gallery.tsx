/*
 * Shows the parts of the sound dashboard together on one page of the gallery, working on sample
 * data. The sample core is made once for each mounted page and then reaches the parts in two ways,
 * through the surrounding scope and as a prop. Both are the same object, so a preset changed in
 * one part is the one that the others read.
 */
import { useState } from 'react'
import type { Core } from '#src/core/core.ts'
import { SecondaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { TabletPageMargin } from '#src/ui/layout/page_margin.tsx'
import { TabletLayoutsScope } from '#src/ui/layout/tablet_layouts_scope.tsx'
import { SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { ModelessDialogToastManagerProvider } from '#src/ui/toasts/toasts.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { DspDeviceSetupButton } from '../functions/dsp_device_info_drawer.tsx'
import { DspPresetCarousel } from '../presets/dsp_preset_carousel.tsx'
import { DspUnsavedPresetIndicator } from '../presets/dsp_preset_icons.tsx'
import { DSPPresetManagementDrawer } from '../presets/dsp_preset_management_drawer.tsx'
import { DspEqualizerPresetPopup } from '../presets/equalizer_preset_menus.tsx'
import { SampleSoundCore } from '../testing/sample_sound_core.ts'
import {
  DspPrimaryFunctionsSettingsSection,
  DspSecondaryFunctionsSettingsSection,
} from './dsp_dashboard_sections.tsx'

/**
 * Fills the sample with three presets besides the one selected at the start, with both short and
 * long names.
 */
function sampleCore(): SampleSoundCore {
  const core = new SampleSoundCore()
  const { dspPresetsManager: manager } = core
  core.plugIn()
  // Read after plugging in and before any preset is created, to be selected again at the end.
  const virtual = manager.selectedPreset
  for (const [icon, name] of [
    ['headphones', 'Reading chair'],
    ['car1', 'The old car with the good loudspeakers'],
    ['earbuds', 'Running'],
  ] as const)
    manager.createPreset(icon, name)
  // Makes the page start on the first preset, whatever creating the others did to the selection.
  manager.selectPreset(virtual)
  return core
}

function Dashboard() {
  const context = useViewContext()
  // The function itself is passed, not its result, so React calls it for the first render only and
  // changes made on the page outlast later ones.
  const [sample] = useState(sampleCore)
  // The cast switches off the type check, so whatever the parts read from the core has to exist on
  // the sample as well.
  const core = sample as unknown as Core
  const { isWideScreen, pageMargin } = useAppUiConfiguration()
  // Takes the count for narrow widths and returns the function for the grid. With 2, a width of
  // 899 gives 2 columns and 900 gives 3. The width is that of the section inside its padding, not
  // of the screen.
  const columnsFor = (narrow: number) => (width: number) => (width < 900 ? narrow : 3)
  // The negative margin of 16 and the padding of 16 cancel out on phones, while the carousel,
  // which has no padding around it, reaches 16 further on both sides.
  return (
    <SampleCoreScope core={sample}>
      <View ref={context.ref} style={{ gap: 16, marginHorizontal: -16 }}>
        <View
          style={{
            flexDirection: 'row',
            alignItems: 'center',
            gap: 16,
            paddingHorizontal: isWideScreen ? pageMargin : 16,
          }}
        >
          <DspEqualizerPresetPopup
            core={core}
            title={<SerifHeadingText headingType="heading4">Equalizer</SerifHeadingText>}
          />
          <SecondaryButton
            automationId="dsp_presets_edit"
            onTap={() => void DSPPresetManagementDrawer.show(context, core)}
          >
            EDIT
          </SecondaryButton>
          <DspDeviceSetupButton core={core} />
          <DspUnsavedPresetIndicator isVisible />
        </View>
        <DspPresetCarousel core={core} />
        <View style={{ gap: 24, paddingHorizontal: isWideScreen ? pageMargin : 16 }}>
          <DspPrimaryFunctionsSettingsSection
            core={core}
            tabletGrid={isWideScreen ? { columnsFor: columnsFor(2), minHeight: 171 } : undefined}
          />
          <DspSecondaryFunctionsSettingsSection
            core={core}
            tabletGrid={isWideScreen ? { columnsFor: columnsFor(1), minHeight: 80 } : undefined}
          />
        </View>
      </View>
    </SampleCoreScope>
  )
}

/**
 * The layout scope is outermost, so it covers the toasts and the page margin as well as the
 * dashboard.
 */
export const soundDashboardPages = routedPages('sound dashboard', () => (
  <TabletLayoutsScope>
    <ModelessDialogToastManagerProvider>
      <TabletPageMargin>
        <Dashboard />
      </TabletPageMargin>
    </ModelessDialogToastManagerProvider>
  </TabletLayoutsScope>
))
