/*
 * Lays out the sections of the developer panel as tiles that can be opened and pinned. Pins come
 * from the cubit and apply to the whole list, while each tile remembers by itself whether it is
 * open. On each render the table of sections is filtered by what is to be shown, then split into
 * pinned and other ones. A tap on a pin goes to the cubit, whose new state renders the list again
 * with the tile in its other place.
 */
import { memo, useState } from 'react'
import { CommonEphemeralStore } from '#common/common_ephemeral_store.ts'
import { unawaited } from '#common/failures.ts'
import { sortedBy } from '#common/sorted_by.ts'
import { phone } from '#platform/phone.ts'
import { connectionLabUnlockedBit } from '#src/connectivity/lab/connection_lab.ts'
import type { Core } from '#src/core/core.ts'
import { TransparentButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { StandardSeparator } from '#src/design_system/controls/separators.tsx'
import { SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { SpeechAssistantReportsModel } from '#src/speech_assistant/speech_assistant_reports_model.ts'
import { useBit } from '#src/ui/layout/use_bit.ts'
import { Contained } from '#toolkit/tree/contained.tsx'
import { useListenable, useStateOf } from '#toolkit/tree/follow.ts'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { View } from '#toolkit/views/basic.ts'
import { Svg } from '#toolkit/views/picture.tsx'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import type { DevPanelSection } from './dev_panel_section.ts'
import type { DeveloperInfoCubit } from './developer_info_cubit.ts'
import { PanelButton } from './panel_button.tsx'
import { devPanelSections } from './sections.tsx'

/** The pinned sections, by their names, then all others. */
export function SectionList({ core, cubit }: { core: Core; cubit: DeveloperInfoCubit }) {
  // Follows only the pins, so that other changes in the cubit need not render the list.
  const pinnedTitles = useStateOf(cubit, ({ pinnedTitles }) => pinnedTitles)
  // Some sections are there only while these have something to show.
  useListenable(CommonEphemeralStore.instance)
  // `isShown` is a plain function that nobody is told about. Following the model here gets it
  // asked again when the reports change.
  useListenable(SpeechAssistantReportsModel.instance)
  useBit(connectionLabUnlockedBit)
  // A section without `isShown` is there at all times. One that drops out loses its tile and with
  // it whether it was open.
  const shown = devPanelSections.filter(({ isShown }) => isShown?.() ?? true)
  // Pins go by title, so two sections must not share one, and renaming a section loses its pin.
  const isPinned = ({ title }: DevPanelSection) => pinnedTitles.has(title)
  // Sorted after filtering: pinned sections that are hidden now neither take a place nor bring up
  // the separator. Pinned Queue, Bits and Core come out as Bits, Core, Queue, whatever their case;
  // the others keep the order of the table.
  const pinned = sortedBy(shown.filter(isPinned), ({ title }) => title.toLowerCase())
  const tileOf = (section: DevPanelSection) => (
    <Tile key={section.title} section={section} core={core} cubit={cubit} isPinned={isPinned(section)} />
  )
  return (
    <View testID="dev_panel_sections" style={{ flex: 1 }}>
      <ScrollView
        testID="dev_panel_sections_scroll"
        style={{ flex: 1 }}
        // The keyboard lies over the sheet: what it covers can be scrolled above it.
        contentContainerStyle={{
          paddingHorizontal: 16,
          paddingBottom: 24 + (useWindow()?.keyboardInset ?? 0),
        }}
      >
        {/* One list, so that a section keeps its state when it is pinned. */}
        {[
          ...pinned.map(tileOf),
          pinned.length > 0 && <StandardSeparator key="separator" style={{ marginVertical: 8 }} />,
          ...shown.filter(section => !isPinned(section)).map(tileOf),
        ]}
        <TransparentButton
          automationId="dev_panel_native_crash"
          onTap={() => unawaited(phone.crashReports.crash(), 'crashing')}
          style={{ marginTop: 16 }}
        >
          Native Crash
        </TransparentButton>
      </ScrollView>
    </View>
  )
}

interface TileProps {
  section: DevPanelSection
  core: Core
  cubit: DeveloperInfoCubit
  isPinned: boolean
}

/**
 * The list renders again with every change that it follows. `memo` keeps that from the tiles,
 * which works because the section objects are constants of a module and `isPinned` is a mere
 * boolean. An open section must therefore follow its own data.
 */
const Tile = memo(({ section, core, cubit, isPinned }: TileProps) => {
  // Capitalised, since JSX takes lower-case names for built-in elements. `Action` stands beside
  // the title and can be used while the section is collapsed.
  const { title, Content, Action } = section
  // The content is mounted only while the tile is open. Collapsing stops its polls and listeners
  // and drops its state, so whatever has to outlast that must be kept elsewhere, as the bug form
  // does with its draft.
  const [isOpen, setIsOpen] = useState(false)
  const card = useThemeColor(colorIds.card)
  return (
    <View>
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 48 }}>
        <SerifHeadingText headingType="heading5" colorId={colorIds.title} style={{ flex: 1 }}>
          {title}
        </SerifHeadingText>
        {Action && <Action />}
        <InteractiveIcon
          iconWidget={<Svg source={isPinned ? filledPin : pin} style={{ width: 18, height: 18 }} />}
          automationId="dev_panel_pin"
          accessibilityLabel={isPinned ? 'Unpin section' : 'Pin section to top'}
          defaultColorId={isPinned ? colorIds.succeeded : colorIds.faintIcon}
          hitAreaPadding={{ padding: 8 }}
          onTap={() => cubit.togglePin(title)}
        />
      </View>
      <PanelButton
        automationId="dev_panel_section_toggle"
        onTap={() => setIsOpen(!isOpen)}
        style={{ alignSelf: 'flex-start' }}
      >
        {isOpen ? 'Collapse' : 'Expand'}
      </PanelButton>
      {isOpen && (
        <View style={{ padding: 12, marginVertical: 12, borderRadius: 8, backgroundColor: card }}>
          <Contained what={`The section ${title} of the developer panel`}>
            <Content core={core} />
          </Contained>
        </View>
      )}
    </View>
  )
})

/**
 * Declared below `Tile`, which works because they are read only when a tile renders, after the
 * module has run.
 */
const pin = 'assets/images/image_icons/vector/pin.svg'
const filledPin = 'assets/images/image_icons/vector/pin_filled.svg'
