import { type ReactNode, useEffect, useRef } from 'react'
import { ValueNotifier } from '#common/change_notifier.ts'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor, useThemeMotion } from '#src/design_system/themes/theme.tsx'
import type { Motion } from '#toolkit/motion.ts'
import { useValue } from '#toolkit/tree/follow.ts'
import { Inherited, inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { carried } from '#toolkit/views/carried.tsx'
import type { NavigatorObserver, Route } from '#toolkit/views/navigator.tsx'
import type { Color, StyleProp } from '#toolkit/views/style.ts'

/** Pages with classical music stand on a colour of their own. */
export type AppBackgroundColorType = 'standard' | 'classical'

const colorIdOf = { standard: colorIds.background, classical: colorIds.classicalBackground }

/** Which colour the application has behind its pages: the one that the topmost page wants. */
export class AppBackgroundColorChangeManager
  extends ValueNotifier<AppBackgroundColorType>
  implements NavigatorObserver
{
  readonly #wanted = new WeakMap<Route, AppBackgroundColorType>()

  constructor() {
    super('standard')
  }

  /** From the page of this route, as long as that is there. */
  request(route: Route, type: AppBackgroundColorType): void {
    this.#wanted.set(route, type)
    this.#follow(route)
  }

  readonly #follow = ({ navigator }: Route): void => {
    const page = navigator?.routes.findLast(({ isOpaque }) => isOpaque)
    if (page) this.value = this.#wanted.get(page) ?? 'standard'
  }

  readonly didPush = this.#follow
  readonly didReplace = this.#follow
  readonly didPop = (_route: Route, below: Route | undefined) => below && this.#follow(below)
  readonly didRemove = this.didPop
}

const typeKey = carried(inheritedKey<AppBackgroundColorType>('app background'))
const managerKey = inheritedKey<AppBackgroundColorChangeManager>('app background changes')

/** Gives the views below the colour behind the pages. The navigator with the pages tells `manager` of its changes. */
export function AppBackgroundColorHolder({
  manager,
  children,
}: {
  manager: AppBackgroundColorChangeManager
  children?: ReactNode
}) {
  return (
    <Inherited of={managerKey} value={manager}>
      <Inherited of={typeKey} value={useValue(manager)}>
        {children}
      </Inherited>
    </Inherited>
  )
}

export const useAppBackgroundColorType = (): AppBackgroundColorType => useInherited(typeKey) ?? 'standard'

/** The colour behind the pages, and how a view that is painted with it goes over to another one. */
export function useAppBackgroundColor(): { color: Color; motion: Motion } {
  const color = useThemeColor(colorIdOf[useAppBackgroundColorType()]) ?? '#ffffff'
  return { color, motion: useThemeMotion('slowGeneralCrossFade') }
}

/** Paints what is in it with the colour behind the pages. */
export function AppBackground({ style, children }: { style?: StyleProp; children?: ReactNode }) {
  const { color, motion } = useAppBackgroundColor()
  return (
    <View motion={motion} style={[{ flex: 1, backgroundColor: color }, style]}>
      {children}
    </View>
  )
}

/** For a page: the colour that it stands on. */
export function useBackgroundColorRequest(context: ViewContext, type: AppBackgroundColorType): void {
  const asked = useRef<AppBackgroundColorType>('standard')
  useEffect(() => {
    if (asked.current === type) return
    asked.current = type
    if (context.route) context.read(managerKey)?.request(context.route, type)
  }, [context, type])
}
