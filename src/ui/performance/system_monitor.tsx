/*
 * Keeps two watches going while its children are shown. Frame timings of the screen go to one
 * `FrameMonitor`, and notifications that rise from the children tell that monitor what to follow.
 * Memory goes to the system log, at an interval and when the device reports pressure. The two
 * watches share nothing, and each effect undoes its own subscriptions.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { clock } from '#common/clock.ts'
import { DecimalFormat } from '#common/decimal_format.ts'
import { unawaited } from '#common/failures.ts'
import { phone } from '#platform/phone.ts'
import { heapUsages } from '#platform/threads/keeper.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { followFrameTimings } from '#toolkit/tree/frame_timings.ts'
import { NotificationListener, useInherited } from '#toolkit/tree/inherited.tsx'
import { screenKey } from '#toolkit/tree/view_context.ts'
import { FrameMonitor } from './frame_monitor.ts'
import { PageFrameTimingTargetChangeNotification } from './page_frame_timing_target.ts'

const memoryInterval = 30_000
const whole = new DecimalFormat('en-US', { maximumFractionDigits: 0 })

async function logMemory(): Promise<void> {
  const free = await phone.device.freeMemory()
  // Counted in units of 2 ** 20 bytes, so 3 * 2 ** 29 free bytes come to 1536. It is logged before
  // the heaps are asked, and so stands even if that fails.
  Loggers.system.fine(`Process free memory (MB): ${whole.format(free / 2 ** 20)}`)
  for (const { debugName, used, capacity } of await heapUsages())
    Loggers.system.fine(
      `Memory usage for isolate '${debugName}' - (Node.js heap usage, bytes / Node.js heap capacity, bytes): ${whole.format(used)} / ${whole.format(capacity)}`,
    )
  Loggers.system.fine(`Approximate process memory usage (bytes): ${whole.format(process.memoryUsage.rss())}`)
}

/** Watches how much memory there is, and how smoothly all that is in it is drawn. */
export function SystemMonitor({ children }: { children?: ReactNode }) {
  const [frames] = useState(() => new FrameMonitor())
  const tree = useInherited(screenKey)
  // Without a tree nothing is followed. Otherwise the function that `followFrameTimings` returns
  // is the effect's cleanup, so another tree ends the old subscription before the new one begins.
  useEffect(() => tree && followFrameTimings(tree, timings => frames.add(timings)), [tree, frames])
  useEffect(() => {
    const timer = clock.every(memoryInterval, () => unawaited(logMemory(), 'reading how much memory is used'))
    const pressure = phone.device.memoryPressure.subscribe(() => {
      const where = phone.lifecycle.state.value === 'inactive' ? ', background' : ''
      Loggers.system.warning(`Low memory reported by the toolkit framework (didHaveMemoryPressure${where})`)
    })
    return () => {
      timer.cancel()
      pressure.unsubscribe()
    }
  }, [])
  return (
    <NotificationListener
      of={PageFrameTimingTargetChangeNotification}
      onNotification={change => {
        frames.follow(change)
        return true
      }}
    >
      {children}
    </NotificationListener>
  )
}
