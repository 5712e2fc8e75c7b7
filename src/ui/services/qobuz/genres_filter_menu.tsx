/*
 * Shows the genre filter of a page as a button and opens a menu in which genres are ticked. The
 * button takes the offered genres from its caller and the chosen ids from the preferences, and
 * genresLabel words the two together. While the menu is open the choice lives in a ValueNotifier
 * that the rows replace; it reaches the preferences once, after the menu has closed, and only if
 * it differs from what was chosen before.
 */
import { ValueNotifier } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { PrimaryCheckboxButton } from '#src/design_system/controls/inputs/checkbox.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import { Logger } from '#src/logging/logger.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { QobuzGenre } from '#src/records/genre_records.ts'
import { divider, header } from '#src/ui/menus/common_list_menu_items.tsx'
import { ListMenu } from '#src/ui/menus/list_menu.tsx'
import { useListenable, useValue } from '#toolkit/tree/follow.ts'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'

const logger = Logger.named('GenresFilterMenu')

type Genres = readonly QobuzGenre[]

/** "Genres: Blues and jazz" */
export function genresLabel(
  { allGenres, genres, xAndY }: Pick<S, 'allGenres' | 'genres' | 'xAndY'>,
  available: Genres,
  chosenIds: readonly string[],
): string {
  // An id that is not among the available genres becomes undefined here, and the check below then
  // gives the label for all genres.
  const names = chosenIds.map(chosen => available.find(({ id }) => id === chosen)?.name)
  // With no genres available this is true as well, so the label is "all" for as long as the list
  // is empty.
  const areAll = available.every(({ id }) => chosenIds.includes(id))
  if (chosenIds.length === 0 || areAll || names.includes(undefined)) return allGenres
  // Compared in lower case, since capitals would otherwise come first: Rock, jazz, Blues becomes
  // Blues, jazz, Rock and not Blues, Rock, jazz. The sort works in place, but on the array that
  // map has just made, so chosenIds keeps its order. The cast holds because undefined names have
  // already returned above.
  const sorted = (names as string[]).sort((a, b) => (a.toLowerCase() < b.toLowerCase() ? -1 : 1))
  const [first, second, ...others] = sorted
  // Two names at most are written out: four chosen genres end in "+2".
  if (others.length > 0) return `${genres}: ${first}, ${second}, +${others.length}`
  return `${genres}: ${second === undefined ? first : xAndY(first!, second)}`
}

/** Says by which genres a page is filtered, and lets them be chosen. */
export function GenresButton({ genres }: { genres: Genres }) {
  const context = useViewContext()
  const s = useS()
  const preferences = di.get(PreferencesManager).qobuzLandingPagePreferences
  // The label is worked out from the preferences while rendering, so it has to be drawn again when
  // they change.
  useListenable(preferences)
  const chosenIds = preferences.filterGenreIds ?? []
  // Without genres there is nothing to put in the menu, so the button stays visible but greyed out
  // and cannot be pressed.
  const isEnabled = genres.length > 0
  // Undefined means that the choice is the same as before; the preferences are then not written.
  // An empty set is a real choice, no genre at all, and is stored as an empty list.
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

const GenresFilterMenu = {
  /** Tells what is chosen when the menu has closed, or none when that is what was chosen before. */
  show(
    context: ViewContext,
    genres: Genres,
    before: ReadonlySet<string>,
    onResult: (chosen: ReadonlySet<string> | undefined) => void,
  ): void {
    logger.info(
      `qobuz: AllowedGenres: GenresFilterMenu.show called with genres=${genres.length} items, initialSelected=${before.size} items`,
    )
    logger.info(`qobuz: AllowedGenres: Provided genres: ${genres.map(({ name }) => name).join(', ')}`)
    // Starts as the very set passed in, which is safe to share only as long as the rows replace
    // the value and do not change the set itself. Otherwise the comparison with before would find
    // no difference.
    const chosen = new ValueNotifier(before)
    const choose = async () => {
      // The choice is read after this wait, so ticking five genres gives one result, not five.
      await ListMenu.show(context, [
        header(<AllGenres />),
        divider,
        { type: 'view', content: <GenreChoice genres={genres} chosen={chosen} /> },
      ])
      // The symmetric difference holds what is in just one of the two sets: before {a} and chosen
      // {a, b} leave {b}, which is reported. Ticking a genre and unticking it again leaves
      // nothing, so undefined is reported.
      onResult(chosen.value.symmetricDifference(before).size > 0 ? chosen.value : undefined)
    }
    unawaited(choose(), 'choosing genres')
  },
}

/**
 * A component of its own because show runs from a press, where the hook useS could not be called.
 */
const AllGenres = () => (
  <BodyText bodyTextType="bodyText1" highlightValue style={{ paddingHorizontal: 8 }}>
    {useS().allGenres}
  </BodyText>
)

const rowStyle = { height: 48, paddingHorizontal: 24 }

interface GenreChoiceProps {
  genres: Genres
  /**
   * Shared with show, which reads it once the menu has closed. Give it a new set for each change.
   */
  chosen: ValueNotifier<ReadonlySet<string>>
}

/** What chooses all of them stays above while they are scrolled. */
function GenreChoice({ genres, chosen }: GenreChoiceProps) {
  const s = useS()
  const ids = useValue(chosen)
  // Asks only about offered genres; an id in the set that is not offered makes no difference.
  const areAll = genres.every(({ id }) => ids.has(id))
  return (
    <View>
      <View style={[rowStyle, { alignItems: 'flex-start', justifyContent: 'center' }]}>
        <Pressable
          testID="qobuz_genres_select_all"
          accessibilityRole="button"
          onPress={() => {
            // Replaces the whole set, so choosing all or none also drops stored ids that are no
            // longer offered.
            chosen.value = new Set(areAll ? [] : genres.map(({ id }) => id))
          }}
        >
          <BodyText bodyTextType="bodyText1" highlightValue colorId={colorIds.action}>
            {areAll ? s.selectNone : s.selectAll}
          </BodyText>
        </Pressable>
      </View>
      <ScrollView style={{ maxHeight: (useWindow()?.height ?? 0) / 2 }}>
        {genres.map(({ id, name }) => (
          <PrimaryCheckboxButton
            key={id}
            automationId={`qobuz_genre_${id}`}
            activationState={ids.has(id) ? 'activated' : 'deactivated'}
            accessibilityLabel={name}
            trailingWidget={
              <BodyText bodyTextType="bodyText2" style={{ flex: 1, marginStart: 12 }}>
                {name}
              </BodyText>
            }
            stateChangeValidator={() => {
              // Toggles one id: {a, b} with b gives {a}, and with c gives {a, b, c}. The result is
              // a new set, which leaves the one from before untouched. The tick itself is drawn
              // from ids when the new value arrives.
              chosen.value = chosen.value.symmetricDifference(new Set([id]))
            }}
            style={[rowStyle, { width: '100%' }]}
          />
        ))}
      </ScrollView>
    </View>
  )
}
