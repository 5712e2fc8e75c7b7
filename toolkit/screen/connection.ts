import type { Json, PageEvent, ToPage, ToPhone } from '../protocol.ts'

const retryAfter = 500

/** The page's end of the socket: it comes back by itself, and sends the events of one turn together. */
export class Connection {
  readonly #onMessage: (message: ToPage) => void
  readonly #onChange: (connected: boolean) => void
  #socket: WebSocket | undefined
  #events: PageEvent[] = []
  #isReplaced = false

  constructor(onMessage: (message: ToPage) => void, onChange: (connected: boolean) => void) {
    this.#onMessage = onMessage
    this.#onChange = onChange
    this.#open()
  }

  /** Without a phone there is nobody to hear: what happens then is dropped, and the phone sends its state anew. */
  emit(id: number, name: string, payload?: Json, revision?: number): void {
    if (this.#events.length === 0) queueMicrotask(() => this.flush())
    this.#events.push({ id, name, payload, revision })
  }

  flush(): void {
    const events = this.#events
    this.#events = []
    if (events.length > 0) this.send({ type: 'events', events })
  }

  send(message: ToPhone): void {
    if (this.#socket?.readyState === WebSocket.OPEN) this.#socket.send(JSON.stringify(message))
  }

  /** Another page is the screen now; this one stays as it is until a person wants it back. */
  retire(): void {
    this.#isReplaced = true
    this.#socket?.close()
  }

  #open(): void {
    const address = new URL('socket', location.href)
    address.protocol = 'ws:'
    const socket = new WebSocket(address)
    this.#socket = socket
    socket.onopen = () => this.#onChange(true)
    socket.onmessage = event => this.#onMessage(JSON.parse(event.data))
    socket.onclose = () => {
      this.#onChange(false)
      if (!this.#isReplaced) setTimeout(() => this.#open(), retryAfter)
    }
  }
}
