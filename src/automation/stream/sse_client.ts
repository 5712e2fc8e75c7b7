import type { ServerResponse } from 'node:http'
import { withTimeout } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'

const patience = 2000

/** An event as a stream of server-sent events has it. */
export const eventText = (name: string, data: object): string =>
  `event: ${name}\ndata: ${JSON.stringify(data)}\n\n`

/** Somebody who follows the screen. Who is slow misses events; who is too slow is left. */
export class DrellLumoSseClient {
  readonly #response: ServerResponse
  #isBusy = false
  /** Waits until the event before it is through: of several only the newest counts. */
  #pending: string | undefined

  constructor(response: ServerResponse, onEnd: (client: DrellLumoSseClient) => void) {
    this.#response = response
    response.once('close', () => onEnd(this))
    // The events go out as they are, and end with the connection.
    response.removeHeader('transfer-encoding')
    response.writeHead(200, {
      'content-type': 'text/event-stream; charset=utf-8',
      'cache-control': 'no-cache',
      connection: 'keep-alive',
    })
  }

  get isReady(): boolean {
    return !this.#isBusy && !this.#response.destroyed
  }

  /** Dropped while another event is on its way. */
  send(event: string): void {
    if (this.isReady) unawaited(this.#send(event), 'an event for a test runner')
  }

  /** As `send`, but it waits its turn. */
  tell(event: string): void {
    this.#pending = event
    this.#sendPending()
  }

  close(): void {
    this.#response.destroy()
  }

  async #send(event: string): Promise<void> {
    this.#isBusy = true
    const isTaken = new Promise<void>((resolve, reject) => {
      this.#response.write(event, error => (error ? reject(error) : resolve()))
    })
    await withTimeout(isTaken, patience).catch(() => this.close())
    this.#isBusy = false
    this.#sendPending()
  }

  #sendPending(): void {
    if (this.#pending === undefined || !this.isReady) return
    const event = this.#pending
    this.#pending = undefined
    this.send(event)
  }
}
