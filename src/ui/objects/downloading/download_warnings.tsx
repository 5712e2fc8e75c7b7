/*
 * Decides whether a planned download may begin by asking up to three questions, about mobile data,
 * storage and unavailable tracks. Each question settles at once with true if it doesn't apply, and
 * otherwise with the answer to a prompt; the first false ends the series. Series of several
 * downloads run one after the other through a shared queue. Confirmed answers are written to the
 * preferences, which each question reads when its turn comes, so one answer can spare the
 * downloads behind it the same question.
 */
import { FileSize } from '#common/file_size.ts'
import { oneByOne } from '#common/one_by_one.ts'
import { di } from '#common/service_locator.ts'
import { SecondaryTextLink } from '#src/design_system/controls/buttons/text_links.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { S } from '#src/l10n/s.ts'
import type { Track } from '#src/library/objects/track.ts'
import type { DownloadPromptPreferences } from '#src/preferences/download_preferences.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { coreKey } from '#src/ui/core_scope.tsx'
import { showWarningPrompt } from '#src/ui/drawers/warning_prompt_drawer.tsx'
import { UnavailableTracksDrawer } from '#src/ui/menus/object_menus.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { Overlays } from '#src/ui/overlays/overlays.tsx'
import { CommonToasts } from '#src/ui/toasts/common_toasts.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

/** What somebody wants to have on the phone. */
export interface PlannedDownload {
  itemCount: number
  bytes: number
  /** Of a single item. */
  tracks?: readonly Track[]
}

/** Settles with whether it is still wanted. */
type Question = (context: ViewContext, download: PlannedDownload) => Promise<boolean>

/** Of downloads that begin together, one asks after the other: what is answered once needn't be asked again. */
const inTurn = oneByOne()

/** Asks about all that speaks against a download, one after the other, and settles with whether it may begin. */
export async function passesDownloadWarnings(
  context: ViewContext,
  download: PlannedDownload,
): Promise<boolean> {
  // Refused before joining the queue. Missing `tracks` are fine, as for a list of albums, but an
  // empty array means there is nothing to download.
  if (download.bytes < 1 || download.tracks?.length === 0) {
    CommonToasts.downloadInitGenericFailure(context)
    return false
  }
  return inTurn(async () => {
    // The lock is checked before each question, also for downloads that were still waiting, so a
    // lockout turns them all down without opening another prompt.
    for (const ask of [askAboutMobileData, askAboutSpace, askAboutMissingTracks])
      if (Overlays.of(context)?.isLocked || !(await ask(context, download))) return false
    return true
  })
}

const askAboutMobileData: Question = async (context, { itemCount, bytes }) => {
  const { downloadsPreferences, downloadPromptPreferences } = di.get(PreferencesManager)
  const { networkType } = context.read(coreKey)!.connectivity
  // Asks only if downloads are limited to wifi, the network is mobile and this prompt is still
  // switched on.
  if (
    !downloadsPreferences.wifiOnly ||
    networkType !== 'mobile' ||
    !downloadPromptPreferences.showNotOnWifiPrompt
  )
    return true
  const s = S.of(context)
  const size = FileSize.getReadableSize(bytes, 1)
  return showWarningPrompt(context, {
    type: 'standard',
    icon: 'noWifi',
    title: s.youreNotOnWifi,
    body: text(
      itemCount === 1
        ? s.downloadingThisAlbumWillUseMobileData(size)
        : s.downloadingTheseAlbumsWillUseMobileData(size),
    ),
    confirmText: s.alwaysAllow,
    height: [0.5, 0.32],
    // Lifts the limit for later downloads too, so the condition above lets them pass.
    onConfirm: () => {
      downloadsPreferences.wifiOnly = false
    },
  })
}

/**
 * These names are also keys of the prompt preferences, which is how each warning is switched off
 * by itself.
 */
type SpaceWarning =
  'showPromptDownloadsStopped' | 'showPromptLowStorageAlready' | 'showPromptInsufficientSpace'

/** `free` leaves out what the phone keeps for itself. Only below `warningLevel` anything is said. */
export function spaceWarningFor(free: number, warningLevel: number, bytes: number): SpaceWarning | undefined {
  // All three numbers need the same unit. With a level of 10 and 8 free, 3 bytes give the low
  // storage warning, 9 the insufficient space one and exactly 8 none. Free space equal to the
  // level still warns, and with nothing free the other checks don't matter.
  if (free <= 0) return 'showPromptDownloadsStopped'
  if (free > warningLevel || free === bytes) return undefined
  return free > bytes ? 'showPromptLowStorageAlready' : 'showPromptInsufficientSpace'
}

