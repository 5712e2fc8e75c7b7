/*
 * Shows a dialog that can't be dismissed by its barrier for as long as a promise is pending, and
 * provides the content for one such wait, with a way to cancel. `Waiting` ties the two together:
 * once mounted it listens to the promise and takes its own route away when that settles.
 */
import { type ReactNode, useEffect } from 'react'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { BodyText, HeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { themeKey, useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { PlaylistFolder } from '#src/library/playlists/playlist_folder.ts'
import { contentSourceLabels } from '#src/records/content_source.ts'
import { MusicServiceMatchingAnimatedIcon } from '#src/ui/controls/loading_indicators.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { showDialog } from '#toolkit/views/dialog.tsx'

/** Covers the screen until the operation has ended, and settles as it does. */
export function showModalWaitIndication<T>(
  context: ViewContext,
  operation: Promise<T>,
  content: () => ReactNode,
): Promise<T> {
  const duration = context.read(themeKey)?.durationForAnimationType('slowGeneralWidgetSwap') ?? 0
  void showDialog(
    context,
    route => (
      // A message may have come over it by then.
      <Waiting operation={operation} close={() => route.leave()}>
        {content()}
      </Waiting>
    ),
    {
      barrier: { color: 'rgba(0, 0, 0, 0.8)', isDismissible: false },
      transition: { away: { opacity: 0 }, duration },
    },
  )
  // The caller gets the very promise it passed in, so a failure reaches it unchanged, and it
  // doesn't wait for the dialog to fade.
  return operation
}

interface WaitingProps {
  operation: Promise<unknown>
  close: () => void
  children?: ReactNode
}

function Waiting({ operation, close, children }: WaitingProps) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: it waits once
  useEffect(() => {
    // Given for both outcomes, so a failed operation uncovers the screen too. A promise that has
    // settled before this runs still calls back.
    operation.then(close, close)
  }, [])
  return children
}

export interface MatchingWaitProps {
  /** Where the tracks are to go. */
  folder: PlaylistFolder | undefined
  trackCount: number
  /**
   * Only tells the caller; the dialog stays until the operation it waits for settles.
   */
  cancel: () => void
}

/** While the server looks for tracks in another catalogue. */
export function MatchingWait({ folder, trackCount, cancel }: MatchingWaitProps) {
  const s = useS()
  // Without a folder or its service there is nothing to name, and the heading is left out while
  // the icon and the cancel button remain.
  const service = folder?.service
  return (
    <View
      testID="matching_wait"
      style={{
        alignItems: 'center',
        gap: 24,
        paddingVertical: 16,
        paddingHorizontal: 40,
        borderRadius: 8,
        backgroundColor: useThemeColor(colorIds.dialogSurface),
      }}
    >
      <MusicServiceMatchingAnimatedIcon />
      {service && (
        <HeadingText headingType="heading4" alignment="center">
          {s.matchingTracksToDots(contentSourceLabels[service], trackCount)}
        </HeadingText>
      )}
      <InteractionScaler automationId="matching_cancel" accessibilityLabel={s.cancel} onTap={cancel}>
        <BodyText bodyTextType="bodyText2" highlightValue colorId={colorIds.alert}>
          {s.cancel}
        </BodyText>
      </InteractionScaler>
    </View>
  )
}
