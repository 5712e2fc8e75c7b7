/*
 * Answers yes-or-no questions about the session and the connection from the snapshot passed in,
 * keeping no state. The larger answers are built from the smaller: `shouldProbe` needs a network,
 * a working session and a bound server, and then somebody attending or something playing.
 */
import type { SessionSnapshot, SessionState } from '#src/connectivity/session/session_records.ts'
import type { Facts, ServerVerdict } from './facts.ts'

/**
 * Signed in is wider than working: `refused` and `expired` belong here, though `sessionWorks`
 * denies them. `loading` doesn't.
 */
const signedIn: readonly SessionState[] = [
  'valid',
  'refreshingScheduled',
  'refreshingAfter401',
  'refused',
  'expired',
]

export const sessionSignedIn = ({ state }: SessionSnapshot): boolean => signedIn.includes(state)

export const sessionWorks = ({ state }: SessionSnapshot): boolean =>
  state === 'valid' || state === 'refreshingScheduled'

/** It may yet work, once the cloud answers. */
export const sessionWaitsForCloud = ({ state }: SessionSnapshot): boolean =>
  state === 'loading' || state === 'refreshingAfter401' || state === 'expired'

export const isSignedIn = ({ session }: Facts): boolean => sessionSignedIn(session)

/**
 * Not the plain opposite of `isSignedIn`: until `rootStarted` is set, both can be false.
 */
export const isSignedOut = (facts: Facts): boolean => facts.rootStarted && !isSignedIn(facts)

export const isSessionValid = ({ session }: Facts): boolean => sessionWorks(session)

/** To a server that takes this phone. */
export const isBound = ({ connection: { binding }, session }: Facts): boolean =>
  binding !== undefined && binding.coreId !== session.refusingServer

export const hasNetwork = ({ connection }: Facts): boolean => connection.online && !connection.offlineMode

const canProbe = (facts: Facts): boolean => hasNetwork(facts) && isSessionValid(facts) && isBound(facts)

/** Somebody or something waits for the server now. */
const isAttended = ({ app, connection }: Facts): boolean =>
  app.foreground ||
  app.carAttached ||
  app.backgroundTask ||
  (app.requestWaits && connection.recheckDue === 'afterLoss')

/**
 * Playback alone prevents idleness, even with nobody attending.
 */
export const isIdleInBackground = (facts: Facts): boolean => !isAttended(facts) && !facts.app.playing

export const shouldProbe = (facts: Facts): boolean => canProbe(facts) && !isIdleInBackground(facts)

/** A discovery can also bring the keypair that the session lacks. */
export const canDiscover = (facts: Facts): boolean =>
  hasNetwork(facts) && isBound(facts) && (isSessionValid(facts) || facts.session.expiredByKeypair)

export const isPositive = (verdict: ServerVerdict): boolean =>
  verdict === 'reachable' || verdict === 'failing' || verdict === 'unstable'
