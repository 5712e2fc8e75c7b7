import type { ReactNode } from 'react'
import { SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { withOpacity } from '#src/design_system/themes/color_values.ts'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { View } from '#toolkit/views/basic.ts'
import { type AvailableSize, Measured } from '#toolkit/views/measured.tsx'

const inset = '22.9%'

/** As a `backgroundImage`: what lies behind everything that stands for a missing picture. */
export const tileGround = 'linear-gradient(#c4c4c426, #e4e4e4)'

/** Frames a logo or a sign in a picture's place. */
export const GenericTileImage = ({ children }: { children?: ReactNode }) => (
  <View style={{ flex: 1, backgroundImage: tileGround }}>
    <View style={{ position: 'absolute', top: inset, bottom: inset, start: inset, end: inset }}>
      {children}
    </View>
  </View>
)

export interface TileImagePlaceHolderProps {
  /** Such as initials; may be empty. */
  text: string
  /** As much as there is room for unless told otherwise. */
  width?: number
  height?: number
  /** With the smallest letters, whatever its size. */
  isCompact?: boolean
}

/** Stands in for the picture of somebody who has none. Only one without a size has to be measured. */
export function TileImagePlaceHolder({ text, width, height, isCompact = false }: TileImagePlaceHolderProps) {
  const { isWideScreen } = useAppUiConfiguration()
  const letters = useThemeColor(colorIds.primaryText)
  const fill = useThemeColor(colorIds.initialsFill)
  const backgroundColor = isWideScreen ? letters && withOpacity(letters, 0.14) : fill
  const style = { alignItems: 'center', justifyContent: 'center', backgroundColor } as const
  if (!text)
    return <View style={[style, { width, height }, (width ?? height) === undefined && { flex: 1 }]} />
  const initials = (room: AvailableSize) => {
    const side = Math.min(room.width, room.height)
    const usual = side >= 144 ? 'heading2' : side > 64 ? 'heading3' : 'heading4'
    return (
      <SerifHeadingText
        headingType={isCompact || !Number.isFinite(side) ? 'heading4' : usual}
        colorId={colorIds.primaryText}
        wrapText={false}
      >
        {text}
      </SerifHeadingText>
    )
  }
  if (width !== undefined && height !== undefined)
    return <View style={[style, { width, height }]}>{initials({ width, height })}</View>
  return (
    <Measured style={[{ width, height }, (width ?? height) === undefined && { flex: 1 }]}>
      {room => (
        <View style={[{ flex: 1 }, style]}>
          {initials({ width: width ?? room.width, height: height ?? room.height })}
        </View>
      )}
    </Measured>
  )
}
