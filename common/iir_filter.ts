/** A section of an equaliser: (b0 + b1 z⁻¹ + b2 z⁻²) / (1 + a1 z⁻¹ + a2 z⁻²). */
export class IirSos {
  readonly a1: number
  readonly a2: number
  readonly b0: number
  readonly b1: number
  readonly b2: number

  /** Takes the coefficients as they are derived, before the division by a0. */
  constructor([b0, b1, b2]: Coefficients, [a0, a1, a2]: Coefficients = [1, 0, 0]) {
    this.a1 = a1 / a0
    this.a2 = a2 / a0
    this.b0 = b0 / a0
    this.b1 = b1 / a0
    this.b2 = b2 / a0
  }

  /** How much louder a tone leaves the section, at 2 π frequency / sample rate. */
  magnitude(angle: number): number {
    const power = (c0: number, c1: number, c2: number) =>
      c0 ** 2 +
      c1 ** 2 +
      c2 ** 2 +
      2 * (c0 * c1 + c1 * c2) * Math.cos(angle) +
      2 * c0 * c2 * Math.cos(2 * angle)
    return Math.sqrt(power(this.b0, this.b1, this.b2) / power(1, this.a1, this.a2))
  }

  toString(): string {
    return `SOS[A1=${this.a1}, A2=${this.a2}, B0=${this.b0}, B1=${this.b1}, B2=${this.b2}]`
  }
}

type Coefficients = [number, number, number]

/** Sections that a signal passes one after the other. */
export class IirFilterSpec {
  readonly sections: readonly IirSos[]
  /** None: all. */
  readonly channel: number | undefined

  constructor(sections: readonly IirSos[], channel?: number) {
    this.sections = sections
    this.channel = channel
  }

  toString(): string {
    return `IirFilterSpec[channel=${this.channel} ${this.sections.join(',')}]`
  }
}

export interface EqualizerBand {
  readonly type: 'peakDip' | 'highShelf' | 'lowShelf' | 'lowPass' | 'highPass' | 'bandPass' | 'bandStop'
  /** In Hz. */
  readonly frequency: number
  readonly gainDb: number
  readonly q?: number | undefined
  /** Of a low or high pass: 1 to 6, a whole number. */
  readonly order?: number | undefined
}

/** The quality of a band that names none, or one that no filter has, as some headphone presets have them. */
const usualQ = 1

/** By order, the qualities of a cascade's second-order sections; an odd order begins with one of the first order. */
const cascades: Readonly<Record<number, readonly number[]>> = {
  1: [],
  2: [0.71],
  3: [1],
  4: [0.54, 1.31],
  5: [0.62, 1.62],
  6: [0.52, 0.71, 1.93],
}

/** Designs an equaliser's sections for sound of one sample rate. */
export class IirFilter {
  readonly sampleRate: number

  constructor(sampleRate = 44_100) {
    this.sampleRate = sampleRate
  }

  sectionsOf({ type, frequency, gainDb, q: given = usualQ, order = 1 }: EqualizerBand): readonly IirSos[] {
    const q = given > 0 ? given : usualQ
    switch (type) {
      case 'peakDip':
        return [this.equalizeFrequency(frequency, q, gainDb)]
      case 'highShelf':
        return [this.highShelf(frequency, q, gainDb)]
      case 'lowShelf':
        return [this.lowShelf(frequency, q, gainDb)]
      case 'lowPass':
        return this.butterworthLowPass(order, frequency).sections
      case 'highPass':
        return this.butterworthHighPass(order, frequency).sections
      case 'bandPass':
        return [this.bandPass(frequency, q)]
      case 'bandStop':
        return [this.bandStop(frequency, q)]
    }
  }

  equalizeFrequency(frequency: number, q: number, gainDb: number): IirSos {
    const { cosine, alpha } = this.#turn(frequency, q)
    const a = 10 ** (gainDb / 40)
    return new IirSos(
      [1 + alpha * a, -2 * cosine, 1 - alpha * a],
      [1 + alpha / a, -2 * cosine, 1 - alpha / a],
    )
  }

