import { MessageChannel, type MessagePort, postMessageToThread } from 'node:worker_threads'
import { reportFailure } from '#common/failures.ts'
import { type Parcel, pack, unpack } from './codec.ts'
import { inheritance, mainThread, thisThread } from './shared_memory.ts'

// Every two threads that talk share a channel of their own, so that a busy thread never holds up the messages of
// others. The first message opens it; its other end is handed over through the main thread.

/** `call` is the number of the call that a message belongs to, 0 for none. */
type Sent = [port: number, parcel: Parcel, call: number]

interface Receiver {
  receive(message: unknown, from: number, call: number): void
  /** The message holds something whose module can't be loaded here. Without this it is logged. */
  refuse?(error: unknown, from: number, call: number): void
}

/** Ports that every thread has; those of receive ports begin at 1. */
export const commonPorts = { requests: 0, results: -1, failures: -2, exitNotices: -3, wake: -4 }

const receivers = new Map<number, Receiver>()
const lines = new Map<number, Line>()
const endedThreads = new Set<number>()

/** Ends this thread if it was told to end before its next event. */
function endIfTold(): void {
  if (inheritance && Atomics.load(inheritance.stop, 0) !== 0) process.exit()
}

class Line {
  readonly thread: number
  readonly endListeners = new Set<() => void>()
  readonly #open = new Set<MessagePort>()
  #outgoing: MessagePort | undefined
  #waiting: Promise<void> | undefined

  constructor(thread: number) {
    this.thread = thread
  }

  add(channel: MessagePort): void {
    this.#open.add(channel)
    // Always the same for sending, whatever the other side opens meanwhile: that keeps the order.
    this.#outgoing ??= channel
    channel.on('message', (sent: Sent) => this.#receive(sent))
    // Comes after the last message. The thread is gone when all its channels have closed.
    channel.on('close', () => {
      this.#open.delete(channel)
      if (this.#open.size === 0) this.#end()
    })
    channel.unref()
  }

  send(sent: Sent): void {
    this.#outgoing!.postMessage(sent)
  }

  #end(): void {
    endedThreads.add(this.thread)
    this.#inOrder(() => {
      lines.delete(this.thread)
      for (const listener of this.endListeners) listener()
    })
  }

  #receive(sent: Sent): void {
    endIfTold()
    if (this.#waiting) return this.#inOrder(() => this.#deliver(sent))
    const loading = this.#deliver(sent)
    if (loading) this.#wait(loading)
  }

  /** Gives a promise when modules must be loaded before the message can be read. */
  #deliver([port, parcel, call]: Sent): Promise<void> | undefined {
    const deliver = ({ value }: { value: unknown }) => receivers.get(port)?.receive(value, this.thread, call)
    const refuse = (error: unknown) => {
      const receiver = receivers.get(port)
      if (receiver?.refuse) receiver.refuse(error, this.thread, call)
      else if (receiver) reportFailure(error, 'reading a message')
    }
    if (!receivers.has(port)) return undefined
    try {
      const unpacked = unpack(parcel)
      if (unpacked instanceof Promise) return unpacked.then(deliver).catch(refuse)
      deliver(unpacked)
    } catch (error) {
      refuse(error)
    }
    return undefined
  }

  /** After everything that came before and still waits for a module. */
  #inOrder(action: () => Promise<void> | undefined | void): void {
    if (this.#waiting) this.#wait(this.#waiting.then(action))
    else action()
  }

  #wait(until: Promise<void>): void {
    this.#waiting = until
    until.then(() => {
      if (this.#waiting === until) this.#waiting = undefined
    })
  }
}

function lineTo(thread: number): Line | undefined {
  const known = lines.get(thread)
  if (known || endedThreads.has(thread)) return known
  const line = new Line(thread)
  lines.set(thread, line)
  const { port1, port2 } = new MessageChannel()
  line.add(port1)
  if (thread === thisThread) line.add(port2)
  else postMessageToThread(thread, { lumoLine: port2 }, [port2]).catch(() => port1.close())
  return line
}

/** The other side of a line that another thread has opened, or that came with a new worker. */
export function acceptLine(thread: number, channel: MessagePort): void {
  let line = lines.get(thread)
  if (!line) lines.set(thread, (line = new Line(thread)))
  line.add(channel)
}

/** Messages to a thread that has ended, or to a port that has closed, are dropped. */
export function sendTo(thread: number, port: number, message: unknown, call = 0): void {
  const parcel = pack(message)
  lineTo(thread)?.send([port, parcel, call])
}

type ExitNotice = [ended: number, port: number, message: unknown]

/** Tells a port of a thread's end, after the last message that this thread itself has sent there. */
export function sendAfterEnd(thread: number, ...notice: ExitNotice): void {
  if (thread === thisThread) deliverAfterEnd(notice)
  else sendTo(thread, commonPorts.exitNotices, notice)
}

function deliverAfterEnd([ended, port, message]: ExitNotice): void {
  onThreadEnd(ended, () => receivers.get(port)?.receive(message, ended, 0))
}

export function receiveAt(port: number, receiver: Receiver): void {
  receivers.set(port, receiver)
}

export function stopReceivingAt(port: number): void {
  receivers.delete(port)
}

/**
 * Tells once when this thread has ended, after its last message; at once when it has already. Gives a function that
 * stops listening.
 */
export function onThreadEnd(thread: number, listener: () => void): () => void {
  const line = lineTo(thread)
  if (!line) {
    queueMicrotask(listener)
    return () => {}
  }
  const own = () => {
    try {
      listener()
    } catch (error) {
      reportFailure(error, `listener for the end of thread ${thread}`)
    }
  }
  line.endListeners.add(own)
  return () => line.endListeners.delete(own)
}

receiveAt(commonPorts.exitNotices, {
  receive: notice => deliverAfterEnd(notice as ExitNotice),
})

process.on('workerMessage', (message: { lumoLine?: MessagePort } | undefined, from: number) => {
  if (message?.lumoLine) acceptLine(from, message.lumoLine)
})
if (inheritance) acceptLine(mainThread, inheritance.line)
