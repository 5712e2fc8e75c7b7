/*
 * Compares the sync version of the application with the range a discovered server reports, and
 * sums up the server's update status. Both comparisons first rule out the untold case, in which a
 * missing version is no sign of a mismatch.
 */
import type { DiscoveredServer } from '#src/connectivity/network/discovery/discovered_server.ts'

export type ServerUpdateState = 'upToDate' | 'available' | 'error' | 'inProgress'

/** Before this version neither side said which it speaks. */
const lastUntoldVersion = 2

/** Whether server and application can exchange the library. */
export class ServerInfo {
  readonly server: DiscoveredServer | undefined
  readonly appSyncApiVersion: number

  constructor(server: DiscoveredServer | undefined, appSyncApiVersion: number) {
    this.server = server
    this.appSyncApiVersion = appSyncApiVersion
  }

  get isServerSyncOutOfDate(): boolean {
    if (!this.server || this.#isUntold) return false
    const { currentSyncApiVersion } = this.server
    // A server that tells no version counts as older once the application is past the untold
    // versions: with application version 5, both undefined and 4 are out of date, 5 is not.
    return currentSyncApiVersion === undefined || currentSyncApiVersion < this.appSyncApiVersion
  }

  get isAppSyncOutOfDate(): boolean {
    const oldest = this.server?.minSyncApiVersion
    return oldest !== undefined && !this.#isUntold && this.appSyncApiVersion < oldest
  }

  /** The server has an update waiting that would help. */
  get canUpdateForSync(): boolean {
    const status = this.server?.updateStatus
    return this.isServerSyncOutOfDate && (status === 'available' || status === 'pending')
  }

  get updateState(): ServerUpdateState {
    switch (this.server?.updateStatus) {
      case 'downloading':
      case 'installing':
      case 'available':
      case 'pending':
        return 'available'
      case 'error':
        return 'error'
      case 'languageDownloading':
      case 'languageInstalling':
      case 'languageError':
        return 'inProgress'
      default:
        return 'upToDate'
    }
  }

  /**
   * Both conditions must hold: application version 2 with no current version from the server is
   * untold, version 3 is not.
   */
  get #isUntold(): boolean {
    return this.appSyncApiVersion <= lastUntoldVersion && this.server?.currentSyncApiVersion === undefined
  }
}
