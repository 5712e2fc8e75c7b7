/** Whether the phone may reach the network now: there is one, and the user hasn't chosen to be offline. */
export function checkHasConnectivity(connectivity: {
  readonly forcedOffline: boolean
  readonly networkType: string
}): boolean {
  return !connectivity.forcedOffline && connectivity.networkType !== 'none'
}
