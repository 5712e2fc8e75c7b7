import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import {
  AnimatedPseudoSpectrumBars,
  type AnimatedPseudoSpectrumBarsProps,
} from '#src/design_system/controls/indicators/animated_pseudo_spectrum_bars.tsx'
import type { PlayQueueState } from '#src/transport/queue/play_queue_state.ts'
import { View } from '#toolkit/views/basic.ts'
import type { Style } from '#toolkit/views/style.ts'

const playStates = { loading: 'loading', playing: 'active', paused: 'paused' } as const

export interface PlayingIndicatorProps extends Pick<AnimatedPseudoSpectrumBarsProps, 'alignment' | 'color'> {
  /** `stopped` for all but the track that plays. */
  state: PlayQueueState
  padding?: Style
}

/** Stands beside the title of the track that plays, and takes no room beside any other. */
export function PlayingIndicator({ state, padding, alignment, color }: PlayingIndicatorProps) {
  return (
    <AnimatedContentSwapper>
      {state !== 'stopped' && (
        <View key={state} style={padding}>
          <AnimatedPseudoSpectrumBars
            playState={playStates[state]}
            alignment={state === 'paused' ? alignment : 'bottomCenter'}
            color={color}
          />
        </View>
      )}
    </AnimatedContentSwapper>
  )
}
