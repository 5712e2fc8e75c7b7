type StreamingQualityLevel = 'lossy' | 'lossyHigh' | 'cd' | 'original'

/** How the user wants streams: `auto`, or each kind of network its own quality. */
export interface StreamingQualityChoice {
  readonly mode: 'auto' | 'manual'
  readonly wifiQuality: StreamingQualityLevel
  readonly mobileQuality: StreamingQualityLevel
}

export class StreamingQualityManager {
  readonly #connectivity: { readonly networkType: string }
  readonly #choice: StreamingQualityChoice

  constructor(connectivity: { readonly networkType: string }, choice: StreamingQualityChoice) {
    this.#connectivity = connectivity
    this.#choice = choice
  }

  /** What to ask the server for now. */
  getQuality(): StreamingQualityLevel {
    const isOnWifi = this.#connectivity.networkType === 'wifi'
    if (this.#choice.mode === 'auto') return isOnWifi ? 'original' : 'lossyHigh'
    return isOnWifi ? this.#choice.wifiQuality : this.#choice.mobileQuality
  }
}
