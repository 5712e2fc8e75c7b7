import { Subject, type Subscription } from 'rxjs'
import { type ValueListenable, ValueNotifier } from '#common/change_notifier.ts'
import { clock, type Timer } from '#common/clock.ts'
import type { Sound, SoundCommand, SoundMaker, SoundReport } from '#common/sound.ts'
import { ClockMaker } from './clock_maker.ts'

/** The page, as far as it can be heard. */
export interface PageSound extends SoundMaker {
  readonly isConnected: ValueListenable<boolean>
  /** The browser wants the page to be touched before it makes a sound. */
  readonly isHeldBack: ValueListenable<boolean>
}

/** So long a page may be away, as when somebody loads it anew, before the music stops. */
const patience = 3000

/**
 * Where the phone's sound goes: to the page, and without one to a clock. What plays moves from one to the other, and
 * goes on where it was.
 */
export class SoundOutput implements SoundMaker {
  readonly reports = new Subject<SoundReport>()
  /** The sound has left its listener. */
  onLost = () => {}
  /** Why nothing can be heard of whatever plays. */
  readonly silence = new ValueNotifier<'closed' | 'untouched' | undefined>(undefined)
  /** By a call, until whose end nothing else can begin. */
  isTaken = false
  readonly #clock = new ClockMaker()
  #page: PageSound | undefined
  /** Also while a page is there. */
  #isSilent = false
  #maker: SoundMaker = this.#clock
  #listening: Subscription
  #losing: Timer | undefined
  #current: { sound: Sound; at: number } | undefined
  /** Where the current sound shall go on. What is reported until it does is from before the wish. */
  #soughtAt: number | undefined
  /** Its listener waits for more of it to come. */
  #isWaiting = false
  #next: Sound | undefined
  #isPaused = false
  /** The last command of each kind that holds until the next. */
  readonly #lasting = new Map<SoundCommand['type'], SoundCommand>()

  constructor() {
    this.#listening = this.#listen()
  }

  usePage(page: PageSound): void {
    this.#page?.isConnected.removeListener(this.#choose)
    this.#page?.isHeldBack.removeListener(this.#explain)
    this.#page = page
    page.isConnected.addListener(this.#choose)
    page.isHeldBack.addListener(this.#explain)
    this.#choose()
  }

  set isSilent(value: boolean) {
    this.#isSilent = value
    this.#choose()
  }

  send(command: SoundCommand): void {
    this.#remember(command)
    this.#maker.send(command)
  }

  get isWaiting(): boolean {
    return this.#isWaiting
  }

  #remember(command: SoundCommand): void {
    switch (command.type) {
      case 'play':
        this.#current = command
        this.#soughtAt = undefined
        this.#isWaiting = false
        this.#isPaused = command.isPaused
        break
      case 'queue':
        this.#next = command.sound
        break
      case 'pause':
        this.#isPaused = command.isPaused
        break
      case 'seek':
        if (this.#current?.sound.id !== command.id) break
        this.#current.at = command.at
        this.#soughtAt = command.at
        break
      case 'stop':
        if (this.#current?.sound.id === command.id) this.#current = undefined
        break
      case 'level': {
        const leveled = (sound: Sound) => ({
          ...sound,
          gainDb: command.gainsDb.find(({ id }) => id === sound.id)?.gainDb ?? sound.gainDb,
        })
        if (this.#current) this.#current = { ...this.#current, sound: leveled(this.#current.sound) }
        this.#next &&= leveled(this.#next)
        break
      }
      default:
        this.#lasting.set(command.type, command)
    }
  }

  readonly #choose = (): void => {
    const isPageThere = this.#page?.isConnected.value === true
    const maker = this.#page && isPageThere && !this.#isSilent ? this.#page : this.#clock
    if (maker !== this.#maker) {
      this.#moveTo(maker)
      this.#losing?.cancel()
      this.#losing = isPageThere ? undefined : clock.after(patience, this.#lose)
    }
    this.#explain()
  }

  readonly #lose = (): void => {
    this.#losing = undefined
    this.#explain()
    this.onLost()
  }

  readonly #explain = (): void => {
    const isClosed = this.#page?.isConnected.value === false && !this.#losing
    const isUntouched = this.#page?.isHeldBack.value === true
    this.silence.value = isClosed ? 'closed' : isUntouched ? 'untouched' : undefined
  }

  #moveTo(maker: SoundMaker): void {
    const current = this.#current
    this.#listening.unsubscribe()
    if (current) this.#maker.send({ type: 'stop', id: current.sound.id })
    this.#maker.send({ type: 'queue', sound: undefined })
    this.#maker = maker
    this.#listening = this.#listen()
    for (const command of this.#lasting.values()) maker.send(command)
    // The clock doesn't know that nothing comes, and would go on alone.
    const isPaused = this.#isPaused || (maker === this.#clock && this.#isWaiting)
    if (current) maker.send({ type: 'play', ...current, isPaused })
    maker.send({ type: 'queue', sound: this.#next })
  }

  #listen(): Subscription {
    return this.#maker.reports.subscribe(report => {
      if ('id' in report && report.id === this.#current?.sound.id && !this.#follow(report, this.#current))
        return
      this.reports.next(report)
    })
  }

  /** False for what is no longer true. */
  #follow(report: SoundReport, current: { at: number }): boolean {
    const isWaiting = report.type === 'time' && report.isWaiting === true
    if ((report.type === 'started' || isWaiting) && report.at === Math.round(this.#soughtAt ?? report.at))
      this.#soughtAt = undefined
    if (report.type === 'ended') {
      this.#current = this.#next && { sound: this.#next, at: 0 }
      this.#soughtAt = undefined
      this.#next = undefined
    }
    if (this.#soughtAt !== undefined) return report.type === 'failed'
    this.#isWaiting = isWaiting
    if (report.type === 'time') current.at = report.at
    return true
  }
}
