import { clock, delay } from '#common/clock.ts'
import { reportFailure, unawaited } from '#common/failures.ts'
import { type Draft, pieceSize } from './draft.ts'
import { isRefused } from './media_failure.ts'
import { beyond, partOf, readRange, type SoundBytes, type SoundFrom, streamOf } from './sound_bytes.ts'

/** So far ahead of what has come, a reader is better off with a way of its own. */
const leap = 256 * 1024
/** In milliseconds: so often the download looks whether it may go on. */
const look = 500
/** In milliseconds. A server may also refuse a second call beside the first one. */
const addressHolds = 30_000

interface Later {
  begin: number
  /** What has come meanwhile is read `here`. */
  chunks(here: SoundBytes, leaving: AbortSignal): AsyncIterable<Uint8Array>
}

export interface IncomingSound {
  chunks: AsyncIterable<Uint8Array>
  /** None when only the end will tell. */
  size: number | undefined
  /** About how much has come, from 0 to 1, where the size doesn't tell it. */
  part?: (() => number) | undefined
  /** The bytes from a place that is far away yet, where they can be had. Aborted when nobody needs them any more. */
  from?: ((start: number, leaving?: AbortSignal) => Promise<AsyncIterable<Uint8Array>>) | undefined
  /** The same for a time, in seconds, of what can be heard without all that stands in front of it. */
  later?: (seconds: number) => Later | undefined
}

export interface Incoming extends IncomingSound {
  /** When its address was given: it may have waited for its turn since. */
  grantedAt?: number
  ogg?: SoundBytes
  /** Called with the file when all has come; true when it is to stay. */
  keep(path: string): Promise<boolean>
  abort(): void
}

/** Bytes that still come in while they are read. */
export class IncomingBytes implements SoundBytes {
  readonly #draft: Draft
  readonly #incoming: Incoming
  #isComplete = false
  #failure: Error | undefined
  #isReleased = false
  /** When the address was good. */
  #grantedAt: number
  /** The address may have expired. */
  #isDoubted = false
  #isWantedAhead = false
  #next = Promise.withResolvers<void>()

