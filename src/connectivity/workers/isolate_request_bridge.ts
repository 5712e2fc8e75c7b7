/*
 * Keeps the workers' gates in step with the main thread and feeds what they report back into it. A
 * gate joins through the inbox, gets a 'start' with the current context, and from then on a
 * 'context' whenever the facts yield a different one. Its tasks are kept alive by messages: each
 * has a timer, and a gate with a silent task loses its tasks and hears no more changes until it
 * speaks again. Results, missing keypairs, probes and byte counts go the other way, to the
 * session, the controller and the callbacks.
 */
import type { Subscription } from 'rxjs'
import { clock, type Timer } from '#common/clock.ts'
import { isEqual } from '#common/equality.ts'
import type { Port, ReceivePort } from '#platform/threads/port.ts'
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import type { EpochCounter } from '#src/connectivity/network/epochs.ts'
import { refusedGeneration } from '#src/connectivity/network/gate/key_outcome.ts'
import type { KeypairLookup } from '#src/connectivity/network/wire/sealing.ts'
import type { SessionCubit } from '#src/connectivity/session/session_cubit.ts'
import type { CloudEndpoints } from '#src/environment/cloud_addresses.ts'
import { Logger } from '#src/logging/logger.ts'
import { type IsolateContext, isolateContextOf } from './isolate_context.ts'
import type { BridgeMessage, GateMessage } from './isolate_messages.ts'

/**
 * Counted per task from its last 'taskStarted' or 'taskAlive'.
 */
const silenceMs = 90_000

const logger = Logger.named('Connectivity.bridge')

interface BridgeParts {
  readonly endpoints: CloudEndpoints
  readonly epochs: EpochCounter
  readonly controller: ConnectivityCubit
  readonly session: SessionCubit
  /** Where the gates of workers speak. Whoever has made it closes it. */
  readonly inbox: ReceivePort
  readonly keypairOf: KeypairLookup
  readonly noteIsolateBytes: (origin: string) => void
  /**
   * Called only when the answer flips: with two tasks running, true once at the first and false
   * once after the last.
   */
  readonly onBackgroundTask: (isRunning: boolean) => void
}

interface Member {
  readonly port: Port
  /**
   * Can turn true later, when a gate that had fallen silent speaks again as a worker's.
   */
  isWorker: boolean
  /** Hears of changes. One whose task fell silent doesn't, until it speaks again. */
  isServed: boolean
  /** Each with the end of its patience. */
  readonly tasks: Map<number, Timer>
}

/** Tells workers all that they need to make their own calls, and learns from what they report. */
export class IsolateRequestBridge {
  readonly #parts: BridgeParts
  /** By their ports' ids. */
  readonly #members = new Map<number, Member>()
  readonly #subscriptions: Subscription[]
  #context: IsolateContext
  #sequence: number
  #isTaskRunning = false

