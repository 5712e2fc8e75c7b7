import { callThread } from '../call.ts'
import { registerRecords, type ThreadFunction, threadFunction } from '../codec.ts'
import { exitThread } from '../current_thread.ts'
import { Isolate } from '../isolate.ts'
import { type Port, ReceivePort } from '../port.ts'
import { portNames } from '../port_names.ts'

// What the tests' isolates run: a worker can't load a test file.

export class Album {
  readonly title: string
  readonly tracks: Album[]

  constructor(title: string, tracks: Album[] = []) {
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

  constructor(message: string, code: number) {
    super(message)
    this.code = code
  }
}

registerRecords(import.meta.url, Album, RefusedError)

/** Sends its own port, then everything back that comes there; "stop" closes it. */
export const echo = threadFunction(import.meta.url, 'echo', async (to: Port) => {
  const inbox = new ReceivePort()
  to.send(inbox.port)
  for await (const message of inbox) {
    if (message === 'stop') inbox.close()
    else to.send(message)
  }
})

export const label = threadFunction(import.meta.url, 'label', (album: Album) => album.label)
