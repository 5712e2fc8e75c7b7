import { createHash } from 'node:crypto'
import { mkdir, readdir, readFile, rename, rm, stat, statfs, utimes } from 'node:fs/promises'
import { join } from 'node:path'
import * as z from 'zod'
import { clock } from '#common/clock.ts'
import { random } from '#common/random.ts'
import { writeWholeFile } from '../files/files.ts'
import { Draft } from './draft.ts'

const decibels = z.number().optional()

/** What must be known of a stream besides its bytes. */
const CachedFacts = z.object({
  signalPath: z.string(),
  contentSource: z.string(),
  albumPeakDb: decibels,
  albumGainDb: decibels,
  trackPeakDb: decibels,
  trackGainDb: decibels,
})
export type CachedFacts = z.infer<typeof CachedFacts>

const mostBytes = 1024 * 1024 * 1024
/** What can be had again leaves room on the disk for what can't. */
const leastFree = 100 * 1024 * 1024
const draftEnd = '.draft'

/** Streams that were heard before, as files. Those that haven't been played for longest make room. */
export class StreamCache {
  readonly #directory: string

  constructor(directory: string) {
    this.#directory = directory
  }

  /** What an engine left unfinished that was ended in the middle. */
  async removeDrafts(): Promise<void> {
    for (const name of await readdir(this.#directory)) {
      if (name.endsWith(draftEnd)) await rm(join(this.#directory, name), { force: true })
    }
  }

  newDraft(): Draft {
    return new Draft(join(this.#directory, random.uuid() + draftEnd), () => this.#hasRoom())
  }

  async find(id: string): Promise<{ path: string; facts: CachedFacts } | undefined> {
    const path = this.#pathOf(id)
    try {
      const facts = CachedFacts.parse(JSON.parse(await readFile(`${path}.json`, 'utf8')))
      const now = new Date(clock.now())
      await utimes(path, now, now)
      return { path, facts }
    } catch {
      return undefined
    }
  }

  /** Takes a complete draft in. */
  async keep(id: string, draft: string, facts: CachedFacts): Promise<void> {
    const path = this.#pathOf(id)
    await writeWholeFile(`${path}.json`, JSON.stringify(facts))
    await rename(draft, path)
    await this.#makeRoom()
  }

  /** Also what comes in leaves the last of it to others, who would find none for as long as it is heard. */
  async #hasRoom(): Promise<boolean> {
    const isThere = async () => (await this.#spare()) > 0
    if (await isThere().catch(() => false)) return true
    await this.#makeRoom()
    return isThere()
  }

  async #spare(): Promise<number> {
    const { bavail, blocks, bsize } = await statfs(this.#directory)
    // Some disks don't tell.
    return blocks === 0 ? Number.POSITIVE_INFINITY : bavail * bsize - leastFree
  }

  async #makeRoom(): Promise<void> {
    await mkdir(this.#directory, { recursive: true })
    const names = (await readdir(this.#directory)).filter(name => !name.includes('.'))
    const files = await Promise.all(
      names.map(async name => {
        const path = join(this.#directory, name)
        // Somebody else may be making room, too.
        const { size, mtimeMs } = await stat(path).catch(() => ({ size: 0, mtimeMs: 0 }))
        return { path, size, mtimeMs }
      }),
    )
    let room = files.reduce((sum, { size }) => sum + size, await this.#spare())
    room = Math.min(room, mostBytes)
    for (const { path, size } of files.sort((a, b) => b.mtimeMs - a.mtimeMs)) {
      room -= size
      if (room >= 0) continue
      await rm(`${path}.json`, { force: true })
      await rm(path, { force: true })
    }
  }

  /** An id comes from elsewhere and may not be fit for a file's name. */
  #pathOf(id: string): string {
    return join(this.#directory, createHash('sha256').update(id).digest('hex'))
  }
}
