import { delay, withTimeout } from '#common/clock.ts'
import { isEqual } from '#common/equality.ts'
import type { ScreenData, ScreenKind, ScreenRef } from '#platform/car/carplay_api.ts'
import { stackOf } from '#src/logging/logger.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { listScreen, screenData } from './screens/screen.ts'
import { UpdateDebouncer } from './update_debouncer.ts'

const log = Loggers.carPlayV2

// In milliseconds.
const patience = 30_000
const restAfterFailure = 3000
const attempts = 3

export interface Opening {
  readonly ref: ScreenRef
  /** The screen may be opened anew before it is closed, under another registration. */
  readonly screenId: string
  readonly registrationId: string
}

export interface ScreenTraffic {
  build(screenId: string, ref: ScreenRef): Promise<ScreenData>
  /** Shows the driver other content. */
  push(registrationId: string, data: ScreenData): void
}

class OpenScreen {
  readonly opening: Opening
  readonly #traffic: ScreenTraffic
  #updates = this.#newUpdates()
  #shown: ScreenData | undefined
  #isForeign = false

  constructor(opening: Opening, traffic: ScreenTraffic) {
    this.opening = opening
    this.#traffic = traffic
  }

  /** In the log. */
  get #name(): string {
    const { screenId, ref } = this.opening
    return `screenId=${screenId} kind=${ref.kind}`
  }

  async open(): Promise<ScreenData> {
    // Of no effect any more once the screen is closed.
    const updates = this.#updates
    try {
      const data = await this.#build()
      // There may have been an update meanwhile.
      this.#shown ??= data
    } catch (error) {
      if (!this.#shown) {
        updates.schedule()
        throw error
      }
    }
    return this.#shown
  }

  refresh(): void {
    this.#updates.schedule()
  }

  renew({ isForeign }: { readonly isForeign: boolean }): void {
    this.#isForeign ||= isForeign
    this.close()
    this.refresh()
  }

  close(): void {
    this.#updates.cancel()
    this.#updates = this.#newUpdates()
  }

  #newUpdates(): UpdateDebouncer {
    const updates: UpdateDebouncer = new UpdateDebouncer(() => this.#update(() => this.#updates === updates))
    return updates
  }

  #build(): Promise<ScreenData> {
    const { screenId, ref } = this.opening
    return withTimeout(this.#traffic.build(screenId, ref), patience, `the car's screen ${ref.kind}`)
  }

  /** One that can't be built stays as it is. */
  async #update(isWanted: () => boolean): Promise<void> {
    const what = this.#name
    const outcome = this.#isForeign
      ? 'the content belongs to the previous profile, so it is cleared'
      : 'keeping what is on screen'
    for (let attempt = 1; isWanted(); attempt++) {
      try {
        const data = await this.#build()
        if (attempt > 1) log.info(`rebuild: recovered ${what} on attempt ${attempt}`)
        if (isWanted()) this.#show(data)
        else log.fine(`rebuild: skip ${what} (superseded or disposed)`)
        return
      } catch (error) {
        const place = `attempt ${attempt} of ${attempts}`
        log.warning(`rebuild: failed ${what} ${place} err=${error}`, error, stackOf(error))
      }
      if (isWanted() && this.#isForeign) this.#show(this.#cleared())
      if (attempt === attempts) return log.warning(`rebuild: giving up ${what} — ${outcome}`)
      await delay(restAfterFailure)
    }
  }

  #show(data: ScreenData): void {
    this.#isForeign = false
    if (isEqual(data, this.#shown)) return
    this.#shown = data
    log.fine(`rebuild: emit ${this.#name}`)
    this.#traffic.push(this.opening.registrationId, data)
  }

  /** Where the screen is about one thing, its title tells of it, too. */
  #cleared(): ScreenData {
    const { screenId, ref } = this.opening
    const title = ref.id === undefined ? this.#shown?.title : undefined
    return screenData(screenId, listScreen(title ?? '', []))
  }
}

/** The screens that the car has open. They are built anew when what they show has changed. */
export class OpenScreens {
  readonly #traffic: ScreenTraffic
  readonly #screens = new Map<string, OpenScreen>()

  constructor(traffic: ScreenTraffic) {
    this.#traffic = traffic
  }

  /** Gives what it shows at first. If that fails, it may still come later. */
  open(opening: Opening): Promise<ScreenData> {
    this.#screens.get(opening.screenId)?.close()
    const screen = new OpenScreen(opening, this.#traffic)
    this.#screens.set(opening.screenId, screen)
    return screen.open()
  }

  close({ screenId, registrationId }: Omit<Opening, 'ref'>): void {
    const screen = this.#screens.get(screenId)
    if (screen?.opening.registrationId !== registrationId)
      return log.fine(
        `dispose: ignoring a disposal for a registration that is no longer visible screenId=${screenId}`,
      )
    screen.close()
    this.#screens.delete(screenId)
  }

  closeAll(): void {
    for (const screen of this.#screens.values()) screen.close()
    this.#screens.clear()
  }

  /** Whether one of them is about a single thing, or a part of a list. */
  get areDeep(): boolean {
    return this.#screens.values().some(({ opening }) => opening.ref.id !== undefined)
  }

  refresh(...kinds: readonly ScreenKind[]): void {
    const matching = [...this.#screens.values()].filter(({ opening }) => kinds.includes(opening.ref.kind))
    log.fine(`rebuild: matched ${matching.length} of ${this.#screens.size} visible`)
    for (const screen of matching) screen.refresh()
  }

  refreshAll(): void {
    for (const screen of this.#screens.values()) screen.refresh()
  }

  /**
   * Whatever is being built for them is of no use any more. What belongs to another user doesn't stay in sight either, should
   * nothing else come.
   */
  renewAll({ isForeign }: { readonly isForeign: boolean }): void {
    for (const screen of this.#screens.values()) screen.renew({ isForeign })
  }
}
