/*
 * Provides a search field that reports its text upwards for highlighting, the variant at the head
 * of search pages, and a container that swaps its content for a filter field. What is typed goes
 * first to the surrounding views as a notification and then to `onChanged`. The text and focus
 * controllers may come from outside, from a page state or a `SearchFilter`, so that their owner
 * can open, clear or watch the field; otherwise the field makes its own.
 */
import { type ReactNode, useState } from 'react'
import { TextFilter } from '#common/text_filter.ts'
import {
  SearchTextField,
  type SearchTextFieldProps,
} from '#src/design_system/controls/inputs/text_fields.tsx'
import { HighlightedSubstringUpdateNotification } from '#src/design_system/controls/texts/highlighted_substring_text.tsx'
import { reportInput, UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { FocusController } from '#toolkit/tree/focus.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { useBackGuard } from '#toolkit/views/navigator.tsx'
import { Swapper } from '#toolkit/views/swapper.tsx'
import { TextController } from '#toolkit/views/text_input.tsx'
import type { BaseSearchPageState } from './base_search_page_state.ts'
import type { SearchFilter } from './search_filter.ts'

export interface SearchEditBoxProps extends SearchTextFieldProps {
  /** Going back has ended the search. */
  onBackCleared?: () => void
}

/**
 * A search field. Texts in the container around it highlight what is typed. Going back ends the search first, and leaves
 * the page only then.
 */
export function SearchEditBox({ onBackCleared, onChanged, ...props }: SearchEditBoxProps) {
  const context = useViewContext()
  // Made once per mounted field, so the typed text and the focus survive later renders. New
  // controllers are created only where the first render was given none.
  const [own] = useState(() => ({
    text: props.editingController ?? new TextController(),
    focus: props.focusNode ?? new FocusController(),
  }))
  // Controllers passed in later still win over those of the first render.
  const text = props.editingController ?? own.text
  const focus = props.focusNode ?? own.focus
  // Only a focused field holds the user back. For a `SearchFilter` both steps matter: with "abc"
  // typed, losing the focus alone leaves the filter shown, because the text still counts, and
  // clearing the text then hides it.
  useBackGuard(() => {
    if (!focus.hasFocus) return true
    focus.blur()
    text.clear()
    onBackCleared?.()
    return false
  })
  // The chosen controllers come after the spread, so that an undefined one among the props can't
  // replace them.
  return (
    <SearchTextField
      {...props}
      editingController={text}
      focusNode={focus}
      onChanged={typed => {
        context.notify(new HighlightedSubstringUpdateNotification(typed, new TextFilter(typed).pattern))
        onChanged?.(typed)
      }}
    />
  )
}

/** The field at the head of a page for searching. */
export const DefaultSearchEditBox = ({
  state,
  hintText,
  onSubmitted,
}: { state: BaseSearchPageState } & Pick<SearchEditBoxProps, 'hintText' | 'onSubmitted'>) => (
  <UiLogPoint itemDescription="Search field">
    <SearchEditBox
      automationId="search_field"
      clearButtonAutomationId="search_clear"
      hintText={hintText}
      editingController={state.searchTextEditingController}
      focusNode={state.searchFocusNode}
      onSubmitted={onSubmitted}
      onClearFieldPressed={() => {
        // Goes through the page state, which also supplies both controllers, and not straight to
        // the text.
        state.clear()
        return false
      }}
    />
  </UiLogPoint>
)

interface SwappableSearchFilterEditBoxProps {
  /**
   * Held by the caller and only followed here, so the caller can open it from a button of its own.
   */
  filter: SearchFilter
  onChanged?: (text: string) => void
  automationId?: string
  /** Shown while nobody filters. */
  children?: ReactNode
}

/**
 * Shared by both sides of the swap, so that field and content fill the same space and stay centred
 * alike.
 */
const content = { flex: 1, justifyContent: 'center' } as const

/** Something that gives way to a filter field for as long as somebody filters. */
export function SwappableSearchFilterEditBox({
  filter,
  onChanged,
  automationId,
  children,
}: SwappableSearchFilterEditBoxProps) {
  const context = useViewContext()
  const motion = useThemeMotion('generalWidgetSwap')
  // The filter notifies when `isShown` flips, not at every key, so typing causes no new render by
  // this route.
  useListenable(filter)
  return (
    <Swapper alignment="fill" transition={{ away: { opacity: 0 }, ...motion }} style={{ flex: 1 }}>
      {filter.isShown ? (
        <View key="field" style={content}>
          <SearchEditBox
            altStyle
            automationId={automationId}
            clearButtonAutomationId={automationId && `${automationId}_clear`}
            editingController={filter.text}
            focusNode={filter.focus}
            onSubmitted={() => {}}
            onClearFieldPressed={() => {
              // With "abc" in the field the first press empties it and keeps it open, and a second
              // press closes it.
              filter.clear()
              return false
            }}
            onChanged={text => {
              reportInput(context, 'search filter edit box', `new value: ${text}`)
              onChanged?.(text)
            }}
          />
        </View>
      ) : (
        <View key="content" style={content}>
          {children}
        </View>
      )}
    </Swapper>
  )
}
