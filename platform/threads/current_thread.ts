import { reportFailure } from '#common/failures.ts'
import { type ThreadFunction, threadFunction } from './codec.ts'
import { holdThread } from './lifetime.ts'
import { onThreadEnd } from './lines.ts'
import type { Port } from './port.ts'
import { inheritance, isMainThread } from './shared_memory.ts'

export interface WorkOptions {
  readonly debugName: string
  readonly errorPort?: Port
  readonly errorsAreFatal?: boolean
}

let options: WorkOptions = { debugName: 'main' }
let begun = isMainThread
// A new thread stays until it has been given its work.
const release = isMainThread ? () => {} : holdThread()

export const currentThread = {
  get debugName(): string {
    return options.debugName
  },
  /** False in a new thread that hasn't been given its work yet. */
  get hasBegun(): boolean {
    return begun
  },
}

/** Ends this thread at once. Messages that it has sent still arrive. The main thread ends with the process alone. */
export function exitThread(): never {
  if (isMainThread) throw new Error('The main thread can not be ended by itself')
  process.exit()
}

/** Tells when the thread that asked for this one has ended. The main thread ends with all others. */
export function onStarterEnd(listener: () => void): void {
  if (inheritance && inheritance.starter !== inheritance.mainThread)
    onThreadEnd(inheritance.starter, listener)
}

/** What the error port gets: the error's text and its stack. */
export function errorReport(error: unknown): [error: string, stack: string] {
  return [String(error), (error instanceof Error && error.stack) || '']
}

function onUncaughtError(error: unknown): void {
  if (options.errorPort) options.errorPort.send(errorReport(error))
  else reportFailure(error, `thread ${options.debugName}`)
  if (options.errorsAreFatal) exitThread()
}

/**
 * Keeps this thread going after errors and rejections that nothing caught: they are reported instead. Every isolate
 * does so by itself; the application does it for the main thread.
 */
export function surviveUncaughtErrors(): void {
  process.on('uncaughtException', onUncaughtError)
  process.on('unhandledRejection', onUncaughtError)
}

/** Runs in a new thread: its answer tells that other threads can reach it now. */
export const answerWhenUp = threadFunction(import.meta.url, 'answerWhenUp', () => {})

/** Runs in a new thread: begins its work right after having answered. */
export const beginWork = threadFunction(
  import.meta.url,
  'beginWork',
  (entry: ThreadFunction<[], unknown>, given: WorkOptions): void => {
    options = given
    begun = true
    setImmediate(() => {
      Promise.try(() => entry.run()).catch(onUncaughtError)
      release()
    })
  },
)
