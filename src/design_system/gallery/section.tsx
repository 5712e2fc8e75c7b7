/*
 * Gives gallery pages their titled blocks, a wrapping row style and a line of text that repeats
 * the last thing reported.
 */
import { type ReactNode, useState } from 'react'
import { BodyText, HeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { View } from '#toolkit/views/basic.ts'

export const wrapped = { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12 } as const

export function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <View style={{ gap: 12, paddingBottom: 16 }}>
      <HeadingText headingType="heading4">{title}</HeadingText>
      {children}
    </View>
  )
}

/** Says what was heard last, so that a person and a test can read it. */
export function useHeard(): [view: ReactNode, hear: (what: string) => void] {
  const [heard, setHeard] = useState('nothing yet')
  const view = (
    <BodyText automationId="heard" bodyTextType="bodyText2" colorId={colorIds.caption}>
      {heard}
    </BodyText>
  )
  // The state setter itself serves as `hear`, so a call rerenders the component that uses the
  // hook; that component must also place `view` for the text to show.
  return [view, setHeard]
}
