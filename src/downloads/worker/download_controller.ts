import { type FileHandle, open, rename, rm, stat } from 'node:fs/promises'
import type { Readable } from 'node:stream'
import type { ServerRequests } from '#src/connectivity/services/server_requests.ts'
import { tempFilePath } from '#src/database/track_files.ts'
import { type Level, levels } from '#src/logging/logger.ts'
import type { LongRunningIsolate } from '#src/threads/long_running_isolate.ts'
import { ByteReader } from './packet_reader.ts'

export class CancelDownloadException extends Error {
  override name = 'CancelDownloadException'

  constructor(trackId: string) {
    super(`The transfer of ${trackId} was cancelled`)
  }
}

/** The server answers with something else than packets: it is too old. Reports name it by its number. */
class NoPacketsError extends Error {
  override name = 'NoPacketsError'

  override toString(): string {
    return '426'
  }
}

export interface TransferOptions {
  readonly trackId: string
  /** As the server has signed it. */
  readonly uri: string
  /** Where the file will be. */
  readonly filePath: string
  /** "manual" or "smart": whose wish it is. */
  readonly requestContext: string | undefined
  readonly serverRequests: Pick<ServerRequests, 'open'>
  readonly log: LongRunningIsolate['log']
  /** JSON text about the file. */
  onMetadata(text: string): void
  /** All of it is on the disk, and gets its name next. */
  onWritten(size: number): void
}

/** What the server says about a file is a few hundred bytes. */
const longestMetadata = 2 ** 20

/**
 * Brings one track from the server to the phone. The stream has packets of a type in four letters, a length in four
 * bytes, and as much content. The file gets its name only when it is whole; until then it is a temporary one, of which
 * nothing is left after a failure.
 */
export class DownloadController {
  readonly requestContext: string | undefined
  readonly #options: TransferOptions
  readonly #tempFile: string
  readonly #cancelled = new AbortController()
  #running: Promise<number> | undefined

  constructor(options: TransferOptions) {
    this.#options = options
    this.requestContext = options.requestContext
    this.#tempFile = tempFilePath(options.filePath)
  }

  /** Gives the file's size. To be called once. */
  start(): Promise<number> {
    this.#running ??= this.#transfer()
    return this.#running
  }

  /** Resolves when nothing is written any more. */
  async cancel(): Promise<void> {
    this.#cancelled.abort(new CancelDownloadException(this.#options.trackId))
    await this.#running?.catch(() => {})
  }

  async #transfer(): Promise<number> {
    const { signal } = this.#cancelled
    let file: FileHandle | undefined
    let body: Readable | undefined
    try {
      signal.throwIfAborted()
      // Never into a file that is there: a longer one would leave its end behind the new content.
      await rm(this.#tempFile, { force: true })
      this.#log(`open file ${this.#tempFile}`)
      file = await open(this.#tempFile, 'wx')
      // Without the address: whoever knows it may have the file.
      this.#log('starting download', levels.info)
      const answer = await this.#options.serverRequests.open(this.#options.uri, { signal })
      body = answer.body
      body.on('error', () => {})
      this.#log(`response status ${answer.status}`)
      signal.addEventListener('abort', () => body?.destroy(signal.reason), { once: true })
      signal.throwIfAborted()
      if (answer.headers['content-type'] !== 'tarn/etdp')
        throw new NoPacketsError('The server does not send packets')
      const size = await this.#receive(new ByteReader(body), file)
      signal.throwIfAborted()
      await this.#keep(file, size)
      return size
    } catch (error) {
      this.#log('cancel cleanup')
      await file?.close().catch(() => {})
      file = undefined
      await rm(this.#tempFile, { force: true }).catch(() => {})
      const reason = signal.aborted ? signal.reason : error
      this.#logFailure(reason)
      throw reason
    } finally {
      body?.destroy()
      await file?.close().catch(() => {})
    }
  }

  /** Gives the number of bytes that the file has. */
  async #receive(reader: ByteReader, file: FileHandle): Promise<number> {
    const { trackId, onMetadata } = this.#options
    const endEarly = (place: 1 | 2) => new Error(`${trackId}: ETDP transfer early end (${place})`)
    let size = 0
    for (;;) {
      const head = await reader.exactly(8)
      if (head.length < 8) throw endEarly(1)
      const type = head.toString('latin1', 0, 4)
      const length = head.readUInt32BE(4)
      if (type === 'end ') {
        // A track without a single byte is none.
        if (size === 0) throw endEarly(1)
        return size
      }
      if (type === 'data') {
        // The length may be anything, so the content never waits in memory for its end.
        for (let missing = length; missing > 0; ) {
          const bytes = await reader.some(missing)
          if (!bytes) throw endEarly(2)
          await file.writeFile(bytes)
          missing -= bytes.length
          size += bytes.length
        }
      } else if (type === 'meta' && length <= longestMetadata) {
        const text = await reader.exactly(length)
        if (text.length < length) throw endEarly(2)
        if (length > 0) onMetadata(text.toString('latin1'))
      } else throw new Error(`${trackId}: ETDP protocol: unexpected packet type ${type}`)
    }
  }

  async #keep(file: FileHandle, size: number): Promise<void> {
    const { filePath, onWritten, trackId } = this.#options
    this.#log(`session stats: downloadedSize:${size}`)
    // When the phone loses its power, a name must not be there before the content.
    await file.datasync()
    const [own, named] = await Promise.all([file.stat(), stat(this.#tempFile)])
    if (own.ino !== named.ino || own.size !== size) throw new Error(`${trackId}: the file has changed`)
    onWritten(size)
    this.#log(`file ${this.#tempFile} about to be renamed to ${filePath}`)
    await rename(this.#tempFile, filePath)
  }

  #log(step: string, level: Level = levels.fine): void {
    const { log, trackId } = this.#options
    log(`DownloadController ${trackId}: ${step}`, { level })
  }

  #logFailure(error: unknown): void {
    const { log, trackId } = this.#options
    if (error instanceof CancelDownloadException) return log(`Download of track ${trackId} cancelled`)
    if (error instanceof NoPacketsError)
      return this.#log('the core does not support ETDP protocol', levels.severe)
    log(`DownloadController ${trackId} error: ${error}`, { level: levels.warning })
  }
}
