/*
 * Sends hellos to the endpoints of the bound server, either in lanes at the plan's intervals or as
 * numbered recheck rounds that ask all endpoints at once, and turns each result into a judgement.
 * A hello is opened at the launch, sent through the transport, classified when it ends, and then
 * moves the tracker, the recheck or both. Successful requests enter halfway, through
 * `serverAnswered`. Epochs give the order of sending, so that a late result can be told from a
 * current one, and the two events tell the owner what came of it.
 */
import { clock } from '#common/clock.ts'
import { classify, type Evidence } from '#src/connectivity/network/answers/evidence.ts'
import type { ControllerContext } from '#src/connectivity/network/controller_context.ts'
import type { Epoch } from '#src/connectivity/network/epochs.ts'
import { KeypairWait } from '#src/connectivity/network/keypair_wait.ts'
import { isBound, isSignedIn, shouldProbe } from '#src/connectivity/network/predicates.ts'
import { didNotGo, type RawResult } from '#src/connectivity/network/raw_result.ts'
import type { Credentials } from '#src/connectivity/session/session_records.ts'
import { HelloLaunch, type SentHello } from './hello_launch.ts'
import { nextProbeMode, type ProbePlan } from './probe_plan.ts'
import { RecheckRound } from './recheck_round.ts'
import { ServerTracker } from './server_tracker.ts'

const onDemandPause = 1000
const helloFailed: RawResult = { firstByteReceived: false, cause: 'timeout' }

/**
 * `onLoss` may come repeatedly: for each counted loss that leaves the tracker at two or more, and
 * at once when the first endpoint answers a hello with 404.
 */
interface ProbingEvents {
  /** The server has answered a hello or a request. */
  readonly onAnswer: (epoch: Epoch) => void
  /** Hellos have been lost again and again, or something else answers them. */
  readonly onLoss: (epoch: Epoch) => void
}

/** Sends hellos to the bound server and judges it by them. */
export class ServerProbing {
  readonly tracker: ServerTracker
  readonly recheck = new RecheckRound()
  /** A stored server has been bound, and no hello has gone to it yet. */
  isFreshlyAdopted = false
  readonly #context: ControllerContext
  readonly #events: ProbingEvents
  readonly #launch: HelloLaunch
  readonly #keypairWait = new KeypairWait()
  /**
   * Lets the first call through whatever the clock shows, even 0.
   */
  #lastOnDemandAt = Number.NEGATIVE_INFINITY

  constructor(context: ControllerContext, lastSuccessAt: number | undefined, events: ProbingEvents) {
    this.#context = context
    this.#events = events
    this.#launch = new HelloLaunch(context.policy)
    this.tracker = new ServerTracker(context.epochs, lastSuccessAt)
  }

  get isLinkPoor(): boolean {
    return this.#launch.isLinkPoor
  }

