import { reportFailure } from '#common/failures.ts'
import { threadFunction } from '#platform/threads/codec.ts'
import { Logger } from '../logger.ts'
import { Logging } from '../logging.ts'

/** What a test runs in another thread: a worker can't load a test file. */
export const talk = threadFunction(import.meta.url, 'talk', () => {
  Logging.initInWorker()
  Logger.named('Worker').warning('something odd')
  reportFailure(new TypeError('no'), 'work')
})
