import { createCipheriv, createDecipheriv, createHash, randomBytes } from 'node:crypto'
import { link, mkdir, readFile, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { writeWholeFile } from '../files/files.ts'

/** An entry or the key can't be read or written; the cause says more. */
export class SecureStorageError extends Error {
  override name = 'SecureStorageError'
}

const keyBytes = 32
const nonceBytes = 12
const tagBytes = 16
const ownerOnly = 0o600

/** Secret texts by key, each in a file of its own, encrypted and sealed against changes. Every thread may have one. */
export class SecureStorage {
  readonly #directory: string
  #secret: Promise<Buffer> | undefined

  constructor(directory: string) {
    this.#directory = directory
  }

  /** None when nothing is stored; fails when what is stored can't be trusted. */
  async read(key: string): Promise<string | undefined> {
    const sealed = await readIfThere(this.#pathOf(key))
    if (!sealed) return undefined
    const secret = await this.#getSecret()
    try {
      const decipher = createDecipheriv('aes-256-gcm', secret, sealed.subarray(0, nonceBytes))
      // The name belongs to what is sealed, so that entries can't be swapped.
      decipher.setAAD(Buffer.from(key))
      decipher.setAuthTag(sealed.subarray(nonceBytes, nonceBytes + tagBytes))
      return Buffer.concat([
        decipher.update(sealed.subarray(nonceBytes + tagBytes)),
        decipher.final(),
      ]).toString()
    } catch (error) {
      throw new SecureStorageError(`The entry ${key} is damaged`, { cause: error })
    }
  }

  async write(key: string, value: string): Promise<void> {
    const nonce = randomBytes(nonceBytes)
    const cipher = createCipheriv('aes-256-gcm', await this.#getSecret(), nonce)
    cipher.setAAD(Buffer.from(key))
    const text = Buffer.concat([cipher.update(value, 'utf8'), cipher.final()])
    await writeWholeFile(this.#pathOf(key), Buffer.concat([nonce, cipher.getAuthTag(), text]), {
      mode: ownerOnly,
    })
  }

  async delete(key: string): Promise<void> {
    await rm(this.#pathOf(key), { force: true })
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
