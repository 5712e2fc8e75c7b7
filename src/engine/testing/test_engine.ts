/*
 * Drives a real PlaybackEngine over a null output and records what it says of each request. A test
 * calls start first, then play, whose callback fills both records, and then hears or until to wait
 * for a message. Waiting polls and advances the app's clock by zero, so time passes for the engine
 * only when the test itself moves that clock.
 */
import { vi } from 'vitest'
import type { givenTestApp } from '#src/app/testing/test_app.ts'
import { Logger } from '#src/logging/logger.ts'
import type { PlayMode } from '../engine_types.ts'
import type { PlayFeedback } from '../play_feedback.ts'
import { PlayParameters } from '../play_parameters.ts'
import { type FacadeAdopter, PlaybackEngine } from '../playback_engine.ts'
import { VOSKConfig } from '../vosk_config.ts'
import { VOSKNullOutput } from '../vosk_null_output.ts'

/** An engine that plays against the test's clock. */
export class TestEngine {
  readonly engine = new PlaybackEngine()
  readonly logger = Logger.named('engine test')
  /** What was told of each request, in the words of the feedback's type. */
  readonly heard: Record<number, string[]> = {}
  /**
   * In order of arrival across all requests, with the Info and Time messages that heard leaves
   * out.
   */
  readonly feedback: PlayFeedback[] = []
  readonly #time: ReturnType<typeof givenTestApp>['time']

  constructor(app: ReturnType<typeof givenTestApp>) {
    this.#time = app.time
  }

  /** Resolves before the engine is ready. */
  initialise(adopt?: FacadeAdopter): Promise<void> {
    const config = new VOSKConfig()
    config.nullOutput = new VOSKNullOutput([
      { sampleType: 'pcm', sampleRate: 44_100, bitsPerSample: 16, channels: 2 },
    ])
    return this.engine.initialise(this.logger, config, {}, adopt, () => {})
  }

  async start(adopt?: FacadeAdopter): Promise<void> {
    let isReady = false
    this.engine.whenInitialised(() => {
      isReady = true
    })
    await this.initialise(adopt)
    // The promise from initialise is not enough, so this polls the flag that the listener sets.
    await this.until(() => isReady)
  }

  play(mode: PlayMode, requestId: number, mediaUrl: string, more: Partial<PlayParameters> = {}): void {
    this.engine.play(mode, new PlayParameters({ requestId, mediaUrl, ...more }), feedback => {
      this.feedback.push(feedback)
      // A closing message gets a mark: a type "Ended" would be kept as "Ended!", and hears must be
      // asked for it in that form.
      const last = feedback.isLastMessage ? '!' : ''
      const names = (this.heard[requestId] ??= [])
      if (feedback.type !== 'Info' && feedback.type !== 'Time') names.push(feedback.type + last)
    })
  }

  /** Lets files be read and messages arrive, without moving the clock. */
  async until(isSo: () => boolean): Promise<void> {
    await vi.waitFor(
      async () => {
        await this.#time.advance(0)
        // Throwing makes waitFor try again, and the text shows what had come if it gives up.
        if (!isSo()) throw new Error(`Still waiting; heard ${JSON.stringify(this.heard)}`)
      },
      { interval: 2 },
    )
  }

  hears(requestId: number, name: string): Promise<void> {
    // Earlier messages count too, and a request without feedback is simply not there yet.
    return this.until(() => this.heard[requestId]?.includes(name) === true)
  }
}
