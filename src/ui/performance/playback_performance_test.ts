/*
 * Times how long six kinds of track take to start, once in each of two streaming qualities, and
 * sums that up in weighted averages. A run checks the playlist, plays track after track and ends
 * with a summary; progress gathers in a console text for the screen, details in a separate report
 * that is sent on request. Each run holds its own AbortSignal: a new run, closing or disposing
 * aborts it, and the old run then leaves without touching the new state. The start times come as
 * events over the global bus and aren't taken here.
 */
import { ChangeNotifier } from '#common/change_notifier.ts'
import { clock, delay, TimeoutError, withTimeout } from '#common/clock.ts'
import { PlainTextTable } from '#common/plain_text_table.ts'
import { di } from '#common/service_locator.ts'
import { answered } from '#src/connectivity/services/api_response.ts'
import type { Core } from '#src/core/core.ts'
import { bus, type Event } from '#src/events/event_bus.ts'
import type { Track } from '#src/library/objects/track.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { contentSourceFromName, localContentSource } from '#src/records/content_source.ts'
import type { StreamingQualityLevel } from '#src/records/streaming_quality_level.ts'

/**
 * Just the parts of the core that a measurement touches, so that a test need supply no more.
 */
export type TestedCore = {
  readonly api: Pick<Core['api'], 'getTracks' | 'getPlaybackInfo'>
  readonly downloadManager: Pick<Core['downloadManager'], 'isDownloaded'>
  readonly bugReportingManager: Pick<Core['bugReportingManager'], 'reportPerformanceData'>
  readonly transport: Pick<Core['transport'], 'invalidateCache' | 'setPause'> & {
    readonly playQueue: {
      readonly playbackManager: {
        readonly startupProfiler: Pick<
          Core['transport']['playQueue']['playbackManager']['startupProfiler'],
          'clearDataPoints' | 'generateProfilingReport'
        >
      }
    }
  }
}

/** The tracks that a playlist must have to be a test, and how much the start of each counts. */
const wanted = [
  { source: 'Local', originalFormat: 'Flac', isDownloaded: true, weight: 8 },
  { source: 'Local', originalFormat: 'Flac', isDownloaded: false, weight: 25 },
  { source: 'Local', originalFormat: 'Mp3', isDownloaded: false, weight: 4 },
  { source: 'Local', originalFormat: 'Alac', isDownloaded: false, weight: 4 },
  { source: 'Tidal', originalFormat: 'Flac', isDownloaded: false, weight: 35 },
  { source: 'Qobuz', originalFormat: 'Flac', isDownloaded: false, weight: 25 },
] as const
type Wanted = (typeof wanted)[number]
/**
 * Pairs in the order of the wanted list, whatever the order of the playlist.
 */
type TrackSet = readonly (readonly [Wanted, Track])[]
type Result = Wanted & { readonly startTime: number }

const qualities = [
  ['original', 'Original'],
  ['lossyHigh', 'Balanced'],
] as const satisfies [StreamingQualityLevel, string][]

/** A playlist that is no test. */
class InvalidPlaylist extends Error {
  override name = 'InvalidPlaylist'
}

const isLocal = ({ state }: Track) => state.contentSource === localContentSource

/**
 * The rows keep the order in which the tracks were played.
 */
const table = (results: readonly Result[]): string =>
  new PlainTextTable(results, [
    { title: 'Source', alignment: 'left', formatter: ({ source }) => source },
    { title: 'Original Format', alignment: 'left', formatter: ({ originalFormat }) => originalFormat },
    { title: 'Downloaded', alignment: 'left', formatter: ({ isDownloaded }) => String(isDownloaded) },
    { title: 'Weight', alignment: 'right', formatter: ({ weight }) => String(weight) },
    {
      title: 'Overall PB Start time',
      alignment: 'right',
      formatter: ({ startTime }) => `${startTime.toFixed(2)} ms`,
    },
  ]).render()

/**
 * Divides by the sum of the weights, so they needn't add up to 100. Weights 8 and 25 with 100 and
 * 200 ms give (800 + 5000) / 33, about 175.76 ms.
 */
function weightedAverage(results: readonly Result[]): number {
  const weights = results.reduce((sum, { weight }) => sum + weight, 0)
  return results.reduce((sum, { weight, startTime }) => sum + weight * startTime, 0) / weights
}

