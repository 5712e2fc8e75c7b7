import { Profiler, type ReactNode } from 'react'

export interface HierarchyBuildTimerProps {
  name: string
  isEnabled: boolean
  /** After each build of what is inside, or of a part of it. */
  onTiming: (name: string, milliseconds: number) => void
  children: ReactNode
}

/** Tells how long views take to be built; React knows that in development alone. Switched off, it does nothing. */
export const HierarchyBuildTimer = ({ name, isEnabled, onTiming, children }: HierarchyBuildTimerProps) =>
  isEnabled ? (
    <Profiler id={name} onRender={(_id, _phase, duration) => onTiming(name, duration)}>
      {children}
    </Profiler>
  ) : (
    children
  )

/** The latest, in milliseconds, by the names of the trackers. */
export const hierarchyBuildTimes = new Map<string, number>()

/** For developers who look for a section that is slow to build: it is around each of them, to be switched on here. */
export const HierarchyBuildTimeTracker = ({ name, children }: { name: string; children: ReactNode }) => (
  <HierarchyBuildTimer
    name={name}
    isEnabled={false}
    onTiming={(timed, milliseconds) => hierarchyBuildTimes.set(timed, milliseconds)}
  >
    {children}
  </HierarchyBuildTimer>
)
