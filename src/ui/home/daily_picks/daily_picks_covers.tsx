/*
 * Places the covers of a card at fixed spots in its art area. For a collage one index ties
 * everything together: it picks the album id, the slot and the cut-outs, while paintOrders alone
 * decides what lies in front. ArrangedCover then gives each treatment its finish: frames, a shadow
 * or holes. A new release goes through SingleCover instead, which computes its squares from the
 * middle of the area. All of them end in PlainCover, which draws a placeholder when there is no
 * album for a place.
 */
import type { ReactNode } from 'react'
import { AlbumImage } from '#src/ui/objects/albums/album_image.tsx'
import type { PathStep } from '#toolkit/drawing.ts'
import { View } from '#toolkit/views/basic.ts'
import { Clip } from '#toolkit/views/drawing.ts'
import type { Style } from '#toolkit/views/style.ts'
import { artAreas, type DailyPicksCardLayout } from './daily_picks_parts.tsx'
import type { DailyPickTreatment } from './daily_picks_treatment.ts'

/** Left, size and top of a cover in the part of the card that they stand in. */
type Slot = readonly [left: number, size: number, top: number]
type Slots = readonly [Slot, Slot, Slot]
/**
 * A new release has one cover and its own geometry, so the tables below have no entry for it.
 */
type Collage = Exclude<DailyPickTreatment, 'newRelease'>

/**
 * The slots run from left to right in the order of the album ids. This order says nothing about
 * depth.
 */
const slots: Record<DailyPicksCardLayout, Record<Collage, Slots>> = {
  compact: {
    cluster: [
      [16, 125.4, 22],
      [94.9, 91.2, 109.6],
      [177.9, 149.1, 36.6],
    ],
    cascade: [
      [0, 88, 27],
      [78, 119, 63],
      [183.6, 159.7, 34.6],
    ],
    mosaic: [
      [23.6, 88.9, 66],
      [127.6, 88.9, 65.6],
      [230.6, 88.9, 66],
    ],
  },
  wide: {
    cluster: [
      [258, 157.26, 68],
      [356.93, 114.37, 177.8],
      [461.01, 186.99, 86.3],
    ],
    cascade: [
      [264.81, 102.41, 83],
      [355.85, 138.32, 125.05],
      [478.41, 185.59, 91.79],
    ],
    mosaic: [
      [278.11, 113.78, 123.11],
      [410.6, 113.78, 123.11],
      [543.09, 113.78, 123.11],
    ],
  },
}

/** From the back to the front. */
const paintOrders: Record<Collage, readonly number[]> = {
  cluster: [2, 0, 1],
  cascade: [2, 1, 0],
  mosaic: [0, 1, 2],
}

/**
 * Has to keep six digits, because an alpha is appended to it in places: cc for 80% and 33 for 20%.
 */
const blue = '#4487ea'
const shadow = '0 4px 4px #00000040'
/**
 * Mind the order in a slot: the size stands between left and top.
 */
const boxOf = ([left, size, top]: Slot): Style => ({
  position: 'absolute',
  left,
  top,
  width: size,
  height: size,
})
const centred = { alignItems: 'center', justifyContent: 'center' } as const

/** Of the covers in front of this one, what lies over it and a little more: so much is cut out of it. */
export function cascadeCutouts(all: Slots, index: number): { x: number; y: number; size: number }[] {
  // Only the slots before this one are looked at, since the cascade is painted from the last to
  // the first and a lower index lies in front. The results count from the corner of this cover, so
  // they may be negative. For the third compact cover the second gives x = 78 - 183.6 - 3 = -108.6
  // and size 125, which reaches 16.4 into it.
  const [left, size, top] = all[index]!
  // Leaves a narrow strip around the cover in front, through which the background is seen.
  const gap = 3
  return all
    .slice(0, index)
    .map(([otherLeft, otherSize, otherTop]) => ({
      x: otherLeft - left - gap,
      y: otherTop - top - gap,
      size: otherSize + 2 * gap,
    }))
    .filter(({ x, y, size: length }) => x < size && y < size && x + length > 0 && y + length > 0)
}

export interface DailyPicksCoverCollageProps {
  albumIds: readonly string[]
  treatment: DailyPickTreatment
  layout: DailyPicksCardLayout
}

/** Three covers, or that of a new release. */
export const DailyPicksCoverCollage = ({ albumIds, treatment, layout }: DailyPicksCoverCollageProps) => (
  <View style={artAreas[layout]}>
    {treatment === 'newRelease' ? (
      <SingleCover albumId={albumIds[0]} layout={layout} />
    ) : (
      paintOrders[treatment].map(index => (
        <View key={index} style={boxOf(slots[layout][treatment][index]!)}>
          <ArrangedCover
            albumId={albumIds[index]}
            treatment={treatment}
            all={slots[layout][treatment]}
            index={index}
          />
        </View>
      ))
    )}
  </View>
)

