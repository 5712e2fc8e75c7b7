import { registerRecords } from './threads/codec.ts'

/** A failure that the phone itself reports, told apart by its code. */
export class PlatformException extends Error {
  override name = 'PlatformException'
  readonly code: string

  constructor(code: string, message = '') {
    super(message)
    this.code = code
  }

  override toString(): string {
    return `PlatformException(${this.code}, ${this.message})`
  }
}

registerRecords(import.meta.url, PlatformException)
