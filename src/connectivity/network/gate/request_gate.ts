/*
 * Connects an `Admission` to the connection facts, the session and the transport, and hands it
 * each request along with the transport call to make. `send` and `open` share that one
 * `Admission`; `open` also checks the request beforehand and guards the body afterwards.
 */
import { map } from 'rxjs'
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import type { EpochCounter } from '#src/connectivity/network/epochs.ts'
import type { RawResponse, RawStream } from '#src/connectivity/network/raw_result.ts'
import type { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import type { Transport } from '#src/connectivity/network/transport.ts'
import { checkOpenable } from '#src/connectivity/network/wire/tarn_transport.ts'
import type { SessionCubit } from '#src/connectivity/session/session_cubit.ts'
import { Admission } from './admission.ts'
import { requestViewOf } from './request_view.ts'
import { guardedStream } from './transport_call.ts'

interface GateParts {
  readonly controller: ConnectivityCubit
  readonly session: SessionCubit
  readonly transport: Transport
  readonly epochs: EpochCounter
  readonly onRequestWaits: (isWaiting: boolean) => void
}

/**
 * The one door through which all requests of the main thread go out, to the server and to the cloud. What fails, fails
 * with a `GateException`.
 */
export class RequestGate {
  readonly #transport: Transport
  readonly #admission: Admission

  constructor({ controller, session, transport, epochs, onRequestWaits }: GateParts) {
    this.#transport = transport
    this.#admission = new Admission({
      views: {
        // Computed at each read, so a decision rests on the present facts and not on those at
        // construction.
        get state() {
          return requestViewOf(controller.state)
        },
        stream: controller.stream.pipe(map(requestViewOf)),
      },
      get session() {
        return session.state
      },
      sessionCubit: session,
      // A view's epoch has the sequence 0. Each use takes the next number from the counter and
      // keeps the view's network and binding.
      epochOf: ({ epoch }) => ({ ...epoch, sequence: epochs.next().sequence }),
      report: evidence => controller.report(evidence),
      onNoKeypair: serverId => session.noteKeypairMissing(serverId),
      onVerdictWait: onRequestWaits,
    })
  }

  send(spec: RequestSpec, signal?: AbortSignal): Promise<RawResponse> {
    return this.#admission.deliver(spec, signal, (...call) => this.#transport.send(...call))
  }

  /** For requests to the server alone. */
  async open(spec: RequestSpec, signal?: AbortSignal): Promise<RawStream> {
    // Comes before the admission, so an unfit request neither waits nor goes out. Being in an
    // async method, a throw here reaches the caller as a rejection.
    checkOpenable(spec)
    return guardedStream(
      await this.#admission.deliver(spec, signal, (...call) => this.#transport.open(...call)),
    )
  }
}
