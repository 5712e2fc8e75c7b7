import type { ReactNode } from 'react'
import { type InheritedKey, OpenedFrom } from '../tree/inherited.tsx'
import type { ViewContext } from '../tree/view_context.ts'

/**
 * Lets values of this kind go along with the dialogs, sheets, menus and floating entries that are opened below them,
 * as a theme should: those stand elsewhere in the tree.
 */
export const carried = <T,>(key: InheritedKey<T>): InheritedKey<T> => ({ ...key, isCarried: true })

/** Gives a view elsewhere the carried values that hold at `context`, and what becomes of them. */
export function carryFrom({ scope }: ViewContext): (view: ReactNode) => ReactNode {
  return view => <OpenedFrom opener={scope}>{view}</OpenedFrom>
}
