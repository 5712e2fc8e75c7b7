/*
 * Checks how the home page is remembered and given up. The first test changes what a fake server
 * offers and which profile is selected, moving the clock so that kept answers run out between
 * reads. The second uses a page that never ends to show that readers share one request and that
 * its failure isn't kept.
 */
import { from, NEVER } from 'rxjs'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { TestCore } from '#src/library/objects/testing/test_core.ts'
import { ResponseFragment } from '#src/records/response_fragment.ts'
import type { CarLibraryCore } from './car_library_core.ts'
import { readHomePage } from './home_page.ts'

givenTestApp()
let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
afterEach(() => time.restore())

test('what a profile had at home stays while the server has nothing for it', async () => {
  // Reads parts at each call, so the page follows whatever mixesOf has set last.
  const api = { profileId: 'ada', getHomePage: () => from(parts) }
  const core = Object.assign(new TestCore(), {
    api,
    connectivity: { isOnline: true },
  }) as unknown as CarLibraryCore
  let parts: ResponseFragment[] = []
  const mixesOf = async (...mixIds: string[]) => {
    const body = JSON.stringify({ mixes: mixIds.map(mixId => ({ mixId, descriptionType: 'GenreMix' })) })
    const headers = { 'x-tarnhaus-fragment-type': ['page.home.your_daily_mixes'] }
    parts = mixIds.length > 0 ? [new ResponseFragment({}, { headers, body: Buffer.from(body) })] : []
    // An answer is kept for 5000 ms; without this step a read could get the previous one instead
    // of the new parts.
    await time.advance(5000)
    return (await readHomePage(core, 'carPlay')).mixes.map(({ mixId }) => mixId)
  }
  expect(await mixesOf()).toEqual([])
  expect(await mixesOf('1', '2')).toEqual(['1', '2'])
  expect(await mixesOf()).toEqual(['1', '2'])
  // Pages are remembered by car and profile, so what ada had must not show up here.
  api.profileId = 'family'
  expect(await mixesOf()).toEqual([])
  api.profileId = 'ada'
  expect(await mixesOf('3')).toEqual(['3'])
})

test('a page that does not come to its end is given up, and then asked for anew', async () => {
  const getHomePage = vi.fn(() => NEVER)
  const core = { api: { profileId: 'ada', getHomePage }, profileManager: { selectedProfile: {} } }
  const read = () => readHomePage(core as unknown as CarLibraryCore, 'carPlay')
  const outcome = Promise.allSettled([read(), read()])
  // A CarPlay page has 15 seconds of patience: one millisecond earlier both reads still wait on
  // the same request.
  await time.advance(14_999)
  expect(getHomePage).toHaveBeenCalledTimes(1)
  await time.advance(1)
  expect((await outcome).map(({ status }) => status)).toEqual(['rejected', 'rejected'])
  void read().catch(() => {})
  expect(getHomePage).toHaveBeenCalledTimes(2)
})
