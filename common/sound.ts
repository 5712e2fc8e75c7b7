import type { Observable } from 'rxjs'
import type { EqualizerBand } from './iir_filter.ts'

// What the phone's player and whatever makes its sound say to each other: plain records, with positions in milliseconds.

export interface Sound {
  readonly id: number
  /** Where its bytes are, for the page a relative address of the phone's own. */
  readonly address: string
  /** None when unknown, and for a stream that never ends. */
  readonly lengthMs: number | undefined
  /** To the sample, where its music ends, if that is known. What may follow only fills up the last frame. */
  readonly musicEndMs?: number | undefined
  /** By volume levelling. */
  readonly gainDb: number
}

/** What is done to all sound. */
export interface SoundProcessing {
  readonly headroomDb: number
  /** One after the other. */
  readonly equalizers: readonly { readonly gainDb: number; readonly bands: readonly EqualizerBand[] }[]
  /** How much softer than its own ear's each ear hears the other side, and up to which frequency. */
  readonly crossfeed: { readonly levelDb: number; readonly frequency: number } | undefined
  readonly balance:
    | { readonly leftDb: number; readonly rightDb: number; readonly isMono: boolean }
    | undefined
}

export type MediaButton = 'play' | 'pause' | 'stop' | 'next' | 'previous'

/** What the system shows of what plays, and which buttons it offers. */
export interface MediaSession {
  readonly state: 'playing' | 'paused' | 'none'
  readonly title: string
  readonly artist: string
  readonly album: string
  /** Where the cover is. */
  readonly artwork: { readonly address: string; readonly mimeType: string } | undefined
  readonly buttons: readonly MediaButton[]
  readonly canSeek: boolean
}

export const noMediaSession: MediaSession = {
  state: 'none',
  title: '',
  artist: '',
  album: '',
  artwork: undefined,
  buttons: [],
  canSeek: false,
}

export type SoundCommand =
  /** In place of what plays; what was queued stays. */
  | { readonly type: 'play'; readonly sound: Sound; readonly at: number; readonly isPaused: boolean }
  /** What follows without a gap, if anything. Begins at once when the last one has come to its end by itself. */
  | { readonly type: 'queue'; readonly sound: Sound | undefined }
  | { readonly type: 'pause'; readonly isPaused: boolean }
  /** Nothing happens when another sound plays by now, as for `stop`. */
  | { readonly type: 'seek'; readonly id: number; readonly at: number }
  /** What was queued stays, and waits. */
  | { readonly type: 'stop'; readonly id: number }
  /** The player's volume and the phone's, each from 0 to 1. */
  | { readonly type: 'volume' | 'phoneVolume'; readonly level: number }
  | { readonly type: 'process'; readonly processing: SoundProcessing }
  /** New levelling for sounds that are there already. */
  | { readonly type: 'level'; readonly gainsDb: readonly { readonly id: number; readonly gainDb: number }[] }
  | { readonly type: 'session'; readonly session: MediaSession }

export type SoundReport =
  /** It is heard, for the first time or again after a seek; a paused one only once it goes on. */
  | {
      readonly type: 'started'
      readonly id: number
      readonly at: number
      /** Of the loudspeaker, in Hz; none where nothing is to be heard. */
      readonly outputRate?: number
    }
  /** At least twice a second while something is heard, or would be if more of it had come. */
  | {
      readonly type: 'time'
      readonly id: number
      readonly at: number
      readonly isClipping: boolean
      readonly isWaiting?: boolean
    }
  /** To its end; what was queued begins, and is told as started. */
  | { readonly type: 'ended'; readonly id: number }
  | { readonly type: 'failed'; readonly id: number; readonly reason: SoundFailure; readonly message: string }
  | { readonly type: 'button'; readonly button: MediaButton }
  | { readonly type: 'seekButton'; readonly at: number }

/** Its bytes make no sense, nobody here can decode them, or they come too slowly. */
export type SoundFailure = 'corrupt' | 'codec' | 'slow'

/** Makes sound: the page, or a clock that only acts as if. */
export interface SoundMaker {
  send(command: SoundCommand): void
  readonly reports: Observable<SoundReport>
}
