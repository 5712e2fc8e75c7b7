/*
 * Times one track start at a time and keeps the finished ones for a report. `reportStart` opens a
 * record and starts the overall stopwatch; the reports that follow run the stopwatches for
 * metadata and cache, or store times that the engine measured itself. The start ends with the
 * engine's adjustment or with `reportResult`, whichever comes first, and both lead to `#complete`,
 * which fills in the times, sends analytics and keeps the record. The kept records then become
 * text and statistics for developers.
 */
import { clock } from '#common/clock.ts'
import type { JsonObject } from '#common/json_records.ts'
import { AudioOutputDevice } from '#src/engine/audio_output_device.ts'
import { transportLog } from '#src/engine/transport_loggers.ts'
import { bus, Event } from '#src/events/event_bus.ts'
import type { TransportTrack } from '#src/transport/tracks/transport_track.ts'
import type { PlaybackCore } from '../playback_core.ts'
import {
  measurements,
  PlaybackStartupProfileDataPoint,
  type TimeMeasurement,
  timeMeasurements,
} from './playback_startup_data_point.ts'

/** Whether playing begins because somebody asked for it, or once more after a failure. */
export type PlaybackStartTrigger = 'initial' | 'retry'

/** What the engine says of a start. */
export type EngineStartupData = Pick<
  PlaybackStartupProfileDataPoint,
  'mediaSource' | 'mediaFormat' | 'sampleFormat' | 'voskInitialised' | 'resuming'
> & {
  /** In milliseconds, like the next. */
  readonly initDecoderTime: number
  readonly bufferingTime: number
}

/**
 * Adds up the spans between `start` and `stop`, and can be read while it runs. Starting it twice
 * keeps the earlier moment, and stopping it twice adds nothing.
 */
class Stopwatch {
  #elapsed = 0
  #startedAt: number | undefined

  get elapsed(): number {
    return this.#elapsed + (this.#startedAt === undefined ? 0 : clock.elapsed() - this.#startedAt)
  }

  start(): void {
    this.#startedAt ??= clock.elapsed()
  }

  stop(): void {
    // Has to come before `#startedAt` is cleared, as the getter needs that to count the span which
    // ends now.
    this.#elapsed = this.elapsed
    this.#startedAt = undefined
  }
}

/** Measures how long it takes from the wish to hear a track until it is heard. */
export class PlaybackStartupProfiler {
  readonly #core: Pick<PlaybackCore, 'dspPresetsManager' | 'zoneFacts'>
  #current: PlaybackStartupProfileDataPoint | undefined
  #overall = new Stopwatch()
  #metadata = new Stopwatch()
  #testCache = new Stopwatch()
  #cacheTried = false
  /** Newest first. */
  #dataPoints: PlaybackStartupProfileDataPoint[] = []

  constructor(core: Pick<PlaybackCore, 'dspPresetsManager' | 'zoneFacts'>) {
    this.#core = core
  }

  // — The steps of a start —

  /** A start that hasn't ended is forgotten. */
  reportStart(track: TransportTrack, trigger: PlaybackStartTrigger): void {
    const device = this.#core.dspPresetsManager?.currentDevice ?? AudioOutputDevice.phone
    this.#current = new PlaybackStartupProfileDataPoint(track, device, trigger === 'retry')
    // New stopwatches, since an earlier start may have left time on the old ones or left them
    // running.
    this.#overall = new Stopwatch()
    this.#overall.start()
    this.#metadata = new Stopwatch()
    this.#testCache = new Stopwatch()
    this.#cacheTried = false
  }

  reportMetadataRequestStart(): void {
    this.#metadata.start()
  }

  reportMetadataRequestEnd(info: JsonObject | undefined): void {
    if (this.#current) {
      this.#current.playbackInfoRequestTime = asTime(info?.['playback_info_time'])
      this.#current.mediaUrlRequestTime = asTime(info?.['media_url_time'])
    }
    this.#metadata.stop()
  }

  reportTestCacheStart(): void {
    this.#cacheTried = true
    this.#testCache.start()
  }

  reportTestCacheEnd(): void {
    this.#testCache.stop()
  }

