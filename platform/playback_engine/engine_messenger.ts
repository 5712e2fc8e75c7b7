/*
 * Turns what the engine reports into flat lists and posts them to one port. The first entry names
 * who gets the list: the callback number that came with a call, or one of the standing
 * registrations. Texts travel as lists of UTF-8 bytes, and the receiver tells the entries apart by
 * position alone.
 */
import type { Port } from '../threads/port.ts'
import type { EngineVolume, StandingEvents } from './engine_library.ts'
import type { MediaFailure } from './media_failure.ts'
import { ObfuscationHelper } from './obfuscation_helper.ts'

export interface FeedbackDetails {
  isLast?: boolean
  ms?: number
  key?: string
  value?: string
  /** JSON. */
  reason?: string
}

/**
 * Counts bytes, not characters: "é" becomes [195, 169], and an empty text an empty list that still
 * holds its position.
 */
const bytesOf = (text: string) => [...Buffer.from(text)]

/** Says what the engine has to say, in the lists that the application knows. */
export class EngineMessenger {
  readonly #port: Port
  readonly #events: StandingEvents

  constructor(port: Port, events: StandingEvents) {
    this.#port = port
    this.#events = events
  }

  /** `type` is one of `feedback`. */
  feedback(callbackId: number, requestId: number, type: number, details: FeedbackDetails = {}): void {
    // The defaults keep the list at eight entries, so `requestId` is the last one whatever details
    // are given.
    const { isLast = false, ms = 0, key = '', value = '', reason = '' } = details
    const texts = [key, value, reason].map(bytesOf)
    this.#port.send([callbackId, type, isLast, Math.round(ms), ...texts, requestId])
  }

  pauseAnswer(callbackId: number, isPaused: boolean): void {
    this.#port.send([callbackId, isPaused ? 0 : 1])
  }

  seekAnswer(callbackId: number, isDone: boolean): void {
    this.#port.send([callbackId, isDone])
  }

  failure(url: string, { code, message }: MediaFailure, requestId: number): void {
    // Line breaks within the message become spaces, so it can't spill over its own line.
    const debugInfo = `rcStatus: '${code}'\nmessage: '${message.replace(/\s+/g, ' ')}'`
    this.#port.send([this.#events.failure, bytesOf(url), bytesOf(debugInfo), requestId])
  }

  transportControl(control: object): void {
    this.#port.send([this.#events.transportControl, bytesOf(JSON.stringify(control))])
  }

  volume({ rangeMin, rangeMax, level, muted }: EngineVolume): void {
    this.#port.send([this.#events.volume, 0, rangeMin, rangeMax, level, muted, 0, 0, 0])
  }

  /** The application may have lost its server. */
  connectivityError(): void {
    this.#trace('connectivity error')
  }

  /** Something on the engine's own bus. */
  bus(event: object): void {
    // Only the JSON is scrambled; the mark before it stays readable.
    this.#trace(`evbus> ${ObfuscationHelper.obfuscate(JSON.stringify(event))}`)
  }

  #trace(text: string): void {
    this.#port.send([this.#events.trace, bytesOf(`INFO      ${text}`)])
  }
}
