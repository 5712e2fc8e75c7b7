/*
 * Passes what the event bus tells about the user, the profile and the language on to analytics,
 * logs and crash reports. The handlers keep no state of their own and are not removed here, so
 * `handleAppEvents` is meant to be called once, and `startServices` does so before it follows the
 * root.
 */
import { unawaited } from '#common/failures.ts'
import { phone } from '#platform/phone.ts'
import { Analytics } from '#src/analytics/analytics.ts'
import type { TarnAccount } from '#src/connectivity/session/tarn_account.ts'
import { bus } from '#src/events/event_bus.ts'
import type { Locale } from '#src/l10n/locale.ts'
import { Logging } from '#src/logging/logging.ts'

const tellCrashReports = (key: string, value: string) =>
  unawaited(phone.crashReports.setCustomKey(key, value), `telling the crash reports the ${key}`)

/**
 * The id is stored twice, as the reports' own user identifier and under the key `user_id`. Both
 * are set here so that they change together.
 */
function nameUser(userId: string): void {
  unawaited(phone.crashReports.setUserIdentifier(userId), 'telling the crash reports the user')
  tellCrashReports('user_id', userId)
}

/** Keeps analytics, logs and crash reports up to date about who uses the application, and how. For good. */
export function handleAppEvents(): void {
  // The prefix must match the one used on clearing: user `42` is added as `tarn:42`, and only that
  // same text removes it again.
  bus.addEventHandler<TarnAccount>('ConnectionEvent.loggedIn', ({ payload: { userId } }) => {
    Analytics.addUserId(`tarn:${userId}`)
    nameUser(userId)
    return phone.crashReports.logLogin()
  })
  bus.addEventHandler<TarnAccount>('ConnectionEvent.clearAccountData', ({ payload: { userId } }) => {
    Analytics.removeUserId(`tarn:${userId}`)
    nameUser('')
  })
  bus.addEventHandler<string>('core.profile.changed', ({ payload: profileId }) => {
    Logging.setRemoteTag('profile_id', profileId)
    Logging.updateAttribute('profile_id', profileId)
    tellCrashReports('profile_id', profileId)
  })
  bus.addEventHandler<Locale>('app.locale.changed', ({ payload }) =>
    Analytics.setSuperProperty('locale', payload.toLanguageTag()),
  )
}
