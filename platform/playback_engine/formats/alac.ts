/** What stands in front of the music in every file. */
export interface AlacConfig {
  /** In samples. */
  frameLength: number
  bitsPerSample: number
  channels: number
  sampleRate: number
  /** How the codes of small numbers follow the music: first mean, weight of the newest, and longest code. */
  firstMean: number
  /**
   * Each channel of a frame scales this by quarters of its own.
   */
  weight: number
  longestCode: number
}

/**
 * Needs at least 24 bytes, with the largest byte of each number first; a shorter view throws a
 * RangeError.
 */
export function readAlacConfig(view: DataView): AlacConfig {
  return {
    frameLength: view.getUint32(0),
    bitsPerSample: view.getUint8(5),
    weight: view.getUint8(6),
    firstMean: view.getUint8(7),
    longestCode: view.getUint8(8),
    channels: view.getUint8(9),
    sampleRate: view.getUint32(20),
  }
}

/**
 * `place` counts bits, not bytes, and the functions below move it themselves to skip something.
 */
class BitReader {
  readonly bytes: Uint8Array
  place: number

  constructor(bytes: Uint8Array, place = 0) {
    this.bytes = bytes
    this.place = place
  }

  /** The next 32, with zeros behind the end. */
  get #next(): number {
    const { bytes, place } = this
    const at = place >> 3
    if (at >= bytes.length) throw new RangeError('The frame has ended')
    const [first, shift] = [(bytes[at]! << 24) | (bytes[at + 1]! << 16) | (bytes[at + 2]! << 8), place & 7]
    // Five bytes are needed unless the place is at the start of a byte. With a shift of 3, the
    // fifth gives its upper 3 bits; with 0, it is shifted out entirely. Bytes behind the end are
    // undefined, which bit operations take as 0.
    return ((first | bytes[at + 3]!) << shift) | (bytes[at + 4]! >> (8 - shift))
  }

  /** At most 32. */
  read(bits: number): number {
    // A shift by 32 does nothing in JavaScript, so without this line no bits would give all 32.
    if (bits === 0) return 0
    const value = this.#next >>> (32 - bits)
    this.place += bits
    return value
  }

  /**
   * The shift keeps the sign. There must be at least one bit, as 0 isn't caught here.
   */
  signed(bits: number): number {
    const value = this.#next >> (32 - bits)
    this.place += bits
    return value
  }

  /** How many ones come next. */
  get ones(): number {
    // Only looks: the caller moves the place.
    return Math.clz32(~this.#next)
  }
}

const longestPrefix = 9

/** So many ones, a zero, and some bits; large numbers stand as they are behind nine ones. */
function readCode(bits: BitReader, length: number, plainBits: number): number {
  const ones = Math.min(bits.ones, longestPrefix)
  bits.place += ones
  if (ones === longestPrefix) return bits.read(plainBits)
  bits.place++
  const number = ones * ((1 << length) - 1)
  if (length === 1) return number
  // The two smallest rests take a bit less.
  const rest = bits.read(length - 1)
  // With a length of 3, each leading one is worth 7. Two ones make 14, and the rest adds 0 to 6: a
  // rest of 0 gives 14, and a rest of 3 gives 19 or 20 by the last bit.
  return rest === 0 ? number : number + rest * 2 + bits.read(1) - 1
}

/** What the prediction has missed. */
function readResiduals(
  bits: BitReader,
  residuals: Int32Array,
  sampleBits: number,
  { firstMean, longestCode }: AlacConfig,
  weight: number,
): void {
  let mean = firstMean
  let isBehindZeros = 0
  for (let index = 0; index < residuals.length; ) {
    // `mean` is kept at 512 times the usual size. A mean of 2560 gives a length of 3, and 0 gives
    // 1.
    const length = Math.min(31 - Math.clz32((mean >>> 9) + 3), longestCode)
    const code = readCode(bits, length, sampleBits)
    // The number behind a run of zeros can't be 0, or the run would have been longer, so it is
    // written as one less.
    const folded = code + isBehindZeros
    // Signs are folded into even and odd: 0, 1, 2, 3, 4 stand for 0, -1, 1, -2, 2.
    residuals[index++] = folded % 2 === 0 ? folded / 2 : -(folded + 1) / 2
    mean = code > 0xffff ? 0xffff : weight * folded + mean - ((weight * mean) >>> 9)
    isBehindZeros = 0
    if (mean >= 128 || index >= residuals.length) continue
    // A small mean makes zeros likely, so their count follows at once. A mean of 0 gives a length
    // of 8, and 100 gives 2.
    const runLength = Math.clz32(mean) - 24 + ((mean + 16) >>> 6)
    const zeros = readCode(bits, runLength, 16)
    // `fill` stops at the end of the array, so a run that is too long ends the loop without
    // writing elsewhere.
    residuals.fill(0, index, index + zeros)
    index += zeros
    isBehindZeros = zeros < 0xffff ? 1 : 0
    mean = 0
  }
}

/** Adds up differences in place. */
function integrate(samples: Int32Array, end: number, unused: number): void {
  for (let index = 1; index < end; index++)
    samples[index] = ((samples[index]! + samples[index - 1]!) << unused) >> unused
}

