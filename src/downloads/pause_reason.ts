/** Why nothing is downloaded. The first that holds is the one that is told. */
export const pauseReasons = [
  'cancelling',
  'movingMedia',
  'userPaused',
  'appBackgrounded',
  'noConnectivity',
  'noWifiConnectivity',
  'lowStorage',
  'overheating',
] as const
export type PauseReason = (typeof pauseReasons)[number]
