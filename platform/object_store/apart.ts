import { callThread } from '../threads/call.ts'
import { threadFunction } from '../threads/codec.ts'
import { Isolate } from '../threads/isolate.ts'
import { holdThread } from '../threads/lifetime.ts'
import { ChangeHub } from './changes.ts'
import { openDataFile } from './data_file.ts'
import { Session, type SqlValue } from './session.ts'

interface Work {
  readonly directory: string
  readonly sql: string
  readonly values?: readonly SqlValue[]
  /** The entity that it changes; without one it only reads. */
  readonly changes?: number
}

const wait = threadFunction(import.meta.url, 'wait', () => void holdThread())

const work = threadFunction(import.meta.url, 'work', ({ directory, sql, values, changes }: Work) => {
  const session = new Session(openDataFile(directory), ChangeHub.join(directory))
  try {
    return changes === undefined
      ? session.select(sql, values)
      : session.write(() => session.change(changes, sql, values), true)
  } finally {
    session.close()
  }
})

/** Runs one statement in a thread of its own, so that the caller's goes on: gives rows, or how many were changed. */
export async function runApart<R>(statement: Work): Promise<R> {
  const isolate = await Isolate.spawn(wait, { debugName: 'object store' })
  try {
    return (await callThread(isolate.thread, work, statement)) as R
  } finally {
    isolate.kill()
  }
}
