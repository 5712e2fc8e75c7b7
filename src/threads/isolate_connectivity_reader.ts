/** What code in a worker reads of the phone's connection, and asks the server and the cloud with. */
export interface IsolateConnectivityReader {
  readonly isOnline: boolean
  readonly serverId: string | undefined
}
