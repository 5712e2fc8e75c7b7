/*
 * Builds a gallery page that shows each signal path icon in the frame it has within a path, with
 * its key written below. The icons come from `signalPathIconKeys`, so a key added there appears
 * here without a change.
 */
import { SignalPathElementIcon } from '#src/design_system/controls/indicators/signal_path_element.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { themedPage } from '#src/design_system/gallery/themed_page.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { View } from '#toolkit/views/basic.ts'
import { SignalPathIcon, signalPathIconKeys } from './signal_path_icon.tsx'

function Icons() {
  // Looked up once for all icons, since the colour is handed to each as a prop.
  const color = useThemeColor(colorIds.title)
  return (
    <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: 8 }}>
      {signalPathIconKeys.map(iconKey => (
        <View key={iconKey} style={{ width: 80, alignItems: 'center' }}>
          <SignalPathElementIcon
            connectionType="intermediate"
            icon={<SignalPathIcon iconKey={iconKey} color={color} />}
          />
          <BodyText bodyTextType="bodyText3">{iconKey}</BodyText>
        </View>
      ))}
    </View>
  )
}

export const signalPathPages = [themedPage('signal path icons', () => <Icons />)]
