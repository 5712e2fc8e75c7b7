/*
 * Checks that hasItemWithContextType looks at the waiting list alone. With a parallelism of 1 and
 * work that never settles, the first request keeps the single slot, so later ones stay waiting.
 */
import { expect, test } from 'vitest'
import { DownloadFlowQueue } from './download_flow_queue.ts'

test('only what waits for its turn counts as waiting', async () => {
  const queue = new DownloadFlowQueue({
    parallelism: 1,
    work: () => new Promise(() => {}),
    runTask: task => task(),
    onSuccess() {},
    onRetry() {},
    onFailed() {},
  })
  const request = (objectId: string, requestContext: string) =>
    queue.add({ item: { objectId, objectType: 'album' }, requestContext, overwriteExisting: false })
  const waits = () => ['smart', 'manual'].map(context => queue.hasItemWithContextType(context))
  request('one', 'smart')
  // Until 'one' has left the waiting list, it would itself count as 'smart'.
  await expect.poll(() => queue.inProgress.length).toBe(1)
  request('two', 'manual')
  expect(waits()).toEqual([false, true])
  request('three', 'smart')
  expect(waits()).toEqual([true, true])
  queue.dispose()
})
