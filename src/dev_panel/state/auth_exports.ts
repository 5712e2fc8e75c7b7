import type { Facts } from '#src/connectivity/network/facts.ts'
import { type AuthExportResult, AuthTokenTransfer } from '#src/connectivity/session/auth_token_transfer.ts'

// For whoever makes a build that may hand out who is signed in. Here both refuse, so the section "Connection" has no
// controls for them.

export const exportLoginAuth = (): AuthExportResult => AuthTokenTransfer.exportToken()

/** For this phone, or another one's id. */
export const exportCloudAuthOf = (_facts: Facts, _phone?: { readonly mobileId: string }): AuthExportResult =>
  AuthTokenTransfer.exportCloudAuthBundle()
