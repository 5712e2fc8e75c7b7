import { type ReactNode, useEffect, useState } from 'react'
import { clock } from '#common/clock.ts'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { useTextDirection } from '#src/ui/layout/text_direction.tsx'
import type { ScrollProgress } from '#toolkit/motion.ts'
import { View } from '#toolkit/views/basic.ts'
import type { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import type { StyleProp } from '#toolkit/views/style.ts'
import { DailyPicksCopy } from './daily_picks_copy.ts'

/** On phones a card has its text below the covers; on wide screens beside them. */
export type DailyPicksCardLayout = 'compact' | 'wide'

/** How wide and high the part of a card with the covers is drawn. */
export const artAreas = {
  compact: { width: 343, height: 222 },
  wide: { width: 664, height: 360 },
} as const satisfies Record<DailyPicksCardLayout, object>

export const compactCardHeight = 433

// — The date —

export interface DailyPicksDateLabelProps {
  /** ISO 8601. Without it the label is that of today, also after midnight. */
  date: string | undefined
  color?: string
  colorId?: string
}

export function DailyPicksDateLabel({ date, ...colors }: DailyPicksDateLabelProps) {
  const [, setLabel] = useState('')
  useEffect(() => {
    const timer = clock.every(60_000, () => setLabel(DailyPicksCopy.labelFor(date)))
    return () => timer.cancel()
  }, [date])
  return (
    <BodyText {...colors} bodyTextType="bodyText3" highlightValue>
      {DailyPicksCopy.labelFor(date)}
    </BodyText>
  )
}

// — Fading with the pages —

/** The pager whose pages bring things with them. */
export interface FollowedPager {
  readonly handle: ScrollHandle
  /** Of its width that a page takes. */
  readonly pageFraction: number
}

export interface DailyPicksSwipeFadeProps {
  /** None: it is simply there. */
  pager: FollowedPager | undefined
  /** Of the page that it belongs to. */
  index: number
  /** Given, the last one is seen whole when the pager is at its end, though that is before the last page. */
  itemCount?: number
  /** So many pixels it moves from one page to the next. */
  slideDistance?: number
  style?: StyleProp
  children?: ReactNode
}

/** Is seen as far as its page is at the front. */
export function DailyPicksSwipeFade({
  pager,
  index,
  itemCount = 0,
  slideDistance = 0,
  style,
  children,
}: DailyPicksSwipeFadeProps) {
  const way = useTextDirection() === 'ltr' ? slideDistance : -slideDistance
  if (!pager) return <View style={style}>{children}</View>
  const end = itemCount - 1 / pager.pageFraction
  const placeOf = (page: number) =>
    itemCount > 1 && page === itemCount - 1 && end > itemCount - 2 ? Math.min(end, page) : page
  const between = (from: number, to: number): ScrollProgress => ({
    by: pager.handle.id,
    inPages: true,
    from: placeOf(from),
    to: placeOf(to),
  })
  return (
    <View
      scrollProgress={index > 0 ? between(index - 1, index) : undefined}
      style={[
        style,
        index > 0 && {
          opacity: { from: 0, to: 1 },
          transform: [{ translateX: { from: way, to: 0 } }],
        },
      ]}
    >
      <View
        scrollProgress={between(index, index + 1)}
        style={{
          flexGrow: 1,
          opacity: { from: 1, to: 0 },
          transform: [{ translateX: { from: 0, to: -way } }],
        }}
      >
        {children}
      </View>
    </View>
  )
}
