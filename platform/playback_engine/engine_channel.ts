import { Answer } from '../answer.ts'
import { MissingPluginException } from '../channels/method_channel.ts'

export interface ChannelCall {
  readonly method: string
  readonly arguments?: unknown
}

/** By which the engine's package and the phone speak of USB devices, outputs, the volume and audio focus. */
export interface EngineChannel {
  /** Fails with a PlatformException, or a MissingPluginException when the phone doesn't know the method. */
  invoke(method: string, args?: unknown): Promise<unknown>
  /** Who hears of the phone's own calls, from now on. */
  setHandler(handler: (call: ChannelCall) => Promise<void>): void
}

/** What the phone tells of an output. */
export type OutputFacts = Readonly<Record<string, string>>

const phoneSpeaker: OutputFacts = { deviceId: 'phone_speaker', name: 'Phone', type: 'internal' }

type ChannelAnswer = Answer<[args: unknown], unknown>
const answer = (method: string, usual: (args: unknown) => unknown): ChannelAnswer =>
  new Answer(`playbackEngine.${method}`, usual)

export class EngineChannelStandIn implements EngineChannel {
  #handler: ((call: ChannelCall) => Promise<void>) | undefined
  #output = phoneSpeaker
  /** Of the phone, from 0 to 1. */
  volume = 1
  onVolume = () => {}

  /** By method, what the phone answers. A phone without USB devices says nothing of them. */
  readonly answers = {
    configureUSBAudio: answer('configureUSBAudio', () => undefined),
    detectUSBAudioDevices: answer('detectUSBAudioDevices', () => undefined),
    requestUSBAudioPermission: answer('requestUSBAudioPermission', () => undefined),
    logUSBDevices: answer('logUSBDevices', () => undefined),
    getUSBAudioDeviceInformation: answer('getUSBAudioDeviceInformation', () => undefined),
    openUSBDevice: answer('openUSBDevice', () => -1),
    setVolume: answer('setVolume', args => this.#setVolume((args as { volume: number }).volume)),
    getCurrentAudioOutputDevice: answer('getCurrentAudioOutputDevice', () => this.#output),
  }

  async invoke(method: string, args?: unknown): Promise<unknown> {
    const answer = (this.answers as Partial<Record<string, ChannelAnswer>>)[method]
    if (!answer) throw new MissingPluginException(`Nothing on the phone implements ${method}`)
    return answer.ask(args)
  }

  setHandler(handler: (call: ChannelCall) => Promise<void>): void {
    this.#handler = handler
  }

  /** Calls the application as the phone does. */
  async call(method: string, args?: unknown): Promise<void> {
    await this.#handler?.({ method, arguments: args })
  }

  /** The sound goes elsewhere: headphones were plugged in, a car has connected. */
  async changeOutput(output: OutputFacts): Promise<void> {
    this.#output = output
    await this.call('onAudioOutputDeviceChange', output)
  }

  /** What the sound came out of is pulled out, and leaves it to the phone's own speaker. */
  async loseOutput(): Promise<void> {
    this.#output = phoneSpeaker
    await this.call('onAudioBecameNoisy')
    const cause = { 'became noisy broadcast': 'true', 'detection from removal': 'true' }
    await this.call('onAudioOutputDeviceChange', { ...phoneSpeaker, ...cause })
  }

  #setVolume(volume: number): void {
    this.volume = volume
    this.onVolume()
  }
}