  /**
   * A stopped round stays due and keeps its window end, so a later `run` can start it over under a
   * new number. Misses of the old round are then ignored.
   */
  enter(plan: ProbePlan): void {
    if (this.#launch.enter(plan, this.#endpoints)) this.recheck.stop()
    if (plan.mode === 'retry') this.#launch.join(plan, this.#endpoints)
  }

  /** Sends what is due by the plan. */
  run(plan: ProbePlan): void {
    // Looked up only for plans that send, because the lookup may also report a missing keypair to
    // the session.
    const key = plan.sendsHellos ? this.#keyForServer() : undefined
    if (!key) return
    if (plan.mode === 'recheck') this.#runRecheck(plan, key)
    else this.#runLanes(plan, key)
  }

  /** Somebody wants to know now how the server is; or a request has just failed. */
  probeOnDemand({ afterFailure }: { afterFailure: boolean }): void {
    const now = clock.elapsed()
    // Other calls had bytes when the last hello was lost, so one failed request is no reason to
    // ask again. An explicit demand still goes through.
    if (afterFailure && this.tracker.isLastLossHeld) return
    if (now - this.#lastOnDemandAt < onDemandPause) return
    // In the other modes hellos go out often enough.
    const plan = nextProbeMode(this.#context.facts())
    const free = this.#launch.free(this.#endpoints)
    if (plan.mode !== 'heartbeat' || free.length === 0) return
    const key = this.#keyForServer()
    if (!key) return
    // Set only when hellos really go out, so a call that sent nothing doesn't use up the pause.
    // After a burst at 5000, a call at 5800 is dropped and one at 6000 passes.
    this.#lastOnDemandAt = now
    const [first] = this.#endpoints
    // Only the first endpoint's loss counts. Otherwise one burst to three silent endpoints would
    // count as three losses, where two can already make the server unreachable.
    for (const endpoint of free) this.#hello(endpoint, key, plan, { countsLoss: endpoint === first })
  }

  /** A hello or a request has reached the server. */
  serverAnswered(epoch: Epoch, endpoint?: string): void {
    if (!this.#takesServerFacts) return
    // Only while a recheck is due, since `passed` also records the time of the pass, which decides
    // how long the next window lasts.
    if (this.recheck.due !== 'none') this.recheck.passed()
    this.#keypairWait.endRefusal()
    this.tracker.succeeded(epoch)
    const { server, stored } = this.#context
    if (endpoint !== undefined) stored.rebook(server.book?.succeeded(endpoint))
    stored.onSuccess()
    this.#events.onAnswer(epoch)
  }

  newNetwork(): void {
    this.#keypairWait.endRefusal()
    this.tracker.newNetwork()
    this.#launch.newLink()
  }

  forgetServer(): void {
    this.tracker.forget()
    this.recheck.end()
    this.#keypairWait.reset()
    this.#launch.leave()
    this.#launch.newLink()
  }

  stop(): void {
    this.#launch.stopAll()
  }

  get #endpoints(): readonly string[] {
    return this.#context.server.endpoints
  }

  get #takesServerFacts(): boolean {
    const facts = this.#context.facts()
    return isSignedIn(facts) && isBound(facts)
  }

  #keyForServer(): Credentials | undefined {
    const { session, server } = this.#context
    const coreId = server.binding?.coreId
    if (!session.state.credentials || coreId === undefined) return undefined
    const { key, isNews } = this.#keypairWait.keyFor(session.state.credentials, coreId)
    if (isNews) session.noteKeypairMissing(coreId)
    return key
  }

  #runLanes(plan: ProbePlan, key: Credentials): void {
    const { due } = this.#launch
    // A newly adopted server is asked at all its free endpoints as soon as one is due. The list
    // must be made before the loop, because the first `#hello` clears the flag.
    const endpoints = due.length > 0 && this.isFreshlyAdopted ? this.#launch.free(this.#endpoints) : due
    if (endpoints.length > 0 && this.#launch.takeReset()) this.#resetClient()
    for (const endpoint of endpoints) {
      this.#launch.launched(endpoint)
      this.#hello(endpoint, key, plan)
    }
    const { nextAt } = this.#launch
    if (nextAt !== undefined) this.#context.timer.wakeAt(nextAt)
  }

  /**
   * Works through the window in steps. After a change at 0, the run at 1000 sends the early round
   * and asks to be woken at 3000; that run sends the regular round, after which `startsAt` is
   * undefined and no wake is set. This is why `startsAt` is read anew at the end.
   */
  #runRecheck(plan: ProbePlan, key: Credentials): void {
    const { startsAt } = this.recheck
    if (startsAt === undefined) return
    if (clock.elapsed() >= startsAt) {
      // The end of one of the hellos that are out brings us here again.
      if (this.#launch.isAnyFull(plan, this.#endpoints)) return
      this.#resetClient()
      const round = this.recheck.startRound(this.#endpoints.length)
      for (const endpoint of this.#endpoints) this.#hello(endpoint, key, plan, { round })
    }
    if (this.recheck.startsAt !== undefined) this.#context.timer.wakeAt(this.recheck.startsAt)
  }

  /**
   * A failed reset is only reported; the hellos after it still go out.
   */
  #resetClient(): void {
    try {
      this.#context.transport.resetClient()
    } catch (error) {
      this.#context.addError(error)
    }
  }

  /**
   * Rounds are numbered from 1, so the default 0 means that the hello belongs to none.
   */
  #hello(
    endpoint: string,
    credentials: Credentials,
    { isAdaptive }: ProbePlan,
    { countsLoss = true, round = 0 } = {},
  ): void {
    const { epochs, transport } = this.#context
    const hello: SentHello = { endpoint, epoch: epochs.next(), credentials, round, countsLoss }
    this.isFreshlyAdopted = false
    const signal = this.#launch.open(hello, { isAdaptive })
    this.#context.call(
      () => transport.hello(endpoint, credentials, signal),
      helloFailed,
      result => this.#onHello(hello, result),
    )
  }

