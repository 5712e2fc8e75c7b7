/*
 * Watches the end of the queue and counts down to the next track of the radio. Events of the play
 * queue move the overlay between three periods, and each change of period goes through `#enter`,
 * which alone starts and stops the timer. The timer writes the time left into `remaining`, which
 * the dialog follows. The dialog is opened by `present`, and closed when the period ends or the
 * user likes the track.
 */
import { useEffect, useState } from 'react'
import { ValueNotifier } from '#common/change_notifier.ts'
import { clock, type Timer } from '#common/clock.ts'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { Transport } from '#src/transport/transport.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { NowPlayingQueueDrawer } from '#src/ui/now_playing/queue/queue_drawer.tsx'
import { ModelessDialog } from '#src/ui/overlays/modeless_dialog.tsx'
import { modelessDialogManagerKey } from '#src/ui/overlays/modeless_dialog_manager.tsx'
import { usePlayQueueListener } from '#src/ui/play_state/play_queue_listening.tsx'
import { useListenable, useValue } from '#toolkit/tree/follow.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { TarnRadioTrackRow } from './radio_track_row.tsx'

const dialogId = 'TarnRadioUpcomingTrack'
/** Milliseconds before the end of the queue. */
const announcedFor = 30_000
/**
 * 'dismissed' means that the dialog was closed while the track was still ending. The countdown has
 * stopped then, and starts again only after a return to 'inactive'.
 */
type Period = 'inactive' | 'active' | 'dismissed'

/**
 * While the queue's last track ends, counts down to what the radio plays next. The dialog that says so doesn't come by
 * itself: `present` shows it, over the queue.
 */
export class TarnRadioUpcomingTrackOverlay {
  /** Milliseconds. */
  readonly remaining = new ValueNotifier(0)
  readonly #context: ViewContext
  readonly #transport: Pick<Transport, 'playQueue' | 'tarnRadio'>
  readonly #dialog: ModelessDialog
  #period: Period = 'inactive'
  #countdown: Timer | undefined

  constructor(context: ViewContext, transport: Pick<Transport, 'playQueue' | 'tarnRadio'>) {
    this.#context = context
    this.#transport = transport
    this.#dialog = new ModelessDialog({
      build: () => <UpcomingTrack overlay={this} ownerContext={context} />,
      useRootOverlay: true,
      // `#enter` sets the period before it closes the dialog, so a close that comes from there is
      // no longer 'active' here and changes nothing.
      onClose: () => {
        if (this.#period === 'active') this.#enter('dismissed')
      },
    })
  }

  /**
   * Looked up at each use. There may be none, so the callers go on without it.
   */
  get #manager() {
    return this.#context.read(modelessDialogManagerKey)
  }

  /**
   * Exactly 30 000 milliseconds still count: at 170 000 of 200 000 the countdown starts, at 169
   * 999 it doesn't. Going back in the track makes it inactive again, even after a dismissal.
   */
  handleSeekChange(): void {
    const { playQueue, tarnRadio } = this.#transport
    const isEnding =
      tarnRadio.sessionActive &&
      playQueue.currentlyPlaying !== undefined &&
      playQueue.isLastTrack &&
      this.#timeLeft <= announcedFor
    if (!isEnding) this.#enter('inactive')
    else if (this.#period === 'inactive') this.#enter('active')
    // It gives way to the queue again.
    if (this.#manager?.isVisible(dialogId)) this.#manager.setVisibility(dialogId, false)
  }

  /**
   * Whatever was dismissed belonged to the track before, so the next one may count down anew.
   */
  handleNext(): void {
    this.#enter('inactive')
  }

  /**
   * A field with an arrow function, since it is handed on without its object as the tap handler of
   * the toast. The drawer is opened first and the dialog after it.
   */
  readonly present = async (): Promise<boolean> => {
    NowPlayingQueueDrawer.show(this.#context)
    this.#manager?.show(this.#context, this.#dialog, dialogId)
    return true
  }

  close(): void {
    this.#manager?.close(dialogId)
  }

  dispose(): void {
    this.#enter('inactive')
  }

  #enter(period: Period): void {
    // Seek changes come repeatedly within one period. Without this line each change outside the
    // ending would close the dialog again.
    if (period === this.#period) return
    this.#period = period
    this.#countdown?.cancel()
    if (period !== 'active') return this.close()
    // Counts at once, as the first tick comes half a second later and the old value would be seen
    // until then.
    this.#count()
    this.#countdown = clock.every(500, () => this.#count())
  }

  #count(): void {
    this.remaining.value = this.#timeLeft
  }

  /**
   * Read from the queue at each tick rather than counted down, so that pauses and seeks are taken
   * into account.
   */
  get #timeLeft(): number {
    const { currentTrackDuration, currentTrackPosition } = this.#transport.playQueue
    return currentTrackDuration - currentTrackPosition
  }
}

/** For the application's body. */
export function useTarnRadioUpcomingTrack(context: ViewContext): void {
  const { transport } = useCore()
  // Made once; the context and the transport of the first drawing stay in use.
  const [overlay] = useState(() => new TarnRadioUpcomingTrackOverlay(context, transport))
  usePlayQueueListener({
    onSeekChange: () => overlay.handleSeekChange(),
    onNext: () => overlay.handleNext(),
  })
  // Stops the timer and closes the dialog when the body goes away.
  useEffect(() => () => overlay.dispose(), [overlay])
}

interface UpcomingTrackProps {
  overlay: TarnRadioUpcomingTrackOverlay
  ownerContext: ViewContext
}

function UpcomingTrack({ overlay, ownerContext }: UpcomingTrackProps) {
  const s = useS()
  const { tarnRadio } = useCore().transport
  useListenable(tarnRadio)
  // In milliseconds, and cut to whole seconds below: 29 500 is shown as 29.
  const remaining = useValue(overlay.remaining)
  const { nextRadioItem } = tarnRadio
  // Comes after the hooks, which must run in the same order at each drawing.
  if (!nextRadioItem) return null
  return (
    <View style={{ gap: 16 }}>
      <BodyText bodyTextType="bodyText2" highlightValue>
        {s.comingUpInXSeconds(Math.trunc(remaining / 1000))}
      </BodyText>
      <TarnRadioTrackRow
        item={nextRadioItem}
        ownerContext={ownerContext}
        onLike={() => overlay.close()}
        onQueuedToastTap={overlay.present}
      />
    </View>
  )
}
