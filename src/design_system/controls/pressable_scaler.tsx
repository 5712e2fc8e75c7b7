import type { ReactNode } from 'react'
import type { Motion } from '#toolkit/motion.ts'
import { Pressable } from '#toolkit/views/basic.ts'
import type { StyleProp } from '#toolkit/views/style.ts'

export interface PressableScalerProps {
  children?: ReactNode
  /** Its size while a finger is on it. */
  scale?: number
  style?: StyleProp
}

const quickly: Motion = { duration: 100, curve: 'linear' }

/** Shrinks while a finger is on it, whoever takes the touch. */
export const PressableScaler = ({ children, scale = 0.95, style }: PressableScalerProps) => (
  <Pressable
    focusable={false}
    accessibilityRole="none"
    pressLook={{ until: 'released' }}
    lookScale={{ pressed: scale }}
    lookMotions={{ press: quickly, release: quickly }}
    style={style}
  >
    {children}
  </Pressable>
)
