/** What becomes of the downloads at the old place; left behind are those on a card that isn't there. */
export type LocationChangeHow = 'move' | 'delete' | 'leaveBehind'

export type LocationChangeResult = 'success' | 'notEnoughSpace' | 'cancelled' | 'failed'

export interface LocationChangePlan {
  /** The tracks that smart downloads have chosen, and those that the user has. */
  readonly smartTrackCount: number
  readonly manualTrackCount: number
  /** In bytes. */
  readonly movableBytes: number
  /** Some that the user wants are still to come. */
  readonly pendingManualDownloads: boolean
  /** When there is nothing to ask. */
  readonly how: LocationChangeHow | undefined
  readonly choices: readonly LocationChangeHow[]
}

/** Has downloads kept elsewhere from now on. */
export interface DownloadLocationChange {
  plan(): Promise<LocationChangePlan>
  /** `target` is the path on a card; none for the phone's own storage. */
  run(
    how: LocationChangeHow,
    target: string | undefined,
    targetName: string,
    trackCount: number,
  ): Promise<LocationChangeResult>
}
