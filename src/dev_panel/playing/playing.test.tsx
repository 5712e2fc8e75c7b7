/*
 * Mounts the queue, playback and scrobbling sections over a real transport driven by a test
 * player, with time moved by hand. Each test gets a new player, event handler and reduced core,
 * then taps buttons by their labels and reads the text of the screen. Since the read-outs poll,
 * time has to advance before a change can be seen there.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { phoneControl } from '#platform/phone.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import type { Core } from '#src/core/core.ts'
import { mountControl } from '#src/design_system/testing/mount_control.tsx'
import { PlaybackEventHandler, type PlayingCore } from '#src/playback/diagnostics/playback_event_handler.ts'
import { TestPlayer } from '#src/playback/testing/test_player.ts'
import { PlaybackInfo } from './playback_info.tsx'
import { QueueInfo } from './queue_info.tsx'
import { ScrobblingInfo } from './scrobbling_info.tsx'

const app = givenTestApp()
const { clipboard } = phoneControl
let player: TestPlayer
let events: PlaybackEventHandler
let core: Core
beforeEach(async () => {
  player = new TestPlayer(app)
  const { transport } = player
  events = new PlaybackEventHandler({ transport } as unknown as PlayingCore)
  // Holds just what these sections read. There is no bug reporting manager in it, so the report
  // button can be rendered, but tapping it would throw.
  core = { transport, eventHandlersManager: { playbackEventHandler: events } } as unknown as Core
  await player.start()
})
afterEach(async () => {
  // The clipboard belongs to the whole file, so an answer given in one test would otherwise last
  // into the next.
  clipboard.answer.reset()
  events.dispose()
  await player.dispose()
})

/**
 * Starts two tracks and waits until the first one plays. The second that follows is the interval
 * of the polls, so the read-outs have been read again.
 */
async function playFirst(): Promise<void> {
  player.play('first second')
  await player.untilNow('first playing', 10)
  await app.time.advance(1000)
}

test('the sections of the queue and the player move with the music', async () => {
  const { screen } = mountControl([
    <QueueInfo key="queue" core={core} />,
    <PlaybackInfo key="player" core={core} />,
  ])
  // Nothing has played yet: the missing values print as 'null', and without start times the
  // profiling buttons are absent.
  for (const line of ['Current index: null', 'Title: null', 'Previous state: null', 'Buffered: 0.0%'])
    expect(screen.text).toContain(line)
  expect(screen.has('Clear Profiling Data')).toBe(false)
  await playFirst()
  // The file is read in real time.
  for (const line of [
    'Current index: 0',
    'Length: 2',
    'Title: first',
    'Previous state: Loading',
    'Buffered: 100.0%',
  ])
    await expect.poll(() => app.time.advance(100).then(() => screen.text)).toContain(line)
  // The middle button depends on the state of the queue, so pausing turns 'Pause' into 'Play'.
  await screen.tap('Pause')
  expect([player.queue.state, screen.has('Play')]).toEqual(['paused', true])
  await screen.tap('Clear Profiling Data')
  // Clearing renders nothing by itself; the report leaves the screen with the next poll.
  await app.time.advance(1000)
  expect(screen.text).not.toContain('Playback startup profiler')
  screen.unmount()
})

test('a play is reported without listening for long, and what became of it can be copied', async () => {
  const view = (key: string) => <ScrobblingInfo key={key} core={core} />
  const { screen, show } = mountControl(view('replaced'))
  // Whoever comes later hears what happens, also when the other one goes.
  show([view('replaced'), view('stays')])
  // Removing the first view runs its clean-up, which must leave the listener of the second one
  // alone. Otherwise the log expected below would stay empty.
  show(view('stays'))
  // Nothing is playing, so this tap only leads to the message; the log expected below has no entry
  // for it.
  await screen.tap('Sim Play')
  expect(screen.text).toContain('No active track')
  // As long as their files, so that it doesn't matter whether the engine has opened them yet.
  player.library.track('first', { title: 'A password: hunter2', lengthSeconds: 10 })
  player.library.track('second', { lengthSeconds: 10 })
  await playFirst()
  await screen.tap('Listen2End')
  await player.untilNow('second playing', 10)
  // By now the second track plays, so this counts a play of 0 seconds, while the first one was
  // counted with 9 of its 10.
  await screen.tap('Sim Play')
  expect(player.plays).toMatchObject([
    { trackId: 'first', playedSeconds: 9 },
    { trackId: 'second', playedSeconds: 0 },
  ])
  // The log is the last thing in the section, so everything from its heading on belongs to it.
  const lines = screen.text.slice(screen.text.indexOf('Event Log:')).split('\n')
  // The expression cuts the time from the start and the quoted track from the end, as both vary:
  // `12:34:56  sent (Zazido) 9s "…"` becomes `sent (Zazido) 9s`. Newest first, the upper three
  // lines belong to the second track and the lower three to the first.
  expect(lines.map(line => line.replace(/^\d\d:\d\d:\d\d {2}| ".*/g, ''))).toEqual([
    'Event Log:',
    'sent (Zazido) 0s',
    'reported (Zazido) 0s/10s',
    'simulate-play 0s/10s',
    'sent (Zazido) 9s',
    'reported (Zazido) 9s/10s',
    'simulate-listen 9s/10s (skip-to-end)',
  ])

  const copied: string[] = []
  clipboard.answer.giveBy(async text => void copied.push(text))
  await screen.tap('Copy Log')
  // The copy runs newest first too, so it ends with the oldest event. It has the bare type
  // `simulateListen` where the screen says 'simulate-listen'.
  expect(copied.join()).toMatch(/simulateListen {2}9s\/10s \(skip-to-end\) {2}"TT.*\n$/)
  // The title of the first track contains a password for this check: neither the copy nor the
  // screen may show it.
  expect(copied.join() + screen.text).not.toContain('hunter2')
  screen.unmount()
})
