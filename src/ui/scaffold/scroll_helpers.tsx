import { type ReactNode, useEffect } from 'react'
import { unawaited } from '#common/failures.ts'
import { useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Resizing } from '#toolkit/views/resizing.ts'
import type { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import type { StyleProp } from '#toolkit/views/style.ts'

/** An item of a row that scrolls sideways: the selected one moves into the middle. */
export function SelectedItemScrollToWrapper({
  isSelected,
  children,
}: {
  isSelected: boolean
  children?: ReactNode
}) {
  const context = useViewContext()
  const motion = useThemeMotion('fastAutoScrollToPosition')
  // biome-ignore lint/correctness/useExhaustiveDependencies: only a selection moves it
  useEffect(() => {
    const show = () => unawaited(context.bringIntoView({ at: 0.5, ...motion }), 'showing what is selected')
    if (isSelected) context.afterFrame(show)
  }, [isSelected])
  return <View ref={context.ref}>{children}</View>
}

export interface EdgeScrollOffVisibilityProps {
  /** Of the scroller that it goes with. */
  controller: ScrollHandle
  /** After so many pixels nothing of it is left. */
  distance: number
  /** So much of its height is still there when it has faded away. */
  fadeThreshold?: number
  style?: StyleProp
  children?: ReactNode
}

/** Folds upwards and fades while a page scrolls away from its top. */
export const EdgeScrollOffVisibility = ({
  controller: { id },
  distance,
  fadeThreshold = 0.5,
  style,
  children,
}: EdgeScrollOffVisibilityProps) => (
  <View scrollProgress={{ by: id, from: distance, to: 0, without: 1 }} style={style}>
    <Resizing unfolds="height" anchor="bottomStart">
      <View
        scrollProgress={{ by: id, from: distance * (1 - fadeThreshold), to: 0, without: 1 }}
        style={{ opacity: { from: 0, to: 1 } }}
      >
        {children}
      </View>
    </Resizing>
  </View>
)
