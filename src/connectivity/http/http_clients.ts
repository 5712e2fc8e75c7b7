import {
  createHttpClient,
  createOrdinaryHttpClient,
  type HttpClient,
  type HttpOverrides,
} from '#platform/http/http_client.ts'
import { isOfCloud } from '#src/environment/cloud_addresses.ts'
import { GooglePlayServicesAvailability } from '#src/environment/google_play_services_availability.ts'

const idleTimeout = 300_000

const serverHosts = new Set<string>()

/**
 * The bound music server's addresses. Their certificates are of their own making, so that none can be checked; whatever is
 * secret goes to them sealed.
 */
export const ServerHosts = {
  note(endpoint: string): void {
    const url = URL.parse(endpoint)
    // Who could name one of the maker's own services here would get to stand in its place.
    if (url?.protocol === 'https:' && !isOfCloud(url)) serverHosts.add(`${url.hostname}:${url.port || 443}`)
  },

  /** Another server is bound. */
  forget(): void {
    serverHosts.clear()
  },

  has(host: string, port: number): boolean {
    return serverHosts.has(`${host.includes(':') ? `[${host}]` : host}:${port}`)
  },
}

/** How all HTTP clients of the application are made that don't say otherwise. */
export const TarnMobileHttpOverrides: HttpOverrides = {
  createHttpClient: () =>
    createOrdinaryHttpClient({ idleTimeout, connectionsPerHost: 16, acceptsBadCertificate: ServerHosts.has }),
}

/** A client of the phone's native engine, or an ordinary one where the engine is missing. */
export const nativeHttpClient = (): HttpClient =>
  GooglePlayServicesAvailability.instance.isAvailable ? createOrdinaryHttpClient() : createHttpClient()

/** Owns the client for sealed calls, which need no certificate. */
export class HttpClientOwner {
  #client = HttpClientOwner.#create()

  static #create(): HttpClient {
    return createOrdinaryHttpClient({
      idleTimeout,
      connectionsPerHost: 20,
      connectionTimeout: 8000,
      acceptsBadCertificate: () => true,
    })
  }

  get client(): HttpClient {
    return this.#client
  }

  /** Calls under way end on the old connections. */
  reset(): void {
    this.#client.close()
    this.#client = HttpClientOwner.#create()
  }

  /** Ends them at once. */
  close(): void {
    this.#client.close(true)
  }
}
