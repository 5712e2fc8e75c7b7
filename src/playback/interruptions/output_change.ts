/*
 * Turns a move of the sound to another output into a new wish for music. An armed resume is
 * redeemed first, then a pause made for noise is settled, and last a wish that is still active may
 * be withdrawn because of the route. The functions change just the shared facts; starting and
 * pausing is left to the caller's next evaluation.
 */
import type { JsonObject } from '#common/json_records.ts'
import type { AudioOutputDevice } from '#src/engine/audio_output_device.ts'
import { intmgrlog } from '#src/engine/transport_loggers.ts'
import type { InterruptionFacts } from './interruption_facts.ts'
import { type SoundRoute, soundRouteOf } from './sound_route.ts'

/** A phone that plays to a recorder sees buttons pressed that nobody has pressed, for so many milliseconds. */
const submixTogglePreventionTime = 8000

/** Notes what it means for what is wanted that the sound comes out elsewhere. */
export function changeOutput(
  facts: InterruptionFacts,
  device: AudioOutputDevice,
  extraData: JsonObject,
): void {
  const { desired, output } = facts
  const route = soundRouteOf(device, extraData)
  // A second change during a first one doesn't begin the settling time anew, as the state stays
  // the same.
  output.beginChange()
  facts.awaitingDeviceRelease = false
  // Headphones pulled out leave the phone as output and arm the resume; plugged in again they make
  // this true, and the wish becomes active. The phone's own speaker would do as well, but not a
  // call.
  const isResumed = facts.resumeArmed && !route.isTelephony && !route.isVoice
  if (isResumed) {
    facts.resumeArmed = false
    if (!facts.pausedByBecomingNoisy && !desired.isActive) {
      desired.state = 'active'
      intmgrlog.info('resuming due to resumePlaybackWhenMusicDeviceFlag and non bt voice device')
      facts.audioDeviceResumes++
    }
  }
  // Must come before the check below, since it may make the wish active again or arm a resume.
  if (facts.pausedByBecomingNoisy) settleNoisyPause(facts, route)
  if (!isResumed && desired.isActive) pauseForRoute(facts, route)
}

/** Now it shows where the sound has gone. */
function settleNoisyPause(facts: InterruptionFacts, route: SoundRoute): void {
  const { desired, togglePrevention } = facts
  const { isSubmix, isInternal, isVoice, isTelephony, change } = route
  facts.pausedByBecomingNoisy = false
  // Asked first, because a submix is an internal device, too, and would otherwise arm a resume.
  if (isSubmix) {
    togglePrevention.set(submixTogglePreventionTime)
    desired.countKeptPause()
  } else if (isInternal || isVoice || isTelephony || change === 'removalMovedTheSound') {
    facts.resumeArmed = true
    intmgrlog.info("audio device change; resume armed (reason:'the sound left the device')")
  } else {
    desired.state = 'active'
    intmgrlog.info("audio device change; resuming (reason:'the sound moved to another music device')")
  }
}

/** Nobody wants to hear the music through the phone's own speaker, or in the middle of a call. */
function pauseForRoute(facts: InterruptionFacts, route: SoundRoute): void {
  const { desired, output, togglePrevention } = facts
  const { device, isSubmix, isInternal, isVoice, isTelephony, profile, change } = route
  if (isSubmix) {
    togglePrevention.set(submixTogglePreventionTime)
    if (output.isInterrupted) {
      intmgrlog.fine('clearing interruption flag')
      output.forgetInterruption()
    } else pauseOnInternalDevice(facts)
  } else if (isInternal) {
    if (change === 'otherLeftTheSound')
      return intmgrlog.info("audio device change; keeping playback (reason:'the sound did not move')")
    facts.resumeArmed = true
    // During an interruption the wish stays active and the resume is armed all the same.
    if (!output.isInterrupted) pauseOnInternalDevice(facts)
  } else if (isVoice || isTelephony) {
    facts.resumeArmed = true
    desired.pauseForOwnResume()
    const reason = isVoice ? `due to bt ${profile} profile` : `due to telephony device (${device})`
    intmgrlog.info(`audio device change; disabling resume (reason:'${reason}')`)
  }
}

/**
 * The internal branch arms the resume before calling this, so its pause may end by itself; a
 * submix arms nothing.
 */
function pauseOnInternalDevice({ desired, resumeArmed }: InterruptionFacts): void {
  if (resumeArmed) desired.pauseForOwnResume()
  else desired.state = 'paused'
  intmgrlog.info("audio device change; disabling resume (reason:'internal device')")
}
