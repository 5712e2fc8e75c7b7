/*
 * Hands the cubit of a focus down the tree and picks the measures its sheets are laid out with. A
 * view reads the cubit through one hook and follows its state through another, and both need an
 * ancestor that provides `focusKey`. The measures don't depend on that cubit: they come from one
 * of two fixed tables, chosen by whether the screen is wide.
 */
import { useIsWide } from '#src/design_system/controls/drawers/sheet_max_width.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import { carried } from '#toolkit/views/carried.tsx'
import type { Style } from '#toolkit/views/style.ts'
import type { FocusCubit, FocusState } from './focus_cubit.ts'

/** What the sheets of a focus change. */
export const focusKey = carried(inheritedKey<FocusCubit>('focus'))

export function useFocusCubit(): FocusCubit {
  const cubit = useInherited(focusKey)
  // Throwing here spares callers a check for `undefined`. A view mounted outside a provider fails
  // while it renders, not later at a press.
  if (!cubit) throw new Error('There is no focus above this view')
  return cubit
}

export const useFocusState = (): FocusState => useStateOf(useFocusCubit())

/** The measures in which a wide screen's sheet differs. */
interface FocusDialogLayout {
  /** Beside titles, chips, lines and ranges. */
  sectionInset: number
  selectedFiltersGap: number
  listItemIndent: number
  showsTitleIcon: boolean
  keepsTitleSmall: boolean
  titlePadding: Style
  closeButtonMargin: Style
  rangeInputGap: number
  rangeLabelGap: number
  releaseYearTopGap: number
  setButtonMinWidth: number | undefined
  buttonsPadding: Style
  /** Below the buttons, where the phone's own inset isn't larger. */
  buttonsMinimumInset: number
}

const layouts: Record<'wide' | 'phone', FocusDialogLayout> = {
  wide: {
    sectionInset: 24,
    selectedFiltersGap: 4,
    listItemIndent: 9,
    showsTitleIcon: false,
    keepsTitleSmall: true,
    titlePadding: { paddingHorizontal: 24, paddingTop: 24, paddingBottom: 19 },
    closeButtonMargin: { marginTop: 4, marginEnd: 4 },
    rangeInputGap: 16,
    rangeLabelGap: 8,
    releaseYearTopGap: 0,
    setButtonMinWidth: 90,
    buttonsPadding: { paddingHorizontal: 32, paddingTop: 24 },
    buttonsMinimumInset: 24,
  },
  phone: {
    sectionInset: 16,
    selectedFiltersGap: 16,
    listItemIndent: 0,
    showsTitleIcon: true,
    keepsTitleSmall: false,
    titlePadding: { padding: 16 },
    closeButtonMargin: {},
    rangeInputGap: 8,
    rangeLabelGap: 4,
    releaseYearTopGap: 16,
    setButtonMinWidth: undefined,
    buttonsPadding: { padding: 16 },
    buttonsMinimumInset: 0,
  },
}

/**
 * Both tables are constants, so the object returned stays the same one until the screen changes
 * between wide and not wide.
 */
export const useFocusDialogLayout = (): FocusDialogLayout => layouts[useIsWide() ? 'wide' : 'phone']
