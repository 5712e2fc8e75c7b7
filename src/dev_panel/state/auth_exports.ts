import type { Facts } from '#src/connectivity/network/facts.ts'
import { type AuthExportResult, AuthTokenTransfer } from '#src/connectivity/session/auth_token_transfer.ts'

// What the section "Connection" could hand out. It has no controls for them, since both refuse.

export const exportLoginAuth = (): AuthExportResult => AuthTokenTransfer.exportToken()

/** For this phone, or another one's id. */
export const exportCloudAuthOf = (_facts: Facts, _phone?: { readonly mobileId: string }): AuthExportResult =>
  AuthTokenTransfer.exportCloudAuthBundle()
