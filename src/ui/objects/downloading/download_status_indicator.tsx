/*
 * Shows the state of an album's or playlist's download as an icon or a progress ring that can be
 * tapped. Status, the wish behind it and the manager's paused state are reduced to a kind, and the
 * kind selects icon and label from a table; no kind means that nothing is drawn. The colour and
 * the action of a tap go by the status itself rather than by the kind. Rendering follows two
 * sources, the download of the item and the state of the download manager.
 */
import { unawaited } from '#common/failures.ts'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { RoundProgressIndicator } from '#src/design_system/controls/indicators/round_progress_indicator.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useColorTheme } from '#src/design_system/themes/main_theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { PlainMessage } from '#src/l10n/s.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import type { DownloadStatus } from '#src/records/downloads/download_status.ts'
import { coreKey, useCore } from '#src/ui/core_scope.tsx'
import { DownloadMenu } from '#src/ui/menus/object_menus.ts'
import { CommonToasts } from '#src/ui/toasts/common_toasts.tsx'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { type AlbumDownloadStatus, useAlbumDownloadStatus } from './album_download_status.ts'
import { CommonPrompts } from './download_prompts.tsx'

/** For all indicators of a list: larger ones, each in a box of this width. */
export const downloadStatusIndicatorSizeKey = inheritedKey<{ boxWidth: number }>(
  'size of download indicators',
  (before, after) => before.boxWidth === after.boxWidth,
)

export interface DownloadStatusIndicatorProps {
  item: Album | Playlist
  /** Of the item, where they are known. */
  tracks?: readonly Track[] | undefined
  /** It isn't seen in these. */
  hiddenStatuses?: ReadonlySet<DownloadStatus | undefined> | undefined
  automationId?: string | undefined
}

interface Look {
  /** None: a ring shows the progress. */
  icon?: IconName
  /**
   * The name of a message without parameters, looked up in the localizations when the indicator is
   * drawn.
   */
  label: PlainMessage
}

/**
 * `as const satisfies` checks the entries against Look and still keeps their literal keys, from
 * which DownloadIndicatorKind is derived. A new entry here is thereby a new kind.
 */
const looks = {
  downloadQueued: { icon: 'downloadQueued', label: 'queuedDownloads' },
  downloadPaused: { icon: 'pauseDownload', label: 'downloadsPaused' },
  downloadInProgress: { label: 'downloading' },
  manualDownloadNotStarted: { icon: 'download', label: 'download' },
  waitingToConvertOrConversionEnqueued: { icon: 'waiting', label: 'downloadProcessing' },
  failed: { icon: 'reset', label: 'downloadFailed' },
  smartDownloadComplete: { icon: 'smartDownload', label: 'smartDownloads' },
  manualDownloadComplete: { icon: 'downloadComplete', label: 'downloadedToThisDevice' },
} as const satisfies Record<string, Look>
export type DownloadIndicatorKind = keyof typeof looks

/**
 * Statuses that look alike share a kind. 'completed' is left out because its look also depends on
 * whose wish it was; a status without an entry shows nothing unless downloads are paused.
 */
const kindsByStatus: { readonly [Status in DownloadStatus]?: DownloadIndicatorKind } = {
  inProgress: 'downloadInProgress',
  conversionInProgress: 'downloadInProgress',
  initializing: 'downloadQueued',
  pending: 'downloadQueued',
  enqueued: 'downloadQueued',
  paused: 'downloadPaused',
  conversionPaused: 'downloadPaused',
  waitingToConvert: 'waitingToConvertOrConversionEnqueued',
  conversionEnqueued: 'waitingToConvertOrConversionEnqueued',
  failed: 'failed',
}

/** None: nothing is seen. */
export function downloadIndicatorKindOf(
  { status, requestContextType }: Pick<AlbumDownloadStatus, 'status' | 'requestContextType'>,
  isPaused: boolean,
): DownloadIndicatorKind | undefined {
  const isSmart = requestContextType === 'smart'
  // Without a status an offer to download is shown, except where the wish was a smart one.
  if (!status) return isSmart ? undefined : 'manualDownloadNotStarted'
  // Pausing comes before the table, so while the manager is paused even a queued or failed
  // download shows the pause icon.
  if (status !== 'completed') return isPaused ? 'downloadPaused' : kindsByStatus[status]
  // Complete, but nobody's wish is known: nothing is shown. With 'smart' the kind is
  // 'smartDownloadComplete', with any other wish 'manualDownloadComplete'.
  if (!requestContextType) return undefined
  return isSmart ? 'smartDownloadComplete' : 'manualDownloadComplete'
}

