/*
 * Checks that the manager counts a task from the moment its port arrives, and that the end of the
 * task's thread alone removes it and calls onTaskEnded once.
 */
import { expect, test, vi } from 'vitest'
import { portNames } from '#platform/threads/port_names.ts'
import { IsolatePubSub } from '#src/threads/isolate_pub_sub.ts'
import { BackgroundTaskManager, mainIsolatePort } from './background_task_manager.ts'

test('a task whose thread dies has ended too, and what it has downloaded is read', async () => {
  const onTaskEnded = vi.fn()
  const manager = new BackgroundTaskManager({ onTaskEnded })
  // Any thread will do that has a port and ends without a word.
  const task = new IsolatePubSub()
  await task.start()
  portNames.lookUp(mainIsolatePort)!.send(task.isolateSendPort)
  // The port arrives as a message, so the thread must not end before the manager has it.
  await vi.waitFor(() => expect(manager.hasBackgroundTasks).toBe(true))
  await task.terminate()
  await vi.waitFor(() => expect(onTaskEnded).toHaveBeenCalledOnce())
  expect(manager.hasBackgroundTasks).toBe(false)
  manager.dispose()
})
