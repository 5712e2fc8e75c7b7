import { threadFunction } from '#platform/threads/codec.ts'
import { Isolate } from '#platform/threads/isolate.ts'
import { awaitWorker } from './gen_isolate.ts'

const spares: Promise<Isolate>[] = []

const becomeSpare = threadFunction(import.meta.url, 'becomeSpare', async () => {
  awaitWorker.run()
  // What the first workers of the application need. They load it while the main thread loads its own modules.
  await Promise.all([
    import('#src/database/store_model.ts'),
    import('#src/library/marks/mark_manager.ts'),
    import('#src/logging/logging.ts'),
  ])
})

/** Starts threads for workers to come, which are ready sooner then. */
export function prepareThreads(count: number): void {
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
