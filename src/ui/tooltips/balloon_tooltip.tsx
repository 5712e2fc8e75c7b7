import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { clock } from '#common/clock.ts'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { scrollChangesKey } from '#src/ui/scrolling/scroll_change_notifier.tsx'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import type { TreeElement } from '#toolkit/tree/tree_element.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Balloon } from '#toolkit/views/balloon.tsx'
import { View } from '#toolkit/views/basic.ts'
import { useSeen } from '#toolkit/views/seen.tsx'
import { TouchArea } from '#toolkit/views/touch_area.ts'
import { BalloonTooltipTiming } from './balloon_tooltip_timing.ts'

/** Of the texts in a balloon. */
export const defaultTooltipForegroundColorId = colorIds.white

/** Hides the tooltips that it is given to. */
export class BalloonTooltipController extends ChangeNotifier {
  hide(): void {
    this.notifyListeners()
  }
}

export interface BaseBalloonTooltipProps {
  /** From when the control is there to when the balloon opens, in milliseconds. */
  delay?: number
  /** `close` closes the balloon until it is asked for again. */
  content: (close: () => void) => ReactNode
  /** Contents with another key fade into each other. */
  contentKey?: string
  /** Asked each time before it opens. */
  shouldShow: () => boolean
  controller?: BalloonTooltipController
  /** A person has closed it by its button. */
  onClose?: () => void
  /** Keeps the content clear of that button. */
  hasEndMargin?: boolean
  /** How far below the middle of the control the balloon's arrow ends. */
  arrowTipDistance?: number
  /** Of the bars at the foot of the screen, which would cover the balloon. */
  footHeight?: number
  /** What it points at. */
  children?: ReactNode
}

/** Teaches about a control by a balloon below it. It steps aside for whatever else happens, and goes with the page. */
export function BaseBalloonTooltip({
  delay = 0,
  controller,
  arrowTipDistance = 17,
  footHeight = 0,
  children,
  ...content
}: BaseBalloonTooltipProps) {
  const context = useViewContext()
  const backgroundColor = useThemeColor(colorIds.action) ?? '#ffffff'
  const latest = useRef({ content, backgroundColor, arrowTipDistance, footHeight, height: 0 })
  Object.assign(latest.current, { content, backgroundColor, arrowTipDistance, footHeight })
  const [{ timing, balloon }] = useState(() => {
    let made: Balloon | undefined
    const open = () => {
      const { backgroundColor, arrowTipDistance, height } = latest.current
      const close = () => {
        timing.hide()
        latest.current.content.onClose?.()
      }
      made = new Balloon({
        build: () => <Content {...latest.current.content} onHide={() => timing.hide()} onClose={close} />,
        footHeight: () => latest.current.footHeight,
        onEscape: close,
        style: { borderRadius: 4, backgroundColor, boxShadow: '0 0 8px 2px #00000040' },
        arrow: { color: backgroundColor, length: 7, width: 12, distance: arrowTipDistance - height / 2 },
      })
      made.open(context)
    }
    const balloon = {
      get isOpen() {
        return made?.isOpen ?? false
      },
      open,
      close: () => made?.close(),
      rebuild: () => made?.rebuild(),
    }
    const timing = new BalloonTooltipTiming(balloon, () => latest.current.content.shouldShow())
    return { timing, balloon }
  })

  // biome-ignore lint/correctness/useExhaustiveDependencies: it opens by itself only once
  useEffect(() => {
    const timer = clock.after(delay, () => timing.show())
    return () => {
      timer.cancel()
      timing.hide()
    }
  }, [timing])
  useEffect(() => {
    const hide = () => timing.hide()
    controller?.addListener(hide)
    return () => controller?.removeListener(hide)
  }, [timing, controller])
  const isPageSeen = useSeen()
  useLayoutEffect(() => timing.changed({ isPageSeen }), [timing, isPageSeen])
  const scrollChanges = useInherited(scrollChangesKey)
  useEffect(() => {
    const subscription = scrollChanges?.subscribe(({ change, context: { element } }) => {
      if (change === 'extents' || !isWithin(context.element, element)) return
      timing.changed({ isScrolling: change !== 'end' })
    })
    return () => subscription?.unsubscribe()
  }, [timing, scrollChanges, context])
  useEffect(() => balloon.rebuild())

  return (
    <TouchArea
      ref={context.ref}
      onTap={() => timing.show()}
      onVisible={visiblePart => timing.changed({ visiblePart })}
      onLayout={({ height }) => {
        latest.current.height = height
      }}
    >
      {children}
    </TouchArea>
  )
}

function isWithin(element: TreeElement | undefined, outer: TreeElement | undefined): boolean {
  for (let each = element; each; each = each.parent) if (each === outer) return true
  return false
}

type ContentProps = Pick<BaseBalloonTooltipProps, 'content' | 'contentKey' | 'onClose' | 'hasEndMargin'>

function Content({
  content,
  contentKey = 'content',
  onClose,
  hasEndMargin,
  onHide,
}: ContentProps & { onHide: () => void }) {
  const s = useS()
  return (
    <View accessibilityRole="alert" style={{ padding: 12 }}>
      <AnimatedContentSwapper>
        <View key={contentKey} style={{ paddingEnd: hasEndMargin ? 20 : 0 }}>
          {content(onHide)}
        </View>
      </AnimatedContentSwapper>
      <InteractiveIcon
        icon="close"
        size={30}
        defaultColorId={defaultTooltipForegroundColorId}
        automationId="tooltip_close"
        accessibilityLabel={s.close}
        onTap={onClose}
        style={{ position: 'absolute', top: 5.5, end: 5.5 }}
      />
    </View>
  )
}