/**
 * Goes by the status, so a download in progress keeps its colour while the manager is paused and
 * the icon is that of a pause.
 */
function colorIdOf({ status, requestContextType }: AlbumDownloadStatus): string {
  if (status === 'completed' || status === 'inProgress' || status === 'conversionInProgress')
    return requestContextType === 'smart' ? colorIds.downloaded : colorIds.action
  return status === 'failed' ? colorIds.alert : colorIds.secondaryText
}

async function downloadAgain(
  context: ViewContext,
  { objectId, objectType }: Album | Playlist,
  { requestContextType = 'manual' }: AlbumDownloadStatus,
): Promise<void> {
  const { downloadManager } = context.read(coreKey)!
  try {
    const item = { objectId, objectType }
    // Repeats the download under the wish it had, or as 'manual' if none is known. It goes
    // straight to the manager, so the questions of CommonPrompts aren't asked again.
    await downloadManager.downloadWithObjectId(item, requestContextType, { overwriteExisting: true })
  } catch (error) {
    Loggers.download.warning(`Cannot retry the download of ${objectId}`, error)
    CommonToasts.downloadInitGenericFailure(context)
  }
}

/** How far the download of an album or a playlist has come; a tap starts it, and later shows what can be done about it. */
export function DownloadStatusIndicator({
  item,
  tracks,
  hiddenStatuses,
  automationId,
}: DownloadStatusIndicatorProps) {
  const s = useS()
  // That of the icon goes as soon as another one takes its place.
  const context = useViewContext()
  const { downloadManager } = useCore()
  // A pause of the manager needn't change the item's own status, so its state is followed
  // separately; otherwise `isPaused` below could be out of date on the screen.
  useListenable(downloadManager.stateNotifier)
  // Undefined comes back only for a missing item, and `item` is required here. Progress is asked
  // for because the ring has to move within a track as well.
  const download = useAlbumDownloadStatus(item, { tellsOfProgress: true })!
  const boxWidth = useInherited(downloadStatusIndicatorSizeKey)?.boxWidth
  // Without an inherited box the icon is 28 and gets its tap area from padding; inside a list's
  // box it is 32 and the box gives the width.
  const size = boxWidth === undefined ? 28 : 32
  const { status } = download
  // The set may contain undefined, which hides an item whose download has no status.
  const isHidden = !item.isDownloadSupported || hiddenStatuses?.has(status)
  const kind = isHidden ? undefined : downloadIndicatorKindOf(download, downloadManager.isPaused)
  const look: Look | undefined = kind && looks[kind]
  // Decided by the status at the last render. An 'initializing' item goes through downloadItem
  // again, where initializeDownload has the say; a failed one is retried, and the rest open the
  // menu.
  const tap = () => {
    if (!status || status === 'initializing') CommonPrompts.downloadItem(context, item, tracks)
    else if (status === 'failed')
      unawaited(downloadAgain(context, item, download), 'another try at a download')
    else DownloadMenu.show(context, item)
  }
  // The key holds the kind, not the status: going from 'pending' to 'enqueued' keeps the same
  // view, while 'inProgress' brings a new one for the swapper to change to.
  return (
    <AnimatedContentSwapper>
      {look && (
        <View key={`${item.objectId}-${kind}`}>
          <UiLogPoint itemDescription="Download indicator button">
            <InteractiveIcon
              icon={look.icon}
              iconWidget={look.icon ? undefined : <ProgressRing download={download} iconSize={size} />}
              size={size}
              defaultColorId={colorIdOf(download)}
              hitAreaPadding={boxWidth === undefined ? { paddingHorizontal: 16 } : undefined}
              automationId={automationId}
              accessibilityLabel={s[look.label]}
              onTap={tap}
              style={[{ minHeight: 44 }, boxWidth !== undefined && { width: boxWidth }]}
            />
          </UiLogPoint>
        </View>
      )}
    </AnimatedContentSwapper>
  )
}

/** In the colour of the icon that it stands for. */
function ProgressRing({ download, iconSize }: { download: AlbumDownloadStatus; iconSize: number }) {
  const isLight = useColorTheme().brightness === 'light'
  // The measures are meant for an icon of 28. At 32 the ring is about 17.1 wide with margins of 8.
  // The progress is read from an object that keeps its identity, so the ring moves because the
  // indicator renders again, not because a prop differs.
  const scale = iconSize / 28
  return (
    <RoundProgressIndicator
      value={download.progress}
      backgroundColor={isLight ? '#e5eaf3' : '#454545'}
      style={{ width: 15 * scale, marginHorizontal: 7 * scale }}
    />
  )
}
