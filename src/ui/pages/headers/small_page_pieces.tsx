/*
 * Holds small, independent parts for pages: a scroller with its own accent, a drawer adjustment
 * for the keyboard, a back button and a round cut-out. The first puts its accent around both
 * header and content, so the header picks it up by inheritance. The drawer adjustment is the only
 * one that acts after rendering: it measures its content and moves the drawer it was given.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { FeatureSettingsPageBackgroundAccentContentGenerator } from '#src/ui/backgrounds/background_accent.tsx'
import { pageAccentKey } from '#src/ui/pages/base_page.tsx'
import { StandardScrollViewPageBody } from '#src/ui/pages/page_body.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import type { SheetHandle } from '#toolkit/views/sheet.tsx'
import { StandardAppBarHeaderSliver, type StandardAppBarHeaderSliverProps } from './page_headers.tsx'

/** The scroller of a page with the settings of one feature. */
export function FeatureSettingsPageScrollContainer({
  children,
  ...header
}: StandardAppBarHeaderSliverProps & { children?: ReactNode }) {
  // Kept in state so that renders share one generator and the inherited value does not change.
  const [accent] = useState(() => new FeatureSettingsPageBackgroundAccentContentGenerator())
  return (
    <Inherited of={pageAccentKey} value={accent}>
      <StandardScrollViewPageBody header={<StandardAppBarHeaderSliver {...header} />}>
        {children}
      </StandardScrollViewPageBody>
    </Inherited>
  )
}

/** In a drawer: raises the drawer by as much as the keyboard would cover of what is in it. */
export function DrawerItemInsetVisibilityAdjustment({
  drawer,
  children,
}: {
  drawer: SheetHandle | undefined
  children?: ReactNode
}) {
  const context = useViewContext()
  const { height = 0, keyboardInset = 0 } = useWindow() ?? {}
  useEffect(() => {
    // Nothing happens when the keyboard goes away: the drawer is not lowered again here.
    if (!drawer?.isAttached || keyboardInset === 0) return
    const raise = async () => {
      const rect = await context.rect()
      const { height: drawerHeight, fraction } = drawer
      // A missing rectangle, or a height or fraction of 0, leaves nothing to scale from.
      if (!rect || !drawerHeight || !fraction) return
      const bottom = rect.y + rect.height
      // In a window 800 high with a keyboard of 300, content ending at 700 is covered by 200. A
      // drawer 400 high at fraction 0.5 then goes to 0.5 × 1.5 = 0.75.
      const overlap = keyboardInset - (height - bottom)
      if (bottom <= height && overlap > 0) drawer.jumpTo(fraction * (1 + overlap / drawerHeight))
    }
    // Waits for the frame, so that the rectangle is measured after layout.
    context.afterFrame(() => unawaited(raise(), 'raising a drawer above the keyboard'))
  }, [context, drawer, height, keyboardInset])
  return <View ref={context.ref}>{children}</View>
}

export const BackArrow = ({ onTap }: { onTap: () => void }) => (
  <InteractiveIcon
    icon="back"
    defaultColorId={colorIds.objectIcon}
    accessibilityLabel={useS().back}
    hitAreaPadding={{ paddingEnd: 6 }}
    onTap={onTap}
    style={{ marginStart: -5 }}
  />
)

export interface CenterCircleClipperProps {
  diameter: number
  /** Of the hole, in pixels from the top left; in the middle unless told otherwise. */
  centerX?: number
  centerY?: number
  children?: ReactNode
}

/** Cuts a round hole into what is in it. */
export function CenterCircleClipper({ diameter, centerX, centerY, children }: CenterCircleClipperProps) {
  // Each coordinate falls back by itself: `centerX` 20 alone gives "20px 50%".
  const place = [centerX, centerY].map(length => (length === undefined ? '50%' : `${length}px`)).join(' ')
  const radius = diameter / 2
  // The mask hides what is transparent. For a diameter of 100 the hole reaches 49.5 and is opaque
  // from 50, which softens the edge.
  const maskImage = `radial-gradient(circle at ${place}, transparent ${radius - 0.5}px, #000 ${radius}px)`
  return <View style={{ maskImage }}>{children}</View>
}
