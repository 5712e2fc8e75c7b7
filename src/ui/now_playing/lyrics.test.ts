/*
 * Checks how timed lyrics are parsed, and how their state follows the music, the answers of the
 * server and the screen's wake lock. The state runs against a made-up player whose answers are
 * given by hand, and a virtual clock takes the place of waiting.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import { phoneControl } from '#platform/phone.ts'
import type { Core } from '#src/core/core.ts'
import { TestPageCore } from '#src/ui/pages/testing/test_page.ts'
import { lineAt, parseLrcLines } from './lyrics/lyrics_lines.ts'
import { LyricsState } from './lyrics/lyrics_state.ts'

// The digits after the point are a decimal fraction cut to milliseconds: 1:02.5 is 62,500, and
// .123456 counts as 123. The point is required even with nothing behind it, and 75 seconds are
// refused.
test.each<[tag: string, time: number | undefined]>([
  ['[00:12.34]', 12_340],
  [' [1:02.5] ', 62_500],
  ['[59:59.123456]', 3_599_123],
  ['[0:07.]', 7000],
  ['[ 00 : 07 . 5 ]', 7500],
  ['[00:12]', undefined],
  ['[00:75.00]', undefined],
  ['[01:02:03]', undefined],
  ['[ar:Tilda Marrow]', undefined],
  ['00:12.34]', undefined],
  ['', undefined],
])('a line with the tag "%s" begins at %s', (tag, time) => {
  expect(parseLrcLines(`${tag} la [la]`)[0]?.time).toBe(time)
})

test('a line is the current one until the next one with words', () => {
  const lines = parseLrcLines('[00:01.0]one\r\n[00:02.0]\r\n[00:03.0]two')
  // The line without words keeps its place in the list, so "two" has index 2, while at 2500 the
  // line at index 0 is still current. Before the first line it is -1.
  expect([999, 1000, 2500, 3000].map(position => lineAt(lines, position))).toEqual([-1, 0, 0, 2])
})

let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
afterEach(() => time.restore())

const lrc = (text: string) => ({ data: { lrcText: `[00:01.0]${text}\n[00:02.5]on` } })

function givenPlayer() {
  const playQueue = { state: 'playing', currentTrackPosition: 0, currentlyPlaying: undefined as unknown }
  const answers = new Map<string, (answer: object) => void>()
  // Keeps the resolver of each request by its track's id, so a test can answer late or out of
  // order. Asking again for an id replaces its resolver.
  const ask = vi.fn((id: string) => new Promise<object>(resolve => answers.set(id, resolve)))
  const seek = vi.fn()
  const core = Object.assign(new TestPageCore(), {
    api: { getLRCForTrack: ask, getLyricsForTrack: ask },
    transport: { playQueue, seek },
  })
  const lyrics = new LyricsState(core as unknown as Core)
  return {
    ...{ playQueue, lyrics, seek, ask },
    play(id: string, state: object = { hasLRC: true }) {
      // Must come before followTrack, which is given no track and has to find it in the queue.
      playQueue.currentlyPlaying = { track: { id, state } }
      lyrics.followTrack()
    },
    async answer(id: string, answer: object) {
      // Only a track that has been asked for can be answered.
      answers.get(id)!(answer)
      await settle()
    },
  }
}

test('the lines go on with the music, and the screen stays on for them', async () => {
  const { lyrics, playQueue, seek, play, answer } = givenPlayer()
  lyrics.isEnabled = true
  play('fern')
  expect(lyrics.shown.type).toBe('loading')
  await answer('fern', lrc('fern'))
  expect([lyrics.currentLine, phoneControl.wakeLock.isOn]).toEqual([-1, true])
  // The queue's position stays 0 here, so it is the clock that moves the lines: 1000 reaches the
  // first, 2500 the second.
  await time.advance(1000)
  expect(lyrics.currentLine).toBe(0)
  await time.advance(1500)
  expect(lyrics.currentLine).toBe(1)

  playQueue.state = 'paused'
  lyrics.select({ time: 1000, text: 'fern' })
  expect(seek).toHaveBeenCalledWith(1000)
  // Five seconds would pass the second line at 2500, but while paused the selected line stays.
  await time.advance(5000)
  expect(lyrics.currentLine).toBe(0)

  // They are seen until they have faded.
  lyrics.isEnabled = false
  expect(lyrics.shown.type).toBe('timecode')
  lyrics.clear()
  await settle()
  expect([lyrics.shown.type, phoneControl.wakeLock.isOn]).toEqual(['nothing', false])
})

test('an answer that comes too late changes nothing', async () => {
  const { lyrics, play, answer } = givenPlayer()
  lyrics.isEnabled = true
  play('fern')
  // The request for "fern" is still open when "moss" takes over, and its answer comes last.
  play('moss', { hasLyrics: true })
  await answer('moss', { data: { text: 'moss' } })
  await answer('fern', lrc('fern'))
  expect(lyrics.shown).toEqual({ type: 'standard', text: 'moss' })
  play('reed')
  await answer('reed', { error: new Error('gone') })
  expect(lyrics.shown.type).toBe('failure')
  play('fern')
  // Switched off while the answer is on its way, the lyrics mustn't turn the wake lock on when it
  // arrives.
  lyrics.isEnabled = false
  await answer('fern', lrc('fern'))
  expect(phoneControl.wakeLock.isOn).toBe(false)
  lyrics.dispose()
})
