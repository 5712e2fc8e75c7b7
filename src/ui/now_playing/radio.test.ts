/*
 * Drives the two radio overlays by calling their methods directly, without drawing anything; plain
 * objects take the place of the track, the play queue and the transport. Both tests run on a
 * virtual clock, installed anew before each, so half a second of countdown passes when a test asks
 * for it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { VirtualClock } from '#common/testing/virtual_clock.ts'
import { Locale } from '#src/l10n/locale.ts'
import { S } from '#src/l10n/s.ts'
import type { TransportItem } from '#src/transport/tracks/transport_item.ts'
import type { Transport } from '#src/transport/transport.ts'
import { ViewContext } from '#toolkit/tree/view_context.ts'
import { TarnRadioSkippedTrackFeedbackOverlay } from './radio/radio_skip_feedback.tsx'
import { TarnRadioUpcomingTrackOverlay } from './radio/radio_upcoming_track.tsx'

let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
// Gives the real clock back, so that no test inherits the time of the one before.
afterEach(() => time.restore())

test('the radio hears why a track was skipped, for some reasons after a second question', () => {
  const notifyUserFeedback = vi.fn()
  const item = {} as TransportItem
  const question = new TarnRadioSkippedTrackFeedbackOverlay(
    { notifyUserFeedback },
    item,
    S.load(new Locale('en')),
  )
  const titles = () => question.menuItems.map(({ title }) => title)
  expect(titles()[2]).toBe("This doesn't fit")
  // This answer has no reason of its own: it swaps the list for the second one and tells the radio
  // nothing yet.
  question.select('Id_BadFit')
  expect(notifyUserFeedback).not.toHaveBeenCalled()
  expect(titles()).toEqual(['Not related', 'Bad for radio', 'Holiday music'])
  question.select('Id_HolidayMusic')
  expect(notifyUserFeedback).toHaveBeenCalledExactlyOnceWith(item, 'holidaymusic')
})

test('the last half minute of the queue is counted down while a radio goes on after it', async () => {
  const playQueue = {
    currentTrackDuration: 200_000,
    currentTrackPosition: 169_999,
    currentlyPlaying: {},
    isLastTrack: true,
  }
  const transport = { playQueue, tarnRadio: { sessionActive: true } } as unknown as Transport
  const upcoming = new TarnRadioUpcomingTrackOverlay(new ViewContext(), transport)
  const playTo = async (position: number) => {
    playQueue.currentTrackPosition = position
    await time.advance(500)
    return upcoming.remaining.value
  }
  // 200 000 less 169 999 leaves 30 001, a millisecond too many, so no timer starts and the value
  // stays 0.
  upcoming.handleSeekChange()
  expect(await playTo(170_000)).toBe(0)
  // Now exactly 30 000 are left, which counts as ending.
  upcoming.handleSeekChange()
  expect(await playTo(171_000)).toBe(29_000)
  // Somebody has gone back, or has left the page.
  playQueue.currentTrackPosition = 10_000
  // With 190 000 left the timer is cancelled, and the last value it wrote stays.
  upcoming.handleSeekChange()
  expect(await playTo(180_000)).toBe(29_000)
  // Starting again counts at once, which gives 20 000; after `dispose` no tick follows to make it
  // 10 000.
  upcoming.handleSeekChange()
  upcoming.dispose()
  expect(await playTo(190_000)).toBe(20_000)
})
