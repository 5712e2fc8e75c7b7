/*
 * Runs in a thread of its own: it connects to the bridge through the given port, sends one request
 * over a transport made there, and closes both the gate and the connections. The arguments and the
 * result are plain data or a port, because they have to cross between threads.
 */
import { threadFunction } from '#platform/threads/codec.ts'
import type { Port } from '#platform/threads/port.ts'
import { HttpClientOwner } from '#src/connectivity/http/http_clients.ts'
import { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import { TarnHttpCloud } from '#src/connectivity/network/wire/cloud_signing.ts'
import { TarnTransport } from '#src/connectivity/network/wire/tarn_transport.ts'
import { setEnvironment } from '#src/environment/env_config.ts'
import { IsolateRequestGate } from '../workers/isolate_request_gate.ts'

/** Makes one call from another thread, over its own connections, and gives the answer's status and text. */
export const callFromWorker = threadFunction(
  import.meta.url,
  'callFromWorker',
  async (
    environment: Record<string, string>,
    bridge: Port,
    request: ConstructorParameters<typeof RequestSpec>[0],
  ) => {
    // Module state isn't shared between threads, so the environment is set here before anything
    // reads it.
    setEnvironment(environment)
    const owner = new HttpClientOwner()
    const gate = await IsolateRequestGate.connect({
      bridge,
      // The transport can be built only once the gate hands over the endpoint and the lookups.
      transportOf: ({ mobileService }, keypairOf, tellerOf) =>
        new TarnTransport({ owner, cloud: new TarnHttpCloud(), mobileService, keypairOf, tellerOf }),
    })
    // When `connect` gives no gate, nothing is sent and the result is undefined.
    const answer = await gate?.runTask(() => gate.send(new RequestSpec(request)))
    gate?.close()
    owner.close()
    return answer && { status: answer.result.status, text: Buffer.from(answer.body).toString() }
  },
)
