import type { ReactNode } from 'react'
import { fade, type Transition } from '../transitions.ts'
import type { ViewContext } from '../tree/view_context.ts'
import { type ElementProps, element } from './basic.ts'
import { carryFrom } from './carried.tsx'
import { type Barrier, Route } from './route.ts'

export interface DialogOptions {
  /** Dims what lies beneath, and a tap there closes the dialog, unless told otherwise. */
  barrier?: Barrier
  /** Names the dialog to a screen reader, where its own heading doesn't. */
  label?: string
  transition?: Transition
}

/** The window without its insets; what is in it stands in the middle. */
const DialogPlace = element<ElementProps & { children?: ReactNode }>('dialog_place')

export const dimmed = 'rgba(0, 0, 0, 0.54)'

/**
 * Opens a dialog above everything on the outermost navigator, with the opener's theme. Settles with the value that it
 * is closed with, or none; at once when there is no navigator. It stands in
 * the middle, clear of the window's insets, as large as its content.
 */
export function showDialog<T>(
  context: ViewContext,
  build: (route: Route<T>) => ReactNode,
  { barrier, label = '', transition = fade }: DialogOptions = {},
): Promise<T | undefined> {
  const carry = carryFrom(context)
  const route = new Route<T>({
    build: route => <DialogPlace pointerEvents="box-none">{carry(build(route))}</DialogPlace>,
    isOpaque: false,
    transition,
    barrier: { color: dimmed, isDismissible: true, ...barrier },
    dialogLabel: label,
  })
  return context.navigator?.root.push(route) ?? Promise.resolve(undefined)
}
