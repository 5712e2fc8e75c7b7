/*
 * Measures starts of a phone that has very many finished downloads, once until the list of
 * downloads shows a row and once until one item is removed. The downloads are not fetched: while
 * the phone is stopped, their records are written straight into its store and empty files are put
 * into its media folder. Both benchmarks use the same two phones and start them anew for each time
 * they take.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { CoreObjectState } from '#src/database/core_object_state.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { openStore } from '#src/database/open_store.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import { trackFilePath } from '#src/database/track_files.ts'
import type { Benchmark } from './benchmark.ts'
import { timeOfClick } from './time_of_click.ts'
import { compare, isPageThere, lazily, startAgain, topPage, type Visit, visit } from './visits.ts'

// Somebody who has 3,000 albums on the phone, beside one who has 300.

/** A phone with all albums of its library. */
async function withDownloads(trackCount: number): Promise<Visit> {
  const visited = await visit(trackCount, 0)
  const { phone } = visited
  const { directory, folder } = await phone.run(({ mediaDirectory, store }) => ({
    directory: store.directory,
    folder: mediaDirectory,
  }))
  // To download them would take hours.
  await phone.stop()
  // From here until `close` this process works on the phone's store itself, which is why the phone
  // had to be stopped and its paths asked for beforehand.
  mkdirSync(folder, { recursive: true })
  const store = await openStore(directory)
  const [items, files] = [store.box(DownloadableEntity), store.box(TrackDownloadEntity)]
  const states = store.box(CoreObjectState).query().find()
  store.runInTransaction('write', () => {
    for (const [objectId, tracks] of Map.groupBy(states, ({ trackAlbumId }) => trackAlbumId)) {
      // States that have no album fall into one group under `undefined`, and no download is made
      // for them.
      if (objectId === undefined) continue
      const requestedTrackIds = tracks.map(track => track.objectId)
      const dbStatus = 'completed'
      items.put(new DownloadableEntity({ objectId, objectType: 'album', requestedTrackIds, dbStatus }))
      for (const trackId of requestedTrackIds) {
        files.put(new TrackDownloadEntity({ trackId, referencedBy: [objectId], dbStatus }))
        // An empty file stands at each path, so a track that is recorded as completed is also
        // found on the disk.
        writeFileSync(trackFilePath(folder, trackId), '')
      }
    }
  })
  store.close()
  return visited
}

const phones = lazily(() => Promise.all([withDownloads(30_000), withDownloads(3000)]))

/**
 * The page alone could still be empty, so a row of an album is required as well.
 */
const isAlbumThere = `${isPageThere} && ${topPage}.querySelector('[data-testid=album_row]') !== null`

/** From the start of the phone. */
const timeOfFirstRow = async (visit: Visit) =>
  (await startAgain(visit)) + (await timeOfClick(visit.page, 'home_downloads', isAlbumThere))

/** From the start of the phone until an album is removed. */
const timeOfRemoval = async (visit: Visit) =>
  (await startAgain(visit)) +
  (await visit.phone.run(async ({ downloadManager }) => {
    // The clock runs inside the phone's process, so the way of the call there and back is left
    // out. Each round removes whatever item is then the first.
    const start = performance.now()
    await downloadManager.removeDownloadedItem(downloadManager.allItemIds()[0]!)
    return performance.now() - start
  }))

export const benchmarks: Benchmark[] = [
  {
    name: 'a start until "Downloads" has its first row, with 3,000 albums on the phone against 300',
    limit: 3,
    run: () => compare(timeOfFirstRow, 5, phones()),
  },
  {
    name: 'a start until a download is removed, with 3,000 albums on the phone against 300',
    limit: 3,
    run: () => compare(timeOfRemoval, 5, phones()),
  },
]