  lowShelf(frequency: number, q: number, gainDb: number): IirSos {
    return this.#shelf(frequency, q, gainDb, 1)
  }

  highShelf(frequency: number, q: number, gainDb: number): IirSos {
    return this.#shelf(frequency, q, gainDb, -1)
  }

  bandPass(frequency: number, q: number): IirSos {
    const { cosine, alpha } = this.#turn(frequency, q)
    return new IirSos([alpha, 0, -alpha], [1 + alpha, -2 * cosine, 1 - alpha])
  }

  bandStop(frequency: number, q: number): IirSos {
    const { cosine, alpha } = this.#turn(frequency, q)
    return new IirSos([1, -2 * cosine, 1], [1 + alpha, -2 * cosine, 1 - alpha])
  }

  lowPass1stOrder(frequency: number): IirSos {
    const k = this.#warped(frequency)
    return new IirSos([k, k, 0], [k + 1, k - 1, 0])
  }

  highPass1stOrder(frequency: number): IirSos {
    const k = this.#warped(frequency)
    return new IirSos([1, -1, 0], [k + 1, k - 1, 0])
  }

  lowPass2ndOrder(frequency: number, q: number): IirSos {
    const k = this.#warped(frequency)
    return new IirSos([k ** 2, 2 * k ** 2, k ** 2], resonance(k, q))
  }

  highPass2ndOrder(frequency: number, q: number): IirSos {
    return new IirSos([1, -2, 1], resonance(this.#warped(frequency), q))
  }

  butterworthLowPass(order: number, frequency: number): IirFilterSpec {
    return cascade(
      order,
      () => this.lowPass1stOrder(frequency),
      q => this.lowPass2ndOrder(frequency, q),
    )
  }

  butterworthHighPass(order: number, frequency: number): IirFilterSpec {
    return cascade(
      order,
      () => this.highPass1stOrder(frequency),
      q => this.highPass2ndOrder(frequency, q),
    )
  }

  /** `side` is 1 for what lies below the frequency and -1 for what lies above. */
  #shelf(frequency: number, q: number, gainDb: number, side: 1 | -1): IirSos {
    const { cosine, alpha } = this.#turn(frequency, q)
    const a = 10 ** (gainDb / 40)
    const slope = 2 * Math.sqrt(a) * alpha
    const tilt = side * cosine
    return new IirSos(
      [
        a * (a + 1 - (a - 1) * tilt + slope),
        side * 2 * a * (a - 1 - (a + 1) * tilt),
        a * (a + 1 - (a - 1) * tilt - slope),
      ],
      [a + 1 + (a - 1) * tilt + slope, side * -2 * (a - 1 + (a + 1) * tilt), a + 1 + (a - 1) * tilt - slope],
    )
  }

  #turn(frequency: number, q: number): { cosine: number; alpha: number } {
    const angle = (2 * Math.PI * frequency) / this.sampleRate
    return { cosine: Math.cos(angle), alpha: Math.sin(angle) / (2 * q) }
  }

  #warped(frequency: number): number {
    return Math.tan((Math.PI * frequency) / this.sampleRate)
  }
}

const resonance = (k: number, q: number): Coefficients => [
  k ** 2 + k / q + 1,
  2 * (k ** 2 - 1),
  k ** 2 - k / q + 1,
]

function cascade(order: number, first: () => IirSos, second: (q: number) => IirSos): IirFilterSpec {
  const qualities = cascades[order]
  if (!qualities) throw new RangeError(`invalid order: ${order}`)
  return new IirFilterSpec([...(order % 2 === 1 ? [first()] : []), ...qualities.map(second)])
}

/** How much louder a tone leaves all these sections; 1 without any. */
export function magnitudeAt(sections: readonly IirSos[], frequency: number, sampleRate = 44_100): number {
  const angle = (2 * Math.PI * frequency) / sampleRate
  return sections.reduce((product, section) => product * section.magnitude(angle), 1)
}
