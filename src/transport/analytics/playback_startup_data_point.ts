/*
 * Holds the record of one track start and turns it into an analytics event, a benchmark entry and
 * a text for developers. Whoever measures sets the fields and times, `overall` among them, then
 * calls `setOverhead`, and only then reports. Times stay as given and lose their fractions on the
 * way out. The table's three columns are the letter for the text, the label for statistics and the
 * key for analytics.
 */
import type { AnalyticsProperties } from '#src/analytics/analytics_event.ts'
import type { AudioOutputDevice } from '#src/engine/audio_output_device.ts'
import { logBenchmark } from '#src/logging/logging_category.ts'
import type { MediaSource } from '#src/records/media_source.ts'
import type { TransportTrack } from '#src/transport/tracks/transport_track.ts'
import type { PlaybackCore } from '../playback_core.ts'
import { PlaybackAnalytics } from './playback_analytics.ts'

/** What a start's time goes into, with its letter and its name in reports, and what analytics calls it. */
export const timeMeasurements = {
  overall: ['o', 'overall', 'time_overall'],
  /** All that no other measurement accounts for. */
  overhead: ['?', 'overhead', 'time_overhead'],
  testCache: ['c', 'test cache', 'time_test_cache'],
  getMetadata: ['m', 'req metadata', 'time_request_metadata'],
  initDecoder: ['d', 'init decoder', 'time_init_decoder'],
  buffering1: ['b', 'buffering phase 1', 'time_buffering_phase_1'],
  buffering2: ['u', 'buffering phase 2', 'time_buffering_phase_2'],
  feedStream: ['f', 'feed stream', 'time_feed_stream'],
  startOutput: ['s', 'start output', 'time_start_output'],
} as const
export type TimeMeasurement = keyof typeof timeMeasurements
/**
 * Follows the order of the table, which is thus the order of the times in the text and the
 * statistics.
 */
export const measurements = Object.keys(timeMeasurements) as TimeMeasurement[]

/** What is known of one start of a track, and how long its steps took. */
export class PlaybackStartupProfileDataPoint {
  mediaSource: MediaSource = 'unknown'
  mediaFormat = '?'
  sampleFormat = '?'
  voskInitialised = false
  success = false
  resuming = false
  /** Milliseconds that the server took. */
  mediaUrlRequestTime: number | undefined
  playbackInfoRequestTime: number | undefined
  readonly retry: boolean
  readonly #track: { readonly id: string; readonly name: string; readonly album: string }
  readonly #device: AudioOutputDevice
  readonly #times = new Map<TimeMeasurement, number>()

  constructor({ track }: TransportTrack, device: AudioOutputDevice, retry: boolean) {
    // Copied here, so a title that changes in the track's state later leaves the record as it was.
    this.#track = { id: track.id, name: track.state.title, album: track.state.album.title }
    this.#device = device
    this.retry = retry
  }

  /** In milliseconds; 0 for what wasn't measured. */
  timeOf(measurement: TimeMeasurement): number {
    return this.#times.get(measurement) ?? 0
  }

  setTime(measurement: TimeMeasurement, milliseconds: number): void {
    this.#times.set(measurement, milliseconds)
  }

  /** Once all the other times are there. */
  setOverhead(): void {
    // `overall` is the total and `overhead` the result, so neither may count as a part. With 920
    // overall and parts of 300, 50, 200, 25 and 40, 615 are known and 305 remain. Nothing holds
    // the result above 0: parts that add up to more than the total make it negative.
    const parts = measurements.filter(name => name !== 'overall' && name !== 'overhead')
    const known = parts.reduce((sum, name) => sum + this.timeOf(name), 0)
    this.setTime('overhead', this.timeOf('overall') - known)
  }

  reportToAnalytics({ zoneFacts }: Pick<PlaybackCore, 'zoneFacts'>): void {
    PlaybackAnalytics.reportPlaybackStartup(zoneFacts, this.analyticsProperties)
  }

  get analyticsProperties(): AnalyticsProperties {
    const times = measurements.map(name => [timeMeasurements[name][2], Math.trunc(this.timeOf(name))])
    return {
      ...Object.fromEntries(times),
      success: this.success,
      media_source: this.mediaSource,
      media_format: this.mediaFormat,
      sample_format: this.sampleFormat,
      track_name: this.#track.name,
      track_album: this.#track.album,
      track_id: this.#track.id,
      playback_device_name: this.#device.name,
      playback_device_class: this.#device.type,
      media_url_request_time: this.mediaUrlRequestTime,
      playback_info_request_time: this.playbackInfoRequestTime,
      resuming: this.resuming,
      retry: this.retry,
    }
  }

  logBenchmark(): void {
    const entries = [
      ['First audio', 'overall'],
      ['Start output', 'startOutput'],
      ['Init decoder', 'initDecoder'],
    ] as const
    // Asks the map and not `timeOf`, which gives 0 for a step that was never measured; such a step
    // is left out of the benchmark.
    const measured = entries.filter(([, name]) => this.#times.has(name))
    // This calls the imported function, not the method around it, which could be reached only
    // through `this`.
    logBenchmark(
      this.resuming ? 'Playback Resume' : 'Playback Start',
      new Map(measured.map(([entry, name]) => [entry, Math.trunc(this.timeOf(name))])),
    )
  }

  toString(): string {
    const { name, album, id } = this.#track
    const times = measurements.map(
      measurement => `${timeMeasurements[measurement][0]}:${Math.trunc(this.timeOf(measurement))} `,
    )
    // A time that the server didn't give shows as `null`, as in `pbi:210,murl:null`.
    const asked = `pbi:${this.playbackInfoRequestTime ?? null},murl:${this.mediaUrlRequestTime ?? null}`
    // Each time brings its own trailing space, so they are joined without a separator and `r:` can
    // follow directly.
    return [
      `${this.success ? '' : '[error] '}${this.mediaSource}/${this.mediaFormat} ${this.sampleFormat} ${this.#device.type} ${this.#device.name} mreq:[${asked}]`,
      `--> ${id} track:[${name}] album:[${album}]`,
      `--> ${times.join('')}r:${this.voskInitialised ? 'y' : 'n'}`,
    ].join('\n')
  }
}
