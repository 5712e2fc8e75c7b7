import { ChangeNotifier, type ValueListenable } from '#common/change_notifier.ts'
import { clock, type Timer } from '#common/clock.ts'
import type { LifecycleState } from '#platform/lifecycle/lifecycle.ts'
import type { Bit } from '#src/bits/bit.ts'
import { renewalHeldAnswer, screenAnswer } from '#src/connectivity/network/answers/screen_answer.ts'
import type { ConnectivityCubit } from '#src/connectivity/network/connectivity_cubit.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'
import { type BannerText, bannerTextOf, familyOf, waitsAfterActivation } from './banner_text.ts'

/** What is new must hold for so long before it shows, and a renewal of the session for so long. */
const holdTime = 1000
const renewalTime = 5000
const activationTime = 60_000
const minute = 60_000

export interface ConnectivityBannerOptions {
  readonly source: Pick<ConnectivityCubit, 'state' | 'stream'>
  /** While its value is true, whoever was signed out elsewhere is offered to log in again. */
  readonly offer: Bit
  readonly lifecycle: ValueListenable<LifecycleState | undefined>
  /** When the application last came to the foreground, if it has. */
  readonly activatedAt: () => number | undefined
}

/** Decides what the banner says, and when: nothing that is over in a moment, and nothing old. */
export class ConnectivityBanner extends ChangeNotifier {
  readonly #options: ConnectivityBannerOptions
  readonly #leave: () => void
  #target: BannerText | undefined
  #shown: BannerText | undefined
  #hold: Timer | undefined
  #renewal: Timer | undefined
  #isRenewalLong = false
  #redraw: Timer | undefined

  constructor(options: ConnectivityBannerOptions) {
    super()
    this.#options = options
    const { source, offer, lifecycle } = options
    this.#shown = this.#target = this.#targetNow()
    const subscription = source.stream.subscribe(this.#update)
    offer.addListener(this.#update)
    lifecycle.addListener(this.#draw)
    this.#leave = () => {
      subscription.unsubscribe()
      offer.removeListener(this.#update)
      lifecycle.removeListener(this.#draw)
    }
    this.#planRedraw()
  }

  /** None while there is nothing to say. */
  get text(): BannerText | undefined {
    const isSeen = this.#options.lifecycle.value === 'resumed' && this.#waitsUntil === undefined
    return isSeen ? this.#shown : undefined
  }

  /** When the server last answered. */
  get lastSeen(): Date | undefined {
    const { verdict, lastSuccessAt } = this.#facts.connection
    if (verdict === 'reachable') return new Date(clock.now())
    return lastSuccessAt === undefined ? undefined : new Date(lastSuccessAt)
  }

  override dispose(): void {
    this.#leave()
    for (const timer of [this.#hold, this.#renewal, this.#redraw]) timer?.cancel()
    super.dispose()
  }

  get #facts(): Facts {
    return this.#options.source.state
  }

  /** Goes by the connection underneath while the session is only just being renewed. */
  #targetNow(): BannerText | undefined {
    const answer = screenAnswer(this.#facts)
    if (answer !== 'renewingSession') {
      this.#renewal?.cancel()
      this.#renewal = undefined
      this.#isRenewalLong = false
    } else if (!this.#isRenewalLong) {
      this.#renewal ??= clock.after(renewalTime, this.#onLongRenewal)
    }
    const seen = this.#renewal && !this.#isRenewalLong ? renewalHeldAnswer(this.#facts) : answer
    return bannerTextOf(this.#facts, seen, this.#options.offer.value === true)
  }

  readonly #onLongRenewal = (): void => {
    this.#isRenewalLong = true
    this.#target = this.#targetNow()
    this.#show()
  }

  readonly #update = (): void => {
    const before = familyOf(this.#target)
    this.#target = this.#targetNow()
    if (familyOf(this.#target) === familyOf(this.#shown)) this.#show()
    else if (!this.#hold || familyOf(this.#target) !== before) {
      this.#hold?.cancel()
      this.#hold = clock.after(holdTime, this.#show)
    }
  }

  readonly #show = (): void => {
    this.#hold?.cancel()
    this.#hold = undefined
    this.#shown = this.#target
    this.#draw()
  }

  readonly #draw = (): void => {
    this.#planRedraw()
    this.notifyListeners()
  }

  /** None when the text may be seen. */
  get #waitsUntil(): number | undefined {
    const activatedAt = this.#options.activatedAt()
    if (!this.#shown || activatedAt === undefined || !waitsAfterActivation(this.#shown)) return undefined
    const end = activatedAt + activationTime
    return clock.now() < end ? end : undefined
  }

  #planRedraw(): void {
    this.#redraw?.cancel()
    const time = this.#waitsUntil ?? this.#nextMinute()
    this.#redraw = time === undefined ? undefined : clock.after(time - clock.now(), this.#draw)
  }

  /** When it is another number of minutes since the server was last seen. */
  #nextMinute(): number | undefined {
    const since = this.#shown === 'serverDown' ? this.lastSeen?.getTime() : undefined
    if (since === undefined) return undefined
    return since + (Math.floor((clock.now() - since) / minute) + 1) * minute
  }
}
