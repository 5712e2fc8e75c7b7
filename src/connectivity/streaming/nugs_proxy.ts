/*
 * Fetches an HLS playlist and, when that is a master playlist, goes on to its best variant, so
 * that the caller gets a media playlist headed by the token and cookies. Cookies from successful
 * answers stay in the instance and go out with its later requests, which is why the master is
 * fetched before the variant. A 403 is tried once more after a short pause. Failures with a known
 * HTTP status come out as one kind of exception, and others pass through unchanged.
 */
import { delay } from '#common/clock.ts'
import { HttpError, shownAddress } from '#src/connectivity/http/http_error.ts'
import type { HttpResponse } from '#src/connectivity/http/http_response.ts'
import { NativeHttpClient } from '#src/connectivity/http/native_http_client.ts'
import { isSuccess } from '#src/connectivity/network/raw_result.ts'
import { Logger } from '#src/logging/logger.ts'
import { bestVariantOf, isMasterPlaylist, withWholeAddresses } from './hls_playlist.ts'

const retryAfter = 200

const logger = Logger.named('NugsProxy')

export class FailedToFetchNugsHlsPlaylistException extends Error {
  override name = 'FailedToFetchNugsHlsPlaylistException'
  readonly status: number

  constructor(status: number, url: string) {
    // The address goes through `shownAddress` because the raw one can carry the token in its
    // query, and messages end up in logs.
    super(`HTTP ${status} fetching ${shownAddress(url)}`)
    this.status = status
  }
}

/** Prepares the playlists of one streaming service, whose content network wants a token and cookies with each call. */
export class NugsProxy {
  /**
   * Keyed by the cookie's name, so a later value replaces an earlier one.
   */
  readonly #cookies = new Map<string, string>()
  #client: NativeHttpClient | undefined

  isHls(url: string): boolean {
    // Looks at the path alone, so `/a/master.m3u8?hdnea=x` counts. An address that can't be parsed
    // gives undefined, which the comparison turns into false.
    return URL.parse(url)?.pathname.endsWith('.m3u8') === true
  }

  /** The playlist as text for the player, headed by what it must show for each segment. */
  async getHlsPlaylist(url: string): Promise<string> {
    const { text } = await this.#fetch(url)
    // Read from the address that the caller gave; the variant's own address need not carry the
    // token.
    const token = new URL(url).searchParams.get('hdnea')
    // A media playlist that was asked for directly keeps its relative addresses; they are made
    // whole only on the way through a master.
    if (!isMasterPlaylist(text)) return this.#withAccess(text, token)
    logger.info('Detected master playlist, resolving to media playlist')
    const variant = bestVariantOf(text, url)
    if (variant === undefined) throw new Error('Failed to select variant from master playlist')
    logger.info(`Selected variant: ${shownAddress(variant)}`)
    const media = await this.#fetch(variant)
    // Relative addresses in a media playlist refer to that playlist, so the base is `variant` and
    // not `url`.
    const playlist = this.#withAccess(withWholeAddresses(media.text, variant), token)
    logger.info(`Fetched media playlist (${playlist.length} bytes)`)
    return playlist
  }

  get #cookieText(): string {
    return [...this.#cookies].map(([name, value]) => `${name}=${value}`).join('; ')
  }

  #withAccess(playlist: string, token: string | null): string {
    // Read after the fetches, so cookies set by the latest answer are included.
    const cookies = this.#cookieText
    // The access lines stand before `#EXTM3U`, cookies first. Whichever is absent adds no line,
    // not even an empty one.
    return (
      (cookies && `#EXT-X-SESSION-COOKIES:${cookies}\n`) +
      (token ? `#EXT-X-HDNEA:hdnea=${token}\n` : '') +
      playlist
    )
  }

  async #fetch(url: string): Promise<HttpResponse> {
    let response: HttpResponse | undefined
    try {
      response = await this.#get(url)
    } catch (error) {
      // Only a 403 earns a second attempt. An error without a response has no status and is thrown
      // at once.
      if (statusOf(error) !== 403) throw failureOf(error, url)
      logger.warning(`Got 403 fetching ${shownAddress(url)}, retrying once after ${retryAfter}ms`)
      await delay(retryAfter)
      // A second failure is final whatever its status, so one call makes two requests at most.
      response = await this.#get(url).catch(again => {
        throw failureOf(again, url)
      })
    }
    // Catches an answer that arrived without an exception but has no success status.
    if (!isSuccess(response.status)) {
      logger.severe(`HTTP error ${response.status} fetching ${shownAddress(url)}`)
      throw new FailedToFetchNugsHlsPlaylistException(response.status, url)
    }
    // Comes after the status check, so cookies of a failed answer are not kept.
    this.#collectCookies(response)
    return response
  }

  #get(url: string): Promise<HttpResponse> {
    // Made at the first request and then reused by all fetches of this instance.
    this.#client ??= new NativeHttpClient('', { timeout: 5000 })
    const cookie = this.#cookieText
    return this.#client.get(url, { headers: cookie ? { Cookie: cookie } : {} })
  }

  #collectCookies(response: HttpResponse): void {
    for (const line of response.valuesOf('set-cookie')) {
      // Takes the first pair and drops the attributes: `concert=a=b; Path=/` gives `concert` and
      // `a=b`. A line without an equals sign before the first semicolon is skipped.
      const [, name, value] = /^\s*([^=;]+)=([^;]*)/.exec(line) ?? []
      if (name !== undefined && value !== undefined) this.#cookies.set(name, value.trim())
    }
  }
}

const statusOf = (error: unknown) => (error instanceof HttpError ? error.response?.status : undefined)

function failureOf(error: unknown, url: string): unknown {
  const status = statusOf(error)
  return status === undefined ? error : new FailedToFetchNugsHlsPlaylistException(status, url)
}
