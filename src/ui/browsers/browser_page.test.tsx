/*
 * Drives the browser page and its parts on a mounted navigator, with three trees in place of
 * library data. TreesState holds the filter text and a category flag, and Trees turns them into
 * rows or a placeholder. Typed text goes from the field through the page's frame into the state,
 * whose notification draws the list again, so both the screen and the state can be checked. The
 * tests keep hold of the state, route or accent they pass in, because they change it from outside
 * once the page is up.
 */
import { expect, test } from 'vitest'
import { di } from '#common/service_locator.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { TarnTheme } from '#src/design_system/themes/theme.tsx'
import { Locale } from '#src/l10n/locale.ts'
import { Localizations } from '#src/l10n/localizations.tsx'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { ClassicalBackgroundAccentContentGenerator } from '#src/ui/backgrounds/background_accent.tsx'
import { SampleCore, SampleCoreScope } from '#src/ui/objects/testing/sample_core.tsx'
import { PageState } from '#src/ui/page_states/page_state.ts'
import { usePageState } from '#src/ui/pages/base_page.tsx'
import { mountOnNavigator } from '#toolkit/testing/mount.tsx'
import { flattenStyle } from '#toolkit/tree/tree_element.ts'
import { Text } from '#toolkit/views/basic.ts'
import { Route } from '#toolkit/views/navigator.tsx'
import type { Style } from '#toolkit/views/style.ts'
import { BrowserHeadingMenuSection } from './browser_menu_section.tsx'
import { BaseBrowserPage, BrowserBody, BrowserRows, useBrowserPlaceholder } from './browser_page.tsx'

givenTestApp()
/**
 * The text 'ced' leaves only Cedar and 'er' only Alder, so a filter that isn't applied shows up as
 * a different list.
 */
const trees = ['Alder', 'Birch', 'Cedar']

/** Trees, which can be filtered by name and by whether they are evergreen. */
class TreesState extends PageState {
  reloads = 0
  /**
   * A plain field that notifies nobody, so whoever changes it while the page is shown must call
   * notifyListeners too. Undefined stands for a filter that was given up; Trees treats it like
   * false.
   */
  onlyEvergreens: boolean | undefined = false
  /**
   * Set before the page is built, like a text kept from the last time, so that the field has
   * something to open with.
   */
  #text = 'ced'

  override get lastLoadInitiationTime() {
    return undefined
  }

  override reload(): void {
    this.reloads++
  }

  get textFilter(): string {
    return this.#text
  }

  set textFilter(text: string | undefined) {
    this.#text = text ?? ''
    this.notifyListeners()
  }

