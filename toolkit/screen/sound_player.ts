import type { Sound, SoundFailure, SoundProcessing, SoundReport } from '#common/sound.ts'
import { ReadingFailure } from './sound_failure.ts'
import { outputRate, SoundGraph } from './sound_graph.ts'
import { Voice } from './sound_voice.ts'

/** In seconds: so much is decoded ahead, of files that are decoded at once, and a sound gets so much time to set out. */
const ahead = 5
const wholeAhead = 30
const lead = 0.05
/** So much must be there before it begins, and before it goes on where more was missing: else, a slow line stammers. */
const breath = 1.5
/** Twice as much where it last went on no longer ago: some music comes in pieces that are longer than a breath. */
const shortStretch = 20
/** In milliseconds: a shorter silence is nothing to speak of. */
const shortestWait = 1000
const turnInterval = 100
const turnsPerReport = 4
/** Every sound sets out held back; only after so many turns somebody has to do something. */
const turnsHeldBack = 5

/** In Hz. Browsers without a decoder for pieces, such as Safari before 26, still decode a file at once, at any rate. */
const wholeRate = typeof AudioDecoder === 'undefined' ? 44_100 : undefined

/** Some browsers want the page to be touched for each new thing that sounds, also for a new clock. They refuse at once. */
const isTouchWanted = () =>
  Promise.race([new Audio().play(), undefined]).then(
    () => false,
    () => true,
  )

/** Firefox calls a clock suspended until the loudspeaker has started, but says whether the page has to be touched. */
function isOnlySlow(context: AudioContext): boolean {
  const browser: Navigator & { getAutoplayPolicy?(context: AudioContext): string } = navigator
  return browser.getAutoplayPolicy?.(context) === 'allowed'
}

/** Reads on until there are so many seconds, or the end. */
async function readOn(
  voice: Voice,
  pieces: Awaited<ReturnType<Voice['read']>>[],
  enough: number,
): Promise<void> {
  const seconds = () => pieces.reduce((sum, piece) => sum + (piece?.duration ?? enough), 0)
  while (seconds() < enough) pieces.push(await voice.read())
}

/** Plays one sound after another without a gap. */
export class SoundPlayer {
  readonly #report: (report: SoundReport) => void
  readonly #onHeldBack: (isHeldBack: boolean) => void
  #graph: SoundGraph | undefined
  /** In Hz, while all sounds are brought to one sample rate. */
  #steadyRate = wholeRate
  #current: Voice | undefined
  #next: Voice | undefined
  /** Up to here sound is on its way, on the clock of the graph; 0 when there is none. */
  #writtenTo = 0
  /** On the same clock: after the last silence in the middle of a sound. */
  #wentOnAt = Number.NEGATIVE_INFINITY
  #isPaused = false
  /** The last sound came to its end, and what is queued now follows it. */
  #goesOn = false
  #isFeeding = false
  #timer: ReturnType<typeof setInterval> | undefined
  #turns = 0
  #heldBackFor = 0
  /** When the listener last had what he wants. */
  #contentAt = 0
  #processing: SoundProcessing | undefined
  #volume = 1

  /** `onHeldBack` hears on and on whether the browser wants the page to be touched before it makes a sound. */
  constructor(report: (report: SoundReport) => void, onHeldBack: (isHeldBack: boolean) => void) {
    this.#report = report
    this.#onHeldBack = onHeldBack
  }

  get sound(): Sound | undefined {
    return this.#current?.sound
  }

  play(sound: Sound, at: number, isPaused: boolean): void {
    this.#isPaused = isPaused
    this.#goesOn = false
    this.#steadyRate = wholeRate
    this.#playFrom(sound, at / 1000)
  }

