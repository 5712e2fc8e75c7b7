import { PassThrough, pipeline, type Readable } from 'node:stream'

interface Watch {
  readonly onChunk?: () => void
  /** What whoever reads is told when the body breaks off. */
  readonly failureOf?: (error: Error) => Error
}

/** The same body, watched. Ending either ends the other. */
export function relayed(source: Readable, { onChunk, failureOf = error => error }: Watch): Readable {
  const relay = new PassThrough()
  // A body that breaks off must not end the phone when nobody reads it.
  relay.on('error', () => {})
  source.once('error', error => relay.destroy(failureOf(error)))
  if (onChunk) source.on('data', onChunk)
  pipeline(source, relay, () => {})
  return relay
}
