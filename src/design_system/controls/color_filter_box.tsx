import type { ReactNode } from 'react'
import { View } from '#toolkit/views/basic.ts'
import { type ColorMatrix, colorMatrixFilter } from '#toolkit/views/color_matrix.ts'
import type { Color, StyleProp } from '#toolkit/views/style.ts'
import { rgbaOf } from '../themes/color_values.ts'

/** Tints with the colour, as much as that is opaque. */
export function multiplyColorMatrix(color: Color): ColorMatrix {
  const { red, green, blue, opacity } = rgbaOf(color)
  const part = (value: number) => 1 - opacity + (opacity * value) / 255
  return [
    [part(red), 0, 0, 0, 0],
    [0, part(green), 0, 0, 0],
    [0, 0, part(blue), 0, 0],
    [0, 0, 0, 1, 0],
  ]
}

/** Takes colours away, as much as the given one is opaque. */
export function saturationColorMatrix(color: Color): ColorMatrix {
  const { opacity } = rgbaOf(color)
  const [red, green, blue] = [0.3 * opacity, 0.59 * opacity, 0.11 * opacity]
  const own = 1 - opacity
  return [
    [own + red, green, blue, 0, 0],
    [red, own + green, blue, 0, 0],
    [red, green, own + blue, 0, 0],
    [0, 0, 0, 1, 0],
  ]
}

const matrices = { multiply: multiplyColorMatrix, saturation: saturationColorMatrix }

export interface CustomColorFilterBoxProps {
  color: Color
  blendMode: keyof typeof matrices
  children?: ReactNode
  style?: StyleProp
}

/** Shows its content in other colours. What is transparent in it stays so. */
export const CustomColorFilterBox = ({ color, blendMode, children, style }: CustomColorFilterBoxProps) => (
  <View style={[{ filter: colorMatrixFilter(matrices[blendMode](color)) }, style]}>{children}</View>
)
