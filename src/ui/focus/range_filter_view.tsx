/*
 * Lets a person type two whole numbers and turns them into a range filter of the cubit.
 * `RangeFields` holds both texts, decides whether they can be set and writes the result by
 * toggling filters, while the view redraws on typing and on changes of the focus. When the option
 * or the filter in force is replaced, the view drops its fields and makes new ones from what the
 * cubit holds. A field that the keyboard would cover is scrolled into sight.
 */
import { useEffect, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { TarnTextField } from '#src/design_system/controls/inputs/tarn_text_field.tsx'
import { useColorTheme, useTextTheme } from '#src/design_system/themes/main_theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { identityOf, labelOf, limitsOf, type RangeFilterOption } from '#src/records/focus/filterable.ts'
import type { FocusCategory } from '#src/records/focus/focus_filter_values.ts'
import { easeOut } from '#toolkit/curves.ts'
import { dropFocus } from '#toolkit/tree/focus.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { screenKey, useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { TextController } from '#toolkit/views/text_input.tsx'
import type { FocusCubit } from './focus_cubit.ts'
import { useFocusCubit, useFocusDialogLayout, useFocusState } from './focus_scope.tsx'
import { useKeyboardHeight } from './focus_sheet.tsx'

export const CategoryDivider = () => (
  <View
    style={{
      height: 1,
      marginHorizontal: useFocusDialogLayout().sectionInset,
      backgroundColor: useColorTheme().hairline,
    }}
  />
)

/**
 * With limits of 1959 and 2023, 1900 becomes 1959 and 2050 becomes 2023.
 */
const clamp = (value: number, { lowest, highest }: { lowest: number; highest: number }) =>
  Math.min(Math.max(value, lowest), highest)

/**
 * Empty text doesn't match, so a cleared field prevents setting. `Number('')` would have made it
 * 0.
 */
const isWhole = (text: string) => /^\d+$/.test(text)

/** The two numbers of a range while a person types them. */
export class RangeFields {
  readonly min = new TextController()
  readonly max = new TextController()
  readonly limits: { lowest: number; highest: number }
  readonly #cubit: FocusCubit
  readonly #category: FocusCategory
  readonly #option: RangeFilterOption
  /**
   * The numbers last written into the fields from here. `canBeSet` compares the texts with them to
   * tell whether something new was typed.
   */
  #shown: readonly [number, number] = [0, 0]

  constructor(cubit: FocusCubit, category: FocusCategory, option: RangeFilterOption) {
    this.#cubit = cubit
    this.#category = category
    this.#option = option
    this.limits = limitsOf(option)
    const { lowest, highest } = this.limits
    // An end that the filter leaves out falls back to its limit, and without a filter both do.
    const { selectedMin = lowest, selectedMax = highest } = this.chosen?.value ?? {}
    const [min, max] = [clamp(selectedMin, this.limits), clamp(selectedMax, this.limits)]
    // Clamping keeps the order of two numbers, so min lies above max only if the chosen ends were
    // already the wrong way round. The whole range is shown then.
    this.#show(min <= max ? [min, max] : [lowest, highest])
  }

  /** Not before something new is typed, and each number has all its digits. */
  get canBeSet(): boolean {
    const texts = [this.min.text, this.max.text]
    if (texts.every((text, index) => text === `${this.#shown[index]}`) || !texts.every(isWhole)) return false
    const { lowest, highest } = this.limits
    // Digits are counted against the lower limit: from 1959 to 2023, "196" is too short and "1960"
    // is enough. Where the limits leave no room between them, the length doesn't matter.
    return lowest >= highest || texts.every(text => text.length >= `${lowest}`.length)
  }

  /** The whole range is no filter. */
  set(): void {
    const texts = [this.min.text, this.max.text]
    if (!texts.every(isWhole)) return
    // Each number is clamped before the two are put in order. Within 1959 to 2023, typing 2030 and
    // 1965 gives 2023 and 1965, which is set as 1965 to 2023.
    const [one, other] = texts.map(text => clamp(Number(text), this.limits)) as [number, number]
    const [min, max] = [Math.min(one, other), Math.max(one, other)]
    // Shows the corrected numbers and makes them the ones to compare with, so the button is
    // disabled until something else is typed.
    this.#show([min, max])
    const before = this.chosen
    // Toggling a chosen filter takes it away. The old range has to go first, or the new one would
    // stand beside it; it also has to go when the whole range was typed and nothing follows.
    if (before) this.#cubit.toggleFilter(before)
    if (min === this.limits.lowest && max === this.limits.highest) return
    const value = { ...this.#option, selectedMin: min, selectedMax: max }
    this.#cubit.toggleFilter({ category: this.#category, value, excluded: false })
  }

  /** What holds now. */
  get chosen() {
    // Looked up in the cubit at each read, so a change made elsewhere is seen at once. The numbers
    // play no part in the match: a range of the same category and type is found whatever its ends
    // are.
    for (const item of this.#cubit.state.focusFilter.filters) {
      const { value } = item
      if (
        item.category === this.#category &&
        value.valueType === 'rangeFilterOption' &&
        value.type === this.#option.type
      )
        return { ...item, value }
    }
    return undefined
  }

  #show(range: readonly [number, number]): void {
    this.#shown = range
    this.min.text = `${range[0]}`
    this.max.text = `${range[1]}`
  }
}

export interface RangeFilterViewProps {
  option: RangeFilterOption
  category: FocusCategory
  /** Told before each. */
  onChoice?: () => void
}

/** Lets a person type from where to where. */
export function RangeFilterView({ option, category, onChoice }: RangeFilterViewProps) {
  const context = useViewContext()
  const s = useS()
  const cubit = useFocusCubit()
  const { fieldText } = useTextTheme()
  const layout = useFocusDialogLayout()
  const offered = identityOf(option)
  // The result isn't needed. The call makes the view render again when the focus changes, so that
  // the comparison below is made.
  useFocusState()
  const make = () => {
    const fields = new RangeFields(cubit, category, option)
    // The value is kept and not the whole item, because `chosen` builds a new item object at each
    // read. Comparing those would find a difference in every render and make new fields without
    // end.
    return { offered, fields, chosen: fields.chosen?.value }
  }
  // State set while rendering makes React render again before anything is shown, so the outdated
  // fields don't appear. What `make` stores agrees with the cubit, so the next pass leaves it
  // alone.
  const [kept, keep] = useState(make)
  const { fields } = kept
  // Other items are left, or the range was given up elsewhere: what is shown is what holds now.
  if (kept.offered !== offered || kept.chosen !== fields.chosen?.value) keep(make())
  // Following both texts has `canBeSet` worked out again at each keystroke.
  useListenable(fields.min)
  useListenable(fields.max)
  const isYear = option.type === 'releaseYear'
  const labels =
    category === 'releaseDate'
      ? [s.focusRangeFrom, s.focusRangeTo]
      : [s.focusRangeMinimum, s.focusRangeMaximum]
  return (
    <View testID="focus_range">
      <View style={{ paddingHorizontal: layout.sectionInset, paddingBottom: 16 }}>
        {isYear ? (
          <View style={{ height: layout.releaseYearTopGap }} />
        ) : (
          <Text style={[fieldText, { paddingVertical: 12 }]}>{labelOf(option)}</Text>
        )}
        <View
          ref={context.ref}
          style={{ flexDirection: 'row', alignItems: 'flex-end', gap: layout.rangeInputGap }}
        >
          {[fields.min, fields.max].map((controller, index) => (
            <RangeField
              key={labels[index]}
              label={labels[index]!}
              controller={controller}
              limits={fields.limits}
            />
          ))}
          <PrimaryButton
            automationId="focus_range_button"
            sizeCategory="large"
            enabledState={fields.canBeSet ? 'enabled' : 'disabled'}
            onTap={() => {
              onChoice?.()
              fields.set()
              dropFocus(context)
            }}
            style={{ minWidth: layout.setButtonMinWidth }}
          >
            {s.focusRangeSetAction}
          </PrimaryButton>
        </View>
      </View>
      {!isYear && <CategoryDivider />}
    </View>
  )
}

interface RangeFieldProps {
  label: string
  controller: TextController
  limits: { lowest: number; highest: number }
}

function RangeField({ label, controller, limits: { lowest, highest } }: RangeFieldProps) {
  const { mutedInk } = useColorTheme()
  // Limits that leave no room between them aren't handed to the field as bounds. `set` still
  // clamps what is typed there.
  const bounds = lowest < highest ? { least: lowest, most: highest } : {}
  const context = useViewContext()
  const [hasFocus, setHasFocus] = useState(false)
  const keyboard = useKeyboardHeight()
  // The field usually has the focus before the keyboard has its height, so the effect runs for
  // either change. It waits for a frame because the sheet pads its end by that same height, and
  // the field can be measured properly only after that.
  useEffect(() => {
    if (hasFocus && keyboard > 0)
      context.afterFrame(() => unawaited(keepAbove(keyboard, context), 'showing a field'))
  }, [hasFocus, keyboard, context])
  return (
    <View ref={context.ref} style={{ flex: 1, gap: useFocusDialogLayout().rangeLabelGap }}>
      <Text style={[useTextTheme().fieldText, { fontWeight: 700, color: mutedInk }]}>{label}</Text>
      <TarnTextField
        automationId="focus_range_field"
        accessibilityLabel={label}
        editingController={controller}
        alignment="center"
        textInputType="numeric"
        editRules={{ digitsOnly: true, ...bounds }}
        onFocusChange={setHasFocus}
      />
    </View>
  )
}

/** What the keyboard would cover comes up. */
async function keepAbove(keyboard: number, context: ViewContext): Promise<void> {
  // A window 844 high with a keyboard of 336 leaves 508 free. A field at 470 that is 60 high ends
  // at 530 and is moved; one at 440 ends at 500 and stays.
  const height = context.read(screenKey)?.window.value?.height ?? 0
  const rect = await context.rect()
  if (rect && rect.y + rect.height > height - keyboard)
    await context.bringIntoView({ at: 0.9, duration: 300, curve: easeOut })
}
