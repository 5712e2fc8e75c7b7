/*
 * Derives one steady quality from the player's state, path and clipping flag. `follow` reads the
 * player afresh on each call and shows a path at once, holds a clipping one back, or begins a
 * pause; `#show` notifies listeners only if the quality differs. The hook ties such an object to a
 * view, feeds it from queue and clipping events, and disposes of it.
 */
import { useEffect, useMemo } from 'react'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { clock, type Timer } from '#common/clock.ts'
import type { SignalPathElementQuality } from '#src/design_system/controls/indicators/signal_path_element.tsx'
import { reportInput } from '#src/design_system/log_points/ui_log_point.tsx'
import type { SignalPath } from '#src/transport/playback_services.ts'
import type { PlayQueue } from '#src/transport/queue/play_queue.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { usePlayQueueListener } from '#src/ui/play_state/play_queue_listening.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { pathQuality } from './signal_path_elements.ts'

/** In milliseconds: so long something clips before that is shown, and so long the quality is shown in a pause. */
const clippingDelay = 1000
const pauseDelay = 10_000

export interface SignalPathPlayer {
  readonly isClipping: boolean
  readonly playQueue: Pick<PlayQueue, 'state' | 'currentSignalPath' | 'isPlayingRadioStream'>
}

/** How good the sound is that is heard, without flickering. Tells of another quality, not of each new path. */
export class SignalPathQuality extends ChangeNotifier {
  readonly #player: SignalPathPlayer
  readonly #outlastsPauses: boolean
  /**
   * Path and quality are replaced together; the quality is the one computed at that moment,
   * clipping flag included.
   */
  #shown: { readonly path: SignalPath; readonly quality: SignalPathElementQuality } | undefined
  /** Clips, which may be over in a moment. */
  #pending: SignalPath | undefined
  #pendingTimer: Timer | undefined
  #pauseTimer: Timer | undefined

  constructor(player: SignalPathPlayer, { outlastsPauses = false } = {}) {
    super()
    this.#player = player
    this.#outlastsPauses = outlastsPauses
  }

  get path(): SignalPath | undefined {
    return this.#shown?.path
  }

  get quality(): SignalPathElementQuality | undefined {
    return this.#shown?.quality
  }

  /** For each change of the player, and when clipping begins or ends. */
  readonly follow = (): void => {
    const { state, currentSignalPath: path, isPlayingRadioStream } = this.#player.playQueue
    // Every state but `playing` counts as a pause here, `loading` too.
    if (state !== 'playing') return this.#pause()
    this.#pauseTimer?.cancel()
    this.#pauseTimer = undefined
    // Nothing is known of the sound of a station.
    if (isPlayingRadioStream) this.#show(undefined)
    else if (this.#shown && this.#qualityOf(path) === 'clipping') {
      // Reached only if something is already shown, so a first path appears at once even when it
      // clips. A later clipping path replaces the pending one without restarting the timer:
      // clipping from 0 ms and a new path at 600 ms still show at 1000 ms.
      this.#pending = path
      this.#pendingTimer ??= clock.after(clippingDelay, this.#showPending)
    } else this.#show(path)
  }

  /**
   * Both timers are cancelled so that neither fires after disposal.
   */
  override dispose(): void {
    this.#dropPending()
    this.#pauseTimer?.cancel()
    super.dispose()
  }

  #qualityOf(path: SignalPath | undefined): SignalPathElementQuality {
    return pathQuality(path, this.#player.isClipping)
  }

  #show(path: SignalPath | undefined): void {
    const before = this.quality
    this.#shown = path && { path, quality: this.#qualityOf(path) }
    this.#dropPending()
    if (this.quality !== before) this.notifyListeners()
  }

  readonly #showPending = (): void => {
    const path = this.#pending
    // Checked again, as clipping may have ended meanwhile. A missing path also ranks as clipping
    // but leaves nothing pending, so the quality shown before stays.
    if (path && this.#qualityOf(path) === 'clipping') this.#show(path)
    else this.#dropPending()
  }

  #dropPending(): void {
    this.#pendingTimer?.cancel()
    this.#pendingTimer = undefined
    this.#pending = undefined
  }

  #pause(): void {
    this.#dropPending()
    if (!this.#outlastsPauses) this.#show(undefined)
    else this.#pauseTimer ??= clock.after(pauseDelay, () => this.#show(undefined))
  }
}

/** Renders the view again when the quality is another one. */
export function useSignalPathQuality(
  context: ViewContext,
  { outlastsPauses }: { outlastsPauses: boolean },
): SignalPathQuality {
  const { transport } = useCore()
  const quality = useMemo(
    () => new SignalPathQuality(transport, { outlastsPauses }),
    [transport, outlastsPauses],
  )
  usePlayQueueListener({
    changeMask: ['state', 'currentlyPlaying', 'currentSignalPath'],
    onPlayQueueChange: () => {
      quality.follow()
      logPath(context, transport.playQueue)
    },
    onClippingNotification: quality.follow,
  })
  // Events tell of changes only, so the present state is read once here. The cleanup disposes of
  // the object when the view goes or another replaces it.
  useEffect(() => {
    quality.follow()
    return () => quality.dispose()
  }, [quality])
  useListenable(quality)
  return quality
}

function logPath(
  context: ViewContext,
  { state, currentSignalPath: path, currentlyPlaying: playing }: PlayQueue,
): void {
  if (state !== 'playing') return
  // Reported in addition to the general entry below, which is written either way.
  if (!path) reportInput(context, 'Signal Path Icon', 'Transport.currentSignalPath is null during playback')
  const title = playing?.track.state.title ?? '(null track object)'
  const texts = [`Change - source track is ${title}:`, path ? JSON.stringify(path) : '(null signal path)', '']
  reportInput(context, 'Signal path', texts.join('\n\n          '))
}
