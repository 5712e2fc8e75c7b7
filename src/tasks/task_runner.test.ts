/*
 * Runs a real `TaskRunner` against its worker thread, the pub/sub broker and a temporary store,
 * and checks queue order, results, retries, timeouts and the death of either thread. Broker and
 * store are shared by the tests, while each test begins with a fresh runner. The task functions
 * run in the worker, so a test learns of them through events, results, log records and reported
 * states.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { ThreadFunction } from '#platform/threads/codec.ts'
import { Isolate } from '#platform/threads/isolate.ts'
import { temporaryStore } from '#src/database/testing/temporary_store.ts'
import { Logger, type LogRecord, levels } from '#src/logging/logger.ts'
import { applyResolvedLogLevels, setFallbackLogLevel } from '#src/logging/logging_category.ts'
import { IsolateTerminatedException } from '#src/threads/gen_isolate_client.ts'
import { IsolatePubSub } from '#src/threads/isolate_pub_sub.ts'
import { Bridge, contextOf } from '#src/threads/testing/bridge.ts'
import * as tasks from '#src/threads/testing/tasks.ts'
import type { TaskContext } from './task_context.ts'
import { TaskOnErrorCallback, TaskOnErrorRetry } from './task_on_error_policy.ts'
import { TaskFailure, TaskSuccess } from './task_result.ts'
import { TaskRunner } from './task_runner.ts'
import { TaskRunnerConnectivity } from './task_runner_connectivity.ts'
import type { TaskRunnerState } from './task_runner_state.ts'
import { TaskSpec } from './task_spec.ts'

const stored = temporaryStore()
const pubSub = new IsolatePubSub()
let runner: TaskRunner
beforeAll(() => pubSub.start())
afterAll(async () => {
  // The broker goes only after `afterEach` has ended the last runner, whose tasks speak through
  // it.
  await pubSub.terminate()
  stored[Symbol.dispose]()
})
beforeEach(() => start())
afterEach(() => runner.terminate())

function start(
  joinConnectivity = tasks.joinNothing,
  rootStarted: Promise<unknown> = Promise.resolve(),
): void {
  runner = new TaskRunner(pubSub, rootStarted)
  const storeDirectory = stored.store.directory
  // Not awaited, as `start` resolves before the worker is up. Tasks enqueued meanwhile wait for
  // it.
  void runner.start({ storeDirectory, joinConnectivity })
}

/**
 * The key is the argument as text, so `note` with 'a' is found by `containsTask('a')`. `others` is
 * spread last and can override it.
 */
const specOf = <A>(
  taskFunction: ThreadFunction<[TaskContext, A], unknown>,
  args: A,
  others: Partial<TaskSpec<A>> = {},
) => new TaskSpec({ taskFunction, args, key: String(args), name: taskFunction.name, ...others })

/** What the tasks have noted so far. */
function notes(): Promise<string[]> {
  // The worker takes the smallest number first, so 1000 puts this behind the other tasks that can
  // start. Awaiting the notes therefore also waits for those tasks.
  const task = runner.enqueueTask(specOf(tasks.tellNotes, undefined, { priority: 1000 }))
  return new Promise(resolve => task.addEventListener('notes', resolve))
}

test('tasks run by priority, and in their order within one', async () => {
  const states: TaskRunnerState[] = []
  runner.stateStream.subscribe(state => states.push(state))
  // `ask` doesn't end before its request is answered. That holds the worker, so the tasks below
  // are all queued before one of them is chosen.
  const busy = runner.enqueueTask(specOf(tasks.ask, undefined, { key: 'busy' }))
  for (const priority of [999, 0, 6]) runner.enqueueTask(specOf(tasks.note, `${priority}`, { priority }))
  runner.enqueueTask(specOf(tasks.note, 'second 6', { priority: 6 }))
  // Priority 6 already holds '6' and 'second 6'. The front of that priority is still behind 0,
  // which gives 0, first 6, 6, second 6, 999.
  runner.enqueueTask(specOf(tasks.note, 'first 6', { priority: 6 }), { insertAtFront: true })
  // Its priority is 0, so it waits ahead of the sixes, yet the worker passes over it as long as
  // there is no connection.
  runner.enqueueTask(specOf(tasks.note, 'never', { requiresConnection: true }))
  expect(
    await Promise.all(['busy', 'first 6', 'never', 'other'].map(key => runner.containsTask(key))),
  ).toEqual([true, true, true, false])
  busy.onCommandRequest('getBrowserSettings', () => busy.sendCommand('getBrowserSettings'))
  expect(await notes()).toEqual(['0', 'first 6', '6', 'second 6', '999'])
  // Between two tasks, nothing runs either.
  await vi.waitFor(() => {
    // The worker reports its idle state after the result of a task, so this may arrive later than
    // the notes.
    expect(states.at(-1)?.queue.map(({ key }) => key)).toEqual(['never'])
    expect(states.at(-1)?.isRunning).toBe(false)
  })
  expect(states.some(({ currentTask }) => currentTask?.key === '999')).toBe(true)
})

