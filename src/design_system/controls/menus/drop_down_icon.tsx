/*
 * Shows one of two arrows in a box of fixed height and fades between them when `isOpen` changes.
 */
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import type { Color } from '#toolkit/views/style.ts'
import { Swapper } from '#toolkit/views/swapper.tsx'

export interface DropDownIconProps {
  isOpen?: boolean
  size?: number
  color?: Color
  leadingGap?: number
  /**
   * May be less than `size`: the icon doesn't shrink but is centred and cropped, by default 16 in
   * 11, so 2.5 off each side.
   */
  width?: number
}

const turn = { away: { opacity: 0 }, duration: 350 }

/** The arrow of what opens a menu. */
export function DropDownIcon({
  isOpen = false,
  size = 16,
  color,
  leadingGap,
  width = 11,
}: DropDownIconProps) {
  // Also the icon's key, so a change makes a new child for the swapper to fade in.
  const name = isOpen ? 'dropDownOpen' : 'dropDownClosed'
  return (
    <View
      style={{
        width,
        height: 24,
        marginStart: leadingGap,
        overflow: 'hidden',
        alignItems: 'center',
        justifyContent: 'center',
      }}
    >
      <Swapper
        transition={turn}
        style={{ flexShrink: 0, width: size, height: size, transform: [{ translateY: 1.5 }] }}
      >
        <Icon key={name} name={name} size={size} style={{ color }} />
      </Swapper>
    </View>
  )
}
