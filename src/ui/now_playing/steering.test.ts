/*
 * Checks how two seek controls and two styling helpers behave, with a hand-made player in place of
 * the real transport. The tests change that player's track, position, length and state between
 * calls, then compare what a control shows with the seeks that were written down. Order counts
 * within a seek test, since every step goes on from what the one before it left behind.
 */
import { expect, test } from 'vitest'
import type { TransportTrack } from '#src/transport/tracks/transport_track.ts'
import type { Transport } from '#src/transport/transport.ts'
import { currentRowHighlightFor, panelColorFor } from './queue/tablet_queue_theme.ts'
import { SeekPosition } from './seek_position.ts'
import { TabletSeekState } from './tablet_seek_state.ts'
import { tabletTrackTextMetricsFor } from './tablet_track_text.tsx'

/** Says where it is, and writes down where it is sent. */
class PlayerOfTest {
  mode = 'Track'
  /**
   * With 50 000 of 200 000 ms played, a control starts at 0.25, shown as 0:50 of 3:20.
   */
  currentTrackDuration = 200_000
  currentTrackPosition = 50_000
  readonly tarnRadio = { sessionStarting: false }
  readonly playQueue = {
    state: 'playing',
    currentlyPlaying: 'fern' as unknown as TransportTrack | undefined,
    isPlayingRadioStream: false,
  }
  /**
   * A seek is noted here but doesn't change currentTrackPosition, so a control that shows the new
   * place does so by itself until it follows the player again.
   */
  readonly sought: number[] = []
  seek(ms: number) {
    this.sought.push(ms)
  }
}
const moss = 'moss' as unknown as TransportTrack

test('the slider follows the player unless a finger has it, and seeks once when that leaves', () => {
  const player = new PlayerOfTest()
  const seek = new SeekPosition(player as unknown as Transport)
  const shown = () => [seek.fraction.value, seek.elapsed.value, seek.total]
  expect(shown()).toEqual([0.25, '0:50', '3:20'])
  // While loading, a reported 0 mustn't throw the slider back to the start.
  player.playQueue.state = 'loading'
  player.currentTrackPosition = 0
  seek.follow()
  expect(shown()).toEqual([0.25, '0:50', '3:20'])
  player.currentTrackPosition = 50_000
  expect(new SeekPosition(player as unknown as Transport).elapsed.value).toBe('0:50')

  player.playQueue.state = 'playing'
  // Under the finger only the elapsed time runs ahead, to 1:40, while the fraction stays at 0.25.
  // The release at 0.75 seeks to 150 000 ms.
  seek.startSeeking()
  expect(seek.move(0.5)).toBe(0.5)
  seek.follow()
  expect(shown()).toEqual([0.25, '1:40', '3:20'])
  seek.endSeeking(0.75)
  expect([...shown(), player.sought.splice(0)]).toEqual([0.75, '2:30', '3:20', [150_000]])

  // The next track has begun under the finger: it isn't sent anywhere.
  seek.startSeeking()
  player.playQueue.currentlyPlaying = moss
  player.currentTrackPosition = 2000
  seek.restart()
  seek.endSeeking(0.9)
  expect([...shown(), player.sought]).toEqual([0.01, '0:02', '3:20', []])

  // Without a track the move is refused and gives back the fraction held so far, 2000 / 200 000.
  player.playQueue.currentlyPlaying = undefined
  expect(seek.move(0.1)).toBe(0.01)
})

test('the line of the footer stays where it was dragged until the player is there, and means the track it was dragged in', () => {
  const player = new PlayerOfTest()
  const line = new TabletSeekState(player as unknown as Transport)
  const fern = player.playQueue.currentlyPlaying!
  const drag = (...fractions: number[]) => {
    line.touch(1)
    for (const fraction of fractions) line.dragTo(fraction)
  }
  drag(0.4, 0.5)
  line.endDrag()
  line.leave(1)
  expect([line.fraction, player.sought.splice(0)]).toEqual([0.5, [100_000]])
  line.follow(fern)
  expect(line.fraction).toBe(0.25)

  // This drag began in the first track, so neither a second finger nor the release may seek in the
  // next one. Once both pointers have left, a fresh drag counts: 0.1 of 200 000 is 20 000 ms.
  drag(0.9)
  player.playQueue.currentlyPlaying = moss
  line.follow(moss)
  line.touch(2)
  line.dragTo(0.1)
  expect(line.fraction).toBe(0.25)
  line.endDrag()
  expect(player.sought).toEqual([])
  line.leave(1)
  line.leave(2)
  drag(0.1)
  line.endDrag()
  expect(player.sought).toEqual([20_000])

  player.currentTrackDuration = 0
  drag(0.5)
  expect([line.isSeekable, line.fraction]).toEqual([false, 0])
})

test('panels stand out from the page in the colour of the cover, or in one of their own', () => {
  const dark = { firstWash: '#0e131c59', wash: '#0e131cd9', washOpacity: 0.7, fallback: '#21262e' }
  expect(panelColorFor({ ...dark, paletteColor: undefined })).toBe('#21262e')
  const tinted = panelColorFor({ ...dark, paletteColor: '#ff4040' })
  expect(tinted).toBe('#562027')
  // A cover colour almost equal to the wash ends in the fallback, as does having none.
  expect(panelColorFor({ ...dark, paletteColor: '#10151e' })).toBe('#21262e')
  expect([tinted, '#e5eaf3'].map(currentRowHighlightFor)).toEqual(['#ffffff24', '#00000014'])
})

test('a title is as large as its room and the text size of the phone allow', () => {
  const sizes = [
    [232, 1],
    [130, 1],
    [119, 1],
    [40, 1.2],
  ].map(([height, scale]) => tabletTrackTextMetricsFor(height!, scale!))
  expect(sizes.map(({ titleFontSize, titleMaxLines }) => [titleFontSize, titleMaxLines])).toEqual([
    [40, 3],
    [40, 1],
    [26, 2],
    [26, 1],
  ])
})
