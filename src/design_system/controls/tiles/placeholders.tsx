import type { ReactNode } from 'react'
import { easeInQuad } from '#toolkit/curves.ts'
import type { Motion } from '#toolkit/motion.ts'
import { View } from '#toolkit/views/basic.ts'
import type { Color, StyleProp } from '#toolkit/views/style.ts'

const slowly: Motion = { duration: 1750, curve: easeInQuad, from: { opacity: 0 } }

/** Comes up so slowly that a placeholder which is soon replaced is hardly seen. */
export const InitialPlaceholderReveal = ({
  style,
  children,
}: {
  style?: StyleProp
  children?: ReactNode
}) => (
  <View motion={slowly} style={[{ opacity: 1 }, style]}>
    {children}
  </View>
)

/** Fills the place of a picture. */
export const OneBoxPlaceholderImage = ({ color = '#d1d1d1' }: { color?: Color }) => (
  <InitialPlaceholderReveal style={{ flexGrow: 1, alignSelf: 'stretch', backgroundColor: color }} />
)
