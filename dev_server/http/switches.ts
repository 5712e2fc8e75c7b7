import { z } from 'zod'
import { patternOf } from './routes.ts'

const faultSchema = z.discriminatedUnion('kind', [
  /** This status, with this JSON body where one is given. */
  z.object({ kind: z.literal('status'), status: z.int().min(100).max(599), json: z.unknown().optional() }),
  /** The right answer, so much later. */
  z.object({ kind: z.literal('delay'), milliseconds: z.number().min(0) }),
  /** Nothing at all; the connection stays open. */
  z.object({ kind: z.literal('silence') }),
  /** The answer begins and never ends. */
  z.object({ kind: z.literal('stall') }),
  /** The connection is cut, at once or in the middle of the answer. */
  z.object({ kind: z.literal('cut'), halfway: z.boolean().optional() }),
  /** Everything is right except that the JSON breaks off. */
  z.object({ kind: z.literal('malformed') }),
  /** Another JSON value than the right one. */
  z.object({ kind: z.literal('json'), value: z.unknown() }),
])
export type Fault = z.infer<typeof faultSchema>

export const switchSchema = z.object({
  /** As in the route table: "/pages/album", "/albums/:id/tracks", "/pages/*rest". */
  path: z.string().startsWith('/'),
  method: z.string().optional(),
  /** How often it acts; without a number until it is cleared. */
  times: z.int().positive().optional(),
  fault: faultSchema,
})
export type Switch = z.infer<typeof switchSchema>

/** What tests have changed about the answers. The newest that fits a request acts. */
export class Switches {
  #active: { pattern: RegExp; left: number; entry: Switch }[] = []

  /** Returns what takes the switch back. */
  set(entry: Switch): () => void {
    const active = { pattern: patternOf(entry.path), left: entry.times ?? Number.POSITIVE_INFINITY, entry }
    this.#active.unshift(active)
    return () => {
      this.#active = this.#active.filter(other => other !== active)
    }
  }

  clear(): void {
    this.#active = []
  }

  get list(): Switch[] {
    return this.#active.map(({ entry }) => entry)
  }

  take(method: string, path: string): Fault | undefined {
    const found = this.#active.find(
      ({ pattern, entry }) => (!entry.method || entry.method === method) && pattern.test(path),
    )
    if (!found) return undefined
    if (--found.left <= 0) this.#active = this.#active.filter(other => other !== found)
    return found.entry.fault
  }
}
