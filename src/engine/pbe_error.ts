/*
 * Turns the numbered failure of a library call into an error with a named kind, whose message
 * carries the status or the detail where the kind has one.
 */
import type { ApiFailure } from '#platform/playback_engine/engine_api.ts'

/**
 * The position is the failure's tag, so tag 1 is 'httpStatus'; another order would give failures
 * the wrong names.
 */
const kinds = [
  'openFailed',
  'httpStatus',
  'deviceUnavailable',
  'notConfigured',
  'badArgument',
  'shuttingDown',
  'staleVersion',
  'internal',
] as const
type Kind = (typeof kinds)[number]

/** Why the engine's second library refused a call. */
export class PbeError extends Error {
  override name = 'PbeError'
  readonly kind: Kind
  /** Of `httpStatus`. */
  readonly status: number | undefined
  /** Of `internal`. */
  readonly detail: string | undefined

  constructor({ tag, status, detail }: ApiFailure) {
    const kind = kinds[tag]
    if (!kind) throw new Error('')
    super(`PbeError.${kind}(${fieldText(kind, status, detail)})`)
    this.kind = kind
    this.status = status
    this.detail = detail
  }

  /**
   * The message holds the kind and its field, so statuses 403 and 404 differ.
   */
  equals(other: unknown): boolean {
    return other instanceof PbeError && other.message === this.message
  }

  override toString(): string {
    return this.message
  }
}

function fieldText(kind: Kind, status: number | undefined, detail: string | undefined): string {
  if (kind === 'httpStatus') return `status: ${status}`
  return kind === 'internal' ? `detail: ${detail}` : ''
}
