/*
 * Translates one control at a time into changes of the shared facts, and answers whether it
 * justifies playing although somebody else has the output. While `togglePrevention` runs, most
 * pauses, toggles and plays that come by themselves are passed over. The answer alone starts
 * nothing: the caller also asks whether music is wanted.
 */
import type { TransportControl } from '#src/transport/transport_control.ts'
import { type InterruptionFacts, retryResumingTime, togglePreventionTime } from './interruption_facts.ts'

/** A background application that asks to play after this long must have missed the end of an interruption. */
const forgottenInterruption = 60_000

/**
 * Notes what a button, or the end of an interruption, means for what is wanted. True when it is reason enough to play in
 * the middle of an interruption. Going to the next track and shuffling are the play queue's affair.
 */
export function processTransportButton(facts: InterruptionFacts, control: TransportControl): boolean {
  const { type, reason } = control
  const { desired, output, togglePrevention, retryResuming } = facts
  // Read before anything changes, since the cases below alter both the wish and the output.
  const wasWaiting = desired.isActive && output.isWithSomebodyElse
  facts.awaitingDeviceRelease = false
  if (type === 'signalInterrupt' || reason === 'audioFocusGain') facts.focusReturns++
  switch (type) {
    case 'buttonPlay':
      return processPlay(facts, control, wasWaiting)
    case 'buttonPause':
      return processPause(facts, wasWaiting)
    case 'buttonPlayPause':
      if (togglePrevention.isAhead) return wasWaiting
      // A resume that is armed counts as music: pressing the button then cancels it instead of
      // starting. Without one, a paused wish becomes active.
      desired.state = desired.isActive || facts.resumeArmed ? 'paused' : 'active'
      // Takes the new wish: armed after a start, disarmed after a pause.
      facts.resumeArmed = desired.isActive
      facts.pausedByBecomingNoisy = false
      return desired.isActive
    case 'buttonStop':
      if (togglePrevention.isAhead) return wasWaiting
      if (reason === 'androidAuto') togglePrevention.set(togglePreventionTime)
      return pause(facts)
    case 'buttonNext':
    case 'buttonPrevious':
      if (reason === 'androidAuto' && output.isInterrupted) {
        facts.resumeArmed = true
        facts.isResumingMidInterruption = true
        retryResuming.set(retryResumingTime)
      }
      return true
    case 'signalInterrupt':
      if (wasWaiting && reason === 'interruptEndedResume') retryResuming.set(retryResumingTime)
      output.endInterruption()
      return wasWaiting
    default:
      return wasWaiting
  }
}

function processPlay(facts: InterruptionFacts, { reason }: TransportControl, wasWaiting: boolean): boolean {
  const { desired, output, togglePrevention, retryResuming } = facts
  const isByItself = reason === 'audioFocusGain' || reason === 'androidAuto'
  // Stands above the prevention check, so the output is ours again even if the rest of the request
  // is passed over.
  if (reason === 'audioFocusGain' && output.isWithSomebodyElse) output.endInterruption()
  if (isByItself) {
    if (togglePrevention.isAhead) return wasWaiting
    facts.resumeArmed = true
  } else if (facts.lifecycle === 'paused' && output.interruptedFor > forgottenInterruption)
    output.forgetInterruption()
  if (reason === 'androidAuto') {
    if (output.isInterrupted) facts.isResumingMidInterruption = true
    // A toggle or stop that follows the car's play at once is then passed over.
    togglePrevention.set(togglePreventionTime)
  }
  if (reason !== 'audioFocusGain') retryResuming.set(retryResumingTime)
  desired.state = 'active'
  facts.pausedByBecomingNoisy = false
  return isByItself || wasWaiting
}

function processPause(facts: InterruptionFacts, wasWaiting: boolean): boolean {
  if (facts.output.isWithSomebodyElse) {
    // With the output elsewhere a pause is obeyed even during prevention, and it begins a new one,
    // so that a play coming by itself can't undo it at once.
    facts.togglePrevention.set(togglePreventionTime)
    facts.isResumingMidInterruption = false
  } else if (facts.togglePrevention.isAhead) return wasWaiting
  return pause(facts)
}

/**
 * Returns false so that callers can pass it on: a pause is no reason to play.
 */
function pause(facts: InterruptionFacts): false {
  facts.desired.state = 'paused'
  facts.resumeArmed = false
  facts.pausedByBecomingNoisy = false
  return false
}
