import { PassThrough, pipeline, type Readable } from 'node:stream'
import { clock, TimeoutError } from '#common/clock.ts'

interface Watch {
  readonly onChunk?: () => void
  /** Milliseconds of silence, while somebody waits for more, after which the body breaks off. */
  readonly patience?: number
  /** What whoever reads is told when the body breaks off. */
  readonly failureOf?: (error: Error) => Error
}

/** The same body, watched. Ending either ends the other. */
export function relayed(
  source: Readable,
  { onChunk, patience, failureOf = error => error }: Watch,
): Readable {
  const relay = new PassThrough()
  // A body that breaks off must not end the phone when nobody reads it.
  relay.on('error', () => {})
  source.once('error', error => relay.destroy(failureOf(error)))
  if (onChunk) source.on('data', onChunk)
  if (patience !== undefined) endWhenSilent(source, relay, patience)
  pipeline(source, relay, () => {})
  return relay
}

function endWhenSilent(source: Readable, relay: PassThrough, patience: number): void {
  const onSilence = () => {
    // What has come is still to be read: it isn't the other side that is slow.
    if (relay.readableLength > 0) timer = startTimer()
    else source.destroy(new TimeoutError(`Nothing came for ${patience} ms`))
  }
  const startTimer = () => clock.after(patience, onSilence)
  let timer = startTimer()
  source.on('data', () => {
    timer.cancel()
    timer = startTimer()
  })
  relay.once('close', () => timer.cancel())
}
