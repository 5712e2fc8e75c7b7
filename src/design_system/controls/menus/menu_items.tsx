import { type ReactNode, useState } from 'react'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useThemeSpec } from '#src/design_system/themes/theme.tsx'
import type { Insets } from '#src/design_system/themes/theme_specs.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import { Pressable, Text, View } from '#toolkit/views/basic.ts'
import { TarnImage } from '../images.tsx'

interface Entry {
  /** What the menu tells when it is chosen. Several may share the empty one. */
  identifier: string
  /** Goes along to whoever handles the choice. */
  auxInfo?: unknown
  /** False: it looks unavailable, and can't be chosen. */
  selectable?: boolean
  /** False: it can't be chosen, though it looks like all others. */
  tappingEnabled?: boolean
  automationId?: string
}

/** An entry with a view of its own. */
export interface IdentifierMenuItemPair extends Entry {
  item: ReactNode
  /** What it reads, for the button that shows the choice and for the log. */
  title?: string
  /** Around the view in a drawer menu. */
  padding?: Insets
}

/** An entry that is a text. */
export interface IdentifierMenuTitlePair extends Entry {
  title: string
  item?: undefined
}

/** A line between entries. */
export type SeparatorMenuItemInfo = 'separator'

/** What drawer menus and pop-up menus are made of. */
export type BaseMenuItemInfo = IdentifierMenuItemPair | IdentifierMenuTitlePair | SeparatorMenuItemInfo

// — Texts in pop-up menus —

/** A pop-up menu tells each entry whether it is the chosen one. */
export const isChosenKey = inheritedKey<boolean>('is the chosen entry')

export interface PrimaryStringMenuItemProps {
  label: string
  leadingIcon?: ReactNode
  iconInsets?: Insets
  textInsets?: Insets
  /** As the menu says, unless told otherwise. */
  isSelected?: boolean
}

const row = { flexDirection: 'row', alignItems: 'center' } as const

export function PrimaryStringMenuItem({
  label,
  leadingIcon,
  iconInsets,
  textInsets,
  isSelected,
}: PrimaryStringMenuItemProps) {
  const { selected, standard } = styleIds.menuItem
  const isChosen = useInherited(isChosenKey)
  const text = useThemeSpec('menuItem', (isSelected ?? isChosen) ? selected : standard)?.textStyle.style
  return (
    <View style={[row, text]}>
      {leadingIcon && <View style={iconInsets}>{leadingIcon}</View>}
      <Text style={[{ flexShrink: 1 }, textInsets]}>{label}</Text>
    </View>
  )
}

export type SortIndicatorOrientation = 'up' | 'down'

export interface PrimarySortableStringMenuItemProps {
  label: string
  /** At first. */
  sortOrientation?: SortIndicatorOrientation
  /** Told the direction that is asked for; the arrow takes its answer, or that direction without one. */
  sortTapHandler: (orientation: SortIndicatorOrientation) => SortIndicatorOrientation | undefined
  upArrow?: ReactNode
  downArrow?: ReactNode
  isSelected?: boolean
}

/** What is sorted by. The chosen one has an arrow that turns the order around and leaves the menu open. */
export function PrimarySortableStringMenuItem({
  label,
  sortOrientation = 'down',
  sortTapHandler,
  upArrow = <TarnImage image="upArrow" style={arrow} />,
  downArrow = <TarnImage image="downArrow" style={arrow} />,
  isSelected,
}: PrimarySortableStringMenuItemProps) {
  const [orientation, setOrientation] = useState(sortOrientation)
  const s = useS()
  const { sortable, sortableSelected } = styleIds.menuItem
  const isChosen = useInherited(isChosenKey)
  const hasArrow = isSelected ?? isChosen
  const text = useThemeSpec('menuItem', hasArrow ? sortableSelected : sortable)?.textStyle.style
  const flip = () => {
    const requested = orientation === 'up' ? 'down' : 'up'
    setOrientation(sortTapHandler(requested) ?? requested)
  }
  return (
    <View style={[row, text]}>
      {hasArrow ? (
        <Pressable
          testID="sort_direction"
          accessibilityRole="button"
          accessibilityLabel={s.sort}
          accessibilityValue={{ text: orientation }}
          style={{ paddingVertical: 16, paddingEnd: 16 }}
          onPress={flip}
        >
          {orientation === 'up' ? upArrow : downArrow}
        </Pressable>
      ) : (
        <View style={{ width: 32 }} />
      )}
      <Text style={{ flexShrink: 1 }}>{label}</Text>
    </View>
  )
}

const arrow = { width: 16, height: 16 }
