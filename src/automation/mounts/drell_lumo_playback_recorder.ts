import * as z from 'zod'
import { clock } from '#common/clock.ts'
import type { PlayFeedbackType } from '#src/engine/play_feedback_type.ts'
import { bus, type Event } from '#src/events/event_bus.ts'
import type { MediaSource } from '#src/records/media_source.ts'
import { type DrellLumoRouteMount, ok, type Routes, readBodyAs } from '../server/route.ts'

type EngineState = 'unknown' | 'loading' | 'paused' | 'playing' | 'stopped'

/** None changes nothing; all feedback that is missing here tells that the music has stopped. */
const engineStates: Partial<Record<PlayFeedbackType, EngineState | undefined>> = {
  Loading: 'loading',
  StartPaused: 'paused',
  Playing: 'playing',
  OnToNext: 'playing',
  Duration: undefined,
  Time: undefined,
  Info: undefined,
  QueueSlotSet: undefined,
  QueueSlotCleared: undefined,
}

const resetWish = z.object({ scenario: z.string().nullish() })

/** Since the last reset. */
const newPeriod = (scenario?: string) => ({
  scenario,
  since: new Date(clock.now()),
  timeToFirstAudio: undefined as number | undefined,
  seekTimes: [] as number[],
  errors: { open_failed: 0, output_lost: 0, cache_miss: 0 },
})

const enginePrefix = 'playback.pslot.pbe'
const testingPrefix = 'playback_performance_testing.'

/** Keeps how fast the music starts, and what goes wrong with it, while a test runner is there. */
export class DrellLumoPlaybackRecorder implements DrellLumoRouteMount {
  readonly prefix = '/playback'
  #period = newPeriod()
  #engineState: EngineState = 'unknown'
  #isResuming = false
  #seekStart: number | undefined

  readonly routes: Routes = {
    '/': { GET: { answer: () => ok(this.#snapshot) } },
    '/reset': {
      POST: {
        slot: 'action',
        answer: async ({ readBody }) => {
          const body = (await readBody()).trim() || '{}'
          const expected = 'body must be empty or {"scenario": "<name>"}'
          this.#period = newPeriod(readBodyAs(resetWish, body, expected).scenario ?? undefined)
          this.#seekStart = undefined
          return ok(this.#snapshot)
        },
      },
    },
  }

  start(): void {
    for (const prefix of [enginePrefix, testingPrefix]) bus.addEventHandler(prefix, this.#onEvent)
  }

  /** What has been counted stays. */
  stop(): void {
    for (const prefix of [enginePrefix, testingPrefix]) bus.removeEventHandler(prefix, this.#onEvent)
    this.#engineState = 'unknown'
    this.#seekStart = undefined
  }

  readonly #onEvent = ({ type, payload }: Event): void => this.#effects[type]?.(payload as never)

  readonly #effects: Readonly<Record<string, (payload: never) => void>> = {
    [enginePrefix]: (feedback: PlayFeedbackType) => {
      const state = feedback in engineStates ? engineStates[feedback] : 'stopped'
      this.#engineState = state ?? this.#engineState
      if (feedback === 'StoppedLostEndpoint') this.#period.errors.output_lost++
    },
    [`${testingPrefix}pause_response`]: (isPaused: boolean) => {
      if (['playing', 'paused'].includes(this.#engineState))
        this.#engineState = isPaused ? 'paused' : 'playing'
    },
    [`${testingPrefix}seek_start`]: () => {
      this.#seekStart = clock.elapsed()
    },
    [`${testingPrefix}seek_done`]: () => {
      if (this.#seekStart === undefined) return
      this.#period.seekTimes.push(Math.round(clock.elapsed() - this.#seekStart))
      this.#seekStart = undefined
    },
    [`${testingPrefix}open_failed`]: () => {
      this.#period.errors.open_failed++
    },
    // Comes just before the time that the start took.
    [`${testingPrefix}start_source`]: (start: StartSource) => {
      this.#isResuming = start.resuming
      if (start.cacheTried && !['cache', 'unknown'].includes(start.mediaSource))
        this.#period.errors.cache_miss++
    },
    [`${testingPrefix}overall_start_time`]: (time: number) => {
      if (!this.#isResuming) this.#period.timeToFirstAudio ??= Math.round(time)
      this.#isResuming = false
    },
  }

  get #snapshot() {
    const { scenario = null, since, timeToFirstAudio = null, seekTimes, errors } = this.#period
    return {
      scenario,
      since,
      engine_state: this.#engineState,
      ttfa_ms: timeToFirstAudio,
      seek_ms: seekTimes,
      errors,
    }
  }
}

interface StartSource {
  cacheTried: boolean
  resuming: boolean
  mediaSource: MediaSource
}
