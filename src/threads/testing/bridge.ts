/*
 * Stands in for the main thread in tests of workers that join over a named port. The constructor
 * registers an inbox under the bridge's name; a join that arrives there leaves its port behind,
 * and `tell` sends to that port. Tests steer the answer by changing `context` or `isSilent` before
 * the join comes.
 */
import { type Port, ReceivePort } from '#platform/threads/port.ts'
import { portNames } from '#platform/threads/port_names.ts'
import { initialSession } from '#src/connectivity/session/session_records.ts'
import { connectivityBridge } from '#src/connectivity/workers/connectivity_bridge_port.ts'
import type { IsolateContext } from '#src/connectivity/workers/isolate_context.ts'
import type { BridgeMessage, GateMessage } from '#src/connectivity/workers/isolate_messages.ts'
import type { CloudEndpoints } from '#src/environment/cloud_addresses.ts'

/**
 * The spread comes last and is shallow: a given `epoch` replaces the whole default one, and a key
 * given as undefined overrides its default.
 */
export const contextOf = (changes: Partial<IsolateContext> = {}): IsolateContext => ({
  outcome: 'send',
  cloud: 'send',
  session: initialSession,
  serverId: 'server',
  endpoint: 'http://home/',
  hasKeypair: true,
  keypairId: undefined,
  epoch: { network: 0, binding: 0, sequence: 0 },
  networkType: 'wifi',
  forcedOffline: false,
  imageEndpoint: 'http://home/',
  keypair: undefined,
  ...changes,
})

const endpoints = { mobileService: 'http://cloud/' } as CloudEndpoints

/** The main thread's side, which answers joins unless it is silent. */
export class Bridge {
  readonly inbox = new ReceivePort()
  readonly heard: GateMessage['kind'][] = []
  isSilent = false
  context = contextOf()
  #gate: Port | undefined

  constructor() {
    portNames.register(connectivityBridge, this.inbox.port)
    this.inbox.listen(message => {
      const { kind, port } = message as GateMessage & { port: Port }
      this.heard.push(kind)
      // Kept even when silent, so a test can still call `tell` itself later. Before a join, `tell`
      // sends nothing.
      if (kind === 'join') this.#gate = port
      if (kind === 'join' && !this.isSilent) this.tell({ kind: 'start', endpoints, context: this.context })
    })
  }

  tell(message: BridgeMessage): void {
    this.#gate?.send(message)
  }

  close(): void {
    portNames.remove(connectivityBridge)
    this.inbox.close()
  }
}