  get trees(): string[] {
    // Only the names are put in lower case, not the text, so the tests have to type in lower case:
    // 'Er' would match nothing.
    return trees.filter(name => name.toLowerCase().includes(this.#text))
  }
}

function Trees() {
  const state = usePageState(TreesState)!
  // The text is judged before the category, so the message about evergreens can appear only while
  // the text matches some tree.
  const placeholder = useBrowserPlaceholder({
    hasFilterMatches: state.trees.length > 0,
    hasCategoryFilterMatches: !state.onlyEvergreens,
    noContent: { icon: 'album', description: 'No trees at all' },
    noCategoryFilterMatches: {
      description: 'No evergreens',
      action: () => {
        state.onlyEvergreens = false
        state.notifyListeners()
      },
    },
  })
  return (
    <BrowserBody title="Trees" placeholder={placeholder}>
      <BrowserRows
        itemCount={state.trees.length}
        rowHeight={64}
        renderRow={index => <Text>{state.trees[index]}</Text>}
      />
    </BrowserBody>
  )
}

test('a browser opens filtered as it was left, and says what filters everything away', async () => {
  const preferences = di.get(PreferencesManager)
  const core = new SampleCore()
  const state = new TreesState()
  const { screen } = mountOnNavigator(
    <Localizations locale={new Locale('en')}>
      <SampleCoreScope core={core}>
        <BaseBrowserPage pageLabel="Trees" automationIdPrefix="trees" createPageState={() => state}>
          <Trees />
        </BaseBrowserPage>
      </SampleCoreScope>
    </Localizations>,
  )
  await settle()
  const shown = () => trees.filter(name => screen.has(name))
  expect(shown()).toEqual(['Cedar'])
  await screen.type('trees_field', 'er')
  expect([shown(), state.textFilter]).toEqual([['Alder'], 'er'])

  await screen.type('trees_field', 'oak')
  expect([shown(), screen.has('No matches for oak')]).toEqual([[], true])
  await screen.tap('trees_button')
  expect([shown(), state.textFilter]).toEqual([trees, ''])

  // The text was cleared just before, so it is the category's message that must show. The rows go
  // because the placeholder takes their place; state.trees still has all three.
  state.onlyEvergreens = true
  state.notifyListeners()
  await settle()
  expect([shown(), screen.has('No evergreens')]).toEqual([[], true])
  await screen.tap('trees_button')
  expect(shown()).toEqual(trees)

  // The frame listens to these settings while it is mounted. One notification makes one reload; if
  // the listener outlived the page, the count after unmounting would be 2.
  preferences.browseSettings.notifyListeners()
  expect(state.reloads).toBe(1)
  screen.unmount()
  preferences.browseSettings.notifyListeners()
  expect(state.reloads).toBe(1)
})

test('filters that were given up stay so when the page is built anew', async () => {
  const states: TreesState[] = []
  const { navigator } = mountOnNavigator(undefined)
  const build = () => (
    <Localizations locale={new Locale('en')}>
      <SampleCoreScope core={new SampleCore()}>
        <BaseBrowserPage
          pageLabel="Trees"
          createPageState={() => {
            // A new state starts with the filter on, so an undefined in the second one can only
            // have come from restore.
            const state = new TreesState()
            state.onlyEvergreens = true
            states.push(state)
            return state
          }}
          enteredFilters={{
            read: state => state.onlyEvergreens,
            restore: (state, evergreens) => {
              state.onlyEvergreens = evergreens
            },
          }}
        >
          <Trees />
        </BaseBrowserPage>
      </SampleCoreScope>
    </Localizations>
  )
  const page = new Route({ build })
  void navigator.push(page)
  await settle()
  // The frame must tell a revived undefined from having nothing to revive. It does so by testing
  // the revived object, not the filters in it.
  states[0]!.onlyEvergreens = undefined
  // Once covered, a route that doesn't maintain its state is dropped, so the pop below has to
  // build the page a second time. This must be set before the other route is pushed.
  page.maintainState = false
  void navigator.push(new Route({ build: () => undefined }))
  await settle()
  navigator.pop()
  await settle()
  // The length is checked beside the value because a second state that was never made would also
  // read as undefined.
  expect([states.length, states[1]?.onlyEvergreens]).toEqual([2, undefined])
})

test('the sort menu of a page that shows classical music only has the colour of its background', async () => {
  // createAccent hands this very instance to the page, so the loop below can switch it while the
  // page is up.
  const accent = new ClassicalBackgroundAccentContentGenerator()
  const sort = { items: [], selected: '', isAscending: true, onSortChosen() {}, onDirectionChosen() {} }
  const { screen } = mountOnNavigator(
    <TarnTheme type="light">
      <Localizations locale={new Locale('en')}>
        <SampleCoreScope core={new SampleCore()}>
          <BaseBrowserPage
            pageLabel="Trees"
            automationIdPrefix="trees"
            createPageState={() => new TreesState()}
            createAccent={() => accent}
          >
            <BrowserHeadingMenuSection sort={sort} />
          </BaseBrowserPage>
        </SampleCoreScope>
      </Localizations>
    </TarnTheme>,
  )
  await settle()
  const colors: unknown[] = []
  for (const isClassical of [false, true]) {
    accent.setIsClassical(isClassical)
    await settle()
    await screen.tap('trees_sort')
    const [menu] = screen.all(({ props }) => props.accessibilityRole === 'menu')
    colors.push((flattenStyle(menu!.props.style) as Style).backgroundColor)
    // Closes the menu, so that the next round opens a new one with the colour of that moment.
    await screen.back()
  }
  expect(colors).toEqual(['#f5f7fa', '#edeae4'])
})
