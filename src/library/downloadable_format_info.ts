/*
 * Sums up in one value the sound format of an item's downloaded tracks, so that items can be
 * labelled and sorted by quality. `ofTracks` folds the formats of the tracks into one value, the
 * shared `mixed` or nothing. Sorting and equality both go through the private `#order` list.
 */
import type { DownloadedTrackFormat } from '#src/database/track_download_entity.ts'
import { assignedFormatQualityOrdinal, audioFormatOf, isLossy } from './audio_formats.ts'

export interface DownloadedFormat {
  readonly format?: string
  /** In bits per second. */
  readonly bps?: number
  /** In Hz. */
  readonly sampleRate?: number
  readonly bitsPerSample?: number
}

/** The format of what is downloaded of an item; `mixed` when its tracks have several. */
export class DownloadableFormatInfo {
  static readonly mixed = new DownloadableFormatInfo({}, true)

  readonly isMixed: boolean
  readonly format: string | undefined
  readonly bps: number | undefined
  readonly sampleRate: number | undefined
  readonly bitsPerSample: number | undefined

  constructor({ format, bps, sampleRate, bitsPerSample }: DownloadedFormat, isMixed = false) {
    this.isMixed = isMixed
    this.format = format
    this.bps = bps
    this.sampleRate = sampleRate
    this.bitsPerSample = bitsPerSample
  }

  /** None when it isn't known of all tracks. */
  static ofTracks(
    formats: readonly (DownloadedTrackFormat | undefined)[],
  ): DownloadableFormatInfo | undefined {
    // It is the number of entries that decides, so they have to be distinct. Of three distinct
    // ones at most one is undefined, which leaves two known formats that differ.
    if (formats.length > 2) return DownloadableFormatInfo.mixed
    const [first] = formats
    // An empty list ends here too.
    if (!first || formats.includes(undefined)) return undefined
    if (formats.length === 2) return DownloadableFormatInfo.mixed
    const { format, bitRate: bps, sampleRate, bitsPerSample } = first
    return new DownloadableFormatInfo({ format, bps, sampleRate, bitsPerSample })
  }

  /**
   * False for mixed and unknown formats as well, so false doesn't mean lossless.
   */
  get isLossyFormat(): boolean {
    return !this.isMixed && this.format !== undefined && isLossy(this.format)
  }

  equals(other: unknown): boolean {
    // `compareTo` sees only the rank of a format, so its name is compared too.
    return (
      other instanceof DownloadableFormatInfo &&
      other.isMixed === this.isMixed &&
      other.format === this.format &&
      other.compareTo(this) === 0
    )
  }

  /** From worst to best; mixed ones come first, and what is known before what isn't. */
  compareTo(other: DownloadableFormatInfo): number {
    if (this.isMixed !== other.isMixed) return this.isMixed ? -1 : 1
    const [own, others] = [this.#order, other.#order]
    const first = own.findIndex((value, index) => value !== others[index])
    if (first < 0) return 0
    // Unknown counts as infinite: 16 bits against unknown gives -1, the reverse 1.
    return (own[first] ?? Number.POSITIVE_INFINITY) < (others[first] ?? Number.POSITIVE_INFINITY) ? -1 : 1
  }

  toString(): string {
    const { format, sampleRate, bitsPerSample, bps } = this
    return `DownloadableFormatInfo: ${this.isMixed ? 'mixed' : `${format} ${sampleRate}/${bitsPerSample} bps:${bps}`}`
  }

  get #order(): (number | undefined)[] {
    // The rank leads, so the bit rate counts only between formats of equal rank.
    const rank =
      this.format === undefined ? undefined : assignedFormatQualityOrdinal(audioFormatOf(this.format))
    return [rank, this.bps, this.sampleRate, this.bitsPerSample]
  }
}
