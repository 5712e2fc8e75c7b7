/*
 * Shows how long the music in the smart download budget would play, once as a duration and once as
 * a comparison with something familiar. Both texts wait for an estimate that depends on the budget
 * and the download quality, and ask for it with these two as keys. The heading listens to both
 * sources directly, the comparison through a throttled notifier, so that dragging a slider doesn't
 * keep swapping its text.
 */
import { useEffect, useState } from 'react'
import { di } from '#common/service_locator.ts'
import { ThrottlingChangeNotifierWrapper } from '#common/throttling.ts'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { DurationDisplayFormatter } from '#src/library/display/duration_display_formatter.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { usePromised } from '#src/ui/layout/following.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { comparisonFor, secondsOfSmartDownloads } from './music_duration.ts'

/**
 * One day in milliseconds, 86,400,000, though the duration itself is handed over in seconds.
 */
const daysFrom = 24 * 3600 * 1000

/** "8 hours of music": what smart downloads have room for. */
export function MusicDurationHeading() {
  const context = useViewContext()
  const { downloadManager } = useCore()
  const { smartDownloads } = downloadManager
  const { downloadsPreferences } = di.get(PreferencesManager)
  useListenable(smartDownloads)
  useListenable(downloadsPreferences)
  const seconds = usePromised(
    () => secondsOfSmartDownloads(downloadManager),
    [smartDownloads.maxTotalContentSize, downloadsPreferences.downloadQuality],
  )
  const s = useS()
  // Stays below the hooks, which must run in the same order on each render. Nothing is shown until
  // there is an estimate.
  if (seconds === undefined) return null
  const duration = DurationDisplayFormatter.ofSeconds(seconds).longSimpleDurationDisplayString(context, {
    roundUp: false,
    hoursOnlyDisplayDurationLimit: daysFrom,
  })
  return (
    <BodyText bodyTextType="bodyText1" highlightValue>
      {s.durationOfMusic(duration)}
    </BodyText>
  )
}

/** What so much music would do for. It follows the budget and the quality at its leisure. */
export function MusicDurationComparison() {
  const { downloadManager } = useCore()
  const { smartDownloads } = downloadManager
  const { downloadsPreferences } = di.get(PreferencesManager)
  // Made in the state initializer so that one wrapper lasts as long as the view; a new one per
  // render would lose its throttling.
  const [changes] = useState(() => new ThrottlingChangeNotifierWrapper(smartDownloads, downloadsPreferences))
  // The wrapper belongs to this view, which has to dispose of it when it goes.
  useEffect(() => () => changes.dispose(), [changes])
  useListenable(changes)
  // The draw happens inside the promise, so a mere render keeps the text. An unknown duration
  // counts as 0 and gets the shortest comparison.
  const name = usePromised(
    async () => comparisonFor((await secondsOfSmartDownloads(downloadManager)) ?? 0),
    [smartDownloads.maxTotalContentSize, downloadsPreferences.downloadQuality],
  )
  const s = useS()
  return (
    <AnimatedContentSwapper alignment="fill">
      {name && (
        <BodyText key={name} bodyTextType="bodyText2" colorId={colorIds.title} alignment="center">
          {s[name]}
        </BodyText>
      )}
    </AnimatedContentSwapper>
  )
}
