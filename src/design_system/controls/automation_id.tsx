import type { ReactNode } from 'react'
import { View } from '#toolkit/views/basic.ts'
import type { StyleProp } from '#toolkit/views/style.ts'

/*
 * Automation ids are the stable names by which tests find elements on the screen. An empty or absent one is none, and
 * then nothing below has one either.
 */

export const derivedAutomationId = (parentId: string | undefined, suffix: string): string | undefined =>
  parentId ? `${parentId}_${suffix}` : undefined

/** The id of a menu item, made of the last part of its key: "menu.addToQueue" gives "…_add_to_queue". */
export function derivedMenuItemAutomationId(
  parentId: string | undefined,
  itemKey: string,
): string | undefined {
  const suffix = itemKey
    .split('.')
    .at(-1)!
    .replace(/(?<=[a-z0-9])[A-Z]/g, letter => `_${letter}`)
    .toLowerCase()
    .replace(/[^a-z0-9_]/g, '_')
  return suffix ? derivedAutomationId(parentId, suffix) : undefined
}

/** Names what is in it, which stays as accessible as it was. Most elements can have a `testID` of their own instead. */
export function AutomationIdAnchor({
  automationId,
  style,
  children,
}: {
  automationId: string | undefined
  /** Of the view that it puts around them, where there is an id. */
  style?: StyleProp
  children?: ReactNode
}) {
  if (!automationId) return children
  return (
    <View testID={automationId} style={style}>
      {children}
    </View>
  )
}
