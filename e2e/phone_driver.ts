// Loaded into the phone's process before the application by tests that drive it from inside; it ships nowhere.
import { isMainThread } from 'node:worker_threads'
import { phoneControl } from '#platform/phone.ts'
import type { Core } from '#src/core/core.ts'
import { bus, type Event } from '#src/events/event_bus.ts'

/** The source of a function that gets the running `Core`, this argument and the car. */
export interface Instruction {
  number: number
  source: string
  argument: unknown
}

export interface Outcome {
  number: number
  value?: unknown
  error?: string
}

let core: Core | undefined

async function follow({ number, source, argument }: Instruction): Promise<Outcome> {
  try {
    if (!core) throw new Error('There is no Core')
    return { number, value: await new Function(`return ${source}`)()(core, argument, phoneControl.car) }
  } catch (error) {
    return { number, error: error instanceof Error ? error.stack : String(error) }
  }
}

if (isMainThread) {
  bus.addEventHandler('CoreEvent.coreCreationSuccess', ({ payload }: Event<Core>) => {
    core = payload
  })
  process.on('message', async (instruction: Instruction) => process.send?.(await follow(instruction)))
}
