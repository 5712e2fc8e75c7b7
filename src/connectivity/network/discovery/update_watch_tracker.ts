import { clock } from '#common/clock.ts'
import type { UpdateWatch } from '#src/connectivity/network/facts.ts'
import { type DiscoveredServer, isUpToDate } from './discovered_server.ts'

/** What has been seen of an update of the server's software. */
class UpdateProgress {
  readonly sawUpdate: boolean
  readonly sawUpToDate: boolean
  readonly isReady: boolean

  constructor(sawUpdate = false, sawUpToDate = false, isReady = false) {
    this.sawUpdate = sawUpdate
    this.sawUpToDate = sawUpToDate
    this.isReady = isReady
  }

  after(server: DiscoveredServer | undefined): UpdateProgress {
    if (!server) return this
    const isCurrent = isUpToDate(server.updateStatus)
    return new UpdateProgress(
      this.sawUpdate || !isCurrent,
      this.sawUpToDate || server.updateStatus === 'upToDate',
      server.loadStatus === 'ready' && isCurrent,
    )
  }

  /** From now on the server has yet to be seen up to date. */
  askedAgain(): UpdateProgress {
    return new UpdateProgress(this.sawUpdate, false, this.isReady)
  }
}

/**
 * Watches the server update itself, through the cloud, until it is over. Someone who waits for the update asks for the
 * watch, with a time limit that counts only while the application is in the foreground; the lockout gate holds it for as
 * long as it shows that server and application don't match.
 */
export class UpdateWatchTracker {
  #state: UpdateWatch = 'none'
  #progress = new UpdateProgress()
  #isHeld = false
  #isAsked = false
  #limitAt: number | undefined
  /** While the limit doesn't run. */
  #limitLeft: number | undefined

  get state(): UpdateWatch {
    return this.#state
  }

  ask(
    limit: number,
    server: DiscoveredServer | undefined,
    { isForeground }: { isForeground: boolean },
  ): void {
    const isAgain = this.#state === 'watching'
    this.#progress = (isAgain ? this.#progress.askedAgain() : new UpdateProgress()).after(server)
    this.#state = 'watching'
    this.#isAsked = true
    this.#limitAt = undefined
    this.#limitLeft = limit
    if (isForeground) this.resumed()
  }

  /** `mayRun`: somebody is signed in and a server is bound. `isConfirmed`: that server answers. */
  follow(
    server: DiscoveredServer | undefined,
    { mayRun, isConfirmed }: { mayRun: boolean; isConfirmed: boolean },
  ): void {
    if (!mayRun) {
      if (this.#state === 'watching') this.#state = 'none'
      this.#isAsked = false
      this.#stopLimit()
      return
    }
    if (this.#isHeld && this.#state === 'none') {
      this.#progress = new UpdateProgress().after(server)
      this.#state = 'watching'
    }
    const isOpen = this.#state === 'watching' || this.#state === 'timedOut'
    if (isOpen && isConfirmed && this.#mayEnd) {
      this.#state = 'ended'
      this.#stopLimit()
    }
  }

  /** The cloud has told about the server. */
  took(server: DiscoveredServer | undefined): void {
    this.#progress = this.#progress.after(server)
    const { sawUpdate, sawUpToDate, isReady } = this.#progress
    if (isReady && (sawUpdate || sawUpToDate)) this.#isAsked = false
    const isOutOfDate = server !== undefined && !isUpToDate(server.updateStatus)
    if (this.#isHeld && this.#state === 'ended' && isOutOfDate) this.#state = 'watching'
  }

  hold(isHeld: boolean): void {
    this.#isHeld = isHeld
    if (!isHeld && this.#state === 'watching' && !this.#hasLimit) this.#state = 'none'
  }

  /** When the cloud is to be asked, if `earliest` is the first moment at which it may be. */
  dueAt(earliest: number): number | undefined {
    const isWanted = this.#isAsked && this.#limitAt !== undefined && earliest < this.#limitAt
    return this.#isHeld || isWanted ? earliest : undefined
  }

  /** Lets time pass; gives when to ask again. */
  applyLimit(): number | undefined {
    if (this.#limitAt === undefined || clock.elapsed() < this.#limitAt) return this.#limitAt
    this.#timeOut()
    return undefined
  }

  paused(): void {
    if (this.#limitAt === undefined) return
    const left = this.#limitAt - clock.elapsed()
    if (left <= 0) return this.#timeOut()
    this.#limitAt = undefined
    this.#limitLeft = left
  }

  resumed(): void {
    if (this.#limitLeft === undefined) return
    this.#limitAt = clock.elapsed() + this.#limitLeft
    this.#limitLeft = undefined
  }

  forget(): void {
    this.#state = 'none'
    this.#isAsked = false
    this.#stopLimit()
  }

  get #hasLimit(): boolean {
    return this.#limitAt !== undefined || this.#limitLeft !== undefined
  }

  get #mayEnd(): boolean {
    const { sawUpdate, sawUpToDate, isReady } = this.#progress
    return isReady && (sawUpdate || (this.#hasLimit && sawUpToDate))
  }

  #timeOut(): void {
    this.#stopLimit()
    this.#isAsked = false
    if (this.#state === 'watching') this.#state = 'timedOut'
  }

  #stopLimit(): void {
    this.#limitAt = undefined
    this.#limitLeft = undefined
  }
}
