import type { PauseReason } from './pause_reason.ts'

/** What keeps the downloads from going on, or whether there are any to come. */
export type DownloadManagerState =
  | 'operational'
  | 'active'
  | 'paused'
  | 'outOfStorage'
  | 'noConnectivity'
  | 'noWifiConnectivity'
  | 'overheating'

export const pausedStates: { readonly [Reason in PauseReason]?: DownloadManagerState } = {
  lowStorage: 'outOfStorage',
  noConnectivity: 'noConnectivity',
  noWifiConnectivity: 'noWifiConnectivity',
  overheating: 'overheating',
}
