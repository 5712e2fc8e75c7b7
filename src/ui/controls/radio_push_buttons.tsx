/*
 * Draws groups of toggle buttons in which the item whose value equals the group's value is active.
 * The groups keep no state of their own: a press goes to the owner, and the value it passes next
 * decides which item is drawn as active. The plain row and the scrolling carousel use the same
 * item and differ in layout, size and scrolling.
 */
import type { ReactNode } from 'react'
import {
  PrimaryToggleButton,
  type PrimaryToggleButtonProps,
  type PushButtonGroupItemType,
} from '#src/design_system/controls/buttons/toggle_buttons.tsx'
import type {
  WidgetActivationState,
  WidgetSizeCategory,
} from '#src/design_system/controls/interaction_state.ts'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { Carousel } from '#src/ui/scrolling/carousel.tsx'
import { SelectedItemScrollToWrapper } from '#src/ui/scrolling/scroll_helpers.tsx'
import { View } from '#toolkit/views/basic.ts'

export interface RadioPushButtonGroupItemDef<T> {
  /**
   * Compared by identity, and turned into a string for the key and the log. Values in a group
   * therefore need different strings; plain objects would all become the same one.
   */
  value: T
  /** "button" unless told otherwise. */
  type?: PushButtonGroupItemType
  /** What the button shows, or the whole view in its place. */
  contentBuilder: (state: WidgetActivationState) => ReactNode
  backgroundColorResolver?: PrimaryToggleButtonProps['backgroundColorResolver']
  automationId?: string
  accessibilityLabel?: string
}

export interface RadioPushButtonGroupProps<T> {
  items: readonly RadioPushButtonGroupItemDef<T>[]
  /** Of the one that is active. */
  value: T
  /** Told of each press, also of one on the active button. */
  onValueChange: (value: T) => void
  /**
   * Without it the button gets no handler at all, rather than one that does nothing. The same
   * holds for the long press.
   */
  onDoubleTap?: (value: T) => void
  onLongPress?: (value: T) => void
}

/**
 * Two values meet here: the one beside the handlers is the group's chosen one, while the item
 * carries its own.
 */
type ItemProps<T> = Omit<RadioPushButtonGroupProps<T>, 'items'> & {
  item: RadioPushButtonGroupItemDef<T>
  sizeCategory: WidgetSizeCategory | undefined
}

function Item<T>({ item, value, onValueChange, onDoubleTap, onLongPress, sizeCategory }: ItemProps<T>) {
  const state = item.value === value ? 'activated' : 'deactivated'
  const content = item.contentBuilder(state)
  // A custom item stands without button, log point or label around it. Nothing here calls the
  // handlers for it, so its content has to deal with presses itself.
  if (item.type === 'custom') return <View testID={item.automationId}>{content}</View>
  return (
    <UiLogPoint itemDescription={String(item.value)}>
      <PrimaryToggleButton
        automationId={item.automationId}
        accessibilityLabel={item.accessibilityLabel}
        sizeCategory={sizeCategory}
        initialActivationState={state}
        backgroundColorResolver={item.backgroundColorResolver}
        stateChangeValidator={() => {
          // The answer is the same whatever state the button asks for, so pressing the active one
          // tells the owner again but doesn't switch it off. The button that was active before
          // gets its new state when the owner renders the group with another value.
          onValueChange(item.value)
          return 'activated'
        }}
        onDoubleTap={onDoubleTap && (() => onDoubleTap(item.value))}
        onLongPress={onLongPress && (() => onLongPress(item.value))}
      >
        {content}
      </PrimaryToggleButton>
    </UiLogPoint>
  )
}

/** Buttons of which one is always active. */
export function RadioPushButtonGroup<T>({
  items,
  sizeCategory,
  wraps = false,
  ...group
}: RadioPushButtonGroupProps<T> & {
  sizeCategory?: WidgetSizeCategory
  /** In as many lines as they need, each centred. */
  wraps?: boolean
}) {
  // Without wrapping, the row is sized by its buttons instead of stretching to its parent.
  return (
    <View
      style={[
        { flexDirection: 'row', gap: 8 },
        wraps ? { flexWrap: 'wrap', justifyContent: 'center' } : { width: 'fit-content' },
      ]}
    >
      {items.map(item => (
        <Item key={String(item.value)} {...group} item={item} sizeCategory={sizeCategory} />
      ))}
    </View>
  )
}

/** Small ones in a row that scrolls sideways; the active one moves into the middle. */
export const RadioPushButtonGroupCarousel = <T,>({ items, ...group }: RadioPushButtonGroupProps<T>) => (
  <Carousel
    height={32}
    itemSpacing={8}
    automationId="dsp_eq_bands_row"
    items={items.map(item => (
      <SelectedItemScrollToWrapper key={String(item.value)} isSelected={item.value === group.value}>
        <Item {...group} item={item} sizeCategory="small" />
      </SelectedItemScrollToWrapper>
    ))}
  />
)
