import type { ReactNode } from 'react'
import type { AnchorPoint } from '../anchor.ts'
import type { Rect } from '../protocol.ts'
import type { Transition } from '../transitions.ts'
import type { ViewContext } from '../tree/view_context.ts'
import { Anchored } from './anchored.ts'
import { Pressable, View } from './basic.ts'
import { carryFrom } from './carried.tsx'
import { Route } from './route.ts'
import { ScrollView } from './scroll_view.tsx'
import type { StyleProp } from './style.ts'

export type MenuEntry<T> =
  | {
      /** What the menu answers when this is chosen. */
      value: T
      view: ReactNode
      /** Whether it can be chosen; true unless told otherwise. */
      isActive?: boolean
      /** It is at least so high. */
      height?: number
      style?: StyleProp
      testID?: string
    }
  /** A line between entries. */
  | 'divider'

export interface MenuOptions {
  /** The rectangle in the window that it lies over; without one, that of the view of `context`, moved to `point`. */
  at?: Rect
  /** Where on that view the menu hangs; "bottomStart" unless told otherwise. */
  point?: AnchorPoint
  label?: string
  testID?: string
}

const unfold: Transition = { away: { opacity: 0, scale: 0.9 }, duration: 150, leaveDuration: 100 }

/** Where an open menu hangs, and whom it tells of the choice. */
export interface MenuFrame<T> extends MenuOptions {
  context: ViewContext
  onChoose: (value: T) => void
}

/**
 * Opens a menu on the outermost navigator, with the opener's theme, and keeps it on the screen. Settles with the value
 * of the chosen entry, or none. `build` answers a `Menu` with that frame, or a view that makes one.
 */
export function showMenu<T>(
  context: ViewContext,
  build: (frame: MenuFrame<T>) => ReactNode,
  options: MenuOptions = {},
): Promise<T | undefined> {
  const carry = carryFrom(context)
  const route = new Route<T>({
    build: route => carry(build({ ...options, context, onChoose: value => route.close(value) })),
    isOpaque: false,
    transition: unfold,
    barrier: { isDismissible: true },
  })
  return context.navigator?.root.push(route) ?? Promise.resolve(undefined)
}

interface MenuLooks {
  /** Laid over an entry while a pointer is on it, or presses it. */
  hoveredStyle?: StyleProp
  pressedStyle?: StyleProp
}

export interface MenuProps<T> extends MenuLooks {
  frame: MenuFrame<T>
  entries: readonly MenuEntry<T>[]
  style?: StyleProp
}

export function Menu<T>({ frame, entries, style, ...looks }: MenuProps<T>) {
  const { context, at, point = 'bottomStart', label = 'Menu', testID, onChoose } = frame
  return (
    <Anchored
      testID={testID}
      accessibilityRole="menu"
      accessibilityLabel={label}
      anchor={at ?? context.element?.id}
      point={point}
      margin={8}
      style={style}
    >
      <ScrollView style={{ flexShrink: 1 }}>
        {entries.map((entry, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: there are the same entries while the menu is open
          <EntryView key={index} entry={entry} looks={looks} onChoose={onChoose} />
        ))}
      </ScrollView>
    </Anchored>
  )
}

function EntryView<T>({
  entry,
  looks,
  onChoose,
}: {
  entry: MenuEntry<T>
  looks: MenuLooks
  onChoose: (value: T) => void
}) {
  if (entry === 'divider') {
    return <View style={{ height: 1, marginVertical: 8, backgroundColor: 'currentColor', opacity: 0.12 }} />
  }
  const { value, view, isActive = true, height = 48, style, testID } = entry
  return (
    <Pressable
      {...(isActive && looks)}
      testID={testID}
      accessibilityRole="menuitem"
      disabled={!isActive}
      style={[{ minHeight: height, paddingHorizontal: 16, justifyContent: 'center' }, style]}
      onPress={() => onChoose(value)}
    >
      {view}
    </Pressable>
  )
}
