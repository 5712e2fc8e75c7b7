import { createHash } from 'node:crypto'
import { readdir, readFile, rename, rm, stat, utimes } from 'node:fs/promises'
import { join } from 'node:path'
import * as z from 'zod'
import { clock } from '#common/clock.ts'
import { random } from '#common/random.ts'
import { writeWholeFile } from '../files/files.ts'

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

  newDraft(): string {
    return join(this.#directory, random.uuid() + draftEnd)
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
    await rename(draft, path)
    await writeWholeFile(`${path}.json`, JSON.stringify(facts))
    await this.#makeRoom()
  }

  async #makeRoom(): Promise<void> {
    const names = (await readdir(this.#directory)).filter(name => !name.includes('.'))
    const files = await Promise.all(
      names.map(async name => {
        const path = join(this.#directory, name)
        const { size, mtimeMs } = await stat(path)
        return { path, size, mtimeMs }
      }),
    )
    let total = 0
    for (const { path, size } of files.sort((a, b) => b.mtimeMs - a.mtimeMs)) {
      total += size
      if (total <= mostBytes) continue
      await rm(`${path}.json`, { force: true })
      await rm(path, { force: true })
    }
  }

  /** An id comes from elsewhere and may not be fit for a file's name. */
  #pathOf(id: string): string {
    return join(this.#directory, createHash('sha256').update(id).digest('hex'))
  }
}
