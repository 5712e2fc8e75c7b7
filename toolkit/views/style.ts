/** Style properties carry the names and meaning that mobile developers know; lengths are CSS pixels. */
export type Length = number | `${number}%` | 'auto'
export type Color = string

export interface Style {
  // Place among siblings and size
  flex?: number
  flexGrow?: number
  flexShrink?: number
  flexBasis?: Length
  alignSelf?: 'auto' | 'flex-start' | 'center' | 'flex-end' | 'stretch' | 'baseline'
  width?: Length
  height?: Length
  minWidth?: Length
  maxWidth?: Length
  minHeight?: Length
  maxHeight?: Length
  aspectRatio?: number
  position?: 'relative' | 'absolute' | 'fixed'
  top?: Length
  bottom?: Length
  left?: Length
  right?: Length
  start?: Length
  end?: Length
  zIndex?: number

  // Children
  display?: 'flex' | 'none'
  flexDirection?: 'row' | 'row-reverse' | 'column' | 'column-reverse'
  flexWrap?: 'wrap' | 'nowrap' | 'wrap-reverse'
  justifyContent?: 'flex-start' | 'center' | 'flex-end' | 'space-between' | 'space-around' | 'space-evenly'
  alignItems?: 'flex-start' | 'center' | 'flex-end' | 'stretch' | 'baseline'
  alignContent?: 'flex-start' | 'center' | 'flex-end' | 'stretch' | 'space-between' | 'space-around'
  gap?: number
  rowGap?: number
  columnGap?: number
  overflow?: 'visible' | 'hidden'
  direction?: 'ltr' | 'rtl' | 'inherit'

  // Room around
  margin?: Length
  marginHorizontal?: Length
  marginVertical?: Length
  marginTop?: Length
  marginBottom?: Length
  marginLeft?: Length
  marginRight?: Length
  marginStart?: Length
  marginEnd?: Length
  padding?: Length
  paddingHorizontal?: Length
  paddingVertical?: Length
  paddingTop?: Length
  paddingBottom?: Length
  paddingLeft?: Length
  paddingRight?: Length
  paddingStart?: Length
  paddingEnd?: Length

  // Look
  backgroundColor?: Color
  /** A CSS gradient or several, painted above the background colour. */
  backgroundImage?: string
  opacity?: number
  borderColor?: Color
  borderTopColor?: Color
  borderBottomColor?: Color
  borderStartColor?: Color
  borderEndColor?: Color
  borderWidth?: number
  borderTopWidth?: number
  borderBottomWidth?: number
  borderStartWidth?: number
  borderEndWidth?: number
  borderStyle?: 'solid' | 'dashed' | 'dotted'
  borderRadius?: Length
  borderTopStartRadius?: Length
  borderTopEndRadius?: Length
  borderBottomStartRadius?: Length
  borderBottomEndRadius?: Length
  /** A CSS shadow, such as "0 2px 8px rgba(0,0,0,0.3)". */
  boxShadow?: string
  /** CSS filters and how this view mixes with what lies behind it. */
  filter?: string
  backdropFilter?: string
  mixBlendMode?: string
  /** A CSS image whose alpha decides what of the view is seen. */
  maskImage?: string
  clipPath?: string
  transform?: Transform[]
  transformOrigin?: string
  cursor?: 'auto' | 'pointer' | 'text' | 'default'

  // Text
  color?: Color
  fontFamily?: string
  fontSize?: number
  fontWeight?: 100 | 200 | 300 | 400 | 500 | 600 | 700 | 800 | 900
  fontStyle?: 'normal' | 'italic'
  fontVariant?: 'tabular-nums'[]
  letterSpacing?: number
  /** In pixels; leave it out for the font's natural one. */
  lineHeight?: number
  textAlign?: 'auto' | 'start' | 'end' | 'left' | 'right' | 'center' | 'justify'
  textDecorationLine?: 'none' | 'underline' | 'line-through'
  textTransform?: 'none' | 'uppercase' | 'lowercase' | 'capitalize'
  textShadow?: string
}

export type Transform =
  | { translateX: Length }
  | { translateY: Length }
  | { scale: number }
  | { scaleX: number }
  | { scaleY: number }
  /** In degrees, clockwise. */
  | { rotate: number }

/** Styles may be given as a list with gaps; later ones win. */
export type StyleProp = Style | false | undefined | readonly StyleProp[]
