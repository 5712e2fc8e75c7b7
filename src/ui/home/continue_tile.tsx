/*
 * Draws the tile that offers to go on with a session and lets a person put it away. A dismissal
 * fades the tile, then folds its width to nothing, and `onDismissed` is told only after both. A
 * different offer or a start in the meantime brings the tile back and cancels that report. While a
 * start is under way, the tile takes neither a tap nor a dismissal.
 */
import { useEffect, useState } from 'react'
import { clock } from '#common/clock.ts'
import {
  type ContinueListeningSession,
  carriesOn,
} from '#src/continue_listening/continue_listening_session.ts'
import { ContinueListeningText } from '#src/continue_listening/continue_listening_text.ts'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { useTheme } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { easeInOut, easeOut } from '#toolkit/curves.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { ContinueTileArt } from './continue_tile_art.tsx'

export interface ContinueTileProps {
  session: ContinueListeningSession
  /** The phone is about to play it. */
  isStarting: boolean
  width: number
  onTap: () => void
  /** It has gone. */
  onDismissed: (session: ContinueListeningSession) => void
  onShown: (session: ContinueListeningSession) => void
}

/**
 * The two run one after the other: the fold is delayed by the fade, and the report waits for their
 * sum, 450 ms. All three read these constants, so they stay in step when one is changed.
 */
const fadeTime = 225
const foldTime = 225

/** Whether a person has put the offer away. Another offer, or one that is taken up after all, is there again. */
function useDismissal(session: ContinueListeningSession, isStarting: boolean) {
  // The session is kept beside the flag, so that a render can tell when it has been given another
  // one.
  const [shown, setShown] = useState({ session, isDismissed: false })
  // Setting state while rendering avoids showing the new offer with the old flag. The next pass
  // finds the same session and, when starting, a cleared flag, so it doesn't repeat.
  if (shown.session !== session || (isStarting && shown.isDismissed)) {
    // A newer object may still be the same offer, for instance when its track moves on during the
    // fade. The dismissal then holds; for an offer that doesn't carry on the old one it is
    // dropped.
    const isSame = shown.session === session || carriesOn(session, shown.session)
    setShown({ session, isDismissed: shown.isDismissed && isSame && !isStarting })
  }
  return { isDismissed: shown.isDismissed, dismiss: () => setShown({ session, isDismissed: true }) }
}

/** Offers to go on with what plays in another place. */
export function ContinueTile({ session, isStarting, width, onTap, onDismissed, onShown }: ContinueTileProps) {
  const s = useS()
  const { isDismissed, dismiss } = useDismissal(session, isStarting)
  // biome-ignore lint/correctness/useExhaustiveDependencies: told once of each session
  useEffect(() => void onShown(session), [session])
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is about the session that was dismissed
  useEffect(() => {
    // The effect depends on the flag alone. An update of the same offer during the fade neither
    // restarts the wait nor changes the session that is reported.
    if (!isDismissed) return
    const timer = clock.after(fadeTime + foldTime, () => onDismissed(session))
    // Runs when the flag is cleared and when the tile is unmounted, so neither an offer that came
    // back nor a tile removed early is reported as dismissed.
    return () => timer.cancel()
  }, [isDismissed])
  // Without a theme the text is white, as it is for any bias but the light one.
  const color = useTheme()?.brightnessBias === 'light' ? '#2c2c2e' : '#ffffff'
  const text = { fontFamily: 'Lato', fontSize: 14, lineHeight: 16.8, color }
  const parts = ContinueListeningText.musicLineParts(session, s)
  // The outer view folds while the inner one keeps its full width, so the content is clipped and
  // not squeezed into new lines. Motion is given only for a dismissal, and presses are refused
  // from its first moment.
  return (
    <View
      motion={isDismissed ? { duration: foldTime, delay: fadeTime, curve: easeInOut } : undefined}
      pointerEvents={isDismissed ? 'none' : undefined}
      style={{ width: isDismissed ? 0 : width, overflow: isDismissed ? 'hidden' : 'visible' }}
    >
      <View
        motion={isDismissed ? { duration: fadeTime, curve: easeOut } : undefined}
        style={{ width, opacity: isDismissed ? 0 : 1 }}
      >
        <InteractionScaler
          automationId="home_continue_listening_tile"
          enabledState={isStarting ? 'disabled' : 'enabled'}
          accessibilityState={{ disabled: isStarting }}
          onTap={isStarting ? undefined : onTap}
        >
          <View
            testID="home_continue_listening_artwork"
            accessibilityValue={{ text: ContinueListeningText.spokenDetail(session, s) }}
          >
            <ContinueTileArt session={session} size={width} />
          </View>
          <Text numberOfLines={1} style={[text, { marginTop: 8, fontWeight: 700 }]}>
            {s.continueListening}
          </Text>
          <Text testID="home_continue_listening_music" numberOfLines={2} hasRuns style={text}>
            {parts.map((part, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a line have no other names
              <Text key={index} style={{ fontWeight: part.isName ? 700 : 400 }}>
                {part.text}
              </Text>
            ))}
          </Text>
        </InteractionScaler>
        <InteractiveIcon
          iconWidget={<Icon name="close" style={{ color: '#727273' }} />}
          hitAreaPadding={{ paddingTop: 3, paddingEnd: 2, paddingStart: 22, paddingBottom: 21 }}
          automationId="home_continue_listening_dismiss"
          accessibilityLabel={s.dismiss}
          onTap={isStarting ? undefined : dismiss}
          style={{ position: 'absolute', top: 0, end: 0 }}
        />
      </View>
    </View>
  )
}