/** Makes samples of residuals in place. The coefficients learn from each. */
function predict(samples: Int32Array, coefficients: Int16Array, shift: number, sampleBits: number): void {
  const order = coefficients.length
  const unused = 32 - sampleBits
  if (order === 0) return
  // There aren't enough earlier samples to predict these from, so they are written as differences
  // to the one before.
  integrate(samples, Math.min(order + 1, samples.length), unused)
  const half = shift > 0 ? 1 << (shift - 1) : 0
  for (let index = order + 1; index < samples.length; index++) {
    // The sample just before those that the coefficients weigh; they work on distances from it.
    const base = samples[index - order - 1]!
    let sum = half
    for (let place = 0; place < order; place++)
      sum = (sum + Math.imul(coefficients[place]!, samples[index - 1 - place]! - base)) | 0
    // Kept because the next line overwrites it, and the learning needs it.
    let missed = samples[index]!
    samples[index] = ((missed + base + (sum >> shift)) << unused) >> unused
    const sign = Math.sign(missed)
    // Goes from the oldest sample to the newest and moves each coefficient by at most 1 towards
    // what was missed. It stops once the steps would have made up for the miss; where nothing was
    // missed, nothing is learnt.
    for (let place = order - 1; place >= 0 && missed * sign > 0; place--) {
      const difference = base - samples[index - 1 - place]!
      const direction = Math.sign(difference) * sign
      coefficients[place]! -= direction
      missed -= (order - place) * ((direction * difference) >> shift)
    }
  }
}

/** One or two channels of a frame. */
function readElement(bits: BitReader, config: AlacConfig, count: 1 | 2): Int32Array[] {
  bits.place += 16
  const isShort = bits.read(1) === 1
  const lowBits = bits.read(2) * 8
  const isPlain = bits.read(1) === 1
  const length = isShort ? bits.read(32) : config.frameLength
  // Comes before the arrays are made, since a damaged frame could ask for billions of samples.
  if (length > config.frameLength) throw new RangeError('The frame is too long')
  const channels = Array.from({ length: count }, () => new Int32Array(length))
  if (isPlain) {
    for (let index = 0; index < length; index++)
      for (const channel of channels) channel[index] = bits.signed(config.bitsPerSample)
    return channels
  }
  const mixShift = bits.read(8)
  const mixWeight = bits.signed(8)
  const predictions = channels.map(() => {
    const [mode, shift, weight, order] = [bits.read(4), bits.read(4), bits.read(3), bits.read(5)]
    const coefficients = Int16Array.from({ length: order }, () => bits.signed(16))
    return { isTwofold: mode !== 0, shift, weight: (config.weight * weight) >> 2, coefficients }
  })
  // The low bits of all samples stand together in front of the residuals. A second reader stays
  // there while the first one jumps over them.
  const low = new BitReader(bits.bytes, bits.place)
  bits.place += lowBits * count * length
  // Two channels need one more bit, as one may hold a difference: 24 bits with 8 low ones give 17
  // for a pair and 16 for one channel.
  const sampleBits = config.bitsPerSample - lowBits + count - 1
  for (const [index, { isTwofold, shift, weight, coefficients }] of predictions.entries()) {
    const samples = channels[index]!
    readResiduals(bits, samples, sampleBits, config, weight)
    if (isTwofold) integrate(samples, length, 32 - sampleBits)
    predict(samples, coefficients, shift, sampleBits)
  }
  const [left, right] = channels
  // The right channel holds the difference, the left a weighted mix. With a shift of 2 and a
  // weight of 2, a mix of 10 and a difference of 4 give 12 and 8. The left comes first, as the
  // right is made from it.
  if (left && right && mixWeight !== 0) {
    for (let index = 0; index < length; index++) {
      const difference = right[index]!
      left[index]! += difference - ((mixWeight * difference) >> mixShift)
      right[index] = left[index]! - difference
    }
  }
  // Only after the mix is undone, since the low bits were never part of it.
  if (lowBits > 0) {
    for (let index = 0; index < length; index++)
      for (const channel of channels) channel[index] = (channel[index]! << lowBits) | low.read(lowBits)
  }
  return channels
}

/** By their numbers in the frame. */
const elements = { mono: 0, pair: 1, bass: 3, data: 4, filling: 6, end: 7 }

/** The samples of each channel. */
export function decodeAlac(frame: Uint8Array, config: AlacConfig): Int32Array[] {
  const bits = new BitReader(frame)
  const channels: Int32Array[] = []
  // Ends at the end mark or with a RangeError, as each turn moves the place forward and reading
  // behind the last byte throws.
  for (;;) {
    const element = bits.read(3)
    if (element === elements.end) return channels
    if (element === elements.pair) channels.push(...readElement(bits, config, 2))
    else if (element === elements.mono || element === elements.bass)
      channels.push(...readElement(bits, config, 1))
    else if (element === elements.filling) {
      const size = bits.read(4)
      // A size of 15 means that more follows, less one: 15 and then 20 make 34 bytes.
      const further = size === 15 ? bits.read(8) - 1 : 0
      bits.place += 8 * (size + further)
    } else if (element === elements.data) {
      bits.place += 4
      const isAligned = bits.read(1) === 1
      const size = bits.read(8)
      const further = size === 255 ? bits.read(8) : 0
      // On to the next whole byte: 13 becomes 16, and 16 stays.
      if (isAligned) bits.place = (bits.place + 7) & ~7
      bits.place += 8 * (size + further)
    } else throw new RangeError('The frame makes no sense')
  }
}
