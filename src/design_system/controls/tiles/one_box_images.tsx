import { type ReactNode, useState } from 'react'
import { useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { NotificationListener } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Tinted } from '#toolkit/views/picture.tsx'
import { type Color, fill } from '#toolkit/views/style.ts'
import { OneBoxPlaceholderImage } from './placeholders.tsx'

/** Rises from a picture when it begins to load, when it is there, and when it can't be had. */
export class OneBoxImageColorFilterControlNotification {
  readonly imageAvailable: boolean

  constructor(imageAvailable: boolean) {
    this.imageAvailable = imageAvailable
  }
}

export interface OneBoxImageColorFilterProps {
  /** The picture is seen in its shades. */
  color: Color
  children: ReactNode
  /** Shown in its place until the picture tells that it is there; without one it is always seen. */
  placeholderColor?: Color
}

/** Makes all pictures of a panel one set. */
export function OneBoxImageColorFilter({ color, children, placeholderColor }: OneBoxImageColorFilterProps) {
  const motion = useThemeMotion('fastGeneralWidgetSwap')
  const [isAvailable, setAvailable] = useState(false)
  if (!placeholderColor) {
    return (
      <Tinted color={color} motion={motion} style={{ flexGrow: 1, alignSelf: 'stretch' }}>
        {children}
      </Tinted>
    )
  }
  return (
    <NotificationListener
      of={OneBoxImageColorFilterControlNotification}
      onNotification={({ imageAvailable }) => setAvailable(imageAvailable)}
    >
      <View style={{ flexGrow: 1, alignSelf: 'stretch' }}>
        <View motion={motion} style={[fill, { opacity: isAvailable ? 1 : 0 }]}>
          <Tinted color={color} motion={motion} style={{ flex: 1 }}>
            {children}
          </Tinted>
        </View>
        <View motion={motion} pointerEvents="none" style={[fill, { opacity: isAvailable ? 0 : 1 }]}>
          <OneBoxPlaceholderImage color={placeholderColor} />
        </View>
      </View>
    </NotificationListener>
  )
}

/** Keeps a picture and all that goes with it unseen until the picture is there. */
export function OneBoxImageReveal({ children }: { children: ReactNode }) {
  const motion = useThemeMotion('fastGeneralWidgetSwap')
  const [isRevealed, setRevealed] = useState(false)
  return (
    <NotificationListener
      of={OneBoxImageColorFilterControlNotification}
      onNotification={({ imageAvailable }) => {
        if (imageAvailable) setRevealed(true)
      }}
    >
      <View motion={motion} style={{ opacity: isRevealed ? 1 : 0 }}>
        {children}
      </View>
    </NotificationListener>
  )
}
