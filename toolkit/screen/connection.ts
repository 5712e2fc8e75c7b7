import { type Json, type PageEvent, rootId, type ToPage, type ToPhone } from '../protocol.ts'

/** In milliseconds, when the phone isn't there. */
export const retryAfter = 500

/** The page's end of the socket: it comes back by itself, and sends the events of one turn together. */
export class Connection {
  readonly #onMessage: (message: ToPage) => void
  readonly #onChange: (connected: boolean) => void
  #socket: WebSocket | undefined
  #events: PageEvent[] = []
  #nextNumber = 1
  readonly #awaited = new Map<number, () => void>()
  /** By element and name, what happened while the phone still handled the one before. */
  readonly #live = new Map<string, PageEvent | undefined>()
  #isReplaced = false
  /** Whether the phone at the other end has sent what is on the page: only then do its elements mean the same to both. */
  #isShown = false

  /** A page that `comesAgain` by itself, without a person, leaves the screen to any other that has it. */
  constructor(
    comesAgain: boolean,
    onMessage: (message: ToPage) => void,
    onChange: (connected: boolean) => void,
  ) {
    this.#onMessage = onMessage
    this.#onChange = onChange
    this.#open(comesAgain)
  }

  /** What elements tell while no phone is there to hear is dropped, and the phone sends its state anew. */
  emit(id: number, name: string, payload?: Json, revision?: number): void {
    for (const [key, waiting] of this.#live) {
      if (waiting?.id !== id) continue
      this.#live.set(key, undefined)
      this.#push(waiting)
    }
    this.#push({ id, name, payload, revision })
  }

  #push(event: PageEvent): void {
    if (this.#events.length === 0) queueMicrotask(() => this.flush())
    this.#events.push(event)
  }

  tell(event: PageEvent): Promise<void> {
    const number = this.#nextNumber++
    return new Promise(resolve => {
      this.#awaited.set(number, resolve)
      this.#push({ ...event, number })
    })
  }

  emitLive(event: PageEvent): void {
    const key = `${event.id} ${event.name}`
    if (this.#live.has(key)) {
      this.#live.set(key, event)
      return
    }
    this.#live.set(key, undefined)
    void this.tell(event).then(() => {
      const next = this.#live.get(key)
      this.#live.delete(key)
      if (next) this.emitLive(next)
    })
  }

  handled(number: number): void {
    this.#awaited.get(number)?.()
    this.#awaited.delete(number)
  }

  /** Without a connection nobody says any more that something was handled. */
  #forgetAwaited(): void {
    this.#live.clear()
    for (const number of [...this.#awaited.keys()]) this.handled(number)
  }

  /** What elements have told since the connection was lost meant those of before, and maybe another phone. */
  #beginAnew(): void {
    this.#isShown = true
    this.#events = this.#events.filter(({ id }) => id === rootId)
    this.#forgetAwaited()
    this.flush()
  }

  flush(): void {
    if (!this.#isShown) return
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

  #open(comesAgain: boolean): void {
    const address = new URL(comesAgain ? 'again/socket' : 'socket', location.href)
    address.protocol = 'ws:'
    const socket = new WebSocket(address)
    this.#socket = socket
    socket.onopen = () => this.#onChange(true)
    socket.onmessage = event => {
      const message: ToPage = JSON.parse(event.data)
      if (message.type === 'state') this.#beginAnew()
      this.#onMessage(message)
    }
    socket.onclose = () => {
      this.#isShown = false
      this.#forgetAwaited()
      this.#onChange(false)
      if (!this.#isReplaced) setTimeout(() => this.#open(true), retryAfter)
    }
  }
}
