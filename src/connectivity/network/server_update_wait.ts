import { waitForState } from '#src/connectivity/timing/wait_for_state.ts'
import type { ConnectivityCubit } from './connectivity_cubit.ts'
import type { UpdateWatch } from './facts.ts'

const usualLimit = 300_000

/** `closed`: nobody watches any more, or the wait was cancelled. */
export type ServerUpdateEnd = 'closed' | 'done' | 'timedOut'

const ends: { readonly [State in UpdateWatch]: ServerUpdateEnd | undefined } = {
  none: 'closed',
  watching: undefined,
  ended: 'done',
  timedOut: 'timedOut',
}

/** Resolves when the bound server has updated itself, or won't. */
export async function waitForServerUpdate(
  controller: Pick<ConnectivityCubit, 'state' | 'stream' | 'isClosed'>,
  port: { watchServerUpdate(limit: number): void },
  signal: AbortSignal,
  limit = usualLimit,
): Promise<ServerUpdateEnd> {
  if (controller.isClosed) return 'closed'
  port.watchServerUpdate(limit)
  const end = await waitForState(controller, ({ connection }) => ends[connection.updateWatch], { signal })
  return end ?? 'closed'
}
