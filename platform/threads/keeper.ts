import { fileURLToPath } from 'node:url'
import { getHeapStatistics, type HeapInfo } from 'node:v8'
import { MessageChannel, Worker } from 'node:worker_threads'
import { reportFailure } from '#common/failures.ts'
import { callThread } from './call.ts'
import { threadFunction } from './codec.ts'
import { answerWhenUp, currentThread, errorReport } from './current_thread.ts'
import { holdThread } from './lifetime.ts'
import { acceptLine, commonPorts, onThreadEnd, sendAfterEnd, sendTo } from './lines.ts'
import type { Port } from './port.ts'
import { type Inheritance, mainThread, sharedMemory } from './shared_memory.ts'

// The main thread starts, ends and watches all others, whichever asked for them. So a thread outlives the one that
// started it, and its exit messages go out even when it was killed.

interface Kept {
  readonly debugName: string
  readonly worker: Worker
  readonly stop: Int32Array<SharedArrayBuffer>
  readonly exitMessages: Map<number, { port: Port; message: unknown }>
}

const threads = new Map<number, Kept>()

/** With its code compiled before, a thread starts in half the time. */
const compiledCode = fileURLToPath(new URL('../../node_modules/.cache/compiled', import.meta.url))

export const startThread = threadFunction(
  import.meta.url,
  'startThread',
  async (
    starter: number,
    debugName: string,
    errorPort: Port | undefined,
    exitPort: Port | undefined,
  ): Promise<number> => {
    const stop = new Int32Array(new SharedArrayBuffer(4))
    const { port1, port2 } = new MessageChannel()
    const inheritance: Inheritance = { memory: sharedMemory, mainThread, starter, line: port2, stop }
    const worker = new Worker(new URL('./worker.ts', import.meta.url), {
      name: debugName,
      // Workers load .ts files as they are; whatever transforms the main thread's modules would only slow them down.
      execArgv: [],
      env: { NODE_COMPILE_CACHE: compiledCode, ...process.env },
      // For what is soon forgotten each of them would take several times as much, and keep it.
      resourceLimits: { maxYoungGenerationSizeMb: 12 },
      workerData: { lumoThread: inheritance },
      transferList: [port2],
    })
    const thread = worker.threadId
    const kept: Kept = { debugName, worker, stop, exitMessages: new Map() }
    threads.set(thread, kept)
    if (exitPort) kept.exitMessages.set(exitPort.id, { port: exitPort, message: undefined })
    acceptLine(thread, port1)
    // Only what the thread itself couldn't survive comes here, such as running out of memory.
    worker.on('error', error => {
      if (errorPort) errorPort.send(errorReport(error))
      else reportFailure(error, `thread ${debugName}`)
    })
    const release = holdThread()
    worker.on('exit', () => {
      onThreadEnd(thread, () => {
        release()
        threads.delete(thread)
        for (const { port, message } of kept.exitMessages.values()) {
          sendAfterEnd(port.thread, thread, port.id, message)
        }
      })
    })
    await callThread(thread, answerWhenUp)
    return thread
  },
)

export const stopThread = threadFunction(
  import.meta.url,
  'stopThread',
  (thread: number, now: boolean): void => {
    const kept = threads.get(thread)
    if (!kept) return
    if (now) {
      void kept.worker.terminate()
    } else {
      Atomics.store(kept.stop, 0, 1)
      sendTo(thread, commonPorts.wake, undefined)
    }
  },
)

/** Without a message, the one for this port is taken back. */
export const setExitMessage = threadFunction(
  import.meta.url,
  'setExitMessage',
  (thread: number, port: Port, set: { message: unknown } | undefined): void => {
    const messages = threads.get(thread)?.exitMessages
    if (set) messages?.set(port.id, { port, message: set.message })
    else messages?.delete(port.id)
  },
)

/** What a thread's objects take, and could take without asking the phone for more, in bytes. */
export interface HeapUsage {
  readonly debugName: string
  readonly used: number
  readonly capacity: number
}

const heapUsageOf = (debugName: string, heap: HeapInfo): HeapUsage => ({
  debugName,
  used: heap.used_heap_size,
  capacity: heap.total_heap_size,
})

/** Of the main thread, which alone may ask, and of all others that don't end meanwhile. */
export async function heapUsages(): Promise<HeapUsage[]> {
  const others = [...threads.values()].map(async ({ debugName, worker }) =>
    heapUsageOf(debugName, await worker.getHeapStatistics()),
  )
  const answers = await Promise.allSettled(others)
  const running = answers.flatMap(answer => (answer.status === 'fulfilled' ? answer.value : []))
  return [heapUsageOf(currentThread.debugName, getHeapStatistics()), ...running]
}
