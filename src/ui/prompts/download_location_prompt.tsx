/*
 * Changes where downloads are stored and reports the outcome in a toast. A plan is read first; if
 * it doesn't already settle what happens to the existing tracks, the user is asked, and the answer
 * goes to the run together with the target. The counts in the plan shape the question and later
 * the toast. A failure of the plan or the run is logged and turned into a message instead of being
 * thrown on.
 */
import { FileSize } from '#common/file_size.ts'
import { di } from '#common/service_locator.ts'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import type {
  DownloadLocationChange,
  LocationChangeHow,
  LocationChangePlan,
  LocationChangeResult,
} from '#src/downloads/storage/download_location_change.ts'
import { S } from '#src/l10n/s.ts'
import { Loggers } from '#src/logging/logging_category.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { coreKey } from '#src/ui/core_scope.tsx'
import { showWarningPrompt } from '#src/ui/drawers/warning_prompt_drawer.tsx'
import { CommonToasts } from '#src/ui/toasts/common_toasts.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

export interface DownloadPlace {
  /** On a card; none for the phone's own storage. */
  path: string | undefined
  name: string
}

/**
 * Read anew at each call, so the outcome text goes by the setting after the run, not by the one
 * the question was built on.
 */
const areSmartDownloadsOn = () => di.get(PreferencesManager).smartDownloadPreferences.enabled

/**
 * Has downloads kept elsewhere, and asks what is to become of those that there are. `onCompleted` is called unless the user
 * has thought better of it.
 */
export async function changeDownloadLocation(
  context: ViewContext,
  currentName: string,
  target: DownloadPlace,
  onCompleted: () => void,
): Promise<void> {
  const { locationChange } = context.read(coreKey)!.downloadManager
  let plan: LocationChangePlan
  try {
    plan = await locationChange.plan()
  } catch (error) {
    Loggers.download.warning('Cannot read the downloads to move', error)
    // The caller hears of completion even though nothing was changed, and before the toast, so
    // `context` must still be usable after this callback.
    onCompleted()
    CommonToasts.downloadsNotMoved(context, S.of(context).cannotMoveDownloads)
    return
  }
  // A `how` in the plan skips the question. Otherwise `undefined` comes back when nothing was
  // chosen, and the return below leaves `onCompleted` uncalled.
  const how = plan.how ?? (await askHow(context, plan, currentName, target.name))
  if (!how) return
  const trackCount = plan.smartTrackCount + plan.manualTrackCount
  const result = await run(locationChange, how, target, trackCount)
  onCompleted()
  const text = outcomeText(S.of(context), result, { how, trackCount, currentName, targetName: target.name })
  if (result === 'success') CommonToasts.downloadLocationChanged(context, text)
  else CommonToasts.downloadsNotMoved(context, text)
}

async function run(
  change: DownloadLocationChange,
  how: LocationChangeHow,
  { path, name }: DownloadPlace,
  trackCount: number,
): Promise<LocationChangeResult> {
  try {
    // Without `await` here a rejection would pass by the catch, and `changeDownloadLocation` would
    // end before `onCompleted` and its toast.
    return await change.run(how, path, name, trackCount)
  } catch (error) {
    Loggers.download.warning('Cannot change the place of downloads', error)
    return 'failed'
  }
}

interface Change {
  how: LocationChangeHow
  trackCount: number
  currentName: string
  targetName: string
}

function outcomeText(s: S, result: LocationChangeResult, change: Change): string {
  const { how, trackCount, currentName, targetName } = change
  if (result === 'notEnoughSpace') return s.notEnoughSpaceToMoveDownloads
  if (result === 'cancelled') return s.moveStoppedStayOn(currentName)
  if (result === 'failed') return s.cannotMoveDownloads
  // The three unsuccessful results are dealt with above. Moving 0 tracks, or leaving them behind,
  // falls through to the last text, about new downloads.
  if (how === 'move' && trackCount > 0) return s.downloadsMovedTo(targetName)
  if (how === 'delete' && trackCount > 0 && areSmartDownloadsOn())
    return s.downloadsDeletedSmartFills(targetName)
  return s.newDownloadsGoTo(targetName)
}