function ArrangedCover({
  albumId,
  treatment,
  all,
  index,
}: {
  albumId: string | undefined
  treatment: Collage
  all: Slots
  index: number
}) {
  // The same size as the box around it, so the cover fills its slot exactly.
  const [, size] = all[index]!
  if (treatment === 'mosaic') return <FramedCover albumId={albumId} size={size} />
  if (treatment === 'cluster') return <PlainCover albumId={albumId} size={size} hasShadow />
  const cutouts = cascadeCutouts(all, index)
  const cover = <PlainCover albumId={albumId} size={size} />
  // The front cover has nothing before it and needs no clip.
  if (cutouts.length === 0) return cover
  // The first step below is the whole cover and the rest are holes in it. A hole may reach beyond
  // the cover's edge.
  const holes = cutouts.map(({ x, y, size: length }): PathStep => ['rectangle', x, y, length, length])
  return <Clip shape={{ steps: [['rectangle', 0, 0, size, size], ...holes], hasHoles: true }}>{cover}</Clip>
}

function PlainCover({
  albumId,
  size,
  hasShadow = false,
}: {
  albumId: string | undefined
  size: number
  hasShadow?: boolean
}) {
  return (
    <View style={[{ width: size, height: size, overflow: 'hidden' }, hasShadow && { boxShadow: shadow }]}>
      {albumId === undefined ? (
        <PlaceholderCover size={size} />
      ) : (
        <AlbumImage albumId={albumId} size={size} placeholderCacheUse="forceAnyPlaceholder" />
      )}
    </View>
  )
}

const PlaceholderCover = ({ size }: { size: number }) => (
  <View
    style={[
      centred,
      { width: size, height: size, borderWidth: 2, borderColor: `${blue}cc`, backgroundColor: `${blue}33` },
    ]}
  >
    <View
      style={{ width: 0.4 * size, height: 0.4 * size, borderRadius: '50%', backgroundColor: `${blue}33` }}
    />
  </View>
)

/** Its two frames reach beyond its place. */
function FramedCover({ albumId, size }: { albumId: string | undefined; size: number }) {
  // Centred on the cover but taken out of the flow, so a frame doesn't push the cover aside. At a
  // size of 88.9 the outer one is about 100 long and starts at -5.55. Only this one, with the
  // border of 8, casts a shadow.
  const frame = (ratio: number, borderWidth: number, borderColor: string, children: ReactNode) => {
    const length = ratio * size
    return (
      <View
        style={[
          centred,
          { position: 'absolute', left: (size - length) / 2, top: (size - length) / 2 },
          { width: length, height: length, borderWidth, borderColor },
          borderWidth === 8 && { boxShadow: shadow },
        ]}
      >
        {children}
      </View>
    )
  }
  // Painted from the largest to the smallest, with the cover last, so that it lies on top of both
  // frames.
  return (
    <View style={{ width: size, height: size }}>
      {frame(1.12486, 8, `${blue}cc`, null)}
      {frame(1.03712, 4, '#00000080', null)}
      <PlainCover albumId={albumId} size={size} hasShadow />
    </View>
  )
}

// — A new release: its cover before a fan of frames —

interface Frame {
  angle: number
  /** Sideways, from the middle of the cover. */
  offset: Record<DailyPicksCardLayout, number>
  /**
   * Side of the frame as a multiple of the cover's: 1.2064 of 166.6 is about 201.
   */
  ratio: number
  opacity: number
}

/**
 * Later frames lie over earlier ones, so the small and most opaque one comes last. In the compact
 * layout the offsets are all 0, and only the angle makes the second frame stick out.
 */
const frames: readonly Frame[] = [
  { angle: 0, offset: { compact: 0, wide: 0 }, ratio: 1.2064, opacity: 0.6 },
  { angle: -6.804, offset: { compact: 0, wide: 39.5 }, ratio: 1.2064, opacity: 0.4 },
  { angle: 0, offset: { compact: 0, wide: 0 }, ratio: 1.0551, opacity: 0.8 },
]

/**
 * x and y shift the middle of the cover from the middle of the art area. In the wide layout it
 * moves 126.5 to the right, away from the text.
 */
const fans = {
  compact: { size: 166.6, x: 0, y: 0 },
  wide: { size: 267.95, x: 126.5, y: 2.2 },
} as const

function SingleCover({ albumId, layout }: { albumId: string | undefined; layout: DailyPicksCardLayout }) {
  const { size, x, y } = fans[layout]
  const { width, height } = artAreas[layout]
  // Both the frames and the cover are placed by their middle, so squares of different lengths stay
  // concentric unless an offset moves them sideways.
  const squareOf = (length: number, offset = 0) =>
    boxOf([width / 2 + x + offset - length / 2, length, height / 2 + y - length / 2])
  // The keys need both the angle and the ratio, as two frames share the angle 0 and two share the
  // ratio 1.2064.
  return (
    <>
      {frames.map(({ angle, offset, ratio, opacity }) => (
        <View
          key={`${angle} ${ratio}`}
          style={[
            squareOf(ratio * size, offset[layout]),
            { backgroundColor: blue, opacity, transform: [{ rotate: angle }] },
            layout === 'wide' && { mixBlendMode: 'multiply' },
          ]}
        />
      ))}
      <View style={squareOf(size)}>
        <PlainCover albumId={albumId} size={size} hasShadow />
      </View>
    </>
  )
}
