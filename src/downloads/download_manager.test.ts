/*
 * Runs the download manager from request to removal on a started core, whose files and store are
 * then looked at directly. The device's side is scripted through `phoneControl`, which answers for
 * free space and for the scheduler and is shared by the tests, so it is set before and reset after
 * each one. A test starts a core, puts items into the library, the server or the store, and acts
 * through the manager. Because a worker does the downloading and reports back later, results that
 * depend on it are polled with `vi.waitFor`, while plain `expect` marks what has to hold at once.
 */
import { existsSync, mkdirSync, readdirSync, rmSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { delay } from '#common/clock.ts'
import { di } from '#common/service_locator.ts'
import { phoneControl } from '#platform/phone.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { ReceivePort } from '#platform/threads/port.ts'
import { portNames } from '#platform/threads/port_names.ts'
import { mainIsolatePort, terminateTask } from '#src/core/background_task_manager.ts'
import type { Core } from '#src/core/core.ts'
import { givenCore } from '#src/core/testing/core_phone.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { PendingMutation } from '#src/database/pending_mutation.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { changeRecord } from './change_record.ts'

const phone = givenCore()
const { scheduler } = phoneControl
// Enough for the albums here; the test of a full phone gives a smaller answer before it starts its
// core.
beforeEach(() => phoneControl.disk.freeSpaceAnswer.give(100_000))
afterEach(() => {
  phoneControl.disk.freeSpaceAnswer.reset()
  scheduler.waiting.clear()
})

/** The server makes the sound of ten tracks, which takes a minute on a busy machine. */
const patience = 200_000

const albumOf = async (core: Core, id: string) =>
  (await core.objects.readObject('album', id, { fetchOnDemand: true })) as Album

/**
 * Names that begin with a dot are left out, so that the count can be compared with the number of
 * tracks.
 */
const filesIn = (core: Core) => readdirSync(core.mediaDirectory).filter(name => !name.startsWith('.'))

/**
 * Works once per item: `initializeDownload` has to return true, which it doesn't for an album that
 * is already downloaded. The end of `item.download()` isn't taken as the end of the transfer, so
 * the status is polled afterwards.
 */
async function download<Item extends Album | Playlist>(core: Core, item: Item): Promise<Item> {
  expect(core.downloadManager.initializeDownload(item)).toBe(true)
  await item.download()
  await vi.waitFor(() => expect(core.downloadManager.isDownloaded(item.objectId)).toBe(true), patience)
  return item
}

test('downloads are known, move to a card, and are removed without a trace', async () => {
  const core = await phone.startWithLibrary()
  const { downloadManager: downloads, store } = core
  const album = await download(core, await albumOf(core, '47:1:net-loft'))
  const [track] = await album.getTracks()
  expect(downloads.isDownloaded(track!.objectId)).toBe(true)
  expect(downloads.initializeDownload(album)).toBe(false)
  // The album is listed as one entry; its ten tracks don't appear beside it.
  expect(await downloads.browseDownloads()).toEqual([{ objectId: album.objectId, objectType: 'album' }])
  const files = filesIn(core)
  expect(files).toHaveLength(10)
  await vi.waitFor(() => expect(downloads.state).toBe('operational'))
  // With nothing to come, nothing has to go on in the background; music that plays keeps the application going.
  const { smartDownloadPreferences } = di.get(PreferencesManager)
  const register = vi.fn()
  scheduler.registerAnswer.giveBy(register)
  const leaveWhen = async (isPlaying: boolean, isSmart: boolean) => {
    smartDownloadPreferences.enabled = isSmart
    downloads.notifyDidChangeAppLifecycleState('paused', isPlaying)
    // Scheduling happens behind awaited promises. Without this turn of the event loop, the check
    // that nothing was registered would pass before anything could have been.
    await new Promise(setImmediate)
  }
  // Both calls end before scheduling: the first because nothing is pending and smart downloads are
  // off, the second because music plays, although smart downloads are on.
  await leaveWhen(false, false)
  await leaveWhen(true, true)
  expect(register).not.toHaveBeenCalled()
  // Smart downloads that were never asked for are due.
  await leaveWhen(false, true)
  // With nothing pending the delay comes from `timeToUpdate`, where a missing value counts as 0:
  // ceil(0 / 1000) = 0. Exactly one call also confirms that the two earlier departures registered
  // nothing.
  expect(register).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ initialDelay: 0 }))
  scheduler.registerAnswer.reset()
  smartDownloadPreferences.enabled = false
  downloads.notifyDidChangeAppLifecycleState('resumed', false)
  // The server has heard of it.
  await vi.waitFor(() => expect(store.box(PendingMutation).count()).toBe(0))

  const card = join(process.env['LUMO_HOME']!, 'cards', 'Blue')
  mkdirSync(card, { recursive: true })
  const target = join(card, 'media')
  expect(await downloads.locationChange.plan()).toMatchObject({
    manualTrackCount: 10,
    choices: ['move', 'delete'],
  })
  expect(await downloads.locationChange.run('move', target, 'Blue', 10)).toBe('success')
  // The target is listed unfiltered, so anything besides the ten moved files, even a dot file,
  // would fail here.
  expect([downloads.storage.target, readdirSync(target)]).toEqual([target, files])
  expect(await track!.isDownloaded).toBe(true)
  // Offline, a track can be played just because its file is there, so its availability shows
  // whether the move and the later deletion were noticed.
  core.connectivity.setForcedOffline(true)
  await vi.waitFor(() => expect(core.availabilityManager.hasConnectivity).toBe(false))
  expect(track!.isAvailableForPlayback).toBe(true)
  // No target means the phone's own storage. The directory on the card has to go too, not just its
  // files.
  expect(await downloads.locationChange.run('delete', undefined, 'Phone', 10)).toBe('success')
  await vi.waitFor(() => expect(downloads.hasDownloads).toBe(false))
  expect(track!.isAvailableForPlayback).toBe(false)
  expect([downloads.isDownloaded(album.objectId), filesIn(core), existsSync(target)]).toEqual([
    false,
    [],
    false,
  ])
})

