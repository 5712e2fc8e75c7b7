/*
 * Checks that the chosen sort of compositions outlives the page it was chosen on, and that late or
 * failed answers don't spoil the list. The subclass leaves each load open until the test answers
 * it, so answers can come in any order. Both tests register a preferences manager before they
 * create a state, whose constructor already reads from it.
 */
import { expect, test } from 'vitest'
import { settle } from '#common/testing/virtual_clock.ts'
import { di } from '#src/app/service_locator.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { CompositionBrowserSpec } from './composition_browser_spec.ts'
import { CompositionBrowserState } from './composition_browser_state.ts'

const app = givenTestApp()

class Compositions extends CompositionBrowserState<string> {
  /**
   * In the order of the questions, so the last one belongs to the latest load.
   */
  readonly answers: PromiseWithResolvers<string>[] = []

  protected override loadBrowser(): Promise<string> {
    const answer = Promise.withResolvers<string>()
    this.answers.push(answer)
    return answer.promise
  }
}

test('every artist page opens with the sort that was chosen last', async () => {
  const manager = new PreferencesManager(app.preferences)
  di.registerSingleton(PreferencesManager, manager)
  const stored = manager.artistCompositionsBrowserPreferences
  // A new spec each time, so what two states have in common can only come from the preferences.
  const open = () => new Compositions(new CompositionBrowserSpec())
  const shown = (state: Compositions) => [state.sort.split('.')[1], state.browserSpec.ascending]

  const first = open()
  expect(shown(first)).toEqual(['popularity', false])
  // A newly chosen sort by title goes up; choosing it again below turns it round.
  first.sortBy('CompositionsDetailsBrowserSort.title')
  expect(shown(first)).toEqual(['title', true])
  first.sortBy('CompositionsDetailsBrowserSort.title')
  expect(shown(open())).toEqual(['title', false])
  first.sortBy('CompositionsDetailsBrowserSort.popularity')
  expect(shown(open())).toEqual(['popularity', false])
  // An unknown name opens as popularity, and opening doesn't overwrite what is stored.
  stored.sort = 'CompositionsDetailsBrowserSort.unheardOf'
  expect([...shown(open()), stored.sort]).toEqual([
    'popularity',
    false,
    'CompositionsDetailsBrowserSort.unheardOf',
  ])
})

test('the list shows the answer to the latest question, and keeps it when a later one fails', async () => {
  di.registerSingleton(PreferencesManager, new PreferencesManager(app.preferences))
  const state = new Compositions(new CompositionBrowserSpec())
  state.sortBy('CompositionsDetailsBrowserSort.title')
  await settle()
  // Both questions are still open: the one from opening the list and the one from sorting by
  // title.
  const [byPopularity, byTitle] = state.answers
  byTitle!.resolve('by title')
  await settle()
  // The older answer comes last and must not replace the newer one.
  byPopularity!.resolve('by popularity')
  await settle()
  expect([state.data, state.loading]).toEqual(['by title', false])

  // Telling the listeners is enough to load again, even with nothing changed.
  state.browserSpec.notifyListeners()
  await settle()
  expect(state.loading).toBe(true)
  state.answers.at(-1)!.reject('unreachable')
  await settle()
  // The failure is reported beside the old data, and loading ends.
  expect([state.data, state.error, state.loading]).toEqual(['by title', 'unreachable', false])
  // Once disposed, the state no longer answers to its spec.
  state.dispose()
  state.browserSpec.notifyListeners()
  expect(state.loading).toBe(false)
})
