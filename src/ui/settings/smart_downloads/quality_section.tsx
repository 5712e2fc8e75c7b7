/*
 * Lets the user choose the download quality on a slider with fixed stops and shows the name of the
 * chosen level above it. The level is read from the download preferences, while changes go through
 * the download manager, so the section has to listen to the preferences to show what came of a
 * change. No copy of the level is kept here.
 */
import { di } from '#common/service_locator.ts'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { DownloadQualityLevel } from '#src/records/downloads/download_quality_level.ts'
import { DiscreteNodeSlider } from '#src/ui/controls/discrete_node_slider.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { TitledCard } from './titled_card.tsx'

/** In which quality downloads of all kinds come. */
export function QualitySection() {
  const context = useViewContext()
  const s = useS()
  const { isWideScreen } = useAppUiConfiguration()
  const { downloadManager } = useCore()
  const { downloadsPreferences } = di.get(PreferencesManager)
  useListenable(downloadsPreferences)
  const quality = downloadsPreferences.downloadQuality
  // Used twice: as the visible text and as what the slider tells accessibility services in place
  // of a bare position.
  const name = GeneralDisplayFormatters.downloadQualityString(context, quality)
  // Serves both while the slider moves and when it is let go, so a level takes effect during the
  // drag, and the last one is passed on again at the end. The key on the text above changes with
  // the level, which makes the swapper see a new child.
  const change = (level: DownloadQualityLevel) => downloadManager.changeQuality(level)
  return (
    <TitledCard title={s.quality} logName="Quality Selection">
      <View style={{ gap: isWideScreen ? 16 : 20 }}>
        <AnimatedContentSwapper rate="fast" alignment="fill">
          <BodyText key={quality} bodyTextType="bodyText1" highlightValue>
            {name}
          </BodyText>
        </AnimatedContentSwapper>
        <UiLogPoint itemDescription="Quality slider">
          <DiscreteNodeSlider
            value={quality}
            values={DownloadQualityLevel.options}
            onChange={change}
            onChangeEnd={change}
            accessibilityLabel={s.quality}
            accessibilityValueText={name}
            automationId="smart_downloads_quality"
          />
        </UiLogPoint>
      </View>
    </TitledCard>
  )
}
