import type { ReactNode } from 'react'
import { View } from './basic.ts'
import type { StyleProp } from './style.ts'

export interface PageFrameProps {
  style?: StyleProp
  /** Below the body, over the whole width. */
  bottomBar?: ReactNode
  /** Over the lower end of the body, above the bottom bar. */
  bottomSheet?: ReactNode
  children?: ReactNode
}

/** A page's body with what stands at its lower end. The keyboard lies over it and doesn't resize it. */
export function PageFrame({ style, bottomBar, bottomSheet, children }: PageFrameProps) {
  return (
    <View style={[{ flex: 1 }, style]}>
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
