import { audit, concatMap, distinctUntilChanged, map, merge, type Observable, tap } from 'rxjs'
import { clock, delay } from '#common/clock.ts'
import { LoggingCategory } from '#src/logging/logging_category.ts'
import { BrowseUriCodec, type HomeSection } from './browse_uri_codec.ts'
import type { DownloadsSource, HomeSource } from './facades.ts'

const quietMs = 2000
const stallMs = 30_000

const sections: readonly HomeSection[] = ['recentlyPlayed', 'listenLater', 'newReleases', 'tarnPlaylists']
const homeIds = [
  BrowseUriCodec.encode({ type: 'home' }),
  ...sections.map(section => BrowseUriCodec.encode({ type: 'homeSection', section })),
]
const downloadsId = BrowseUriCodec.encode({ type: 'category', category: 'downloads' })

const log = LoggingCategory.androidAuto.child('repository.status')
const unreadable = 'downloads fingerprint unreadable'

/** What the list of downloads shows, as a text to compare. Downloads tell of much else: how far they have come, for one. */
async function fingerprintOf(downloads: DownloadsSource): Promise<string> {
  const availability = await downloads.availability()
  const ids = (await downloads.completedDownloads()).map(({ id }) => id)
  return `${availability}:${ids.join(',')}`
}

/** None when it can't be read. */
async function readFingerprint(
  downloads: DownloadsSource,
): Promise<{ readonly text?: string; readonly error?: unknown }> {
  const stall = clock.after(stallMs, () => log.warning(`${unreadable}: fingerprint read stalled`))
  try {
    return { text: await fingerprintOf(downloads) }
  } catch (error) {
    return { error }
  } finally {
    stall.cancel()
  }
}

/** The ids of the lists that the car had better read anew, some two seconds after something has changed. */
export function browseContentChanges(
  home: HomeSource,
  downloads: DownloadsSource,
): Observable<readonly string[]> {
  let reading: Promise<unknown> = Promise.resolve()
  const downloadsChanges = downloads.changes.pipe(
    // Where there are many, reading them takes longer than that; changes meanwhile wait for the next time.
    audit(async () => {
      await delay(quietMs)
      await reading
    }),
    concatMap(() => {
      const fingerprint = readFingerprint(downloads)
      reading = fingerprint
      return fingerprint
    }),
    distinctUntilChanged((before, now) => before.text === now.text),
    tap(({ text, error }) => text === undefined && log.warning(unreadable, error)),
    map(() => [downloadsId, ...homeIds]),
  )
  const homeChanges = home.changes.pipe(
    audit(() => delay(quietMs)),
    map(() => homeIds),
  )
  return merge(downloadsChanges, homeChanges)
}
