import { type Observable, Subject } from 'rxjs'
import { withTimeout } from '#common/clock.ts'
import { Isolate } from '#platform/threads/isolate.ts'
import { type Port, ReceivePort } from '#platform/threads/port.ts'
import { ServerHosts } from '#src/connectivity/http/http_clients.ts'
import { Admission } from '#src/connectivity/network/gate/admission.ts'
import type { GateRequest } from '#src/connectivity/network/gate/gate_request.ts'
import type { RequestView } from '#src/connectivity/network/gate/request_view.ts'
import { guardedStream } from '#src/connectivity/network/gate/transport_call.ts'
import { GateClosedException } from '#src/connectivity/network/gate_exceptions.ts'
import type { RawResponse, RawStream } from '#src/connectivity/network/raw_result.ts'
import type { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import type { Transport } from '#src/connectivity/network/transport.ts'
import type { BytesTeller } from '#src/connectivity/network/wire/endpoint_bytes.ts'
import type { KeypairLookup } from '#src/connectivity/network/wire/sealing.ts'
import { checkOpenable } from '#src/connectivity/network/wire/tarn_transport.ts'
import type { KeypairResponse } from '#src/connectivity/session/cloud_keys.ts'
import type { CloudEndpoints } from '#src/environment/cloud_addresses.ts'
import { Logger } from '#src/logging/logger.ts'
import { IsolateAliveCheck } from './alive_check.ts'
import type { IsolateContext } from './isolate_context.ts'
import type { BridgeMessage, GateMessage } from './isolate_messages.ts'

const startLimit = 10_000

const logger = Logger.named('Connectivity.isolateGate')

interface GateOptions {
  /** Of the main thread. */
  readonly bridge: Port
  /** Makes this worker's own calls. */
  readonly transportOf: (
    endpoints: CloudEndpoints,
    keypairOf: KeypairLookup,
    tellerOf: (origin: string) => BytesTeller,
  ) => Transport
  /** This thread is a task that the phone's scheduler runs in the background. */
  readonly isWorker?: boolean
}

/** By the bridge's port: whose farewell the bridge gets when this thread ends. There is one for each. */
const exitOwners = new Map<number, IsolateRequestGate>()

/** A worker's door to the server and to the cloud. It follows the main thread's word, and reports back what it learns. */
export class IsolateRequestGate {
  readonly #options: GateOptions
  readonly #inbox = new ReceivePort()
  readonly #started = Promise.withResolvers<void>()
  readonly #contexts = new Subject<IsolateContext>()
  readonly #admission: Admission
  readonly #alive: IsolateAliveCheck
  /** All that came for the present server, since late answers may be sealed with an older one. */
  readonly #keypairs = new Map<string, KeypairResponse>()
  readonly #toldMissing = new WeakSet<GateRequest>()
  #toldUnusable: string | undefined
  #transport: Transport | undefined
  #endpoints: CloudEndpoints | undefined
  #context: IsolateContext | undefined
  #lastTask = -1
  #isEnded = false
  #bridgeLost = false

  /** None when the bridge doesn't answer. */
  static async connect(options: GateOptions): Promise<IsolateRequestGate | undefined> {
    const gate = new IsolateRequestGate(options)
    try {
      await withTimeout(gate.#started.promise, startLimit)
      return gate
    } catch {
      gate.close()
      return undefined
    }
  }

  private constructor(options: GateOptions) {
    const { bridge, isWorker = false } = options
    const { port } = this.#inbox
    this.#options = options
    this.#admission = new Admission(this.#host())
    this.#alive = new IsolateAliveCheck({
      onAlive: task => this.#send({ kind: 'taskAlive', port, task, isWorker }),
      onLost: () => this.#onBridgeLost(),
    })
    Isolate.current.sendOnExit(bridge, { kind: 'leave', port } satisfies GateMessage)
    exitOwners.set(bridge.id, this)
    this.#inbox.listen(message => this.#receive(message as BridgeMessage))
    this.#send({ kind: 'join', port, isWorker })
  }

  get endpoints(): CloudEndpoints | undefined {
    return this.#endpoints
  }

  get context(): IsolateContext | undefined {
    return this.#context
  }

  /** Each new one at once; completes when the gate has ended. */
  get contexts(): Observable<IsolateContext> {
    return this.#contexts
  }

  /** It has ended because the bridge answered no more: another gate may do better. */
  get bridgeLost(): boolean {
    return this.#bridgeLost
  }

  async send(spec: RequestSpec, signal?: AbortSignal): Promise<RawResponse> {
    checkForWorker(spec)
    return this.#admission.deliver(spec, signal, (...call) => this.#openTransport.send(...call))
  }

  /** For requests to the server alone. */
  async open(spec: RequestSpec, signal?: AbortSignal): Promise<RawStream> {
    checkForWorker(spec)
    checkOpenable(spec)
    return guardedStream(
      await this.#admission.deliver(spec, signal, (...call) => this.#openTransport.open(...call)),
    )
  }

  readonly keypairOf: KeypairLookup = keypairId => this.#keypairs.get(keypairId)

  probeNow(): void {
    if (!this.#isEnded) this.#send({ kind: 'probe' })
  }

  /** While the body runs, the main thread knows that something is going on in the background. */
  async runTask<T>(body: () => Promise<T>): Promise<T> {
    if (this.#isEnded) return body()
    const task = ++this.#lastTask
    const { port } = this.#inbox
    this.#send({ kind: 'taskStarted', port, task })
    this.#alive.start(task)
    try {
      return await body()
    } finally {
      this.#alive.end(task)
      this.#send({ kind: 'taskEnded', port, task })
    }
  }

  close(): void {
    if (this.#isEnded) return
    const { bridge } = this.#options
    if (exitOwners.get(bridge.id) === this) {
      exitOwners.delete(bridge.id)
      Isolate.current.cancelSendOnExit(bridge)
    }
    this.#send({ kind: 'leave', port: this.#inbox.port })
    this.#end()
  }

  #host() {
    const current = (): IsolateContext => {
      if (this.#isEnded) throw new GateClosedException()
      if (!this.#context) throw new Error('a request before the first context')
      return this.#context
    }
    // A call that is under way may still end well when the gate has ended.
    const latest = () => this.#context ?? current()
    return {
      views: {
        get state() {
          return current()
        },
        stream: this.#contexts,
      },
      get session() {
        return latest().session
      },
      epochOf: ({ epoch }: RequestView) => epoch,
      report: (evidence, { credentials, view }) =>
        this.#send({ kind: 'result', evidence, credentials, userId: view.session.account?.userId }),
      onNoKeypair: (serverId, view, request) => this.#tellNoKeypair(serverId, view, request),
    } satisfies ConstructorParameters<typeof Admission>[0]
  }

  get #openTransport(): Transport {
    if (!this.#transport) throw new GateClosedException()
    return this.#transport
  }

  #send(message: GateMessage): void {
    this.#options.bridge.send(message)
  }

  #receive(message: BridgeMessage): void {
    this.#alive.hear()
    if (message.kind === 'start') {
      const { endpoints, context } = message
      this.#endpoints = endpoints
      this.#transport = this.#options.transportOf(endpoints, this.keypairOf, origin => this.#tellerOf(origin))
      this.#take(context)
      this.#started.resolve()
    } else if (message.kind === 'context') {
      this.#take(message.context)
    } else if (message.kind === 'closed') {
      this.#end()
    }
  }

  #take(context: IsolateContext): void {
    if (this.#isEnded) return
    const { serverId, keypair, endpoint, imageEndpoint, epoch } = context
    const before = this.#context
    if (serverId !== before?.serverId) {
      this.#keypairs.clear()
      ServerHosts.forget()
    }
    // Connections over the old network may look alive for long.
    if (before && epoch.network !== before.epoch.network) this.#transport?.resetClient()
    if (keypair) this.#keypairs.set(keypair.keypairId, keypair)
    for (const address of [endpoint, imageEndpoint]) if (address !== undefined) ServerHosts.note(address)
    this.#context = context
    this.#contexts.next(context)
  }

  /** Names the session's keypair once when its keys are missing here, and each request once when there is none at all. */
  #tellNoKeypair(serverId: string, { keypairId }: RequestView, request: GateRequest): void {
    if (keypairId !== undefined) {
      if (keypairId !== this.#toldUnusable) this.#send({ kind: 'keypairUnusable', serverId })
      this.#toldUnusable = keypairId
    } else if (!this.#toldMissing.has(request)) {
      this.#toldMissing.add(request)
      this.#send({ kind: 'keypairMissing', serverId })
    }
  }

  #tellerOf(origin: string): BytesTeller {
    const epochs = () => {
      const { network, binding } = this.#context?.epoch ?? {}
      return { network, binding }
    }
    const { network, binding } = epochs()
    return () => {
      const now = epochs()
      const isCurrent = !this.#isEnded && now.network === network && now.binding === binding
      if (!isCurrent || network === undefined || binding === undefined) return false
      this.#send({ kind: 'bytes', origin, network, binding })
      return true
    }
  }

  #onBridgeLost(): void {
    logger.warning('the bridge gave no reply to an alive message: gate closed')
    this.#bridgeLost = true
    this.close()
  }

  #end(): void {
    if (this.#isEnded) return
    this.#isEnded = true
    this.#alive.stop()
    this.#inbox.close()
    this.#contexts.complete()
    this.#started.reject(new GateClosedException())
    // Nobody may be waiting for the start any more.
    this.#started.promise.catch(() => {})
  }
}

/** The main thread decides what a refusal means, and hears of all that is worth hearing. */
function checkForWorker({ refusalIsAnswer, reportsEvidence }: RequestSpec): void {
  if (refusalIsAnswer) throw new TypeError('spec: a refusal that is an answer needs the main gate')
  if (!reportsEvidence) throw new TypeError('spec: a request that reports no evidence needs the main gate')
}
