import type { Facts } from '#src/connectivity/network/facts.ts'
import {
  hasNetwork,
  isBound,
  isIdleInBackground,
  isSessionValid,
  isSignedIn,
} from '#src/connectivity/network/predicates.ts'

export type ProbeMode = 'paused' | 'awaitingSession' | 'recheck' | 'retry' | 'heartbeat'

/** How often hellos go to the bound server. Intervals are milliseconds. */
export interface ProbePlan {
  readonly mode: ProbeMode
  readonly sendsHellos: boolean
  /** For the preferred endpoint, and for each of the others; none: it gets no regular hellos. */
  readonly firstInterval?: number
  readonly otherInterval?: number
  /** Waits longer for a slow server, and never sends an endpoint two hellos at a time. */
  readonly isAdaptive: boolean
}

const plans: { readonly [Mode in ProbeMode]: ProbePlan } = {
  paused: { mode: 'paused', sendsHellos: false, isAdaptive: false },
  awaitingSession: { mode: 'awaitingSession', sendsHellos: false, isAdaptive: false },
  recheck: { mode: 'recheck', sendsHellos: true, isAdaptive: false },
  retry: { mode: 'retry', sendsHellos: true, firstInterval: 500, otherInterval: 1000, isAdaptive: false },
  heartbeat: { mode: 'heartbeat', sendsHellos: true, firstInterval: 10_000, isAdaptive: true },
}

export const nextProbeMode = (facts: Facts): ProbePlan => plans[modeFor(facts)]

function modeFor(facts: Facts): ProbeMode {
  const { recheckDue, verdict } = facts.connection
  const isOfUse = hasNetwork(facts) && isBound(facts) && isSignedIn(facts) && !isIdleInBackground(facts)
  if (!isOfUse) return 'paused'
  if (!isSessionValid(facts)) return 'awaitingSession'
  if (recheckDue !== 'none') return 'recheck'
  return verdict === 'reachable' ? 'heartbeat' : 'retry'
}
