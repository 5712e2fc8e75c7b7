/*
 * Sets up a real `PlaybackEngine` for tests, with a null output instead of a device and the test
 * app's clock for time. `start` must have finished before `play`; after that, `heard` and
 * `feedback` fill up by themselves, and tests wait on them with `until` or `hears`. `silentFile`
 * writes the sound to play.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { vi } from 'vitest'
import { directories } from '#platform/files/files.ts'
import type { givenTestApp } from '#src/app/testing/test_app.ts'
import { Logger } from '#src/logging/logger.ts'
import type { PlayMode } from '../engine_types.ts'
import type { PlayFeedback } from '../play_feedback.ts'
import { PlayParameters } from '../play_parameters.ts'
import { type FacadeAdopter, PlaybackEngine } from '../playback_engine.ts'
import { VOSKConfig } from '../vosk_config.ts'
import { VOSKNullOutput } from '../vosk_null_output.ts'

/** A file of silence. */
export function silentFile(name: string, seconds: number): string {
  // 8000 samples a second of two bytes each: one second takes 16,000 bytes.
  const size = Math.round(seconds * 8000) * 2
  // The 44 bytes of a plain WAV header. The four spaces after "RIFF" only hold the place of the
  // length written next.
  const head = Buffer.alloc(44)
  head.write('RIFF    WAVEfmt ', 'latin1')
  // The length of all that follows this field: the remaining 36 bytes of the header and the
  // samples.
  head.writeUInt32LE(36 + size, 4)
  head.writeUInt32LE(16, 16)
  // PCM, one channel, 8000 Hz, 16,000 bytes a second, 2 bytes a frame, 16 bits a sample. These
  // must agree with the size worked out above.
  head.writeUInt16LE(1, 20)
  head.writeUInt16LE(1, 22)
  head.writeUInt32LE(8000, 24)
  head.writeUInt32LE(16_000, 28)
  head.writeUInt16LE(2, 32)
  head.writeUInt16LE(16, 34)
  head.write('data', 36, 'latin1')
  head.writeUInt32LE(size, 40)
  const path = join(directories.temporary, name)
  // Zero is silence in 16-bit samples, so the untouched buffer will do.
  writeFileSync(path, Buffer.concat([head, Buffer.alloc(size)]))
  return path
}

/** An engine that plays against the test's clock. */
export class TestEngine {
  readonly engine = new PlaybackEngine()
  readonly logger = Logger.named('engine test')
  /** What was told of each request, in the words of the feedback's type. */
  readonly heard: Record<number, string[]> = {}
  /**
   * Everything, including the 'Info' and 'Time' messages that `heard` leaves out.
   */
  readonly feedback: PlayFeedback[] = []
  readonly #time: ReturnType<typeof givenTestApp>['time']

  constructor(app: ReturnType<typeof givenTestApp>) {
    this.#time = app.time
  }

  async start(adopt?: FacadeAdopter): Promise<void> {
    const config = new VOSKConfig()
    config.nullOutput = new VOSKNullOutput([
      { sampleType: 'pcm', sampleRate: 44_100, bitsPerSample: 16, channels: 2 },
    ])
    let isReady = false
    // Registered before `initialise`, so that the announcement can't be missed.
    this.engine.whenInitialised(() => {
      isReady = true
    })
    await this.engine.initialise(this.logger, config, {}, adopt, () => {})
    await this.until(() => isReady)
  }

  play(mode: PlayMode, requestId: number, mediaUrl: string, more: Partial<PlayParameters> = {}): void {
    this.engine.play(mode, new PlayParameters({ requestId, mediaUrl, ...more }), feedback => {
      this.feedback.push(feedback)
      // Marks the last message of a request, so a test can wait for "StoppedNaturally!" and know
      // that nothing more should come.
      const last = feedback.isLastMessage ? '!' : ''
      const names = (this.heard[requestId] ??= [])
      if (feedback.type !== 'Info' && feedback.type !== 'Time') names.push(feedback.type + last)
    })
  }

  /** Lets files be read and messages arrive, without moving the clock. */
  async until(isSo: () => boolean): Promise<void> {
    await vi.waitFor(
      async () => {
        // Runs what is already due. Throwing makes `waitFor` try again, and after five seconds its
        // message shows how far the engine got.
        await this.#time.advance(0)
        if (!isSo()) throw new Error(`Still waiting; heard ${JSON.stringify(this.heard)}`)
      },
      { timeout: 5000, interval: 2 },
    )
  }

  hears(requestId: number, name: string): Promise<void> {
    // Matches the whole word, so a last message has to be asked for with its "!".
    return this.until(() => this.heard[requestId]?.includes(name) === true)
  }
}
