/** Nodes through which the sound goes, from the first to the last. */
export interface Stretch {
  readonly first: AudioNode
  readonly last: AudioNode
}

/** In seconds. New filters are empty: they take the sound in for a while before they are heard. */
const settling = 0.1
const fade = 0.03

/** What the sound passes between two nodes. Goes over to something else while it plays, without a click. */
export class SoundChangeover {
  readonly #from: AudioNode
  readonly #to: AudioNode
  #present: { first: AudioNode; level: GainNode } | undefined
  #isChanging = false
  /** The newest wish waits until a change has ended. */
  #wish: (() => Stretch) | undefined

  constructor(from: AudioNode, to: AudioNode) {
    this.#from = from
    this.#to = to
  }

  change(build: () => Stretch): void {
    this.#wish = build
    if (!this.#isChanging) this.#begin()
  }

  #begin(): void {
    const build = this.#wish
    if (!build) return
    this.#wish = undefined
    const { context } = this.#from
    const { first, last } = build()
    const old = this.#present
    const next = { first, level: new GainNode(context, { gain: old ? 0 : 1 }) }
    this.#present = next
    this.#from.connect(first)
    last.connect(next.level).connect(this.#to)
    if (!old) return
    this.#isChanging = true
    const begin = context.currentTime + settling
    const end = begin + fade
    next.level.gain.setValueAtTime(0, begin).linearRampToValueAtTime(1, end)
    old.level.gain.setValueAtTime(1, begin).linearRampToValueAtTime(0, end)
    // Silence tells when that is over: the clock of the sound stands while it is paused.
    const silence = new ConstantSourceNode(context, { offset: 0 })
    silence.connect(this.#to)
    silence.start()
    silence.stop(end)
    silence.onended = () => {
      this.#from.disconnect(old.first)
      old.level.disconnect()
      this.#isChanging = false
      this.#begin()
    }
  }
}
