import { type ReactNode, useCallback, useEffect, useMemo, useState, useSyncExternalStore } from 'react'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { clock, type Timer } from '#common/clock.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { PlayQueue } from '#src/transport/queue/play_queue.ts'
import type { PlayQueueState } from '#src/transport/queue/play_queue_state.ts'
import type { QueueSubscriptions } from '#src/transport/queue/queue_subscriptions.ts'
import type { Transport } from '#src/transport/transport.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { TransportUtility } from './playing_track.ts'

/** What of the play queue a view can follow. The playing track stays the same when the queue has it twice in a row. */
const attributes = {
  readyState: (queue: PlayQueue) => queue.readyState,
  state: (queue: PlayQueue) => queue.state,
  currentlyPlaying: (queue: PlayQueue) => queue.currentlyPlaying?.track.id,
  queueLength: (queue: PlayQueue) => queue.queue.length,
  currentSignalPath: (queue: PlayQueue) => queue.currentSignalPath,
  queueStateToken: (queue: PlayQueue) => queue.queueStateToken,
  shuffleModeActive: (queue: PlayQueue) => queue.shuffleModeActive,
  loopMode: (queue: PlayQueue) => queue.loopMode,
}
export type PlayQueueOnChangeMaskItemType = keyof typeof attributes
const all = Object.keys(attributes) as PlayQueueOnChangeMaskItemType[]

type Capture = ReadonlyMap<PlayQueueOnChangeMaskItemType, unknown>

const isSame = (before: Capture | undefined, after: Capture): boolean =>
  before?.size === after.size &&
  after.entries().every(([name, value]) => before.has(name) && Object.is(before.get(name), value))

/** The transport's names for its news. */
const events = {
  onNext: 'Next',
  onReadyStateChange: 'ReadyStateChange',
  onPlayQueueChange: 'Change',
  onClippingNotification: 'ClippingNotification',
  onSeekChange: 'SeekChange',
  onMetadataChange: 'Metadata',
  onErrorStateChange: 'Error',
  onDevErrorStateChange: 'DevError',
} as const
type Events = typeof events
type NewsOf<Name extends keyof Events> = Parameters<
  Parameters<QueueSubscriptions[`subscribeOn${Events[Name]}`]>[0]
>

/** Each is told the news as it comes, the transport first; true renders the view again. */
export type PlayQueueCallbacks = {
  [Name in keyof Events]?: (...news: NewsOf<Name>) => boolean | void
}

export interface PlayQueueListenerOptions extends PlayQueueCallbacks {
  /** Changes of nothing but other attributes are passed over. */
  changeMask?: readonly PlayQueueOnChangeMaskItemType[]
  /** So many milliseconds after a change the view is rendered once more. */
  postChangeAdditionalRefreshDelayMs?: (transport: Transport) => number | undefined
}

