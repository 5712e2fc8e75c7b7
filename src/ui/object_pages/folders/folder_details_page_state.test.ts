/*
 * Drives FolderDetailsPageState against a scripted server. Each request opens a stream on the
 * TestPage and notes its filter in asked, so the tests can tell what was fetched from what was
 * worked out locally. A test opens a state, sends an answer and compares the lists; the stored
 * preferences are shared between states, which is how one page affects the next.
 */
import { beforeEach, expect, test } from 'vitest'
import { di } from '#common/service_locator.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { partOf, TestPage, TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { FolderDetailsPageState, folderTrackSorts } from './folder_details_page_state.ts'

const app = givenTestApp()
let server: TestPage
let asked: (string | undefined)[]
let preferences: PreferencesManager['folderBrowserPreferences']
beforeEach(() => {
  server = new TestPage()
  asked = []
  // The same object that the state gets for itself, so changes made here reach it through its
  // listener.
  const manager = di.get(PreferencesManager)
  preferences = manager.folderBrowserPreferences
})

const location = { locationId: '1', relativePath: 'Jazz' }
const open = (serverAnswering: 'well' | 'no' = 'well') => {
  const getFolderDetailsPage = (_: unknown, _location: unknown, textFilter: string | undefined) => {
    asked.push(textFilter)
    return server.open()
  }
  const core = Object.assign(new TestPageCore(), { api: { getFolderDetailsPage } })
  // Set before the state is made, since its constructor begins to load.
  core.connectivity.serverAnswering = serverAnswering
  return new FolderDetailsPageState(core as never, location)
}

const part = (name: string, json: object) => partOf(`page.folderdetails.${name}`, json)
const entry = (pathName: string, fileSizeBytes?: number) => ({
  contentLocation: location,
  type: 'folder',
  pathName,
  fileSizeBytes,
})

/**
 * Sends a whole page and ends it. Each sort gets ids that bear its name, such as 'size 1', so a
 * test can see which list was used. Without tracks the fallback is cut to nothing too, which makes
 * the folder truly empty.
 */
function answer(folders: object[] = [], tracks: string[] = []) {
  server.send(
    part('info', { currentFolder: entry('Jazz') }),
    part('folders', { folders }),
    ...Object.values(folderTrackSorts).map(sort =>
      part(`tracks.sorted.${sort}`, {
        primarySort: tracks.map(id => `${sort} ${id}`),
        fallbackSort: sort === 'most_played' ? undefined : ['last'].slice(0, tracks.length),
      }),
    ),
    part('other', { folders: [] }),
    part('tracksExtraInfo', {}),
  )
  server.end()
}

// Descending tracks are the joined lists reversed: 'name 1', 'name 2', 'last' becomes 'last',
// 'name 2', 'name 1'. Folders turn round only by name or size; by album they stay ascending by
// name. The Bee has no size and counts as 0, below 5 and 9. An unknown identifier falls back to
// length.
test.each([
  ['FolderDetailsTrackSort.name', true, ['Ark', 'The Bee', 'Cow'], ['name 1', 'name 2', 'last']],
  ['folderdetailstracksort.NAME', false, ['Cow', 'The Bee', 'Ark'], ['last', 'name 2', 'name 1']],
  ['FolderDetailsTrackSort.size', false, ['Ark', 'Cow', 'The Bee'], ['last', 'size 2', 'size 1']],
  ['FolderDetailsTrackSort.album', false, ['Ark', 'The Bee', 'Cow'], ['last', 'album 2', 'album 1']],
  ['FolderDetailsTrackSort.mostPlayed', true, ['Ark', 'The Bee', 'Cow'], ['most_played 1', 'most_played 2']],
  ['unheard of', true, ['Ark', 'The Bee', 'Cow'], ['length 1', 'length 2', 'last']],
])('by %s, ascending %s, there are %j and %j', (sort, isAscending, folders, tracks) => {
  const state = open()
  answer([entry('The Bee'), entry('Cow', 5), entry('Ark', 9)], ['1', '2'])
  preferences.sortIsAscending = isAscending
  preferences.trackSort = sort
  expect([state.folders.map(({ pathName }) => pathName), state.trackIds]).toEqual([folders, tracks])
  // Sorting asks the server for nothing more.
  expect(asked).toHaveLength(1)
  state.dispose()
})

test('a folder is filtered by the server, and the next one opens with the same filter', () => {
  const state = open()
  answer([entry('Ark')])
  state.textFilter = ' be '
  // What was there stays until there is an answer.
  expect([asked, state.folders.length]).toEqual([[undefined, 'be'], 1])
  answer()
  // The filter is set, so finding nothing doesn't mean that the folder is empty.
  expect([state.isNotEmpty, state.hasFilterMatches]).toEqual([true, false])

  // More letters can't find more.
  state.textFilter = 'bee'
  // Since 'bee' contains 'be', which had no matches, the state answers without a request. It still
  // stores the new filter.
  expect(asked).toHaveLength(2)

  const next = open()
  next.textFilter = ''
  // The third request is the opening of the next page, which took 'bee' from the preferences.
  expect([asked.slice(2), preferences.textFilter]).toEqual([['bee', undefined], undefined])
  // The first page still shows what it was filtered by.
  state.textFilter = ''
  expect([state.textFilter, asked.length]).toEqual([undefined, 5])
  next.dispose()
  state.dispose()
})

test('only a server that has answered can say that a folder is gone', async () => {
  const state = open('no')
  for (const _ of [1, 2]) {
    // Breaks whichever stream was opened last.
    server.streams.at(-1)?.error(new Error('broken'))
    await app.time.advance(1000)
  }
  // A failed load counts as not empty, so the page doesn't claim that the folder is gone.
  expect([state.loadFailed, state.isNotEmpty]).toEqual([true, true])
  state.reload()
  // Ends the new stream without any part. This is an answer, so now the folder does count as gone.
  server.end()
  expect(state.isNotEmpty).toBe(false)
  state.dispose()
})
