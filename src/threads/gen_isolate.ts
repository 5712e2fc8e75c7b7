import { type Observable, Subject, takeUntil } from 'rxjs'
import { reportFailure, unawaited } from '#common/failures.ts'
import { type ThreadFunction, threadFunction } from '#platform/threads/codec.ts'
import { exitThread, onStarterEnd } from '#platform/threads/current_thread.ts'
import { onThreadEnd } from '#platform/threads/lines.ts'
import { type Port, ReceivePort } from '#platform/threads/port.ts'

/**
 * What lives in a worker thread of its own and answers the clients of its kind (`GenIsolateClient`): they call its
 * methods by name. Those that give an observable are for casts.
 */
export abstract class GenIsolate {
  /** Clients wait until this has ended. */
  async init(): Promise<void> {}

  /** Lets go of what the worker holds. Its thread ends afterwards, or when this takes too long. */
  async terminate(): Promise<void> {}
}

/** A thread is the home of one worker. */
let worker: GenIsolate | undefined
/** The worker's address, which also keeps its thread. */
let inbox: ReceivePort | undefined
const casts = new Map<number, Subject<void>>()

function startLogging(): void {
  const started = import('#src/logging/logging.ts').then(({ Logging }) => Logging.initInWorker())
  unawaited(started, 'logging in a worker')
}

/** What a worker's thread begins with. It may be asked for the worker even before. Ends with the worker's owner. */
export const awaitWorker = threadFunction(import.meta.url, 'awaitWorker', () => {
  inbox ??= new ReceivePort()
  onStarterEnd(exitThread)
})

/** Gives the worker's address once it is ready. */
export const makeWorker = threadFunction(
  import.meta.url,
  'makeWorker',
  async (factory: ThreadFunction<[], GenIsolate>): Promise<Port> => {
    inbox ??= new ReceivePort()
    worker = factory.run()
    // A small worker is ready long before all that logging needs has been loaded.
    setImmediate(startLogging)
    await worker.init()
    return inbox.port
  },
)

export const callWorker = threadFunction(
  import.meta.url,
  'callWorker',
  (name: string, args: readonly unknown[]): unknown => {
    const handler = worker?.[name as keyof GenIsolate] as
      | ((...args: readonly unknown[]) => unknown)
      | undefined
    if (!handler) throw new Error(`Invalid args: ${name}`)
    return handler.apply(worker, args as unknown[])
  },
)

/** Ends when the stream has ended; its elements go to a port meanwhile. */
export const castWorker = threadFunction(
  import.meta.url,
  'castWorker',
  async (name: string, args: readonly unknown[], elements: Port): Promise<void> => {
    const stopped = new Subject<void>()
    casts.set(elements.id, stopped)
    const stopWatching = onThreadEnd(elements.thread, () => stopped.next())
    try {
      const stream = callWorker.run(name, args) as Observable<unknown>
      await stream.pipe(takeUntil(stopped)).forEach(element => {
        elements.send(element)
      })
    } finally {
      stopWatching()
      casts.delete(elements.id)
    }
  },
)

export const stopCast = threadFunction(import.meta.url, 'stopCast', (elements: number) => {
  casts.get(elements)?.next()
})

export const endWorker = threadFunction(import.meta.url, 'endWorker', async (): Promise<void> => {
  await worker?.terminate().catch(error => reportFailure(error, 'ending a worker'))
  // The answer goes out first.
  setImmediate(exitThread)
})
