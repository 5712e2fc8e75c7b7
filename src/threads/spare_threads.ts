import type { ThreadFunction } from '#platform/threads/codec.ts'
import { Isolate } from '#platform/threads/isolate.ts'
import { awaitWorker } from './gen_isolate.ts'

const spares: Promise<Isolate>[] = []

/** Starts threads for workers to come, which are ready sooner then. `becomeSpare` runs in each, and awaits a worker. */
export function prepareThreads(count: number, becomeSpare: ThreadFunction<[], unknown>): void {
  for (let index = 0; index < count; index++) {
    const spare = Isolate.spawn(becomeSpare, { debugName: 'worker' })
    spare.catch(() => {})
    spares.push(spare)
  }
}

/** A thread that waits for its worker. */
export async function threadForWorker(debugName: string): Promise<Isolate> {
  const spare = await spares.shift()?.catch(() => undefined)
  return spare ?? Isolate.spawn(awaitWorker, { debugName })
}
