import type { ReactNode } from 'react'
import { useColorTheme } from '#src/design_system/themes/main_theme.tsx'
import { View } from '#toolkit/views/basic.ts'
import { TarnImage, type TarnImageName } from '../images.tsx'

/** Where in the signal path a step stands: only what lies between two others is connected both ways. */
export type SignalConnectionType = 'source' | 'intermediate' | 'output'

const badges = {
  clipping: 'signalPathClipping',
  low: 'signalPathLowQuality',
  high: 'signalPathHighQuality',
  lossless: 'signalPathLossless',
  enhanced: 'signalPathEnhanced',
} as const satisfies Record<string, TarnImageName>
/** An element without one shows none, and has no part in the quality of the path. */
export type SignalPathElementQuality = keyof typeof badges | 'none'

export interface SignalPathElementIconProps {
  connectionType: SignalConnectionType
  /** Without one the step is a dot. */
  icon?: ReactNode
}

/** A step's sign, and the lines that lead to the steps around it. */
export function SignalPathElementIcon({ connectionType, icon }: SignalPathElementIconProps) {
  const color = useColorTheme().brightness === 'light' ? '#2c2c2e' : '#ffffff'
  const node = icon
    ? { width: 40, height: 40, borderWidth: 1, borderColor: color, borderRadius: 20 }
    : { width: 8, height: 8, margin: -2, backgroundColor: color, borderRadius: 4 }
  const line = (isHidden: boolean) => (
    <View style={{ width: 1, height: icon ? 20 : 32, backgroundColor: isHidden ? 'transparent' : color }} />
  )
  return (
    <View accessibilityHidden style={{ width: 40, alignItems: 'center' }}>
      {line(connectionType === 'source')}
      <View style={[node, { alignItems: 'center', justifyContent: 'center' }]}>{icon}</View>
      {line(connectionType === 'output')}
    </View>
  )
}

export interface SignalPathElementFrameProps extends SignalPathElementIconProps {
  quality: SignalPathElementQuality
  titleText: ReactNode
  detailText: ReactNode
}

/** One step on the way of the music from its file to the ear. */
export function SignalPathElementFrame({
  quality,
  titleText,
  detailText,
  ...icon
}: SignalPathElementFrameProps) {
  const isBest = quality === 'lossless' || quality === 'enhanced'
  return (
    <View style={{ flexDirection: 'row', alignItems: 'center', gap: 12 }}>
      <SignalPathElementIcon {...icon} />
      <View style={{ flex: 1, gap: isBest ? 0 : 8 }}>
        <View style={{ flexDirection: 'row', alignItems: 'center' }}>
          {titleText}
          {quality !== 'none' && <TarnImage accessibilityHidden image={badges[quality]} />}
        </View>
        {detailText}
      </View>
    </View>
  )
}
