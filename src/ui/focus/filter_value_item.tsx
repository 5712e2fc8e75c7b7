/*
 * Draws one value of a category and reports taps on it; what a tap does is up to the caller.
 * Whether it is selected comes from the focus state and not from the component, so a tap shows
 * once the state has changed. The traits of the category decide between a chip and a row with a
 * check box, and a rating shows stars in place of its label in both.
 */
import { ButtonFrame } from '#src/design_system/controls/buttons/buttons.tsx'
import { HighlightedText } from '#src/design_system/controls/texts/highlighted_substring_text.tsx'
import { copyWithPadding, copyWithPillShape, copyWithSize } from '#src/design_system/themes/main_buttons.ts'
import { useMainTheme } from '#src/design_system/themes/main_theme.tsx'
import { type Filterable, labelOf, shownCountOf } from '#src/records/focus/filterable.ts'
import { categoryTraits, type FocusCategory } from '#src/records/focus/focus_filter_values.ts'
import { Pressable, Text, View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { isSelected as isSelectedIn } from './focus_cubit.ts'
import { useFocusDialogLayout, useFocusState } from './focus_scope.tsx'
import { RatingStars } from './rating_stars.tsx'

export interface FilterValueItemProps {
  value: Filterable
  category: FocusCategory
  onTap: () => void
  /** What a search has found in it. */
  highlight?: RegExp | undefined
  /**
   * Added to the section's inset at the start of a row. Chips use neither this nor the highlight.
   */
  indent?: number
}

/** A value that can be chosen, as a chip or a row, and how many items have it. */
export function FilterValueItem({ value, category, onTap, highlight, indent = 0 }: FilterValueItemProps) {
  const { colorTheme, textTheme, buttonTheme } = useMainTheme()
  const { sectionInset } = useFocusDialogLayout()
  // An excluded value counts as selected too, so its box is checked like that of an included one.
  const isSelected = isSelectedIn(useFocusState(), value, category)
  const label = labelOf(value)
  const count = shownCountOf(value)
  // The leading space parts the count from the label in a chip: "Jazz (4)". A count of 0 is still
  // shown, as " (0)"; only an undefined one gives an empty text.
  const countText = count === undefined ? '' : ` (${count})`
  // False for anything but a rating, so that the || below falls back to the label.
  const stars = value.valueType === 'ratingFilterOption' && <RatingStars rating={value.displayRating} />

  if (categoryTraits[category]?.isChipItemView) {
    // A chip has a single content: either the stars, without a count, or the label with the count
    // behind it.
    const look = isSelected ? buttonTheme.toggleChipSelected : buttonTheme.toggleChipUnselected
    return (
      <ButtonFrame
        automationId="focus_item"
        buttonStyle={copyWithPillShape(copyWithPadding(copyWithSize(look)))}
        height={40}
        isSquare={false}
        accessibilityState={{ selected: isSelected }}
        onPress={onTap}
      >
        {stars || `${label}${countText}`}
      </ButtonFrame>
    )
  }
  // In a row the count is a text of its own at the end, also beside stars. It is trimmed there,
  // since the gap of the row already keeps the distance, and left out when empty.
  const { ink, focusAccent, fieldOutline } = colorTheme
  return (
    <Pressable
      testID="focus_item"
      accessibilityRole="checkbox"
      accessibilityState={{ checked: isSelected }}
      onPress={onTap}
      pressedStyle={{ opacity: 0.5 }}
      style={{
        flexDirection: 'row',
        alignItems: 'center',
        gap: 12,
        minHeight: 44,
        paddingVertical: 8,
        paddingStart: sectionInset + indent,
        paddingEnd: sectionInset,
        color: ink,
      }}
    >
      <View
        testID="focus_item_toggle"
        style={{
          width: 20,
          height: 20,
          borderRadius: 4,
          borderWidth: 2,
          alignItems: 'center',
          justifyContent: 'center',
          borderColor: isSelected ? focusAccent : fieldOutline,
          backgroundColor: isSelected ? focusAccent : 'transparent',
        }}
      >
        {isSelected && <Icon name="check" size={16} style={{ color: '#ffffff' }} />}
      </View>
      <View style={{ flex: 1 }}>
        {stars || (
          <HighlightedText
            text={label}
            textStyle={textTheme.fieldText}
            pattern={highlight}
            highlightColor={focusAccent}
          />
        )}
      </View>
      {countText && <Text style={textTheme.fieldText}>{countText.trim()}</Text>}
    </Pressable>
  )
}
