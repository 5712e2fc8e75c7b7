import type { Port } from '#platform/threads/port.ts'
import type { Evidence } from '#src/connectivity/network/answers/evidence.ts'
import type { Credentials } from '#src/connectivity/session/session_records.ts'
import type { CloudEndpoints } from '#src/environment/cloud_addresses.ts'
import type { IsolateContext } from './isolate_context.ts'

/** From a worker's gate. `port` is where the gate is answered, and tells it from others. */
export type GateMessage =
  /** `isWorker`: the gate of a task that the phone's scheduler runs in the background. */
  | { readonly kind: 'join'; readonly port: Port; readonly isWorker: boolean }
  | { readonly kind: 'leave'; readonly port: Port }
  | { readonly kind: 'taskStarted' | 'taskEnded'; readonly port: Port; readonly task: number }
  | { readonly kind: 'taskAlive'; readonly port: Port; readonly task: number; readonly isWorker: boolean }
  /** What a call has told. */
  | {
      readonly kind: 'result'
      readonly evidence: Evidence
      readonly credentials: Credentials
      readonly userId: string | undefined
    }
  /** The session has none for the server, or the gate wasn't given its keys. */
  | { readonly kind: 'keypairMissing' | 'keypairUnusable'; readonly serverId: string }
  | { readonly kind: 'probe' }
  | { readonly kind: 'bytes'; readonly origin: string; readonly network: number; readonly binding: number }

/** To a worker's gate. */
export type BridgeMessage =
  | { readonly kind: 'start'; readonly endpoints: CloudEndpoints; readonly context: IsolateContext }
  | { readonly kind: 'context'; readonly context: IsolateContext }
  | { readonly kind: 'bridgeAlive' }
  | { readonly kind: 'closed' }
