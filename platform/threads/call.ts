/*
 * Runs functions across threads by message. A request goes out under a new call number, the other
 * thread runs it, and the outcome comes back to the results or failures port with that number.
 * There it settles the promise kept in `pendingCalls`, unless the thread's end did so before.
 */
import { sendableError, type ThreadFunction } from './codec.ts'
import { holdThread } from './lifetime.ts'
import { commonPorts, onThreadEnd, receiveAt, sendTo } from './lines.ts'
import { newId } from './shared_memory.ts'

const { requests, results, failures } = commonPorts

/** The thread that should answer has ended. */
export class ThreadEndedError extends Error {
  override name = 'ThreadEndedError'
}

interface PendingCall {
  resolve(value: unknown): void
  reject(error: unknown): void
}

const pendingCalls = new Map<number, PendingCall>()

/**
 * Runs a registered function in another thread and gives what it returns. Fails with a `ThreadEndedError` when that
 * thread has ended, or ends before it has answered.
 */
export function callThread<A extends unknown[], R>(
  thread: number,
  work: ThreadFunction<A, R>,
  ...args: A
): Promise<Awaited<R>> {
  return new Promise((resolve, reject) => {
    const call = newId()
    const request = args.length > 0 ? (work as ThreadFunction<unknown[], R>).with(...args) : work
    // Comes before anything is held or stored: arguments that can't be sent throw here, which
    // rejects the promise and leaves nothing to undo.
    sendTo(thread, requests, request, call)
    const release = holdThread()
    const forget = () => {
      pendingCalls.delete(call)
      stopWatching()
      release()
    }
    // For a thread that has already ended the listener runs in a microtask, so `stopWatching` is
    // set by the time `forget` uses it.
    const stopWatching = onThreadEnd(thread, () => {
      forget()
      reject(new ThreadEndedError(`Thread ${thread} ended before it answered`))
    })
    pendingCalls.set(call, {
      resolve: value => {
        forget()
        resolve(value as Awaited<R>)
      },
      reject: error => {
        forget()
        reject(error)
      },
    })
  })
}

async function answer(work: ThreadFunction<[], unknown>, caller: number, call: number): Promise<void> {
  try {
    // Sending stays inside the `try`, so a result that can't be sent reaches the caller as a
    // failure.
    sendTo(caller, results, await work.run(), call)
  } catch (error) {
    sendTo(caller, failures, sendableError(error), call)
  }
}

receiveAt(requests, {
  receive: (work, caller, call) => void answer(work as ThreadFunction<[], unknown>, caller, call),
  refuse: (error, caller, call) => sendTo(caller, failures, sendableError(error), call),
})
receiveAt(results, {
  // A call already forgotten has no entry, and its late answer is dropped.
  receive: (value, _, call) => pendingCalls.get(call)?.resolve(value),
  refuse: (error, _, call) => pendingCalls.get(call)?.reject(error),
})
receiveAt(failures, {
  receive: (error, _, call) => pendingCalls.get(call)?.reject(error),
  refuse: (error, _, call) => pendingCalls.get(call)?.reject(error),
})
