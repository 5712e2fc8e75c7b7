import { type ReactNode, useRef } from 'react'
import { clock } from '#common/clock.ts'
import { phone } from '#platform/phone.ts'
import { useValueHandler } from '#src/ui/layout/following.ts'
import { useInherited } from '#toolkit/tree/inherited.tsx'
import { messagesKey } from '#toolkit/views/message_host.tsx'

const longAbsence = 30 * 60_000

/**
 * For whoever gives the application's frame a `MessageHost`, which it has none of: what is left of that host's messages goes
 * when somebody comes back after a long time.
 */
export function ResidualToastManager({ children }: { children?: ReactNode }): ReactNode {
  const messages = useInherited(messagesKey)
  const last = useRef<{ isPaused: boolean; since: number }>(undefined)
  useValueHandler(phone.lifecycle.state, state => {
    const isPaused = state === 'paused'
    if (last.current?.isPaused === isPaused) return
    const now = clock.now()
    if (last.current?.isPaused && now - last.current.since >= longAbsence) messages?.clear()
    last.current = { isPaused, since: now }
  })
  return children
}
