/*
 * Runs smart downloads on a started phone core, with free disk space and battery level answered by
 * the tests. The first test goes through one whole life of them, from switched off to cleared out.
 * The others spy on `StaticAPI.getSmartDownloadInfo`, so that they decide what is chosen and when
 * the answer comes. Three of these begin with `givenFullSelection` and remove everything at
 * different moments; the last one sets the user's decisions against the server's. Disk, battery
 * and spies are put back after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { di } from '#common/service_locator.ts'
import { phoneControl } from '#platform/phone.ts'
import { givenCore } from '#src/core/testing/core_phone.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { SmartDownloadResponse } from '#src/records/downloads/download_records.ts'
import { StaticAPI } from '#src/server_answers/static_api.ts'
import { SmartDownloadController } from './smart_download_controller.ts'

const phone = givenCore()
/** In megabytes. */
const reserve = 5120
const { battery, disk } = phoneControl
// 5220 MB free is 100 MB above the reserve, and these 100 MB are the upper bound for what the
// first test may fill.
beforeEach(() => disk.freeSpaceAnswer.give(reserve + 100))
afterEach(() => {
  disk.freeSpaceAnswer.reset()
  battery.levelAnswer.reset()
  vi.restoreAllMocks()
})

test('smart downloads fill the room that they have, wait for the phone, and make room again', async () => {
  const core = await phone.startWithLibrary()
  const { downloadManager: downloads } = core
  const { smartDownloads } = downloads
  const { downloadsPreferences, smartDownloadPreferences: preferences } = di.get(PreferencesManager)
  downloads.changeQuality('lossy')
  expect([downloadsPreferences.downloadQuality, preferences.enabled]).toEqual(['lossy', false])
  expect(await smartDownloads.requestUpdate({ forceUpdate: true })).toBe('notEnabled')

  // Together with the 20 below this marks the limit: the same forced request is refused at 19 and
  // goes through at 20. `forceUpdate` doesn't get past this rule.
  battery.levelAnswer.give(19)
  preferences.enabled = true
  expect(await smartDownloads.requestUpdate({ forceUpdate: true })).toBe('prohibitedByEnvironmentRules')
  expect(downloads.hasDownloads).toBe(false)

  // What they fill isn't free any more, which is no reason to let them go.
  disk.freeSpaceAnswer.giveBy(
    async () => reserve + 100 - (await smartDownloads.space.consumedStorageCapacity()) / 2 ** 20,
  )
  battery.levelAnswer.give(20)
  await smartDownloads.requestUpdate({ forceUpdate: true })
  await vi.waitFor(() => expect(smartDownloads.state).toBe('active'))
  // Nothing pending would also be true before anything was chosen, so the finished update and a
  // completed download must hold at the same time.
  const isFull = async () => {
    expect(downloads.hasPendingDownloads).toBe(false)
    expect(preferences.lastUpdateWasTerminal).toBe(true)
    expect((await downloads.completedSmartDownloads()).length).toBeGreaterThan(0)
  }
  await vi.waitFor(isFull)
  const consumed = await smartDownloads.space.consumedStorageCapacity()
  expect(consumed).toBeGreaterThan(20 * 2 ** 20)
  expect(consumed).toBeLessThanOrEqual(100 * 2 ** 20)
  // So soon after an update a plain request is turned away. The forced one below gets past the
  // interval and finds nothing more to fetch.
  expect(await smartDownloads.requestUpdate()).toBe('intervalNotExpired')

  expect(await smartDownloads.requestUpdate({ forceUpdate: true })).toBe('noUpdatesExist')

  // Nothing is left to go on with.
  for (const isPaused of [true, false]) {
    smartDownloads.setPauseState(isPaused)
    await vi.waitFor(() => expect(smartDownloads.state).toBe(isPaused ? 'paused' : 'idle'))
  }

  // 5020 MB is 100 MB short of the reserve, and as no more than 100 MB were filled, nothing can
  // stay. The wait lets `freeDiskSpaceNotifier` take in the new figure before the update is asked
  // for.
  disk.freeSpaceAnswer.give(reserve - 100)
  await vi.waitFor(async () => expect(await smartDownloads.space.availableStorageCapacity()).toBe(0))
  await smartDownloads.requestUpdate({ forceUpdate: true })
  await vi.waitFor(() => expect(downloads.hasDownloads).toBe(false))
})

