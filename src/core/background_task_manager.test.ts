/*
 * Plays the scheduler's tasks against a real `BackgroundTaskManager`, over ports and on a virtual
 * clock. `startTask` looks the manager's port up by name, so a manager must exist before it is
 * called. The task sends its own port, records what it hears, and answers the wish to end with the
 * id that it was given first.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { settle, VirtualClock } from '#common/testing/virtual_clock.ts'
import { phoneControl } from '#platform/phone.ts'
import { ReceivePort } from '#platform/threads/port.ts'
import { portNames } from '#platform/threads/port_names.ts'
import { BackgroundTaskManager, mainIsolatePort } from './background_task_manager.ts'

let time: VirtualClock
beforeEach(() => {
  time = new VirtualClock().install()
})
afterEach(() => time.restore())

const application = () => portNames.lookUp(mainIsolatePort)!

/** Introduces itself, and says on request that it has stopped. */
function startTask({ isObedient = true } = {}) {
  const inbox = new ReceivePort()
  const heard: unknown[] = []
  inbox.listen(message => {
    heard.push(message)
    // The id is the first thing that a task hears, so `heard[0]` holds it. "7:stopping" has the
    // right form but not the status that removes a task.
    if (message === 'terminate') application().send(`${heard[0]}:${isObedient ? 'stopped' : 'stopping'}`)
  })
  application().send(inbox.port)
  return heard
}

test('tasks are told their id and to end; one that does not is forgotten after five seconds', async () => {
  const manager = new BackgroundTaskManager()
  const [obedient, other] = [startTask(), startTask({ isObedient: false })]
  await settle()
  // Without digits before the colon it matches no task, and both stay listed.
  application().send('nonsense:stopped')
  let hasEnded = false
  const ending = manager.terminateBackgroundTasks().then(() => {
    hasEnded = true
  })
  // The manager looks every 500 milliseconds. At 4999 it has looked nine times; the tenth look, at
  // 5000, ends the wait.
  await time.advance(4999)
  expect([manager.hasBackgroundTasks, hasEnded]).toEqual([true, false])
  await time.advance(1)
  await ending
  expect(manager.hasBackgroundTasks).toBe(false)
  for (const heard of [obedient, other]) expect(heard).toEqual([expect.any(Number), 'terminate'])
  manager.dispose()
})

test('a task that begins when the application has just come back ends at once', async () => {
  const manager = new BackgroundTaskManager()
  phoneControl.lifecycle.report('resumed')
  const heard = startTask()
  await settle()
  phoneControl.lifecycle.report(undefined)
  expect([heard, manager.hasBackgroundTasks]).toEqual([[expect.any(Number), 'terminate'], false])
  manager.dispose()
})

test('the newest manager has the name, until it is disposed', () => {
  const old = new BackgroundTaskManager()
  const manager = new BackgroundTaskManager()
  const port = application()
  // The newer manager has taken the name over, so the old one finds another port under it and
  // leaves it there.
  old.dispose()
  expect(application().equals(port)).toBe(true)
  manager.dispose()
  expect(portNames.lookUp(mainIsolatePort)).toBeUndefined()
})
