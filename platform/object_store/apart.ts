import { callThread } from '../threads/call.ts'
import { type ThreadFunction, threadFunction } from '../threads/codec.ts'
import { Isolate } from '../threads/isolate.ts'
import { holdThread } from '../threads/lifetime.ts'
import { ChangeHub } from './changes.ts'
import { openDataFile } from './data_file.ts'
import { Session, type SqlValue } from './session.ts'

interface Statement {
  readonly directory: string
  readonly sql: string
  readonly values?: readonly SqlValue[]
  /** The entity that it changes; without one it only reads. */
  readonly changes?: number
}

const wait = threadFunction(import.meta.url, 'wait', () => void holdThread())

const runStatement = threadFunction(
  import.meta.url,
  'runStatement',
  ({ directory, sql, values, changes }: Statement) => {
    const session = new Session(openDataFile(directory), ChangeHub.join(directory))
    try {
      return changes === undefined
        ? session.select(sql, values)
        : session.write(() => session.change(changes, sql, values), true)
    } finally {
      session.close()
    }
  },
)

/** Calls a function in a thread that lives only for it. */
export async function callApart<A extends unknown[], R>(
  work: ThreadFunction<A, R>,
  ...args: A
): Promise<Awaited<R>> {
  const isolate = await Isolate.spawn(wait, { debugName: work.name })
  try {
    return await callThread(isolate.thread, work, ...args)
  } finally {
    isolate.kill()
  }
}

/** Runs one statement so that the caller's thread goes on: gives rows, or how many were changed. */
export async function runApart<R>(statement: Statement): Promise<R> {
  return (await callApart(runStatement, statement)) as R
}