  queue(sound: Sound | undefined): void {
    this.#next?.dispose()
    this.#next = sound && new Voice(sound, 0, this.#steadyRate)
    this.#writtenTo = this.#current?.endsAt ?? this.#writtenTo
    if (this.#current || !this.#goesOn || !this.#next) return
    this.#advance()
    this.#begin()
  }

  pause(isPaused: boolean): void {
    this.#isPaused = isPaused
    this.#wake()
  }

  seek(id: number, at: number): void {
    if (this.#current?.sound.id === id) this.play(this.#current.sound, at, this.#isPaused)
  }

  stop(id = this.#current?.sound.id): void {
    if (!this.#current || this.#current.sound.id !== id) return
    this.#current.dispose()
    this.#current = undefined
    this.#goesOn = false
    this.#renewNext()
    this.#rest()
  }

  level(id: number, gainDb: number): void {
    for (const voice of [this.#current, this.#next]) if (voice?.sound.id === id) voice.level(gainDb)
  }

  set volume(volume: number) {
    this.#volume = volume
    if (this.#graph) this.#graph.volume = volume
  }

  process(processing: SoundProcessing): void {
    this.#processing = processing
    this.#graph?.process(processing)
  }

  /** The page is touched, without which browsers start no clock. */
  touch(): void {
    if (!this.#graph && this.#steadyRate) {
      // What it is for may begin only much later.
      this.#graphFor(this.#steadyRate)
      // Asked for the first time while something plays, this would end the system's player.
      outputRate()
    }
    this.#wake()
  }

  /** Lets the clock of the sound run or stand, as far as the browser allows it. */
  #wake(): void {
    this.#graph?.clock.run(!this.#isPaused && this.#current !== undefined)
  }

  /** Some of it may have been on its way already, behind what plays no more. */
  #renewNext(): void {
    this.#next?.dispose()
    this.#next &&= new Voice(this.#next.sound, 0, this.#steadyRate)
  }

  #playFrom(sound: Sound, from: number): void {
    this.#current?.dispose()
    this.#current = new Voice(sound, from, this.#steadyRate)
    this.#renewNext()
    this.#begin()
  }

  #begin(): void {
    this.#writtenTo = 0
    this.#contentAt = performance.now()
    this.#timer ??= setInterval(() => this.#turn(), turnInterval)
    this.#wake()
    void this.#feed()
  }

  #rest(): void {
    this.#onHeldBack(false)
    clearInterval(this.#timer)
    this.#timer = undefined
    this.#wake()
  }

  // — What is heard —

  #turn(): void {
    void this.#feed()
    const voice = this.#current
    if (!voice) return
    this.#graph?.clock.watch()
    const context = this.#graph?.context
    const { currentTime: now = 0, state } = context ?? {}
    const isHeldBack = context?.state === 'suspended' && !this.#isPaused && !isOnlySlow(context)
    this.#heldBackFor = isHeldBack ? this.#heldBackFor + 1 : 0
    this.#onHeldBack(this.#heldBackFor > turnsHeldBack)
    const isDry = voice.startsAt === undefined || (voice.endsAt === undefined && now > this.#writtenTo)
    if (!isDry || this.#isPaused || state === 'suspended') this.#contentAt = performance.now()
    if (performance.now() - this.#contentAt > shortestWait) {
      // All of its file has to come first, which may take longer than the phone waits for a beginning.
      if (this.#steadyRate && voice.isOpen && !voice.isStarted) {
        this.#tellStart(voice)
        this.#turns = -1
      }
      this.#tellTime(voice, { isWaiting: true })
    }
    if (isDry || voice.startsAt === undefined || now < voice.startsAt || state !== 'running') return
    const { id } = voice.sound
    this.#tellStart(voice)
    if (voice.endsAt !== undefined && now >= voice.endsAt) {
      this.#advance()
      this.#report({ type: 'ended', id })
      if (this.#current) this.#turn()
      else this.#rest()
    } else this.#tellTime(voice)
  }

  #tellStart(voice: Voice): void {
    if (voice.isStarted) return
    voice.isStarted = true
    const at = Math.round(voice.from * 1000)
    this.#report({ type: 'started', id: voice.sound.id, at, outputRate: outputRate() })
  }

  /** Every few turns. */
  #tellTime({ sound, from, startsAt }: Voice, { isWaiting = false } = {}): void {
    if (++this.#turns % turnsPerReport !== 0) return
    const now = Math.min(this.#graph?.context.currentTime ?? 0, this.#writtenTo)
    const heard = startsAt === undefined ? 0 : now - startsAt
    const at = Math.round((from + heard) * 1000)
    const isClipping = !isWaiting && this.#graph?.isClipping() === true
    this.#report({ type: 'time', id: sound.id, at, isClipping, isWaiting })
  }

  #advance(): void {
    this.#current?.dispose()
    this.#current = this.#next
    this.#next = undefined
    this.#goesOn = !this.#current
  }

  #fail(voice: Voice, reason: SoundFailure, message: string): void {
    const { id } = voice.sound
    if (voice === this.#current) this.stop()
    else {
      this.#next?.dispose()
      this.#next = undefined
    }
    this.#report({ type: 'failed', id, reason, message })
  }

  // — What is on its way —

  async #feed(): Promise<void> {
    if (this.#isFeeding) return
    this.#isFeeding = true
    for (;;) {
      const voice = [this.#current, this.#next].find(one => one && one.endsAt === undefined)
      const soon = (this.#graph?.context.currentTime ?? 0) + (this.#steadyRate ? wholeAhead : ahead)
      const isAhead = this.#writtenTo > soon
      if (!voice || isAhead) break
      try {
        if (!(await this.#feedOn(voice))) break
      } catch (error) {
        const { reason, message } =
          error instanceof ReadingFailure ? error : { reason: 'corrupt' as const, message: String(error) }
        if (this.#isHere(voice)) this.#fail(voice, reason, message)
      }
    }
    this.#isFeeding = false
  }

  #isHere(voice: Voice): boolean {
    return voice === this.#current || voice === this.#next
  }

  /** False when this sound has to wait. */
  async #feedOn(voice: Voice): Promise<boolean> {
    const sampleRate = await voice.open()
    if (!this.#isHere(voice)) return true
    // The loudspeaker changes its sample rate only between two sounds.
    if (voice !== this.#current && sampleRate !== this.#graph?.context.sampleRate) return false
    const pieces = [await voice.read()]
    if (!this.#isHere(voice) || (await this.#keepsClock(voice, sampleRate))) return true
    const graph = this.#graphFor(sampleRate)
    const earliest = Math.ceil((graph.context.currentTime + lead / 5) * sampleRate) / sampleRate
    if (this.#writtenTo < earliest) {
      const isSlow = voice.startsAt !== undefined && this.#writtenTo - this.#wentOnAt < shortStretch
      await readOn(voice, pieces, isSlow ? 2 * breath : breath)
      if (!this.#isHere(voice)) return true
      const at = Math.ceil((graph.context.currentTime + lead) * sampleRate) / sampleRate
      // Its listener had to wait, and hears the rest later.
      if (voice.startsAt !== undefined) {
        voice.startsAt += at - this.#writtenTo
        this.#wentOnAt = at
      }
      this.#writtenTo = at
    }
    voice.startsAt ??= this.#writtenTo
    for (const piece of pieces) {
      if (piece) this.#writtenTo += voice.schedule(graph, piece, this.#writtenTo)
      else voice.endsAt = this.#writtenTo
    }
    return true
  }

  /** True where the page would have to be touched for another clock: the sound then begins anew at the rate of this one. */
  async #keepsClock({ sound, from }: Voice, sampleRate: number): Promise<boolean> {
    const context = this.#graph?.context
    const hasRun = context !== undefined && context.currentTime > 0
    if (!hasRun || context.sampleRate === sampleRate || sound.lengthMs === undefined) return false
    if (!(await isTouchWanted())) return false
    this.#steadyRate = context.sampleRate
    this.#playFrom(sound, from)
    return true
  }

  #graphFor(sampleRate: number): SoundGraph {
    if (this.#graph?.context.sampleRate === sampleRate) return this.#graph
    void this.#graph?.context.close()
    this.#graph = new SoundGraph(sampleRate)
    this.#graph.volume = this.#volume
    this.#graph.process(this.#processing)
    this.#writtenTo = 0
    this.#wake()
    return this.#graph
  }
}
