/*
 * Shows the chosen filters as chips below a header that can be pinned, each with a button to
 * remove it and, where its value allows, one to switch between included and excluded. The chips
 * wrap over as many lines as they need until the header reports that it has collapsed; then they
 * stand in one row that scrolls sideways to its end. Chips keep no state of their own: a press
 * goes to the cubit, and its new list of filters redraws them.
 */
import { useEffect, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { FocusDividerWithShadow } from '#src/design_system/controls/buttons/focus_controls.tsx'
import { useColorTheme, useTextTheme } from '#src/design_system/themes/main_theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { canBeExcluded, identityOf, labelOf } from '#src/records/focus/filterable.ts'
import type { FilterItem } from '#src/records/focus/focus_filter_values.ts'
import { easeOut } from '#toolkit/curves.ts'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { Pressable, Text, View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { PinnedHeader } from '#toolkit/views/pinned_header.ts'
import { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { useFocusCubit, useFocusDialogLayout } from './focus_scope.tsx'
import { RatingStars } from './rating_stars.tsx'

const excludedColor = '#e02954'
const white = '#ffffff'

/** All that has been chosen. Where the list is scrolled, one row of it stays, with the newest in sight. */
export function SelectedFiltersSliver() {
  const cubit = useFocusCubit()
  const filters = useStateOf(cubit, ({ focusFilter }) => focusFilter.filters)
  const { sectionInset } = useFocusDialogLayout()
  const { dialogSurface } = useColorTheme()
  const [isPinned, setIsPinned] = useState(false)
  // Without filters a pinned state left from before doesn't count, even in the render that comes
  // before the effect clears it.
  const isCollapsed = isPinned && filters.length > 0
  // The scroll view and the effect have to share one handle, so it is made once and kept.
  const [row] = useState(() => new ScrollHandle())
  // Runs when the list collapses and when the number of filters changes. A change that leaves the
  // number as it was doesn't move the row.
  useEffect(() => {
    // With no filters the header isn't rendered and can't report that it has unfolded. If the flag
    // stayed, the next filter chosen would start out in the collapsed row.
    if (filters.length === 0) setIsPinned(false)
    // Its row has to be laid out before it can be scrolled.
    if (isCollapsed) unawaited(scrollToEnd(row), 'showing the newest filter')
  }, [filters.length, isCollapsed, row])
  // This can't stand further up, since React needs the same hooks to run in each render.
  if (filters.length === 0) return null
  // The key is made of what a filter is and not of its position, so removing one chip leaves the
  // others mounted. Whether it is excluded isn't part of the key, so the chip also survives that
  // switch.
  const chips = filters.map(item => (
    <SelectedFilterChip
      key={`${item.category} ${item.value.valueType} ${identityOf(item.value)}`}
      item={item}
      onRemove={() => cubit.toggleFilter(item)}
      onToggleExcluded={() => cubit.toggleExcluded(item)}
    />
  ))
  return (
    <PinnedHeader collapsedHeight={77} onCollapse={setIsPinned}>
      <View style={{ backgroundColor: dialogSurface }}>
        {isCollapsed ? (
          <ScrollView
            horizontal
            handle={row}
            contentContainerStyle={{ gap: 8, paddingHorizontal: sectionInset, paddingVertical: 18 }}
          >
            {chips}
          </ScrollView>
        ) : (
          <View
            style={{
              flexDirection: 'row',
              flexWrap: 'wrap',
              gap: 8,
              paddingHorizontal: sectionInset,
              paddingVertical: 18,
            }}
          >
            {chips}
          </View>
        )}
        <FocusDividerWithShadow shadowAbove={false} />
      </View>
    </PinnedHeader>
  )
}

async function scrollToEnd(row: ScrollHandle): Promise<void> {
  // A target far beyond the content stands for its end, so the width of the row needn't be known.
  await row.animateTo(Number.MAX_SAFE_INTEGER, { duration: 500, curve: easeOut })
}

interface SelectedFilterChipProps {
  item: FilterItem
  onRemove: () => void
  onToggleExcluded: () => void
}

/**
 * The chip is at most as wide as its surroundings, and the name may shrink to a single cut line.
 * This way a long name leaves room for the buttons beside it.
 */
function SelectedFilterChip({ item, onRemove, onToggleExcluded }: SelectedFilterChipProps) {
  const s = useS()
  const { excluded, value } = item
  const { focusAccent } = useColorTheme()
  const { focusMenuText } = useTextTheme()
  // A rating is drawn as stars, yet its text is still needed for the accessibility labels of the
  // buttons.
  const label = labelOf(value)
  return (
    <View
      testID="focus_selected"
      style={{
        flexDirection: 'row',
        alignItems: 'center',
        gap: 4,
        height: 40,
        maxWidth: '100%',
        paddingHorizontal: 8,
        borderRadius: 20,
        color: white,
        backgroundColor: excluded ? excludedColor : focusAccent,
      }}
    >
      {canBeExcluded(value) && (
        <ChipButton
          icon={excluded ? undefined : 'add'}
          label={`${excluded ? '−' : '+'} ${label}`}
          onPress={onToggleExcluded}
        />
      )}
      {value.valueType === 'ratingFilterOption' ? (
        <RatingStars rating={value.displayRating} />
      ) : (
        <Text numberOfLines={1} style={[focusMenuText, { flexShrink: 1, fontSize: 17, color: white }]}>
          {label}
        </Text>
      )}
      <ChipButton icon="close" label={`${s.remove} ${label}`} onPress={onRemove} />
    </View>
  )
}

/** Without an icon it shows a minus. */
const ChipButton = ({
  icon,
  label,
  onPress,
}: {
  icon: IconName | undefined
  label: string
  onPress: () => void
}) => (
  <Pressable
    accessibilityRole="button"
    accessibilityLabel={label}
    hitSlop={4}
    onPress={onPress}
    pressedStyle={{ opacity: 0.5 }}
    style={{ width: 24, height: 24, alignItems: 'center', justifyContent: 'center' }}
  >
    {icon ? (
      <Icon name={icon} size={20} />
    ) : (
      <View style={{ width: 12, height: 2, borderRadius: 1, backgroundColor: white }} />
    )}
  </Pressable>
)
