import { clock } from '#common/clock.ts'
import { timeOf } from '#src/logging/format_error.ts'
import type { KeypairResponse } from '../cloud_keys.ts'

/** The two clocks may be that far apart. */
const toleranceMs = 60_000

interface Validity {
  readonly validFrom: string
  readonly validTo: string
}

const isInside = (time: number, { validFrom, validTo }: Validity): boolean =>
  time >= timeOf(validFrom) - toleranceMs && time <= timeOf(validTo) + toleranceMs

/** By which clock the end of a keypair was found. */
export type KeypairEndSource = 'cloudDate' | 'phoneClock' | 'wholeSpan'

export interface KeypairRest {
  /** How long answers can be opened with it, in milliseconds. */
  readonly receive: number
  /** How long requests can be sealed for it. */
  readonly transmit: number
  readonly source: KeypairEndSource
}

/** How long a keypair that has just come still holds: by the cloud's clock if that makes sense, else by the phone's. */
export function keypairRest(
  { transmitKey, receiveKey }: KeypairResponse,
  cloudDate: number | undefined,
): KeypairRest {
  let [time, source]: [number, KeypairEndSource] = [Number.NEGATIVE_INFINITY, 'wholeSpan']
  if (cloudDate !== undefined && isInside(cloudDate, receiveKey)) [time, source] = [cloudDate, 'cloudDate']
  else if (isInside(clock.now(), transmitKey)) [time, source] = [clock.now(), 'phoneClock']
  const restOf = ({ validFrom, validTo }: Validity) => timeOf(validTo) - Math.max(time, timeOf(validFrom))
  return { receive: restOf(receiveKey), transmit: restOf(transmitKey), source }
}

/** The opened keypairs that still hold. */
export class KeypairVault {
  readonly #entries = new Map<string, { readonly keypair: KeypairResponse; readonly end: number }>()

  /** Keeps it for so many milliseconds. */
  put(keypair: KeypairResponse, rest: number): void {
    this.#entries.set(keypair.keypairId, { keypair, end: clock.elapsed() + rest })
  }

  readonly byId = (keypairId: string): KeypairResponse | undefined => {
    for (const [id, { end }] of this.#entries) if (end <= clock.elapsed()) this.#entries.delete(id)
    return this.#entries.get(keypairId)?.keypair
  }

  /** Takes one back that was stored; false when it has ended. */
  restore(keypair: KeypairResponse): boolean {
    const rest = timeOf(keypair.receiveKey.validTo) - clock.now()
    if (rest <= 0 || !isInside(clock.now(), keypair.transmitKey)) return false
    this.put(keypair, rest)
    return true
  }

  clear(): void {
    this.#entries.clear()
  }
}
