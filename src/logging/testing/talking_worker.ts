import { reportFailure } from '#common/failures.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { holdThread } from '#platform/threads/lifetime.ts'
import { Logger, levels } from '../logger.ts'
import { Logging } from '../logging.ts'
import { Loggers } from '../logging_category.ts'

/** What a test runs in another thread: a worker can't load a test file. */
export const talk = threadFunction(import.meta.url, 'talk', () => {
  holdThread()
  Logging.initInWorker()
  Logger.named('Worker').warning('something odd')
  reportFailure(new TypeError('no'), 'work')
})

export const isTalkative = threadFunction(import.meta.url, 'isTalkative', () =>
  [Logger.named('Worker'), Loggers.playback].map(logger => logger.isLoggable(levels.fine)),
)
