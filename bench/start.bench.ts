/*
 * Measures a start of the phone that finds the data of an earlier one, against a process that
 * merely loads the same modules. Each start is a child process that reports its own time. All of
 * them share one development server and one home directory.
 */
import { fork } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { startDevServer } from '#dev_server/start.ts'
import { oneFileOf } from '../scripts/one_file.ts'
import type { Benchmark } from './benchmark.ts'

const modules = fileURLToPath(new URL('./start/phone.ts', import.meta.url))
const rounds = 5

async function secondStart(): Promise<{ ours: number; yardstick: number }> {
  const server = await startDevServer()
  const home = mkdtempSync(join(tmpdir(), 'lumo-'))
  const env = { ...process.env, LUMO_HOME: home, LUMO_ENVIRONMENT: JSON.stringify(server.environment) }
  // The measured side runs the program bundled into one file; the yardstick runs its source with
  // the argument 'modules'.
  const phone = await oneFileOf('bench/start/phone.ts')
  const timeOf = async (program: string, ...args: string[]): Promise<number> => {
    const child = fork(program, args, { env, stdio: ['ignore', 'ignore', 'inherit', 'ipc'] })
    // The child sends the milliseconds since its process began, so the time it takes to launch
    // Node is largely included.
    const [time] = await once(child, 'message')
    return time
  }
  try {
    // At the first start the user signs in, chooses the server and waits for the library.
    await timeOf(phone)
    const ours: number[] = []
    const yardstick: number[] = []
    for (let round = 0; round < rounds; round++) {
      yardstick.push(await timeOf(modules, 'modules'))
      ours.push(await timeOf(phone))
    }
    return { ours: Math.min(...ours), yardstick: Math.min(...yardstick) }
  } finally {
    // Also runs when a start fails, so that neither the server nor the directory is left behind.
    await server.close()
    rmSync(home, { recursive: true, force: true })
  }
}

export const benchmarks: Benchmark[] = [
  {
    name: 'a second start up to the first view, against loading its modules one by one',
    limit: 2,
    run: secondStart,
  },
]
