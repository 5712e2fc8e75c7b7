/*
 * Posts a description of this phone, linked with the user's account, to the device map service and
 * reports success as a boolean. Errors are logged and turned into false, so a caller needs no
 * handling of its own.
 */
import { UrlHelpers } from '#common/url_paths.ts'
import { ClientInfo } from '#src/environment/client_info.ts'
import { cloudAddress } from '#src/environment/cloud_addresses.ts'
import { Logger } from '#src/logging/logger.ts'
import { exchange } from './exchange.ts'

/** Tells the maker's support whose phone this is. False when that didn't work. */
export async function registerWithDeviceMap(deviceId: string, userId: string): Promise<boolean> {
  const logger = Logger.named('Support Device Map')
  try {
    // `exchange` resolves whatever the status, so a refusal gets to the check below and not to the
    // `catch`. Without a `limit` its usual 10 seconds apply to each step.
    const { status } = await exchange({
      method: 'POST',
      url: new URL(UrlHelpers.combine(cloudAddress('DEVICE_MAP_SERVICE_BASE_URL'), '1/register')),
      headers: { 'content-type': 'application/json; charset=utf-8' },
      body: JSON.stringify({
        device: { id: deviceId, info: await deviceInformation(deviceId) },
        neighborhood: [{ id: `tarnaccount/${userId}`, info: {} }],
      }),
    })
    if (status === 200) logger.info(`registered with device-map as ${deviceId}`)
    else logger.warning(`device-map register returned ${status}`)
    // Another 2xx status, such as 204, counts as a failure too.
    return status === 200
  } catch (error) {
    // The description is awaited inside the `try`, so a failure to read the phone's data ends here
    // as well.
    logger.warning('device-map register failed:', error)
    return false
  }
}

async function deviceInformation(deviceId: string) {
  // The one model name fills both machine fields below.
  const model = (await ClientInfo.hardwareModel()) ?? 'unknown'
  return {
    type: 'TarnLumo',
    platform: 'android',
    os_version: await ClientInfo.osVersion(),
    machine_name: model,
    machine_model: model,
    hardware_brand: (await ClientInfo.hardwareBrand()) ?? 'unknown',
    machine_id: deviceId,
    version: {
      branch: ClientInfo.branch,
      machine_value: ClientInfo.machineVersion,
      display_value: ClientInfo.displayVersion,
    },
  }
}
