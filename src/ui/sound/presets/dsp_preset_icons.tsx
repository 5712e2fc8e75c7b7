/*
 * Draws the icons of sound presets, both where a preset stands among others and where the user
 * picks an icon for one. All of them build on the same round tile; a virtual preset gets a ring of
 * dashes drawn over it, and the picker lays the tiles out as a wrapping grid. The picker keeps the
 * current choice itself and reports each tap to its owner.
 */
import { type ReactNode, useState } from 'react'
import type { DSPPreset } from '#src/database/dsp_preset.ts'
import type {
  WidgetActivationState,
  WidgetEnabledState,
} from '#src/design_system/controls/interaction_state.ts'
import { GenericItemTile } from '#src/design_system/controls/tiles/item_tiles.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor, useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { DSPPresetIcon } from '#src/records/sound/dsp_preset_icon.ts'
import { IndicatorCircle } from '#src/ui/controls/indicators.tsx'
import { SelectionIconTile } from '#src/ui/objects/selection_icon_tile.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Drawing } from '#toolkit/views/drawing.ts'
import { fill } from '#toolkit/views/style.ts'
import { DspPresetIconImage } from '../drawers/dsp_preset_icon_image.tsx'

export interface DspPresetTileIconProps {
  icon: DSPPresetIcon
  activationState: WidgetActivationState
  /**
   * Passed on to the tile with the other props; the icon and its fallback are taken out first to
   * make the image.
   */
  enabledState?: WidgetEnabledState
  /** Fills the active one. */
  useBackgroundHighlight?: boolean
  /** Stands for the custom icon. */
  fallback?: ReactNode
}

/** The icon of a preset in a circle. */
export const DspPresetTileIcon = ({ icon, fallback, ...tile }: DspPresetTileIconProps) => (
  <SelectionIconTile
    {...tile}
    interactive={false}
    icon={<DspPresetIconImage icon={icon} fallback={fallback} inheritsColor size={32} />}
  />
)

/** A dot before a preset's title: it has changes that aren't saved. Presets are saved at once, so none shows it so far. */
export const DspUnsavedPresetIndicator = ({ isVisible }: { isVisible: boolean }) =>
  isVisible && <IndicatorCircle diameter={6} colorId={colorIds.action} />

/**
 * The length of a dash, and of the gap after it, as a share of the radius. For a radius of 31 that
 * is about 4.84 each, and a circumference of about 194.8 holds 20 such pairs with roughly 1 left
 * over. The number of dashes is the same for any radius.
 */
const dash = 0.15625

/** A circle of dashes: the preset isn't one of the user's own yet. */
function DSPVirtualPresetIconTile({ icon, isSelected }: { icon: DSPPresetIcon; isSelected: boolean }) {
  // The ring alone shows the selection, as the tile beneath stays deactivated either way. A colour
  // that the theme doesn't have leaves the ring invisible.
  const stroke = useThemeColor(isSelected ? colorIds.action : colorIds.faintIcon) ?? 'transparent'
  // With a stroke of 2 the ring reaches from 30 to 32 around the centre, which just fits the box
  // of 64. A larger radius would cross its edge.
  const radius = 31
  return (
    <View style={{ width: 64, height: 64 }}>
      <DspPresetTileIcon icon={icon} activationState="deactivated" />
      <Drawing
        motion={useThemeMotion('fastGeneralColorTransition')}
        marks={[
          {
            steps: [['ellipse', 32, 32, radius, radius]],
            stroke,
            strokeWidth: 2,
            dash: [dash * radius, dash * radius],
          },
        ]}
        style={fill}
      />
    </View>
  )
}

interface DspPresetImageProps {
  /**
   * Narrowed to two fields, so an image can be drawn for something that isn't a whole preset.
   */
  preset: Pick<DSPPreset, 'icon' | 'isVirtual'>
  isSelected: boolean
}

/** Shows a preset among others. */
export const DspPresetImage = ({ preset: { icon, isVirtual }, isSelected }: DspPresetImageProps) =>
  isVirtual ? (
    <DSPVirtualPresetIconTile icon={icon} isSelected={isSelected} />
  ) : (
    <DspPresetTileIcon icon={icon} activationState={isSelected ? 'activated' : 'deactivated'} />
  )

/** "smart_speaker" */
const snakeCased = (icon: DSPPresetIcon) => icon.replace(/([a-z0-9])([A-Z])/g, '$1_$2').toLowerCase()

/** One icon of all that a preset can have. */
export function DspPresetIconSelectionRadioGroup({
  initialIcon,
  onSelected,
}: {
  /**
   * Read when the group is first mounted. Another value later doesn't move the highlight.
   */
  initialIcon: DSPPresetIcon
  /**
   * Called for every tap on an icon, also on the one that is already selected.
   */
  onSelected: (icon: DSPPresetIcon) => void
}) {
  const [selected, select] = useState(initialIcon)
  // The custom icon isn't offered, so a group that starts with it highlights nothing until an icon
  // is tapped. The names of the others serve twice: "smartSpeaker" would be read out as "smart
  // speaker" and have an automation id ending in "smart_speaker".
  return (
    <View style={{ flexDirection: 'row', flexWrap: 'wrap', columnGap: 16, rowGap: 24 }}>
      {DSPPresetIcon.options
        .filter(icon => icon !== 'custom')
        .map(icon => (
          <GenericItemTile
            key={icon}
            width={64}
            height={64}
            image={
              <DspPresetTileIcon
                icon={icon}
                activationState={icon === selected ? 'activated' : 'deactivated'}
                useBackgroundHighlight
              />
            }
            highlightOverlayShape={{ borderRadius: 32 }}
            accessibilityLabel={snakeCased(icon).replaceAll('_', ' ')}
            automationId={`dsp_preset_icon_${snakeCased(icon)}`}
            onTap={() => {
              // Moves the highlight, which the owner has no hand in; the owner learns of the
              // choice from the call after it.
              select(icon)
              onSelected(icon)
            }}
          />
        ))}
    </View>
  )
}
