/*
 * Lets the user choose how much storage smart downloads may take, and shows what that means in
 * playing time and how much space there is for it. The card puts the heading and the free space
 * above the slider and a comparison below it. The free space is worked out asynchronously and set
 * against the chosen budget, with a warning when it falls short.
 */
import { FileSize } from '#common/file_size.ts'
import { di } from '#common/service_locator.ts'
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { AnimatedAxisScaleVisibility } from '#src/ui/layout/animated_visibility.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { usePromised } from '#src/ui/layout/following.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { MusicDurationComparison, MusicDurationHeading } from './music_duration_texts.tsx'
import { SmartDownloadMaxContentSizeSlider } from './smart_download_max_content_size_slider.tsx'
import { TitledCard } from './titled_card.tsx'

/** How much room smart downloads get, and what that means in music. */
export function StorageSection() {
  const s = useS()
  const { isWideScreen } = useAppUiConfiguration()
  // The heading may shrink, so a long one wraps beside the free space.
  return (
    <TitledCard title={s.storage} logName="Storage Budget Selection">
      <View style={{ gap: 16 }}>
        <View style={{ flexDirection: 'row', justifyContent: 'space-between', gap: 16 }}>
          <View style={{ flexShrink: 1 }}>
            <MusicDurationHeading />
          </View>
          <FreeSpace />
        </View>
        <SmartDownloadMaxContentSizeSlider showsRangeEndCaptions={isWideScreen} />
        <MusicDurationComparison />
      </View>
    </TitledCard>
  )
}

/** What smart downloads could have now, and whether that is less than they may. */
function FreeSpace() {
  const s = useS()
  const { freeDiskSpaceNotifier, smartDownloads } = useCore().downloadManager
  // The values below are read from objects that change in place, so a new render is what picks
  // them up. The subscriptions cover the free disk space, the controller and the preferences.
  useListenable(freeDiskSpaceNotifier)
  useListenable(smartDownloads)
  useListenable(di.get(PreferencesManager).smartDownloadPreferences)
  const color = useThemeColor(colorIds.title)
  const budget = smartDownloads.maxTotalContentSize
  // The budget and the free disk space are the keys of this request: when either changes, the
  // capacity is asked for again.
  const potential = usePromised(
    () => smartDownloads.space.potentialAvailableStorageCapacity(),
    [budget, freeDiskSpaceNotifier.value],
  )
  // Until the first answer there is neither a size nor a warning, rather than a wrong one.
  if (potential === undefined) return null
  const size = FileSize.getReadableSize(potential)
  // With a budget of 10 GB and 6 GB to be had, the warning opens; at exactly 10 GB it stays shut.
  // The size fades by its readable text, so a change too small to alter that text isn't animated.
  return (
    <View style={{ alignItems: 'flex-end' }}>
      <AnimatedAxisScaleVisibility visible={potential < budget} axis="height">
        <View style={{ flexDirection: 'row', alignItems: 'center', gap: 4 }}>
          <Icon name="alert" size={18} style={{ color }} />
          <BodyText bodyTextType="bodyText3">{s.notEnoughFreeSpace}</BodyText>
        </View>
      </AnimatedAxisScaleVisibility>
      <CrossFadeSwitcher rate="fast" alignment="centerEnd">
        <BodyText key={size} bodyTextType="bodyText3">
          {s.storageSpaceFree(size)}
        </BodyText>
      </CrossFadeSwitcher>
    </View>
  )
}
