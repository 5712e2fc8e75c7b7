/*
 * Shows how many albums and playlists smart downloads have completed, and about how long the music
 * plays. The figures are read from the download manager as pairs of number and unit, which the
 * component then lays out in a row. A bus event about changed downloads has them read again, and a
 * loading indicator stands in while there is no result.
 */
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { BodyText, HeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import type { DownloadManager } from '#src/downloads/download_manager.ts'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { S } from '#src/l10n/s.ts'
import { DurationDisplayFormatter } from '#src/library/display/duration_display_formatter.ts'
import { OscillatingPointsLoadingIndicator } from '#src/ui/controls/loading_indicators.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { useLastBusEvent, usePromised } from '#src/ui/layout/following.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

interface Entry {
  /**
   * The figure, already turned into text.
   */
  title: string
  /**
   * The unit of the figure. It is also the React key of its column, so it must differ from the
   * others in the list.
   */
  subtitle: string
}

async function summarize(manager: DownloadManager, context: ViewContext): Promise<readonly Entry[]> {
  const s = S.of(context)
  // The three readings don't depend on each other and run side by side. If one fails, the whole
  // summary fails.
  const [items, size, rate] = await Promise.all([
    manager.completedSmartDownloads(),
    manager.smartDownloads.space.consumedStorageCapacity(),
    manager.estimatedMediaBytesPerSecond(),
  ])
  if (items.length === 0) return []
  // Items of other types count towards neither figure, though they do keep the list from being
  // empty.
  const countOf = (type: string) => String(items.filter(({ objectType }) => objectType === type).length)
  const entries = [
    { title: countOf('album'), subtitle: s.albums },
    { title: countOf('playlist'), subtitle: s.playlists },
  ]
  // Without a positive rate there is nothing sensible to divide by, so the duration is left out.
  // Otherwise 3,600,000,000 bytes at 40,000 bytes per second give 90,000 seconds to format.
  if (rate <= 0 || size <= 0) return entries
  const duration = DurationDisplayFormatter.ofSeconds(size / rate).longSimpleDurationDisplayRep()
  return [...entries, { title: String(duration.value), subtitle: duration.timeUnitAsString(context) }]
}

/** How much music smart downloads have brought: "12 albums", "31 hours". */
export function SmartDownloadsPlayableItemSummary({
  useEqualWidthColumns = false,
}: {
  useEqualWidthColumns?: boolean
}) {
  const context = useViewContext()
  const { downloadManager } = useCore()
  const changedAt = useLastBusEvent('downloadable.items.change')
  const entries = usePromised(() => summarize(downloadManager, context), changedAt)
  if (!entries)
    return <OscillatingPointsLoadingIndicator colorId={colorIds.action} baseOpacity={0.2} width={70} />
  // The key is made of the figures themselves: a reading with the same result keeps its key and
  // causes no swap, while a changed number does. An empty list swaps to nothing.
  return (
    <AnimatedContentSwapper alignment="fill">
      {entries.length > 0 && (
        <View
          key={JSON.stringify(entries)}
          style={{ flexDirection: 'row', justifyContent: 'space-between', gap: 16 }}
        >
          {entries.map(({ title, subtitle }) => (
            <View key={subtitle} style={useEqualWidthColumns && { flex: 1 }}>
              <HeadingText headingType="heading4">{title}</HeadingText>
              <BodyText bodyTextType="bodyText3">{inCapitals(subtitle)}</BodyText>
            </View>
          ))}
        </View>
      )}
    </AnimatedContentSwapper>
  )
}
