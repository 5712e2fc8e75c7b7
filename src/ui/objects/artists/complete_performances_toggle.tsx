/*
 * Sets a title beside a switch in one row and gives the spare width to one or the other, depending
 * on how wide the surroundings are.
 */
import { isWideIn } from '#src/design_system/controls/drawers/sheet_max_width.tsx'
import {
  PrimarySwitchButton,
  type PrimarySwitchButtonProps,
} from '#src/design_system/controls/inputs/switches.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

/**
 * The value and its handler go straight to the switch; the state stays with the caller.
 */
export interface CompletePerformancesToggleProps
  extends Pick<PrimarySwitchButtonProps, 'value' | 'valueChangeHandler'> {
  title: string
}

/** Stands in the menu of an artist's recordings, and hides those of which only a part was played. */
export function CompletePerformancesToggle({ title, ...props }: CompletePerformancesToggleProps) {
  const context = useViewContext()
  // When wide, the title grows and pushes the switch to the end. When narrow, the box of the
  // switch grows and aligns it there.
  const isWide = isWideIn(context)
  return (
    <View ref={context.ref} style={{ flexDirection: 'row', alignItems: 'center' }}>
      <BodyText bodyTextType="bodyText2" style={[{ flexShrink: 1, marginEnd: 16 }, isWide && { flex: 1 }]}>
        {title}
      </BodyText>
      <View style={!isWide && { flexGrow: 1, alignItems: 'flex-end' }}>
        <PrimarySwitchButton {...props} accessibilityLabel={title} />
      </View>
    </View>
  )
}
