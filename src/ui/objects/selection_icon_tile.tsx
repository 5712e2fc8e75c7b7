/*
 * Draws a round icon tile that shows whether a choice is active and, where interactive, asks its
 * owner before changing. The enabled and activation states together pick a row of the colour
 * table, useBackgroundHighlight picks the column, and single colours can be overridden by props.
 * The activation is held in local state, so the answer to a tap shows at once.
 */
import type { ReactNode } from 'react'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import {
  useGivenValue,
  type WidgetActivationState,
  type WidgetEnabledState,
} from '#src/design_system/controls/interaction_state.ts'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor, useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { View } from '#toolkit/views/basic.ts'

const { title, transparent, disabledOutline, faintIcon, tertiaryText, background } = colorIds
const ground = colorIds.squareSwitchOff

/**
 * The order counts, as the tile takes the three apart by position.
 */
type Colors = readonly [fill: string, icon: string, border: string]

/**
 * The keys are put together from both states at drawing. All four pairs must be here, since the
 * lookup assumes a hit.
 */
const looks: Readonly<Record<string, { plain: Colors; highlighted: Colors }>> = {
  'enabled activated': {
    plain: [ground, title, title],
    highlighted: [colorIds.objectIcon, background, title],
  },
  'enabled deactivated': {
    plain: [ground, tertiaryText, transparent],
    highlighted: [transparent, faintIcon, faintIcon],
  },
  'disabled activated': {
    plain: [disabledOutline, disabledOutline, disabledOutline],
    highlighted: [disabledOutline, colorIds.textOnWhite, disabledOutline],
  },
  'disabled deactivated': {
    plain: [disabledOutline, colorIds.unavailableTitle, transparent],
    highlighted: [transparent, disabledOutline, disabledOutline],
  },
}

const sizes = { medium: 64, mediumSmall: 56 }
export type SelectionIconTileSize = keyof typeof sizes

export interface SelectionIconTileProps {
  /** Takes the tile's colour where it has none of its own. */
  icon: ReactNode
  /**
   * Anything other than 'activated' is drawn as deactivated.
   */
  activationState: WidgetActivationState
  enabledState?: WidgetEnabledState
  /** Asked on a tap whether the tile is to be active; it becomes what the answer says. */
  onActivationChange?: (isActive: boolean) => boolean
  /** Otherwise it only shows its state. */
  interactive?: boolean
  tileSize?: SelectionIconTileSize
  /** Fills the active one. */
  useBackgroundHighlight?: boolean
  /** In place of the state's colours. */
  foregroundColorId?: string
  /**
   * Each of the three colours is replaced by itself; those left out still follow the state.
   */
  borderColorId?: string
  backgroundColorId?: string
  borderWidth?: number
  automationId?: string
  accessibilityLabel?: string
}

/** A round tile with an icon, for one of several choices. */
export function SelectionIconTile({
  icon,
  enabledState = 'enabled',
  onActivationChange,
  interactive = true,
  tileSize = 'medium',
  useBackgroundHighlight = false,
  borderWidth = 2,
  automationId,
  accessibilityLabel,
  ...props
}: SelectionIconTileProps) {
  // The second argument changes with either prop, activation or enabled state.
  const [state, setState] = useGivenValue(props.activationState, `${props.activationState} ${enabledState}`)
  const isActive = state === 'activated'
  const look = looks[`${enabledState} ${isActive ? 'activated' : 'deactivated'}`]!
  // Enabled and active, the plain look puts a title-coloured icon on the ground colour; the
  // highlighted one fills with the object icon colour and draws the icon in that of the
  // background.
  const [fill, foreground, border] = useBackgroundHighlight ? look.highlighted : look.plain
  const backgroundColor = useThemeColor(props.backgroundColorId ?? fill)
  const color = useThemeColor(props.foregroundColorId ?? foreground)
  const borderColor = useThemeColor(props.borderColorId ?? border)
  const motion = useThemeMotion('generalWidgetStateTransition')
  // Half of it is the corner radius, so 64 gives 32 and thus a circle.
  const size = sizes[tileSize]
  const tile = (
    <View
      motion={motion}
      style={{
        width: size,
        height: size,
        borderRadius: size / 2,
        overflow: 'hidden',
        alignItems: 'center',
        justifyContent: 'center',
        borderWidth,
        borderColor,
        backgroundColor,
        color,
      }}
    >
      {icon}
    </View>
  )
  // Comes after the hooks, so that their order stays the same when interactive changes. Such a
  // tile has no tap and no accessibility state.
  if (!interactive) return tile
  const toggle = () => {
    // Proposes the opposite and keeps the answer: an active tile asks with false, and if the owner
    // returns true it stays active. Disabled, or without a handler, a tap changes nothing.
    if (enabledState === 'enabled' && onActivationChange)
      setState(onActivationChange(!isActive) ? 'activated' : 'deactivated')
  }
  return (
    <InteractionScaler
      automationId={automationId}
      accessibilityLabel={accessibilityLabel}
      accessibilityState={{ selected: isActive }}
      enabledState={enabledState}
      onTap={toggle}
      style={{ width: size }}
    >
      {tile}
    </InteractionScaler>
  )
}
