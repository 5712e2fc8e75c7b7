import type { JsonObject } from '#common/json_records.ts'
import { endpointToUseOf } from '#src/connectivity/network/answers/request_answers.ts'
import type { MainConnectivityPort } from '#src/connectivity/port/main_connectivity_port.ts'
import { ClientInfo } from '#src/environment/client_info.ts'

/** How the phone was connected, in the words of the maker's service for reports. */
export function connectionPayloadOf(port: MainConnectivityPort): JsonObject {
  const version = port.discovered?.machineVersion
  return {
    status: `ConnectivityStatus.${port.status}`,
    tarnCoreConnectionState: `ScreenAnswer.${port.screen}`,
    connectivityResult: `ConnectivityType.${port.networkType}`,
    baseUrl: port.read(endpointToUseOf) ?? '',
    core: port.server ? `${port.server.name}${version === undefined ? '' : ` [${version}]`}` : '',
  }
}

/** What a report of a failure, or of a measurement, tells besides its text. */
export async function bugReportPayloadOf(
  port: MainConnectivityPort,
  message: string,
  recentLogs: string,
  time: Date,
): Promise<JsonObject> {
  const os = await ClientInfo.osVersion()
  const { machineVersion, displayVersion, branch } = ClientInfo
  return {
    userId: port.account?.userId ?? null,
    timestamp: time.toISOString(),
    message,
    recentLogs,
    client: { platform: 'android', os, machineVersion, displayVersion, branch },
    connection: connectionPayloadOf(port),
  }
}
