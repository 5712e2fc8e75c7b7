/*
 * Starts real processes that claim the same folder, and reads from their output whether they got
 * it. Each prints 'asks' before it claims and its answer afterwards, which lets the test act in
 * between.
 */
import { type ChildProcess, spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { afterEach, expect, test } from 'vitest'

/**
 * A whole URL, as a script given by `-e` has no file from which a relative path could lead here.
 */
const module = new URL('./claimed_folder.ts', import.meta.url)
const script = `
  import { claimFolder } from '${module}'
  console.log('asks')
  console.log(claimFolder(...process.argv.slice(1)) ?? 'has it')
  setInterval(() => {}, 1000)`

const folder = mkdtempSync(join(tmpdir(), 'lumo-'))
const processes: ChildProcess[] = []
afterEach(() => {
  for (const each of processes) each.kill('SIGKILL')
  rmSync(folder, { recursive: true, force: true })
})

async function startProcess(setting = 'LUMO_HOME') {
  const started = spawn(process.execPath, ['--input-type=module', '-e', script, folder, setting])
  processes.push(started)
  const lines = createInterface(started.stdout)[Symbol.asyncIterator]()
  const nextLine = async () => (await lines.next()).value
  expect(await nextLine()).toBe('asks')
  // The answer is handed on as a promise, so that the first process can be killed while the third
  // still waits.
  return { answer: nextLine(), kill: () => started.kill('SIGKILL') }
}

test('a folder belongs to one phone and one development server, until they are killed', async () => {
  const first = await startProcess()
  expect(await first.answer).toBe('has it')
  const server = await startProcess('DEV_SERVER_HOME')
  expect(await server.answer).toBe('has it')
  const second = await startProcess()
  expect(await second.answer).toContain(`${folder} are taken`)
  // It has begun before the first one is gone.
  const third = await startProcess()
  first.kill()
  expect(await third.answer).toBe('has it')
}, 20_000)
