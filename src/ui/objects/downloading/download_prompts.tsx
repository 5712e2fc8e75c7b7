/*
 * Starts and removes downloads, asking first where something speaks against it. Single items and
 * lists of albums take separate paths, but both go through passesDownloadWarnings before anything
 * is loaded, and a refusal there ends them. A single item is initialized first and must therefore
 * be cancelled again if it doesn't get under way; a list has no such step. Removals begin in the
 * confirm handler of a warning prompt and run on their own, with toasts that show their progress.
 * The calls for downloads and removals return at once and leave the rest to unawaited work.
 */
import { withTimeout } from '#common/clock.ts'
import { unawaited } from '#common/failures.ts'
import { FileSize } from '#common/file_size.ts'
import { di } from '#common/service_locator.ts'
import { isFailure } from '#src/connectivity/services/api_response.ts'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { S } from '#src/l10n/s.ts'
import type { Album } from '#src/library/objects/album.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { Playlist } from '#src/library/playlists/playlist.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { coreKey, useCore } from '#src/ui/core_scope.tsx'
import { showWarningPrompt } from '#src/ui/drawers/warning_prompt_drawer.tsx'
import { usePromised } from '#src/ui/layout/following.ts'
import { CommonToasts } from '#src/ui/toasts/common_toasts.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { passesDownloadWarnings } from './download_warnings.tsx'

/**
 * Limits the loading of tracks and size together, not the time somebody takes to answer the
 * questions.
 */
const longestWait = 10_000

async function downloadOne(
  context: ViewContext,
  object: Album | Playlist,
  known: readonly Track[] = [],
): Promise<void> {
  const { downloadManager } = context.read(coreKey)!
  // A false ends it here without cancelling, because the `try` that cleans up hasn't been entered.
  if (!downloadManager.initializeDownload(object)) return
  // Set once download() has settled well. A refusal, a timeout and a failing download() all leave
  // it false, and the `finally` then cancels what initializeDownload began.
  let isUnderWay = false
  try {
    const { downloadQuality } = di.get(PreferencesManager).downloadsPreferences
    // Size and tracks load side by side. An empty `known` counts as not known, so the tracks are
    // fetched; if they are empty too, the warnings refuse the download.
    const [tracks, bytes] = await withTimeout(
      Promise.all([
        known.length > 0 ? known : object.getTracks(),
        object.getEstimatedDownloadSize(downloadQuality),
      ]),
      longestWait,
      'Loading required data for download',
    )
    // Returns through the `finally`, so a declined download is cancelled without a failure toast
    // from here.
    if (!(await passesDownloadWarnings(context, { itemCount: 1, bytes, tracks }))) return
    await object.download()
    isUnderWay = true
    // It stays in the queue until there is a connection.
    if (downloadManager.state === 'noConnectivity') CommonToasts.downloadFailureNoConnection(context)
    else CommonToasts.downloadStarted(context)
  } catch (error) {
    Loggers.download.warning(`Cannot begin the download of ${object.objectId}`, error)
    CommonToasts.downloadInitGenericFailure(context)
  } finally {
    if (!isUnderWay) await object.cancelDownload()
  }
}

async function downloadAll(context: ViewContext, albumIds: readonly string[]): Promise<void> {
  const { api, downloadManager } = context.read(coreKey)!
  const answer = await api.getEstimatedDownloadSizesForAlbums(albumIds)
  if (isFailure(answer)) return CommonToasts.downloadInitGenericFailure(context)
  const { downloadQuality } = di.get(PreferencesManager).downloadsPreferences
  // A quality missing from the answer gives 0 bytes, which passesDownloadWarnings refuses with a
  // failure toast.
  const bytes = Math.trunc(answer.data[downloadQuality] ?? 0)
  // No tracks are passed, so the question about unavailable tracks doesn't come up for a list.
  if (!(await passesDownloadWarnings(context, { itemCount: albumIds.length, bytes }))) return
  if (downloadManager.state === 'noConnectivity')
    return CommonToasts.downloadFailureNoConnection(context, { willDownloadWhenOnline: false })
  // The manager takes megabytes: 3 * 2 ** 30 bytes become 3072.
  await downloadManager.downloadAll(albumIds, Math.round(bytes / 2 ** 20))
  CommonToasts.downloadStarted(context)
}

