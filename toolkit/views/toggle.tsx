import type { ReactNode } from 'react'
import { easeInOut } from '../curves.ts'
import { Pressable, type PressableProps, View } from './basic.ts'
import type { LookProps } from './looks.ts'
import type { StyleProp } from './style.ts'

export interface ToggleProps extends Omit<PressableProps, 'onPress' | 'accessibilityRole'> {
  accessibilityRole: 'switch' | 'checkbox' | 'radio' | 'button'
  /** What the owner says, whatever was asked for. */
  value: boolean | 'mixed'
  /** Asks for the other value. */
  onValueChange?: (value: boolean) => void
}

/** A control that is on or off, with the look that its children give it. */
export function Toggle({ value, onValueChange, accessibilityState, ...props }: ToggleProps) {
  const state = props.accessibilityRole === 'button' ? { selected: value === true } : { checked: value }
  return (
    <Pressable
      {...props}
      accessibilityState={{ ...accessibilityState, ...state }}
      onPress={() => onValueChange?.(value !== true)}
    />
  )
}

export interface SwitchProps extends Omit<ToggleProps, 'accessibilityRole' | 'value' | 'children' | 'style'> {
  value: boolean
  style?: StyleProp
  /** Styles of the track and of the thumb in it, with their looks by state; the track's padding is the thumb's room. */
  track?: LookProps & { style?: StyleProp }
  thumb?: LookProps & { style?: StyleProp }
  /** Stands before the track; a tap on it counts as well. */
  children?: ReactNode
}

const slide = { duration: 250, curve: easeInOut }
const rowStyle = { flexDirection: 'row', alignItems: 'center' } as const
const trackStyle = { width: 52, height: 32, padding: 4, borderRadius: 16, flexDirection: 'row' } as const
const thumbStyle = { height: '100%', aspectRatio: 1, borderRadius: 16 } as const

export function Switch({ track, thumb, children, style, ...props }: SwitchProps) {
  const color = props.value ? '#3451d1' : '#8886'
  return (
    <Toggle accessibilityRole="switch" {...props} style={[rowStyle, style]}>
      {children}
      <View motion={slide} {...track} style={[trackStyle, { backgroundColor: color }, track?.style]}>
        <View motion={slide} style={{ flexGrow: props.value ? 1 : 0 }} />
        <View motion={slide} {...thumb} style={[thumbStyle, { backgroundColor: '#fff' }, thumb?.style]} />
      </View>
    </Toggle>
  )
}
