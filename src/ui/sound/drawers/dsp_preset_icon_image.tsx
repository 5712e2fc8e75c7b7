/*
 * Draws the icon of a sound preset as a square image in a theme colour, or, for the custom icon,
 * whatever the caller gave as a fallback.
 */
import type { ReactNode } from 'react'
import { TarnImage, type TarnImageName } from '#src/design_system/controls/images.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import type { DSPPresetIcon } from '#src/records/sound/dsp_preset_icon.ts'

/**
 * Has to name an image for each icon but the custom one, so a new icon doesn't compile until it is
 * added here.
 */
const images: Readonly<Record<Exclude<DSPPresetIcon, 'custom'>, TarnImageName>> = {
  headphones: 'headphonesIcon',
  earbuds: 'earbudsIcon',
  speaker: 'speakerIcon',
  smartSpeaker: 'smartSpeakerIcon',
  car1: 'carIcon',
  car2: 'carAltIcon',
  usbDAC: 'usbDacIcon',
  bluetooth: 'bluetoothIcon',
  usbDrive: 'usbIcon',
  phone: 'phoneIcon',
  tablet: 'tabletIcon',
  chromecast: 'chromecastIcon',
  airplay: 'airPlayIcon',
  hdmi: 'hdmiIcon',
}

export interface DspPresetIconImageProps {
  icon: DSPPresetIcon
  colorId?: string
  /** Takes the colour of what is around it instead. */
  inheritsColor?: boolean
  size?: number
  /** Stands for the custom icon, which has no picture of its own. */
  fallback?: ReactNode
}

export function DspPresetIconImage({
  icon,
  colorId = colorIds.title,
  inheritsColor = false,
  size = 24,
  fallback,
}: DspPresetIconImageProps) {
  // Stays above the early return, because hooks must run in the same order even when the icon
  // changes to or from custom.
  const color = useThemeColor(inheritsColor ? undefined : colorId)
  if (icon === 'custom') return fallback
  return <TarnImage image={images[icon]} style={{ width: size, height: size, color }} />
}
