/*
 * Gives views of the sound processing a core to run on in tests, and lets a test plug in an audio
 * device. Both presets managers get this core itself, whose `store` is a temporary one that lives
 * until the core is disposed. `plugIn` hands a change to the listener last subscribed through the
 * transport, so a view has to subscribe first to hear of it.
 */
import { temporaryStore } from '#src/database/testing/temporary_store.ts'
import { DSPPresetsManager } from '#src/dsp/dsp_presets_manager.ts'
import { EqualizerPresetsManager } from '#src/dsp/equalizer_presets_manager.ts'
import { AudioOutputDevice } from '#src/engine/audio_output_device.ts'
import type { AudioDeviceChange } from '#src/transport/playback_services.ts'
import { SampleCore } from '#src/ui/objects/testing/sample_core.tsx'

/**
 * PCM gets 24 bits and DSD a single one: `format('dsd', 2_822_400)` gives `bits_per_sample: 1`
 * with two channels.
 */
const format = (sampleType: 'pcm' | 'dsd', sampleRate: number) => ({
  sample_type: sampleType,
  sample_rate: sampleRate,
  bits_per_sample: sampleType === 'pcm' ? 24 : 1,
  channels: 2,
})

export const sampleDevice = {
  device: new AudioOutputDevice({ deviceId: 'dac', type: 'usbDAC', name: 'Pebble Two' }),
  extraData: {
    formats: [
      ...[44_100, 48_000, 88_200, 96_000, 176_400, 192_000].map(rate => format('pcm', rate)),
      ...[2_822_400, 5_644_800].map(rate => format('dsd', rate)),
    ],
    'manufacturer name': 'Pebble Audio',
    'product name': 'Pebble Two',
    'device audio protocol': '2',
  },
  isFullData: true,
}

/** As much of a `Core` as the views of the sound processing ask for, with real presets in a store of their own. */
export class SampleSoundCore extends SampleCore implements Disposable {
  readonly #opened = temporaryStore()
  #onDeviceChange: (change: AudioDeviceChange) => void = () => {}
  readonly dspPresetsManager: DSPPresetsManager
  readonly equalizerPresetsManager: EqualizerPresetsManager

  constructor() {
    super()
    Object.assign(this.transport, {
      subscribeOnAudioDeviceChange: (listener: (change: AudioDeviceChange) => void) => {
        // One listener is kept, so a later subscription takes the place of an earlier one.
        this.#onDeviceChange = listener
      },
      unsubscribeOnAudioDeviceChange: () => {},
      wantFullAudioDeviceData: () => {},
    })
    this.dspPresetsManager = new DSPPresetsManager(this as never)
    this.equalizerPresetsManager = new EqualizerPresetsManager(this as never)
  }

  /**
   * Fields are set after `super()` returns, so the base constructor can't read this yet.
   */
  override get store() {
    return this.#opened.store
  }

  async cloudSync(): Promise<void> {}

  plugIn(change: AudioDeviceChange = sampleDevice): void {
    this.#onDeviceChange(change)
  }

  [Symbol.dispose](): void {
    // Goes first, while its store is still open.
    this.dspPresetsManager.dispose()
    this.#opened[Symbol.dispose]()
  }
}
