/*
 * Hands one `MainThemeData` down the tree and lets the views below read it. The provider stores it
 * under `mainThemeKey`, and `useMainTheme` looks it up there; the narrower hooks all go through
 * that one, so they fail in the same way without a provider.
 */
import type { ReactNode } from 'react'
import { Inherited, inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import { carried } from '#toolkit/views/carried.tsx'
import type { MainButtonThemeData } from './main_buttons.ts'
import type { MainColorThemeData, MainTextThemeData, MainThemeData } from './main_theme_data.ts'

export const mainThemeKey = carried(inheritedKey<MainThemeData>('main theme'))

export function MainThemeProvider({ data, children }: { data: MainThemeData; children?: ReactNode }) {
  return (
    <Inherited of={mainThemeKey} value={data}>
      {children}
    </Inherited>
  )
}

/** For views that always stand below a provider. Others use `useInherited(mainThemeKey)`, which may give none. */
export function useMainTheme(): MainThemeData {
  const data = useInherited(mainThemeKey)
  // Fails at once here, so callers get a theme that is never undefined and need no fallbacks.
  if (!data) throw new Error('There is no MainThemeProvider above this view')
  return data
}

export const useColorTheme = (): MainColorThemeData => useMainTheme().colorTheme
export const useTextTheme = (): MainTextThemeData => useMainTheme().textTheme
export const useButtonTheme = (): MainButtonThemeData => useMainTheme().buttonTheme
