import { randomUUID } from 'node:crypto'
import { rmSync } from 'node:fs'
import { mkdir, readFile, rename, rm, stat, writeFile } from 'node:fs/promises'
import { extname, join } from 'node:path'
import type { SQLInputValue } from 'node:sqlite'
import { clock } from '#common/clock.ts'
import { directories } from '../files/files.ts'
import { type Connection, openExpendable, readWithoutRoom, retrying } from '../object_store/connection.ts'

export interface ImageFile {
  readonly key: string
  /** Where the image came from. */
  readonly url: string
  readonly path: string
  /** Milliseconds since 1970; a later use asks the server whether there is a new one. */
  readonly validTill: number
  readonly eTag: string | undefined
}

export interface Image {
  readonly bytes: Uint8Array
  /** Of its kind, with the dot; empty when that is unknown. */
  readonly extension: string
}

export interface ImageAnswer {
  readonly status: number
  header(name: string): string | undefined
  readonly bytes: Uint8Array
}

/** Fetches an image; headers are those that the cache needs. */
export type ImageFetch = (url: string, headers: Readonly<Record<string, string>>) => Promise<ImageAnswer>

export interface ImageFileCacheOptions {
  /** Of its index. */
  name: string
  directory: string
  fetch: ImageFetch
  maximumFiles?: number
  /** In milliseconds: what isn't used for so long goes. */
  stalePeriod?: number
}

export class ImageFetchError extends Error {
  override name = 'ImageFetchError'
}

/** It has come, but can't be kept. */
class UnkeptImage extends Error {
  override name = 'UnkeptImage'
  readonly image: Image

  constructor(image: Image, cause: unknown) {
    super(`The image could not be kept: ${cause}`, { cause })
    this.image = image
  }
}

const day = 24 * 60 * 60 * 1000

/** How long an answer may be used without asking again, by its "cache-control": seven days unless that tells. */
export function validityOf(cacheControl: string | undefined): number {
  let validity = 7 * day
  for (const directive of (cacheControl ?? '').toLowerCase().split(',')) {
    const [name, value] = directive.trim().split('=')
    if (name === 'no-cache') validity = 0
    if (name === 'max-age' && Number(value) > 0) validity = Number(value) * 1000
  }
  return validity
}

const extensions: Record<string, string> = {
  'image/jpeg': '.jpg',
  'image/png': '.png',
  'image/webp': '.webp',
  'image/gif': '.gif',
  'image/avif': '.avif',
  'image/bmp': '.bmp',
  'image/svg+xml': '.svg',
}

/** The end of a file's name for a "content-type"; empty for one that isn't an image's. */
export function imageExtensionOf(contentType: string | undefined): string {
  return extensions[contentType?.split(';')[0]?.trim().toLowerCase() ?? ''] ?? ''
}

/** Fails for an answer that is no image. A hotel's network may answer everything with its login page. */
export function expectImage({ status, header }: Pick<ImageAnswer, 'status' | 'header'>): void {
  const type = header('content-type') ?? ''
  const isText = /html|json/i.test(type)
  if (status !== 200 || isText)
    throw new ImageFetchError(`The server answered ${isText ? type : status} instead of an image`)
}

interface Entry {
  url: string
  file: string
  validTill: number
  eTag: string | undefined
  touched: number
}

const schema = `
  CREATE TABLE IF NOT EXISTS images (
    key TEXT PRIMARY KEY, url TEXT NOT NULL, file TEXT NOT NULL, valid_till INTEGER NOT NULL, e_tag TEXT,
    touched INTEGER NOT NULL) WITHOUT ROWID`

const selectAll = 'SELECT key, url, file, valid_till, e_tag, touched FROM images ORDER BY touched'
const put = 'INSERT OR REPLACE INTO images VALUES (?, ?, ?, ?, ?, ?)'

/** Images as files, found by keys. Those that haven't been used for longest make room for new ones. */
export class ImageFileCache {
  readonly #directory: string
  readonly #fetch: ImageFetch
  readonly #maximumFiles: number
  readonly #stalePeriod: number
  readonly #connection: Connection
  readonly #fetching = new Map<string, Promise<ImageFile>>()
  /** The whole index, the longest unused first; none until it is needed. */
  #entries: Map<string, Entry> | undefined