/** Measures how long the tracks of a playlist take to start, in two qualities. It leaves the second one set. */
export class PlaybackPerformanceTest extends ChangeNotifier {
  state: 'idle' | 'running' | 'finished' = 'idle'
  /** What is shown meanwhile. */
  console = ''
  /** What is sent to the maker. */
  #report = ''
  readonly #core: TestedCore
  /**
   * Belongs to the current run and is replaced with each change made by #set.
   */
  #stopping = new AbortController()

  constructor(core: TestedCore) {
    super()
    this.#core = core
  }

  async run(trackIds: readonly string[]): Promise<void> {
    this.#set('running')
    // Taken after #set, which has just put a new controller in place; before it, this would be the
    // signal already aborted.
    const { signal } = this.#stopping
    this.#log('-> Validating playlist...', '')
    let tracks: TrackSet
    try {
      tracks = await this.#trackSetOf(trackIds)
    } catch (error) {
      // Checked before anything is logged, since the console may belong to another run by now.
      if (signal.aborted) return
      // Other failures, such as those of a request, go to the caller; only an unfit playlist is
      // explained on screen.
      if (!(error instanceof InvalidPlaylist)) throw error
      // The state stays 'running', so the text stays in view but there is nothing to submit.
      return this.#log(` ❌\n\t\tInvalid playlist: ${error.message}, aborting test.`)
    }
    // The requests aren't tied to the signal, so a run closed meanwhile gets this far and must
    // stop here.
    if (signal.aborted) return
    this.#log(' ✅')
    try {
      const results = []
      // One quality after the other: both use the same player and preferences. summaryOf relies on
      // results having the order of qualities.
      for (const [quality] of qualities) results.push(await this.#measure(tracks, quality, signal))
      const summary = summaryOf(results)
      // The fence keeps the table's columns aligned where the report is read as Markdown.
      this.#report += `\`\`\`\n${summary}\n\`\`\`\n`
      this.#log(`Test finished successfully:\n${summary}`)
    } catch (error) {
      // Being closed is no failure, and the console is no longer this run's.
      if (signal.aborted) return
      this.#log(`Test failed with error: ${error}`)
    }
    // Also reached after a failure. The report then holds only the qualities that were measured to
    // the end.
    this.state = 'finished'
    this.notifyListeners()
  }

  /** Also ends a test that runs. */
  close(): void {
    this.#set('idle')
  }

  override dispose(): void {
    // Aborted first, so that a run still waiting ends without notifying listeners of a disposed
    // object.
    this.#stopping.abort()
    super.dispose()
  }

  submit(): Promise<void> {
    const title = 'Playback startup measurement'
    return this.#core.bugReportingManager.reportPerformanceData(new Date(clock.now()), title, this.#report)
  }

  #set(state: 'idle' | 'running'): void {
    // The old run's signal must be aborted before its controller is replaced, as nothing could
    // reach it afterwards. An aborted signal can't be used again, hence the new controller.
    this.#stopping.abort()
    this.#stopping = new AbortController()
    this.state = state
    this.console = ''
    this.#report = ''
    this.notifyListeners()
  }

