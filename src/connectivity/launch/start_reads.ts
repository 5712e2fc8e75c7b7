/*
 * Gathers the stored bindings, the kind of network and the stored account into one object for the
 * start. The first two are read side by side, and a network check that fails leaves `network`
 * undefined instead of failing the start.
 */
import { withTimeout } from '#common/clock.ts'
import type { NetworkState } from '#platform/network_state/network_state.ts'
import type { NetworkType } from '#src/connectivity/network/facts.ts'
import { networkTypeOf } from '#src/connectivity/network/network_type.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Logger } from '#src/logging/logger.ts'
import type { StartReads } from './connectivity_root_start.ts'
import type { RootStarts } from './root_starts.ts'

/** What the first screen goes by, read in half a second at most. */
export async function startReadsOf({ current, parts }: RootStarts): Promise<StartReads> {
  // `readNetwork` catches its own failure, so only a rejected `storedBindings` can reject this
  // wait.
  const [bindings, network] = await Promise.all([
    current.value.storedBindings,
    readNetwork(parts.dependencies.network),
  ])
  return { ...bindings, network, account: parts.storedAccount() }
}

async function readNetwork(network: NetworkState): Promise<NetworkType | undefined> {
  try {
    return networkTypeOf(await withTimeout(network.check(), 500))
  } catch (error) {
    Logger.named('Connectivity.start').warning(
      `the network reading of the start failed: ${errorNameOf(error)}`,
    )
    return undefined
  }
}