/** Follows the phone's player for one view, and notifies when that should be rendered again. */
export class PlayQueueStateListener extends ChangeNotifier {
  options: PlayQueueListenerOptions
  readonly #transport: Transport
  /** As the view was rendered first. */
  readonly #initial: Capture
  readonly #listeners = Object.entries(events).map(([name, event]) => ({
    event,
    listener: (...news: unknown[]) => this.#tell(name as keyof Events, news),
  }))
  #lastCapture: Capture | undefined
  #lastChangeTime: Date | undefined
  #refreshTimer: Timer | undefined

  constructor(transport: Transport, options: PlayQueueListenerOptions) {
    super()
    this.#transport = transport
    this.options = options
    this.#initial = this.#capture(all)
  }

  /** When the last change came that wasn't passed over. */
  get lastChangeTime(): Date | undefined {
    return this.#lastChangeTime
  }

  start(): void {
    for (const { event, listener } of this.#listeners) this.#transport[`subscribeOn${event}`](listener)
    // Something may have happened since the view was rendered.
    if (!this.#lastCapture && !isSame(this.#initial, this.#capture(all))) this.notifyListeners()
  }

  stop(): void {
    this.#refreshTimer?.cancel()
    for (const { event, listener } of this.#listeners) this.#transport[`unsubscribeOn${event}`](listener)
  }

  #capture(names: readonly PlayQueueOnChangeMaskItemType[]): Capture {
    return new Map(names.map(name => [name, attributes[name](this.#transport.playQueue)]))
  }

  #tell(name: keyof Events, news: unknown[]): void {
    if (name === 'onPlayQueueChange' && !this.#takeChange()) return
    const callback = this.options[name] as ((...news: unknown[]) => boolean | void) | undefined
    if (callback?.(...news)) this.notifyListeners()
  }

  /** False for a change that is passed over. */
  #takeChange(): boolean {
    const { changeMask = [], postChangeAdditionalRefreshDelayMs } = this.options
    const capture = this.#capture(changeMask)
    if (capture.size > 0 && isSame(this.#lastCapture, capture)) return false
    this.#lastCapture = capture
    this.#lastChangeTime = new Date(clock.now())
    this.#refreshTimer?.cancel()
    const refreshDelay = postChangeAdditionalRefreshDelayMs?.(this.#transport)
    if (refreshDelay !== undefined)
      this.#refreshTimer = clock.after(refreshDelay, () => this.notifyListeners())
    return true
  }
}

/** Renders the view again after the news of the player for which a callback answers true. */
export function usePlayQueueListener(options: PlayQueueListenerOptions): PlayQueueStateListener {
  const { transport } = useCore()
  // biome-ignore lint/correctness/useExhaustiveDependencies: it gets the other options below
  const listener = useMemo(() => new PlayQueueStateListener(transport, options), [transport])
  listener.options = options
  useEffect(() => {
    listener.start()
    return () => listener.stop()
  }, [listener])
  useListenable(listener)
  return listener
}

/** What `read` finds in the player; only when that is something else the view is rendered again. */
export function usePlayer<T extends string | number | boolean | object | undefined>(
  read: (transport: Transport) => T,
): T {
  const { transport } = useCore()
  const subscribe = useCallback(
    (onChange: () => void) => {
      transport.subscribeOnReadyStateChange(onChange)
      transport.subscribeOnChange(onChange)
      transport.subscribeOnNext(onChange)
      transport.subscribeOnError(onChange)
      return () => {
        transport.unsubscribeOnError(onChange)
        transport.unsubscribeOnNext(onChange)
        transport.unsubscribeOnChange(onChange)
        transport.unsubscribeOnReadyStateChange(onChange)
      }
    },
    [transport],
  )
  return useSyncExternalStore(subscribe, () => read(transport))
}

export const usePlayingTrack = (): Track | undefined =>
  usePlayer(({ playQueue }) => playQueue.currentlyPlaying?.track)

/** What the playing station says of its programme. The view is also rendered again when the player's state changes. */
export function useRadioSubtitle(): string | undefined {
  usePlayQueueListener({
    changeMask: ['state'],
    onPlayQueueChange: () => true,
    onMetadataChange: (_, key) => key === 'subtitle',
  })
  return useCore().transport.playQueue.radioSubtitle
}

/** The player's state while it has what is asked about; none at all other times. */
export const useQueueStateWhile = (isCurrent: (queue: PlayQueue) => boolean): PlayQueueState | undefined =>
  usePlayer(({ playQueue }) => (isCurrent(playQueue) ? playQueue.state : undefined))

/** The player's state while it plays this track; `stopped` for all others. */
function useQueueStateOf(
  track: Pick<Track, 'id'>,
  options: { includeMultipartWork?: boolean } = {},
): PlayQueueState {
  const core = useCore()
  return useQueueStateWhile(() => TransportUtility.isCurrentlyPlayingTrack(core, track, options)) ?? 'stopped'
}

export interface QueueStateBuilderProps {
  track: Pick<Track, 'id'>
  /** All movements of a work count while one of them plays. */
  includeMultipartWork?: boolean
  builder: (state: PlayQueueState) => ReactNode
}

/** For what marks the playing track in its row: nothing else of the row is rendered again. */
export const QueueStateBuilder = ({ track, includeMultipartWork, builder }: QueueStateBuilderProps) =>
  builder(useQueueStateOf(track, { includeMultipartWork }))

/** With the seconds until the queue ends, twice a second; -1 when there is no end. */
export function QueueTimeBuilder({ builder }: { builder: (seconds: number) => ReactNode }) {
  const { playQueue } = useCore().transport
  const [secondsRemaining, setSecondsRemaining] = useState(0)
  useEffect(() => {
    const timer = clock.every(500, () => setSecondsRemaining(playQueue.lengthSecondsRemaining))
    return () => timer.cancel()
  }, [playQueue])
  return builder(secondsRemaining)
}