test('a task asks, logs and tells; nothing of it comes after its result', async () => {
  const records: LogRecord[] = []
  const listener = (record: LogRecord) => records.push(record)
  setFallbackLogLevel(levels.info)
  applyResolvedLogLevels()
  Logger.root.addListener(listener)
  const heard: unknown[] = []
  const task = runner.enqueueTask(specOf(tasks.ask, undefined))
  task.addEventListener('number', number => heard.push(number))
  task.addEventListener('settings', settings => heard.push(settings))
  await new Promise(resolve => setTimeout(resolve, 300))
  // The handler comes 300 ms after the task was enqueued. A request made before that must still
  // get its answer.
  task.onCommandRequest('getBrowserSettings', () => task.sendCommand('getBrowserSettings', { sort: 'name' }))
  // `enqueueTask` copies the spec with a new id, so the id has to be read from `task.spec`.
  expect(await task.result).toEqual(new TaskSuccess(task.spec.taskId))
  // There is no waiting here: worker and client each catch up with the broker before the result is
  // passed on, so all 101 events are in by now.
  expect(heard).toEqual([...Array(100).keys(), { sort: 'name' }])
  Logger.root.removeListener(listener)
  // The task's own logger adds its prefix, one fetched by name doesn't. The error arrives as text.
  expect(records.map(({ loggerName, message, error }) => [loggerName, message, error])).toEqual([
    ['TaskRunner', '[task ask] - asked', undefined],
    ['Http Request', 'odd', 'TypeError: no'],
  ])
})

test('a failure leads to what its policy says, and other tasks go on', async () => {
  const callback = vi.fn()
  const [ignored, called, retried] = [
    specOf(tasks.fail, 'a'),
    specOf(tasks.fail, 'b', { onErrorPolicy: new TaskOnErrorCallback(callback) }),
    specOf(tasks.fail, 'c', { onErrorPolicy: new TaskOnErrorRetry(3, 10) }),
  ].map(spec => runner.enqueueTask(spec))
  expect(await ignored!.result).toMatchObject({ error: 'Error: a failed' })
  expect(await called!.result).toBeInstanceOf(TaskFailure)
  // The function itself stays in this thread; the worker is sent `TaskOnErrorIgnore` in its place.
  expect(callback.mock.calls).toEqual([['Error: b failed', expect.stringContaining('tasks.ts')]])
  expect(await retried!.result).toMatchObject({ error: 'Error: c failed' })
  // With `maxRetries` 3 the count goes to 1 and 2, each leading to another run, and at 3 the
  // failure is final: three runs in all. The 10 ms pause is spent outside the queue.
  expect(await notes()).toEqual(['a', 'b', 'c', 'c', 'c'])
})

test('a task that can not be sent fails', async () => {
  // An unregistered function can't cross threads. The rejected call becomes the task's result, and
  // `enqueueTask` doesn't throw.
  const task = runner.enqueueTask(specOf(tasks.note, (() => {}) as unknown as string))
  expect(await task.result).toMatchObject({ error: expect.stringContaining("can't go to another thread") })
})

