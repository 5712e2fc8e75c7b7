import { useState } from 'react'
import { useColorTheme } from '#src/design_system/themes/main_theme.tsx'
import type { Loop, Motion } from '#toolkit/motion.ts'
import { View } from '#toolkit/views/basic.ts'
import { Moving } from '#toolkit/views/moving.tsx'
import { useSeen } from '#toolkit/views/seen.tsx'
import type { Color, Style } from '#toolkit/views/style.ts'

export type AnimatedPseudoSpectrumBarsPlayState = 'active' | 'paused' | 'loading'

export interface AnimatedPseudoSpectrumBarsProps {
  playState: AnimatedPseudoSpectrumBarsPlayState
  /** Where the bars lie in their place, which is as wide as there is room. */
  alignment?: 'bottomStart' | 'bottomCenter' | 'center' | 'centerStart'
  color?: Color
}

/** How often it swings in a round, and where it begins. */
type Wave = readonly [phase: number, frequency: number]

/** One row for each bar. While the music plays they move by themselves; while it loads, one wave goes through them. */
const playing: readonly (readonly Wave[])[] = [
  [
    [Math.PI / 6, 1],
    [(5 * Math.PI) / 21, 7],
  ],
  [[Math.PI / 2, 2]],
  [
    [0, 1],
    [(2 * Math.PI) / 5, 3],
  ],
]
const loading: typeof playing = [0, 1, 2].map(bar => [[(-2 * Math.PI * bar) / 3, 1]])

/** From 0 to 1, by the progress of the round. */
const heightOf = (waves: readonly Wave[]) => {
  const swings = waves.map(
    ([phase, frequency]) => `sin(${phase}rad + ${360 * frequency}deg * var(--progress))`,
  )
  return `((${swings.join(' + ')}) / ${waves.length} + 1) / 2`
}

/*
 * The page moves two lengths to a new state, and the bars count with them: 1em is how high they may grow because the
 * music plays, 1lh because it loads.
 */
const growthBy: Record<AnimatedPseudoSpectrumBarsPlayState, Style> = {
  paused: { fontSize: 0, lineHeight: 0 },
  active: { fontSize: 10, lineHeight: 0 },
  loading: { fontSize: 0, lineHeight: 6 },
}

const bars: Style = {
  width: 10,
  height: 12,
  forcedColorAdjust: 'none',
  backgroundImage: Array(3).fill('linear-gradient(currentColor, currentColor)').join(),
  backgroundRepeat: 'no-repeat',
  backgroundPosition: '0 100%, 4px 100%, 8px 100%',
  backgroundSize: playing
    .map((waves, bar) => `2px calc(2px + 1em * ${heightOf(waves)} + 1lh * ${heightOf(loading[bar]!)})`)
    .join(),
}

const change: Motion = { duration: 400, curve: 'linear', from: growthBy.paused }
const round: Loop = { duration: 3000, curve: 'linear' }

/** Marks the track that is playing, paused or loading. */
export function AnimatedPseudoSpectrumBars({
  playState,
  alignment = 'bottomCenter',
  color,
}: AnimatedPseudoSpectrumBarsProps) {
  const { accent } = useColorTheme()
  const isSeen = useSeen()
  const isPaused = playState === 'paused'
  const [isResting, setResting] = useState(isPaused)
  if (isResting && !isPaused) setResting(false)
  // Only paused bars are so low that there is room below them.
  const rise = isPaused && alignment.startsWith('center') ? -5 : 0
  return (
    <Moving
      motion={change}
      onMoved={() => setResting(isPaused)}
      style={[
        { height: 12, alignItems: alignment.endsWith('Start') ? 'flex-start' : 'center' },
        growthBy[playState],
      ]}
    >
      <View motion={{ duration: 500, curve: 'linear' }} style={{ transform: [{ translateY: rise }] }}>
        <View
          loop={{ ...round, isRunning: isSeen && !isResting }}
          style={[bars, { color: color ?? accent }]}
        />
      </View>
    </Moving>
  )
}
