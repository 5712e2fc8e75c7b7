import { callThread } from '../call.ts'
import { registerRecords, threadFunction } from '../codec.ts'
import { exitThread } from '../current_thread.ts'
import { Isolate } from '../isolate.ts'
import { type Port, ReceivePort } from '../port.ts'
import { portNames } from '../port_names.ts'

// What the tests' isolates run: a worker can't load a test file.

export class Album {
  readonly title: string
  readonly tracks: string[]

  constructor(title: string, tracks: string[]) {
    this.title = title
    this.tracks = tracks
  }

  get label(): string {
    return `${this.title} (${this.tracks.length})`
  }
}

export class RefusedError extends Error {
  override name = 'RefusedError'
  readonly code: number

  constructor(message: string, code: number, cause?: unknown) {
    super(message, { cause })
    this.code = code
  }
}

registerRecords(import.meta.url, Album, RefusedError)

/** Sends its own port, then everything back that comes there, one after the other; "stop" ends it. */
export const echo = threadFunction(import.meta.url, 'echo', async (to: Port) => {
  const inbox = new ReceivePort()
  to.send(inbox.port)
  for await (const message of inbox) {
    if (message === 'stop') inbox.close()
    else to.send(message)
  }
})

/** Stays until it is ended. */
export const stay = threadFunction(import.meta.url, 'stay', () => {
  new ReceivePort()
})

export const identity = threadFunction(import.meta.url, 'identity', (value: unknown) => value)
export const joined = threadFunction(import.meta.url, 'joined', (a: string, b: string) => a + b)
export const refuse = threadFunction(import.meta.url, 'refuse', () => {
  throw new RefusedError('No', 7, new TypeError('why'))
})
export const answerUnsendable = threadFunction(import.meta.url, 'answerUnsendable', () => () => 1)
export const never = threadFunction(import.meta.url, 'never', () => new Promise(() => {}))
export const block = threadFunction(import.meta.url, 'block', (milliseconds: number) => {
  const until = performance.now() + milliseconds
  while (performance.now() < until);
})
export const lookUp = threadFunction(import.meta.url, 'lookUp', (name: string) => portNames.lookUp(name))
export const sendBurst = threadFunction(
  import.meta.url,
  'sendBurst',
  (to: Port, count: number, thenExit: boolean) => {
    for (let number = 0; number < count; number++) to.send(number)
    if (thenExit) exitThread()
  },
)
export const failUncaught = threadFunction(import.meta.url, 'failUncaught', () => {
  new ReceivePort()
  setTimeout(() => {
    throw new Error('thrown')
  })
  void Promise.reject(new Error('rejected'))
})
export const spawnAnother = threadFunction(import.meta.url, 'spawnAnother', (exitPort: Port) =>
  Isolate.spawn(stay, { debugName: 'child', exitPort }),
)
export const callFromThere = threadFunction(import.meta.url, 'callFromThere', (thread: number) =>
  callThread(thread, joined, 'a', 'b'),
)
export const sendOnExitFromThere = threadFunction(import.meta.url, 'sendOnExitFromThere', (to: Port) => {
  Isolate.current.sendOnExit(to, 'replaced')
  Isolate.current.sendOnExit(to, 'leave')
})
