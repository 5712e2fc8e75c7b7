/*
 * Asks the cloud for a server's endpoints on three occasions: when the tracker says that it is
 * due, after the server is lost, and to restore an older binding. All three calls go out through
 * `#send`, and none starts while the shared `CloudTracker` has one in flight. Each carries a tag
 * of epoch and session, and an answer whose tag no longer fits changes neither the stored book nor
 * the session. An answer that fits also tells the tracker when to ask next.
 */
import { clock } from '#common/clock.ts'
import { classify, type Evidence } from '#src/connectivity/network/answers/evidence.ts'
import { LegacyRestore } from '#src/connectivity/network/binding/legacy_restore.ts'
import type { ServerBinding } from '#src/connectivity/network/binding/server_binding.ts'
import type { ControllerContext } from '#src/connectivity/network/controller_context.ts'
import type { Epoch } from '#src/connectivity/network/epochs.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'
import {
  canDiscover,
  hasNetwork,
  isIdleInBackground,
  isPositive,
  isSessionValid,
} from '#src/connectivity/network/predicates.ts'
import type { DiscoverResult } from '#src/connectivity/network/transport.ts'
import type { Credentials } from '#src/connectivity/session/session_records.ts'
import { CloudTracker } from './cloud_tracker.ts'

const discoverLimit = 10_000
const discoverFailed: DiscoverResult = {
  result: { firstByteReceived: false, cause: 'timeout' },
  endpoints: [],
  hint: 'none',
}

/** Whose answer a discovery waits for. */
interface DiscoverTag {
  readonly epoch: Epoch
  readonly userId: string | undefined
  /**
   * Tells apart two sessions of the same account with a sign-out between them, which `userId`
   * alone can't.
   */
  readonly signOuts: number
  /**
   * Not compared when the answer comes: it goes into the evidence, so that a refusal is noted
   * against the key that was sent.
   */
  readonly keyGeneration: number
}

/** Asks the cloud what it knows about the bound server, or about one that an older version bound. */
export class ServerDiscovery {
  readonly tracker: CloudTracker
  readonly legacy = new LegacyRestore()
  readonly #context: ControllerContext
  readonly #onRestored: (binding: ServerBinding) => void
  /**
   * Resolved from the start, so that nobody waits when there is nothing to restore.
   */
  #restored: Promise<void> = Promise.resolve()

  constructor(context: ControllerContext, onRestored: (binding: ServerBinding) => void) {
    this.#context = context
    this.#onRestored = onRestored
    this.tracker = new CloudTracker(context.policy)
  }

  /** Resolves when the present attempt to restore an older binding is over. */
  get restored(): Promise<void> {
    return this.#restored
  }

  /** Asks when that is due. `isLossy`: hellos to the server have been lost. */
  run(facts: Facts, { isLossy }: { isLossy: boolean }): void {
    const { expiredByKeypair } = facts.session
    this.tracker.noteKeypairGap(expiredByKeypair)
    if (canDiscover(facts)) {
      const isWanted =
        !isIdleInBackground(facts) && (isPositive(facts.connection.verdict) || expiredByKeypair)
      const dueAt = this.tracker.dueAt({ isLossy, isWanted })
      // A moment still ahead only sets the timer, and the call goes out in a later run. With
      // `dueAt` at 12,000, a run at 11,500 asks to be woken, and one at 12,000 sends.
      if (dueAt !== undefined && clock.elapsed() < dueAt) this.#context.timer.wakeAt(dueAt)
      else if (dueAt !== undefined) this.#discover()
    }
    this.#restoreOlderBinding(facts)
  }

  /** The server is lost; perhaps it is to be found elsewhere. */
  onLoss(epoch: Epoch): void {
    // Noted only if a call really went out; otherwise the loss would count as dealt with although
    // nobody had asked.
    if (this.tracker.isLossDiscoverDue(epoch) && this.#discover()) this.tracker.noteLossDiscover(epoch)
  }

  /** What another call has told about the cloud. */
  report(evidence: Evidence): void {
    if (this.#takesCloudFacts) this.tracker.apply(evidence)
    // Told even when the evidence was not taken, as the reach may have changed in other ways.
    this.legacy.otherCloud(this.tracker.reach)
  }

  get #takesCloudFacts(): boolean {
    const facts = this.#context.facts()
    return (hasNetwork(facts) && isSessionValid(facts)) || canDiscover(facts)
  }

  /** False when it can't be done now. */
  #discover(): boolean {
    const { session, server } = this.#context
    const { credentials } = session.state
    const coreId = server.binding?.coreId
    // Both `run` and `onLoss` end here, so a loss during a call starts no second one.
    if (this.tracker.isInFlight || !credentials?.token || coreId === undefined) return false
    this.#send(coreId, credentials)
    return true
  }

