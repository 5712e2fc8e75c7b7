/*
 * Carries out a wish to switch smart downloads on or off, and starts an update once they are on.
 * The caller doesn't learn the outcome from the promise: it has to read the preference, as the
 * user may be asked first.
 */
import { unawaited } from '#common/failures.ts'
import { di } from '#common/service_locator.ts'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { S } from '#src/l10n/s.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { coreKey } from '#src/ui/core_scope.tsx'
import { showWarningPrompt } from '#src/ui/drawers/warning_prompt_drawer.tsx'
import { CommonPrompts } from '#src/ui/objects/downloading/download_prompts.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'

/** The user switches smart downloads on or off, or gives them other room. May ask first. */
export async function applySmartDownloadsInteractiveEnabledStateChange(
  context: ViewContext,
  isEnabled: boolean,
): Promise<void> {
  const { downloadManager } = context.read(coreKey)!
  const { smartDownloadPreferences: preferences } = di.get(PreferencesManager)
  // Forces an update without waiting for it, so a slow one doesn't hold up the caller.
  const update = () =>
    unawaited(
      downloadManager.smartDownloads.requestUpdate({ forceUpdate: true }),
      'an update of smart downloads',
    )
  // Asked only when switching on while downloads are paused. If they are on already, as after a
  // change of budget, the other path is taken even during a pause.
  if (downloadManager.isPaused && !preferences.enabled && isEnabled) {
    const s = S.of(context)
    await showWarningPrompt(context, {
      type: 'standard',
      title: s.resumeDownloadsQuestion,
      body: (
        <BodyText bodyTextType="bodyText2">{s.smartDownloadsWillNotBeginUntilDownloadsAreResumed}</BodyText>
      ),
      confirmText: s.resume,
      // Preference and update wait for the confirmation. The preference is set before the update
      // is requested.
      onConfirm: () => {
        unawaited(downloadManager.resumeDownloads(), 'resuming downloads')
        preferences.enabled = true
        update()
      },
    })
    return
  }
  await CommonPrompts.setSmartDownloadsEnabledStateWithWarning(context, isEnabled, isOn => {
    // Switching off needs no update and leaves the hints as they are.
    if (!isOn) return
    preferences.showSmartDownloadActivationHintWidget = false
    preferences.showSmartDownloadSetupHintWidget = false
    update()
  })
}
