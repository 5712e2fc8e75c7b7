import type { ReactNode } from 'react'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { View } from '#toolkit/views/basic.ts'

/** A fact in a table, which is a `TwoColumns`. There is no row for an empty text. */
export function InformationRow({ label, children }: { label: string; children: ReactNode }) {
  if (children === '') return null
  return (
    <>
      <BodyText bodyTextType="bodyText2" highlightValue style={{ paddingEnd: 16, paddingBottom: 8 }}>
        {label}
      </BodyText>
      <View style={{ paddingBottom: 8 }}>
        {typeof children === 'string' ? <BodyText bodyTextType="bodyText2">{children}</BodyText> : children}
      </View>
    </>
  )
}
