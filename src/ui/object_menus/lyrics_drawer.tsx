/*
 * Opens a drawer with a track's row and, below it, the words of the track. The request starts
 * before the drawer is built, and its promise is handed down to the text, which shows a loading
 * sign, the words or a notice of failure. A failure becomes null on the way, so the drawer never
 * has to deal with a rejected request.
 */
import { unawaited } from '#common/failures.ts'
import { retryIndefinitely } from '#src/connectivity/services/retry_indefinitely.ts'
import { PrimaryDrawer } from '#src/design_system/controls/drawers/primary_drawer.tsx'
import { StandardSeparator } from '#src/design_system/controls/separators.tsx'
import { BodyText, HeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { Track } from '#src/library/objects/track.ts'
import { LoadingIndicator } from '#src/ui/controls/loading_indicators.tsx'
import { coreKey } from '#src/ui/core_scope.tsx'
import { usePromised } from '#src/ui/layout/following.ts'
import { TrackRow } from '#src/ui/objects/tracks/track_row.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'

/** The words of a track. They are asked for while the drawer opens. */
export const LyricsDrawer = {
  // Only the id is taken from the track; the row and the request both go by it.
  show(context: ViewContext, { id }: Track): void {
    const { api } = context.read(coreKey)!
    // Tries again after failures until the overall timeout of 5000 is used up. The second handler
    // then turns the rejection into null, which is kept apart from undefined, the sign for "no
    // answer yet".
    const text = retryIndefinitely(() => api.getLyricsForTrack(id), { overallTimeout: 5000 }).then(
      lyrics => lyrics.text,
      () => null,
    )
    // The promise is made outside this builder, so building the content again reuses the same
    // request.
    const drawer = new PrimaryDrawer(
      () => (
        <ScrollView testID="lyrics_scroll" contentContainerStyle={{ paddingBottom: 24 }}>
          <View style={{ paddingStart: 16, paddingEnd: 40, paddingVertical: 16 }}>
            <TrackRow trackId={id} useContextMenu={false} isInteractive={false} />
          </View>
          <StandardSeparator />
          <LyricsText text={text} />
        </ScrollView>
      ),
      { closeButtonAutomationId: 'drawer_close' },
    )
    unawaited(drawer.show(context), 'lyrics')
  },
}

/**
 * Undefined means still waiting, null means failed, and a text is shown as a heading. The strict
 * comparisons keep the first two apart.
 */
function LyricsText({ text }: { text: Promise<string | null> }) {
  const s = useS()
  const lyrics = usePromised(() => text, text)
  return (
    <View testID="lyrics_title" style={{ paddingHorizontal: 24, paddingTop: 24 }}>
      {lyrics === undefined && <LoadingIndicator indicatorType="shortInline" isVisible />}
      {lyrics === null && (
        <BodyText bodyTextType="bodyText1" alignment="center">
          {s.failedLoadingLyrics}
        </BodyText>
      )}
      {lyrics && (
        <HeadingText headingType="heading2" scaleFactor={0.86} lineHeightScaleFactor={1.25}>
          {lyrics}
        </HeadingText>
      )}
    </View>
  )
}
