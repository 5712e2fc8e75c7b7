import { Event } from '#src/events/event_bus.ts'

/** What was tapped. */
export type ScrollToTopEventType = 'navBarTapped' | 'headerTapped' | 'iosStatusBarTapped'

/** The page that is shown should go back to its top. */
export class ScrollToTopEvent extends Event<ScrollToTopEventType> {
  constructor(type: ScrollToTopEventType) {
    super('scroll_to_top_event', type)
  }
}
