/*
 * Gives tests a core with a player and a scope component for rendering library rows and tiles. A
 * call of `playTracks` changes the queue object and then tells the change listeners, so a view
 * that follows the queue can read the new track. The scope hands the core and an unconnected
 * connectivity state to everything below it.
 */
import type { ReactNode } from 'react'
import { EMPTY } from 'rxjs'
import { StateHolder } from '#common/state_holder.ts'
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import type { Core } from '#src/core/core.ts'
import { TestCore } from '#src/library/objects/testing/test_core.ts'
import type { PlayQueueState } from '#src/transport/queue/play_queue_state.ts'
import { QueueListenerLists, QueueSubscriptions } from '#src/transport/queue/queue_subscriptions.ts'
import type { Transport } from '#src/transport/transport.ts'
import { connectivityKey } from '#src/ui/connectivity_app_providers.tsx'
import { CoreScope } from '#src/ui/core_scope.tsx'
import { Inherited } from '#toolkit/tree/inherited.tsx'

/** Says that it plays the first track that it is given. */
class SamplePlayer extends QueueSubscriptions {
  readonly listeners = new QueueListenerLists()
  readonly playQueue = {
    queue: [],
    state: 'stopped' as PlayQueueState,
    currentlyPlaying: undefined as { track: { id: string } } | undefined,
  }

  /**
   * Uses only `tracks` and starts no sound. With an empty list the state still becomes `playing`,
   * and `currentlyPlaying` is undefined.
   */
  playTracks(
    _source: unknown,
    _action: unknown,
    _type: unknown,
    tracks: readonly { track: { id: string } }[],
  ) {
    this.playQueue.state = 'playing'
    this.playQueue.currentlyPlaying = tracks[0]
    // Comes after both assignments, since a listener that reads the queue when told must find the
    // new track there.
    this.listeners.change.notify(this as unknown as Transport)
  }
}

/** As much of a `Core` as the rows and tiles of a library ask for. */
export class SampleCore extends TestCore {
  readonly objectCache = this.cache
  /**
   * `EMPTY` completes without a value, so a subscriber never hears of a change of server.
   */
  override readonly connectivity = {
    status: 'serverUnavailable' as const,
    serverAnsweringChanges: EMPTY,
    cacheScope: 'sample',
  }
  readonly player = new SamplePlayer()
  /**
   * The same object as `player`, so what is played through the core can be read from
   * `player.playQueue`.
   */
  override readonly transport = this.player as unknown as TestCore['transport']
}

const notConnected = new StateHolder({ connection: {} }) as unknown as ConnectivityCubit

export const SampleCoreScope = ({ core, children }: { core: TestCore; children: ReactNode }) => (
  <Inherited of={connectivityKey} value={notConnected}>
    <CoreScope core={core as unknown as Core}>{children}</CoreScope>
  </Inherited>
)
