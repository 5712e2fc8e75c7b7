import { callThread } from './call.ts'
import { type ThreadFunction, threadFunction } from './codec.ts'
import { Isolate } from './isolate.ts'
import { holdThread } from './lifetime.ts'

const wait = threadFunction(import.meta.url, 'wait', () => void holdThread())

/** Calls a function in a thread that lives only for it. */
export const callApart = <A extends unknown[], R>(
  work: ThreadFunction<A, R>,
  ...args: A
): Promise<Awaited<R>> => callApartUntil(undefined, work, ...args)

/** Fails with a `ThreadEndedError` when the signal comes first: the thread ends in the middle of its work. */
export async function callApartUntil<A extends unknown[], R>(
  end: AbortSignal | undefined,
  work: ThreadFunction<A, R>,
  ...args: A
): Promise<Awaited<R>> {
  const isolate = await Isolate.spawn(wait, { debugName: work.name })
  const kill = () => isolate.kill()
  end?.addEventListener('abort', kill)
  if (end?.aborted) kill()
  try {
    return await callThread(isolate.thread, work, ...args)
  } finally {
    end?.removeEventListener('abort', kill)
    kill()
  }
}
