/*
 * Lets a page be filtered by genres: a button names the present choice, and a tap on it opens a
 * menu with checkboxes. The chosen ids live in the landing page preferences, which the button
 * follows. While the menu is open, its choice is kept apart from them, and it is stored only after
 * the menu has closed and only if it differs.
 */
import { useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { PrimaryCheckboxButton } from '#src/design_system/controls/checkbox.tsx'
import { BodyText } from '#src/design_system/controls/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { S } from '#src/l10n/s.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { QobuzGenre } from '#src/records/genre_records.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import { divider, header } from './common_list_menu_items.tsx'
import { ListMenu } from './list_menu.tsx'

type Genres = readonly QobuzGenre[]

/** "Genres: Blues and jazz" */
export function genresLabel(
  { allGenres, genres, xAndY }: Pick<S, 'allGenres' | 'genres' | 'xAndY'>,
  available: Genres,
  chosenIds: readonly string[],
): string {
  // An id that isn't among the available genres gives undefined here, which makes the whole label
  // fall back to "all genres" below.
  const names = chosenIds.map(chosen => available.find(({ id }) => id === chosen)?.name)
  // Also true when no genres are available, since `every` holds for an empty list.
  const areAll = available.every(({ id }) => chosenIds.includes(id))
  if (chosenIds.length === 0 || areAll || names.includes(undefined)) return allGenres
  // Sorts regardless of case, in the array that `map` has just made, so the caller's ids keep
  // their order.
  const sorted = (names as string[]).sort((a, b) => (a.toLowerCase() < b.toLowerCase() ? -1 : 1))
  const [first, second, ...others] = sorted
  // Two names at most are written out: with Jazz, Blues, Rock and Classical chosen out of more, it
  // ends in "Blues, Classical, +2".
  if (others.length > 0) return `${genres}: ${first}, ${second}, +${others.length}`
  return `${genres}: ${second === undefined ? first : xAndY(first!, second)}`
}

/** Says by which genres a page is filtered, and lets them be chosen. */
export function GenresButton({ genres }: { genres: Genres }) {
  const context = useViewContext()
  const s = useS()
  const preferences = di.get(PreferencesManager).qobuzLandingPagePreferences
  useListenable(preferences)
  const chosenIds = preferences.filterGenreIds ?? []
  const isEnabled = genres.length > 0
  // Undefined means no change and leaves the preference alone. An empty set is a real choice: it
  // is stored as an empty list, which genresLabel shows as all genres.
  const store = (ids: ReadonlySet<string> | undefined) => {
    if (ids) preferences.filterGenreIds = [...ids]
  }
  return (
    <View ref={context.ref} style={{ alignItems: 'center', paddingVertical: 6 }}>
      <Pressable
        testID="qobuz_genres_filter"
        accessibilityRole="button"
        disabled={!isEnabled}
        onPress={() => GenresFilterMenu.show(context, genres, new Set(chosenIds), store)}
        style={{ paddingHorizontal: 12, paddingVertical: 8 }}
      >
        <BodyText bodyTextType="bodyText1" colorId={isEnabled ? colorIds.action : colorIds.secondaryText}>
          {genresLabel(s, genres, chosenIds)}
        </BodyText>
      </Pressable>
    </View>
  )
}

export const GenresFilterMenu = {
  /** Tells what is chosen when the menu has closed, or none when that is what was chosen before. */
  show(
    context: ViewContext,
    genres: Genres,
    before: ReadonlySet<string>,
    onResult: (chosen: ReadonlySet<string> | undefined) => void,
  ): void {
    // Without genres no menu opens, and the callback is told "no change" at once.
    if (genres.length === 0) return onResult(undefined)
    // Held out here because the result is needed after the menu has closed, when the state inside
    // GenreChoice can no longer be asked.
    let chosen = before
    const onChanged = (ids: ReadonlySet<string>) => {
      chosen = ids
    }
    const choose = async () => {
      await ListMenu.show(context, [
        header(
          <BodyText bodyTextType="bodyText1" highlightValue>
            {S.of(context).allGenres}
          </BodyText>,
        ),
        divider,
        { type: 'view', content: <GenreChoice genres={genres} before={before} onChanged={onChanged} /> },
      ])
      // The symmetric difference holds the ids that are in just one of the sets. From {a, b} to
      // {b, c} it is {a, c}, so the new choice is reported; a genre ticked and unticked again
      // leaves it empty, and undefined is reported.
      onResult(chosen.symmetricDifference(before).size > 0 ? chosen : undefined)
    }
    unawaited(choose(), 'choosing genres')
  },
}

interface GenreChoiceProps {
  genres: Genres
  /**
   * Only the starting state; later changes are kept in the component.
   */
  before: ReadonlySet<string>
  onChanged: (ids: ReadonlySet<string>) => void
}

/**
 * Keeps its own copy of the choice so that the checkboxes redraw, and passes each new set to
 * onChanged. A tap on a genre takes the symmetric difference with that one id: {a} becomes {a, b},
 * and a second tap on b gives {a} again. That makes a new set each time, so React sees a change
 * and `before` stays as it was.
 */
function GenreChoice({ genres, before, onChanged }: GenreChoiceProps) {
  const s = useS()
  const [chosen, setChosen] = useState(before)
  const choose = (ids: ReadonlySet<string>) => {
    setChosen(ids)
    onChanged(ids)
  }
  // Decides both the wording and the effect of the first button: it clears when all are chosen,
  // and otherwise chooses all, even if some are already ticked. Either way the set is built anew,
  // so ids that aren't in `genres` drop out, while taps on single genres leave them in.
  const areAll = genres.every(({ id }) => chosen.has(id))
  return (
    <View testID="qobuz_genres_filter_list" style={{ paddingHorizontal: 24, paddingVertical: 8 }}>
      <Pressable
        testID="qobuz_genres_select_all"
        accessibilityRole="button"
        onPress={() => choose(new Set(areAll ? [] : genres.map(({ id }) => id)))}
        style={{ height: 48, justifyContent: 'center' }}
      >
        <BodyText bodyTextType="bodyText1" highlightValue colorId={colorIds.action}>
          {areAll ? s.selectNone : s.selectAll}
        </BodyText>
      </Pressable>
      {genres.map(({ id, name }) => (
        <PrimaryCheckboxButton
          key={id}
          automationId={`qobuz_genre_${id}`}
          activationState={chosen.has(id) ? 'activated' : 'deactivated'}
          label={name}
          stateChangeValidator={() => choose(chosen.symmetricDifference(new Set([id])))}
          style={{ width: '100%', height: 48 }}
        />
      ))}
    </View>
  )
}
