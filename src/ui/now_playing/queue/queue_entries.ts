import type { QueueTrackDetailsSkippedState } from '#src/design_system/controls/tracks/queue_track_details.tsx'
import type { TransportItem } from '#src/transport/tracks/transport_item.ts'
import type { Transport } from '#src/transport/transport.ts'

/** Entries that were skipped one after the other. In the list they can be collapsed. */
export interface SkippedRun {
  /** Its place among all runs. */
  readonly key: string
  readonly items: readonly TransportItem[]
}

/** What a row of the play queue stands for: an entry, or a run for which its first row stands. */
export type QueueRowObject = TransportItem | SkippedRun
export const isRun = (object: QueueRowObject): object is SkippedRun => 'items' in object

/** A row of the play queue as it is to be shown. */
export interface QueueEntry {
  readonly key: string
  readonly represents: QueueRowObject
  readonly run?: SkippedRun
  readonly skippedState: QueueTrackDetailsSkippedState
}

const wasSkipped = ({ queuePosition, tracks }: TransportItem) =>
  queuePosition === 'History' && tracks[0]?.played !== true

/** Rows for everything in the queue, those of skipped entries in their runs. */
export function queueEntries(queue: Iterable<TransportItem>): { past: QueueEntry[]; current: QueueEntry[] } {
  const past: QueueEntry[] = []
  const current: QueueEntry[] = []
  let skipped: TransportItem[] = []
  let runs = 0
  const endRun = () => {
    if (skipped.length > 0) past.push(...entriesOfRun({ key: `${runs++}`, items: skipped }))
    skipped = []
  }
  for (const item of queue) {
    if (wasSkipped(item)) {
      skipped.push(item)
      continue
    }
    endRun()
    const rows = item.queuePosition === 'History' ? past : current
    rows.push({ key: item.transportItemId, represents: item, skippedState: 'none' })
  }
  endRun()
  return { past, current }
}

function entriesOfRun(run: SkippedRun): QueueEntry[] {
  const { items } = run
  const isAlone = items.length === 1
  const entries = items.map((item, index): QueueEntry => {
    const key = item.transportItemId
    if (isAlone) return { key, represents: item, skippedState: 'none' }
    const skippedState = index === 0 ? 'start' : index === items.length - 1 ? 'end' : 'middle'
    return { key, represents: item, run, skippedState }
  })
  if (isAlone) return entries
  return [
    { key: `skipped ${items[0]!.transportItemId}`, represents: run, run, skippedState: 'header' },
    ...entries,
  ]
}

type Mover = Pick<Transport, 'moveItems'>

/** Moves what a row stands for before another one, or to the end. A run stays together. */
export function relocate(transport: Mover, moved: QueueRowObject, before: QueueRowObject | undefined): void {
  const items = isRun(moved) ? moved.items : [moved]
  const reference = before && isRun(before) ? before.items[0] : before
  if (!reference) transport.moveItems(items, 'end')
  else if (!items.includes(reference)) transport.moveItems(items, 'before', { reference })
}
