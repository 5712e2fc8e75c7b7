/** Plays against a clock alone, as if into a device with these abilities. */
export class VOSKNullOutput {
  readonly supportedFormats: readonly NullOutputFormat[]
  /** Passed on as it is. */
  readonly signalPath: unknown

  constructor(supportedFormats: readonly NullOutputFormat[], signalPath?: unknown) {
    this.supportedFormats = supportedFormats
    this.signalPath = signalPath
  }

  /** The engine's configuration with this output. */
  voskConfig(deviceId: string): string {
    return JSON.stringify({
      unique_id: deviceId,
      output: {
        type: 'null',
        supported_formats: this.supportedFormats.map(format => ({
          sample_type: format.sampleType,
          sample_rate: format.sampleRate,
          bits_per_sample: format.bitsPerSample,
          channels: format.channels,
        })),
        signal_path: this.signalPath,
      },
      volume: { type: 'null' },
      transport: { type: 'android', app: 'tarn lumo' },
    })
  }
}

export interface NullOutputFormat {
  readonly sampleType: 'pcm' | 'dsd'
  /** In Hz. */
  readonly sampleRate: number
  readonly bitsPerSample: number
  readonly channels: number
}
