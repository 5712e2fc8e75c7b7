import { type JsonObject, jsonObject } from '#common/json_records.ts'
import { isFailure } from './services/api_response.ts'
import { type CloudSource, SignedCalls } from './signed_calls.ts'

/** The maker's service that keeps the sound-processing presets of all phones of a user in step. */
export class ConnectivityCloudSyncService {
  readonly #calls: SignedCalls

  constructor(source: CloudSource) {
    this.#calls = new SignedCalls(source, 'cloudSyncService', 'cloud sync')
  }

  /** Gives the answer as it came. Fails like any request. */
  async sync(request: JsonObject): Promise<JsonObject> {
    const answer = await this.#calls.ask({ method: 'post', path: '/2/lumo/sync', value: request }, jsonObject)
    if (isFailure(answer)) throw answer.error
    return answer.data
  }
}
