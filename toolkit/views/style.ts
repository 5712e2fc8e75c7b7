/** Style properties carry the names and meaning that mobile developers know; lengths are CSS pixels. */
export type Length = number | `${number}%` | 'auto'
export type Color = string

/**
 * Goes from one value to the other with the progress that is set on the element or the nearest one above it: by the
 * style property `progress`, by a `loop` or by a scroller. A power above 1 keeps the value near its start for longer.
 */
export interface Between<T> {
  from: T
  to: T
  power?: number
}

export interface Style {
  /** Usually from 0 to 1, which is what holds where nothing sets it. CSS texts may use it as `var(--progress)`. */
  progress?: number

  // Place among siblings and size
  flex?: number
  flexGrow?: number
  flexShrink?: number
  flexBasis?: Length
  alignSelf?: 'auto' | 'flex-start' | 'center' | 'flex-end' | 'stretch' | 'baseline'
  /** With 'fit-content' it is as wide as its content, also where its siblings stretch. */
  width?: Length | 'fit-content' | Between<Length>
  height?: Length | Between<Length>
  minWidth?: Length
  maxWidth?: Length | Between<Length>
  minHeight?: Length | Between<Length>
  maxHeight?: Length | Between<Length>
  aspectRatio?: number
  position?: 'relative' | 'absolute' | 'fixed'
  top?: Length | Between<Length>
  bottom?: Length | Between<Length>
  left?: Length | Between<Length>
  right?: Length | Between<Length>
  start?: Length | Between<Length>
  end?: Length | Between<Length>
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
  /** What is hidden may still be scrolled to, by who looks for something in it; what is clipped isn't there at all. */
  overflow?: 'visible' | 'hidden' | 'clip'
  direction?: 'ltr' | 'rtl' | 'inherit'

  // Room around
  margin?: Length
  marginHorizontal?: Length
  marginVertical?: Length
  marginTop?: Length | Between<Length>
  marginBottom?: Length
  marginLeft?: Length
  marginRight?: Length
  marginStart?: Length | Between<Length>
  marginEnd?: Length
  padding?: Length
  paddingHorizontal?: Length
  paddingVertical?: Length
  paddingTop?: Length | Between<Length>
  paddingBottom?: Length | Between<Length>
  paddingLeft?: Length
  paddingRight?: Length
  paddingStart?: Length | Between<Length>
  paddingEnd?: Length | Between<Length>

  // Look
  backgroundColor?: Color | Between<Color>
  /** What is drawn by its background alone keeps it where the system forces its colours. */
  forcedColorAdjust?: 'none'
  /** A CSS gradient or several, painted above the background colour. */
  backgroundImage?: string
  backgroundSize?: string
  backgroundPosition?: string
  backgroundRepeat?: string
  /** Which part of a picture is seen where that is cut, as in CSS; its middle unless told otherwise. */
  objectPosition?: string
  opacity?: number | Between<number>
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
  /** What lies in here mixes with nothing outside. */
  isolation?: 'isolate'
  /** A CSS image whose alpha decides what of the view is seen. */
  maskImage?: string
  /** With 'luminance' it is how bright the image is that decides. */
  maskMode?: 'alpha' | 'luminance'
  maskSize?: string
  maskRepeat?: string
  clipPath?: string
  transform?: Transform[]
  transformOrigin?: string
  cursor?: 'auto' | 'pointer' | 'text' | 'default'

  // Text
  color?: Color | Between<Color>
  fontFamily?: string
  fontSize?: number
  fontWeight?: 100 | 200 | 300 | 400 | 500 | 600 | 700 | 800 | 900
  fontStyle?: 'normal' | 'italic'
  fontVariant?: 'tabular-nums'[]
  letterSpacing?: number
  /** In pixels; leave it out for the font's natural one. */
  lineHeight?: number
  textAlign?: 'auto' | 'start' | 'end' | 'left' | 'right' | 'center' | 'justify'
  /** For a run within a text: it belongs to the writing around it, instead of running its own way. */
  unicodeBidi?: 'normal'
  textDecorationLine?: 'none' | 'underline' | 'line-through'
  textDecorationStyle?: 'solid' | 'double' | 'dotted' | 'dashed' | 'wavy'
  /** Keeps each line of the text in one. */
  whiteSpace?: 'pre'
  textTransform?: 'none' | 'uppercase' | 'lowercase' | 'capitalize'
  textShadow?: string
  /** Where a view within a text lies: on its line of writing unless told otherwise. */
  verticalAlign?: 'baseline' | 'middle' | 'text-top' | 'text-bottom'
}

export type Transform =
  | { translateX: Length | Between<Length> }
  | { translateY: Length | Between<Length> }
  | { scale: number | Between<number> }
  | { scaleX: number | Between<number> }
  | { scaleY: number | Between<number> }
  /** In degrees, clockwise. */
  | { rotate: number | Between<number> }

/** Styles may be given as a list with gaps; later ones win. */
export type StyleProp = Style | false | undefined | readonly StyleProp[]

/** Over all of what it stands in. */
export const fill = { position: 'absolute', top: 0, bottom: 0, start: 0, end: 0 } as const satisfies Style
