/*
 * Draws presets as rows of a list, with a picture, a title and handlers for taps. An existing
 * preset and the entry for a new one share a common base row, which turns their few differences
 * into props of the generic row. Nothing here holds state: selection and handlers come from the
 * caller, and the name and the virtual state from the preset.
 */
import type { ReactNode } from 'react'
import type { DSPPreset } from '#src/database/dsp_preset.ts'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import {
  type DetailItemRowOptions,
  GenericDetailItemRow,
  type RowHandler,
} from '#src/ui/objects/generic_detail_item_row.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { DspPresetImage, DspPresetTileIcon, DspUnsavedPresetIndicator } from './dsp_preset_icons.tsx'

interface RowProps extends DetailItemRowOptions {
  onTap?: RowHandler
  onContextMenuTap?: RowHandler
}

interface PresetRowBaseProps extends RowProps {
  title: string
  image: ReactNode
  /**
   * Highlights the title. For an existing preset the picture is told as well.
   */
  isSelected?: boolean
  /**
   * Sets the title in italics.
   */
  isVirtual?: boolean
}

/**
 * The remaining props are spread first, so the description and handlers given after them win. A
 * long press runs the same handler as the context menu, and a row without `onTap` gets one that
 * does nothing. The title's automation id is derived from that of the row, with a fixed id if that
 * yields none.
 */
const PresetRowBase = ({
  title,
  isSelected = false,
  isVirtual = false,
  onTap = () => {},
  onContextMenuTap,
  ...props
}: PresetRowBaseProps) => (
  <GenericDetailItemRow
    {...props}
    itemDescription={`DSP Preset Row - ${title}`}
    onTap={onTap}
    onContextMenuTap={onContextMenuTap}
    onLongPress={onContextMenuTap}
  >
    <View style={{ flexDirection: 'row', alignItems: 'center', gap: 4 }}>
      <DspUnsavedPresetIndicator isVisible={false} />
      <BodyText
        bodyTextType="bodyText1"
        highlightValue={isSelected}
        fontStyle={isVirtual ? 'italic' : undefined}
        maxTextLines={2}
        overflowType="ellipsis"
        automationId={derivedAutomationId(props.automationId, 'title') ?? 'dsp_preset_list_row_title'}
        style={{ flex: 1 }}
      >
        {title}
      </BodyText>
    </View>
  </GenericDetailItemRow>
)

export interface DSPPresetRowProps extends RowProps {
  preset: DSPPreset
  isSelected?: boolean
}

/** A preset in a list. One that was made for a device, not by the user, looks unfinished. */
export const DSPPresetRow = ({ preset, isSelected = false, ...props }: DSPPresetRowProps) => (
  <PresetRowBase
    {...props}
    title={preset.name}
    isSelected={isSelected}
    isVirtual={preset.isVirtual}
    image={<DspPresetImage preset={preset} isSelected={isSelected} />}
  />
)

/**
 * Asks for the 'custom' icon in its deactivated look and hands over a plus sign as the fallback.
 */
export const NewPresetIcon = () => (
  <DspPresetTileIcon icon="custom" activationState="deactivated" fallback={<Icon name="add" size={40} />} />
)

/** Leads to a preset that isn't there yet. */
export const NewDSPPresetRow = (props: RowProps) => (
  <PresetRowBase {...props} title={useS().newPreset} useContextMenu={false} image={<NewPresetIcon />} />
)
