/*
 * Connects a slider to a `SeekPosition`, which decides what is shown while the player and a finger
 * both have a say. Events of the play queue go to that object, as do the start, the moves and the
 * end of a drag. The thumb and the elapsed time reach the slider through notifiers, without a new
 * drawing here.
 */
import { useEffect, useState } from 'react'
import { PrimaryBasicSlider } from '#src/design_system/controls/inputs/basic_slider.tsx'
import { reportInput } from '#src/design_system/log_points/ui_log_point.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { usePlayer, usePlayQueueListener } from '#src/ui/play_state/play_queue_listening.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { usePlaybackLog } from './playback_log.ts'
import { SeekPosition } from './seek_position.ts'

/** Shows how far the track has come, and takes it elsewhere: once, when the finger leaves the slider. */
export function SeekSlider() {
  const s = useS()
  const context = useViewContext()
  const { transport } = useCore()
  // Kept for the life of the slider, since it remembers a drag between two drawings.
  const [position] = useState(() => new SeekPosition(transport))
  const isTrack = usePlayer(({ mode }) => mode === 'Track')
  usePlayQueueListener({
    onPlayQueueChange: position.follow,
    onSeekChange: position.follow,
    onNext: position.restart,
  })
  usePlaybackLog()
  // Something may have happened since it was made.
  useEffect(() => position.follow(), [position])
  // Needed for the total time, a plain string that is read while drawing.
  useListenable(position)
  // Logged in seconds: 0.5 of a track of 200 000 milliseconds gives 100.
  const report = (what: string, fraction: number) =>
    reportInput(context, 'Seek bar', `${what}: ${position.millisecondsAt(fraction) / 1000}`)
  return (
    <PrimaryBasicSlider
      minValue={0}
      maxValue={1}
      valueNotifier={position.fraction}
      enabledState={isTrack ? 'enabled' : 'disabled'}
      sliderType="flatMono"
      labelPosition="bottom"
      leadingLabelUpdater={position.elapsed}
      initialTrailingLabel={position.total}
      labelVerticalAdjustment={-8}
      automationId="nowplaying_seekbar"
      accessibilityLabel={s.playback}
      onChangedInitiated={fraction => {
        report('start seeking', fraction)
        // From here until `endSeeking` the player's own progress doesn't move the thumb.
        position.startSeeking()
      }}
      valueChangeHandler={fraction => position.move(fraction)}
      onChangedConcluded={fraction => {
        position.endSeeking(fraction)
        report('done seeking', fraction)
      }}
    />
  )
}