/**
 * Functions rather than strings, because the localizations are known only once there is a context.
 */
const spaceTexts: Record<SpaceWarning, (s: S) => [title: string, message: string]> = {
  showPromptLowStorageAlready: s => [
    s.lowStorage,
    s.youHaveLessThanXPercentOfYourAvailableStorageRemaining(10),
  ],
  showPromptInsufficientSpace: s => [s.insufficientSpace, s.thisWillExceedYourRemainingSpace],
  showPromptDownloadsStopped: s => [
    s.downloadsStoppedInsufficientSpace,
    s.downloadsAreStoppedUntilMoreSpaceBecomesAvailable,
  ],
}

const askAboutSpace: Question = async (context, { itemCount, bytes }) => {
  const { downloadManager } = context.read(coreKey)!
  const prompts: DownloadPromptPreferences = di.get(PreferencesManager).downloadPromptPreferences
  const warning = spaceWarningFor(
    downloadManager.availableDownloadStorageSpace,
    await downloadManager.yellowZoneThreshold(),
    bytes,
  )
  // A warning that was switched off counts as consent, so the download goes on in spite of the
  // space.
  if (!warning || !prompts[warning]) return true
  const s = S.of(context)
  const [title, message] = spaceTexts[warning](s)
  // Set by the link in the prompt and read after the prompt has settled, so the download browser
  // opens once the question is over.
  let isManaging = false
  const isWanted = await showWarningPrompt(context, {
    type: 'standard',
    icon: 'alert',
    title,
    body: (
      <View style={{ alignItems: 'flex-start', gap: 16 }}>
        {text(message)}
        {text(
          itemCount === 1
            ? s.wouldYouLikeToQueueThisItemForDownloadAnyway
            : s.wouldYouLikeToQueueTheseItemsForDownloadAnyway,
        )}
        <LeavingLink
          text={s.manageDownloads}
          onLeave={() => {
            isManaging = true
          }}
        />
      </View>
    ),
    confirmText: s.queue,
    checkboxText: s.dontWarnMeAgain,
    height: [0, 0],
    // Runs on confirming, so a ticked box has no effect if the download is declined. False stops
    // this one warning; undefined leaves the preference alone.
    onConfirm: showPromptAgain => {
      if (showPromptAgain !== undefined) prompts[warning] = showPromptAgain
    },
  })
  if (isManaging) Navigate.downloadBrowser(context, 'fileSize')
  return isWanted
}

/** Closes the drawer that it stands in. */
function LeavingLink({ text, onLeave }: { text: string; onLeave: () => void }) {
  // Needs a context from within the prompt, since the route to close is that of the drawer and not
  // of the page which asked.
  const context = useViewContext()
  const leave = () => {
    // Comes before closing, so that the flag is set by the time the prompt settles.
    onLeave()
    context.route?.close()
  }
  return (
    <View ref={context.ref}>
      <SecondaryTextLink automationId="prompt_manage_downloads" text={text} onTap={leave} />
    </View>
  )
}

const askAboutMissingTracks: Question = async (context, { tracks = [] }) => {
  // A track is missing if either check fails. Without tracks the list is empty and the question
  // passes.
  const missing = tracks.filter(track => !track.state.isDownloadSupported || !track.isAvailableForPlayback)
  if (missing.length === 0) return true
  const s = S.of(context)
  return showWarningPrompt(context, {
    type: 'standard',
    icon: 'alert',
    title: s.partialDownload,
    body: (
      <View style={{ alignItems: 'flex-start', gap: 8 }}>
        {text(s.xOfYTracksAreUnavailableForDownload(missing.length, tracks.length))}
        <SecondaryTextLink
          automationId="prompt_unavailable_tracks"
          text={s.viewUnavailableTracks}
          onTap={() => UnavailableTracksDrawer.show(context, missing)}
        />
      </View>
    ),
    confirmText: s.downloadAnyway,
    height: [0.5, 0.35],
    // Nothing is remembered, so this question comes for each download with missing tracks.
    onConfirm: () => {},
  })
}

/**
 * Defined below its users, which works because they run only after the module has loaded.
 */
const text = (words: string) => <BodyText bodyTextType="bodyText2">{words}</BodyText>
