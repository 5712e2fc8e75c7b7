/*
 * Keeps one connectivity root over starts that may fail, and lets callers wait for it. A start
 * settles in #onStarted or #onFailed, which announce the outcome on #outcomes, where the waits
 * listen. After a failure nothing happens until retry, called directly or by act or waitForRoot,
 * releases the old parts, builds new ones and begins again. Actions are kept while the controller
 * is closed and run on the next start. stop ends the waiting and restarting but leaves a running
 * root alone; close ends that as well.
 */
import { Subject } from 'rxjs'
import { type ValueListenable, ValueNotifier } from '#common/change_notifier.ts'
import { clock, TimeoutError } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import { ResponseAbortedException } from '#src/connectivity/network/gate_exceptions.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Logger } from '#src/logging/logger.ts'
import type { ConnectivityParts } from './connectivity_parts.ts'
import type { ConnectivityRoot } from './connectivity_root.ts'
import { ConnectivityRootStart, type StartReads } from './connectivity_root_start.ts'

const logger = Logger.named('Connectivity.start')

type Action = (controller: ConnectivityCubit) => void
type Outcome = { readonly root: ConnectivityRoot } | 'failed'

export interface RootWait {
  /** Milliseconds; none: as long as it takes. */
  readonly limit?: number | undefined
  /** The failure of a wait that comes to nothing. */
  readonly atLimit?: () => Error
  readonly signal?: AbortSignal | undefined
  /** A start that fails ends the wait. */
  readonly endsAtFailure?: boolean
  /** Starts anew first if the last start has failed. */
  readonly startAgain?: boolean
}

const noRoot = () => new TimeoutError('no root within the limit')

/**
 * Follows the starts of the connectivity. One that has failed is followed by the next as soon as somebody needs it, with
 * parts of its own; what was to be done meanwhile is done on that.
 */
export class RootStarts {
  /** The latest. */
  readonly current: ValueNotifier<ConnectivityRootStart>
  readonly controller: ValueListenable<ConnectivityCubit>
  readonly #rebuildParts: () => Promise<ConnectivityParts>
  readonly #outcomes = new Subject<Outcome>()
  #parts: ConnectivityParts
  /**
   * Compared with #parts, so that one set of parts is not released twice.
   */
  #releasedParts: ConnectivityParts | undefined
  /** The first that has started stays. */
  #root: ConnectivityRoot | undefined
  #hasFailed = false
  #isStopped = false
  #reads: StartReads | undefined
  #kept: Action[] = []

  constructor(parts: ConnectivityParts, rebuildParts: () => Promise<ConnectivityParts>) {
    const start = new ConnectivityRootStart(parts)
    this.#parts = parts
    this.#rebuildParts = rebuildParts
    this.current = new ValueNotifier(start)
    this.controller = controllerOf(this.current)
    this.#follow(start)
  }

  /** Of the latest start. */
  get parts(): ConnectivityParts {
    return this.#parts
  }

  get root(): ConnectivityRoot | undefined {
    return this.#root
  }

  /**
   * True also while a start is still running, not just after a failed one.
   */
  get isRestartPending(): boolean {
    return !this.#root && !this.#isStopped
  }

  get isStopped(): boolean {
    return this.#isStopped
  }

  waitForRoot({
    limit,
    atLimit = noRoot,
    signal,
    endsAtFailure = false,
    startAgain = false,
  }: RootWait = {}): Promise<ConnectivityRoot> {
    // Comes first because it clears #hasFailed; otherwise a wait with endsAtFailure would be
    // refused for the old failure before the new start had its chance.
    if (startAgain) this.retry()
    if (this.#root) return Promise.resolve(this.#root)
    if (endsAtFailure && this.#hasFailed) return Promise.reject(atLimit())
    if (signal?.aborted) return Promise.reject(new ResponseAbortedException())
    // The first of outcome, abort, limit and stop settles the promise; later calls change nothing,
    // and finally takes away the listeners and the timer.
    const { promise, resolve, reject } = Promise.withResolvers<ConnectivityRoot>()
    const onAbort = () => reject(new ResponseAbortedException())
    signal?.addEventListener('abort', onAbort)
    const timer = limit === undefined ? undefined : clock.after(limit, () => reject(atLimit()))
    const outcomes = this.#outcomes.subscribe({
      next: outcome => {
        if (outcome !== 'failed') resolve(outcome.root)
        else if (endsAtFailure) reject(atLimit())
      },
      complete: () => {
        // Whoever waits without an end waits for the next run of the application.
        if (limit !== undefined || signal || endsAtFailure) reject(atLimit())
      },
    })
    return promise.finally(() => {
      signal?.removeEventListener('abort', onAbort)
      timer?.cancel()
      outcomes.unsubscribe()
    })
  }

