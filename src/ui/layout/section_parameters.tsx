/*
 * Hands a padding down the tree to the sections below, with a usual one where none is given.
 */
import type { ReactNode } from 'react'
import { isEqual } from '#common/equality.ts'
import type { Insets } from '#src/design_system/themes/theme_specs.ts'
import { Inherited, inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'

const sectionPaddingKey = inheritedKey<Partial<Insets> | undefined>('section padding', isEqual)

/** Gives the sections in it another padding than they usually have. */
export function InheritedSectionParameters({
  padding,
  children,
}: {
  padding: Partial<Insets> | undefined
  children?: ReactNode
}) {
  return (
    <Inherited of={sectionPaddingKey} value={padding}>
      {children}
    </Inherited>
  )
}

const usualPadding: Partial<Insets> = { paddingBottom: 48 }

/**
 * Both a missing scope and a given `undefined` lead to the usual 48 below. A given padding
 * replaces it whole: `{ paddingTop: 8 }` leaves no `paddingBottom`.
 */
export const useSectionPadding = (): Partial<Insets> => useInherited(sectionPaddingKey) ?? usualPadding
