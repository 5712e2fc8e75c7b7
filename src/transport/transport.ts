import type { PlayAction } from '#src/library/play_action.ts'
import type { PauseMode } from '#src/playback/engine/engine_types.ts'
import type { PlayActionAgent } from './play_action_agent.ts'
import type { PlayQueue } from './play_queue.ts'
import type { ClearMode, TrackWithSourcePlaylistItemId } from './play_queue_state.ts'
import type { QueueSubscriptions } from './queue_subscriptions.ts'
import type { TransportEvent } from './transport_event.ts'
import type { TransportItem } from './transport_item.ts'

export interface Transport extends QueueSubscriptions {
  readonly playQueue: PlayQueue
  readonly reconfigureEvent: TransportEvent<{
    usbDeviceName: string | undefined
    dsdMode: string
    usbDriverEnabled: boolean
    usbDeviceUnplugged: boolean
  }>
  readonly destroying: boolean
  playTracks(
    sourceObjectId: string,
    action: PlayAction,
    sourceObjectType: string,
    tracks: readonly TrackWithSourcePlaylistItemId[],
    options?: { mixId?: string; playActionAgent?: PlayActionAgent; startSeekMs?: number },
  ): void
  playFromHere(item: TransportItem, options?: { trackIndex?: number }): void
  setPause(mode: PauseMode, options?: { reason?: string; userPlay?: boolean }): void
  next(): void
  previous(): void
  seek(ms: number): void
  clear(mode: ClearMode): void
  lateInit(): Promise<void>
  destroy(): void
}