/** Questions before something is downloaded, or removed from the phone. */
export const CommonPrompts = {
  downloadItem(context: ViewContext, object: Album | Playlist, tracks?: readonly Track[]): void {
    unawaited(downloadOne(context, object, tracks), 'beginning of a download')
  },

  /** Of albums only the ids are needed. */
  downloadItems(context: ViewContext, albumIds: readonly string[]): void {
    unawaited(downloadAll(context, albumIds), 'beginning of downloads')
  },

  /** `items`: not only albums. The removal goes on after `onConfirmed`. */
  massDeleteAlbumsOrItems(
    context: ViewContext,
    objectIds: readonly string[],
    onConfirmed: () => void,
    { items }: { items: boolean },
  ): void {
    const s = S.of(context)
    const { downloadManager } = context.read(coreKey)!
    const count = objectIds.length
    const remove = () => {
      // The removal has begun and its toast is up before `onConfirmed` runs, so the caller may
      // close or clear its view there. The promise is returned so that a failure reaches
      // unawaited().
      const removal = removing(context, downloadManager.massDeleteAlbums(objectIds))
      onConfirmed()
      return removal
    }
    const prompt = showWarningPrompt(context, {
      type: 'alert',
      title: items ? s.removeDownloadedItems : s.removeDownloadedAlbums,
      body: (
        <BodyText bodyTextType="bodyText2">
          {items
            ? s.xItemsWillBeRemovedFromYourDownloads(count)
            : s.xAlbumsWillBeRemovedFromYourDownloads(count)}
        </BodyText>
      ),
      confirmText: s.delete,
      onConfirm: () => unawaited(remove(), 'removing of downloads'),
    })
    unawaited(prompt, 'a question before downloads are removed')
  },

  /** `onCompleted` is called once nothing is left. */
  deleteAllDownloads(context: ViewContext, onCompleted: () => void): void {
    const s = S.of(context)
    const { downloadManager } = context.read(coreKey)!
    const remove = async () => {
      // If the removal fails, this throws, and `onCompleted` isn't called.
      await removing(context, downloadManager.removeAllDownloadedItems())
      onCompleted()
    }
    const prompt = showWarningPrompt(context, {
      type: 'alert',
      title: s.deleteAllDownloads,
      body: <DownloadedTracksNote />,
      confirmText: s.delete,
      onConfirm: () => unawaited(remove(), 'removing of all downloads'),
    })
    unawaited(prompt, 'a question before all downloads are removed')
  },

  /** Asks where that removes music. `onApplied` is told what holds now. */
  async setSmartDownloadsEnabledStateWithWarning(
    context: ViewContext,
    isEnabled: boolean,
    onApplied: (isEnabled: boolean) => void,
  ): Promise<void> {
    const { downloadManager } = context.read(coreKey)!
    // Shared by the direct way and the confirmed one. Declining calls neither, so the preference
    // stays and `onApplied` hears nothing.
    const apply = () => {
      di.get(PreferencesManager).smartDownloadPreferences.enabled = isEnabled
      onApplied(isEnabled)
    }
    // Switching on removes nothing, and neither does switching off without smart downloads, so
    // both apply at once.
    if (isEnabled || !downloadManager.hasDownloadsWithTypeSync('smart')) return apply()
    const s = S.of(context)
    await showWarningPrompt(context, {
      type: 'alert',
      title: s.turnOffSmartDownloads,
      body: <SmartDownloadsNote />,
      confirmText: s.remove,
      onConfirm: () => {
        // The preference is off before the removal starts, and the caller is told without waiting
        // for its end.
        apply()
        unawaited(downloadManager.removeAllDownloadsWithType('smart'), 'removing of smart downloads')
      },
    })
  },
}

/** Says that it goes on, and when it is done. */
async function removing(context: ViewContext, removal: Promise<unknown>): Promise<void> {
  CommonToasts.downloadsRemovalInProgress(context)
  // The progress toast is closed on failure too; the rejection then goes on to the caller and
  // skips the toast that says all is removed.
  await removal.finally(() => CommonToasts.closeDownloadsRemovalInProgress(context))
  CommonToasts.downloadsRemoved(context)
}

function DownloadedTracksNote() {
  const { downloadManager } = useCore()
  // Shows 0 until the count has arrived.
  const count = usePromised(() => downloadManager.downloadedTrackCount(), downloadManager) ?? 0
  return <BodyText bodyTextType="bodyText2">{useS().xTracksWillBeRemovedFromYourDownloads(count)}</BodyText>
}

const smart = new Set(['smart'] as const)

function SmartDownloadsNote() {
  const s = useS()
  const { downloadManager } = useCore()
  // Undefined until the size is known, which selects the text without a number. The key below
  // turns from 'true' to 'false' at that moment, so the swapper gets a new child to change to. A
  // size of 0 counts as known.
  const bytes = usePromised(() => downloadManager.totalDownloadsSize(smart), downloadManager)
  return (
    <AnimatedContentSwapper rate="normal" alignment="fill">
      <BodyText key={`${bytes === undefined}`} bodyTextType="bodyText2" colorId={colorIds.objectIcon}>
        {bytes === undefined
          ? s.thisWillRemoveAllSmartDownloads
          : s.thisWillRemoveXSizeofSmartDownloads(FileSize.getReadableSize(bytes))}
      </BodyText>
    </AnimatedContentSwapper>
  )
}