/** A phone that has all that the server has chosen for it: an album. */
async function givenFullSelection() {
  // So much room that space doesn't limit what is fetched.
  disk.freeSpaceAnswer.give(100_000)
  const core = await phone.startWithLibrary()
  const { downloadManager: downloads } = core
  const { smartDownloadPreferences: preferences } = di.get(PreferencesManager)
  const objectId = '47:1:foundry-hours'
  // Without a record of the album on the server, the first answer chooses it.
  phone.server.musicServer.downloads.delete(objectId)
  const answer = { after: Promise.resolve() }
  const chosen = vi.spyOn(StaticAPI, 'getSmartDownloadInfo').mockImplementation(async () => {
    // Read before the wait: a delayed answer tells what the server knew when it was asked, not
    // when it answers.
    const isKnown = phone.server.musicServer.downloads.has(objectId)
    await answer.after
    return { data: { download: isKnown ? [] : [{ objectId, objectType: 'album' }], remove: [] } }
  })
  downloads.changeQuality('lossy')
  preferences.enabled = true
  await vi.waitFor(() => expect(preferences.lastUpdateWasTerminal).toBe(true))
  expect(downloads.isDownloaded(objectId)).toBe(true)
  // Forgets the calls made while filling, so that a later `toHaveBeenCalled` means a new question.
  // The fake answer stays in place.
  chosen.mockClear()
  return {
    core,
    downloads,
    chosen,
    answer,
    isBack: () => expect(downloads.isDownloaded(objectId)).toBe(true),
  }
}

test('whoever removes everything has them chosen anew, also from a server that hears late of what was removed', async () => {
  const { core, downloads, chosen, isBack } = await givenFullSelection()
  // Bound before the spy takes its place, or the fake would call itself.
  const sync = core.sync.bind(core)
  const late = Promise.withResolvers<void>()
  vi.spyOn(core, 'sync').mockImplementation(options => late.promise.then(() => sync(options)))
  await downloads.removeAllDownloadedItems()
  // The question has to come while the sync is still held back. The server then has the album on
  // record and chooses nothing, so `isBack` can only come true through a later question.
  await vi.waitFor(() => expect(chosen).toHaveBeenCalled())
  late.resolve()
  await vi.waitFor(isBack)
})

test('so does whoever removes everything while the server still chooses', async () => {
  const { core, downloads, chosen, answer, isBack } = await givenFullSelection()
  const late = Promise.withResolvers<void>()
  answer.after = late.promise
  // Not awaited here: the answer waits for `late`, which is resolved further down, so the test
  // would hang.
  const request = downloads.smartDownloads.requestUpdate({ forceUpdate: true })
  await vi.waitFor(() => expect(chosen).toHaveBeenCalled())
  await downloads.removeAllDownloadedItems()
  // The server learns of the removal only after it was asked. The answer under way still counts
  // the album as present and brings nothing, so another one must follow.
  await core.sync()
  late.resolve()
  await request
  await vi.waitFor(isBack)
})

test('so does whoever removes everything and closes the application at once', async () => {
  const { core, downloads, chosen } = await givenFullSelection()
  // Ends the controller before the removal, so that it can't ask the server itself.
  downloads.smartDownloads.dispose()
  await downloads.removeAllDownloadedItems()
  await core.sync()
  expect(chosen).not.toHaveBeenCalled()
  // Stands for the next start, on the same core and manager. `init` alone must lead to the
  // question, as no update is requested here.
  const next = new SmartDownloadController(core, downloads)
  next.init()
  await vi.waitFor(() => expect(chosen).toHaveBeenCalled())
  next.dispose()
})

