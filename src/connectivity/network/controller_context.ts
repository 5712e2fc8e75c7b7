import type { SessionCubit } from '#src/connectivity/session/session_cubit.ts'
import type { ControllerTimer } from '#src/connectivity/timing/controller_timer.ts'
import type { RetryPolicy } from '#src/connectivity/timing/retry_policy.ts'
import type { BoundServer } from './binding/bound_server.ts'
import type { StoredBinding } from './binding/stored_binding.ts'
import type { EpochCounter } from './epochs.ts'
import type { Facts } from './facts.ts'
import type { Transport } from './transport.ts'

/** What the connectivity controller shares with its two hands, which probe the server and ask the cloud. */
export interface ControllerContext {
  readonly epochs: EpochCounter
  readonly policy: RetryPolicy
  readonly session: Pick<
    SessionCubit,
    'state' | 'noteRefused' | 'noteKeypairMissing' | 'noteKeypairUnusable' | 'noteCloudAnswered'
  >
  readonly transport: Transport
  readonly server: BoundServer
  readonly stored: StoredBinding
  readonly timer: ControllerTimer
  /** As they are at this moment, published or not. */
  facts(): Facts
  /** Makes a call, hands on its result or `fallback` when it throws, and then sees what else there is to do. */
  call<T>(make: () => Promise<T>, fallback: T, handle: (result: T) => void): void
  addError(error: unknown): void
}
