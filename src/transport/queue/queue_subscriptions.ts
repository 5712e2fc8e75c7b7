/*
 * Lets others follow the play queue's news, with one list of listeners for each kind. The callback
 * types shape both sides: the subscribing methods take them whole, and the lists take their
 * parameters as what `notify` must be given. The subscribing methods only enter or remove a
 * listener in `listeners`, which the subclass supplies. Whoever holds those lists sends the news
 * through them, and it arrives in a microtask, after the code that sent it. Once the lists have
 * ended, subscribing has no effect.
 */
import type { SignalPath } from '../playback_services.ts'
import type { TransportTrack } from '../tracks/transport_track.ts'
import type { Transport } from '../transport.ts'
import type { TransportError } from '../transport_errors.ts'
import type {
  NextTransitionType,
  PlayQueueError,
  PlayQueueReadyState,
  PlayQueueRetryValue,
} from './play_queue_state.ts'
import { QueueListeners } from './queue_listeners.ts'

/**
 * The result is `unknown` so that async listeners fit too: nobody waits for their promise, but its
 * rejection is logged.
 */
type OnChange = (transport: Transport) => unknown
/** With the position in milliseconds. */
type OnSeekChange = (transport: Transport, track: TransportTrack | undefined, position: number) => unknown
/** With the track that was left, and its way to the output. */
type OnNext = (
  transport: Transport,
  transition: NextTransitionType,
  from: TransportTrack | undefined,
  signalPath: SignalPath | undefined,
) => unknown
type OnError = (transport: Transport, error: PlayQueueError, retryValue: PlayQueueRetryValue) => unknown
type OnDevError = (transport: Transport, error: TransportError) => unknown
/** Of a radio stream: "subtitle" is what plays at the moment. */
type OnMetadata = (transport: Transport, key: string, value: string) => unknown
type OnReadyStateChange = (transport: Transport, state: PlayQueueReadyState) => unknown
type OnClipping = (transport: Transport, isClipping: boolean) => unknown

/**
 * Each text begins the log entry for an exception in a listener of that list. Fields must be
 * `QueueListeners`, as `end` goes through all of them.
 */
export class QueueListenerLists {
  readonly change = new QueueListeners<Parameters<OnChange>>('notifyChange:')
  readonly seek = new QueueListeners<Parameters<OnSeekChange>>('notifySeekChange')
  readonly next = new QueueListeners<Parameters<OnNext>>('notifyNext:')
  readonly error = new QueueListeners<Parameters<OnError>>('notifyError:')
  readonly devError = new QueueListeners<Parameters<OnDevError>>('notifyDevError:')
  readonly metadata = new QueueListeners<Parameters<OnMetadata>>('notifyMetadata:')
  readonly readyState = new QueueListeners<Parameters<OnReadyStateChange>>('_notifyReadyStateChange:')
  readonly clipping = new QueueListeners<Parameters<OnClipping>>('_notifyClipping:')

  /** Nobody hears of anything from then on. */
  end(): void {
    // A list added as a field is ended too, without a change here. The cast is needed since the
    // lists differ in what they tell, and it would also hide a field of another kind from the
    // compiler.
    for (const listeners of Object.values(this) as QueueListeners<unknown[]>[]) listeners.end()
  }
}

/** The play queue's news can be had from the queue itself and from the transport. */
export abstract class QueueSubscriptions {
  /** For the play queue and the transport alone. */
  abstract readonly listeners: QueueListenerLists

  /**
   * A listener that is added twice is still called once, and one removal is enough.
   */
  subscribeOnChange(listener: OnChange): void {
    this.listeners.change.add(listener)
  }

  /**
   * Takes the very function that was added; an equal new closure removes nothing. News whose
   * microtask hasn't run yet no longer reaches it.
   */
  unsubscribeOnChange(listener: OnChange): void {
    this.listeners.change.remove(listener)
  }

  /** For each position that the playing track reaches. */
  subscribeOnSeekChange(listener: OnSeekChange): void {
    this.listeners.seek.add(listener)
  }

  unsubscribeOnSeekChange(listener: OnSeekChange): void {
    this.listeners.seek.remove(listener)
  }

  subscribeOnNext(listener: OnNext): void {
    this.listeners.next.add(listener)
  }

  unsubscribeOnNext(listener: OnNext): void {
    this.listeners.next.remove(listener)
  }

  subscribeOnError(listener: OnError): void {
    this.listeners.error.add(listener)
  }

  unsubscribeOnError(listener: OnError): void {
    this.listeners.error.remove(listener)
  }

  subscribeOnDevError(listener: OnDevError): void {
    this.listeners.devError.add(listener)
  }

  unsubscribeOnDevError(listener: OnDevError): void {
    this.listeners.devError.remove(listener)
  }

  subscribeOnMetadata(listener: OnMetadata): void {
    this.listeners.metadata.add(listener)
  }

  unsubscribeOnMetadata(listener: OnMetadata): void {
    this.listeners.metadata.remove(listener)
  }

  /**
   * The present state isn't told on subscribing; the listener waits for the next news.
   */
  subscribeOnReadyStateChange(listener: OnReadyStateChange): void {
    this.listeners.readyState.add(listener)
  }

  unsubscribeOnReadyStateChange(listener: OnReadyStateChange): void {
    this.listeners.readyState.remove(listener)
  }

  subscribeOnClippingNotification(listener: OnClipping): void {
    this.listeners.clipping.add(listener)
  }

  unsubscribeOnClippingNotification(listener: OnClipping): void {
    this.listeners.clipping.remove(listener)
  }
}
