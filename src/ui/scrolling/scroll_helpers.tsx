import { type ReactNode, useEffect } from 'react'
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
