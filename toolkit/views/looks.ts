import type { Motion } from '../motion.ts'
import type { StyleProp } from './style.ts'

/**
 * How a view looks while the control that it belongs to (itself, or the nearest `Pressable` around it) is pressed,
 * hovered over with a mouse or stylus, or has the keyboard's focus. The page lays these over `style` by itself, without
 * a word from the phone; where several hold, the later of them wins.
 */
export interface LookProps {
  hoveredStyle?: StyleProp
  focusedStyle?: StyleProp
  pressedStyle?: StyleProp
  /** How it changes its look when a press begins or ends and when the pointer comes or goes; `motion` is for the rest. */
  lookMotions?: { press?: Motion; release?: Motion; hover?: Motion }
  /** Its size by state, as a factor. It grows by at most `growth` pixels. */
  lookScale?: { pressed?: number; hovered?: number; growth?: number }
}
