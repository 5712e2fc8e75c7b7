import { existsSync, lstatSync, readFileSync, readlinkSync, statSync } from 'node:fs'
import {
  copyFile,
  lstat,
  mkdir,
  open,
  readdir,
  readlink,
  rename,
  rm,
  stat,
  symlink,
  writeFile,
} from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { clock } from '#common/clock.ts'
import { safeFileName, temporaryPrefix } from '#src/database/track_files.ts'
import { Loggers } from '#src/logging/logging_category.ts'

/** What is wrong with the folder or the card that it is on. */
export class FileSystemException extends Error {
  override name = 'FileSystemException'
  readonly path: string

  constructor(message: string, path: string) {
    super(`${message}: ${path}`)
    this.path = path
  }
}

export const isFileError = (error: unknown): boolean =>
  error instanceof FileSystemException || (error as NodeJS.ErrnoException | undefined)?.syscall !== undefined

export class MoveCancelledException extends Error {
  override name = 'MoveCancelledException'
}

/** What a switch does with the downloads at the old place. */
export type ExistingFiles = 'discard' | 'move'

export interface SwitchOptions {
  readonly isCancelled?: () => boolean
  /** In bytes. */
  readonly onProgress?: (done: number, total: number) => void
}

interface CopyOptions extends SwitchOptions {
  /** Where from, when not from the folder itself. */
  readonly source?: string
}

const longestRest = 86_400_000

/** Differs for each start of a process, also when the phone gives a number again. */
const processKey = (() => {
  try {
    const words = readFileSync('/proc/self/stat', 'utf8').split(')').at(-1)?.trim().split(' ') ?? []
    const start = words[19]
    return start === undefined ? String(process.pid) : `${process.pid}:${start}`
  } catch {
    return String(process.pid)
  }
})()

/** Whether a marker is of this process: one that has ended left it behind otherwise. */
export function isMarkedByThisProcess(marker: string): boolean {
  try {
    return readFileSync(marker, 'utf8') === processKey
  } catch {
    return false
  }
}

export const markWithProcess = (marker: string): Promise<void> => writeFile(marker, processKey)

const isLink = (path: string) => lstatSync(path, { throwIfNoEntry: false })?.isSymbolicLink() ?? false
const isDirectory = (path: string) => statSync(path, { throwIfNoEntry: false })?.isDirectory() ?? false
/** A link to a card that is out is there, too. */
const isThere = (path: string) => isLink(path) || isDirectory(path)
const isDangling = (path: string) => isLink(path) && !isDirectory(path)

/** With what a link leads to. */
async function deleteTree(path: string): Promise<void> {
  if (!isLink(path)) return rm(path, { recursive: true, force: true })
  const target = await readlink(path)
  await rm(path)
  await deleteTree(target)
}

/** Does the work; a failure of the files is only logged. */
async function tolerant(failure: string, work: () => Promise<unknown>): Promise<boolean> {
  try {
    await work()
    return true
  } catch (error) {
    if (!isFileError(error)) throw error
    Loggers.download.warning(failure, error)
    return false
  }
}

/**
 * The folder with the files of downloaded tracks. Its path is always the same: on a card, it is a link to a folder
 * there. It is switched to another place in steps, each of which leaves the disk in a state that tells how to go on or
 * back. So it can be cut off at any time; the next `repair` brings it to an end.
 */
export class MediaFolder {
  readonly path: string
  /** The new place, until it becomes the folder. */
  readonly #next: string
  /** The former one, until it is deleted. */
  readonly #old: string
  readonly #moving: string

  constructor(path: string) {
    this.path = path
    this.#next = `${path}.new`
    this.#old = `${path}.old`
    this.#moving = `${path}.moving`
  }

  /** False while the card is out. */
  get isAvailable(): boolean {
    return isDirectory(this.path)
  }

  /** On a card; none in the phone's own storage. */
  get target(): string | undefined {
    return isLink(this.path) ? readlinkSync(this.path) : undefined
  }

