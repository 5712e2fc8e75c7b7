/*
 * Drives a DownloadWorker through its life against a test server: start, sudden death of its
 * thread, download, removal and closing. Results are seen in three places: the reports the worker
 * sends, the files in the media folder, and the store, which this thread opens and the worker
 * attaches to by its directory. Downloads go on after their command has been answered, so the test
 * polls for their outcome.
 */
import { mkdirSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { startsWith } from '#platform/object_store/conditions.ts'
import { Isolate } from '#platform/threads/isolate.ts'
import { onThreadEnd } from '#platform/threads/lines.ts'
import { givenPhoneHome, pair } from '#src/connectivity/launch/testing/launched_app.ts'
import { givenRealCloud } from '#src/connectivity/testing/real_cloud.ts'
import { CachedMultipartPage } from '#src/database/cached_multipart_page.ts'
import { downloadFactsOf } from '#src/database/download_facts.ts'
import { openStore } from '#src/database/open_store.ts'
import { DownloadWorker } from './download_worker.ts'
import type { DownloadReports } from './download_worker_messages.ts'

const cloud = givenRealCloud()
const home = givenPhoneHome()

test('the worker downloads an album from the server, keeps its page, and removes it; one that dies is replaced', async () => {
  const { musicServer } = cloud.server
  const { library } = musicServer
  const album = [...library.albums.values()].find(({ service }) => !service)!
  const trackIds = library.tracksOf(album).map(({ id }) => id)
  const appStart = await home.launch()
  await pair(appStart, cloud.server)
  await home.preferences.setText('ProfilePreferences_selectedProfileId', 'me')
  // A language that only the maker's remote values know.
  const languages = 'BitsCache_tarnmobile.internationalization.enabled_localization_languages'
  // These have to be stored before the worker starts, since its start-up reads the bits from
  // storage. That they arrived shows near the end, where the page request must carry 'el'.
  await home.preferences.setTexts('BitsCache_bits', [languages])
  await home.preferences.setTexts(languages, ['"en"', '"el"'])
  await home.preferences.setText(`${languages}_type`, 'list')
  await home.preferences.setTexts('BrowseSettings_localizations', ['{"language":"el","enabled":true}'])
  const folder = process.env['LUMO_HOME']!
  const mediaDir = join(folder, 'media')
  mkdirSync(mediaDir)
  const store = await openStore(join(folder, 'objectstore'))
  const reports: string[] = []
  const worker = new DownloadWorker(Promise.resolve(), () => ({
    storeDir: store.directory,
    mediaDir,
    imageCacheDir: join(folder, 'img'),
    quality: 'lossy',
    isBackgroundExecution: false,
    freeDiskSpace: 2 ** 40,
    isAppBackgrounded: false,
    thermalStatus: 'none',
  }))
  // Just the names are collected, in order of arrival. A failed item is recorded as 'failed'
  // below, so that a poll that runs out shows it in the list.
  for (const type of [
    'cache_album_image',
    'item_download_complete',
    'removed_download_items_notification',
  ] satisfies (keyof DownloadReports)[])
    worker.on(type, () => void reports.push(type))
  worker.on('item_download_failed', () => void reports.push('failed'))
  // The spy still calls the real spawn and keeps the promise it returned, which is how the test
  // gets hold of the worker's thread. It has to be in place before init.
  const spawn = vi.spyOn(Isolate, 'spawn')
  await worker.init()
  expect(await worker.hasWork()).toBe(false)
  // As when it has run out of memory.
  const isolate = await (spawn.mock.results[0]!.value as Promise<Isolate>)
  // The listener is attached before the kill, so the end can't be missed. Waiting for it makes
  // sure that the next command meets a dead thread, not a dying one.
  const death = new Promise<void>(resolve => onThreadEnd(isolate.thread, resolve))
  isolate.kill()
  await death

  const item = { objectId: album.id, objectType: 'album' as const }
  const request = { item, requestContext: 'manual', overwriteExisting: false }
  await worker.ask('download_item', request)
  await expect.poll(() => reports).toContain('item_download_complete')
  // Files are named after the track ids with colons replaced: 'a:b' would be stored as 'a_b'.
  // Comparing the bytes also proves that the 'lossy' variant was fetched.
  for (const id of trackIds) {
    const file = readFileSync(join(mediaDir, id.replaceAll(':', '_')))
    expect(file.equals(musicServer.audioOf(id, 'lossy').bytes)).toBe(true)
  }
  expect(downloadFactsOf(album.id, store)).toMatchObject({
    ...{ status: 'completed', progress: 1, quality: 'lossy', finishedTracks: trackIds.length },
  })
  await expect.poll(() => reports).toContain('cache_album_image')
  const pages = store
    .box(CachedMultipartPage)
    .query({ key: startsWith(`/pages/album/{"albumId":"${album.id}"`) })
  await expect.poll(() => pages.count()).toBe(1)
  const asked = cloud.server.arrivals.musicServer.find(({ path }) => path === '/pages/album')
  expect(asked?.json).toMatchObject({ browseSettings: { localizationLanguages: ['el'] } })
  const removal = { itemIds: [album.id], removalReason: 'manual' } as const
  // Whoever wants it again at once gets it.
  await Promise.all([worker.ask('remove_downloaded_items', removal), worker.ask('download_item', request)])
  const statusOf = () => downloadFactsOf(album.id, store).status
  // The removal was sent first, and the handler of 'download_item' waits for removals under way
  // before it passes the request on. So the album ends up complete again rather than gone.
  await expect.poll(statusOf).toBe('completed')
  await worker.ask('remove_downloaded_items', removal)
  await expect.poll(() => reports).toContain('removed_download_items_notification')
  expect([statusOf(), readdirSync(mediaDir)]).toEqual([undefined, []])
  // The thread disposes of itself and exits on this command. The store is closed here last, after
  // the worker has been destroyed.
  worker.tell('prepare_for_closing')
  await worker.destroy()
  store.close()
})