test('a task whose time is up fails, and the next one starts', async () => {
  const task = runner.enqueueTask(specOf(tasks.rest, 60_000, { timeout: 30 }))
  const cancelled = vi.fn()
  const subscription = pubSub.subscribe(`task.${task.spec.taskId}.cancel`).subscribe(cancelled)
  const error = `TimeoutError: Task ${task.spec.taskId} timed out after 0:00:00.030000`
  expect(await task.result).toMatchObject({ error })
  // The function that rests for a minute isn't stopped by the timeout, but its run counts as over,
  // which frees the worker.
  expect(await runner.enqueueTask(specOf(tasks.note, 'next')).result).toBeInstanceOf(TaskSuccess)
  expect(cancelled.mock.calls).toEqual([['timeout']])
  subscription.unsubscribe()
})

test('when the worker dies its tasks fail, and the next one has a new worker', async () => {
  const [dying, waiting] = [tasks.exit, tasks.tellNotes].map(task =>
    runner.enqueueTask(specOf(task, undefined)),
  )
  // The end of the worker closes the report stream with an error, and that fails every task the
  // client still holds, queued or running.
  expect(await dying!.result).toMatchObject({ error: 'the TaskRunner isolate ended' })
  expect(await waiting!.result).toMatchObject({ error: 'the TaskRunner isolate ended' })
  expect(await runner.enqueueTask(specOf(tasks.note, 'alive')).result).toBeInstanceOf(TaskSuccess)
})

test('when the broker dies no task loses its events unnoticed', async () => {
  const task = runner.enqueueTask(specOf(tasks.rest, 60_000))
  // Awaited only because it resolves after the worker has received the task; the answer doesn't
  // matter.
  await runner.containsTask('')
  // Kills the broker's thread. The worker exits along with it, hence the error below names the
  // worker.
  new Isolate(pubSub.isolateSendPort.thread, '').kill()
  expect(await task.result).toMatchObject({ error: 'the TaskRunner isolate ended' })
  // An empty list shows a new worker, and its arrival as an event shows that a new broker carries
  // it.
  expect(await notes()).toEqual([])
})

// `startRoot` is a function so that the rejected promise is made inside the test, where the runner
// handles it.
test.each([
  ['the worker can not join', tasks.failToJoin, async () => {}],
  ['there is no connection', tasks.joinNothing, () => Promise.reject(new Error('no root'))],
])('tasks fail when %s', async (_, join, startRoot) => {
  // `afterEach` ends only the runner held last, so the one from `beforeEach` must end before it is
  // replaced.
  await runner.terminate()
  start(join, startRoot())
  for (const name of ['a', 'b']) {
    expect(await runner.enqueueTask(specOf(tasks.note, name)).result).toMatchObject({
      error: 'the TaskRunner isolate did not spawn',
    })
  }
  expect(await runner.containsTask('a')).toBe(false)
})

test('a task that needs the server waits until it can be reached', async () => {
  await runner.terminate()
  vi.stubEnv('LUMO_HOME', stored.store.directory)
  const bridge = new Bridge()
  bridge.context = contextOf({ outcome: 'awaitProbe' })
  start(TaskRunnerConnectivity.ofApp)
  const ended = vi.fn()
  const task = runner.enqueueTask(specOf(tasks.note, 'needs the server', { requiresConnection: true }))
  void task.result.then(ended)
  // Both tasks have priority 0 and this one came second. Its success shows that the first was
  // passed over, not merely slow.
  await runner.enqueueTask(specOf(tasks.note, 'needs nothing')).result
  expect(ended).not.toHaveBeenCalled()
  // The new context reaches the worker's reader, whose change triggers another look at the queue.
  bridge.tell({ kind: 'context', context: contextOf() })
  expect(await task.result).toBeInstanceOf(TaskSuccess)
  // Ended here so that the bridge can still hear the worker leave. `afterEach` calls `terminate` a
  // second time, which must do no harm.
  await runner.terminate()
  await vi.waitFor(() => expect(bridge.heard.at(-1)).toBe('leave'))
  bridge.close()
  vi.unstubAllEnvs()
})

test('the end of the runner ends its tasks', async () => {
  const task = runner.enqueueTask(specOf(tasks.rest, 60_000))
  await runner.containsTask('')
  await runner.terminate()
  // The client fails its remaining tasks itself, without a result from the worker.
  expect(await task.result).toMatchObject({ error: 'Task runner terminated' })
  expect(() => runner.enqueueTask(specOf(tasks.note, 'late'))).toThrow(IsolateTerminatedException)
})
