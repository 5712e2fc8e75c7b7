import type { ReactNode } from 'react'
import { useListenable } from '../tree/follow.ts'
import { useInherited } from '../tree/inherited.tsx'
import { screenKey } from '../tree/view_context.ts'
import { View } from './basic.ts'
import type { StyleProp } from './style.ts'

export interface PageFrameProps {
  style?: StyleProp
  /** Below the body, over the whole width. */
  bottomBar?: ReactNode
  /** Over the lower end of the body, above the bottom bar. */
  bottomSheet?: ReactNode
  /** Ends above the keyboard, which otherwise lies over it. */
  avoidsKeyboard?: boolean
  children?: ReactNode
}

/** A page's body with what stands at its lower end. */
export function PageFrame({ style, bottomBar, bottomSheet, avoidsKeyboard, children }: PageFrameProps) {
  const window = useInherited(screenKey)?.window
  useListenable(avoidsKeyboard ? window : undefined)
  const covered = avoidsKeyboard ? window?.value?.keyboardInset : 0
  return (
    <View style={[{ flex: 1 }, style, !!covered && { paddingBottom: covered }]}>
      <View style={{ flex: 1 }}>
        {children}
        <View pointerEvents="box-none" style={{ position: 'absolute', bottom: 0, start: 0, end: 0 }}>
          {bottomSheet}
        </View>
      </View>
      {bottomBar}
    </View>
  )
}