test('what the user decides while smart downloads are chosen or under way holds', async () => {
  disk.freeSpaceAnswer.give(100_000)
  const core = await phone.startWithLibrary()
  const { downloadManager: downloads } = core
  const { smartDownloads } = downloads
  const { smartDownloadPreferences: preferences } = di.get(PreferencesManager)
  downloads.changeQuality('lossy')
  // `last` is the second name, not the final one; it is called so because it is put behind
  // `others` in the list to download.
  const [first, last, ...others] = [
    'net-loft',
    'winter-glass',
    'foundry-hours',
    'neon-estuary',
    'linka-911',
  ].map(name => ({ objectId: `47:1:${name}`, objectType: 'album' as const }))
  const nothing: SmartDownloadResponse = { download: [], remove: [] }
  let answer = nothing
  let whileAsked = () => {}
  vi.spyOn(StaticAPI, 'getSmartDownloadInfo').mockImplementation(async () => {
    // The answer is fixed before `whileAsked` runs, so what happens there comes too late to change
    // it.
    const data = answer
    whileAsked()
    return { data }
  })
  // Lists that aren't named are empty. `answer` stays in force for later updates too, which is why
  // the steps below set it back to `nothing`.
  const update = (changes: Partial<SmartDownloadResponse>) => {
    answer = { ...nothing, ...changes }
    return vi.waitFor(async () => {
      const result = await smartDownloads.requestUpdate({ forceUpdate: true })
      // Another one is under way.
      expect(result).not.toBe('intervalNotExpired')
      return result
    })
  }
  // Taken from the records themselves, where the request context tells the user's downloads from
  // the smart ones.
  const items = () =>
    Object.fromEntries(
      core.store
        .box(DownloadableEntity)
        .query()
        .find()
        .map(({ objectId, requestContext }) => [objectId, requestContext]),
    )

  // Switched off before the answer has come.
  preferences.enabled = true
  // Switching on starts an update by itself. It must be over before `whileAsked` is set, or it
  // could be the one that switches them off.
  await vi.waitFor(() => expect(preferences.lastUpdateWasTerminal).toBe(true))
  whileAsked = () => {
    preferences.enabled = false
  }
  // The elements are evaluated in order, so the records are read after the update has ended.
  expect([await update({ download: [first!] }), items()]).toEqual(['notEnabled', {}])
  whileAsked = () => {}
  preferences.enabled = true

  // Kept by the user, of which the server doesn't know.
  await update({ download: [first!] })
  await vi.waitFor(() => expect(downloads.isDownloaded(first!.objectId)).toBe(true))
  answer = nothing
  await downloads.setRequestContextType(first!.objectId)
  // The record is manual by now, so neither the server's wish nor the direct removal for content
  // rotation below may take it.
  expect(await update({ remove: [first!] })).toBe('noUpdatesExist')
  await downloads.removeDownloadedItems([first!.objectId], 'content_rotation')
  expect(items()).toEqual({ [first!.objectId]: 'manual' })

  // Asked for by the user while it waits among the smart ones, which make way.
  await update({ download: [...others, last!] })
  // Looks every millisecond, as the item has to be caught while it still waits its turn.
  await vi.waitFor(() => expect(items()).toHaveProperty([last!.objectId]), { interval: 1 })
  answer = nothing
  await downloads.download(last!)
  await vi.waitFor(() => expect(downloads.isDownloaded(last!.objectId)).toBe(true))
  // Matches only these two, since some of `others` may have records as well.
  expect(items()).toMatchObject({ [first!.objectId]: 'manual', [last!.objectId]: 'manual' })

  // The same with many at once.
  const many = others.slice(1).map(({ objectId }) => objectId)
  // Three are offered, and the user asks for the last two of them, so the first stays a smart one.
  await update({ download: others })
  await vi.waitFor(() => expect(items()).toMatchObject(Object.fromEntries(many.map(id => [id, 'smart']))))
  answer = nothing
  await downloads.downloadAll(many, 1)
  // Clears what is pending for content rotation, which must pass over the two that the user has
  // just asked for.
  await downloads.removePendingDownloadsOfType('content_rotation')
  await vi.waitFor(() => expect(many.map(id => downloads.isDownloaded(id))).toEqual(many.map(() => true)))
  expect(items()).toMatchObject(Object.fromEntries(many.map(id => [id, 'manual'])))
})
