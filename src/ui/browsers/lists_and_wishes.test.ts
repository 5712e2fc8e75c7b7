/*
 * Puts a LibraryBrowserPageState for albums in front of a BrowsedLibrary that plays the server,
 * and compares the ids it lists with those the library should give. Each test gets a new library,
 * registered as the API, and the album preferences under which its page states are opened. A test
 * changes what the library holds, how it treats requests or what the state wishes for, and then
 * moves the app's clock on, since nothing has settled before that. Ids are single letters, so a
 * list reads as a word such as 'bc'.
 */
import { beforeEach, expect, test } from 'vitest'
import { di } from '#common/service_locator.ts'
import { chanceOf } from '#common/testing/chance.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { Locale } from '#src/l10n/locale.ts'
import { S } from '#src/l10n/s.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { API } from '#src/server_api/api.ts'
import { LibraryBrowserPageState } from './library_browser_page_state.ts'
import { BrowsedLibrary, onlyJazz } from './testing/browsed_library.ts'

const app = givenTestApp()
let library: BrowsedLibrary
let preferences: PreferencesManager['albumBrowserPreferences']
// The library has to be registered as the API before a page state is made, and it is new each
// time, so that favourites, downloads and refusals of one test don't reach the next.
beforeEach(() => {
  S.load(new Locale('en'))
  const manager = di.get(PreferencesManager)
  preferences = manager.albumBrowserPreferences
  library = new BrowsedLibrary()
  di.registerSingleton(API, new API(library))
})

/** Longer than a page takes to fail for good. */
const quiet = () => app.time.advance(60_000)

/**
 * Hands the state back after a minute of the app's clock, when its first load has either come or
 * failed. A test that wants to look earlier makes the state itself.
 */
async function open(options = {}) {
  const state = new LibraryBrowserPageState(library, 'album', options)
  await quiet()
  return state
}
/**
 * One string holds both the members and their order, so a single comparison covers the two.
 */
const shown = ({ ids }: LibraryBrowserPageState) => ids.join('')

type Happening = (state: LibraryBrowserPageState) => unknown
const refuse = () => {
  library.treat = () => ({ answer: 'refusal' })
}

// Each case begins with b and c as favourites and the filter on. What it does may return a
// promise, which is awaited before the last quiet minute.
test.each<[what: string, happens: Happening]>([
  [
    'the server refuses the list without the favourites’ filter',
    state => {
      refuse()
      state.requireIsFavorite = false
    },
  ],
  [
    'the server is lost as that filter goes',
    async state => {
      // The request for the wider list hangs unanswered for a minute first, and only then is the
      // server lost.
      library.treat = () => ({ answer: 'silence' })
      state.requireIsFavorite = false
      await quiet()
      library.loseServer()
    },
  ],
  [
    'the server refuses the list for a focus',
    async state => {
      // The filter goes while the server still answers, so that the refusal meets nothing but the
      // request for the focus.
      state.requireIsFavorite = false
      await quiet()
      refuse()
      state.focusCubit?.toggleFilter(onlyJazz)
      state.applyFocus()
    },
  ],
  ['an album is no favourite any more', () => library.setFavorite('b', false)],
  [
    'an album is deleted for good',
    async state => {
      // The album a is no favourite, so the filter has to go before its deletion can show in the
      // list.
      state.requireIsFavorite = false
      await quiet()
      library.remove('a')
    },
  ],
])('a list answers the wishes above it, or says that it cannot, when %s', async (_, happens) => {
  for (const id of ['b', 'c']) library.setFavorite(id, true)
  preferences.requireIsFavorite = true
  const state = await open()
  expect(shown(state)).toBe('bc')
  await happens(state)
  await quiet()
  // A page that admits it has nothing to show passes. What fails is a list that belongs to other
  // wishes than those above it.
  if (!state.hasNothingToShow) expect(shown(state)).toBe(library.answerTo(state))
})

test('an album that the user takes out of the library is listed no more, with or without the server', async () => {
  const state = await open()
  const { libraryManager } = library
  // With 'abcdef' the first round leaves 'acdef' and the second 'adef'. The server is lost in the
  // first round and not found again, so c goes without any server.
  for (const id of ['b', 'c']) {
    const before = shown(state)
    libraryManager.pendingRemoveFromLibrary('me', id)
    await app.time.advance(200)
    expect(shown(state)).toBe(before.replace(id, ''))
    library.loseServer()
    await quiet()
    expect(shown(state)).toBe(before.replace(id, ''))
  }
  libraryManager.pendingAddToLibrary('me', 'b')
  await quiet()
  expect(shown(state)).toContain('b')
  for (const id of 'abcdef') libraryManager.pendingRemoveFromLibrary('me', id)
  await quiet()
  expect(state.isNotEmpty).toBe(false)
})

test('an album that the server keeps, although the user has taken it out, is listed again', async () => {
  const state = await open()
  const before = shown(state)
  library.libraryManager.pendingRemoveFromLibrary('me', 'b')
  await quiet()
  expect(shown(state)).toBe(before.replace('b', ''))
  // It has heard of that, and names no change.
  library.libraryManager.clearPendingLibraryItems()
  // The pending removal is cleared before the event, so that nothing hides b any more when the
  // list hears of the sync.
  bus.emit(new Event('sync.success'))
  await quiet()
  expect(shown(state)).toBe(before)
})

