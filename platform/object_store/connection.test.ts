/*
 * Checks that `readWithoutRoom` outlasts a lock held elsewhere: a worker keeps a WAL file to
 * itself for about 200 ms, and the read must still bring the row.
 */
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { Worker } from 'node:worker_threads'
import { expect, test } from 'vitest'
import { readWithoutRoom } from './connection.ts'

test('on a full disk, whoever reads a file while another thread does waits for it', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lumo-connection-'))
  const path = join(folder, 'entries.db')
  const database = new DatabaseSync(path)
  database.exec('PRAGMA journal_mode = WAL; CREATE TABLE entries (key TEXT); INSERT INTO entries VALUES (1)')
  database.close()
  const reader = new Worker(
    `const { parentPort, workerData } = require('node:worker_threads')
     const database = new (require('node:sqlite').DatabaseSync)(workerData)
     database.exec('PRAGMA locking_mode = EXCLUSIVE')
     database.prepare('SELECT * FROM entries').all()
     parentPort.postMessage('reading')
     setTimeout(() => database.close(), 200)`,
    { eval: true, workerData: path },
  )
  // The message is posted after the worker's SELECT, so its lock is held by now.
  await once(reader, 'message')
  // Any failure would give an empty list, so a row proves that the read waited. The number 1
  // became '1' in the TEXT column.
  expect(readWithoutRoom(path, 'SELECT key FROM entries')).toEqual([['1']])
  await once(reader, 'exit')
  rmSync(folder, { recursive: true })
})
