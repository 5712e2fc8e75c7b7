/*
 * Checks the count of stored objects through the mounted view with a real store, and the wording
 * of each outcome of a rebuild with a core made up for it. The first test then closes the store,
 * so that the same button has to show a failure and be usable again.
 */
import { expect, test } from 'vitest'
import { di } from '#common/service_locator.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { Core } from '#src/core/core.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { openStore } from '#src/database/open_store.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { DatabaseDebugInfo } from './database_info.tsx'
import { rebuildPageCache } from './page_cache_info.tsx'

givenTestApp()

test('stored objects are counted in a thread of their own, and a thread that fails can be followed by another', async () => {
  const store = await openStore(`${process.env['LUMO_HOME']}/store`)
  // Taken in turn by `index % 3`, so 102 objects make 34 of each kind. The first has both fields
  // and must count as a track. The third has no metadata and counts in the total alone.
  const objects = [{ album: { title: 'a' }, albumFormat: 'cd' }, { albumFormat: 'cd' }, undefined]
  // 102 is more than the 100 objects that the count reads at once, so it has to go on to a second
  // page.
  store.box(CoreObjectState).putMany(
    Array.from({ length: 102 }, (_, index) => {
      const state = new CoreObjectState({ objectId: `${index}` })
      state.metadata = objects[index % 3]
      if (index === 0) state.trackAlbumId = 'a'
      return state
    }),
  )
  const { screen } = mountControl(<DatabaseDebugInfo core={{ store } as Core} />)
  await screen.tap('Refresh')
  expect(screen.has('Refreshing...')).toBe(true)
  const counts = /total count: 102\nalbum count: 34\ntrack count: 34\nmigrated .*: 1$/
  // Polled, because the answer comes from another thread at a time the test can't know.
  await expect.poll(() => screen.has(counts)).toBe(true)

  // With the store closed, the next count has to fail.
  store.close()
  await screen.tap('Refresh')
  await expect.poll(() => screen.has('Counting failed: StoreNotOpenError')).toBe(true)
  expect(screen.has('Refresh')).toBe(true)
})

test('a rebuild of the kept pages tells what became of it', async () => {
  const preferences = di.get(PreferencesManager)
  // Plays one rebuild that starts at generation 4. The made-up run sets the generation and resets
  // the flag only when `isComplete` is true.
  const outcomeOf = (isOnline: boolean, generationAfter: number, isComplete: boolean) => {
    const pageCache = { generation: 4 }
    const run = async () => {
      pageCache.generation = generationAfter
      preferences.browseSettings.needsToRebuildPageCache = !isComplete
    }
    return rebuildPageCache({ connectivity: { isOnline }, pageCache, rebuildPageCache: run } as Core)
  }
  // Generation 5 and a complete run would be a success, so being offline alone decides here.
  expect(await outcomeOf(false, 5, true)).toBe('rebuild skipped — offline')
  expect(await outcomeOf(true, 5, true)).toBe('rebuild OK — generation 4 to 5')
  // Both marks are bad in this case, and the generation is judged first, hence 'stuck' and not
  // 'not complete'.
  expect(await outcomeOf(true, 4, false)).toBe('rebuild FAILED — generation stuck at 4')
  expect(await outcomeOf(true, 5, false)).toBe('rebuild FAILED — generation 5 is not complete')
})
