import type { Subscription } from 'rxjs'
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import { hasNetwork } from '#src/connectivity/network/predicates.ts'

/** Calls `flush` each time the phone is back online and the cloud may answer. Gives what ends it. */
export function flushWhenBackOnline(
  controller: Pick<ConnectivityCubit, 'state' | 'stream'>,
  flush: () => void,
): Subscription {
  let wasOffline = !hasNetwork(controller.state)
  return controller.stream.subscribe(facts => {
    if (!hasNetwork(facts)) {
      wasOffline = true
    } else if (wasOffline && facts.connection.cloudReach !== 'unreachable') {
      wasOffline = false
      flush()
    }
  })
}
