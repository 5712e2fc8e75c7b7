import { createCipheriv, createDecipheriv, createHash, randomBytes } from 'node:crypto'
import { link, mkdir, readFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { writeWholeFile } from '../files/files.ts'
import { phoneHome } from '../phone_home.ts'

/** What is stored is damaged or can't be read. */
export class SecureStorageError extends Error {
  override name = 'SecureStorageError'
}

const algorithm = 'aes-256-gcm'
const keyBytes = 32
const nonceBytes = 12
const tagBytes = 16
const ownerOnly = 0o600

const lastWork = new Map<string, Promise<void>>()

/**
 * Secret texts by key, each in a file of its own, encrypted and sealed against changes. Any number of these may work in
 * one directory. What is asked for one key is done in that order, whether or not anyone waits for it.
 */
export class SecureStorage {
  readonly #directory: string
  #secret: Promise<Buffer> | undefined

  constructor(directory = join(phoneHome(), 'secure')) {
    this.#directory = directory
  }

  /** None when nothing is stored; fails when what is stored can't be trusted. */
  read(key: string): Promise<string | undefined> {
    return this.#inTurn(key, async path => {
      const sealed = await readIfThere(path)
      return sealed && open(key, sealed, await this.#getSecret())
    })
  }

  write(key: string, value: string): Promise<void> {
    return this.#inTurn(key, async path => {
      await writeWholeFile(path, seal(key, value, await this.#getSecret()), { mode: ownerOnly })
    })
  }

  delete(key: string): Promise<void> {
    return this.#inTurn(key, path => rm(path, { force: true }))
  }

  #inTurn<R>(key: string, work: (path: string) => Promise<R>): Promise<R> {
    const path = this.#pathOf(key)
    const result = (lastWork.get(path) ?? Promise.resolve()).then(() => work(path))
    const done = result.then(
      () => {},
      () => {},
    )
    lastWork.set(path, done)
    void done.then(() => {
      if (lastWork.get(path) === done) lastWork.delete(path)
    })
    return result
  }

  #pathOf(key: string): string {
    return join(this.#directory, createHash('sha256').update(key).digest('hex'))
  }

  #getSecret(): Promise<Buffer> {
    this.#secret ??= this.#loadSecret().catch(error => {
      this.#secret = undefined
      throw error
    })
    return this.#secret
  }

  async #loadSecret(): Promise<Buffer> {
    const path = join(this.#directory, 'key')
    await mkdir(this.#directory, { recursive: true, mode: 0o700 })
    let secret = await readIfThere(path)
    if (!secret) {
      // Two threads may come here together. The first link wins and both take that one.
      const draft = join(this.#directory, `key.${randomBytes(8).toString('hex')}`)
      await writeWholeFile(draft, randomBytes(keyBytes), { mode: ownerOnly })
      try {
        await link(draft, path)
      } catch (error) {
        if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
      } finally {
        await rm(draft)
      }
      secret = await readFile(path)
    }
    if (secret.length !== keyBytes) throw new SecureStorageError(`The key in ${path} is damaged`)
    return secret
  }
}

async function readIfThere(path: string): Promise<Buffer | undefined> {
  try {
    return await readFile(path)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined
    throw new SecureStorageError(`${path} can't be read`, { cause: error })
  }
}

function seal(key: string, value: string, secret: Buffer): Buffer {
  const nonce = randomBytes(nonceBytes)
  const cipher = createCipheriv(algorithm, secret, nonce)
  // The key belongs to what is sealed, so that nobody can swap entries.
  cipher.setAAD(Buffer.from(key))
  const text = Buffer.concat([cipher.update(value, 'utf8'), cipher.final()])
  return Buffer.concat([nonce, cipher.getAuthTag(), text])
}

function open(key: string, sealed: Buffer, secret: Buffer): string {
  const textStart = nonceBytes + tagBytes
  try {
    const decipher = createDecipheriv(algorithm, secret, sealed.subarray(0, nonceBytes), {
      authTagLength: tagBytes,
    })
    decipher.setAAD(Buffer.from(key))
    decipher.setAuthTag(sealed.subarray(nonceBytes, textStart))
    return Buffer.concat([decipher.update(sealed.subarray(textStart)), decipher.final()]).toString()
  } catch (error) {
    throw new SecureStorageError(`The entry ${key} is damaged`, { cause: error })
  }
}
