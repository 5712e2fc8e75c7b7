import type { Listenable, Listener } from '#common/change_notifier.ts'

/** For a page that shows only what has certain tags: calls back when one of these tags changes. */
export class TagFilterListener {
  readonly #onChanged: Listener
  #tags: readonly Listenable[] = []

  constructor(onFilterTagChanged: Listener) {
    this.#onChanged = onFilterTagChanged
  }

  /** Follows exactly these tags from now on. */
  follow(tags: readonly Listenable[]): void {
    for (const tag of this.#tags) tag.removeListener(this.#onChanged)
    this.#tags = [...tags]
    for (const tag of this.#tags) tag.addListener(this.#onChanged)
  }

  dispose(): void {
    this.follow([])
  }
}
