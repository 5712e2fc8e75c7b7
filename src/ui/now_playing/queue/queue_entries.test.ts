/*
 * Tests how a queue becomes rows with skipped entries gathered into runs, and how such rows are
 * moved. A short notation builds the queues, and rows are turned back into short strings, so input
 * and expectation can be read side by side. For the moves an object with nothing but moveItems
 * writes down its calls.
 */
import { beforeEach, expect, test } from 'vitest'
import { TestLibrary } from '#src/transport/testing/test_queue.ts'
import { TransportItem } from '#src/transport/tracks/transport_item.ts'
import { TransportTrack } from '#src/transport/tracks/transport_track.ts'
import { isRun, type QueueEntry, type QueueRowObject, queueEntries, relocate } from './queue_entries.ts'

let library: TestLibrary
beforeEach(() => {
  library = new TestLibrary()
})

/** Entries by the titles of their tracks: `a` has been played, `-b` was skipped, `[c]` plays, `d` is to come. */
function queueOf(text: string): TransportItem[] {
  // Carried from word to word: entries are History up to the bracketed one, which is Current, and
  // Upcoming after it. Without brackets the whole queue is History.
  let queuePosition: TransportItem['queuePosition'] = 'History'
  return text.split(' ').map(word => {
    const tracks = library
      .offer(word.replaceAll(/[-[\]]/g, ''))
      .map(
        ({ track }) =>
          new TransportTrack({ track, profileId: 'me', sourceObjectType: 'playlist', agent: 'user' }),
      )
    const item = TransportItem.of(tracks)
    if (word.startsWith('[')) queuePosition = 'Current'
    else if (queuePosition === 'Current') queuePosition = 'Upcoming'
    item.queuePosition = queuePosition
    // In "a -b [c] d" just a counts as played. That c and d do not is no skip, since they are not
    // in the History.
    tracks[0]!.played = queuePosition === 'History' && !word.startsWith('-')
    return item
  })
}

const nameOf = (object: QueueRowObject): string =>
  isRun(object) ? object.items.map(nameOf).join('+') : object.tracks[0]!.trackId
/**
 * Undefined parts and the state "none" are dropped, so a single entry reads "b" and one in a run
 * "c start 1", with the key of the run at the end.
 */
const told = (entries: QueueEntry[]) =>
  entries.map(({ represents, skippedState, run }) =>
    [nameOf(represents), skippedState, run?.key]
      .filter(part => part !== undefined && part !== 'none')
      .join(' '),
  )

test('entries that were skipped one after the other make a run, which one alone does not', () => {
  // The lone a uses up key 0 although it makes no run in the rows, so c, d and e get key 1 and g
  // and h key 2.
  const { past, current } = queueEntries(queueOf('-a b -c -d -e f -g -h [i] j'))
  expect(told(past)).toEqual([
    ...['a', 'b', 'c+d+e header 1', 'c start 1', 'd middle 1', 'e end 1'],
    ...['f', 'g+h header 2', 'g start 2', 'h end 2'],
  ])
  expect(told(current)).toEqual(['i', 'j'])
  // A header and the first row of its run come from the same entry, so their keys must be made to
  // differ.
  expect(new Set(past.map(({ key }) => key)).size).toBe(past.length)
})

test('a run is moved in its order, and others are moved before its first entry', () => {
  const items = queueOf('-a -b c [d] e')
  // The past rows are the header of the run, a, b and c, hence the two gaps.
  const [run, , , c] = queueEntries(items).past.map(({ represents }) => represents)
  const moves: string[] = []
  const transport = {
    moveItems: (
      items: readonly TransportItem[],
      point: string,
      { reference }: { reference?: TransportItem } = {},
    ) => {
      moves.push(
        [items.map(nameOf).join('+'), point, reference && nameOf(reference)].filter(Boolean).join(' '),
      )
    },
  }
  relocate(transport, run!, items[4])
  relocate(transport, run!, undefined)
  relocate(transport, c!, run)
  // Dropped among its own entries, it is where it was.
  relocate(transport, run!, items[1])
  expect(moves).toEqual(['a+b before e', 'a+b end', 'c before a'])
})
