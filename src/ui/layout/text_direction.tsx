/*
 * Works out a reading direction from a language, lays a subtree out in it and hands it down, so
 * views below can ask for it without knowing the locale.
 */
import type { ReactNode } from 'react'
import type { TextDirection } from '#platform/window/window.ts'
import type { Locale } from '#src/l10n/locale.ts'
import { directionOf } from '#src/l10n/set_apart.ts'
import { Inherited, inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import type { StyleProp } from '#toolkit/views/style.ts'

const textDirectionKey = inheritedKey<TextDirection>('text direction')

/**
 * Falls back to left to right where no `Directionality` lies above.
 */
export const useTextDirection = (): TextDirection => useInherited(textDirectionKey) ?? 'ltr'

/** Lays all views below out the way one writes in this language, and has them read in it. */
export function Directionality({
  locale,
  style,
  children,
}: {
  locale: Locale
  /**
   * Comes after the defaults and can override them, but a `direction` given here does not reach
   * `useTextDirection`.
   */
  style?: StyleProp
  children?: ReactNode
}) {
  const direction = directionOf(locale.languageCode)
  return (
    <Inherited of={textDirectionKey} value={direction}>
      <View accessibilityLanguage={locale.toLanguageTag()} style={[{ flex: 1, direction }, style]}>
        {children}
      </View>
    </Inherited>
  )
}
