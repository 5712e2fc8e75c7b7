import { randomUUID } from 'node:crypto'
import { mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { mkdir, open, rename, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { phoneHome } from '../phone_home.ts'

/** The phone's directories; each exists. */
export const directories = {
  /** What the user's data is made of. */
  get documents(): string {
    return directory('documents')
  },
  /** What the application needs and the user never sees. */
  get support(): string {
    return directory('support')
  },
  get database(): string {
    return directory('database')
  },
  /** May be emptied whenever the application isn't running. */
  get cache(): string {
    return directory('cache')
  },
  get temporary(): string {
    return directory('temporary')
  },
  /** On a card or the like; none when the phone has no such place. */
  get external(): string | undefined {
    return directory('external')
  },
}

function directory(name: string): string {
  const path = join(phoneHome(), name)
  mkdirSync(path, { recursive: true })
  return path
}

export interface WriteOptions {
  /** Permissions of the file, such as 0o600. */
  mode?: number
}

const draftOf = (path: string) => join(dirname(path), `.${randomUUID()}.draft`)

/** Writes a whole file. Whoever reads it, also after a crash, finds the old content or the new, never a part. */
export async function writeWholeFile(
  path: string,
  content: string | Uint8Array,
  { mode = 0o666 }: WriteOptions = {},
): Promise<void> {
  await mkdir(dirname(path), { recursive: true })
  const draft = draftOf(path)
  try {
    const file = await open(draft, 'wx', mode)
    try {
      await file.writeFile(content)
      await file.sync()
    } finally {
      await file.close()
    }
    await rename(draft, path)
  } catch (error) {
    await rm(draft, { force: true })
    throw error
  }
}

export function writeWholeFileSync(
  path: string,
  content: string | Uint8Array,
  { mode = 0o666 }: WriteOptions = {},
): void {
  mkdirSync(dirname(path), { recursive: true })
  const draft = draftOf(path)
  try {
    writeFileSync(draft, content, { flag: 'wx', mode, flush: true })
    renameSync(draft, path)
  } catch (error) {
    rmSync(draft, { force: true })
    throw error
  }
}
