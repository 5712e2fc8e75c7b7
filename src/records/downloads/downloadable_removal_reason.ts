/** Why a download is removed, as the server is told. */
export type DownloadableRemovalReason =
  | 'manual'
  | 'content_rotation'
  | 'storage_budget_reduction'
  | 'cancel_pending_smart_download'
  | 'download_location_change'
