import { threadFunction } from '#platform/threads/codec.ts'
import type { TaskContext } from '../task_context.ts'
import type { TaskRunnerConnectivity } from '../task_runner_connectivity.ts'

// What the tests' task runners run: a worker can't load a test file.

/** As if the worker had joined nothing. */
export const withoutConnectivity = threadFunction(
  import.meta.url,
  'withoutConnectivity',
  async (): Promise<TaskRunnerConnectivity> => ({
    reader: undefined,
    lets: spec => !spec.requiresConnection,
    runTask: task => task(),
    end() {},
  }),
)

export const talk = threadFunction(import.meta.url, 'talk', async (context: TaskContext, name: string) => {
  const settings = await context.waitForCommand('getBrowserSettings')
  context.logger.info(`hello ${name}`)
  void context.emit('greeted', settings)
})
