import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { useValue } from '#toolkit/tree/follow.ts'
import { Inherited, inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import { noneWithoutPage, type ScreenTree } from '#toolkit/tree/screen_tree.ts'
import { screenKey, useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

/** What a slide is told of the view that must be seen. */
interface Clearance {
  attach(target: ViewContext): () => void
  measure(): void
}
const clearanceKey = inheritedKey<Clearance>('keyboard clearance')

/** Between the target and the keyboard. */
const gap = 24

/** How far the content must be above its place now. */
async function slideBy(
  tree: ScreenTree,
  slide: ViewContext,
  content: ViewContext,
  target: ViewContext | undefined,
): Promise<number> {
  const { height = 0, keyboardInset = 0 } = tree.window.value ?? {}
  if (keyboardInset === 0 || !target) return 0
  const elements = [slide, content, target].flatMap(({ element }) => element ?? [])
  const [outer, inner, seen] = (await tree.places(elements).catch(noneWithoutPage)) ?? []
  if (!outer || !inner || !seen) return 0
  // While the content is on its way, all that is in it is.
  const bottom = outer.box.y + seen.box.y + seen.box.height - inner.box.y
  return Math.max(0, bottom + gap - (height - keyboardInset))
}

/** Slides its content up by as much as the keyboard would cover of the `KeyboardClearanceTarget` in it. */
export function KeyboardClearanceSlide({ children }: { children?: ReactNode }) {
  const slide = useViewContext()
  const content = useViewContext()
  const tree = useInherited(screenKey)!
  const { height = 0, keyboardInset = 0 } = useValue(tree.window) ?? {}
  const motion = useThemeMotion('generalWidgetStateTransition')
  const [offset, setOffset] = useState(0)
  const target = useRef<ViewContext>(undefined)
  const [clearance] = useState((): Clearance => {
    const measure = () => unawaited(slideBy(tree, slide, content, target.current).then(set), 'measuring')
    const set = (needed: number) =>
      setOffset(current => (Math.abs(needed - current) < 0.5 ? current : needed))
    const attach = (next: ViewContext) => {
      target.current = next
      measure()
      return () => {
        if (target.current !== next) return
        target.current = undefined
        measure()
      }
    }
    return { attach, measure }
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: the keyboard and the window move the limit
  useEffect(() => clearance.measure(), [clearance, height, keyboardInset])
  return (
    <Inherited of={clearanceKey} value={clearance}>
      <View ref={slide.ref} style={{ flex: 1, overflow: 'hidden' }}>
        <View ref={content.ref} motion={motion} style={{ flex: 1, transform: [{ translateY: -offset }] }}>
          {children}
        </View>
      </View>
    </Inherited>
  )
}

/** Marks what the keyboard must leave free of all that is in the slide around it. */
export function KeyboardClearanceTarget({ children }: { children?: ReactNode }) {
  const context = useViewContext()
  const clearance = useInherited(clearanceKey)
  useLayoutEffect(() => clearance?.attach(context), [clearance, context])
  return (
    <View ref={context.ref} onLayout={() => clearance?.measure()}>
      {children}
    </View>
  )
}
