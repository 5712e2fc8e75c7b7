/*
 * Shows the size and the number of completed downloads, smart and manual ones apart. Changes to
 * the two kinds of records only mark the last count as outdated; a loop that starts on mounting
 * looks at the mark, counts in the background and sets the state that is drawn. Until the first
 * count is in, nothing is shown. Unmounting ends both the loop and the subscription.
 */
import { useEffect, useState } from 'react'
import { merge } from 'rxjs'
import { clock, delay } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { FileSize } from '#common/file_size.ts'
import { di } from '#common/service_locator.ts'
import type { Store } from '#platform/object_store/store.ts'
import { DownloadableEntity } from '#src/database/downloadable_entity.ts'
import { StoreBackgroundOpQueueManager } from '#src/database/store_background_op_queue_manager.ts'
import { TrackDownloadEntity } from '#src/database/track_download_entity.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { View } from '#toolkit/views/basic.ts'
import { Heading, ReadOut } from '../read_out.tsx'
import {
  type CompletedDownloads,
  type CompletedDownloadsByContext,
  countCompletedDownloads,
} from './stored_downloads.ts'

/** Counts anew after a change: once a second, and where there is very much so seldom that it takes little of the time. */
function useCompletedDownloads(store: Store): CompletedDownloadsByContext | undefined {
  const [completed, setCompleted] = useState<CompletedDownloadsByContext>()
  useEffect(() => {
    const end = new AbortController()
    // True from the start, so that the first turn counts without waiting for a change.
    let isOutdated = true
    const changes = merge(
      store.box(DownloadableEntity).query().watch(),
      store.box(TrackDownloadEntity).query().watch(),
    ).subscribe(() => {
      isOutdated = true
    })
    const follow = async () => {
      while (!end.signal.aborted) {
        const startedAt = clock.elapsed()
        if (isOutdated) {
          // Cleared before the count and not after it: a change that comes during the count sets
          // it again and leads to another one, whereas clearing it later would lose that change.
          isOutdated = false
          const counted = StoreBackgroundOpQueueManager.executeOperation(
            store,
            countCompletedDownloads,
            'downloadableQueryOp',
          )
          // Awaited within the loop, so no second count begins while one is running.
          setCompleted(await counted)
        }
        // The pause is twenty times as long as the turn took, but at least 1000: a turn of 10 is
        // followed by 1000, one of 300 by 6000. When the pause is broken off by the abort, the
        // catch swallows that and the loop's condition ends it.
        await delay(Math.max(1000, 20 * (clock.elapsed() - startedAt)), end.signal).catch(() => {})
      }
    }
    unawaited(follow(), 'summarising the downloads')
    return () => {
      end.abort()
      changes.unsubscribe()
    }
  }, [store])
  return completed
}

const summaryLines = ({ size, albums, playlists, tracks }: CompletedDownloads) => [
  `Total download size: ${FileSize.getReadableSize(size)}`,
  `Downloaded albums: ${albums}`,
  `Downloaded playlists: ${playlists}`,
  `Downloaded tracks: ${tracks}`,
]

export function DownloadsSummary({ store }: { store: Store }) {
  const completed = useCompletedDownloads(store)
  // Read while drawing and not followed, so a changed budget appears with the next render.
  const { maxTotalContentSize } = di.get(PreferencesManager).smartDownloadPreferences
  return (
    completed && (
      <>
        <View>
          <Heading>Smart Downloads Summary</Heading>
          <ReadOut
            lines={[
              `Budget: ${FileSize.getReadableSize(maxTotalContentSize)}`,
              ...summaryLines(completed.smart),
            ]}
          />
        </View>
        <View>
          <Heading>Manual Downloads Summary</Heading>
          <ReadOut lines={summaryLines(completed.manual)} />
        </View>
      </>
    )
  )
}
