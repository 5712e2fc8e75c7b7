/*
 * A slider for the storage budget of smart downloads. It reads the phone's total and currently
 * obtainable space, rounds each position with roundedStorageSize and stores it at once, then draws
 * the stored budget. When the slider is let go and smart downloads are on, the new budget is also
 * applied through the same handler that switches them on. Until both sizes are known the slider is
 * disabled and shown as loading.
 */
import { useEffect, useState } from 'react'
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { FileSize } from '#common/file_size.ts'
import { di } from '#common/service_locator.ts'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { reportInput, UiLogPointBuilder } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import {
  leastSmartDownloadSpace,
  type SmartDownloadSpace,
} from '#src/downloads/smart/smart_download_space.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { MultiColorSlider } from '#src/ui/controls/multi_color_slider.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { usePromised } from '#src/ui/layout/following.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { applySmartDownloadsInteractiveEnabledStateChange } from './smart_download_action_handler.tsx'
import { roundedStorageSize } from './smart_download_budget.ts'

/**
 * How long to wait between two readings of the obtainable space.
 */
const refreshPause = 10_000
/** The slider's value lies anywhere between two bytes. */
const sizeText = (bytes: number) => FileSize.getReadableSize(Math.round(bytes))

/** Counts while the view is there. */
function useTicks(pause: number): number {
  const [ticks, setTicks] = useState(0)
  // Changing the pause or leaving the view cancels the timer; otherwise it would go on setting the
  // state. The updater function counts from the latest value, not from the one this effect was
  // created with.
  useEffect(() => {
    const timer = clock.every(pause, () => setTicks(count => count + 1))
    return () => timer.cancel()
  }, [pause])
  return ticks
}

/** In bytes; none before it has been read. */
function useSpace(space: SmartDownloadSpace) {
  const ticks = useTicks(refreshPause)
  // Keyed by the space object, as the capacity of the phone is not expected to change while the
  // slider is shown.
  const total = usePromised(() => space.totalStorageCapacity(), space)
  // Keyed by the ticks, so each tick asks again. That lets the dashed part follow files that come
  // and go.
  const potential = usePromised(() => space.potentialAvailableStorageCapacity(), ticks)
  return { total, potential }
}

/** The room that smart downloads may take. What the phone hasn't got now is dashed. */
export function SmartDownloadMaxContentSizeSlider({
  showsRangeEndCaptions,
}: {
  showsRangeEndCaptions?: boolean
}) {
  const s = useS()
  const { smartDownloads } = useCore().downloadManager
  useListenable(smartDownloads)
  const { total, potential } = useSpace(smartDownloads.space)
  const budget = smartDownloads.maxTotalContentSize
  // Compares with undefined because 0 obtainable bytes is a valid reading: a full phone must not
  // look like one that is still loading.
  const isKnown = total !== undefined && potential !== undefined
  // Rounds before storing, so the slider stands on round steps and not where the finger is. With
  // 25 GiB as the start of the 5 GiB steps, 23 GiB is stored as 25 and 37 as 35.
  const change = (bytes: number) => smartDownloads.setMaxTotalContentSize(roundedStorageSize(bytes, total))
  // The raw position is reported, but the rounded one is stored. Storing comes first, so that the
  // update started by the handler finds the new budget. While smart downloads are off it ends
  // there: moving the slider must not switch them on.
  const conclude = (context: ViewContext, bytes: number) => {
    reportInput(context, 'Smart Downloads max content slider', String(bytes))
    change(bytes)
    if (!di.get(PreferencesManager).smartDownloadPreferences.enabled) return
    // Passes true although they are on already; the handler then skips the question about paused
    // downloads and goes on to its usual path.
    unawaited(
      applySmartDownloadsInteractiveEnabledStateChange(context, true),
      'a new budget of smart downloads',
    )
  }
  // Ends up under the right end of the slider, either bare or within a sentence about the total,
  // depending on showsRangeEndCaptions.
  const end = total === undefined ? '' : sizeText(total)
  return (
    <View>
      <UiLogPointBuilder
        itemDescription="Smart Download max content slider"
        builder={context => (
          <MultiColorSlider
            value={budget}
            bounds={[leastSmartDownloadSpace, total ?? 0]}
            isEnabled={isKnown}
            isLoading={!isKnown}
            format={sizeText}
            colorId={colorIds.action}
            markers={isKnown && budget >= potential ? [potential] : []}
            segments={
              isKnown
                ? [
                    { start: 0, end: Math.min(budget, potential), colorId: colorIds.action },
                    {
                      start: Math.min(budget, potential),
                      end: budget,
                      colorId: colorIds.action,
                      isDashed: true,
                    },
                  ]
                : []
            }
            accessibilityLabel={s.smartDownloads}
            automationId="smart_downloads_storage"
            onChange={change}
            onChangeEnd={bytes => conclude(context, bytes)}
          />
        )}
      />
      <AnimatedContentSwapper alignment="fill">
        {total !== undefined && (
          <View style={{ flexDirection: 'row', justifyContent: 'space-between', paddingTop: 4 }}>
            <BodyText bodyTextType="bodyText3" colorId={colorIds.secondaryText}>
              {showsRangeEndCaptions ? sizeText(leastSmartDownloadSpace) : ''}
            </BodyText>
            <BodyText bodyTextType="bodyText3" colorId={colorIds.secondaryText}>
              {showsRangeEndCaptions ? end : s.storageSpaceTotal(end)}
            </BodyText>
          </View>
        )}
      </AnimatedContentSwapper>
    </View>
  )
}
