/*
 * Passes requests to the gate of the connectivity root once there is one. send and open both go
 * through #gateFor, which turns the spec of a request into the terms of its wait on RootStarts,
 * and then hand the same spec and signal to the gate.
 */
import type { RequestGate } from '#src/connectivity/network/gate/request_gate.ts'
import {
  CloudUnreachableException,
  ServerUnreachableException,
} from '#src/connectivity/network/gate_exceptions.ts'
import type { RawResponse, RawStream } from '#src/connectivity/network/raw_result.ts'
import type { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import type { RootStarts } from './root_starts.ts'

const usualLimit = 10_000

/** The request gate for all who don't know whether the connectivity has started: their requests wait until it has. */
export class LateGate {
  readonly #starts: Pick<RootStarts, 'waitForRoot'>

  constructor(starts: Pick<RootStarts, 'waitForRoot'>) {
    this.#starts = starts
  }

  readonly send = async (spec: RequestSpec, signal?: AbortSignal): Promise<RawResponse> =>
    (await this.#gateFor(spec, signal)).send(spec, signal)

  readonly open = async (spec: RequestSpec, signal?: AbortSignal): Promise<RawStream> =>
    (await this.#gateFor(spec, signal)).open(spec, signal)

  async #gateFor(
    { holdsWithNoLimit, source, timeout = usualLimit }: RequestSpec,
    signal: AbortSignal | undefined,
  ): Promise<RequestGate> {
    // A request that holds with no limit sets off a new start after a failed one and ends if that
    // fails too; the others wait through failures, for 10,000 ms unless their spec says otherwise.
    const { gate } = await this.#starts.waitForRoot({
      limit: holdsWithNoLimit ? undefined : timeout,
      startAgain: holdsWithNoLimit,
      endsAtFailure: holdsWithNoLimit,
      signal,
      atLimit: () =>
        source === 'cloud' ? new CloudUnreachableException() : new ServerUnreachableException(),
    })
    return gate
  }
}