  constructor(draft: Draft, incoming: Incoming) {
    this.#draft = draft
    this.#incoming = incoming
    this.#grantedAt = incoming.grantedAt ?? clock.elapsed()
    unawaited(this.#receive(), 'Receiving a sound')
  }

  async answer(range?: string): Promise<Response> {
    const { start, last } = readRange(range)
    const { size } = this.#incoming
    if (size !== undefined && start >= size) return beyond(size)
    if (size !== undefined) {
      const end = Math.min(size, last + 1)
      const isFar = start > this.#received + leap
      const ahead = isFar ? await this.#ahead(start, end) : undefined
      return partOf(start, end, size, ahead ?? this.#read(start, end))
    }
    await this.#await(start)
    if (start >= this.#received) return beyond(this.#received)
    const end = Math.min(this.#received, last + 1)
    // What has broken off doesn't end here: its reader would go on to the next track.
    const isWhole = this.#isComplete && !this.#failure
    return partOf(start, end, isWhole ? this.#received : undefined, this.#read(start, end))
  }

  get ogg(): SoundBytes | undefined {
    return this.#incoming.ogg
  }

  later(seconds: number): SoundFrom | undefined {
    const later = this.#isComplete ? undefined : this.#incoming.later?.(seconds)
    if (!later) return undefined
    const answer = async () => {
      const leaving = new AbortController()
      return new Response(streamOf(this.#beside(later.chunks(this, leaving.signal), leaving)))
    }
    return { bytes: { answer, release: () => {} }, begin: later.begin, isGuessed: false }
  }

  get isWantedAhead(): boolean {
    return this.#isWantedAhead || this.ogg?.isWantedAhead === true
  }

  get part(): number {
    if (this.#isComplete && !this.#failure) return 1
    return this.#incoming.part?.() ?? this.#received / (this.#incoming.size ?? Number.POSITIVE_INFINITY)
  }

  release(): void {
    this.#isReleased = true
    // What has come as a whole may still go into the cache.
    if (!this.#hasAll) this.#incoming.abort()
    this.#wake()
    if (this.#isComplete) unawaited(this.#draft.close(), 'Closing a sound')
  }

  get #received(): number {
    return this.#draft.length
  }

  get #hasAll(): boolean {
    return this.#received === this.#incoming.size
  }

  async #receive(): Promise<void> {
    const { chunks, from } = this.#incoming
    try {
      let coming = chunks
      while (await this.#hangsUp(coming)) {
        await this.#letPass()
        coming = await from!(this.#received)
        this.#grantedAt = clock.elapsed()
        this.#isDoubted = false
      }
    } catch (error) {
      this.#failure = error as Error
    }
    const isKept = !this.#failure && this.#draft.isFile && (await this.#keep())
    this.#isComplete = true
    this.#wake()
    if (!isKept) await this.#draft.remove()
    if (this.#isReleased) await this.#draft.close()
  }

  /** Takes in what comes: to its end, or until it lets somebody pass. */
  async #hangsUp(chunks: AsyncIterable<Uint8Array>): Promise<boolean> {
    for await (const chunk of chunks) {
      await this.#draft.append(chunk)
      this.#wake()
      if (this.#isReleased && !this.#hasAll) throw new Error('The sound is over')
      if (this.#isDoubted && !this.#hasAll && this.#incoming.from) return true
      // Whoever has enough for now waits only for a moment.
      if (this.#isOvertaken) await delay(look)
      // A connection that is only held back would still take its share of the line.
      if (this.#isOvertaken && this.#incoming.from) return true
      await this.#letPass()
    }
    return false
  }

  /** Whoever waits for what is far ahead has the line for himself. */
  get #isOvertaken(): boolean {
    return this.isWantedAhead && !this.#hasAll && !this.#isReleased
  }

  async #letPass(): Promise<void> {
    while (this.#isOvertaken) await delay(look)
  }

  /** What can't be kept, as on a full disk, is heard all the same. */
  async #keep(): Promise<boolean> {
    try {
      return await this.#incoming.keep(this.#draft.path)
    } catch (error) {
      reportFailure(error, 'Keeping a sound')
      return false
    }
  }

  #wake(): void {
    this.#next.resolve()
    this.#next = Promise.withResolvers()
  }

  /** Waits until there is something at this place, or nothing more will come. */
  async #reach(place: number): Promise<void> {
    while (place >= this.#received && !this.#isComplete && !this.#isReleased) await this.#next.promise
    if (this.#isReleased) throw new Error('The sound is over')
    if (place >= this.#received && this.#failure) throw this.#failure
  }

  /** The same for somebody who needs what comes next: from now on, that goes first. */
  #await(place: number): Promise<void> {
    if (place >= this.#received) this.#isWantedAhead = false
    return this.#reach(place)
  }

  async *#read(start: number, end: number): AsyncGenerator<Uint8Array> {
    for (let at = start; at < end; ) {
      await this.#await(at)
      const next = Math.min(end, this.#received)
      if (next <= at) throw new Error('There is less than was told')
      yield* this.#draft.read(at, next)
      at = next
    }
  }

  /** None where it isn't to be had by itself, or has come before: then it is read like all else. */
  async #ahead(start: number, end: number): Promise<AsyncIterable<Uint8Array> | undefined> {
    const leaving = new AbortController()
    const chunks = await Promise.race([
      this.#incoming.from?.(start, leaving.signal).catch(error => {
        // If it isn't that, a server takes one call at a time: what comes in asks anew, and finds out.
        this.#isDoubted ||= isRefused(error) && clock.elapsed() - this.#grantedAt > addressHolds
      }),
      this.#reach(start).then(
        () => undefined,
        () => undefined,
      ),
    ])
    if (!chunks) return void leaving.abort()
    return this.#beside(chunks, leaving, end - start)
  }

  /** What somebody reads beside that which comes in. Who leaves before the first byte would leave the connection open. */
  #beside(
    chunks: AsyncIterable<Uint8Array>,
    leaving: AbortController,
    length = Number.POSITIVE_INFINITY,
  ): AsyncIterable<Uint8Array> {
    const reading = this.#readAhead(chunks, length)
    const leave = () => {
      leaving.abort()
      return reading.return(undefined)
    }
    return { [Symbol.asyncIterator]: () => ({ next: () => reading.next(), return: leave }) }
  }

  async *#readAhead(chunks: AsyncIterable<Uint8Array>, length: number): AsyncGenerator<Uint8Array> {
    let read = 0
    try {
      for await (const chunk of chunks) {
        this.#isWantedAhead = false
        yield chunk.subarray(0, length - read)
        read += chunk.length
        if (read >= length) return
        // Who takes more than a look wants to hear it.
        this.#isWantedAhead = read > pieceSize
      }
    } finally {
      this.#isWantedAhead = false
    }
  }
}
