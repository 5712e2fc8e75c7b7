/*
 * Starts the phone as a child process with a message channel and expects it to exit with code 0
 * once that channel is closed.
 */
import { fork } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { oneFileOf } from '../scripts/one_file.ts'

test('a phone ends with whoever has started it, also when that goes before the screen is there', async () => {
  const home = mkdtempSync(join(tmpdir(), 'lumo-'))
  const env = { ...process.env, LUMO_HOME: home, LUMO_PORT: '0' }
  const phone = fork(await oneFileOf('src/main.tsx'), { env, silent: true })
  onTestFinished(() => {
    phone.kill('SIGKILL')
    rmSync(home, { recursive: true, force: true })
  })
  // The channel closes in the same way when a parent dies.
  phone.disconnect()
  await expect.poll(() => phone.exitCode).toBe(0)
})
