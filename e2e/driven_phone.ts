import { type ChildProcess, fork } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import type { Car } from '#common/car.ts'
import type { DevServer } from '#dev_server/start.ts'
import type { Core } from '#src/core/core.ts'
import { oneFileOf } from '../scripts/one_file.ts'
import type { Outcome } from './phone_driver.ts'

/** All phones of a test file run the same. */
let program: Promise<string> | undefined

/** The application in a process of its own, as `npm start` runs it. Its files outlive a run, as a phone's do. */
export class DrivenPhone {
  readonly home = mkdtempSync(join(tmpdir(), 'lumo-'))
  /** All that it has printed. */
  output = ''
  readonly #server: Pick<DevServer, 'environment'>
  #process: ChildProcess | undefined
  #instructions = 0

  constructor(server: Pick<DevServer, 'environment'>) {
    this.#server = server
  }

  /** Gives the address of its screen. */
  async start(): Promise<string> {
    const env = {
      ...process.env,
      NODE_ENV: 'production',
      LUMO_HOME: this.home,
      LUMO_PORT: '0',
      LUMO_ENVIRONMENT: JSON.stringify({ ...this.#server.environment, ENABLE_LOCAL_LOGGING: 'true' }),
    }
    program ??= oneFileOf('e2e/driven_program.ts')
    const started = fork(await program, { env, execArgv: ['--enable-source-maps'], silent: true })
    this.#process = started
    started.stderr?.on('data', data => {
      this.output += data
    })
    return new Promise((resolve, reject) => {
      started.once('exit', code => reject(new Error(`The phone ended with ${code}:\n${this.output}`)))
      createInterface({ input: started.stdout! }).on('line', line => {
        this.output += `${line}\n`
        const [, address] = /The screen is at (\S+)/.exec(line) ?? []
        if (address) resolve(address)
      })
    })
  }

  /** Runs a function inside the phone. It can use nothing but its arguments. */
  async run<R, A>(action: (core: Core, argument: A, car: Car) => R | Promise<R>, argument?: A): Promise<R> {
    const running = this.#process
    if (!running) throw new Error('The phone is off')
    const number = this.#instructions++
    return new Promise((resolve, reject) => {
      const onEnd = () => reject(new Error(`The phone ended meanwhile:\n${this.output}`))
      const onOutcome = (outcome: Outcome) => {
        if (outcome.number !== number) return
        running.off('message', onOutcome as never).off('exit', onEnd)
        if (outcome.error) reject(new Error(outcome.error))
        else resolve(outcome.value as R)
      }
      running.on('message', onOutcome as never).once('exit', onEnd)
      running.send({ number, source: String(action), argument })
    })
  }

  /** As when the battery is taken out, or when it is switched off. */
  async stop(signal: 'SIGTERM' | 'SIGKILL' = 'SIGTERM'): Promise<void> {
    const running = this.#process
    this.#process = undefined
    if (!running || running.exitCode !== null) return
    running.kill(signal)
    await once(running, 'exit')
  }

  /** Stops it and forgets all that it had stored. */
  async discard(): Promise<void> {
    await this.stop()
    rmSync(this.home, { recursive: true, force: true })
  }
}
