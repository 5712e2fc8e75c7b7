import type { StyleProp } from '#toolkit/views/style.ts'

/** What every control takes. */
export interface ControlProps {
  automationId?: string
  /** What a screen reader calls it, where no text in it does. */
  accessibilityLabel?: string
  /** Its place among others; what it looks like is the theme's business. */
  style?: StyleProp
}

export interface TappableProps extends ControlProps {
  onTap?: () => void
  onLongPress?: () => void
}
