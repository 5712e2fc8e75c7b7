import { type ReactNode, useEffect, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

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
  /** 0 while it is whole, and 1 when it has gone. It is that of the header or scroller around unless told otherwise. */
  progress?: number
  /** So much of its height is still there when it has faded away. */
  fadeThreshold?: number
  children?: ReactNode
}

/** Folds upwards and fades while a page scrolls it off its edge. */
export function EdgeScrollOffVisibility({
  progress,
  fadeThreshold = 0.5,
  children,
}: EdgeScrollOffVisibilityProps) {
  const [height, setHeight] = useState<number>()
  return (
    <View
      style={[
        { overflow: 'hidden', justifyContent: 'flex-end', progress },
        { opacity: { from: 1, to: fadeThreshold / (fadeThreshold - 1) } },
        height !== undefined && { height: { from: height, to: 0 } },
      ]}
    >
      <View onLayout={box => setHeight(box.height)}>{children}</View>
    </View>
  )
}
