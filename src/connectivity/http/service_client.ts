import { UrlHelpers } from '#common/url_paths.ts'
import { HttpEnv, type HttpInterceptor, type ServiceClient } from './http_env.ts'
import { NativeHttpClient } from './native_http_client.ts'

interface Options {
  /** Milliseconds. */
  readonly timeout: number
  readonly interceptors?: readonly HttpInterceptor[]
}

/** A client for one of the maker's services, on the phone's native engine or on the ordinary stack. */
export function createServiceClient(isNative: boolean, baseAddress: string, options: Options): ServiceClient {
  return isNative
    ? new NativeHttpClient(baseAddress, options)
    : new HttpEnv({ ...options, baseUrl: UrlHelpers.combine(baseAddress, '') })
}
