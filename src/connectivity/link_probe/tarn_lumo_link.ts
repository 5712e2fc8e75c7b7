import * as z from 'zod'
import {
  LibraryLoadError,
  type LinkAnswer,
  type LinkCancel,
  loadRemoteLink,
  type RemoteLink,
} from '#platform/remote_link/remote_link.ts'
import { callApart } from '#platform/threads/call_apart.ts'
import { registerRecords, threadFunction } from '#platform/threads/codec.ts'
import { DeviceKey, ProbeResult, PublicAddress, readLinkAnswer } from './link_answers.ts'

const neededVersion = '0.3.1'
const errorCodes = { 1: 'invalidArgument', 2: 'failed', 5: 'panic' } as const
type TarnLumoLinkErrorCode = (typeof errorCodes)[keyof typeof errorCodes]

/** The remote-link library could not do what it was asked for. */
class TarnLumoLinkException extends Error {
  override name = 'TarnLumoLinkException'
  readonly code: TarnLumoLinkErrorCode

  constructor(code: TarnLumoLinkErrorCode, message: string) {
    super(message)
    this.code = code
  }

  override toString(): string {
    return `${this.name}(${this.code}): ${this.message}`
  }
}

class LibraryVersionException extends Error {
  override name = 'LibraryVersionException'

  constructor(needed: string, found: string) {
    super(`the native library tarn-lumo-link has the version ${found}, and this binding needs ${needed}`)
  }
}

/** The phone has no remote-link library. */
class UnsupportedError extends Error {
  override name = 'UnsupportedError'
}

registerRecords(import.meta.url, TarnLumoLinkException)

/** What one probe needs. */
export interface ProbeSettings {
  /** Of the device key made for this probe. */
  readonly secretKey: string
  readonly coreEndpointId: string
  readonly tarnLumoLinkRelayUrl: string
  /** Admits the phone to the relay. */
  readonly tarnLumoLinkRelayPass: string | undefined
  readonly speedTest: boolean
  /** Milliseconds that all of it may take. */
  readonly deadline: number
}

/** The way to the remote-link library. What takes long there runs in a thread of its own. */
export const TarnLumoLink = {
  /** Fails with an `UnsupportedError`. */
  get version(): string {
    try {
      return loadRemoteLink().version()
    } catch (error) {
      if (!(error instanceof LibraryLoadError)) throw error
      throw new UnsupportedError(
        `tarn-lumo-link cannot find or load its native library (${error}). ` +
          'A release has a library for Android and iOS only. ' +
          'For another host, build the library and give its folder to the build.',
      )
    }
  },

  /** Ends early, with a result that says so, when the signal is aborted. */
  async probe(settings: ProbeSettings, signal: AbortSignal): Promise<ProbeResult> {
    const library = checkedLibrary()
    const cancel = library.newCancel()
    const onAbort = () => library.cancel(cancel)
    if (signal.aborted) onAbort()
    signal.addEventListener('abort', onAbort, { once: true })
    try {
      return await callApart(probeApart, settingsText(settings), cancel)
    } finally {
      signal.removeEventListener('abort', onAbort)
    }
  },

  createDeviceKey(): DeviceKey {
    return readLinkAnswer(DeviceKey, textOf(checkedLibrary().newKey()))
  },

  findPublicAddress(tarnLumoLinkRelayUrl: string): Promise<PublicAddress> {
    return callApart(
      findPublicAddressApart,
      JSON.stringify({ tarn_lumo_link_relay_url: tarnLumoLinkRelayUrl }),
    )
  },
}

const probeApart = threadFunction(import.meta.url, 'probe', async (settings: string, cancel: LinkCancel) =>
  readLinkAnswer(ProbeResult, textOf(await checkedLibrary().probe(settings, cancel))),
)

const findPublicAddressApart = threadFunction(
  import.meta.url,
  'findPublicAddress',
  async (settings: string) =>
    readLinkAnswer(PublicAddress, textOf(await checkedLibrary().publicAddress(settings))),
)

function checkedLibrary(): RemoteLink {
  const { version } = TarnLumoLink
  if (version !== neededVersion) throw new LibraryVersionException(neededVersion, version)
  return loadRemoteLink()
}

const settingsText = (settings: ProbeSettings) =>
  JSON.stringify({
    secret_key: settings.secretKey,
    core_endpoint_id: settings.coreEndpointId,
    tarn_lumo_link_relay_url: settings.tarnLumoLinkRelayUrl,
    tarn_lumo_link_relay_pass: settings.tarnLumoLinkRelayPass ?? null,
    speed_test: settings.speedTest || undefined,
    deadline_ms: settings.deadline,
  })

function textOf({ code, text }: LinkAnswer): string {
  if (code === 0 && text !== undefined) return text
  const errorCode = code === 0 ? 'failed' : errorCodes[code as keyof typeof errorCodes]
  if (!errorCode) throw new Error(`tarn-lumo-link gave the unknown code ${code}`)
  const message =
    text === undefined ? `tarn-lumo-link gave the code ${code} and wrote no text` : messageIn(text)
  throw new TarnLumoLinkException(errorCode, message)
}

/** A failure's text may be JSON that holds the message. */
function messageIn(text: string): string {
  try {
    return z.object({ message: z.string() }).safeParse(JSON.parse(text)).data?.message ?? text
  } catch {
    return text
  }
}
