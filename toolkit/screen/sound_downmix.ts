/** How much of a channel goes to the left and to the right loudspeaker. */
type Shares = readonly [left: number, right: number]

const left: Shares = [1, 0]
const right: Shares = [0, 1]
const middle: Shares = [Math.SQRT1_2, Math.SQRT1_2]
const backLeft: Shares = [Math.SQRT1_2, 0]
const backRight: Shares = [0, Math.SQRT1_2]
const back: Shares = [0.5, 0.5]
const bass: Shares = [0, 0]

/** By their number, the channels in the order in which decoders give them. */
const layouts: Readonly<Record<number, readonly Shares[]>> = {
  3: [left, right, middle],
  4: [left, right, backLeft, backRight],
  5: [left, right, middle, backLeft, backRight],
  6: [left, right, middle, bass, backLeft, backRight],
  7: [left, right, middle, bass, back, backLeft, backRight],
  8: [left, right, middle, bass, backLeft, backRight, backLeft, backRight],
}

/**
 * Surround sound for two loudspeakers, never too loud for them. Browsers add up 5.1 until it clips, and of most other numbers
 * of channels they play the first two.
 */
export function downmixed(buffer: AudioBuffer): AudioBuffer {
  const { length, numberOfChannels, sampleRate } = buffer
  const layout = layouts[numberOfChannels]
  if (!layout) return buffer
  const loudest = layout.reduce((sum, [share]) => sum + share, 0)
  const stereo = new AudioBuffer({ length, numberOfChannels: 2, sampleRate })
  for (const side of [0, 1] as const) {
    const mixed = stereo.getChannelData(side)
    for (const [channel, shares] of layout.entries()) {
      const share = shares[side] / loudest
      if (share === 0) continue
      const samples = buffer.getChannelData(channel)
      for (let index = 0; index < length; index++) mixed[index]! += share * samples[index]!
    }
  }
  return stereo
}
