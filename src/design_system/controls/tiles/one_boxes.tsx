import type { ReactNode } from 'react'
import { useTextTheme } from '#src/design_system/themes/main_theme.tsx'
import type { TextStyle } from '#src/design_system/themes/theme_specs.ts'
import { measureText, widestWord } from '#toolkit/text/measure_text.ts'
import { View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import type { Style } from '#toolkit/views/style.ts'
import { resized } from '../texts/styled_text.tsx'
import {
  type OneBoxAction,
  OneBoxBase,
  type OneBoxProps,
  type OneBoxScheme,
  OneBoxText,
  oneBoxHeight,
} from './one_box.tsx'
import { OneBoxImageColorFilter, OneBoxImageReveal } from './one_box_images.tsx'
import { OneBoxPlaceholderImage } from './placeholders.tsx'

interface Pictured {
  /** In the order of display; each panel has room for a few. */
  images: readonly ReactNode[]
}

// — The albums of an artist's best years: a grid of covers behind a round edge —

export interface PrimeOneBoxStructureProps extends OneBoxProps, OneBoxAction, Pictured {
  subtitle: string
}

const gridSide = 268.75
const gridGap = 12.5
const cellSide = (gridSide - 2 * gridGap) / 3
/** All but the first two fifths, and half an ellipse in those. */
const roundEdge = [
  'radial-gradient(40% 52.5% at calc(50% - 10% * var(--way)) 50%, #000 99.5%, transparent)',
  'linear-gradient(calc(90deg * var(--way)), transparent 40%, #000 0)',
].join()

export function PrimeOneBoxStructure({ images, ...props }: PrimeOneBoxStructureProps) {
  const grid: Style = {
    position: 'absolute',
    top: (oneBoxHeight - gridSide) / 2,
    end: -23.246875,
    width: gridSide,
    height: gridSide,
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: gridGap,
    maskImage: roundEdge,
  }
  return (
    <OneBoxBase
      {...props}
      identifier={`PrimeOneBox_${props.title}_${props.preHeader}`}
      colorSchemeIndex={0}
      gaps={[8, 3, 24]}
      leadingContentMargin={23}
      decorativeSection={scheme => (
        <View style={grid}>
          {images.slice(0, 9).map((image, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a place in the grid
            <View key={index} style={{ width: cellSide, height: cellSide, overflow: 'hidden' }}>
              <OneBoxImageColorFilter color={scheme.filter} placeholderColor={scheme.placeholder(0)}>
                {image}
              </OneBoxImageColorFilter>
            </View>
          ))}
        </View>
      )}
    />
  )
}

// — Columns with a name at their foot —

interface ColumnProps {
  scheme: OneBoxScheme
  index: number
  image: ReactNode
  caption: string | undefined
  width: number
  height: number
  captionPlace: { start: number; end: number; bottom: number }
  wrapsCaption?: boolean
}

/** Small enough for its widest word, but not so small that nobody can read it: then the word is broken. */
const fittedToWords = (text: string, style: TextStyle, width: number): TextStyle =>
  resized(style, Math.max(0.6, Math.min(1, width / widestWord(text, style))))

function CaptionedColumn({
  scheme,
  index,
  image,
  caption = '',
  width,
  height,
  captionPlace,
  wrapsCaption = true,
}: ColumnProps) {
  const style = useTextTheme().oneBoxAttributionLabelText
  const room = width - captionPlace.start - captionPlace.end
  const textStyle = wrapsCaption ? fittedToWords(caption, style, room) : style
  return (
    <OneBoxImageReveal>
      <View style={{ width, height, overflow: 'hidden' }}>
        <OneBoxImageColorFilter color={scheme.filter} placeholderColor={scheme.placeholder(index)}>
          {image}
        </OneBoxImageColorFilter>
        <View style={[{ position: 'absolute' }, captionPlace]}>
          <OneBoxText textStyle={textStyle} maxTextLines={2} wrapText={wrapsCaption}>
            {caption}
          </OneBoxText>
        </View>
      </View>
    </OneBoxImageReveal>
  )
}

const atEnd = { position: 'absolute', top: 0, end: 0, flexDirection: 'row' } as const

// — The performers of an artist's music —

export interface PerformingMusicOneBoxStructureProps extends OneBoxProps, OneBoxAction, Pictured {
  performerNames: readonly string[]
}

const performers = [
  { width: 85, height: 140.5, marginTop: 77, marginEnd: 10 },
  { width: 100, height: 166, marginTop: 0, marginEnd: 16 },
] as const
const performersWidth = 85 + 10 + 100 + 16
const performerCaption = { start: 12, end: 6, bottom: 12 }
/** Behind the panel's margin and the play button. */
const actionLabelStart = 16 + 32 + 9

export function PerformingMusicOneBoxStructure({
  images,
  performerNames,
  ...props
}: PerformingMusicOneBoxStructureProps) {
  const labelStyle = useTextTheme().oneBoxActionLabelText
  const labelEnd = actionLabelStart + measureText(props.actionLabel, labelStyle).width
  /** On a narrow panel the lower photo slides beneath the other, so that its caption is clear of the button's label. */
  const shiftIn = (width: number) =>
    Math.max(0, Math.min(labelEnd + 8 - (width - performersWidth + performerCaption.start), 100))
  return (
    <OneBoxBase
      {...props}
      identifier={`PerformingTheMusic_[${performerNames.join(', ')}]`}
      titleFit={{ wrapText: false, shrinkToFit: true, minimumFontSize: 36 }}
      gaps={[8, 14]}
      decorativeSection={scheme => (
        <Measured style={{ flex: 1 }}>
          {panel => (
            <View style={atEnd}>
              {performers.map(({ width, height, marginTop, marginEnd }, index) => (
                <View
                  key={width}
                  style={{
                    width,
                    marginTop,
                    marginEnd: marginEnd - (index === 0 ? shiftIn(panel.width) : 0),
                  }}
                >
                  {index < images.length && (
                    <CaptionedColumn
                      scheme={scheme}
                      index={0}
                      image={images[index]}
                      caption={performerNames[index]}
                      width={width}
                      height={height}
                      captionPlace={performerCaption}
                    />
                  )}
                </View>
              ))}
            </View>
          )}
        </Measured>
      )}
    />
  )
}

// — Artists who perform an artist's works, or come from the same place —

export interface TopPerformersOneBoxStructureProps extends OneBoxProps, Pictured {
  captions: readonly string[]
  colorSchemeIndex?: number
}

export function TopPerformersOneBoxStructure({
  images,
  captions,
  ...props
}: TopPerformersOneBoxStructureProps) {
  const column = (scheme: OneBoxScheme, index: number, height: number) => (
    <CaptionedColumn
      key={index}
      scheme={scheme}
      index={index}
      image={images[index]}
      caption={captions[index]}
      width={125}
      height={height}
      captionPlace={{ start: 10, end: 0, bottom: 12 }}
      wrapsCaption={false}
    />
  )
  const others = images.slice(1, 3)
  return (
    <OneBoxBase
      {...props}
      identifier={`TopPerformers_${props.title}_[${captions.join(', ')}]`}
      titleFit={{ shrinkToFit: true, minimumFontSize: 36 }}
      gaps={[8]}
      decorativeSection={scheme => (
        <View style={atEnd}>
          {images.length > 0 && column(scheme, 0, oneBoxHeight)}
          <View>{others.map((_, index) => column(scheme, index + 1, oneBoxHeight / others.length))}</View>
        </View>
      )}
    />
  )
}

// — Music of a genre from a period —

export interface ExploreGenreOneBoxStructureProps extends Omit<OneBoxProps, 'title'>, OneBoxAction {
  genre: string
  period: string
  /** The cover; without one its place is in the panel's colour. */
  image?: ReactNode
}

export function ExploreGenreOneBoxStructure({
  genre,
  period,
  image,
  ...props
}: ExploreGenreOneBoxStructureProps) {
  return (
    <OneBoxBase
      {...props}
      identifier={`Explore_${props.preHeader}_${genre}`}
      colorSchemeIndex={2}
      title={genre}
      subtitle={period}
      titleFit={{ shrinkToFit: true, minimumFontSize: 36 }}
      gaps={[8, 3, 15]}
      playSignShift={0}
      decorativeSection={scheme => (
        <View style={[atEnd, { width: 125, height: oneBoxHeight, overflow: 'hidden' }]}>
          <OneBoxImageColorFilter color={scheme.filter}>
            {image ?? <OneBoxPlaceholderImage color={scheme.placeholder(0)} />}
          </OneBoxImageColorFilter>
        </View>
      )}
    />
  )
}

// — Whom an artist works with: two slanted slices —

export interface CollaboratorsOneBoxStructureProps extends OneBoxProps, OneBoxAction, Pictured {
  /** Centres each photo on the part of its slice that is seen. */
  wideScreen?: boolean
}

export interface Slice {
  /** Both from the panel's start edge. */
  start: number
  imageStart: number
  imageWidth: number
}

/** The slice nearest to the end comes first, and lies above the other. They are squares as wide as the panel. */
export function slicesOf(count: number, width: number, wideScreen: boolean): Slice[] {
  const shift = width / 2 / count
  /** The slanted edge of a slice, at the top and at the foot of the panel. */
  const edge = [0.54 * width, 0.54 * width - (0.2 * width * oneBoxHeight) / Math.max(width, oneBoxHeight)]
  return Array.from({ length: count }, (_, index) => {
    const start = width / 4 - index * shift
    if (!wideScreen) return { start, imageStart: start, imageWidth: width }
    const ends = edge.map(x => Math.min(width - start, index === 0 ? width : x + shift))
    const middle = [...edge, ...ends].reduce((sum, x) => sum + x) / 4
    const half = Math.max(middle - Math.min(...edge), Math.max(...ends) - middle)
    return { start, imageStart: start + middle - half, imageWidth: 2 * half }
  })
}

/** From 54 % of the width at the top to 34 % at the foot. */
const slantedEdge = (() => {
  const x = (part: number) => `calc(50% + ${part}% * var(--way))`
  return `polygon(${x(50)} 0, ${x(4)} 0, ${x(-16)} 100%, ${x(50)} 100%)`
})()

export function CollaboratorsOneBoxStructure({
  images,
  wideScreen = false,
  ...props
}: CollaboratorsOneBoxStructureProps) {
  const shown = images.slice(-2).toReversed()
  return (
    <OneBoxBase
      {...props}
      identifier={`Collaborators_${props.preHeader}_${props.title}`}
      titleFit={{ wrapText: true, shrinkToFit: true, minimumFontSize: 27 }}
      gaps={[8, 3]}
      decorativeSection={scheme => (
        <Measured style={{ flex: 1 }}>
          {({ width }) =>
            slicesOf(shown.length, width, wideScreen)
              .map(({ start, imageStart, imageWidth }, index) => (
                <View
                  // biome-ignore lint/suspicious/noArrayIndexKey: a place in the panel
                  key={index}
                  style={{
                    position: 'absolute',
                    top: 0,
                    start,
                    width,
                    height: Math.max(width, oneBoxHeight),
                    clipPath: slantedEdge,
                  }}
                >
                  <View style={{ marginStart: imageStart - start, width: imageWidth, height: oneBoxHeight }}>
                    <OneBoxImageColorFilter
                      color={scheme.filter}
                      placeholderColor={scheme.placeholder(index)}
                    >
                      {shown[index]}
                    </OneBoxImageColorFilter>
                  </View>
                </View>
              ))
              .toReversed()
          }
        </Measured>
      )}
    />
  )
}

// — Whom an artist has to do with: a large circle and smaller ones around it —

export type RelationshipsOneBoxStructureProps = OneBoxProps & Pictured

/** From the panel's top and end edges; those that come first lie above the others. */
const circles = [
  { diameter: 255, top: 0, end: -125 },
  { diameter: 141, top: 83.57, end: 78.93 },
  { diameter: 132.5, top: 172.32, end: 39.82 },
  { diameter: 132.5, top: -19.79, end: 56.62 },
] as const

export function RelationshipsOneBoxStructure({ images, ...props }: RelationshipsOneBoxStructureProps) {
  return (
    <OneBoxBase
      {...props}
      identifier={`Relationships_${props.preHeader}_${props.title}`}
      titleFit={{ wrapText: false, shrinkToFit: true, minimumFontSize: 27 }}
      gaps={[20]}
      decorativeSection={scheme => (
        <Measured style={{ flex: 1 }}>
          {({ width }) =>
            circles
              .slice(0, images.length)
              .map(({ diameter, top, end }, index) => (
                <View key={top} style={{ position: 'absolute', top, end }}>
                  <OneBoxImageReveal>
                    <View
                      style={{
                        width: diameter,
                        height: diameter,
                        padding: 3,
                        borderRadius: diameter / 2,
                        overflow: 'hidden',
                      }}
                    >
                      {/* A ring in the panel's own colours parts the circles. */}
                      <View
                        style={{
                          position: 'absolute',
                          top: -top,
                          end: -end,
                          width,
                          height: oneBoxHeight,
                          backgroundImage: scheme.gradient,
                        }}
                      />
                      <View style={{ flex: 1, borderRadius: diameter / 2, overflow: 'hidden' }}>
                        <OneBoxImageColorFilter
                          color={scheme.filter}
                          placeholderColor={scheme.placeholder(0)}
                        >
                          {images[index]}
                        </OneBoxImageColorFilter>
                      </View>
                    </View>
                  </OneBoxImageReveal>
                </View>
              ))
              .toReversed()
          }
        </Measured>
      )}
    />
  )
}
