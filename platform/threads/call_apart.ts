import { callThread } from './call.ts'
import { type ThreadFunction, threadFunction } from './codec.ts'
import { Isolate } from './isolate.ts'
import { holdThread } from './lifetime.ts'

const wait = threadFunction(import.meta.url, 'wait', () => void holdThread())

/** Calls a function in a thread that lives only for it. */
export async function callApart<A extends unknown[], R>(
  work: ThreadFunction<A, R>,
  ...args: A
): Promise<Awaited<R>> {
  const isolate = await Isolate.spawn(wait, { debugName: work.name })
  try {
    return await callThread(isolate.thread, work, ...args)
  } finally {
    isolate.kill()
  }
}
