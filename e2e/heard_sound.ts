import type { Page } from 'playwright-core'

/** For `addInitScript`: runs in the page, and keeps all that goes to the loudspeaker. */
export function recordSound(): void {
  const heard: Float32Array[] = []
  const connect = AudioNode.prototype.connect as (this: AudioNode, ...to: unknown[]) => unknown
  AudioNode.prototype.connect = function (this: AudioNode, ...to: unknown[]) {
    if (to[0] instanceof AudioDestinationNode && !(this instanceof ScriptProcessorNode)) {
      const { context } = this
      // A page that is busy for longer than one piece takes loses some of it.
      const recorder = (context as AudioContext).createScriptProcessor(4096, 2, 2)
      recorder.onaudioprocess = ({ inputBuffer }) => heard.push(inputBuffer.getChannelData(0).slice())
      connect.call(this, recorder)
      connect.call(recorder, context.destination)
    }
    return connect.apply(this, to)
  } as typeof AudioNode.prototype.connect
  Object.assign(window, { heard })
}

/** Since the page was loaded, or since `forgetSound`; only the last ones where a number of them is given. */
export async function heardSamples(page: Page, last?: number): Promise<number[]> {
  const samples = await page.evaluate(last => {
    const { heard } = window as unknown as { heard: Float32Array[] }
    const parts = last === undefined ? heard : heard.slice(-Math.ceil(last / 4096) - 1)
    return parts.flatMap(part => [...part])
  }, last)
  return last === undefined ? samples : samples.slice(-last)
}

export const forgetSound = (page: Page): Promise<unknown> =>
  page.evaluate(() => (window as unknown as { heard: Float32Array[] }).heard.splice(0).length)

/** How much stronger this tone is than those around it. */
export function prominence(samples: number[], frequency: number, sampleRate = 44_100): number {
  const strength = (semitones: number) => {
    const turn = (2 * Math.PI * frequency * 2 ** (semitones / 12)) / sampleRate
    let [real, imaginary] = [0, 0]
    samples.forEach((sample, index) => {
      real += sample * Math.cos(turn * index)
      imaginary += sample * Math.sin(turn * index)
    })
    return Math.hypot(real, imaginary)
  }
  return strength(0) / Math.max(...[-2, -1, 1, 2].map(strength))
}

/** In samples, of those that are no louder than this. */
export function longestSilence(samples: number[], loudness = 0): number {
  let [longest, silent] = [0, 0]
  for (const sample of samples) {
    silent = Math.abs(sample) <= loudness ? silent + 1 : 0
    longest = Math.max(longest, silent)
  }
  return longest
}