  constructor({ name, directory, fetch, maximumFiles = 200, stalePeriod = 30 * day }: ImageFileCacheOptions) {
    this.#directory = directory
    this.#fetch = fetch
    this.#maximumFiles = maximumFiles
    this.#stalePeriod = stalePeriod
    const index = join(directories.database, `${name}.db`)
    this.#connection = openExpendable(index, schema)
    const isInMemory = this.#connection.database.location() === null
    if (isInMemory) for (const row of readWithoutRoom(index, selectAll) as Row[]) this.#write(put, ...row)
    // Without the index nobody would find or remove them. One that can't be read now may be there at the next start.
    if (!isInMemory && this.#loaded().size === 0) rmSync(directory, { recursive: true, force: true })
  }

  /** Whether the index in memory has the key; asks no file. */
  isInMemory(key: string): boolean {
    return this.#loaded().has(key)
  }

  /** How many keys are in memory now. */
  get memoryKeyCount(): number {
    return this.#entries?.size ?? 0
  }

  async storedKeys(): Promise<string[]> {
    return [...this.#loaded().keys()]
  }

  async getFileFromCache(key: string): Promise<ImageFile | undefined> {
    const entry = this.#loaded().get(key)
    if (!entry) return undefined
    // A power cut may leave the name of a file without its content.
    const isThere = await stat(join(this.#directory, entry.file)).then(
      file => file.isFile() && file.size > 0,
      () => false,
    )
    if (isThere) return this.#keep(key, { ...entry, touched: clock.now() })
    if (this.#loaded().get(key) === entry) await this.removeFile(key)
    return undefined
  }

  /** The image of an address: from the cache when it is there, or else fetched. An old one is renewed for the next time. */
  async getImageFile(url: string, key = url): Promise<ImageFile> {
    const file = await this.getFileFromCache(key)
    if (file && file.validTill > clock.now()) return file
    let fetching = this.#fetching.get(key)
    if (!fetching) {
      fetching = this.#fetchFile(url, key, file).finally(() => this.#fetching.delete(key))
      this.#fetching.set(key, fetching)
      // Whoever gets the old file doesn't hear of a failure; the next use tries again.
      fetching.catch(() => {})
    }
    return file ?? fetching
  }

  /** The image itself, also where the disk has no room to keep it. */
  async getImage(url: string, key = url): Promise<Image> {
    try {
      const { path } = await this.getImageFile(url, key)
      return { bytes: await readFile(path), extension: extname(path) }
    } catch (error) {
      if (error instanceof UnkeptImage) return error.image
      throw error
    }
  }

  async putFile(
    url: string,
    bytes: Uint8Array,
    { key = url, eTag, validTill, extension = '' }: PutOptions = {},
  ): Promise<ImageFile> {
    const earlier = this.#loaded().get(key)
    // Somebody may be about to open the earlier file: a new image of the same kind takes its name.
    const file = earlier && extname(earlier.file) === extension ? earlier.file : `${randomUUID()}${extension}`
    const draft = join(this.#directory, `.${randomUUID()}.draft`)
    await mkdir(this.#directory, { recursive: true })
    try {
      await writeFile(draft, bytes)
      await rename(draft, join(this.#directory, file))
    } catch (error) {
      await rm(draft, { force: true })
      throw error
    }
    const kept = this.#keep(key, {
      url,
      file,
      validTill: validTill ?? clock.now() + 7 * day,
      eTag,
      touched: clock.now(),
    })
    if (earlier && earlier.file !== file) await this.#removeFiles([earlier.file])
    await this.#makeRoom()
    return kept
  }

  async removeFile(key: string): Promise<void> {
    const entry = this.#loaded().get(key)
    if (!entry) return
    this.#forget([key])
    await this.#removeFiles([entry.file])
  }

  async emptyCache(): Promise<void> {
    const entries = [...this.#loaded()]
    this.#forget(entries.map(([key]) => key))
    await this.#removeFiles(entries.map(([, { file }]) => file))
  }

  /** It is read anew when it is needed. */
  emptyMemoryCache(): void {
    this.#entries = undefined
  }

  close(): void {
    this.#connection.close()
  }

  async #fetchFile(url: string, key: string, file: ImageFile | undefined): Promise<ImageFile> {
    const answer = await this.#fetch(url, file?.eTag ? { 'if-none-match': file.eTag } : {})
    const validTill = clock.now() + validityOf(answer.header('cache-control'))
    const entry = this.#loaded().get(key)
    if (answer.status === 304 && entry) return this.#keep(key, { ...entry, validTill })
    expectImage(answer)
    const extension = imageExtensionOf(answer.header('content-type'))
    const { bytes } = answer
    return this.putFile(url, bytes, { key, eTag: answer.header('etag'), validTill, extension }).catch(
      error => {
        throw new UnkeptImage({ bytes, extension }, error)
      },
    )
  }

  #loaded(): Map<string, Entry> {
    if (this.#entries) return this.#entries
    const rows = retrying(() => this.#connection.statement(selectAll).all()) as unknown as Row[]
    this.#entries = new Map(
      rows.map(([key, url, file, validTill, eTag, touched]) => [
        key,
        { url, file, validTill, eTag: eTag ?? undefined, touched },
      ]),
    )
    return this.#entries
  }

  #keep(key: string, entry: Entry): ImageFile {
    const entries = this.#loaded()
    entries.delete(key)
    entries.set(key, entry)
    const { url, file, validTill, eTag, touched } = entry
    this.#write(put, key, url, file, validTill, eTag ?? null, touched)
    return { key, url, path: join(this.#directory, file), validTill, eTag }
  }

  #forget(keys: readonly string[]): void {
    for (const key of keys) this.#entries?.delete(key)
    this.#write('DELETE FROM images WHERE key IN (SELECT value FROM json_each(?))', JSON.stringify(keys))
  }

  #write(sql: string, ...values: SQLInputValue[]): void {
    try {
      retrying(() => this.#connection.statement(sql).run(...values))
    } catch {
      // As on a full disk: the index in memory has to do, and images are shown all the same.
    }
  }

  async #makeRoom(): Promise<void> {
    const entries = [...this.#loaded()]
    const tooMany = entries.length - this.#maximumFiles
    const leastTouched = clock.now() - this.#stalePeriod
    const leaving = entries.filter(([, { touched }], index) => index < tooMany || touched < leastTouched)
    if (leaving.length === 0) return
    this.#forget(leaving.map(([key]) => key))
    await this.#removeFiles(leaving.map(([, { file }]) => file))
  }

  async #removeFiles(files: readonly string[]): Promise<void> {
    await Promise.all(files.map(file => rm(join(this.#directory, file), { force: true })))
  }
}

export interface PutOptions {
  /** The address unless given. */
  key?: string
  eTag?: string
  validTill?: number
  /** With its dot. */
  extension?: string
}

type Row = [string, string, string, number, string | null, number]
