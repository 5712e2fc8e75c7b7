import type { Transition } from '#toolkit/transitions.ts'
import { Route } from '#toolkit/views/route.ts'

const fading: Transition = { away: { opacity: 0 }, duration: 300, curve: 'linear' }

/** A page of the main application. */
export class MusicAppPageRoute extends Route {
  /** Set by a page that does something of its own when the tab that is shown is tapped again. */
  onReselected: (() => void) | undefined

  override get transition(): Transition {
    return fading
  }

  override dispose(): void {
    this.onReselected = undefined
    super.dispose()
  }
}
