import { clock, delay } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { pdrlog } from '#src/engine/transport_loggers.ts'
import type { Track } from '#src/library/objects/track.ts'
import { DeveloperInfo } from '#src/logging/developer_info.ts'
import { playbackLayerErrorOf, type RequestFailure } from '#src/transport/request_failures.ts'

/** A failing server isn't asked again at once. */
const shortestFailure = 500

/** One question about how a track is played, asked once. */
export abstract class PlaybackDataRequest<Result> {
  result: Result | undefined
  failure: RequestFailure | undefined
  /** Milliseconds until it ended. */
  duration = -1
  protected readonly track: Track
  protected abstract readonly kind: 'mediaurl' | 'playbackinfo'
  protected abstract readonly logName: string
  #startedAt = 0

  constructor(track: Track) {
    this.track = track
  }

  /** Milliseconds since the start. */
  get age(): number {
    return clock.elapsed() - this.#startedAt
  }

  /** `onEnd` is called once, never before this returns. */
  start(onEnd: () => void): void {
    this.#startedAt = clock.elapsed()
    unawaited(this.#run(onEnd), 'Asking how to play a track')
  }

  protected abstract ask(): Promise<Result | RequestFailure>
  protected abstract failureOf(error: unknown): RequestFailure

  async #run(onEnd: () => void): Promise<void> {
    const answer = await this.ask().catch(error => this.failureOf(error))
    if (isFailure(answer)) {
      this.failure = answer
      await delay(Math.max(0, shortestFailure - this.age))
    } else this.result = answer
    this.duration = Math.round(this.age)
    pdrlog.info(`request "${this.logName}${describe(this.track)}" complete; took ${this.duration}ms`)
    onEnd()
  }

  /** What a failure on the way to the server or the cloud means; none for their own answers. */
  protected layerFailureOf(failure: unknown): RequestFailure | undefined {
    const found = playbackLayerErrorOf(failure, this.kind)
    if (found) DeveloperInfo.writeDup(`pq error: ${found.error}`)
    return found
  }
}

const isFailure = (answer: unknown): answer is RequestFailure =>
  typeof answer === 'object' && answer !== null && 'permanent' in answer

export const describe = ({ state }: Track): string => `${state.album.albumArtist} - ${state.title}`