// The number of the evening is all that differs between the cases: it feeds the chance from which
// each step is drawn, so a failing evening can be run again by its number.
test.each(Array.from({ length: 25 }, (_, evening) => evening))(
  'whatever happens in evening %s, a list answers the wishes above it',
  async evening => {
    const chance = chanceOf(evening)
    const pick = <T>(all: readonly T[]) => all[chance(all.length)] as T
    const coin = () => chance(2) === 0
    library.setTagged(['b', 'c'])
    const state = await open(pick([{}, {}, { initialTagId: 'tag' }, { downloadablesOnly: true }]))
    const happenings: (() => unknown)[] = [
      () => {
        const answer = pick(['page', 'refusal', 'half a page', 'silence'] as const)
        // Drawn once for all requests until the next change. Drawn per request, the later steps
        // would depend on how many requests the list happens to make.
        const treatment = { answer, after: chance(8000) }
        library.treat = () => treatment
      },
      () => library.loseServer(),
      () => library.findServer(),
      () => library.setFavorite(pick([...'abcdef']), coin()),
      () => library.setOnPhone(pick([...'abcdef']), coin()),
      () => library.setTagged([...'abcdef'].filter(coin)),
      () => library.texts.size > 3 && library.remove(pick([...library.texts.keys()])),
      () => {
        state.requireIsFavorite = coin()
      },
      () => {
        state.requireIsDownloaded = coin()
      },
      () => {
        state.tagFilter = coin() ? [library.tag] : []
      },
      () => {
        state.textFilter = pick(['', 'am', 'amber', 'x'])
      },
      () => {
        state.sortIsAscending = coin()
      },
      () => state.sortBy(`AlbumBrowserSort.${pick(['artist', 'albumTitle'])}`),
      () => {
        state.focusCubit?.toggleFilter(onlyJazz)
        state.applyFocus()
      },
      () => state.clearCategoryFilters(),
      () => state.reload(),
    ]
    for (let step = 0; step < 40; step++) {
      pick(happenings)()
      // The pauses are mostly shorter than the up to eight seconds an answer may take, so answers
      // also arrive after the wishes they were meant for have changed.
      await app.time.advance(pick([0, 20, 500, 6000]))
    }
    library.treat = () => ({ answer: 'page' })
    library.findServer()
    await quiet()
    // A list that has given up may be loaded anew by hand. One that still shows something has to
    // catch up by itself.
    if (state.hasNothingToShow) state.reload()
    await quiet()
    expect([state.hasNothingToShow, shown(state)]).toEqual([false, library.answerTo(state)])
    state.dispose()
  },
)

test('a list that was stored for a filter does not pass for the whole library', async () => {
  library.setFavorite('b', true)
  preferences.requireIsFavorite = true
  const narrowed = await open()
  narrowed.dispose()
  preferences.requireIsFavorite = false
  // With no answer coming, only something stored could fill the second list. It may stay empty or
  // show all six, but not the 'b' stored under the filter.
  library.treat = () => ({ answer: 'silence' })
  const state = await open()
  if (!state.hasNothingToShow) expect(shown(state)).toBe('abcdef')
})

test.each([
  ['while the list is still to come', 1000, undefined],
  ['while a search finds none of them', 60_000, 'amber'],
])('a download that ends %s leaves the wish for downloads alone', async (_, time, text) => {
  preferences.requireIsDownloadedField = true
  library.onPhone.add('b')
  library.pages.clear()
  // Pages take three seconds: after one second the list is still to come, after sixty it is there
  // and 'amber' hides it.
  library.treat = () => ({ answer: 'page', after: 3000 })
  const state = new LibraryBrowserPageState(library, 'album')
  await app.time.advance(time)
  state.textFilter = text
  library.setOnPhone('d', true)
  await quiet()
  state.textFilter = undefined
  // Were the wish for downloads dropped, the other albums would be listed beside b and d.
  expect(shown(state)).toBe('bd')
})

test('the library stays filtered by the tag that was looked at last, within its focus', async () => {
  library.setTagged(['b', 'c'])
  library.setFavorite('b', true)
  preferences.requireIsFavorite = true
  preferences.focusFilter = { filters: [onlyJazz], criteriaModes: {} }
  const tagged = await open({ initialTagId: 'tag' })
  tagged.dispose()
  // Of the tagged b and c the focus leaves c, which is no favourite, so the wish for favourites
  // doesn't hold here. The second state is opened without a tag and still gives 'c'.
  expect([shown(tagged), shown(await open())]).toEqual(['c', 'c'])
})

test.each([
  ['strauss', 'Strauß'],
  ['coeur', 'Cœur'],
])('whoever types "%s" letter by letter finds %s', async (typed, name) => {
  library.texts.set('a', name.normalize('NFD').toLowerCase())
  const state = await open()
  // No time passes between the letters or before the look, so the filter has to work at once. On
  // the way 'straus' ends in the middle of the 'ß', and that must not lose the album for the full
  // word.
  for (let end = 1; end <= typed.length; end++) state.textFilter = typed.slice(0, end)
  expect(shown(state)).toBe('a')
})