  /** Gives the signal that ends the call. */
  #send(coreId: string, credentials: Credentials, onResult?: (result: DiscoverResult) => void): AbortSignal {
    const { session, epochs, transport } = this.#context
    const limit = new AbortController()
    const timer = clock.after(discoverLimit, () => limit.abort())
    // Whichever comes first ends the call: the tracker's own signal or the limit of ten seconds.
    const signal = AbortSignal.any([this.tracker.noteSent(), limit.signal])
    // Taken before the call starts, so that a change of network, binding or account during the
    // call shows when the answer comes.
    const tag: DiscoverTag = {
      epoch: epochs.next(),
      userId: session.state.account?.userId,
      signOuts: this.tracker.signOuts,
      keyGeneration: credentials.keyGeneration,
    }
    this.#context.call(
      () => transport.discover(coreId, credentials, signal),
      discoverFailed,
      result => {
        timer.cancel()
        this.#onAnswer(result, tag)
        // Called for outdated answers too, so the callback has to check for itself whether the
        // answer still counts.
        onResult?.(result)
      },
    )
    return signal
  }

  #onAnswer(answer: DiscoverResult, { epoch, userId, signOuts, keyGeneration }: DiscoverTag): void {
    const { epochs, session, server, stored } = this.#context
    const isCurrent = epochs.isCurrent(epoch)
    // Comes before the early return below, because the tracker must learn that the call is over
    // even if its answer is dropped.
    this.tracker.noteDone({ isCurrent })
    const isOfSession = userId === session.state.account?.userId && signOuts === this.tracker.signOuts
    if (!isCurrent || !isOfSession) return
    const { result, endpoints, record } = answer
    const evidence = classify({ source: 'cloud', kind: 'discover', result, epoch, keyGeneration })
    const takesFacts = this.#takesCloudFacts
    // An answer that reached the cloud is still left alone when the facts of this moment no longer
    // allow it.
    const isTaken = evidence?.kind === 'reached' && takesFacts
    if (isTaken) {
      this.tracker.take(answer)
      stored.rebook(server.book?.afterDiscover(endpoints), record)
      session.noteCloudAnswered()
    }
    this.tracker.next(evidence, { isInKeypairGap: session.state.expiredByKeypair, isTaken })
    if (!takesFacts) return
    // An answer that was reached has gone in through `take`, so only the failure is left to apply.
    if (evidence?.kind === 'transportFailure') this.tracker.apply(evidence)
    if (evidence?.kind === 'authRefused') session.noteRefused('cloud', evidence.keyGeneration)
  }

  #restoreOlderBinding(facts: Facts): void {
    const attempt = this.legacy.dueAt(facts, clock.now())
    if (!attempt || this.tracker.isInFlight) return
    const { gapEnd } = this.tracker
    // On the same network the attempt keeps to the tracker's gap; on another one it goes at once.
    if (attempt.onSameNetwork && clock.elapsed() < gapEnd) return this.#context.timer.wakeAt(gapEnd)
    this.legacy.sent(facts.connection.networkEpoch)
    const { promise, resolve } = Promise.withResolvers<void>()
    // Replaced before the call goes out, so that whoever reads `restored` from here on waits for
    // this attempt.
    this.#restored = promise
    const signal = this.#send(attempt.binding.coreId, attempt.credentials, ({ endpoints, record }) => {
      this.legacy.tried()
      // Checked against the facts of this moment, as the user may have signed out or bound a
      // server meanwhile. An answer without endpoints restores nothing.
      if (endpoints.length > 0 && this.legacy.holds(this.#context.facts())) {
        this.legacy.end()
        this.#onRestored({ ...attempt.binding, connectivityEndpoints: endpoints, record })
      }
      resolve()
    })
    // Frees those who wait as soon as the call is aborted, without waiting for its answer.
    // Resolving a second time does nothing.
    signal.addEventListener('abort', () => resolve())
  }
}
