import { unawaited } from '#common/failures.ts'
import { callThread } from './call.ts'
import { registerRecords, type ThreadFunction } from './codec.ts'
import { beginWork, currentThread } from './current_thread.ts'
import { setExitMessage, startThread, stopThread } from './keeper.ts'
import type { Port } from './port.ts'
import { isMainThread, mainThread, thisThread } from './shared_memory.ts'

export interface IsolateOptions {
  /** How logs and debuggers name the thread; the entry's name when left out. */
  readonly debugName?: string
  /** Gets the text and the stack of every error that nothing caught. Without it they are logged. */
  readonly errorPort?: Port
  /** Gets `undefined` once the thread has ended, however it ended. */
  readonly exitPort?: Port
  /** Ends the thread at its first uncaught error; otherwise it goes on. */
  readonly errorsAreFatal?: boolean
}

/** What the main thread does for all: at once when it asks itself, otherwise by a call. */
function askMainThread<A extends unknown[], R>(
  work: ThreadFunction<A, R>,
  ...args: A
): R | Promise<Awaited<R>> {
  return isMainThread ? work.run(...args) : callThread(mainThread, work, ...args)
}

function ask<A extends unknown[]>(work: ThreadFunction<A, void>, ...args: A): void {
  unawaited(Promise.resolve(askMainThread(work, ...args)), work.name)
}

/** A thread with its own memory, as a handle that any thread may hold. */
export class Isolate {
  readonly thread: number
  readonly debugName: string

  constructor(thread: number, debugName: string) {
    this.thread = thread
    this.debugName = debugName
  }

  /** The one that this code runs in. */
  static get current(): Isolate {
    return new Isolate(thisThread, currentThread.debugName)
  }

  /**
   * Starts a thread that runs `entry`, and gives it once the entry is loaded. The thread lives as long as it has
   * work, timers or open receive ports, and doesn't depend on the one that started it.
   */
  static async spawn(entry: ThreadFunction<[], unknown>, options: IsolateOptions = {}): Promise<Isolate> {
    const { debugName = entry.name, errorPort, exitPort, errorsAreFatal } = options
    const thread = await askMainThread(startThread, thisThread, debugName, errorPort, exitPort)
    const isolate = new Isolate(thread, debugName)
    try {
      await callThread(thread, beginWork, entry, { debugName, errorPort, errorsAreFatal })
    } catch (error) {
      // It couldn't even load its entry, and would wait for one for ever.
      isolate.kill()
      throw error
    }
    return isolate
  }

  /** Ends the thread in the middle of whatever it does, or before its next event. */
  kill(when: 'now' | 'beforeNextEvent' = 'now'): void {
    ask(stopThread, this.thread, when === 'now')
  }

  /**
   * Has a message sent to `port` when this thread has ended, however it ended. Each port gets one: a later one takes
   * the place of the earlier.
   */
  sendOnExit(port: Port, message: unknown): void {
    ask(setExitMessage, this.thread, port, { message })
  }

  cancelSendOnExit(port: Port): void {
    ask(setExitMessage, this.thread, port, undefined)
  }
}

registerRecords(import.meta.url, Isolate)
