import { useEffect, useRef, useState } from 'react'
import { clock } from '#common/clock.ts'
import { isEqual } from '#common/equality.ts'
import { hideSecrets } from '#src/logging/hide_secrets.ts'
import { Text } from '#toolkit/views/basic.ts'
import type { StyleProp } from '#toolkit/views/style.ts'

/** Letters of one width, at the size that the panel gives. */
export const monospaced = { fontFamily: 'Menlo' } as const

export const Heading = ({ children }: { children: string }) => (
  <Text accessibilityRole="header" style={{ fontWeight: 700 }}>
    {children}
  </Text>
)

/** What a section tells, line by line, without anything that must stay secret. */
export const ReadOut = ({ lines, style }: { lines: readonly string[]; style?: StyleProp }) => (
  <Text style={[monospaced, style]}>{hideSecrets(lines.join('\n'))}</Text>
)

/**
 * What `read` gives: at first, and then again and again while the view is there. Only when it is something else the view is
 * rendered again.
 */
export function usePolled<T>(read: () => T, interval = 1000): T {
  const latest = useRef(read)
  latest.current = read
  const [value, setValue] = useState(read)
  useEffect(() => {
    const readAgain = (before: T) => {
      const now = latest.current()
      return isEqual(before, now) ? before : now
    }
    const timer = clock.every(interval, () => setValue(readAgain))
    return () => timer.cancel()
  }, [interval])
  return value
}
