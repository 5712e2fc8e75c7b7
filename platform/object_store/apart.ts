import { callApart } from '../threads/call_apart.ts'
import { threadFunction } from '../threads/codec.ts'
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

/** Runs one statement so that the caller's thread goes on: gives rows, or how many were changed. */
export async function runApart<R>(statement: Statement): Promise<R> {
  return (await callApart(runStatement, statement)) as R
}
