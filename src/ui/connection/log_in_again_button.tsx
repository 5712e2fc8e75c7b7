/*
 * Offers a button that runs the sign-in handed to it and shows a progress ring in its place until
 * that ends. A tap starts `logIn`, which holds off a second run, reports a failure to the log and
 * brings the button back either way.
 */
import { useRef, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { RoundProgressIndicator } from '#src/design_system/controls/indicators/round_progress_indicator.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { Logger, stackOf } from '#src/logging/logger.ts'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

/** `lockout` fills a page's place for what comes next; `inline` stands beside a text. */
export type LogInAgainButtonAppearance = 'lockout' | 'inline'

/**
 * `ring` is the diameter of the progress ring that replaces the button of that size.
 */
const looks = {
  lockout: { sizeCategory: 'large', ring: 20 },
  inline: { sizeCategory: 'small', ring: 16 },
} as const

/** Renews a sign-in that was ended elsewhere. */
export function LogInAgainButton({
  action,
  appearance,
}: {
  action: (context: ViewContext) => Promise<void>
  appearance: LogInAgainButtonAppearance
}) {
  const context = useViewContext()
  const s = useS()
  const [isBusy, setIsBusy] = useState(false)
  // State changes only with the next render, so two quick taps could both find `isBusy` false. The
  // ref is set at once and stops the second.
  const isRunning = useRef(false)
  const { sizeCategory, ring } = looks[appearance]
  const logIn = async () => {
    if (isRunning.current) return
    isRunning.current = true
    setIsBusy(true)
    try {
      await action(context)
    } catch (error) {
      // The failure ends here: the caller of `action` isn't told, and the user can simply tap
      // again.
      Logger.named('LogInAgainButton').warning('re-login attempt failed', error, stackOf(error))
    } finally {
      // Runs after success as well, so the button returns if this view is still there by then.
      isRunning.current = false
      setIsBusy(false)
    }
  }
  return (
    <View ref={context.ref} style={{ width: 'fit-content' }}>
      {isBusy ? (
        <RoundProgressIndicator strokeWidth={2} style={{ width: ring, height: ring }} />
      ) : (
        <PrimaryButton
          sizeCategory={sizeCategory}
          automationId="log_in_again"
          onTap={() => unawaited(logIn(), 'logging in again')}
        >
          {s.logIn}
        </PrimaryButton>
      )}
    </View>
  )
}
