import { type ChildProcess, fork } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as realTime } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { replaceClock } from '#common/clock.ts'
import { defaultSettings } from '#dev_server/settings.ts'
import { type DevServer, startDevServer } from '#dev_server/start.ts'
import { EveningClock, type Pace } from './evening_clock.ts'
import type { EveningActions } from './evening_phone.tsx'

const script = fileURLToPath(new URL('./evening_phone.tsx', import.meta.url))
/** Of real time: what hasn't ended then never will. */
const patience = 120_000
const slow = 2

type Result<Name extends keyof EveningActions> = Awaited<ReturnType<EveningActions[Name]>>
interface Answer {
  readonly number: number
  readonly value?: unknown
  readonly error?: string
}

/**
 * The whole application and its servers, against a clock that goes faster than real time. Each side can end and start
 * again, and then finds what it had.
 */
export class LongEvening implements AsyncDisposable {
  readonly #home = mkdtempSync(join(tmpdir(), 'lumo-'))
  readonly #clock: EveningClock
  /** Whose phone is the first of this user's. */
  readonly #beside: LongEvening | undefined
  readonly #others: LongEvening[] = []
  /** All that the phone has printed. */
  output = ''
  #server: DevServer | undefined
  #phone: ChildProcess | undefined
  #instructions = 0
  #port: number | undefined

  /** `beside`: another phone of the same user, who shares the evening and its server. */
  private constructor(beside: LongEvening | undefined) {
    this.#beside = beside
    this.#clock = beside ? beside.#clock : new EveningClock({ since: Date.now(), at: Date.now(), speed: 1 })
  }