  constructor(parts: BridgeParts) {
    const { controller, epochs, keypairOf, inbox } = parts
    this.#parts = parts
    // Context and sequence are set before the inbox is subscribed to, because a 'join' is answered
    // with both.
    this.#context = isolateContextOf(controller.state, keypairOf)
    this.#sequence = epochs.next().sequence
    this.#subscriptions = [
      inbox.messages.subscribe(message => this.#receive(message as GateMessage)),
      controller.stream.subscribe(facts => this.#take(isolateContextOf(facts, keypairOf))),
    ]
  }

  /** Ends what the phone's scheduler runs in the background. */
  endWorkerTasks(): void {
    for (const member of [...this.#members.values()].filter(({ isWorker }) => isWorker)) {
      // Sent before the member is forgotten. Should the gate start another task later, it is no
      // longer known and gets 'closed' again.
      this.#send(member.port, { kind: 'closed' })
      this.#remove(member)
    }
  }

  close(): void {
    for (const subscription of this.#subscriptions) subscription.unsubscribe()
    for (const { port, isServed, tasks } of this.#members.values()) {
      if (isServed) this.#send(port, { kind: 'closed' })
      for (const timer of tasks.values()) timer.cancel()
    }
    this.#members.clear()
  }

  #send(port: Port, message: BridgeMessage): void {
    port.send(message)
  }

  get #stampedContext(): IsolateContext {
    // The sequence is the bridge's own, not the one in the facts' epoch. A gate that joins between
    // two changes gets the same number as those already served.
    return { ...this.#context, epoch: { ...this.#context.epoch, sequence: this.#sequence } }
  }

  #take(context: IsolateContext): void {
    // An equal context uses up no sequence and wakes no worker.
    if (isEqual(context, this.#context)) return
    this.#context = context
    this.#sequence = this.#parts.epochs.next().sequence
    const message = { kind: 'context', context: this.#stampedContext } as const
    for (const { port, isServed } of this.#members.values()) if (isServed) this.#send(port, message)
  }

  #receive(message: GateMessage): void {
    const { session, controller } = this.#parts
    switch (message.kind) {
      case 'join':
        return this.#join(message.port, message.isWorker)
      case 'leave':
        return this.#remove(this.#members.get(message.port.id))
      case 'taskStarted':
        // A gate that isn't known is told so when it starts a task. Its 'taskAlive', by contrast,
        // stays without an answer, and its 'taskEnded' is ignored.
        if (!this.#keepTask(message.port, message.task)) this.#send(message.port, { kind: 'closed' })
        return
      case 'taskAlive':
        if (this.#keepTask(message.port, message.task, message.isWorker))
          this.#send(message.port, { kind: 'bridgeAlive' })
        return
      case 'taskEnded':
        return this.#endTask(this.#members.get(message.port.id), message.task)
      case 'result':
        return this.#learn(message)
      case 'keypairMissing':
        return session.noteKeypairMissing(message.serverId)
      case 'keypairUnusable':
        return session.noteKeypairUnusable(message.serverId)
      case 'probe':
        return controller.probeAfterFailure()
      case 'bytes':
        return this.#noteBytes(message)
    }
  }

  #join(port: Port, isWorker: boolean): void {
    this.#members.set(port.id, { port, isWorker, isServed: true, tasks: new Map() })
    // Goes out in the same step as the gate is entered, so no change can fall between the two.
    this.#send(port, { kind: 'start', endpoints: this.#parts.endpoints, context: this.#stampedContext })
  }

  /** False for a gate that isn't known. */
  #keepTask(port: Port, task: number, isWorker = false): boolean {
    const member = this.#members.get(port.id)
    if (!member) return false
    // Must come before `#serveAgain`, which sets `isServed` and would make this condition false.
    // 'taskStarted' brings no flag and so changes nothing here.
    if (!member.isServed) member.isWorker ||= isWorker
    this.#serveAgain(member)
    // The old timer has to go, or it would end a task that has spoken since. Started at 0 and
    // alive at 60 seconds, a task has until 150 seconds.
    member.tasks.get(task)?.cancel()
    member.tasks.set(
      task,
      clock.after(silenceMs, () => this.#onSilence(member)),
    )
    this.#tellTasks()
    return true
  }

  /** Its next task may wait for the server before it starts: the gate must hear of that without another word. */
  #endTask(member: Member | undefined, task: number): void {
    if (!member) return
    this.#serveAgain(member)
    member.tasks.get(task)?.cancel()
    member.tasks.delete(task)
    this.#tellTasks()
  }

  #serveAgain(member: Member): void {
    if (member.isServed) return
    member.isServed = true
    // It may have missed some.
    this.#send(member.port, { kind: 'context', context: this.#stampedContext })
  }

  #onSilence(member: Member): void {
    const who = member.isWorker ? 'the background task of the scheduler' : 'a background isolate'
    logger.warning(`a task of ${who} sent no alive message in time, so its tasks end`)
    // The member stays in the map, so a later message can bring it back. Until then `#take` passes
    // it over.
    member.isServed = false
    // One silent task ends all tasks of its gate. Those that still run are entered again with
    // their next 'taskAlive'.
    this.#endTasks(member)
  }

  #remove(member: Member | undefined): void {
    if (!member) return
    // Deleted first, so that `#tellTasks` counts only the gates that remain.
    this.#members.delete(member.port.id)
    this.#endTasks(member)
  }

  #endTasks({ tasks }: Member): void {
    for (const timer of tasks.values()) timer.cancel()
    tasks.clear()
    this.#tellTasks()
  }

  #tellTasks(): void {
    // Looks at the tasks of all gates together: one that ends in one worker changes nothing while
    // another worker still has one.
    const isRunning = [...this.#members.values()].some(({ tasks }) => tasks.size > 0)
    if (isRunning === this.#isTaskRunning) return
    this.#isTaskRunning = isRunning
    this.#parts.onBackgroundTask(isRunning)
  }

  #learn({ evidence, credentials, userId }: GateMessage & { kind: 'result' }): void {
    const { session, controller } = this.#parts
    // A result may arrive after the account has changed, and then nothing of it is used. Undefined
    // on both sides counts as the same account.
    if (userId !== session.state.account?.userId) return
    controller.report(evidence)
    // All other evidence concerns the controller alone; only a refusal also reaches the session.
    if (evidence.kind !== 'authRefused') return
    const { source } = evidence
    // Takes both the credentials that the call went out with and those held now, as the session
    // may have moved on while the message travelled.
    session.noteRefused(source, refusedGeneration(source, credentials, session.state.credentials))
  }

  #noteBytes({ origin, network, binding }: GateMessage & { kind: 'bytes' }): void {
    const { epochs, noteIsolateBytes } = this.#parts
    // Bytes from an earlier network or binding say nothing about the present one and are dropped.
    // The message carries no sequence, so 0 only fills the field.
    if (!epochs.isCurrent({ network, binding, sequence: 0 })) return
    logger.fine('a background isolate got bytes of the server')
    noteIsolateBytes(origin)
  }
}