test('downloads outlast a logout, but not another user, nor what is deleted elsewhere meanwhile', async () => {
  const { userData } = phone.server.musicServer
  const playlistId = '40:1:one-song'
  // One track from another album, so that downloading the playlist adds exactly one file: 10 + 1 =
  // 11.
  const items = [{ trackId: '46:1:linka-911-1-1', playlistItemId: null }]
  userData.setPlaylist({ ...userData.all.playlists.values[0]!, playlistId, name: 'One Song', items })
  let core = await phone.startWithLibrary()
  const { objectId } = await download(core, await albumOf(core, '47:1:net-loft'))
  const [file] = filesIn(core)
  const path = join(core.mediaDirectory, file!)
  // The inode tells a kept file from one downloaded again under the same name.
  const { ino } = statSync(path)
  // Closes the store before deleting its directory. The next start then has an empty database, and
  // what it knows of the old downloads has to come from the note kept outside it.
  const leave = async () => {
    await core.unpair()
    phone.store.close()
    rmSync(phone.store.directory, { recursive: true })
  }
  await download(core, core.playlistManager.getPlaylist(playlistId)!)
  expect(filesIn(core)).toHaveLength(11)
  // Quality and pause are changed before the logout because both are expected back after the
  // restore.
  core.downloadManager.changeQuality('cd')
  await core.downloadManager.pauseDownloads()
  await leave()
  // Deleted while nobody is logged in, so no synchronisation tells of it; the restore has to find
  // out and remove the playlist's file, which takes 11 files back to 10.
  userData.all.playlists.remove(playlistId)
  expect(di.get(PreferencesManager).downloadsPreferences.downloadableDownloadStatusCache).toEqual({})
  core = await phone.startWithLibrary()
  await vi.waitFor(() => expect(core.downloadManager.isDownloaded(objectId)).toBe(true))
  await vi.waitFor(() => expect(filesIn(core)).toHaveLength(10), patience)
  await vi.waitFor(() => expect(core.downloadManager.isDownloaded(playlistId)).toBe(false))
  expect(statSync(path).ino).toBe(ino)
  await vi.waitFor(() => expect(core.downloadManager.pauseReason).toBe('userPaused'))
  expect(core.downloadManager['quality']).toBe('cd')

  await leave()
  const preferences = di.get(Preferences)
  const key = 'persisted_downloads_metadata'
  const persisted = JSON.parse(preferences.getText(key)!)
  // Server and items stay as noted and just the user differs, which must suffice for the files and
  // the note to be removed.
  await preferences.setText(key, JSON.stringify({ ...persisted, userId: 'somebody else' }))
  core = await phone.startWithLibrary()
  await vi.waitFor(() => expect(filesIn(core)).toEqual([]))
  expect([core.downloadManager.hasDownloads, preferences.has(key)]).toEqual([false, false])
})

