/*
 * Puts the parts of a sound drawer on a gallery page, behind a button that opens them in a real
 * drawer. The sample class supplies header, description and controls, and takes the text size,
 * button size and screen width from the drawer class it extends. Each tap creates a new drawer and
 * shows it from the context of the button, within the scopes for a sample core and tablet layouts.
 * Most handlers do nothing, so the samples keep the values written here.
 */
import { PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { routedPages } from '#src/design_system/gallery/routed_page.tsx'
import { RadioPushButtonGroup } from '#src/ui/controls/radio_push_buttons.tsx'
import { TabletLayoutsScope } from '#src/ui/layout/tablet_layouts_scope.tsx'
import { playingCore } from '#src/ui/now_playing/gallery_of_queue.tsx'
import { SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { DspPresetIconImage } from './dsp_preset_icon_image.tsx'
import { DspSettingsDrawer } from './dsp_settings_drawer.tsx'
import {
  DspChoiceButtonLabel,
  DspSettingsDrawerHeader,
  DspSettingsDrawerMenuButton,
  DspSettingsDrawerSection,
  DspSettingsDropdown,
  DspSettingsPageDescription,
  DspSettingsSwitch,
  DspSettingsValue,
} from './dsp_settings_drawer_parts.tsx'
import { DspPromptCard } from './dsp_settings_menu_card.tsx'

class SampleDrawer extends DspSettingsDrawer {
  readonly diagnosticName = 'Sample'

  /**
   * The empty handler matters: without one the header would have no switch. As isEnabled is not
   * passed, the value given to the switch stays false.
   */
  header() {
    return (
      <DspSettingsDrawerHeader
        title="Crossfeed"
        indicatorSize={this.isWideScreen ? 'fullScreenHeader' : 'normal'}
        onEnabledChanged={() => {}}
      />
    )
  }

  descriptionSliver() {
    return (
      <DspSettingsDrawerSection logSectionName="Description">
        <DspSettingsPageDescription
          textSize={this.textSize}
          text="Lets each ear hear a little of the other side, as loudspeakers do. Music that was made for them is less tiring in headphones."
        />
      </DspSettingsDrawerSection>
    )
  }

  /**
   * Returns an array, so each section needs a key that is unique within it. The sections without a
   * title hold controls that bring their own label or text.
   */
  controlSlivers() {
    const { textSize } = this
    // Turns each identifier into a menu entry: 'precise' becomes { identifier: 'precise', title:
    // 'precise filter' }. The selectedId of the dropdown below must be one of these identifiers,
    // or its value would be empty.
    const filters = ['smooth', 'precise'].map(identifier => ({ identifier, title: `${identifier} filter` }))
    return [
      <DspSettingsDrawerSection key="choice" title="Preset" logSectionName="Choice">
        <RadioPushButtonGroup
          items={['Soft', 'Strong'].map(value => ({
            value,
            // The label does not learn its size from the button group, so the same textSize as in
            // the other controls is passed in by hand.
            contentBuilder: () => <DspChoiceButtonLabel text={value} textSize={textSize} />,
          }))}
          value="Soft"
          onValueChange={() => {}}
          sizeCategory={this.choiceButtonSize}
        />
      </DspSettingsDrawerSection>,
      <DspSettingsDrawerSection key="filter" logSectionName="Filter">
        <DspSettingsDropdown
          label="Filter"
          selectedId="precise"
          items={filters}
          onChanged={identifier => identifier}
          automationId="sample_filter"
          textSize={textSize}
        />
      </DspSettingsDrawerSection>,
      <DspSettingsDrawerSection key="mono" logSectionName="Mono">
        <DspSettingsSwitch
          label="Mono"
          value
          onChanged={() => {}}
          automationId="sample_mono"
          textSize={textSize}
        />
      </DspSettingsDrawerSection>,
      <DspSettingsDrawerSection key="rate" logSectionName="Rate">
        <DspSettingsDrawerMenuButton
          label="Sample rate"
          valueBuilder={() => <DspSettingsValue text="96 kHz" textSize={textSize} />}
          onTap={() => {}}
          automationId="sample_rate"
          textSize={textSize}
        />
      </DspSettingsDrawerSection>,
      <DspSettingsDrawerSection key="prompt" logSectionName="Prompt">
        <DspPromptCard
          spacing={16}
          padding={{ padding: 16 }}
          leading={<DspPresetIconImage icon="headphones" />}
          trailing={<DspPresetIconImage icon="usbDAC" />}
        >
          <DspSettingsValue text="Which headphones do you use?" textSize={textSize} />
        </DspPromptCard>
      </DspSettingsDrawerSection>,
    ]
  }
}

/**
 * A component of its own because useViewContext is a hook, and because the context it yields then
 * lies inside the scopes that wrap it below.
 */
function Openers() {
  const context = useViewContext()
  return (
    <View ref={context.ref} style={{ padding: 16 }}>
      <PrimaryButton
        automationId="open_drawer"
        onTap={() => void new SampleDrawer({ dspPresetsManager: undefined }).show(context)}
      >
        A function of the sound processing
      </PrimaryButton>
    </View>
  )
}

/**
 * The core is created within the builder, so playingCore() is called whenever the builder runs and
 * not once for the whole module.
 */
export const soundDrawerPages = routedPages('sound drawers', () => (
  <SampleCoreScope core={playingCore()}>
    <TabletLayoutsScope>
      <Openers />
    </TabletLayoutsScope>
  </SampleCoreScope>
))
