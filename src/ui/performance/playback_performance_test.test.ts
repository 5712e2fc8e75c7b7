/*
 * Runs the playback measurement against a made-up core on a virtual clock: playlists that are
 * refused, a full test with its report, a track that never starts, and a test closed midway. One
 * measurement object serves for all of them, so each run also shows that nothing is left of the
 * one before.
 */
import { expect, test, vi } from 'vitest'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import { givenTestApp } from '#src/app/testing/test_app.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import { TestCore, trackMetadata } from '#src/library/objects/testing/test_core.ts'
import { Track } from '#src/library/objects/track.ts'
import { PlaybackPerformanceTest, type TestedCore } from './playback_performance_test.ts'

givenTestApp()
/**
 * The ids double as the kind of track: these four are local, and any other id is taken as the name
 * of its content source.
 */
const formats: Record<string, string> = { kept: 'Flac', flac: 'Flac', mp3: 'Mp3', alac: 'Alac' }
const local = Object.keys(formats)

function givenTest() {
  const core = new TestCore()
  const reportPerformanceData = vi.fn(async () => {})
  const startupProfiler = { clearDataPoints: vi.fn(), generateProfilingReport: () => 'details\n' }
  const tested = {
    api: {
      getTracks: async (ids: string[]) => ({
        data: ids.map(id => {
          const contentSource = local.includes(id) ? 'Local' : id
          return new Track(core, trackMetadata(id, { contentSource, isAvailableForPlayback: true }))
        }),
      }),
      getPlaybackInfo: async (_: string, id: string) => ({
        data: { sourceSignalPath: [{ format: formats[id] }] },
      }),
    },
    downloadManager: { isDownloaded: (id: string) => id === 'kept' },
    bugReportingManager: { reportPerformanceData },
    transport: {
      invalidateCache: vi.fn(),
      setPause: vi.fn(),
      playQueue: { playbackManager: { startupProfiler } },
    },
  }
  return {
    core,
    reportPerformanceData,
    measured: new PlaybackPerformanceTest(tested as unknown as TestedCore),
  }
}

test('the start of six tracks is measured in two qualities', async () => {
  const time = new VirtualClock().install()
  try {
    const { core, reportPerformanceData, measured } = givenTest()
    // Four local tracks and one more are five, which fails before any other check.
    await measured.run([...local, 'TIDAL'])
    expect(measured.console).toContain('Playlist should contain exactly 6 tracks, aborting test.')
    // Six tracks with four local ones, but none from Qobuz; a gap like that gives this text too.
    await measured.run([...local, 'TIDAL', 'TIDAL'])
    expect(measured.console).toContain('Playlist should contain a local downloaded FLAC file, aborting test.')
    // The downloaded FLAC is there and the other one isn't, the one case with a text of its own.
    await measured.run(['kept', 'mp3', 'mp3', 'alac', 'TIDAL', 'Qobuz'])
    expect(measured.console).toContain('Playlist should contain a local not-downloaded FLAC file')

    const ended = measured.run([...local, 'TIDAL', 'Qobuz'])
    // Six tracks in two qualities are twelve starts.
    for (let start = 0; start < 12; start++) {
      await settle()
      // Exactly one more each time: the next track must not start before the current one is
      // through.
      expect(core.played.filter(([command]) => command === 'playTracks')).toHaveLength(start + 1)
      bus.emit(new Event('playback_performance_testing.overall_start_time', 250))
      // The 2 seconds of playing and 4 of pause that follow each start.
      await time.advance(6000)
    }
    await ended
    expect(measured.state).toBe('finished')
    // All starts took 250 ms, so the weights make no difference.
    expect(measured.console).toContain('Average (Original/Balanced): 250.00 ms')
    await measured.submit()
    expect(reportPerformanceData.mock.lastCall).toEqual([
      expect.any(Date),
      'Playback startup measurement',
      expect.stringMatching(
        /Detailed report for lossyHigh quality level\ndetails\n.*## Balanced Quality Tests/su,
      ),
    ])

    const late = measured.run([...local, 'TIDAL', 'Qobuz'])
    // No start event is emitted this time, so the first track runs into the time limit and the
    // whole test ends.
    await time.advance(15_000)
    await late
    expect(measured.console).toContain('Failed to play track after 15 seconds')
    const stopped = measured.run([...local, 'TIDAL', 'Qobuz'])
    await settle()
    measured.close()
    await stopped
    // The stopped run must write nothing after close has emptied the console.
    expect([measured.state, measured.console]).toEqual(['idle', ''])
  } finally {
    time.restore()
  }
})
