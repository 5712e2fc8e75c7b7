/*
 * Draws a small overlay with the average build and raster times of the latest frames, while a flag
 * in the ephemeral store is exactly true. The outer component follows the store and mounts the
 * inner one only then, so nothing listens to frame timings while the display is off. Each batch of
 * timings replaces the one before in state, and the averages are worked out anew from it.
 */
import { useEffect, useState } from 'react'
import { CommonEphemeralStore } from '#common/common_ephemeral_store.ts'
import type { FrameTiming, FrameTimings } from '#toolkit/frame_timing.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { followFrameTimings } from '#toolkit/tree/frame_timings.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { screenKey } from '#toolkit/tree/view_context.ts'
import { Text } from '#toolkit/views/basic.ts'
import { SafeArea } from '#toolkit/views/safe_area.tsx'

/** Under it developers switch the display on and off. */
export const frameBuildTimeDisplayFlag = 'FrameBuildTimeDisplayActivationFlag'

/** For developers: how long frames take, over everything else. */
export function FrameBuildTimeDisplay() {
  // There may be no store yet; then the comparison with true fails and nothing is shown.
  const store = CommonEphemeralStore.instance
  useListenable(store)
  return store?.value(frameBuildTimeDisplayFlag) === true && <Times />
}

function Times() {
  const tree = useInherited(screenKey)!
  const [timings, setTimings] = useState<FrameTimings>()
  useEffect(() => followFrameTimings(tree, setTimings), [tree])
  // Besides hiding an empty box, this keeps the averages below from dividing by zero frames.
  if (!timings?.frames.length) return null
  const average = (time: (frame: FrameTiming) => number) =>
    (timings.frames.reduce((sum, frame) => sum + time(frame), 0) / timings.frames.length).toFixed(2)
  const { refreshRate } = timings
  // At 60 Hz the target is 1000 / 60, shown as 16.67; a rate of 0 gives '?' instead of Infinity.
  const target = refreshRate > 0 ? (1000 / refreshRate).toFixed(2) : '?'
  return (
    <SafeArea
      pointerEvents="none"
      accessibilityHidden
      style={{ position: 'absolute', top: 0, end: 0, paddingTop: 16, paddingEnd: 16 }}
    >
      <Text testID="frame_times" style={{ fontSize: 15, color: '#ffffff', backgroundColor: '#00000080' }}>
        {`Build: ${average(({ build }) => build)} ms\nRaster: ${average(({ raster }) => raster)} ms\nRefresh rate: ${refreshRate.toFixed(2)} Hz\n(${target} ms target)`}
      </Text>
    </SafeArea>
  )
}
