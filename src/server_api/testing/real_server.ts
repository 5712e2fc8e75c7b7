/*
 * Signs a test phone in to the development server and builds the request and page services on its
 * transport. One ticket, with the credentials of that sign-in and the first cloud endpoint, goes
 * with every call, so the sign-in has to come first.
 */
import type { DevServer } from '#dev_server/start.ts'
import {
  type Answer,
  guardedStream,
  runCall,
  type TransportCall,
} from '#src/connectivity/network/gate/transport_call.ts'
import type { RequestSpec } from '#src/connectivity/network/request_spec.ts'
import { PageStream } from '#src/connectivity/services/page_stream.ts'
import { ServerRequests } from '#src/connectivity/services/server_requests.ts'
import { credentialsOf, signIn, startPhone } from '#src/connectivity/testing/real_cloud.ts'
import { cloudEndpoints } from '#src/environment/cloud_addresses.ts'

/** Asks the development server's music server over real sockets, without waiting at any gate. */
export async function askRealServer(server: DevServer) {
  const phone = startPhone()
  const { transport, vault } = phone
  const credentials = credentialsOf(await signIn(server, phone))
  const [endpoint] = server.cloud.addresses.endpoints
  const ticket = { credentials, endpoint, view: undefined as never }
  // Binds a transport call to the ticket, which leaves the `(spec, signal)` shape that
  // `ServerRequests` is given.
  const calling =
    <A extends Answer>(call: TransportCall<A>) =>
    (spec: RequestSpec, signal?: AbortSignal) =>
      runCall(call, spec, ticket, signal)
  // Wrapped in an arrow function so that `send` keeps `transport` as its `this`.
  const send = calling((...call) => transport.send(...call))
  const open = calling((...call) => transport.open(...call))
  const requests = new ServerRequests(
    () => {},
    async (spec, signal) => guardedStream(await open(spec, signal)),
    send,
  )
  const pages = new PageStream({ requests, keypairOf: vault.byId, serverId: () => server.musicServer.coreId })
  return {
    requests,
    pages,
    serverId: server.musicServer.coreId,
    cloudEndpoints: cloudEndpoints(),
    /** To the cloud. */
    send,
  }
}