  /**
   * With an empty end the line stays open, so that a tick or a time can follow on it: "-> Playing
   * … quality", then ": 250.00 ms".
   */
  #log(text: string, end = '\n'): void {
    this.console += text + end
    this.notifyListeners()
  }

  async #trackSetOf(trackIds: readonly string[]): Promise<TrackSet> {
    const { api, downloadManager } = this.#core
    const answer = await api.getTracks(trackIds, di.get(PreferencesManager).browseSettings)
    // An answer without data counts as an empty playlist and fails the next check.
    const tracks = 'data' in answer ? answer.data : []
    if (tracks.length !== 6) throw new InvalidPlaylist('Playlist should contain exactly 6 tracks')
    // Promise.all keeps the order, so formats[place] belongs to tracks[place] below.
    const formats = await Promise.all(
      tracks.map(async ({ id }) => {
        const { sourceSignalPath } = await answered(api.getPlaybackInfo('original', id))
        return sourceSignalPath?.[0]?.['format']
      }),
    )
    const localCount = tracks.filter(isLocal).length
    if (localCount !== 4)
      throw new InvalidPlaylist(`Expected 4 local tracks in the playlist, found ${localCount}`)
    // Looks for a track for each wish, not the reverse. Local tracks must match in format and
    // download; for the streaming services the source alone decides, and their format isn't looked
    // at.
    const found = wanted.map(({ source, originalFormat, isDownloaded }) =>
      tracks.find((track, place) =>
        source === 'Local'
          ? isLocal(track) &&
            formats[place] === originalFormat &&
            downloadManager.isDownloaded(track.id) === isDownloaded
          : contentSourceFromName(track.state.contentSource) === source.toLowerCase(),
      ),
    )
    const [downloaded, notDownloaded] = found
    // The second text stands for all others, too.
    if (downloaded && !notDownloaded)
      throw new InvalidPlaylist('Playlist should contain a local not-downloaded FLAC file')
    // A gap anywhere ends the run, so #measure can count on six pairs.
    return found.map((track, place) => {
      if (!track) throw new InvalidPlaylist('Playlist should contain a local downloaded FLAC file')
      return [wanted[place]!, track]
    })
  }

  async #measure(tracks: TrackSet, quality: StreamingQualityLevel, signal: AbortSignal): Promise<Result[]> {
    const { transport } = this.#core
    const { startupProfiler } = transport.playQueue.playbackManager
    const { streamingQualityPreferences } = di.get(PreferencesManager)
    this.#log(`-> Setting quality to ${quality}`)
    // Manual, and the same on both kinds of network, so that the connection has no say in the
    // quality measured.
    Object.assign(streamingQualityPreferences, {
      mode: 'manual',
      wifiQuality: quality,
      mobileQuality: quality,
    })
    this.#log('-> Invalidating cache')
    transport.invalidateCache()
    this.#log('-> Clearing Playback Startup Profiler data')
    // Without this the second quality's report would still contain the data points of the first.
    startupProfiler.clearDataPoints()
    const results: Result[] = []
    for (const [wish, track] of tracks) {
      const { source, originalFormat, isDownloaded } = wish
      const what = `${isDownloaded ? 'downloaded' : ''} ${source} ${originalFormat} track in ${quality} quality`
      this.#log(`-> Playing ${track.state.title} - ${what}`, '')
      // Awaited within the loop: tracks must start one by one, or they would cut each other off.
      results.push({ ...wish, startTime: await this.#startTimeOf(track, signal) })
    }
    this.#log('\n')
    // Added only once all six tracks are through; a failed or stopped quality leaves no section.
    this.#report += `Detailed report for ${quality} quality level\n${startupProfiler.generateProfilingReport()}`
    return results
  }

  /**
   * Plays one track and settles with the time that the start event carries, after letting it play
   * a little and pausing it. It rejects when the signal is aborted or the time limit passes.
   */
  async #startTimeOf(track: Track, signal: AbortSignal): Promise<number> {
    const started = Promise.withResolvers<number>()
    const name = 'playback_performance_testing.overall_start_time'
    const onStart = ({ payload }: Event<number>) => started.resolve(payload)
    const heard = async () => {
      const time = await started.promise
      this.#log(`: ${time.toFixed(2)} ms`)
      // Two seconds of playing, then four of pause, so that the next start is measured from rest.
      await delay(2000, signal)
      this.#core.transport.setPause('Pause')
      await delay(4000, signal)
      return time
    }
    // Ends the wait for a start that hasn't come; once it has, the delays above heed the signal
    // themselves.
    signal.addEventListener('abort', () => started.reject(signal.reason))
    // Must come before play, or a quick start could go unheard.
    bus.addEventHandler(name, onStart)
    try {
      track.play('playNow', [track])
      return await withTimeout(heard(), 15_000)
    } catch (error) {
      // Only the time limit gets a text of its own; an abort passes through for run to recognise
      // by its signal.
      throw error instanceof TimeoutError ? new Error('Failed to play track after 15 seconds') : error
    } finally {
      // The bus outlives the test, and a full run would otherwise leave twelve handlers on it.
      bus.removeEventHandler(name, onStart)
    }
  }
}

function summaryOf(results: readonly Result[][]): string {
  const averages = results.map(weightedAverage)
  const parts = qualities.map(
    ([, name], place) =>
      `## ${name} Quality Tests\n${table(results[place]!)}Weighted Average: ${averages[place]!.toFixed(2)} ms\n\n`,
  )
  // Both qualities count the same here: 200 and 300 ms give 250. The tracks' weights are already
  // in each average.
  const average = averages.reduce((sum, value) => sum + value, 0) / averages.length
  return [...parts, `Average (Original/Balanced): ${average.toFixed(2)} ms`].join('\n')
}
