/*
 * Answers questions about connectivity inside a worker from the context that the main thread last
 * sent, and passes requests on to the worker's gate. The getters and the change streams share the
 * same small selectors, so a value and its stream can't disagree on how it is derived. Everything
 * goes through `CurrentGate`, which swaps gates when the bridge is joined again, so a reader stays
 * usable across a rejoin. The gate must have received a context before a getter is read or a
 * stream is subscribed to.
 */
import { defer, distinctUntilChanged, map, type Observable, skip, startWith } from 'rxjs'
import type { RequestOutcome } from '#src/connectivity/network/answers/request_answers.ts'
import {
  type ConnectivityStatus,
  connectivityStatusFor,
} from '#src/connectivity/network/answers/screen_answer.ts'
import type { RawResponse } from '#src/connectivity/network/raw_result.ts'
import type { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import {
  type ConnectivityReader,
  type ConnectivityType,
  connectivityTypeOf,
} from '#src/connectivity/port/connectivity_reader.ts'
import { imageUrlUnder } from '#src/connectivity/port/server_addresses.ts'
import type { SessionAccount } from '#src/connectivity/session/session_records.ts'
import type { CloudEndpoints } from '#src/environment/cloud_addresses.ts'
import { PageStream } from '../services/page_stream.ts'
import { ServerRequests } from '../services/server_requests.ts'
import type { CurrentGate } from './current_gate.ts'
import type { IsolateContext } from './isolate_context.ts'

/**
 * Says nothing of the server: on 'cellular' with the outcome 'awaitProbe' this is true, while the
 * status is 'serverUnavailable'.
 */
const isOnlineAt = ({ networkType, forcedOffline }: IsolateContext) =>
  networkType !== 'none' && !forcedOffline
const statusAt = ({ outcome }: IsolateContext) => connectivityStatusFor(outcome)
const networkTypeAt = ({ networkType }: IsolateContext) => connectivityTypeOf(networkType)
const cloudAt = ({ cloud }: IsolateContext) => cloud

/** What code in a worker knows of connectivity, and asks the server and the cloud with: as the main thread last said. */
export class IsolateConnectivityReader implements ConnectivityReader {
  readonly #current: CurrentGate
  readonly statusChanges: Observable<ConnectivityStatus>
  readonly networkChanges: Observable<ConnectivityType>
  readonly onlineChanges: Observable<boolean>
  readonly cloudChanges: Observable<RequestOutcome>
  readonly requests: ServerRequests
  readonly pages: PageStream

  constructor(current: CurrentGate) {
    this.#current = current
    // These functions look up `current.gate` at each call. A gate taken out here once would be the
    // lost one after a rejoin.
    this.requests = new ServerRequests(
      () => current.gate.probeNow(),
      (spec, signal) => current.gate.open(spec, signal),
      (spec, signal) => this.send(spec, signal),
    )
    this.pages = new PageStream({
      requests: this.requests,
      keypairOf: keypairId => current.gate.keypairOf(keypairId),
      // Unlike the getters, this gives undefined instead of throwing while the gate has no
      // context.
      serverId: () => current.gate.context?.serverId,
    })
    // Nothing is read or subscribed to yet; that waits for the first listener.
    this.statusChanges = this.#changesOf(statusAt)
    this.networkChanges = this.#changesOf(networkTypeAt)
    this.onlineChanges = this.#changesOf(isOnlineAt)
    this.cloudChanges = this.#changesOf(cloudAt)
  }

  get status(): ConnectivityStatus {
    return statusAt(this.#context)
  }

  /** What becomes of a request to the cloud now. */
  get cloud(): RequestOutcome {
    return cloudAt(this.#context)
  }

  get isOnline(): boolean {
    return isOnlineAt(this.#context)
  }

  get networkType(): ConnectivityType {
    return networkTypeAt(this.#context)
  }

  get endpoint(): string | undefined {
    return this.#context.endpoint
  }

  /**
   * Of the account only the `userId` is filled in, as the context leaves out the email and the
   * names.
   */
  get account(): SessionAccount | undefined {
    return this.#context.session.account
  }

  /** The bound server. */
  get serverId(): string | undefined {
    return this.#context.serverId
  }

  get cacheScope(): string | undefined {
    return this.serverId
  }

  imageUrlOf(address: string): string | undefined {
    return imageUrlUnder(address, this.#context.imageEndpoint)
  }

  /** Where the maker's services are. */
  get cloudEndpoints(): CloudEndpoints | undefined {
    return this.#current.gate.endpoints
  }

  /** Any request, also to the cloud. */
  send(spec: RequestSpec, signal?: AbortSignal): Promise<RawResponse> {
    return this.#current.gate.send(spec, signal)
  }

  get #context(): IsolateContext {
    // Read afresh each time and never kept, since both the gate and its context are replaced.
    const { context } = this.#current.gate
    if (!context) throw new Error('the gate of the isolate did not start')
    return context
  }

  /** Compares with what holds when somebody begins to listen. */
  #changesOf<V>(select: (context: IsolateContext) => V): Observable<V> {
    // `defer` reads the starting value for each listener at the moment it subscribes. That value
    // goes in first for `distinctUntilChanged` to compare with, and `skip(1)` takes it out again:
    // one who subscribes on wifi and then gets the contexts cellular, cellular, wifi hears
    // 'mobile' and 'wifi'. The stream completes with the contexts, which a lost bridge doesn't
    // end.
    return defer(() =>
      this.#current.contexts.pipe(
        map(select),
        startWith(select(this.#context)),
        distinctUntilChanged(),
        skip(1),
      ),
    )
  }
}
