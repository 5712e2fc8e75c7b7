/*
 * Pins down three pure pieces of the downloads' display: which indicator a status gets, what the
 * progress bar counts, and how the slider maps values to places. Nothing is rendered; the
 * functions are called with plain data.
 */
import { expect, test } from 'vitest'
import type { DownloadStatus } from '#src/records/downloads/download_status.ts'
import { LogarithmicScale } from '#src/ui/controls/multi_color_slider_scale.ts'
import { downloadIndicatorKindOf } from '#src/ui/objects/downloading/download_status_indicator.tsx'
import { manualCountsIn } from './media_download_progress_bar.tsx'

// Pausing turns a queued download into a paused one but leaves a completed one as it is. A row
// that expects undefined stands for no indicator, as with a completed download whose kind of
// request is unknown.
test.each<[DownloadStatus | undefined, 'manual' | 'smart' | undefined, boolean, string | undefined]>([
  [undefined, undefined, false, 'manualDownloadNotStarted'],
  [undefined, 'smart', false, undefined],
  ['enqueued', 'manual', false, 'downloadQueued'],
  ['enqueued', 'manual', true, 'downloadPaused'],
  ['conversionInProgress', 'manual', false, 'downloadInProgress'],
  ['completed', 'smart', true, 'smartDownloadComplete'],
  ['completed', undefined, false, undefined],
])('a download that is %s (%s, paused: %s) shows as %s', (status, requestContextType, isPaused, kind) => {
  expect(downloadIndicatorKindOf({ status, requestContextType }, isPaused)).toBe(kind)
})

test('the progress counts what the user has asked for, and is not for smart downloads alone', () => {
  // Both pairs are in the order manual, smart, and the total is the sum of all four numbers.
  const session = (pending: [number, number], completed: [number, number]) => ({
    startedAt: '',
    completedCount: completed[0] + completed[1],
    totalCount: pending[0] + pending[1] + completed[0] + completed[1],
    pendingCountsByType: { manual: pending[0], smart: pending[1] },
    completedCountsByType: { manual: completed[0], smart: completed[1] },
    totalBytes: 0,
    downloadedBytes: 0,
    progress: 0,
  })
  // One manual and three smart are pending: 3 of 4 are smart, so the manual one still counts, as 0
  // of 1.
  expect(manualCountsIn(session([1, 3], [0, 0]), 'idle')).toEqual({ completed: 0, total: 1 })
  expect(manualCountsIn(session([1, 3], [0, 0]), 'active')).toBeUndefined()
  // Two manual ones are done, yet what is left is smart, so nothing is shown.
  expect(manualCountsIn(session([0, 1], [2, 0]), 'idle')).toBeUndefined()
})

test('the slider has more room for small values, and its ends are the bounds', () => {
  const scale = new LogarithmicScale([100, 0])
  // The bounds may come in descending order. Half the value sits at about 0.585 of the way, which
  // leaves less room for the upper half.
  expect(scale.placeOf(50)).toBeCloseTo(Math.log2(1.5))
  expect([0, 0.3, 1].map(place => scale.placeOf(scale.valueAt(place)))).toEqual([0, expect.closeTo(0.3), 1])
  // A range without width puts its value at the start.
  expect(new LogarithmicScale([5, 5]).placeOf(5)).toBe(0)
})
