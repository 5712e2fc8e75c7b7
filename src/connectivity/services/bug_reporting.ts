import { HttpContent } from '#src/connectivity/http/http_content.ts'
import { NativeHttpClient } from '#src/connectivity/http/native_http_client.ts'
import { environmentValue } from '#src/environment/env_config.ts'
import { errorNameOf } from '#src/logging/error_name.ts'
import { Logger } from '#src/logging/logger.ts'

const logger = Logger.named('Connectivity.cloud')

/** The maker's service that takes reports of failures. */
export class ConnectivityBugReporting {
  readonly #client: NativeHttpClient

  constructor(address: string) {
    this.#client = new NativeHttpClient(address, { timeout: 5000 })
  }

  /** `path`: which kind of report it is. True once the service has taken it; never fails. */
  async upload(path: string, report: object): Promise<boolean> {
    try {
      const Authorization = `Bearer ${environmentValue('BUG_REPORTING_TOKEN')}`
      await this.#client.post(path, HttpContent.fromJson(report), { headers: { Authorization } })
      return true
    } catch (error) {
      logger.warning(`an upload of a report failed: ${errorNameOf(error)}`)
      return false
    }
  }

  close(): void {
    this.#client.close()
  }
}
