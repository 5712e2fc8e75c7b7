/** What came of taking a sign-in out of the application. */
export interface AuthExportResult {
  readonly message: string
}

export class AuthExportFailure implements AuthExportResult {
  readonly message: string

  constructor(message: string) {
    this.message = message
  }
}

const refusal = new AuthExportFailure('Not available in release builds')

/**
 * What developer tools may take out of a sign-in: nothing. For whoever makes a build that may hand it out: the developer
 * panel has to ask only here.
 */
export const AuthTokenTransfer = {
  exportToken: (): AuthExportResult => refusal,
  exportCloudAuthBundle: (): AuthExportResult => refusal,
}