  retry(): void {
    if (!this.#hasFailed || this.#isStopped) return
    // Cleared before the restart runs, so several callers in a row set off one start between them.
    this.#hasFailed = false
    unawaited(this.#restart(), 'starting the connectivity again')
  }

  act(action: Action): void {
    const controller = this.controller.value
    if (!controller.isClosed) return action(controller)
    if (this.#isStopped) return logger.info('an action after the stop goes nowhere')
    // A closed controller can't take the action, so it waits its turn in the order of the calls;
    // retry does nothing if a restart is already under way.
    this.#kept.push(action)
    this.retry()
  }

  /** Shows them now and at each later start, until the start knows better. */
  showStartReads(reads: StartReads): void {
    this.#reads = reads
    this.current.value.showStartReads(reads)
  }

  /** Resolves when the bound server is no longer stored. */
  unpair(): Promise<void> {
    const controller = this.controller.value
    if (!controller.isClosed) {
      controller.unpair()
      return controller.storeWritten
    }
    const { bindingWriter } = this.#parts.dependencies
    // No open controller is there to do it, so the store is cleared directly; the next start is
    // told as well, through act.
    bindingWriter.clearBinding(error =>
      logger.warning(`the stored binding is not cleared: ${errorNameOf(error)}`),
    )
    const { written } = bindingWriter
    this.act(next => next.unpair())
    return written
  }

  /** No more starts; nobody waits any longer. */
  stop(): void {
    this.#isStopped = true
    this.#kept = []
    this.#outcomes.complete()
    // Parts of a start still under way are not released here: #onStarted, #onFailed or #restart
    // sees to them on finding #isStopped.
    if (this.#hasFailed) this.#release()
  }

  close(): void {
    this.stop()
    this.#root?.close()
  }

  #follow({ started }: ConnectivityRootStart): void {
    started.then(
      root => this.#onStarted(root),
      error => this.#onFailed(error),
    )
  }

  #onStarted(root: ConnectivityRoot): void {
    if (this.#isStopped) return root.close()
    this.#root = root
    this.#outcomes.next({ root })
  }

  #onFailed(error: unknown): void {
    logger.warning(`the root did not start: ${errorNameOf(error)}`)
    this.#hasFailed = true
    if (this.#isStopped) this.#release()
    else this.#outcomes.next('failed')
  }

  async #restart(): Promise<void> {
    this.#release()
    try {
      // If this fails, #parts still holds the released set, and #onFailed makes another retry
      // possible.
      this.#parts = await this.#rebuildParts()
      // stop came during the rebuilding, so the new parts are given back unused.
      if (this.#isStopped) return this.#release()
      this.#begin()
    } catch (error) {
      this.#onFailed(error)
    }
  }

  #begin(): void {
    const start = new ConnectivityRootStart(this.#parts)
    if (this.#reads) start.showStartReads(this.#reads)
    // splice empties the list first, and an action that throws doesn't keep the others from
    // running.
    for (const action of this.#kept.splice(0)) {
      try {
        action(start.controller)
      } catch (error) {
        logger.warning(`an action at a failed start failed: ${errorNameOf(error)}`)
      }
    }
    // Shown only now, so that listeners find a controller that has already been given the reads
    // and the kept actions.
    this.current.value = start
    this.#follow(start)
  }

  #release(): void {
    if (this.#parts === this.#releasedParts) return
    this.#releasedParts = this.#parts
    try {
      this.#parts.release()
    } catch (error) {
      logger.warning(`the parts did not release: ${errorNameOf(error)}`)
    }
  }
}

/**
 * A live view: a listener is put on `current` itself and so hears of a new start, and value then
 * gives the controller of that start.
 */
const controllerOf = (
  current: ValueListenable<ConnectivityRootStart>,
): ValueListenable<ConnectivityCubit> => ({
  get version() {
    return current.version
  },
  get value() {
    return current.value.controller
  },
  addListener: listener => current.addListener(listener),
  removeListener: listener => current.removeListener(listener),
})
