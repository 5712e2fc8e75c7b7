import * as z from 'zod'
import { isEqual } from '#common/equality.ts'
import { isoTime } from '#common/iso_time.ts'
import type { Preferences } from '#platform/preferences/preferences.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { NetworkKey } from './network_key.ts'
import { probeLogger } from './probe_logger.ts'

const day = 86_400_000

/** A server from a network. */
export const ProbeKey = z.object({ serverId: z.string(), network: NetworkKey })
export type ProbeKey = z.infer<typeof ProbeKey>

const PastProbe = z.object({ key: ProbeKey, endedAt: isoTime })
export type PastProbe = z.infer<typeof PastProbe>

/** Newest first, one for each key. */
export type ProbeHistory = readonly PastProbe[]

/** Whether less than `period` has passed since then; never for a time to come, as after the clock was set back. */
export const isWithin = (period: number, since: Date, now: number): boolean =>
  now >= since.getTime() && now - since.getTime() < period

const firstOfEachKey = (probes: ProbeHistory): ProbeHistory =>
  probes.filter(({ key }, index) => probes.findIndex(other => isEqual(other.key, key)) === index)

/** Keeps those of the day before the new one. */
export const withProbe = (history: ProbeHistory, probe: PastProbe): ProbeHistory =>
  firstOfEachKey([probe, ...history.filter(({ endedAt }) => isWithin(day, endedAt, probe.endedAt.getTime()))])

export const isProbeDue = (history: ProbeHistory, probed: ProbeKey, now: number): boolean =>
  !history.some(({ key, endedAt }) => isEqual(key, probed) && isWithin(day, endedAt, now))

export const isSpeedTestDue = (last: Date | undefined, now: number): boolean =>
  last === undefined || !isWithin(day, last, now)

const historyKey = 'TarnLumoLinkProbe_history'
const lastSpeedTestKey = 'TarnLumoLinkProbe_lastSpeedTest'

/** Remembers across starts what was probed. A write that fails is logged: then the same is only probed again. */
export class ProbeMemory {
  readonly #preferences: Preferences

  constructor(preferences: Preferences) {
    this.#preferences = preferences
  }

  readHistory(): ProbeHistory {
    const stored = storedJson(this.#preferences, historyKey)
    if (!Array.isArray(stored)) return []
    return firstOfEachKey(stored.flatMap(item => PastProbe.safeParse(item).data ?? []))
  }

  writeHistory(history: ProbeHistory): Promise<void> {
    return this.#write(historyKey, JSON.stringify(history))
  }

  readLastSpeedTest(): Date | undefined {
    return isoTime.safeParse(this.#preferences.get(lastSpeedTestKey)).data
  }

  writeLastSpeedTest(time: Date): Promise<void> {
    return this.#write(lastSpeedTestKey, time.toISOString())
  }

  async #write(key: string, text: string): Promise<void> {
    try {
      await this.#preferences.setText(key, text)
    } catch (error) {
      probeLogger.warning(`the write of ${key} to the phone storage failed: ${errorNameOf(error)}`)
    }
  }
}

/** None for anything that isn't JSON. */
export function storedJson(preferences: Preferences, key: string): unknown {
  const text = preferences.get(key)
  if (typeof text !== 'string') return undefined
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}
