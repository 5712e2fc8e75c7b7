import type { ReactNode } from 'react'
import { View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import { fill } from '#toolkit/views/style.ts'

/** So wide is the cover on the screen that these sizes were drawn for. */
const drawnWidth = 382

/** The place of the small picture in an area of this size; none where there is no room for one. */
export function insetPlace(width: number, height: number) {
  const side = Math.min(width, height)
  if (!(side > 0) || side === Infinity) return undefined
  const margin = (side * 8) / drawnWidth
  return {
    size: (side * 64) / drawnWidth,
    right: (width - side) / 2 - margin,
    bottom: (height - side) / 2 - margin,
  }
}

/** The picture of a disc over the corner of its album's cover, beyond which it reaches a little. */
export function DiscCoverInset({ cover, inset }: { cover: ReactNode; inset?: ReactNode }) {
  return (
    <Measured style={{ flex: 1 }}>
      {({ width, height }) => {
        const place = inset ? insetPlace(width, height) : undefined
        return (
          <>
            <View style={fill}>{cover}</View>
            {place && (
              <View
                style={{
                  position: 'absolute',
                  width: place.size,
                  height: place.size,
                  right: place.right,
                  bottom: place.bottom,
                }}
              >
                {inset}
              </View>
            )}
          </>
        )
      }}
    </Measured>
  )
}

/** Sets the small picture off the cover. */
DiscCoverInset.framed = (image: ReactNode) => (
  <View style={{ flex: 1, boxShadow: '0 2px 8px 1px rgba(0, 0, 0, 0.15)' }}>{image}</View>
)
