/*
 * Sets an optional title in capitals above a settings container, with a slightly wider gap on wide
 * screens.
 */
import type { ReactNode } from 'react'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import type { Insets } from '#src/design_system/themes/theme_specs.ts'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { FeatureSettingsPageSectionContainer } from '#src/ui/drawers/feature_settings.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { View } from '#toolkit/views/basic.ts'

/** Settings that belong together, below what they are about. */
export function TitledCard({
  title,
  children,
  ...card
}: {
  /**
   * Must be passed even when there is none: undefined leaves out the text and its gap.
   */
  title: string | undefined
  /**
   * Goes on to the container with the padding, through the rest properties.
   */
  logName: string
  padding?: Partial<Insets> | undefined
  children: ReactNode
}) {
  const { isWideScreen } = useAppUiConfiguration()
  return (
    <View style={{ gap: isWideScreen ? 8 : 6 }}>
      {title !== undefined && <BodyText bodyTextType="bodyText2">{inCapitals(title)}</BodyText>}
      <FeatureSettingsPageSectionContainer {...card}>{children}</FeatureSettingsPageSectionContainer>
    </View>
  )
}