  get moveRunsInThisProcess(): boolean {
    return isMarkedByThisProcess(this.#moving)
  }

  /** Something is left that only the application can bring to an end, not its background tasks. */
  get waitsForUiEngine(): boolean {
    return !isThere(this.path) || isThere(this.#old) || existsSync(this.#discardMark) || this.removalPending
  }

  /** The files of downloads are gone, and their records are to follow. */
  get removalPending(): boolean {
    return existsSync(this.removalMark)
  }

  protected get removalMark(): string {
    return join(this.path, '.removing')
  }

  /** The folder has come from a switch that discards; the downloads of the old place aren't forgotten yet. */
  get #discardMark(): string {
    return join(this.path, '.discard')
  }

  /** Lets everybody in this process know that the folder is being moved. */
  async whileSwitching<R>(task: () => Promise<R>): Promise<R> {
    await markWithProcess(this.#moving)
    try {
      return await task()
    } finally {
      await rm(this.#moving, { force: true })
    }
  }

  /** Of what a move takes along, in bytes. */
  async movableBytes(): Promise<number> {
    const files = await this.#filesOf(this.path)
    const sizes = await Promise.all([...files.values()].map(async path => (await stat(path)).size))
    return sizes.reduce((sum, size) => sum + size, 0)
  }

  /** Whether a move to this place has stopped on its way, and can go on. */
  protected resumes(target: string | undefined): boolean {
    if (target === undefined) return !isLink(this.#next) && isDirectory(this.#next)
    return isLink(this.#next) && readlinkSync(this.#next) === target && isDirectory(target)
  }

  protected get stagingPath(): string {
    return this.#next
  }

  /** Makes another place the folder; none for the phone's own storage. A discard waits for `commitDiscard` then. */
  async switchTo(
    target: string | undefined,
    existing: ExistingFiles,
    options: SwitchOptions = {},
  ): Promise<void> {
    if (target === this.target) return
    if (isThere(this.#old)) throw new FileSystemException('An earlier switch did not end', this.#old)
    if (existing === 'discard' || !this.resumes(target)) await this.#prepare(target)
    if (existing === 'move') await this.#copyAll(options)
    else await writeFile(join(this.#next, '.discard'), '')
    if (!isDirectory(this.#next))
      throw new FileSystemException('The SD card is not in the device', this.#next)
    await rename(this.path, this.#old)
    await this.#takeNext(existing)
    if (existing === 'move') await this.#deleteOld()
  }

  /** The downloads that were at the old place may be forgotten: those are their items. */
  async commitDiscard(objectIds: readonly string[]): Promise<void> {
    try {
      if (!this.isAvailable) throw new FileSystemException('The SD card is not in the device', this.path)
      if (existsSync(this.#discardMark)) {
        await writeFile(this.#discardMark, objectIds.join('\n'))
        await rename(this.#discardMark, this.removalMark)
      }
    } catch (error) {
      if (isFileError(error)) await this.#putOldBack()
      throw error
    }
    await this.#deleteOld()
  }

  /** Ends or undoes whatever was cut off. */
  async repair(): Promise<void> {
    if (this.moveRunsInThisProcess) return
    const { path } = this
    if (isThere(this.#old) && (isDangling(path) || (!isThere(path) && isDangling(this.#next))))
      await this.#putOldBack()
    if (existsSync(join(this.#next, '.discard'))) {
      if (isThere(this.#old)) {
        if (!isLink(path)) await rm(path, { recursive: true, force: true })
        if (!isThere(path)) await rename(this.#old, path)
      }
      await this.#deleteNext()
    }
    if (existsSync(this.#discardMark)) {
      if (isThere(this.#old)) await this.#putOldBack()
      else await rm(this.#discardMark)
    }
    if (isThere(path) && isThere(this.#next) && isThere(this.#old) && !isLink(path))
      await rm(path, { recursive: true })
    if (!isThere(path) && !isThere(this.#next) && isThere(this.#old)) await rename(this.#old, path)
    if (isThere(path)) {
      await deleteTree(this.#old)
      const next = isDirectory(this.#next) ? await stat(this.#next) : undefined
      if (next && clock.now() - next.mtimeMs > longestRest) await this.#deleteNext()
    } else if (isThere(this.#next)) await this.#finishMove()
    if (!isThere(path)) await mkdir(path, { recursive: true })
    await this.#deleteTrash()
    if (!this.moveRunsInThisProcess) await rm(this.#moving, { force: true })
  }

  async #prepare(target: string | undefined): Promise<void> {
    await this.#deleteNext()
    if (target === undefined) return void (await mkdir(this.#next))
    await deleteTree(target)
    await mkdir(target, { recursive: true })
    await symlink(target, this.#next)
  }

  async #copyAll(options: SwitchOptions): Promise<void> {
    try {
      await this.#copy(options)
      // What has come or gone meanwhile.
      for (let pass = 0; await this.#copy({ isCancelled: options.isCancelled ?? (() => false) }); pass++) {
        if (pass === 2) throw new FileSystemException('The downloads still change', this.path)
      }
    } catch (error) {
      await this.#deleteNext()
      throw error
    }
  }

  async #takeNext(existing: ExistingFiles): Promise<void> {
    try {
      if (existing === 'move') await this.#copy({ source: this.#old })
      await rename(this.#next, this.path)
    } catch (error) {
      if (!isFileError(error)) throw error
      if (!isThere(this.path)) {
        await rename(this.#old, this.path)
        throw error
      }
      if (isLink(this.path)) throw error
      // Somebody has made the folder anew in the moment without one.
      await rm(this.path, { recursive: true })
      await rename(this.#next, this.path)
    }
  }

  async #finishMove(): Promise<void> {
    try {
      if (isThere(this.#old) && !isDangling(this.#old)) await this.#copy({ source: this.#old })
      await rename(this.#next, this.path)
      await deleteTree(this.#old)
    } catch (error) {
      if (!isFileError(error) || isThere(this.path) || !isThere(this.#old)) throw error
      Loggers.download.warning('Cannot finish the move', error)
      await this.#deleteNext()
      await rename(this.#old, this.path)
    }
  }

  /** By their names at the new place. Files that aren't whole stay behind. */
  async #filesOf(source: string): Promise<Map<string, string>> {
    const entries = await readdir(source, { withFileTypes: true })
    const names = entries
      .filter(entry => entry.isFile() && !entry.name.startsWith(temporaryPrefix))
      .map(({ name }) => name)
    return new Map(names.map(name => [safeFileName(name), join(source, name)]))
  }

  /** Makes the new place equal. Gives whether it wasn't. */
  async #copy({ source = this.path, isCancelled, onProgress }: CopyOptions): Promise<boolean> {
    let hasChanged = false
    const files = await this.#filesOf(source)
    for (const entry of await readdir(this.#next, { withFileTypes: true })) {
      if (!entry.isFile() || files.has(entry.name)) continue
      await rm(join(this.#next, entry.name))
      hasChanged = true
    }
    const sizes = new Map<string, number>()
    for (const [name, path] of files) sizes.set(name, await sizeOf(path))
    const total = [...sizes.values()].reduce((sum, size) => sum + size, 0)
    let done = 0
    onProgress?.(0, total)
    for (const [name, path] of files) {
      if (isCancelled?.()) throw new MoveCancelledException('The move was cancelled')
      const size = sizes.get(name) ?? 0
      const copy = join(this.#next, name)
      if ((await sizeOf(copy, -1)) !== size && (await copySafely(path, copy))) hasChanged = true
      done += size
      onProgress?.(done, total)
    }
    return hasChanged
  }

  async #deleteNext(): Promise<void> {
    const target = isLink(this.#next) ? await readlink(this.#next) : undefined
    await deleteTree(this.#next)
    if (target !== undefined) await deleteTree(target)
  }

  async #deleteOld(): Promise<void> {
    if (isThere(this.#old)) {
      const isRetired = await tolerant('Cannot retire the old downloads', () =>
        rename(this.#old, this.#newTrash()),
      )
      if (!isRetired) await tolerant('Cannot delete the old downloads', () => deleteTree(this.#old))
    }
    await this.#deleteTrash()
  }

  async #putOldBack(): Promise<void> {
    if (!isThere(this.#old)) return
    if (isThere(this.path)) await rename(this.path, this.#newTrash())
    await rename(this.#old, this.path)
    await this.#deleteTrash()
  }

  #newTrash(): string {
    return `${this.path}.trash-${Math.round((performance.timeOrigin + performance.now()) * 1000)}`
  }

  async #deleteTrash(): Promise<void> {
    await tolerant('Cannot delete the old downloads', async () => {
      const folder = dirname(this.path)
      const trash = `${basename(this.path)}.trash`
      for (const name of await readdir(folder))
        if (name.startsWith(trash)) await deleteTree(join(folder, name))
    })
  }
}

async function sizeOf(path: string, whenMissing = 0): Promise<number> {
  try {
    return (await lstat(path)).size
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return whenMissing
    throw error
  }
}

/** False when the file was removed meanwhile. */
async function copySafely(from: string, to: string): Promise<boolean> {
  try {
    await copyFile(from, to)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT' && !existsSync(from)) return false
    throw error
  }
  const copy = await open(to, 'a')
  try {
    await copy.sync()
  } finally {
    await copy.close()
  }
  return true
}
