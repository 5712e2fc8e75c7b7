/*
 * Runs one loop that asks a service for an address, opens a web socket there, subscribes with the
 * device id and listens until the connection ends. After each round it waits for a random time and
 * begins again. `start` creates an abort signal which reaches the request, the opening and the
 * wait, and `stop` aborts it and awaits the loop. Frames are unpacked in two stages, first the
 * message and then the command in it, and an upload command ends in the callback given to the
 * constructor.
 */
import * as z from 'zod'
import { clock, delay, TimeoutError } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { jsonObject } from '#common/json_records.ts'
import { random } from '#common/random.ts'
import { UrlHelpers } from '#common/url_paths.ts'
import { type Frame, openWebSocket, type WebSocketConnection } from '#platform/http/web_socket.ts'
import { cloudAddress } from '#src/environment/cloud_addresses.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Logger } from '#src/logging/logger.ts'
import { exchange } from './exchange.ts'

const openLimit = 10_000
const pingInterval = 15_000
/**
 * In milliseconds, so 100 seconds; used until the service names a delay of its own.
 */
const usualReconnectDelay = 100_000
/**
 * Bounds for the delay that the service names: 500 becomes 1000, and 20000000 becomes 10800000,
 * which is three hours.
 */
const reconnectDelayRange = [1000, 10_800_000] as const
const longestReconnectWindow = 86_400_000
/**
 * Stops the growth of the wait. Eight times the longest delay, 10800000, is exactly the longest
 * window of 86400000, or one day.
 */
const mostCountedAttempts = 8

const logger = Logger.named('Support Push')

/**
 * `catch` treats a malformed field as missing, so a bad delay doesn't cost a good address, nor the
 * other way round.
 */
const Connector = z.object({
  address: z.string().optional().catch(undefined),
  reconnectDelayMs: z.int().positive().optional().catch(undefined),
})
/**
 * A malformed message id becomes undefined and doesn't fail the whole message, so that `#onFrame`
 * can log that it was dropped.
 */
const PushMessage = z.object({
  type: z.literal('message'),
  data: z.object({ messageId: z.string().optional().catch(undefined), body: z.unknown().optional() }),
})
const UploadCommand = z.object({
  command: z.literal('tarn:upload_logs_and_settings2'),
  url: z.string(),
})

/**
 * Keeps a connection open over which the maker's support can ask for the logs of this phone. Comes back after each
 * failure, the later the more there were.
 */
export class SupportPushClient {
  readonly #deviceId: string
  /** False when the logs weren't sent. */
  readonly #upload: (url: URL) => Promise<boolean>
  #running: AbortController | undefined
  /**
   * Resolved from the outset, so a `stop` without any `start` returns at once.
   */
  #ended: Promise<void> = Promise.resolve()
  /**
   * Outlasts single connections as well as `stop`, so a delay once named holds until the service
   * names another.
   */
  #reconnectDelay = usualReconnectDelay

  constructor(deviceId: string, upload: (url: URL) => Promise<boolean>) {
    this.#deviceId = deviceId
    this.#upload = upload
  }

