import type { ReactNode } from 'react'
import { useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { Trail } from '#toolkit/views/trail.ts'

export interface MotionStreakProps {
  /** Changes whenever the view may stand elsewhere. */
  place: string
  isEnabled?: boolean
  children?: ReactNode
}

/** A handle that shows by a short trail where it has jumped from. */
export function MotionStreak({ place, isEnabled = true, children }: MotionStreakProps) {
  const { duration, curve } = useThemeMotion('veryFastGeneralCrossFade')
  return (
    <Trail
      place={place}
      isEnabled={isEnabled}
      least={70}
      density={0.07}
      blur={7}
      opacity={0.2}
      faintest={0.1}
      duration={duration}
      curve={curve}
    >
      {children}
    </Trail>
  )
}
