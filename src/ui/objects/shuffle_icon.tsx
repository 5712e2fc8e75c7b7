import { TarnImage } from '#src/design_system/controls/images.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'

/** On buttons that play something in any order. */
export function ShuffleIcon() {
  const color = useThemeColor(colorIds.secondaryText) ?? '#ffffff'
  return <TarnImage image="shuffleIcon" style={{ width: 18, height: 18, color }} />
}
