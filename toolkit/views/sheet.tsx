import { type ReactNode, useLayoutEffect, useState } from 'react'
import { ChangeNotifier } from '#common/change_notifier.ts'
import type { SheetExtent } from '../sheet_extent.ts'
import { riseFromBelow, type Transition } from '../transitions.ts'
import type { TreeElement } from '../tree/tree_element.ts'
import { useViewContext, type ViewContext } from '../tree/view_context.ts'
import { type ElementProps, element, View } from './basic.ts'
import { carryFrom } from './carried.tsx'
import { dimmed } from './dialog.tsx'
import { type Barrier, Route } from './route.ts'
import type { StyleProp } from './style.ts'

interface SheetElementProps extends ElementProps {
  usesSafeArea?: boolean
  isDraggable?: boolean
  /** A person has dragged it down. */
  onDismiss?: () => void
  children?: ReactNode
}
const SheetElement = element<SheetElementProps>('sheet')

export interface SheetOptions {
  /** Shape, colour and width limits. It is as wide as those let it, centred, and as high as its content. */
  style?: StyleProp
  /** Dims what lies beneath, and a tap there closes the sheet, unless told otherwise. */
  barrier?: Barrier
  /** Keeps it clear of the status bar and the other insets of the window. */
  usesSafeArea?: boolean
  /** Whether dragging it down closes it; true unless told otherwise. */
  isDraggable?: boolean
  /** Names the sheet to a screen reader, where its own heading doesn't. */
  label?: string
  transition?: Transition
}

/**
 * Opens a sheet that rises from the bottom of the outermost navigator, with the opener's theme. Settles with the value
 * that it is closed with, or none; at once when there is no navigator.
 */
export function showSheet<T>(
  context: ViewContext,
  build: (route: Route<T>) => ReactNode,
  options: SheetOptions = {},
): Promise<T | undefined> {
  const { style, barrier, usesSafeArea, isDraggable = true, label = '', transition = riseFromBelow } = options
  const carry = carryFrom(context)
  const route = new Route<T>({
    build: route => (
      <SheetElement
        style={style}
        usesSafeArea={usesSafeArea}
        isDraggable={isDraggable}
        onDismiss={() => route.close()}
      >
        {carry(build(route))}
      </SheetElement>
    ),
    isOpaque: false,
    transition,
    barrier: { color: dimmed, isDismissible: true, ...barrier },
    dialogLabel: label,
  })
  return context.navigator?.root.push(route) ?? Promise.resolve(undefined)
}

/** Reads and moves a draggable sheet. It serves one sheet at a time, and tells of each change of its extent. */
export class SheetHandle extends ChangeNotifier {
  #element: TreeElement | undefined
  #extent: SheetExtent | undefined

  /** Whether there is a sheet, and it has been laid out. */
  get isAttached(): boolean {
    return this.#extent !== undefined
  }

  /** In pixels; none while it isn't attached. */
  get height(): number | undefined {
    return this.#extent?.height
  }

  /** Of the room that the sheet has; none while it isn't attached. */
  get fraction(): number | undefined {
    return this.#extent?.fraction
  }

  /** Goes there at once, within the sheet's limits. */
  jumpTo(fraction: number): void {
    this.#element?.command('jumpTo', fraction)
  }

  /** Called by the sheet. */
  follow(element: TreeElement | undefined, extent: SheetExtent | undefined): void {
    this.#element = element
    this.#extent = extent
    this.notifyListeners()
  }
}

interface DraggableSheetElementProps extends ElementProps {
  first: number | 'content'
  least: number
  most: number
  onExtent: (extent: SheetExtent) => void
  onDismiss: () => void
  children?: ReactNode
}
const DraggableSheetElement = element<DraggableSheetElementProps>('draggable_sheet')

export interface DraggableSheetProps {
  /**
   * Fractions of the room's height. While nobody has moved it, it follows a new first size, or the height of its content,
   * which may then shrink but have no `flex`.
   */
  first: number | 'content'
  least: number
  most: number
  handle?: SheetHandle
  /** Of the part that is seen. */
  style?: StyleProp
  testID?: string
  children?: ReactNode
}

/**
 * Fills the room that it is given, and shows its content at the bottom of it, as high as a person drags it. Scrollers
 * inside hand their drags over: the sheet grows before they scroll on, and shrinks once they are back at their start.
 * Dragged to its least size, it closes the route around it.
 */
export function DraggableSheet({ handle, style, testID, children, ...limits }: DraggableSheetProps) {
  const context = useViewContext()
  const [own] = useState(() => {
    const kept: { extent?: SheetExtent } = {}
    const ref = (element: TreeElement | null) => {
      context.ref(element)
      if (element) element.remember = () => kept
    }
    return { kept, ref }
  })
  useLayoutEffect(() => {
    handle?.follow(context.element, own.kept.extent)
    return () => handle?.follow(undefined, undefined)
  }, [handle, context, own])
  return (
    <DraggableSheetElement
      {...limits}
      ref={own.ref}
      onExtent={extent => {
        own.kept.extent = extent
        handle?.follow(context.element, extent)
      }}
      onDismiss={() => context.route?.close()}
    >
      <View testID={testID} style={[{ overflow: 'hidden' }, style]}>
        {children}
      </View>
    </DraggableSheetElement>
  )
}