  #onHello(hello: SentHello, result: RawResult): void {
    const { epochs, session } = this.#context
    const { endpoint, epoch, credentials } = hello
    // The launch hears of each end, also of results that are then dropped.
    const isUsed = this.#launch.ended(hello, result, epochs.isCurrent(epoch))
    if (!didNotGo(result)) this.#keypairWait.went(credentials, session.state)
    if (!isUsed) return
    if (didNotGo(result)) return this.#onNotSent(hello)
    const { keyGeneration } = credentials
    const evidence = classify({ source: 'server', kind: 'hello', result, epoch, keyGeneration, endpoint })
    this.#judge(hello, evidence, result.serverSentBytes ?? false)
    // Must follow `#judge`, so that the verdict already includes this hello.
    if (result.refusesKeypair && this.tracker.verdict === 'unreachable')
      this.#noteUnusable(this.#keypairWait.refused(credentials, session.state))
  }

  /** It couldn't be sealed. */
  #onNotSent({ round, credentials }: SentHello): void {
    const { session } = this.#context
    // A hello that never left counts as a miss in its round, but not as a loss of the server.
    this.#countMiss(round)
    this.#noteUnusable(this.#keypairWait.notSent(credentials, session.state))
  }

  #noteUnusable(coreId: string | undefined): void {
    if (coreId !== undefined) this.#context.session.noteKeypairUnusable(coreId)
  }

  /**
   * A 404 means an incompatible server only at the first endpoint; at another it is treated as a
   * loss. Evidence of other kinds, or none, settles a running round without counting as a success
   * for the tracker.
   */
  #judge(hello: SentHello, evidence: Evidence | undefined, serverSentBytes: boolean): void {
    const { endpoint, epoch, round, countsLoss } = hello
    if (evidence?.kind === 'reached') {
      this.serverAnswered(epoch, endpoint)
      this.#launch.stopOutsideLanes()
      return
    }
    const isUnknownThere = evidence?.kind === 'contentFailure' && evidence.status === 404
    if (isUnknownThere && endpoint === this.#endpoints[0]) {
      // Something answers at the server's own address, but doesn't know what a hello is.
      if (this.#takesServerFacts) {
        this.recheck.end()
        this.tracker.incompatible()
        // It may be a stranger that has the address now.
        this.#events.onLoss(epoch)
      }
    } else if (isUnknownThere || evidence?.kind === 'transportFailure') {
      if (round === 0 && countsLoss) this.#onLoss(epoch, serverSentBytes)
      else this.#countMiss(round)
    } else if (this.recheck.isRunningRound(round)) this.recheck.passed()
  }

  /**
   * True comes only with the last miss of a regular round, so three silent endpoints give the
   * tracker one lost recheck, not three losses.
   */
  #countMiss(round: number): void {
    if (this.recheck.missedIn(round)) this.tracker.lostRecheck()
  }

  #onLoss(epoch: Epoch, serverSentBytes: boolean): void {
    // Lost before a later one arrived, it says nothing any more.
    if (epoch.sequence < this.tracker.bestSequence || !shouldProbe(this.#context.facts())) return
    this.tracker.lost(epoch, serverSentBytes)
    // Read after `lost`, so this loss is included: the first raises nothing, the second does, even
    // in the grace period while the verdict is still `failing`.
    if (this.tracker.losses >= 2) this.#events.onLoss(epoch)
  }
}
