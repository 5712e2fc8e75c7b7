import { type MessagePort, threadId, workerData } from 'node:worker_threads'

/** What a worker is given when it starts, beside its work. */
export interface Inheritance {
  readonly memory: SharedArrayBuffer
  readonly mainThread: number
  /** The thread that asked for this one. */
  readonly starter: number
  /** The first line to the main thread. */
  readonly line: MessagePort
  /** Not 0 once the thread is to end before its next event. */
  readonly stop: Int32Array<SharedArrayBuffer>
}

export const inheritance = (workerData as { lumoThread?: Inheritance } | null)?.lumoThread

const headerBytes = 16
const textBytes = 32 * 1024
const memory = inheritance?.memory ?? new SharedArrayBuffer(headerBytes + 2 * textBytes)
const header = new Int32Array(memory, 0, 4)
const lastId = 0
const version = 1
const lengths = 2

/** This thread's number; none is ever used again. */
export const thisThread = threadId
/** The thread that runs the application; it starts and watches all others. */
export const mainThread = inheritance?.mainThread ?? threadId
export const isMainThread = thisThread === mainThread

export const sharedMemory = memory

/** A number that no other thread of the process gets. */
export function newId(): number {
  return Atomics.add(header, lastId, 1) + 1
}

const half = (which: number) => new Uint8Array(memory, headerBytes + (which & 1) * textBytes, textBytes)

/** A small text that the main thread writes and every thread reads at once, without waiting for each other. */
export function readSharedText(): string {
  for (;;) {
    const before = Atomics.load(header, version)
    const bytes = half(before).slice(0, Atomics.load(header, lengths + (before & 1)))
    // Two writes in the meantime would have gone over what was being read.
    if (Atomics.load(header, version) === before) return new TextDecoder().decode(bytes)
  }
}

export function writeSharedText(text: string): void {
  if (!isMainThread) throw new Error('Only the main thread may write what all threads read')
  const bytes = new TextEncoder().encode(text)
  if (bytes.length > textBytes) throw new RangeError(`${bytes.length} bytes are too many`)
  const next = Atomics.load(header, version) + 1
  half(next).set(bytes)
  Atomics.store(header, lengths + (next & 1), bytes.length)
  Atomics.store(header, version, next)
}
