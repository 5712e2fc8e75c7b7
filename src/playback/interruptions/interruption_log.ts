/*
 * Turns the interruption facts and the queue's state into a line of the interruption log. Flags
 * and driver are worked out from the facts first, then joined into a key that is compared with
 * that of the last line written. An equal key ends the call there, so calling it often doesn't
 * fill the log.
 */
import { intmgrlog } from '#src/engine/transport_loggers.ts'
import type { PlayQueueState } from '#src/transport/queue/play_queue_state.ts'
import type { InterruptionFacts } from './interruption_facts.ts'

/** Writes one line whenever something has changed besides the time. */
export class InterruptionLog {
  #lastKey = ''

  write(facts: InterruptionFacts, state: PlayQueueState, isClockRunning: boolean): void {
    const { desired, output, resumeBan } = facts
    const device = facts.device?.toShortString()
    const previous = facts.previousDevice?.toShortString()
    const flags = flagsOf(facts)
    const around = [
      `lfst:${facts.lifecycle} car:${facts.carConnected ? 'y' : 'n'}`,
      ...(facts.speechAssistant === 'active' ? ['vassist:active'] : []),
      ...(isClockRunning ? ['clock:active'] : []),
    ].join(' ')
    const states = `(desired:${desired.state}, current:${state}) audiodev:${output.value}`
    const driver = `voskDriver:${voskDriverOf(facts)}`
    // Age, remaining ban and previous device stay out of the key, so none of them causes a line by
    // itself. A deadline that runs out does at the next call, because tpp or rru then drops out of
    // the flags.
    const key = [states, device, flags, around, driver].join(':')
    if (key === this.#lastKey) return
    this.#lastKey = key
    const devices = `tm:${Math.trunc(output.age / 1000)} dev:${device}${previous === device ? '' : ` prev:${previous}`}`
    const ban = resumeBan.isAhead ? ` r-ban(ms:${Math.round(resumeBan.remaining)})` : ''
    intmgrlog.info(` playback state ${states} (${devices}) flags(${flags}) ${around}${ban} ${driver}`)
  }
}

function flagsOf(facts: InterruptionFacts): string {
  const flags = {
    int: facts.output.isInterrupted,
    rpi: facts.isResumingMidInterruption,
    rmd: facts.resumeArmed,
    tpp: facts.togglePrevention.isAhead,
    rru: facts.retryResuming.isAhead,
    rf: facts.requestingFormats,
    pbn: facts.pausedByBecomingNoisy,
  }
  return Object.entries(flags)
    .flatMap(([flag, isSet]) => (isSet ? ` ${flag}` : []))
    .join('')
}

/** What the engine should be driving the output with. */
function voskDriverOf({ device, usbDevicePresent, usbDriverEnabled }: InterruptionFacts) {
  if (usbDevicePresent && usbDriverEnabled && device?.type === 'usbDAC') return 'usbdriver'
  return device || !usbDevicePresent ? 'aaudio' : undefined
}