test('after a glance at the phone, downloads go on in the background as before', async () => {
  const { backgroundTaskManager, downloadManager: downloads } = await phone.startWithLibrary()
  di.get(PreferencesManager).smartDownloadPreferences.enabled = true
  const application = portNames.lookUp(mainIsolatePort)!
  const task = new ReceivePort()
  // Plays a background task that obeys: asked to terminate, it reports under its port's id that it
  // has stopped, which lets the manager's takeover finish.
  task.listen(message => {
    if (message === terminateTask) application.send(`${task.port.id}:stopped`)
  })
  application.send(task.port)
  await vi.waitFor(() => expect(backgroundTaskManager.hasBackgroundTasks).toBe(true))
  const runNext = vi.fn(() => true)
  scheduler.runAnswer.giveBy(runNext)
  // Both come without a pause between them, so the second arrives while the first is still
  // stopping the task. Scheduling has to wait for that, or the new task would be cancelled with
  // the old one.
  downloads.notifyDidChangeAppLifecycleState('resumed', false)
  downloads.notifyDidChangeAppLifecycleState('paused', false)
  // Longer than the one second the manager waits after a resume, so a resume that wrongly lifted
  // the background pause would show by now.
  await delay(2000)
  task.close()
  scheduler.runAnswer.reset()
  expect([runNext.mock.calls.length, downloads.pauseReason]).toEqual([1, 'appBackgrounded'])
})

test('on a full phone, what the user wants nevertheless waits for space', async () => {
  phoneControl.disk.freeSpaceAnswer.give(100)
  const core = await phone.startWithLibrary()
  const { downloadManager: downloads } = core
  await vi.waitFor(() => expect(downloads.state).toBe('outOfStorage'))
  const album = await albumOf(core, '47:1:net-loft')
  const { objectId, objectType } = album
  // The two ways of asking differ: this one rejects when space is short, while `album.download()`
  // below goes through and leaves the album pending.
  await expect(downloads.downloadWithObjectId({ objectId, objectType }, 'manual')).rejects.toThrow('no space')
  await album.download()
  await vi.waitFor(() => expect(album.downloadStatus).toBe('pending'))
  // Written straight into the store, since nothing is transferred here that could fail. A retry
  // has to bring it back to pending, even though there is still no space.
  changeRecord(core.store, DownloadableEntity, { objectId }, item => {
    item.status = 'failed'
  })
  await downloads.retryFailedDownloads()
  await vi.waitFor(() => expect(album.downloadStatus).toBe('pending'))
})

test('albums that are wanted at once are noted down before the worker hears of them', async () => {
  const { downloadManager: downloads, store } = await phone.startWithLibrary()
  const albumIds = ['47:1:net-loft', '47:1:linka-911']
  await downloads.downloadAll(albumIds, 1)
  // Read without polling: the records must exist as soon as `downloadAll` resolves, in the order
  // of the ids.
  const noted = store.box(DownloadableEntity).getAll()
  expect(noted.map(({ objectId, dbStatus }) => [objectId, dbStatus])).toEqual(
    albumIds.map(id => [id, 'pending']),
  )
})

test('whatever was asked for is known, also when it has failed', async () => {
  const { downloadManager: downloads, store } = await phone.startWithLibrary()
  // Puts an item and one track that refers to it into the store with the same status, without the
  // worker taking part.
  const note = (objectId: string, dbStatus: string) => {
    store.box(DownloadableEntity).put(new DownloadableEntity({ objectId, objectType: 'album', dbStatus }))
    store
      .box(TrackDownloadEntity)
      .put(new TrackDownloadEntity({ trackId: `${objectId} 1`, referencedBy: [objectId], dbStatus }))
  }
  note('here', 'completed')
  note('to come', 'pending')
  // Completed and pending records leave the first answer false; the failed one added below turns
  // it true. Of the two tracks, just the pending one counts as queued.
  expect([downloads.hasDownloadsWithStatusSync(), downloads.queuedDownloadTracksCount()]).toEqual([false, 1])
  note('lost', 'failed')
  expect(downloads.hasDownloadsWithStatusSync()).toBe(true)
  for (const [id, isKnown] of [
    ['here', true],
    ['lost', true],
    ['never wanted', false],
  ] as const) {
    // The synchronous and the asynchronous question have to agree, and a failed download counts as
    // known.
    expect(downloads.isDownloadInitiatedOrCompletedSync(id)).toBe(isKnown)
    expect(await downloads.isDownloadInitiatedOrCompleted(id)).toBe(isKnown)
  }
})

test('what is on the phone is known at once after a start', async () => {
  const { downloadsPreferences } = di.get(PreferencesManager)
  // Has to be set before the start, since the answers are checked right after it, without waiting
  // for the statuses to be read from the store.
  downloadsPreferences.downloadableDownloadStatusCache = { here: 'completed' }
  const { downloadManager: downloads } = await phone.start()
  expect(['here', 'elsewhere'].map(id => downloads.isAtLeastPartiallyDownloaded(id))).toEqual([true, false])
})
