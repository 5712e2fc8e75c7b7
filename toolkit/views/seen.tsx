import type { ReactNode } from 'react'
import { Inherited, inheritedKey, useInherited } from '../tree/inherited.tsx'

/** False below covered routes and hidden tabs. Whatever polls, turns or plays there should rest. */
const seenKey = inheritedKey<boolean>('seen')

/** Whether a person could see the view, as far as routes and tabs decide that. */
export const useSeen = (): boolean => useInherited(seenKey) ?? true

/** Tells the views below that they are hidden; what hides more above keeps its word. */
export function Seen({ when, children }: { when: boolean; children?: ReactNode }) {
  const isSeenAbove = useSeen()
  return (
    <Inherited of={seenKey} value={isSeenAbove && when}>
      {children}
    </Inherited>
  )
}