  /** Until the main application is there. */
  static async begin(beside?: LongEvening): Promise<LongEvening> {
    const evening = new LongEvening(beside)
    if (!beside) {
      replaceClock(evening.#clock)
      await evening.#startServer()
    }
    await evening.#startPhone()
    if (beside) beside.#others.push(evening)
    return evening
  }

  get server(): DevServer {
    return this.#beside?.server ?? this.#server!
  }

  /** Runs one of the actions in the phone. */
  do<Name extends keyof EveningActions>(
    name: Name,
    ...args: Parameters<EveningActions[Name]>
  ): Promise<Result<Name>> {
    const phone = this.#phone!
    const number = this.#instructions++
    return new Promise((resolve, reject) => {
      const end = (finish: () => void) => {
        clearTimeout(timer)
        phone.off('message', onAnswer)
        phone.off('exit', onExit)
        finish()
      }
      const fail = (what: string) => end(() => reject(new Error(`${name}(${args.join(', ')}) ${what}`)))
      const onExit = () => fail('ended with the phone')
      const onAnswer = (answer: Answer) => {
        if (answer.number !== number) return
        if (answer.error) fail(`failed: ${answer.error}`)
        else end(() => resolve(answer.value as Result<Name>))
      }
      const timer = setTimeout(() => fail('never ended'), patience)
      phone.on('message', onAnswer)
      phone.on('exit', onExit)
      phone.send({ number, name, args })
    })
  }

  /** How much faster than real time it goes from now on. */
  async setSpeed(speed: number): Promise<void> {
    await this.#setPace(this.#clock.atSpeed(speed))
  }

  /** Lets so much of the evening go by. */
  async pass(milliseconds: number): Promise<void> {
    await realTime(milliseconds / this.#clock.pace.speed)
  }

  /** All phones sleep so long: what was due meanwhile happens when they wake up. */
  async sleep(milliseconds: number): Promise<void> {
    const awake = this.#clock.atSpeed(this.#clock.pace.speed)
    await this.#setPace({ ...awake, at: awake.at + milliseconds })
  }

  async #setPace(pace: Pace): Promise<void> {
    if (this.#beside) return this.#beside.#setPace(pace)
    this.#clock.pace = pace
    await Promise.all([this, ...this.#others].map(evening => evening.do('setPace', pace)))
  }

  /** Lets time go by until it is so; more slowly after a while, since the machine may be too busy for this pace. */
  async until(what: string, isSo: () => boolean | Promise<boolean>): Promise<void> {
    const slowsAt = performance.now() + patience / 2
    const givesUpAt = slowsAt + patience / 2
    while (!(await isSo())) {
      const now = performance.now()
      if (now > givesUpAt) throw new Error(`It never came to this: ${what}\n${this.output.slice(-4000)}`)
      if (now > slowsAt && this.#clock.pace.speed > slow) await this.setSpeed(slow)
      await realTime(50)
    }
  }

  /** With a number, so many tracks have come meanwhile; without, they are gone again. */
  async restartServer(trackCount?: number): Promise<void> {
    await this.server.close()
    await this.#startServer(trackCount)
  }

  /** `killed`: as when the battery is taken out. */
  async restartPhone(how: 'killed' | 'ended'): Promise<void> {
    if (how === 'ended') await this.do('end')
    await this.#killPhone()
    await this.#startPhone()
  }

  async [Symbol.asyncDispose](): Promise<void> {
    await this.#killPhone()
    await this.#server?.close()
    if (!this.#beside) replaceClock(undefined)
    rmSync(this.#home, { recursive: true, force: true, maxRetries: 3 })
  }

  async #startServer(trackCount?: number): Promise<void> {
    const folder = join(this.#home, 'server')
    const [settings] = defaultSettings.musicServers
    const musicServers = [{ ...settings!, ...(trackCount && { tracks: trackCount }) }]
    for (let attempt = 0; ; attempt++) {
      // The phone finds it there again. Higher ports are those that the system gives to connections.
      const port = this.#port ?? 12_000 + 8 * Math.floor(Math.random() * 2000)
      try {
        this.#server = await startDevServer({ folder, port, musicServers })
        this.#port = port
        break
      } catch (error) {
        if (attempt === 100) throw error
        await realTime(50)
      }
    }
    // It would take longer to play all this music than to do everything else.
    const { musicServer } = this.server
    const { tracks, albums } = musicServer.library
    const albumOf = (id: string) => albums.get(tracks.get(id)?.albumId ?? '')
    const isPlain = (id: string) => !albumOf(id)?.format && !albumOf(id)?.service
    const [shortest] = [...tracks.values()]
      .filter(({ id }) => isPlain(id))
      .sort((one, other) => one.seconds - other.seconds)
    const audioOf = musicServer.audioOf.bind(musicServer)
    musicServer.audioOf = (id, quality) => audioOf(isPlain(id) ? shortest!.id : id, quality)
  }

  async #startPhone(): Promise<void> {
    const env = {
      ...process.env,
      NODE_ENV: 'production',
      LUMO_HOME: join(this.#home, 'phone'),
      LUMO_ENVIRONMENT: JSON.stringify({ ...this.server.environment, ENABLE_LOCAL_LOGGING: 'true' }),
      EVENING_PACE: JSON.stringify(this.#clock.pace),
    }
    const phone = fork(script, { env, execArgv: ['--import', 'tsx'], silent: true })
    this.#phone = phone
    for (const stream of [phone.stdout!, phone.stderr!])
      stream.on('data', data => {
        this.output += data
      })
    const isReady = await Promise.race([
      once(phone, 'message').then(() => true),
      once(phone, 'exit').then(() => false),
      realTime(patience, false, { ref: false }),
    ])
    if (!isReady) {
      await this.#killPhone()
      throw new Error(`The phone doesn't start:\n${this.output.slice(-5000)}`)
    }
    await this.do('arrive')
  }

  async #killPhone(): Promise<void> {
    const phone = this.#phone
    if (!phone || phone.exitCode !== null || phone.signalCode !== null) return
    const exit = once(phone, 'exit')
    phone.kill('SIGKILL')
    await exit
  }
}
