/*
 * Turns each push, pop and replacement that a navigator announces into one line for the user input
 * logger, written as the page left, an arrow and the page arrived at.
 */
import { Loggers } from '#src/logging/logging_category.ts'
import type { NavigatorObserver, Route } from '#toolkit/views/navigator.tsx'

/** Logs which pages the user goes to. */
export class UiLogPointObserver implements NavigatorObserver {
  /**
   * Here `below` is the page being left. A missing page and a page without a name both read null,
   * so pushing "Home" onto nothing logs "Route pushed: null -> Home".
   */
  didPush({ name }: Route, below: Route | undefined): void {
    Loggers.userInput.info(`Route pushed: ${below?.name ?? null} -> ${name ?? null}`)
  }

  /**
   * The direction is reversed: the popped page comes first and the one uncovered below it second.
   * Unlike in a push, "none" means that no page is left below, and null that the page there has no
   * name.
   */
  didPop({ name }: Route, below: Route | undefined): void {
    Loggers.userInput.info(`Route popped: ${name ?? null} -> ${below ? (below.name ?? null) : 'none'}`)
  }

  didReplace({ name }: Route, old: Route): void {
    Loggers.userInput.info(`Route replaced: ${old.name ?? null} -> ${name ?? null}`)
  }
}
