/*
 * Shows how far the downloads that the user asked for have come, as a bar with figures that pauses
 * or resumes them at a tap. A pure function first decides from the session and the smart
 * downloads' state whether there is anything to count; if not, the bar gives way to nothing. A tap
 * goes to the download manager, whose notification brings the render with the new icon and text.
 */
import { unawaited } from '#common/failures.ts'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { MeasurementBarStack } from '#src/design_system/controls/indicators/measurement_bars.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import type { SmartDownloadState } from '#src/downloads/smart/smart_download_controller.ts'
import type { DownloadSession } from '#src/downloads/status/download_progress_notifier.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'

/** Around what the downloads page says above all else, as long as it says something. */
export const statusPadding = { paddingTop: 8, paddingBottom: 16 } as const

/** What the user has asked for in a session; none while only smart downloads are under way. */
export function manualCountsIn(
  { totalCount, pendingCountsByType: pending, completedCountsByType: completed }: DownloadSession,
  smartState: SmartDownloadState,
): { completed: number; total: number } | undefined {
  // Any one of three is enough: smart downloads are active, what is left is smart, or the whole
  // session is. The last also covers a finished smart session, where 0 pending and 3 completed
  // reach a total of 3, and an empty one, where 0 reaches 0.
  const areSmart =
    smartState === 'active' ||
    (pending.smart > 0 && pending.manual === 0) ||
    pending.smart + completed.smart >= totalCount
  if (areSmart) return undefined
  // Smart items are left out of both figures: with 1 manual and 3 smart pending, and none
  // completed, the result is 0 of 1, not 0 of 4.
  return { completed: completed.manual, total: pending.manual + completed.manual }
}

/** How far the downloads have come that the user has asked for. A tap pauses them, or has them go on. */
export function MediaDownloadProgressBar() {
  const s = useS()
  const { downloadManager } = useCore()
  useListenable(downloadManager)
  // The smart downloads notify on their own, and their effective state can make the bar come or
  // go, so following the manager isn't enough.
  useListenable(downloadManager.smartDownloads)
  const color = useThemeColor(colorIds.primaryText)
  const { isPaused, progressNotifier, smartDownloads } = downloadManager
  // The progress notifier isn't followed here; DownloadManagerStatus, which puts up this bar, does
  // that.
  const { session } = progressNotifier
  const counts = session && manualCountsIn(session, smartDownloads.effectiveState)
  const status = isPaused ? s.downloadsPaused : s.downloading
  const toggle = () => {
    // Goes by isPaused as of the last render, the same value that chose the icon and the label, so
    // a tap does what the bar announces.
    const toggling = isPaused ? downloadManager.resumeDownloads() : downloadManager.pauseDownloads()
    unawaited(toggling, 'pausing or resuming downloads')
  }
  return (
    <AnimatedContentSwapper alignment="fill">
      {counts && (
        <InteractionScaler
          key="progress"
          automationId="downloads_progress"
          accessibilityLabel={isPaused ? s.resumeDownload : s.pauseDownload}
          onTap={toggle}
        >
          <View style={[statusPadding, { flexDirection: 'row', alignItems: 'center', gap: 12 }]}>
            <AnimatedContentSwapper rate="fast">
              <Icon
                key={`${isPaused}`}
                name={isPaused ? 'resumeDownload' : 'pauseDownload'}
                size={36}
                style={{ color }}
              />
            </AnimatedContentSwapper>
            <View style={{ flex: 1, gap: 8 }}>
              <View style={{ flexDirection: 'row', justifyContent: 'space-between', gap: 16 }}>
                <BodyText bodyTextType="bodyText2" colorId={colorIds.primaryText}>
                  {status}
                </BodyText>
                <BodyText bodyTextType="bodyText2" colorId={colorIds.primaryText}>
                  {s.xOfYItems(counts.completed, counts.total).trimEnd()}
                </BodyText>
              </View>
              <MeasurementBarStack
                sizeCategory="small"
                backgroundColorId={colorIds.accentDisabled}
                accessibilityLabel={status}
                entries={[{ value: session?.progress ?? 0, colorId: colorIds.accent }]}
              />
            </View>
          </View>
        </InteractionScaler>
      )}
    </AnimatedContentSwapper>
  )
}
