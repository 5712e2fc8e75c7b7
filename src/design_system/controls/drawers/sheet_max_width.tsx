import type { ReactNode } from 'react'
import { inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

/** How wide sheets may be on a wide screen, and none on all others. The root view gives it, above all routes. */
export const sheetMaxWidthKey = inheritedKey<number | undefined>('sheet max width')

/** Whether the screen is a wide one for what rises over it. */
export const isWideIn = (context: ViewContext): boolean => context.read(sheetMaxWidthKey) !== undefined

/** The same, for views that follow it. */
export const useIsWide = (): boolean => useInherited(sheetMaxWidthKey) !== undefined

/** On screens that aren't wide, held sideways. */
const usualWidth = 640

export const useSheetWidth = (): number => useInherited(sheetMaxWidthKey) ?? usualWidth

/** For sheets whose content sits in a `SheetMaxWidthBox`, and those that fill the screen. */
export const asWideAsScreen = { maxWidth: '100%' } as const

/** For sheets of one piece: they fill the screen, and on a wide one are as wide as sheets may be. */
export const sheetWidthIn = (context: ViewContext) =>
  ({ maxWidth: context.read(sheetMaxWidthKey) ?? '100%' }) as const

/** Holds a sheet's content at the bottom, no wider than sheets may be. */
export function SheetMaxWidthBox({ children }: { children?: ReactNode }) {
  const maxWidth = useSheetWidth()
  return <View style={{ flex: 1, width: '100%', maxWidth, alignSelf: 'center' }}>{children}</View>
}
