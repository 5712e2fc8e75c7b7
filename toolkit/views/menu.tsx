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
  style?: StyleProp
  /** Laid over an entry while a pointer is on it, or presses it. */
  hoveredStyle?: StyleProp
  pressedStyle?: StyleProp
  label?: string
  testID?: string
}

const unfold: Transition = { away: { opacity: 0, scale: 0.9 }, duration: 150, leaveDuration: 100 }

/**
 * Opens a menu on the outermost navigator, with the opener's theme, and keeps it on the screen. Settles with the value
 * of the chosen entry, or none.
 */
export function showMenu<T>(
  context: ViewContext,
  entries: readonly MenuEntry<T>[],
  { at, point = 'bottomStart', hoveredStyle, pressedStyle, label = 'Menu', ...options }: MenuOptions = {},
): Promise<T | undefined> {
  const carry = carryFrom(context)
  const route = new Route<T>({
    build: route =>
      carry(
        <Anchored
          {...options}
          accessibilityRole="menu"
          accessibilityLabel={label}
          anchor={at ?? context.element?.id}
          point={point}
          margin={8}
        >
          <ScrollView style={{ flexShrink: 1 }}>
            {entries.map((entry, index) => (
              <EntryView
                // biome-ignore lint/suspicious/noArrayIndexKey: the entries stay as they are while the menu is open
                key={index}
                entry={entry}
                looks={{ hoveredStyle, pressedStyle }}
                onChoose={value => route.close(value)}
              />
            ))}
          </ScrollView>
        </Anchored>,
      ),
    isOpaque: false,
    transition: unfold,
    barrier: { isDismissible: true },
  })
  return context.navigator?.root.push(route) ?? Promise.resolve(undefined)
}

function EntryView<T>({
  entry,
  looks,
  onChoose,
}: {
  entry: MenuEntry<T>
  looks: Pick<MenuOptions, 'hoveredStyle' | 'pressedStyle'>
  onChoose: (value: T) => void
}) {
  if (entry === 'divider') {
    return <View style={{ height: 1, marginVertical: 8, backgroundColor: 'currentColor', opacity: 0.12 }} />
  }
  const { value, view, isActive = true, height = 48, style, testID } = entry
  return (
    <Pressable
      {...looks}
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
