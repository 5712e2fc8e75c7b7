/*
 * Gives the content calls their common ground: a `core` that carries the requests and the selected
 * profile, and two helpers that send a request and check its answer against a schema. A subclass
 * supplies path and schema and gets back an `ApiResponse` of the schema's type.
 */
import type * as z from 'zod'
import type { LumoFeatureFlags } from '#src/bits/feature_flags.ts'
import type { ConnectivityReader } from '#src/connectivity/port/connectivity_reader.ts'
import type { ApiResponse } from '#src/connectivity/services/api_response.ts'
import { getRecord, postForRecord } from '#src/connectivity/services/content_calls.ts'
import type { PageStream } from '#src/connectivity/services/page_stream.ts'
import type { ServerRequests } from '#src/connectivity/services/server_requests.ts'
import type { ObjectCore } from '#src/library/objects/object_core.ts'
import type { PageCache } from '#src/server_answers/page_cache.ts'

/** What the server's content calls need of the `Core`. */
export interface ApiCore extends ObjectCore {
  /**
   * The intersection adds to what `ObjectCore` already demands of the same member, so a core has
   * to satisfy both.
   */
  readonly connectivity: ObjectCore['connectivity'] &
    Pick<ConnectivityReader, 'isOnline' | 'imageUrlOf'> & {
      readonly requests: ServerRequests
      readonly pages: PageStream
    }
  readonly pageCache: ObjectCore['pageCache'] & Pick<PageCache, 'readPageWithStream' | 'cachePage' | 'forget'>
  readonly flags: Pick<LumoFeatureFlags, 'enableFocus'>
}

const noProfile = '00000000-0000-0000-0000-000000000000'

/** What all content calls of a `Core` share. */
export abstract class ApiBase {
  readonly core: ApiCore

  constructor(core: ApiCore) {
    this.core = core
  }

  /** Zeros while none is selected. */
  get profileId(): string {
    // Read anew at each access, so a change of profile counts from the next call on. `||` also
    // replaces an empty id, which `??` would let through.
    return this.core.profileManager.selectedProfile?.profileId || noProfile
  }

  /**
   * The type of `options` is taken by position, as the fifth parameter of `postForRecord`;
   * reordering those parameters changes it here too.
   */
  protected post<T>(
    path: string,
    body: object,
    answer: z.ZodType<T>,
    options?: Parameters<typeof postForRecord>[4],
  ): Promise<ApiResponse<T>> {
    return postForRecord(this.core.connectivity.requests, path, body, answer, options)
  }

  protected get<T>(
    path: string,
    answer: z.ZodType<T>,
    options?: Parameters<typeof getRecord>[3],
  ): Promise<ApiResponse<T>> {
    return getRecord(this.core.connectivity.requests, path, answer, options)
  }
}
