import type { ReactNode } from 'react'
import type { AssetName } from '#assets/asset.ts'
import type { Motion } from '../motion.ts'
import { type IconName, iconCodes } from '../text/icon_names.ts'
import { type ElementProps, element, Text, type TextProps, View } from './basic.ts'
import { type Color, fill } from './style.ts'

export interface SvgProps extends ElementProps {
  /** One of the application's own pictures; any other is an `Image`. */
  source: AssetName
  resizeMode?: 'contain' | 'cover' | 'stretch'
}

/** A drawing that is part of the page: what it paints in "currentColor" takes the `color` of its style. */
export const Svg = element<SvgProps>('svg')

export interface VectorAnimationProps extends ElementProps {
  /** An animation in the common JSON format. */
  source: AssetName
  /** Rests at its first picture while this is false. */
  isPlaying?: boolean
  /** Paints all of it in the `color` of its style. */
  isTinted?: boolean
}

/** Plays again and again, in its own time. */
export const VectorAnimation = element<VectorAnimationProps>('vector_animation')

export interface IconProps extends Omit<TextProps, 'children' | 'numberOfLines' | 'ellipsizeMode'> {
  name: IconName
  /** In pixels; 24 unless told otherwise. */
  size?: number
}

/** Arrows that mean a way through the application, and turn around with the writing. */
const ways: ReadonlySet<IconName> = new Set(['back', 'forward'])

/** Takes its colour from the style. A screen reader passes over it unless it has a label. */
export function Icon({ name, size = 24, style, ...props }: IconProps) {
  const { accessibilityLabel } = props
  return (
    <Text
      turnsWithWriting={ways.has(name) || undefined}
      accessibilityRole={accessibilityLabel ? 'image' : undefined}
      accessibilityHidden={!accessibilityLabel}
      {...props}
      style={[{ fontFamily: 'Tarn Icon', fontSize: size, lineHeight: size, fontWeight: 400 }, style]}
    >
      {String.fromCodePoint(iconCodes[name])}
    </Text>
  )
}

export interface TintedProps extends ElementProps {
  /** All is multiplied by it. */
  color: Color
  /** How it goes over to another colour. */
  motion?: Motion
  children?: ReactNode
}

/** Shows pictures in the shades of one colour. They must fill the view. */
export function Tinted({ color, motion, style, children, ...props }: TintedProps) {
  return (
    <View {...props} style={[{ isolation: 'isolate' }, style]}>
      <View style={{ filter: 'grayscale(1)', flexGrow: 1 }}>{children}</View>
      <View
        pointerEvents="none"
        motion={motion}
        style={[fill, { backgroundColor: color, mixBlendMode: 'multiply' }]}
      />
    </View>
  )
}
