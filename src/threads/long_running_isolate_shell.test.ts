/*
 * Checks the shell that owns a long-running worker, using a real thread and a minimal subclass.
 * Messages go from the shell to the worker, whose handlers may ask the shell in turn; log records
 * are gathered at the root logger to see what gets reported. Each test has a new shell and starts
 * the worker itself.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Port } from '#platform/threads/port.ts'
import { Logger, type LogRecord, levels } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { LongRunningIsolateParams } from './long_running_isolate.ts'
import { LongRunningIsolateShell } from './long_running_isolate_shell.ts'
import { makeTalkingIsolate } from './testing/workers.ts'

class Talk extends LongRunningIsolateShell<LongRunningIsolateParams> {
  protected readonly isolateName = 'Talk'

  protected buildIsolateParams(shellSendPort: Port): LongRunningIsolateParams {
    return { shellSendPort }
  }
}

const records: LogRecord[] = []
const listener = (record: LogRecord) => records.push(record)
let shell: Talk
beforeEach(() => {
  shell = new Talk(makeTalkingIsolate)
  Loggers.download.level = levels.warning
  Logger.root.addListener(listener)
})
afterEach(async () => {
  // Lets the worker exit by itself, so that `destroy` need not wait out its time limit. Without a
  // running worker the message is dropped silently.
  shell.sendMessageToIsolate('exit')
  await shell.destroy()
  Logger.root.removeListener(listener)
  records.length = 0
})

test('both sides ask each other, and hear of what fails', async () => {
  await shell.init()
  expect(() => shell.addHandler('log', () => {})).toThrow('Handler already registered for log messages')
  shell.addHandler('question', (question: string) => {
    if (question === '') throw new Error('No question')
    return `${question}!`
  })
  expect(await shell.dispatch('ask the shell', 'why')).toBe('why!')
  // The error passes from the shell's handler through the worker back to this caller, and the
  // shell logs it as well. The unknown type below only rejects, so two records are expected in
  // all.
  await expect(shell.dispatch('ask the shell', '')).rejects.toThrow('No question')
  await expect(shell.dispatch('sing')).rejects.toThrow('No handler registered for sing message type')
  await shell.dispatch('log', 'tired')
  await vi.waitFor(() => expect(records).toHaveLength(2))
  expect(records).toMatchObject([
    {
      loggerName: 'Download',
      message: 'Error on long-running isolate Talk, handling message question',
      error: { message: 'No question' },
    },
    { loggerName: 'Download', level: levels.warning, message: 'tired', stackTrace: 'at a' },
  ])
})

test('the shell takes one message after the other', async () => {
  await shell.init()
  const handled: number[] = []
  shell.addHandler('number', async (number: number) => {
    // 3, 2 and 1 take 30, 20 and 10 ms. Handlers that overlapped would finish in the opposite
    // order.
    await new Promise(resolve => setTimeout(resolve, number * 10))
    handled.push(number)
  })
  shell.sendMessageToIsolate('count')
  await vi.waitFor(() => expect(handled).toEqual([3, 2, 1]))
})

test('a worker that has ended leaves nobody waiting', async () => {
  await shell.init()
  expect(await shell.dispatchUntilEnded('exit', undefined, 'gone')).toBe('gone')
  await vi.waitFor(() =>
    expect(records.map(({ message }) => message)).toEqual(['Long-running isolate Talk exited']),
  )
  // No worker is left to be asked here, whereas the call above lost its worker while waiting. Both
  // give the fallback value.
  expect(await shell.dispatchUntilEnded('count', undefined, 'gone')).toBe('gone')
  await expect(shell.dispatch('count')).rejects.toThrow('Talk is not running')
})

test('a shell that ends while its worker starts takes it along', async () => {
  const start = shell.init()
  // The thread is not known to the shell yet, so this returns without waiting. `init` sees the
  // flag after the spawn and kills the thread.
  await shell.destroy()
  await start
  await expect(shell.dispatch('count')).rejects.toThrow('Talk is not running')
})
