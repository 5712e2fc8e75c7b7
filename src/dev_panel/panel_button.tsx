import { type ButtonProps, SecondaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { View, type ViewProps } from '#toolkit/views/basic.ts'

/** Does something to what a section shows. */
export const PanelButton = (props: ButtonProps) => <SecondaryButton {...props} sizeCategory="small" />

/** Buttons that belong together; those that find no room go to the next line. */
export const ButtonRow = ({ style, ...props }: ViewProps) => (
  <View {...props} style={[{ flexDirection: 'row', flexWrap: 'wrap', gap: 8 }, style]} />
)
