import { type ReactNode, useState } from 'react'
import { Inherited, inheritedKey } from '#toolkit/tree/inherited.tsx'

/** What views keep, by names of their own, until the application ends. */
export type AppUiSessionPreferences = Map<string, unknown>

export const appUiSessionPreferencesKey = inheritedKey<AppUiSessionPreferences>('preferences of this session')

export function AppUiSessionPreferencesContainer({ children }: { children?: ReactNode }) {
  const [preferences] = useState((): AppUiSessionPreferences => new Map())
  return (
    <Inherited of={appUiSessionPreferencesKey} value={preferences}>
      {children}
    </Inherited>
  )
}
