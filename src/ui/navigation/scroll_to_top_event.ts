import { Event } from '#src/events/event_bus.ts'
import type { ScrollHandle } from '#toolkit/views/scroll_handle.ts'

/** What was tapped. */
export type ScrollToTopEventType = 'navBarTapped' | 'headerTapped' | 'iosStatusBarTapped'

/** The page that is shown should go back to its top. */
export class ScrollToTopEvent extends Event<ScrollToTopEventType> {
  /** The scroll view that is meant, where it isn't all that are there. */
  readonly controller: ScrollHandle | undefined

  constructor(type: ScrollToTopEventType, controller?: ScrollHandle) {
    super('scroll_to_top_event', type)
    this.controller = controller
  }
}
