import type { SoundFailure } from '#common/sound.ts'

/** Why no more of a sound can be read. */
export class ReadingFailure extends Error {
  readonly reason: SoundFailure

  constructor(reason: SoundFailure, message: string) {
    super(message)
    this.reason = reason
  }

  static of(error: unknown): ReadingFailure {
    if (error instanceof ReadingFailure) return error
    // What can't be fetched now may come at another attempt.
    const isFetching = error instanceof TypeError || String(error).includes('Error fetching')
    return new ReadingFailure(isFetching ? 'slow' : 'corrupt', String(error))
  }
}
