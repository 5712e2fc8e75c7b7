/*
 * Emits a start and a done event around one seek at a time, matched by request id; a dropped seek
 * gets no done event.
 */
import { bus, Event } from '#src/events/event_bus.ts'
import { noRequest } from './slot_data.ts'

/** Tells tests how long a seek takes until something is heard. */
export class SeekTiming {
  #requestId = noRequest

  open(requestId: number): void {
    if (requestId === this.#requestId) return
    this.#requestId = requestId
    bus.emit(new Event('playback_performance_testing.seek_start'))
  }

  drop(requestId = this.#requestId): void {
    if (requestId === this.#requestId) this.#requestId = noRequest
  }

  close(requestId: number): void {
    // With nothing open, the id -1 would match itself and emit a done event without a start.
    if (requestId === noRequest || requestId !== this.#requestId) return
    this.#requestId = noRequest
    bus.emit(new Event('playback_performance_testing.seek_done'))
  }
}
