import { clock } from '#common/clock.ts'
import { localDateText } from '#common/date_text.ts'
import { di } from '#common/service_locator.ts'
import { Preferences } from '#platform/preferences/preferences.ts'
import { RemoteConfig } from '#src/bits/remote_config.ts'
import { ServerInfo } from '#src/connectivity/network/answers/server_info.ts'
import type { Facts } from '#src/connectivity/network/facts.ts'
import type { ServerRequests } from '#src/connectivity/services/server_requests.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Logger } from '#src/logging/logger.ts'

const requestedAtKey = 'CoreUpdatePreferences_coreUpdateTriggeredTimestamp'
/** After a request the server is left alone for so long. */
const updateWindow = 300_000

const logger = Logger.named('CoreUpdateUtility')

/** Updates of the bound server's own software that the user asks for. */
export const CoreUpdateUtility = {
  /** Whether the server has taken the request. */
  async triggerCoreUpdate(requests: Pick<ServerRequests, 'get'>): Promise<boolean> {
    try {
      await requests.get('/coreupdate', { timeout: 10_000 })
    } catch (error) {
      logger.warning(`The update request failed: ${errorNameOf(error)}`)
      return false
    }
    try {
      await di.get(Preferences).setText(requestedAtKey, localDateText(new Date(clock.now())))
    } catch (error) {
      logger.warning(`The update time was not kept: ${errorNameOf(error)}`)
    }
    return true
  },

  /** Milliseconds during which the server may still be busy with the last request. */
  get updateWindowLeft(): number | undefined {
    const requestedAt = Date.parse(di.get(Preferences).getText(requestedAtKey) ?? '')
    const left = updateWindow - (clock.now() - requestedAt)
    return left > 0 ? left : undefined
  },

  get recentUpdateRequest(): boolean {
    return CoreUpdateUtility.updateWindowLeft !== undefined
  },

  shouldPermitUpdate(server: ServerInfo): boolean {
    return server.canUpdateForSync && !CoreUpdateUtility.recentUpdateRequest
  },

  serverInfoOf: ({ connection }: Facts): ServerInfo =>
    new ServerInfo(connection.discovered, RemoteConfig.coreSyncApiVersion),
}
