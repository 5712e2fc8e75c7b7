import { Route } from '#toolkit/views/route.ts'

/** A page of the main application. */
export class MusicAppPageRoute extends Route {
  /** Set by a page that does something of its own when the tab that is shown is tapped again. */
  onReselected: (() => void) | undefined

  override dispose(): void {
    this.onReselected = undefined
    super.dispose()
  }
}
