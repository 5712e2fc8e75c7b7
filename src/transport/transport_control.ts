/**
 * Translates the JSON text of a button press or an ended interruption into a TransportControl with
 * a type and a reason. The keys of this table are the accepted button names, and its values also
 * form the type's union, so a new button needs only a new row.
 */
const buttons = {
  play: 'buttonPlay',
  pause: 'buttonPause',
  playpause: 'buttonPlayPause',
  stop: 'buttonStop',
  next: 'buttonNext',
  previous: 'buttonPrevious',
  toggleshuffle: 'buttonToggleShuffle',
  enableshuffle: 'buttonEnableShuffle',
  disableshuffle: 'buttonDisableShuffle',
} as const

export type TransportControlType = (typeof buttons)[keyof typeof buttons] | 'signalInterrupt'

export type TransportControlReason =
  'none' | 'androidAuto' | 'audioFocusGain' | 'interruptEnded' | 'interruptEndedResume'

/** What a media button, a car or the end of an interruption asks for. */
export class TransportControl {
  readonly type: TransportControlType
  readonly reason: TransportControlReason

  constructor(type: TransportControlType, reason: TransportControlReason = 'none') {
    this.type = type
    this.reason = reason
  }

  /** Fails for what it doesn't know. */
  static fromJSON(text: string): TransportControl {
    // The text "null" becomes an empty object and so ends in the error about a null type.
    const { button, reason, interrupt, resume } = JSON.parse(text) ?? {}
    if (button === undefined || button === null) {
      if (interrupt !== 'ended') throw new Error('error parsing transport control; null type')
      return new TransportControl(
        'signalInterrupt',
        resume === true ? 'interruptEndedResume' : 'interruptEnded',
      )
    }
    // Own keys only, so an inherited name such as 'toString' is refused.
    if (!Object.hasOwn(buttons, button)) throw new Error('error parsing transport control; unknown type')
    const type = buttons[button as keyof typeof buttons]
    // Focus gain counts only with play; a pause with that reason gets 'none'.
    if (type === 'buttonPlay' && reason === 'audio-focus-gain')
      return new TransportControl(type, 'audioFocusGain')
    return new TransportControl(type, reason === 'android-auto' ? 'androidAuto' : 'none')
  }

  toString(): string {
    return `[TransportControl ${this.type} reason:${this.reason}]`
  }
}
