import type { ReactNode } from 'react'
import {
  Inherited,
  type InheritedKey,
  inheritedKey,
  OpenedFrom,
  type Scope,
  useScope,
} from '../tree/inherited.tsx'
import type { ViewContext } from '../tree/view_context.ts'

/**
 * Lets values of this kind go along with the dialogs, sheets, menus and floating entries that are opened below them,
 * as a theme should: those stand elsewhere in the tree.
 */
export const carried = <T,>(key: InheritedKey<T>): InheritedKey<T> => ({ ...key, isCarried: true })

const outsideKey = inheritedKey<Scope | undefined>('outside of what has its own look')

/** For a part of a page with a theme of its own: what is opened there gets the carried values that hold around it. */
export const OpensOutside = ({ children }: { children?: ReactNode }) => (
  <Inherited of={outsideKey} value={useScope()}>
    {children}
  </Inherited>
)

/** Gives a view elsewhere the carried values that hold at `context`, and what becomes of them. */
export function carryFrom(context: ViewContext): (view: ReactNode) => ReactNode {
  const opener = context.read(outsideKey) ?? context.scope
  return view => <OpenedFrom opener={opener}>{view}</OpenedFrom>
}
