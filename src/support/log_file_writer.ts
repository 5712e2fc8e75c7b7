import { type FileHandle, mkdir, open, rm, stat } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { clock } from '#common/clock.ts'
import { localDateText } from '#common/date_text.ts'
import { isWholeNumber } from '#common/typed_json.ts'
import { Bits } from '#src/bits/bits.ts'
import { EnvConfig } from '#src/environment/env_config.ts'
import { Logger } from '#src/logging/logger.ts'
import type { LogFileSink } from '#src/logging/logging.ts'
import { type LogFileName, logFileNameOf, parseLogFileName, sortedLogFiles } from './log_files.ts'

const mebibyte = 2 ** 20
/** Lines that wait while the disk is busy. */
const mostWaiting = 2048

function budgetOf(name: string, usual: number, least: number, most: number): number {
  const { value } = Bits.get(`tarnmobile.logging.local_disk.${name}`)
  return Math.min(Math.max(isWholeNumber(value) ? value : usual, least), most) * mebibyte
}

/** In bytes. */
function readBudgets() {
  const total = budgetOf('max_total_mb', 64, 8, 512)
  return { total, file: Math.min(budgetOf('max_file_mb', 16, 1, 128), total) }
}

const timeText = () => localDateText(new Date(clock.now()))
const noteOf = (text: string) => `=== Tarn Lumo log — ${text} ===\n`

function banner(): string {
  const { displayVersion, machineVersion, branch } = EnvConfig
  const build = `${displayVersion} (machine version ${machineVersion}, ${branch})`
  return noteOf(`version ${build} on android — opened ${timeText()}`)
}

interface OpenFile {
  readonly path: string
  readonly handle: FileHandle
}

/**
 * Keeps the log in files: a new one each day and whenever one is full, the oldest deleted when all together take too much
 * room. Whoever logs never waits for the disk; when that fails, the writing ends and nothing else.
 */
export class LogFileWriter implements LogFileSink {
  #directory: string | undefined
  #budgets = readBudgets()
  #file: OpenFile | undefined
  #name: LogFileName = { day: '', sequence: 0 }
  #nextMidnight = 0
  /** Of the present file, as far as it is known without asking the disk. */
  #size = 0
  #writtenSincePrune = 0
  #waiting: string[] = []
  #dropped = 0
  #isWriting = false
  #hasEnded = false
  #lastWork: Promise<void> = Promise.resolve()

  get isOpen(): boolean {
    return this.#file !== undefined && !this.#hasEnded
  }

  /** It takes no more lines: it was disposed, or the disk has failed it. */
  get hasEnded(): boolean {
    return this.#hasEnded
  }

  /** Goes on with today's last file unless that is full. */
  async start(directory: string): Promise<void> {
    if (this.#hasEnded) return
    this.#directory = directory
    const day = this.#startDay()
    await this.#inTurn(async () => {
      const [last] = (await sortedLogFiles(directory))
        .map(path => ({ path, name: parseLogFileName(basename(path)) }))
        .filter(({ name }) => name?.day === day)
        .reverse()
      const isFull = last !== undefined && (await stat(last.path)).size >= this.#budgets.file
      this.#name = { day, sequence: (last?.name?.sequence ?? 0) + (isFull ? 1 : 0) }
      await this.#startFile(this.#name)
    })
  }

  append(line: string): void {
    if (!this.isOpen) return
    const { day, sequence } = this.#name
    if (clock.now() >= this.#nextMidnight) this.#roll({ day: this.#startDay(), sequence: 0 })
    else if (this.#size >= this.#budgets.file) this.#roll({ day, sequence: sequence + 1 })
    if (this.#isWriting && this.#waiting.length >= mostWaiting) {
      this.#waiting.shift()
      this.#dropped++
    }
    if (this.#waiting.push(line) === 1) void this.flush()
    this.#size += line.length + 1
    this.#writtenSincePrune += line.length + 1
    if (this.#writtenSincePrune < mebibyte) return
    this.#writtenSincePrune = 0
    void this.#inTurn(() => this.#prune())
  }

  /** Resolves when all that was appended so far is in the file. */
  flush(): Promise<void> {
    return this.#inTurn(() => this.#write())
  }

  async dispose(): Promise<void> {
    if (this.#hasEnded) return
    this.#hasEnded = true
    await this.#inTurn(async () => {
      await this.#write()
      await this.#closeFile('logging stopped')
    })
  }

  async logFiles(): Promise<string[]> {
    return this.#directory === undefined ? [] : sortedLogFiles(this.#directory)
  }

  /** One after the other. */
  #inTurn(work: () => Promise<void>): Promise<void> {
    this.#lastWork = this.#lastWork.then(work).catch(error => this.#disable(error))
    return this.#lastWork
  }

  #startDay(): string {
    const now = new Date(clock.now())
    this.#nextMidnight = new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1).getTime()
    return localDateText(now).slice(0, 10)
  }

  /** Until the new file is open, lines go on into the old one. */
  #roll(name: LogFileName): void {
    this.#name = name
    this.#size = 0
    void this.#inTurn(() => this.#startFile(name))
  }

  async #startFile(name: LogFileName): Promise<void> {
    if (this.#hasEnded || this.#directory === undefined) return
    await mkdir(this.#directory, { recursive: true })
    const path = join(this.#directory, logFileNameOf(name))
    const handle = await open(path, 'a', 0o600)
    await this.#write()
    await this.#closeFile('rolled', { path, handle })
    await handle.appendFile(banner())
    await this.#prune()
  }

  async #write(): Promise<void> {
    const [lines, dropped] = [this.#waiting, this.#dropped]
    this.#waiting = []
    this.#dropped = 0
    if (!this.#file || lines.length === 0) return
    const note = dropped > 0 ? noteOf(`${dropped} line(s) dropped while flushing`) : ''
    this.#isWriting = true
    try {
      await this.#file.handle.appendFile(`${note}${lines.join('\n')}\n`)
    } finally {
      this.#isWriting = false
    }
  }

  async #closeFile(reason: string, next?: OpenFile): Promise<void> {
    const handle = this.#file?.handle
    this.#file = next
    try {
      await handle?.appendFile(noteOf(`closed ${timeText()} (${reason})`))
    } catch {
      // It may be this very file that can't be written any more.
    }
    await handle?.close().catch(() => {})
  }

  async #prune(): Promise<void> {
    const current = this.#file
    if (current) this.#size = (await current.handle.stat()).size
    this.#budgets = readBudgets()
    const others = (await this.logFiles()).filter(path => path !== current?.path)
    const files = await Promise.all(others.map(async path => ({ path, size: (await stat(path)).size })))
    let total = files.reduce((sum, { size }) => sum + size, 0)
    for (const { path, size } of files) {
      if (total <= this.#budgets.total) return
      await rm(path)
      total -= size
    }
  }

  async #disable(error: unknown): Promise<void> {
    this.#waiting = []
    await this.#closeFile('write failed')
    if (this.#hasEnded) return
    this.#hasEnded = true
    Logger.named('Support Log Files').severe('local log file writing disabled', error)
  }
}
