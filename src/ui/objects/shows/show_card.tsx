import type { ReactNode } from 'react'
import { View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import { fill } from '#toolkit/views/style.ts'
import { Cover } from '../albums/album_image.tsx'

const blurred = 24
const beyond = { position: 'absolute', top: -blurred, start: -blurred } as const

export interface ShowCardProps {
  imageUri: string | undefined
  /** Of the square; without it the card is as large as there is room. */
  size?: number
  /** Such as badges, near the lower corner. */
  overlay?: ReactNode
}

/** The picture of a live show: its cover before a blurred one, on a card with a notch like that of a ticket. */
export function ShowCard({ size, ...props }: ShowCardProps) {
  if (size !== undefined) return <Card {...props} width={size} height={size} />
  return (
    <Measured style={fill}>
      {({ width, height }) => (
        <Card
          {...props}
          width={Number.isFinite(width) ? width : usualSize}
          height={Number.isFinite(height) ? height : usualSize}
        />
      )}
    </Measured>
  )
}
const usualSize = 150

function Card({ imageUri, overlay, width, height }: ShowCardProps & { width: number; height: number }) {
  const notch = width / 8
  const inset = height * 0.2
  const side = height - 2 * inset
  return (
    <View
      style={{
        width,
        height,
        overflow: 'hidden',
        maskImage: `radial-gradient(circle at 100% 50%, transparent ${notch - 0.5}px, black ${notch}px)`,
      }}
    >
      {/* It reaches beyond the card, where the blur would let the page shine through. */}
      <View style={[beyond, { filter: 'blur(12px) brightness(0.4)' }]}>
        <Cover uri={imageUri} size={Math.max(width, height) + 2 * blurred} />
      </View>
      <View
        style={{ position: 'absolute', top: inset, start: (width - side) / 2, width: side, height: side }}
      >
        <Cover uri={imageUri} size={side} />
      </View>
      {overlay && (
        <View style={{ position: 'absolute', start: height * 0.08, bottom: height * 0.08 }}>{overlay}</View>
      )}
    </View>
  )
}
