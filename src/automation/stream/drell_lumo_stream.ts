import type { ServerResponse } from 'node:http'
import { clock, type Timer } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import type { SmallPicture } from '#toolkit/tree/screenshot.ts'
import { DrellLumoSseClient, eventText } from './sse_client.ts'

const captureInterval = 250
const heartbeatInterval = 5000
/** Between two words that the picture has changed. */
const changeInterval = 1000
const mostClients = 5
const usualFrames = 200
const mostFrames = 1000

/** One recording of the screen. It ends by itself after so many different pictures. */
class Recording {
  readonly limit: number
  isOn = true
  frames = 0
  picture: string | undefined
  /** The last picture that each has got. */
  readonly sent = new Map<DrellLumoSseClient, string>()
  /** The last picture that everybody has heard of. */
  toldPicture: string | undefined
  toldAt = Number.NEGATIVE_INFINITY

  constructor(limit: number) {
    this.limit = limit >= 1 ? Math.min(limit, mostFrames) : usualFrames
  }
}

/** Tells those who follow the screen when it changes, and shows it to them while it is recorded. */
export class DrellLumoStreamController {
  readonly #capture: () => Promise<SmallPicture | undefined>
  readonly #clients = new Set<DrellLumoSseClient>()
  #recording: Recording | undefined
  #isCapturing = false
  #heartbeats: Timer | undefined
  #captures: Timer | undefined

  /** `capture` gives none while there is no picture. */
  constructor(capture: () => Promise<SmallPicture | undefined>) {
    this.#capture = capture
  }

  get canSubscribe(): boolean {
    return this.#clients.size < mostClients
  }

  get isRecording(): boolean {
    return this.#recording?.isOn ?? false
  }

  /** Different pictures since the recording began. */
  get frameCount(): number {
    return this.#recording?.frames ?? 0
  }

  subscribe(response: ServerResponse): void {
    const client = new DrellLumoSseClient(response, client => {
      this.#clients.delete(client)
      this.#recording?.sent.delete(client)
      this.#adjustTimers()
    })
    this.#clients.add(client)
    client.send(eventText('connected', { message: 'SSE stream established', filter: null }))
    this.#adjustTimers()
  }

  /** What the screen showed may be out of date. */
  tellOfChange(timestamp = clock.now()): void {
    const event = eventText('data', { invalidation: true, timestamp })
    for (const client of this.#clients) client.tell(event)
  }

  /** Any number but a positive one asks for as many pictures as usual. */
  startCapture(limit: number): void {
    this.stopCapture()
    this.#recording = new Recording(limit)
    this.#adjustTimers()
  }

  stopCapture(): void {
    if (this.#recording) this.#recording.isOn = false
    this.#adjustTimers()
  }

  stop(): void {
    this.stopCapture()
    for (const client of this.#clients) client.close()
  }

  #adjustTimers(): void {
    const hasClients = this.#clients.size > 0
    this.#heartbeats = adjusted(this.#heartbeats, hasClients, heartbeatInterval, () => {
      const event = eventText('heartbeat', { timestamp: clock.now() })
      for (const client of this.#clients) client.send(event)
    })
    const captures = this.#captures
    const record = () => unawaited(this.#record(), 'recording the screen')
    this.#captures = adjusted(captures, hasClients && this.isRecording, captureInterval, record)
    if (this.#captures && !captures) record()
  }

  /** One picture at a time. On a busy machine it may take seconds, and counts all the same. */
  async #record(): Promise<void> {
    const recording = this.#recording
    if (!recording || this.#isCapturing || this.#readyClients.length === 0) return
    this.#isCapturing = true
    // One that fails is left out.
    const picture = await this.#capture().catch(() => undefined)
    this.#isCapturing = false
    if (picture && recording.isOn) this.#show(recording, picture)
  }

  get #readyClients(): DrellLumoSseClient[] {
    return [...this.#clients].filter(({ isReady }) => isReady)
  }

  #show(recording: Recording, { width, height, jpeg }: SmallPicture): void {
    const { sent } = recording
    const viewers = this.#readyClients.filter(client => sent.get(client) !== jpeg)
    if (viewers.length === 0) return
    const timestamp = clock.now()
    const event = eventText('frame', { timestamp, width, height, jpeg })
    for (const client of viewers) {
      sent.set(client, jpeg)
      client.send(event)
    }
    const elapsed = clock.elapsed()
    if (jpeg !== recording.toldPicture && elapsed >= recording.toldAt + changeInterval) {
      recording.toldPicture = jpeg
      recording.toldAt = elapsed
      this.tellOfChange(timestamp)
    }
    if (jpeg === recording.picture) return
    recording.picture = jpeg
    recording.frames++
    if (recording.frames >= recording.limit) this.stopCapture()
  }
}

/** The timer as it should be: running, or none. */
function adjusted(
  timer: Timer | undefined,
  isNeeded: boolean,
  interval: number,
  action: () => void,
): Timer | undefined {
  if (isNeeded) return timer ?? clock.every(interval, action)
  timer?.cancel()
  return undefined
}
