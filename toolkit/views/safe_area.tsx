import type { ReactNode } from 'react'
import { isEqual } from '#common/equality.ts'
import type { WindowFacts } from '../protocol.ts'
import { useListenable } from '../tree/follow.ts'
import { Inherited, inheritedKey, useInherited } from '../tree/inherited.tsx'
import { screenKey } from '../tree/view_context.ts'
import { type ElementProps, View } from './basic.ts'

type Insets = WindowFacts['insets']
export type Side = keyof Insets

const allSides: readonly Side[] = ['top', 'right', 'bottom', 'left']

/** What of the window's insets is left for the views below, after those above have kept clear of them. */
export const insetsKey = inheritedKey<Insets>('insets', isEqual)

export function useInsets(): Insets {
  const window = useInherited(screenKey)?.window
  useListenable(window)
  return useInherited(insetsKey) ?? window?.value?.insets ?? { top: 0, right: 0, bottom: 0, left: 0 }
}

/** The views below don't keep clear of these sides any more. */
function WithoutInsets({ sides, children }: { sides: readonly Side[]; children?: ReactNode }) {
  const left = { ...useInsets() }
  for (const side of sides) left[side] = 0
  return (
    <Inherited of={insetsKey} value={left}>
      {children}
    </Inherited>
  )
}

export interface SafeAreaProps extends ElementProps {
  /** All unless told otherwise. */
  sides?: readonly Side[]
  children?: ReactNode
}

/** Keeps its content clear of the status bar, a notch and whatever else the phone lays over its window. */
export function SafeArea({ sides = allSides, style, children, ...props }: SafeAreaProps) {
  const insets = useInsets()
  const on = (side: Side) => (sides.includes(side) ? insets[side] : 0)
  const padding = {
    paddingTop: on('top'),
    paddingRight: on('right'),
    paddingBottom: on('bottom'),
    paddingLeft: on('left'),
  }
  return (
    <View {...props} style={[style, padding]}>
      <WithoutInsets sides={sides}>{children}</WithoutInsets>
    </View>
  )
}
