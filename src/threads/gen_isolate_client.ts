import { Observable } from 'rxjs'
import { withTimeout } from '#common/clock.ts'
import { reportFailure } from '#common/failures.ts'
import { callThread } from '#platform/threads/call.ts'
import type { ThreadFunction } from '#platform/threads/codec.ts'
import type { Isolate } from '#platform/threads/isolate.ts'
import { onThreadEnd } from '#platform/threads/lines.ts'
import { type Port, ReceivePort } from '#platform/threads/port.ts'
import { callWorker, castWorker, endWorker, type GenIsolate, makeWorker, stopCast } from './gen_isolate.ts'
import { threadForWorker } from './spare_threads.ts'

/** A request to a worker whose client has been terminated. */
export class IsolateTerminatedException extends Error {
  override name = 'IsolateTerminatedException'
}

type Handler<H> = H extends (...args: infer A) => infer R ? { args: A; result: R } : never
type ArgsOf<H> = Handler<H>['args']
type AnswerOf<H> = Awaited<Handler<H>['result']>
type ElementOf<H> = Handler<H>['result'] extends Observable<infer E> ? E : never

/**
 * This thread's side of a worker that runs in another. The one that starts the worker owns it; clients in other
 * threads attach to its port. Requests made before the worker is ready wait for it, in their order. When it dies, the
 * requests under way fail, and its owner starts another one for the next.
 */
export abstract class GenIsolateClient<W extends GenIsolate, Params extends unknown[] = []> {
  readonly #factory: ThreadFunction<Params, W>
  #isolate: Isolate | undefined
  #port: Port | undefined
  #ready = this.#nextReady()
  #startAgain: (() => Promise<void>) | undefined
  #isTerminated = false
  /** Milliseconds that the worker has to let go of what it holds. */
  protected readonly endLimit: number = 1000

  /** `factory` makes the worker in its thread. With the port of a running worker, the client is attached to that. */
  constructor(factory: ThreadFunction<Params, W>, isolateSendPort?: Port) {
    this.#factory = factory
    this.#port = isolateSendPort
  }

  /** Starts the worker, and resolves when it is ready. When that fails, the next request tries again. */
  start(...params: Params): Promise<void> {
    return this.#start(params)
  }

  async #start(params: Params): Promise<void> {
    this.#startAgain = undefined
    try {
      await this.startWorker(params)
    } catch (error) {
      this.#ready.reject(error)
      this.#forgetWorker(params)
      throw error
    }
  }

  protected async startWorker(params: Params): Promise<void> {
    if (this.#isTerminated) return
    const isolate = await threadForWorker(this.debugName)
    if (this.#isTerminated) return isolate.kill()
    this.#isolate = isolate
    try {
      const port = await callThread(isolate.thread, makeWorker, this.#factory.with(...params))
      onThreadEnd(isolate.thread, () => this.#forgetWorker(params))
      this.#ready.resolve(port)
    } catch (error) {
      isolate.kill()
      if (this.#isTerminated) return
      const stack = (error instanceof Error && error.stack) || ''
      throw new Error(`Isolate init failed: ${error}\n${stack}`, { cause: error })
    }
  }

  /** The running worker's address, by which other threads attach clients of their own. */
  get isolateSendPort(): Port {
    if (!this.#port) throw new Error(`${this.debugName} is not running`)
    return this.#port
  }

  get debugName(): string {
    return this.constructor.name
  }

  get isTerminated(): boolean {
    return this.#isTerminated
  }

  /**
   * Ends the client, and the worker too when this client started it. Resolves when the worker has let go of what it
   * held, or when its time for that is up.
   */
  async terminate(): Promise<void> {
    if (this.#isTerminated) return
    this.#isTerminated = true
    this.#ready.reject(new IsolateTerminatedException())
    const isolate = this.#isolate
    if (isolate && this.#port) {
      await withTimeout(callThread(isolate.thread, endWorker), this.endLimit).catch(() => isolate.kill())
    } else isolate?.kill('beforeNextEvent')
  }

  /** What the worker's method gives. */
  protected async dispatchCall<K extends keyof W & string>(
    name: K,
    ...args: ArgsOf<W[K]>
  ): Promise<AnswerOf<W[K]>> {
    return (await this.#ask(callWorker, name, args)) as AnswerOf<W[K]>
  }

  /** The elements of the observable that the worker's method gives; asks for it anew at each subscription. */
  protected dispatchCast<K extends keyof W & string>(
    name: K,
    ...args: ArgsOf<W[K]>
  ): Observable<ElementOf<W[K]>> {
    return new Observable(subscriber => {
      const elements = new ReceivePort()
      elements.listen(element => subscriber.next(element as ElementOf<W[K]>))
      let hasEnded = false
      this.#ask(castWorker, name, args, elements.port)
        .finally(() => {
          hasEnded = true
        })
        .then(
          () => subscriber.complete(),
          error => subscriber.error(error),
        )
      return () => {
        elements.close()
        if (!hasEnded) this.#ask(stopCast, elements.port.id).catch(() => {})
      }
    })
  }

  /** Has the worker's method run. A failure is logged. */
  protected dispatchMessage<K extends keyof W & string>(name: K, ...args: ArgsOf<W[K]>): void {
    if (this.#isTerminated) throw new IsolateTerminatedException()
    this.#ask(callWorker, name, args).catch(error => {
      if (!this.#isTerminated) reportFailure(error, `${this.debugName}.${name}`)
    })
  }

  async #ask<A extends unknown[], R>(work: ThreadFunction<A, R>, ...args: A): Promise<Awaited<R>> {
    if (this.#isTerminated) throw new IsolateTerminatedException()
    this.#startAgain?.().catch(() => {})
    const { thread } = this.#port ?? (await this.#ready.promise)
    return callThread(thread, work, ...args)
  }

  #forgetWorker(params: Params): void {
    this.#port = undefined
    this.#isolate = undefined
    if (this.#isTerminated) return
    this.#ready = this.#nextReady()
    this.#startAgain = () => this.#start(params)
  }

  #nextReady(): PromiseWithResolvers<Port> {
    const ready = Promise.withResolvers<Port>()
    // The port holds from the moment on when those who wait for it go ahead: nobody overtakes them.
    ready.promise.then(
      port => {
        this.#port = port
      },
      () => {},
    )
    return ready
  }
}
