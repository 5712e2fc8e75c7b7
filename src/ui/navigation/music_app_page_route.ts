import { mainThemeKey } from '#src/design_system/themes/main_theme.tsx'
import type { Transition } from '#toolkit/transitions.ts'
import { Route } from '#toolkit/views/route.ts'

/** A page of the main application. */
export class MusicAppPageRoute extends Route {
  /** Set by a page that does something of its own when the tab that is shown is tapped again. */
  onReselected: (() => void) | undefined

  override get transition(): Transition {
    const theme = this.navigator?.context.read(mainThemeKey)
    return theme?.toolkitThemeData.pageTransition ?? super.transition
  }

  override dispose(): void {
    this.onReselected = undefined
    super.dispose()
  }
}
