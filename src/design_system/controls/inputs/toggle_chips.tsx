/*
 * Draws a pill-shaped chip that can be selected, and a scrolling row of such chips with a clear
 * button in front. A chip holds no state and merely reports taps, while the row keeps its own copy
 * of the items with their selected flags. Once an item is selected, the others shrink away and the
 * clear button grows in; undoing the selection reverses this. Both kinds of button appear and
 * vanish through `AnimatedOpacitySize`.
 */
import { type ReactNode, useState } from 'react'
import { copyWithPadding, copyWithPillShape, copyWithSize } from '#src/design_system/themes/main_buttons.ts'
import { useButtonTheme, useColorTheme } from '#src/design_system/themes/main_theme.tsx'
import type { Insets } from '#src/design_system/themes/theme_specs.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { easeInOut } from '#toolkit/curves.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { Resizing } from '#toolkit/views/resizing.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { Swapper } from '#toolkit/views/swapper.tsx'
import { derivedAutomationId } from '../automation_id.tsx'
import { ButtonFrame } from '../buttons/buttons.tsx'

export interface AnimatedOpacitySizeProps {
  /**
   * False removes the children but not the wrapper, which stays mounted to animate the way out and
   * back in.
   */
  isVisible: boolean
  children: ReactNode
  /** Around what is visible. */
  padding?: Partial<Insets>
}

/**
 * Used for the size and for the fading alike, so that both take the same time and end together.
 */
const motion = { duration: 250, curve: easeInOut }

/** Lets its content grow out of nothing, and go back to that. */
const AnimatedOpacitySize = ({ isVisible, children, padding }: AnimatedOpacitySizeProps) => (
  <Resizing resizes="both" motion={motion} style={{ width: 'fit-content' }}>
    <Swapper transition={{ away: { opacity: 0 }, ...motion }} alignment="centerStart">
      {isVisible && <View style={padding}>{children}</View>}
    </Swapper>
  </Resizing>
)

export interface ToggleChipProps {
  isSelected: boolean
  isVisible?: boolean
  /** Around the chip while it is visible. */
  padding?: Partial<Insets>
  /**
   * Called on a tap while the chip is not selected, and `onUnselect` while it is. The chip changes
   * its look once the owner passes a new `isSelected`.
   */
  onSelect: () => void
  onUnselect: () => void
  label?: string
  automationId?: string
}

/** A choice among others. */
export function ToggleChip({
  isSelected,
  isVisible = true,
  padding,
  onSelect,
  onUnselect,
  label,
  automationId,
}: ToggleChipProps) {
  const { toggleChipSelected, toggleChipUnselected } = useButtonTheme()
  const look = isSelected ? toggleChipSelected : toggleChipUnselected
  return (
    <AnimatedOpacitySize isVisible={isVisible} padding={padding}>
      <ButtonFrame
        automationId={automationId}
        buttonStyle={copyWithPillShape(copyWithPadding(copyWithSize(look)))}
        height={40}
        isSquare={false}
        accessibilityState={{ selected: isSelected }}
        onPress={isSelected ? onUnselect : onSelect}
      >
        {label}
      </ButtonFrame>
    </AnimatedOpacitySize>
  )
}

interface ClearButtonProps {
  isVisible: boolean
  padding: Partial<Insets>
  onTap: () => void
  automationId: string | undefined
}

/**
 * The hooks stand inside the attributes but run on every render, also while the button is
 * invisible, so their order stays the same as React requires.
 */
const ClearButton = ({ isVisible, padding, onTap, automationId }: ClearButtonProps) => (
  <AnimatedOpacitySize isVisible={isVisible} padding={padding}>
    <ButtonFrame
      automationId={automationId}
      accessibilityLabel={useS().clear}
      buttonStyle={useButtonTheme().clearButtonStyle}
      height={40}
      isSquare
      scalingState="disabled"
      onPress={onTap}
    >
      <Icon name="close" size={36} style={{ color: useColorTheme().ink }} />
    </ButtonFrame>
  </AnimatedOpacitySize>
)

export interface ToggleItem<T> {
  value: T
  /**
   * Also the React key of the chip, so labels must differ within a row.
   */
  label: string
  isSelected: boolean
}

export interface SelectableToggleRowProps<T> {
  /** At first. */
  items: readonly ToggleItem<T>[]
  /**
   * Gets a copy of the item with `isSelected` set to true, not the object that was passed in, so
   * compare by `value` and not by identity.
   */
  onSelect: (item: ToggleItem<T>) => void
  /** Nothing is selected any more. */
  onClear: () => void
  automationIdPrefix: string
  /** Of the row's content. */
  horizontalPadding?: number
}

/** Chips of which one can be selected. It then stands there alone, with a button that brings back all others. */
export function SelectableToggleRow<T>({
  items,
  onSelect,
  onClear,
  automationIdPrefix,
  horizontalPadding = 0,
}: SelectableToggleRowProps<T>) {
  // Copied at the first render. Items passed later do not show up on their own; `clear` is what
  // takes them over.
  const [shown, setShown] = useState(items)
  const hasSelection = shown.some(({ isSelected }) => isSelected)
  const id = (suffix: string) => derivedAutomationId(automationIdPrefix, suffix)
  // Finds the item by identity, which works because the chips are built from this same `shown`
  // array. Choosing B among A, B and C gives the flags false, true, false, so A and C are hidden.
  const select = (item: ToggleItem<T>) => {
    setShown(shown.map(other => ({ ...other, isSelected: other === item })))
    onSelect({ ...item, isSelected: true })
  }
  // Tapping the chosen chip again has the same outcome for the owner as the clear button:
  // `onClear` is called. The row goes on with the items it already had.
  const unselect = (item: ToggleItem<T>) => {
    setShown(shown.map(other => (other === item ? { ...other, isSelected: false } : other)))
    onClear()
  }
  // Starts over from the current `items` prop and drops the flags in it, so an item that was
  // selected at first is not selected again.
  const clear = () => {
    onClear()
    setShown(items.map(item => ({ ...item, isSelected: false })))
  }
  // Hidden chips stay in the list so that they can animate. The last chip has no space after it,
  // and the ids count from a bare 'button' for the first chip to 'button_1' for the second.
  return (
    <View testID={automationIdPrefix}>
      <ScrollView
        horizontal
        testID={id('scroll')}
        contentContainerStyle={{
          paddingHorizontal: horizontalPadding,
          paddingTop: 8,
          paddingBottom: 16,
        }}
      >
        <ClearButton
          isVisible={hasSelection}
          padding={{ paddingEnd: 8 }}
          onTap={clear}
          automationId={id('clear')}
        />
        {shown.map((item, index) => (
          <ToggleChip
            key={item.label}
            isSelected={item.isSelected}
            isVisible={!hasSelection || item.isSelected}
            padding={{ paddingEnd: index < shown.length - 1 ? 8 : 0 }}
            onSelect={() => select(item)}
            onUnselect={() => unselect(item)}
            label={item.label}
            automationId={id(index === 0 ? 'button' : `button_${index}`)}
          />
        ))}
      </ScrollView>
    </View>
  )
}