  start(): void {
    // One loop at a time; a second would subscribe the same device twice.
    if (this.#running) return
    this.#running = new AbortController()
    this.#ended = this.#run(this.#running.signal)
  }

  /** Resolves when the connection has been closed. */
  async stop(): Promise<void> {
    this.#running?.abort()
    this.#running = undefined
    await this.#ended
  }

  async #run(signal: AbortSignal): Promise<void> {
    for (let attempts = 1; !signal.aborted; attempts = Math.min(attempts + 1, mostCountedAttempts)) {
      try {
        const address = await this.#findAddress(signal)
        if (address) {
          const socket = await open(address, signal)
          // Reset once the socket is open, however soon it ends, so the next wait counts as after
          // a first attempt.
          attempts = 1
          await this.#listen(socket, signal)
        }
      } catch (error) {
        // An abort makes the pending step throw too; that is the wanted end and isn't logged.
        if (!signal.aborted) logger.fine(`push connect failed: ${errorNameOf(error)}`)
      }
      if (signal.aborted) return
      // With the usual delay the upper bound is 100000 after the first failure, 200000 after the
      // second, and 800000 from the eighth on. The random choice keeps many phones from coming
      // back at the same moment.
      const wait = 1 + random.below(Math.min(attempts * this.#reconnectDelay, longestReconnectWindow))
      logger.fine(`reconnecting to push in ${wait}ms`)
      // An abort rejects the delay. The error is dropped, and the loop condition then ends the
      // loop.
      await delay(wait, signal).catch(() => {})
    }
  }

  async #findAddress(signal: AbortSignal): Promise<URL | undefined> {
    const url = new URL(UrlHelpers.combine(cloudAddress('PUSH_MANAGER_SERVICE_BASE_URL'), '/1/connect'))
    const { status, text } = await exchange({ method: 'GET', url, signal })
    // Not thrown, but without an address the loop goes straight to its wait, just as after a
    // failure.
    if (status !== 200) {
      logger.warning(`push manager returned ${status}`)
      return undefined
    }
    const { address, reconnectDelayMs } = Connector.parse(JSON.parse(text))
    const [least, most] = reconnectDelayRange
    // Adopted even when the answer carries no usable address, so the service can slow down phones
    // that it turns away.
    if (reconnectDelayMs) this.#reconnectDelay = Math.min(Math.max(reconnectDelayMs, least), most)
    return (address && URL.parse(address)) || undefined
  }

  /** Resolves when the connection has ended. */
  async #listen(socket: WebSocketConnection, signal: AbortSignal): Promise<void> {
    // Without this an abort would go unnoticed while the loop waits for frames on a quiet
    // connection.
    const close = () => unawaited(socket.close(), 'closing the support connection')
    signal.addEventListener('abort', close)
    try {
      socket.pingInterval = pingInterval
      await send(socket, 'subscribe', { deviceId: this.#deviceId })
      logger.info(`subscribed to push as ${this.#deviceId}`)
      const heard = socket.frames.forEach(frame => {
        // Frames that still arrive after an abort are dropped, so that no upload begins once
        // `stop` was called.
        if (!signal.aborted) this.#onFrame(frame, socket)
      })
      await heard.catch(error => logger.fine('push socket error:', error))
    } finally {
      // The signal outlives this connection. Without the removal, each reconnect would add a
      // listener that holds on to a closed socket.
      signal.removeEventListener('abort', close)
      await socket.close()
    }
  }

  #onFrame(frame: Frame, socket: WebSocketConnection): void {
    if (typeof frame !== 'string') return
    let json: unknown
    try {
      json = JSON.parse(frame)
    } catch (error) {
      // A frame that can't be read is skipped and the connection stays open.
      return logger.warning(`could not decode push frame (${errorNameOf(error)})`)
    }
    const message = PushMessage.safeParse(json).data?.data
    if (!message) return
    const { messageId, body } = message
    if (messageId === undefined) return logger.warning('push message carries no message id: dropped')
    // Confirms that the message arrived, not that the upload worked, as it goes out before the
    // command is handled. A failed confirmation doesn't hold the command back.
    send(socket, 'ackMessage', { messageId }).catch(error =>
      logger.fine('could not ack push message:', error),
    )
    // Not awaited, so further frames are heard during a long upload. Malformed JSON in a body ends
    // up here too.
    this.#handle(body).catch(error => logger.severe(`push command failed (${errorNameOf(error)})`))
  }

  async #handle(body: unknown): Promise<void> {
    // The body may be an object or a string that holds one as JSON.
    const given = jsonObject.safeParse(typeof body === 'string' ? JSON.parse(body) : body).data
    if (!given) return
    const command = UploadCommand.safeParse(given).data
    // Undefined for another command and null for an address that can't be parsed; both are ignored
    // below.
    const url = command && URL.parse(command.url)
    if (!url) return logger.info('ignoring unsupported push command')
    logger.info(`support upload requested for ${url.host}`)
    if (!(await this.#upload(url)))
      logger.warning('the support-requested upload was declined — support will need to ask again')
  }
}

const send = (socket: WebSocketConnection, type: string, data: object): Promise<void> =>
  socket.send(JSON.stringify({ type, data }))

async function open(address: URL, signal: AbortSignal): Promise<WebSocketConnection> {
  const limit = new AbortController()
  // Aborts the opening alone, through a signal of its own, so that running out of time ends this
  // attempt but not the loop.
  const timer = clock.after(openLimit, () => limit.abort(new TimeoutError('push connect')))
  try {
    return await openWebSocket(address, { signal: AbortSignal.any([signal, limit.signal]) })
  } finally {
    timer.cancel()
  }
}
