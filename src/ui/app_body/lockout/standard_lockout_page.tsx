/*
 * Chooses between two messages for a lockout that has no more specific page: signed out with a way
 * to log in again, or a general server issue with a reset. The log-in appears only when the remote
 * bit is on and the session is revoked; each other combination gives the server issue. The choice
 * is logged along with its inputs.
 */
import { logDecisionOnChange } from '#src/connectivity/session/protocol/session_verdict.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { logInAgainOver } from '#src/onboarding/sign_in.ts'
import { LogInAgainButton } from '#src/ui/connection/log_in_again_button.tsx'
import { WebAuthUi } from '#src/ui/connection/web_auth_ui.tsx'
import { ResetApp } from '#src/ui/prompts/reset_app.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import { useAppStart } from '../../connectivity_app_providers.tsx'
import { LockoutHeading, LockoutPage, LockoutText } from './lockout_page.tsx'

/** The server can't be used with this account, or the user was signed out elsewhere. */
export function StandardLockoutPage({ isSessionRevoked }: { isSessionRevoked: boolean }) {
  const { revocationBit } = useAppStart()
  // Without this the page would keep its first choice if the bit changed while it is on screen.
  useListenable(revocationBit)
  // A bit without a value counts as off.
  const isOffered = revocationBit.value === true
  const offersLogIn = isOffered && isSessionRevoked
  const message = offersLogIn ? 'the signed-out message, with the control' : 'the Tarn Server issue message'
  // With the bit on and no revoked session the line reads 'bit=on revoked=false -> the Tarn Server
  // issue message'. With the bit off the revoked state is left out, since it can't affect the
  // choice.
  logDecisionOnChange(
    'lockout page',
    `${isOffered ? `bit=on revoked=${isSessionRevoked}` : 'bit=off'} -> ${message}`,
  )
  return offersLogIn ? <SignedOut /> : <ServerIssue />
}

function ServerIssue() {
  const s = useS()
  return (
    <LockoutPage
      message={
        <>
          <LockoutHeading isQuiet>{s.thereIsAnIssueWithYourTarnServer}</LockoutHeading>
          <LockoutText isQuiet>{s.yourTarnServerIsOnlineButThereIsAnIssue}</LockoutText>
        </>
      }
    >
      <View style={{ marginBottom: 16 }}>
        <ResetApp />
      </View>
    </LockoutPage>
  )
}

function SignedOut() {
  const s = useS()
  // Handed to the log-in flow, which calls back with an address; that is then shown over the
  // context the button supplies.
  const appStart = useAppStart()
  return (
    <LockoutPage
      message={
        <View style={{ alignItems: 'center', gap: 16 }}>
          <View style={{ gap: 8 }}>
            <LockoutHeading isQuiet>{s.youveBeenSignedOut}</LockoutHeading>
            <LockoutText isQuiet>{s.logInAgainToRestoreYourLumoSettingsAndAnyDownloads}</LockoutText>
          </View>
          <LogInAgainButton
            appearance="lockout"
            action={context => logInAgainOver(appStart, address => WebAuthUi.show(context, address))}
          />
        </View>
      }
    />
  )
}
