import type { SmartDownloadUpdateRequestResult } from './smart_download_selection.ts'

interface Rotation {
  /** Smart downloads that are still to come. */
  countPending(): Promise<number>
  /** Finished and removed downloads of which the server hasn't heard yet. */
  countUntold(): Promise<number>
  remove(itemId: string): Promise<void>
  requestUpdate(): Promise<SmartDownloadUpdateRequestResult>
  isTornDown(): boolean
}

/** Lets the smart downloads that the server has dropped go one by one, as the new ones come. */
export class SmartDownloadRotation {
  readonly #rotation: Rotation
  readonly #leaving = new Set<string>()
  #lastResult: SmartDownloadUpdateRequestResult | undefined

  constructor(rotation: Rotation) {
    this.#rotation = rotation
  }

  /** The item goes when a new one has come, or at once when none is to come. */
  async removeInTurn(itemId: string): Promise<void> {
    const pending = await this.#rotation.countPending()
    if (this.#rotation.isTornDown()) return
    if (pending > 0) this.#leaving.add(itemId)
    else await this.#rotation.remove(itemId)
  }

  /** A download is complete, or given up; so many smart ones still wait. */
  async onItemEnded(requestContext: string | undefined, queued: number): Promise<void> {
    if (requestContext?.toLowerCase() !== 'smart') return
    for (const itemId of [...this.#leaving].slice(0, queued > 0 ? 1 : undefined)) {
      this.#leaving.delete(itemId)
      await this.#rotation.remove(itemId)
    }
  }

  /** Asks the server for more when all is there that it chose last, and it knows of that. */
  async requestUpdateIfDue(pending: number): Promise<void> {
    const untold = await this.#rotation.countUntold()
    if (this.#rotation.isTornDown() || untold > 0) return
    if (pending > 0) this.#lastResult = undefined
    else if (this.#lastResult !== 'noUpdatesExist') this.#lastResult = await this.#rotation.requestUpdate()
  }
}
