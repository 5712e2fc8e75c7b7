import { type ReactNode, useLayoutEffect, useState } from 'react'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { unawaited } from '#common/failures.ts'
import type { TransportItem } from '#src/transport/tracks/transport_item.ts'
import type { Transport } from '#src/transport/transport.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { usePlayQueueListener } from '#src/ui/play_state/play_queue_listening.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { NotificationListener } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { type ElementProps, View } from '#toolkit/views/basic.ts'
import { Pager } from '#toolkit/views/pager.tsx'
import { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import { ScrollNotification } from '#toolkit/views/scroll_view.tsx'
import { fill } from '#toolkit/views/style.ts'

/** Keeps a pager with a page for each entry of the queue at the one that plays, and plays the one that it is swiped to. */
class ActiveTrackPager extends ChangeNotifier {
  readonly handle = new ScrollHandle()
  readonly #transport: Transport
  readonly #afterFrame: (callback: () => void) => void
  /** What every page shows while the pager jumps, so that the new entry comes in the place of the old one. */
  #held: TransportItem | undefined
  #shown: TransportItem | undefined
  /** What the pages near the front show. */
  #near: readonly unknown[] = []

  constructor(transport: Transport, afterFrame: (callback: () => void) => void) {
    super()
    this.#transport = transport
    this.#afterFrame = afterFrame
    this.#shown = transport.playQueue.queue.current
  }

  itemAt(page: number): TransportItem | undefined {
    const item = this.#transport.getItem(page)
    return item && (this.#held ?? item)
  }

  /** The queue may have changed. */
  readonly follow = (): void => {
    const { queue, isPlayingRadioStream } = this.#transport.playQueue
    const { currentIndex: index } = queue
    const near: unknown[] = [-1, 0, 1].flatMap(step => {
      const item = queue.at(index + step)
      return [item, item?.currentTrack]
    })
    near.push(index, queue.length, isPlayingRadioStream)
    if (near.every((value, place) => value === this.#near[place])) return
    this.#near = near
    const { page } = this.handle
    if (page !== undefined && Math.round(page) !== index && !this.#isSwiped) this.#held = this.#shown
    this.notifyListeners()
  }

  /** Whoever swipes decides; it is looked at again when the page has come to rest. */
  get #isSwiped(): boolean {
    const { position } = this.handle
    return position?.isScrolling === true && position.isByUser
  }

  /** Once the pages are those of the queue as it is. */
  readonly goToCurrent = (): void => {
    const { currentTrackIndex: index } = this.#transport.playQueue
    const { page } = this.handle
    if (index === undefined || page === undefined || this.#isSwiped) return
    if (Math.round(page) !== index) this.handle.jumpTo({ page: index })
    this.#shown = this.#transport.getItem(index)
    if (!this.#held) return
    this.#afterFrame(() => {
      this.#held = undefined
      this.notifyListeners()
    })
  }

  /** It has come to rest at this page; only a swipe plays what it ends at. */
  readonly settle = (page: number): void => {
    const transport = this.#transport
    const { queue, currentTrackIndex, nextAllowed, state } = transport.playQueue
    if (page === currentTrackIndex || !this.handle.position?.isByUser) return
    const item = transport.getItem(page)
    this.#shown = item
    const step = currentTrackIndex === undefined ? undefined : page - currentTrackIndex
    // In a work of several parts the next one would be the next part.
    if (step === 1 && queue.current?.cursorInLastTrack) {
      if (nextAllowed) transport.next()
    } else if (step === -1) {
      if (transport.prevAllowed) transport.previous()
    } else if (item) {
      transport.playFromHere(item)
      transport.setPause(state === 'paused' ? 'Pause' : 'Unpause')
    }
  }

  /** It rests: where another entry plays than the one that is seen, it goes there. */
  rest(): void {
    const { currentTrackIndex: page } = this.#transport.playQueue
    if (page === undefined || page === Math.round(this.handle.page ?? page)) return
    this.#shown = this.#transport.getItem(page)
    unawaited(this.handle.animateTo({ page }, { duration: 300 }), 'Going back to the playing track')
  }
}

export interface ActiveTrackPagedBuilderProps extends ElementProps {
  /** Without an entry it is asked for what else plays: a station, or a radio that only starts. */
  builder: (item: TransportItem | undefined) => ReactNode
}

/** The entries of the play queue side by side, the playing one at the front. Others are swiped to. */
export function ActiveTrackPagedBuilder({ builder, ...props }: ActiveTrackPagedBuilderProps) {
  const context = useViewContext()
  const { transport } = useCore()
  const { playQueue } = transport
  const [pager] = useState(() => new ActiveTrackPager(transport, callback => context.afterFrame(callback)))
  usePlayQueueListener({ onReadyStateChange: pager.follow, onPlayQueueChange: pager.follow })
  useListenable(pager)
  useLayoutEffect(pager.goToCurrent)
  if (playQueue.isPlayingRadioStream || playQueue.queue.length === 0)
    return <View {...props}>{builder(undefined)}</View>
  const onScroll = ({ change, depth, position }: ScrollNotification) => {
    if (change !== 'end' || depth > 0) return
    const { page = 0, pageLength = 0 } = position
    // One that is held on its way isn't at rest.
    const isAtRest = Math.abs(page - Math.round(page)) * pageLength <= 1
    if (isAtRest && position.isByUser) queueMicrotask(() => pager.rest())
  }
  return (
    <NotificationListener of={ScrollNotification} onNotification={onScroll}>
      <View {...props} ref={context.ref}>
        <Pager
          handle={pager.handle}
          count={playQueue.queue.length}
          initialPage={playQueue.currentTrackIndex ?? 0}
          render={page => builder(pager.itemAt(page))}
          onSettled={pager.settle}
          style={fill}
        />
      </View>
    </NotificationListener>
  )
}

/** The width of all its pages is nothing to what is around. */
