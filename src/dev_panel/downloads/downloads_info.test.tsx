/*
 * Mounts the downloads section over a store filled by hand, and checks the summaries, the tables,
 * the storage zones and the new count after a record is added. Store and playlists come from a
 * test library, while the download manager is a plain object with fixed figures.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { directories } from '#platform/files/files.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { Core } from '#src/core/core.ts'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { initialDownloadFlowState } from '#src/downloads/download_flow_state.ts'
import { LibraryTestCore } from '#src/library/testing/library_test_core.ts'
import type { ObjectType } from '#src/records/object_id.ts'
import { DownloadsInfo } from './downloads_info.tsx'

const app = givenTestApp()
const GB = 2 ** 30

const downloadManager = {
  flowState: initialDownloadFlowState,
  freeDiskSpaceNotifier: { value: 20 * GB },
  availableDownloadStorageSpace: 15 * GB,
  storageBufferSizeBytes: 5 * GB,
  storage: { totalBytes: async () => 64 * GB },
  // A tenth of the 64 GB, rounded down because 6.4 * 2 ** 30 is no whole number of bytes. Added to
  // the 5 GB kept free, it puts the end of the yellow zone at 11.4 GB.
  yellowZoneThreshold: async () => Math.floor(6.4 * GB),
}

test('what is on the phone is listed, and counted anew when there is more', async () => {
  await using library = new LibraryTestCore()
  const { store, playlistManager } = library
  const item = (
    objectId: string,
    requestedTrackIds: string[],
    requestContext: string,
    objectType: ObjectType = 'album',
  ) => {
    const request = { objectId, objectType, requestedTrackIds, requestContext, dbStatus: 'completed' }
    store.box(DownloadableEntity).put(new DownloadableEntity(request))
  }
  // The size may be left out: track 3 is counted as a track but adds nothing to the total.
  const track = (trackId: string, fileSize?: number) => {
    const file = { trackId, referencedBy: ['a'], fileSize, dbStatus: 'completed' }
    store.box(TrackDownloadEntity).put(new TrackDownloadEntity(file))
  }
  const playlistId = playlistManager.createPlaylist('For the ferry')
  item('a', ['1', '2'], 'manual')
  item(playlistId, ['2', '3'], 'manual', 'playlist')
  item('s', ['1'], 'smart')
  track('1', 1024)
  track('2', 2048)
  track('3')
  // The playlist has no title here, as its name comes from the playlist manager.
  const knownTitles = { a: 'Blue', s: 'Hejira', 1: 'River', 2: 'Coyote' }
  for (const [objectId, title] of Object.entries(knownTitles))
    store.box(CoreObjectState).put(new CoreObjectState({ objectId, metadata: { title } }))
  const mediaDirectory = join(directories.documents, 'media')
  mkdirSync(mediaDirectory, { recursive: true })
  // The table of files is read from the directory and not from the records, so it takes a real
  // file.
  writeFileSync(join(mediaDirectory, '1.flac'), 'sound')

  // The cast hides from the type checker that the other members of the core are absent; a section
  // that begins to read one needs it added here.
  const core = { store, playlistManager, mediaDirectory, downloadManager } as unknown as Core
  const { screen } = mountControl(<DownloadsInfo core={core} />)
  const completed = (size: string, albums: number, playlists: number, tracks: number) =>
    `Total download size: ${size}\nDownloaded albums: ${albums}\nDownloaded playlists: ${playlists}\nDownloaded tracks: ${tracks}`
  const isThere = async (text: string, step = 0) => {
    await app.time.advance(step)
    return screen.text.includes(text)
  }
  // Smart is item `s` with track 1: 1 KB, one album. Manual is album `a` and the playlist with
  // tracks 1, 2 and 3: track 2 is in both but counts once, and 1 + 2 + 0 makes 3 KB.
  for (const text of [
    completed('1 KB', 1, 0, 1),
    completed('3 KB', 1, 1, 3),
    'For the ferry',
    'Coyote',
    '1.flac',
  ])
    await expect.poll(() => isThere(text)).toBe(true)
  expect(await isThere('Yellow  zone: 5 GB -> 11.4 GB', 1000)).toBe(true)
  // Track 4 has no file record, so the tracks go from 3 to 4 while the size stays at 3 KB. Each
  // try moves the clock on by 1000, the shortest pause between two counts.
  item('b', ['4'], 'manual')
  await expect.poll(() => isThere(completed('3 KB', 2, 1, 4), 1000)).toBe(true)
  // Ends the counting loop and its watches before `library` is disposed at the end of the scope.
  screen.unmount()
})
