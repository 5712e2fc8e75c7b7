import { type ReactNode, useState } from 'react'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import type { Along, PathStep } from '#toolkit/drawing.ts'
import { View } from '#toolkit/views/basic.ts'
import { Drawing } from '#toolkit/views/drawing.ts'

export type TooltipBubbleNipLocation = 'top' | 'bottom'

export interface TooltipBubbleNip {
  location: TooltipBubbleNipLocation
  halfWidth?: number
  /** Of its tip, from the middle of the bubble. */
  offset?: number
}

const nipHeight = 7

/** A pill with a small triangle at its upper or lower edge. That stands on the straight part, wherever its tip is. */
export function bubbleSteps(
  { width, height }: { width: number; height: number },
  { location, halfWidth = 10, offset = 0 }: TooltipBubbleNip,
): PathStep[] {
  const radius = Math.min(width, height - 2 * nipHeight) / 2
  const limit = Math.max(0, width / 2 - halfWidth - radius)
  const base = Math.max(-limit, Math.min(offset, limit))
  const [edge, tip]: Along[] =
    location === 'top'
      ? [nipHeight, 0]
      : [
          [1, -nipHeight],
          [1, 0],
        ]
  return [
    ['rectangle', 0, nipHeight, [1, 0], [1, -2 * nipHeight], radius],
    ['line', [0.5, base - halfWidth], edge!, [0.5, offset], tip!, [0.5, base + halfWidth], edge!],
    ['close'],
  ]
}

export interface TooltipBubbleProps {
  colorId: string
  nip: TooltipBubbleNip
  children?: ReactNode
}

/** Says something about a point near it. */
export function TooltipBubble({ colorId, nip, children }: TooltipBubbleProps) {
  const [size, setSize] = useState<{ width: number; height: number }>()
  const fill = useThemeColor(colorId) ?? '#000000'
  return (
    <View onLayout={setSize} style={{ padding: 12 }}>
      {size && (
        <Drawing
          marks={[{ steps: bubbleSteps(size, nip), fill }]}
          style={{ position: 'absolute', top: 0, bottom: 0, start: 0, end: 0 }}
        />
      )}
      {children}
    </View>
  )
}
