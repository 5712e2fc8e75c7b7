import type { ValueListenable } from '#common/change_notifier.ts'
import type { Navigator, NavigatorObserver, Route } from '#toolkit/views/navigator.tsx'
import { MusicAppPageRoute } from './music_app_page_route.ts'

/** Keeps the views of the topmost pages only. Those beneath are built anew when the user comes back to them. */
export class KeepAliveWindowObserver implements NavigatorObserver {
  readonly #size: number
  readonly #isEnabled: () => boolean
  #isPending = false

  constructor(size: number, isEnabled: () => boolean) {
    this.#size = size
    this.#isEnabled = isEnabled
  }

  didPush({ navigator }: Route): void {
    this.#applySoon(navigator)
  }

  didReplace({ navigator }: Route): void {
    this.#applySoon(navigator)
  }

  didRemove(_route: Route, below: Route | undefined): void {
    this.#applySoon(below?.navigator)
  }

  /** The page that is going is still seen until its transition has ended. */
  didPop({ status }: Route, below: Route | undefined): void {
    onceDismissed(status, () => this.#applySoon(below?.navigator))
  }

  #applySoon(navigator: Navigator | undefined): void {
    if (this.#isPending || !navigator) return
    this.#isPending = true
    queueMicrotask(() => {
      this.#isPending = false
      this.#apply(navigator)
    })
  }

  #apply(navigator: Navigator): void {
    let pages = 0
    for (const route of navigator.routes.toReversed()) {
      if (route instanceof MusicAppPageRoute) route.maintainState = pages < this.#size || !this.#isEnabled()
      if (route.isOpaque) pages++
    }
  }
}

function onceDismissed(status: ValueListenable<string>, action: () => void): void {
  const listener = () => {
    if (status.value !== 'dismissed') return
    status.removeListener(listener)
    action()
  }
  status.addListener(listener)
  listener()
}
