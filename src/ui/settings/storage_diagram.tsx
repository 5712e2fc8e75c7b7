/*
 * Draws how full the download storage is, as a bar with a legend that splits it into other data,
 * downloads and free space. A hook reads the disk usage at once and then at a steady pause, and
 * starts over when the storage or the round changes. The component derives shares of the total
 * from the latest reading and draws nothing until there is a usable one.
 */
import { useEffect, useState } from 'react'
import { clock } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { FileSize } from '#common/file_size.ts'
import { di } from '#common/service_locator.ts'
import { MeasurementBarStack } from '#src/design_system/controls/indicators/measurement_bars.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { DiskUsage } from '#src/downloads/storage/disk_usage.ts'
import type { MediaStorage } from '#src/downloads/storage/media_storage.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { setApart } from '#src/l10n/set_apart.ts'
import { downloadLocationName } from '#src/library/display/download_location_name.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { useTextDirection } from '#src/ui/layout/text_direction.tsx'
import { View } from '#toolkit/views/basic.ts'

/**
 * In milliseconds: a new reading starts 15 seconds after the last one was started.
 */
const refreshPause = 15_000

function useDiskUsage(storage: MediaStorage, round: number): DiskUsage | undefined {
  const [usage, setUsage] = useState<DiskUsage>()
  // biome-ignore lint/correctness/useExhaustiveDependencies: another round begins with a reading
  useEffect(() => {
    // A reading may still be under way when the effect is cleaned up. This flag keeps its late
    // result from replacing one that belongs to a newer storage or round.
    let isThere = true
    const readUsage = async () => {
      const read = await DiskUsage.getDiskUsage(
        `${storage.path}/`,
        () => storage.freeBytes(),
        () => storage.totalBytes(),
      )
      if (isThere) setUsage(read)
    }
    // A failed reading sets nothing, so the previous figures stay until a later one succeeds.
    const refresh = () => unawaited(readUsage(), 'reading how full the storage is')
    refresh()
    const timer = clock.every(refreshPause, refresh)
    // Stops both sources of updates: the flag drops a reading in progress, and cancelling the
    // timer prevents further ones.
    return () => {
      isThere = false
      timer.cancel()
    }
  }, [storage, round])
  return usage
}

/** How full the storage is that the downloads are on, and what they take of it. Another `round` has all measured at once. */
export function StorageDiagram({ round = 0 }: { round?: number }) {
  const s = useS()
  const { storage } = useCore().downloadManager
  const usage = useDiskUsage(storage, round)
  // Covers a missing reading and a total of zero alike, so the divisions below have a divisor.
  if (!usage?.totalDiskSize) return null
  const { totalDiskSize: total, freeDiskSpace: free, appUsedSpace: own } = usage
  // With a total of 100, 20 of it downloads and 30 free, others come to 50. The bars are then 0.5
  // and 0.7, as the second value includes the first. The lower bound keeps others from going
  // negative when the figures don't add up.
  const others = Math.max(0, total - own - free)
  const { downloadLocationName: name } = di.get(PreferencesManager).downloadsPreferences
  return (
    <View style={{ gap: 8 }}>
      <BodyText bodyTextType="bodyText3" automationId="storage_location">
        {downloadLocationName(s, { path: storage.target, name })}
      </BodyText>
      <MeasurementBarStack
        sizeCategory="small"
        backgroundColorId={colorIds.tint}
        accessibilityLabel={`${s.used} · ${FileSize.getReadableSize(others + own)}`}
        entries={[
          { value: others / total, colorId: colorIds.primaryText },
          ...(own > 0 ? [{ value: (others + own) / total, colorId: colorIds.accent }] : []),
        ]}
      />
      <View style={{ flexDirection: 'row', justifyContent: 'space-between' }}>
        <LegendEntry colorId={colorIds.primaryText} label={s.used} size={others} />
        <LegendEntry colorId={colorIds.accent} label="Tarn" size={own} />
        <LegendEntry colorId={colorIds.tint} label={s.free} size={free} />
      </View>
    </View>
  )
}

/**
 * The colour must match that of the bar's segment, since the square is what links the label to it.
 */
function LegendEntry({ colorId, label, size }: { colorId: string; label: string; size: number }) {
  const shownSize = setApart(FileSize.getReadableSize(size), useTextDirection())
  return (
    <View style={{ flexDirection: 'row', alignItems: 'center', gap: 6 }}>
      <View style={{ width: 8, height: 8, backgroundColor: useThemeColor(colorId) ?? '#000000' }} />
      <BodyText bodyTextType="bodyText3">{`${label} · ${shownSize}`}</BodyText>
    </View>
  )
}