async function askHow(
  context: ViewContext,
  plan: LocationChangePlan,
  currentName: string,
  targetName: string,
): Promise<LocationChangeHow | undefined> {
  const s = S.of(context)
  // Filled in by the handlers from `choose` and read once the prompt settles; it stays undefined
  // if none of them ran.
  let how: LocationChangeHow | undefined
  const choose = (chosen: LocationChangeHow) => () => {
    how = chosen
  }
  // A plan that offers to leave tracks behind gets a confirm button for just that; otherwise
  // confirming means move, and a middle button means delete.
  const isCardGone = plan.choices.includes('leaveBehind')
  const prompt = isCardGone
    ? cardGonePrompt(s, plan, currentName, targetName)
    : { title: s.moveDownloadsTo(targetName), confirmText: s.move, body: <Body {...moveTexts(s, plan)} /> }
  await showWarningPrompt(context, {
    ...prompt,
    type: 'standard',
    onConfirm: choose(isCardGone ? 'leaveBehind' : 'move'),
    ...(!isCardGone && { middleButton: { text: s.delete, onPress: choose('delete') } }),
  })
  return how
}

interface LocationPromptTexts {
  summary: string
  bullets?: readonly string[]
  note: string
  queuedNote: string | undefined
}

function cardGonePrompt(s: S, plan: LocationChangePlan, currentName: string, targetName: string) {
  const { useLocationQuestion: question, useLocation: answer } = s
  const trackCount = plan.smartTrackCount + plan.manualTrackCount
  const texts = {
    summary: s.cardDownloadsCannotComeAlong(currentName, trackCount),
    note: areSmartDownloadsOn() ? s.smartDownloadsFillsLocation(targetName) : s.filesStayOnOldCard,
    queuedNote: plan.pendingManualDownloads ? s.useCardAlsoRemovesQueued : undefined,
  }
  return { title: question(targetName), confirmText: answer(targetName), body: <Body {...texts} /> }
}

function moveTexts(s: S, plan: LocationChangePlan): LocationPromptTexts {
  const { smartTrackCount: smart, manualTrackCount: manual, movableBytes, pendingManualDownloads } = plan
  const comesBack = areSmartDownloadsOn() && smart > 0
  // Used only if smart downloads are on and there are smart tracks. With 30 smart tracks and 5
  // added by hand, this note takes the 5, the summary takes 35, and both bullets appear; with 30
  // and 0 there are no bullets.
  const again = manual > 0 ? s.deleteInsteadSmartAndManual(manual) : s.deleteInsteadSmartOnly
  return {
    summary: s.downloadsCountAndSize(smart + manual, FileSize.getReadableSize(movableBytes, 1)),
    bullets:
      smart > 0 && manual > 0 ? [s.downloadsFromSmartDownloads(smart), s.downloadsAddedByYou(manual)] : [],
    note: comesBack ? again : s.deleteInsteadDownloadAgain,
    queuedNote: pendingManualDownloads ? s.deleteAlsoRemovesQueued : undefined,
  }
}

/**
 * Each text is also its React key, so the texts within one list should differ. A missing
 * `queuedNote` renders nothing.
 */
const Body = ({ summary, bullets = [], note, queuedNote }: LocationPromptTexts) => (
  <View>
    <BodyText bodyTextType="bodyText2">{summary}</BodyText>
    {bullets.map(bullet => (
      <BodyText key={bullet} bodyTextType="bodyText2" style={{ paddingStart: 8, paddingTop: 4 }}>
        {`• ${bullet}`}
      </BodyText>
    ))}
    {[note, queuedNote].map(
      text =>
        text && (
          <BodyText
            key={text}
            bodyTextType="bodyText3"
            colorId={colorIds.secondaryText}
            style={{ paddingTop: 8 }}
          >
            {text}
          </BodyText>
        ),
    )}
  </View>
)