  reportPlaybackEngineData({ initDecoderTime, bufferingTime, ...data }: EngineStartupData): void {
    // The cache as the source means that the test of it is over, even if nobody has reported its
    // end.
    if (data.mediaSource === 'cache') this.reportTestCacheEnd()
    if (!this.#current) return
    // The two times were taken out of `data` in the parameters, so only fields that the record has
    // are assigned.
    Object.assign(this.#current, data)
    this.#current.setTime('buffering1', bufferingTime)
    this.#current.setTime('initDecoder', initDecoderTime)
  }

  /** By the engine's words. */
  reportPlaybackEngineTimeMeasurement(name: string, milliseconds: number): void {
    const current = this.#current
    if (!current) return
    transportLog.info(`playback startup profiling: ${name} --> ${milliseconds}`)
    // A name that isn't listed here is logged and changes nothing.
    switch (name) {
      case 'test-cache complete':
        return this.#testCache.stop()
      case 'feed stream':
        // Once the stream is fed, cache and metadata are done with. Where a stopwatch has stopped
        // already, this adds nothing.
        this.#testCache.stop()
        this.#metadata.stop()
        // Feeding may be reported several times, so the times add up: 10 and 15 give 25. A
        // repeated output startup replaces the earlier one instead.
        return current.setTime('feedStream', current.timeOf('feedStream') + milliseconds)
      case 'output startup':
        return current.setTime('startOutput', milliseconds)
      case 'playback startup adj':
        return this.#complete(current, true, milliseconds)
    }
  }

  /** Nothing more is heard of the start. */
  reportResult(success: boolean): void {
    if (this.#current) this.#complete(this.#current, success)
  }

  /** The engine knows better than we when its sound was heard: so many milliseconds later. */
  #complete(current: PlaybackStartupProfileDataPoint, success: boolean, adjustment?: number): void {
    // Cleared first, so a result reported after the engine's adjustment finds no start and can't
    // finish this one twice.
    this.#current = undefined
    for (const stopwatch of [this.#testCache, this.#metadata, this.#overall]) stopwatch.stop()
    current.success = success
    current.setTime('getMetadata', Math.trunc(this.#metadata.elapsed))
    current.setTime('testCache', Math.trunc(this.#testCache.elapsed))
    current.setTime('overall', this.#overall.elapsed + (adjustment ?? 0))
    // Only a start that the engine ended has an adjustment. It may be 0, hence the comparison with
    // undefined. `overall` must be set by now, as the event carries it.
    if (adjustment !== undefined) this.#tellTests(current)
    // Needs all the times above, and has to precede the analytics, which send the overhead along.
    current.setOverhead()
    this.#dataPoints.unshift(current)
    current.reportToAnalytics(this.#core)
    // Failed starts are kept and sent to analytics too, but give no benchmark.
    if (success) current.logBenchmark()
  }

  #tellTests(current: PlaybackStartupProfileDataPoint): void {
    const { resuming, mediaSource } = current
    const source = { cacheTried: this.#cacheTried, resuming, mediaSource }
    bus.emit(new Event('playback_performance_testing.start_source', source))
    bus.emit(new Event('playback_performance_testing.overall_start_time', current.timeOf('overall')))
  }

  // — For developers —

  get hasDataPoints(): boolean {
    return this.#dataPoints.length > 0
  }

  clearDataPoints(): void {
    this.#dataPoints = []
  }

  /** Of fewer starts than the limit, which is none when it is 0. */
  generateProfilingReport({ limit = 0 } = {}): string {
    if (!this.hasDataPoints) return ''
    // A limit of 4 shows three starts, while 2 and 1 both show one. The statistics still cover all
    // the successful starts kept, shown or not.
    const shown = limit > 0 ? this.#dataPoints.slice(0, Math.max(limit - 1, 1)) : this.#dataPoints
    const lines = shown.map((point, index) => `${index + 1} ${point}`)
    return `${['Playback startup profiler', ...lines, '', this.dataPointsStats].join('\n')}\n`
  }

  /** Of the starts that succeeded. */
  get dataPointsStats(): string {
    if (!this.hasDataPoints) return ''
    const points = this.#dataPoints.filter(({ success }) => success)
    // Without points the average would be 0 / 0 and the least time Infinity, so there are no lines
    // then.
    const lines = points.length > 0 ? measurements.map(name => statisticsOf(name, points)) : []
    return [`Successful data points: ${points.length}; stats:`, ...lines, ''].join('\n')
  }
}

function statisticsOf(name: TimeMeasurement, points: readonly PlaybackStartupProfileDataPoint[]): string {
  const [letter, label] = timeMeasurements[name]
  const times = points.map(point => point.timeOf(name))
  const average = averageOf(times)
  // The squares are divided by the full count: 900 and 940 have the average 920 and the deviation
  // 20.
  const deviation = Math.sqrt(averageOf(times.map(time => (time - average) ** 2)))
  const [avg, stdev, least, most] = [average, deviation, Math.min(...times), Math.max(...times)].map(
    Math.trunc,
  )
  return `--> [${letter}] ${label} avg:${avg}ms stdev:${stdev}ms range:[${least},${most}]`
}

const averageOf = (numbers: readonly number[]) =>
  numbers.reduce((sum, number) => sum + number, 0) / numbers.length

/**
 * The info is untyped JSON: a time sent as text, like `'210'`, becomes undefined instead of
 * reaching the record.
 */
const asTime = (value: unknown) => (typeof value === 'number' ? value : undefined)
