import { pq2log } from '#src/engine/transport_loggers.ts'
import type { PlayQueue } from './queue/play_queue.ts'
import { TransportControl } from './transport_control.ts'

/** A button of a headset, a car or the lock screen, as the engine reports it. */
export function onTransportControl(queue: PlayQueue, json: string): void {
  pq2log.info(`onTransportControl:\n${json} pausedDueToInterruption:${queue.pausedDueToInterruption}`)
  let control: TransportControl
  try {
    control = TransportControl.fromJSON(json)
  } catch (error) {
    return pq2log.severe(`error parsing transport control message "${json}"; error: ${error}`)
  }
  if (startsPlaying(queue, control)) queue.core.api.confirmDeviceTakeover()
  queue.transportControlEvent.trigger({ control })
  moveBy(queue, control)
}

/** Whether the user wants to hear the music here, wherever it plays now. */
function startsPlaying({ state }: PlayQueue, { type, reason }: TransportControl): boolean {
  if (type === 'buttonPlay') return reason !== 'audioFocusGain'
  if (type === 'buttonPlayPause') return state !== 'playing' && state !== 'loading'
  return type === 'buttonNext' || type === 'buttonPrevious'
}

/** The other buttons are for those who decide whether the music plays. */
function moveBy(queue: PlayQueue, { type }: TransportControl): void {
  switch (type) {
    case 'buttonNext':
      queue.noteListenerCommand('next button')
      return queue.next()
    case 'buttonPrevious':
      return queue.previous()
    case 'buttonToggleShuffle':
      return queue.setShuffleMode(!queue.shuffleModeActive)
    case 'buttonEnableShuffle':
      return queue.setShuffleMode(true)
    case 'buttonDisableShuffle':
      return queue.setShuffleMode(false)
  }
}
