import { phone } from '../phone.ts'
import { threadFunction } from '../threads/codec.ts'
import { exitThread } from '../threads/current_thread.ts'

// What the tests run in other threads: a worker can't load a test file.

/** Its tasks are named after what they do. */
export const dispatcher = threadFunction(import.meta.url, 'dispatcher', () => {
  phone.scheduler.executeTask(async taskName => {
    if (taskName === 'throws') throw new Error('thrown by the task')
    if (taskName === 'exits') exitThread()
    if (taskName === 'asks the phone') {
      const level = await phone.battery.level()
      const refusal = await phone.clipboard.setText('text').catch(error => error)
      await phone.crashReports.setCustomKey('seen', `${level} ${refusal}`)
      await phone.scheduler.registerOneOffTask({ uniqueName: 'next', taskName: 'next', initialDelay: 3600 })
    }
    return true
  })
})
