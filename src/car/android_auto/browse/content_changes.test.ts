/*
 * Drives browseContentChanges with a virtual clock and two subjects, so that the two seconds of
 * quiet are checked to the millisecond. The downloads are variables that the test changes between
 * signals.
 */
import { Subject } from 'rxjs'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { clock, delay } from '#common/clock.ts'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { browseContentChanges } from './content_changes.ts'
import type { DownloadsSource, HomeSource } from './facades.ts'

let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
afterEach(() => time.restore())

test('the car hears of lists that have changed, not of every step of a download', async () => {
  const changes = new Subject<void>()
  const ofHome = new Subject<void>()
  // Undefined makes the reading fail.
  let ids: readonly string[] | undefined = ['a']
  let reads = 0
  let readingMs = 0
  const downloads: Partial<DownloadsSource> = {
    changes,
    availability: async () => 'available',
    completedDownloads: async () => {
      reads++
      await delay(readingMs)
      if (!ids) throw new Error('no database')
      return ids.map(id => ({ id, kind: 'album', title: id }))
    },
  }
  const told: string[] = []
  const listening = browseContentChanges(
    { changes: ofHome } as Partial<HomeSource> as HomeSource,
    downloads as DownloadsSource,
  ).subscribe(([first, ...others]) => told.push(`${first} +${others.length}`))

  // Sends ten signals at once and returns only what was told in the last millisecond of the two
  // seconds; anything earlier is dropped and would be missed by the expectation.
  const after = async (next: readonly string[] | undefined) => {
    ids = next
    for (let signal = 0; signal < 10; signal++) changes.next()
    await time.advance(1999)
    const early = told.length
    await time.advance(1)
    return told.splice(0).slice(early)
  }
  const all = 'tarn://downloads +5'
  expect(await after(['a']), 'the first time').toEqual([all])
  expect(await after(['a'])).toEqual([])
  expect(await after(['a', 'b'])).toEqual([all])
  expect(await after(undefined), 'unreadable').toEqual([all])
  expect(await after(undefined)).toEqual([])
  expect(await after(['a', 'b'])).toEqual([all])
  // One reading for each call of after, not for each signal.
  expect(reads).toBe(6)

  // A long session of downloads, of which there are so many that reading them takes a while.
  readingMs = 5000
  // The first reading runs from about 2.5 to 7.5 seconds. Changes meanwhile wait for it, and the
  // next reading isn't done by 8 seconds, so the car is told once.
  const steps = clock.every(500, () => changes.next())
  ids = ['c']
  await time.advance(8000)
  steps.cancel()
  expect(told.splice(0)).toEqual([all])

  ofHome.next()
  await time.advance(2000)
  expect(told).toEqual(['tarn://home +4'])
  listening.unsubscribe()
  expect(changes.observed || ofHome.observed).toBe(false)
})
