/*
 * Supplies functions for a task runner's thread: two ways for joining to turn out, and small tasks
 * that wait, note names, fail, talk to the other side or end the thread. `note` and `fail` add to
 * one list, which `tellNotes` emits and starts anew. That list lives in the module, so they share
 * it only within one thread.
 */
import { threadFunction } from '#platform/threads/codec.ts'
import { exitThread } from '#platform/threads/current_thread.ts'
import { ConnectivityIsolate } from '#src/connectivity/workers/connectivity_isolate.ts'
import type { TaskContext } from '#src/tasks/task_context.ts'
import { TaskRunnerConnectivity } from '#src/tasks/task_runner_connectivity.ts'

// What the tests' task runners run: a worker can't load a test file.

function noTransport(): never {
  throw new Error('There is nothing to ask')
}

/** As if the worker had found nothing to join. */
export const joinNothing = threadFunction(import.meta.url, 'joinNothing', (trigger: () => void) =>
  TaskRunnerConnectivity.join(new ConnectivityIsolate(noTransport), trigger),
)
export const failToJoin = threadFunction(
  import.meta.url,
  'failToJoin',
  async (): Promise<TaskRunnerConnectivity> => {
    throw new Error('no way')
  },
)

let runs: string[] = []

/** Keeps the runner busy for this long. */
export const rest = threadFunction(
  import.meta.url,
  'rest',
  (_context: TaskContext, milliseconds: number) =>
    new Promise<void>(resolve => setTimeout(resolve, milliseconds)),
)
export const note = threadFunction(import.meta.url, 'note', (_context: TaskContext, name: string) => {
  runs.push(name)
})
/** Tells which names have been noted, and forgets them. */
export const tellNotes = threadFunction(import.meta.url, 'tellNotes', async (context: TaskContext) => {
  void context.emit('notes', runs)
  // A new array instead of an emptied one, so the one handed to `emit` keeps its names.
  runs = []
})
export const fail = threadFunction(import.meta.url, 'fail', (_context: TaskContext, name: string) => {
  // Noted before the throw, so the name shows that the task ran although it failed.
  runs.push(name)
  throw new Error(`${name} failed`)
})
/**
 * Emits nothing until the command is answered; then come 0 to 99 and the settings, none of them
 * awaited.
 */
export const ask = threadFunction(import.meta.url, 'ask', async (context: TaskContext) => {
  const settings = await context.waitForCommand('getBrowserSettings')
  context.logger.info('asked')
  context.getLoggerByName('Http Request').warning('odd', new TypeError('no'))
  for (let number = 0; number < 100; number++) void context.emit('number', number)
  void context.emit('settings', settings)
})
export const exit = threadFunction(import.meta.url, 'exit', () => exitThread())
