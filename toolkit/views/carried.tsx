import type { ReactNode } from 'react'
import { Inherited, type InheritedKey } from '../tree/inherited.tsx'
import type { ViewContext } from '../tree/view_context.ts'

const carriedKeys = new Set<InheritedKey<unknown>>()

/**
 * Lets values of this kind go along with the dialogs, sheets, menus and floating entries that are opened below them,
 * as a theme should: those stand elsewhere in the tree. Answers the key.
 */
export function carried<T>(key: InheritedKey<T>): InheritedKey<T> {
  carriedKeys.add(key as InheritedKey<unknown>)
  return key
}

/** Takes the carried values that hold at `context` now; the function it answers gives them to a view elsewhere. */
export function carryFrom(context: ViewContext): (view: ReactNode) => ReactNode {
  const values = [...carriedKeys]
    .map(key => ({ key, value: context.read(key) }))
    .filter(({ value }) => value !== undefined)
  return view => {
    for (const { key, value } of values) {
      view = (
        <Inherited of={key} value={value}>
          {view}
        </Inherited>
      )
    }
    return view
  }
}
