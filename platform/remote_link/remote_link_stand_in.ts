/*
 * Answers a remote link's questions with HTTP requests to the relay named in the settings and with
 * plain TCP connections. Settings come in as JSON text; `answerTo` checks them against a schema,
 * runs the work and turns its result or failure into a code with text. A probe asks the relay
 * first, then tries the addresses it gets one after another until one accepts. One abort signal,
 * fed by the deadline and by a flag in shared memory, goes along to each of these steps.
 */
import { createHash, randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { connect, isIPv6 } from 'node:net'
import { networkInterfaces } from 'node:os'
import * as z from 'zod'
import { clock } from '#common/clock.ts'
import { random } from '#common/random.ts'
import { createHttpClient, type HttpClientAnswer } from '../http/http_client.ts'
import type { LinkAnswer, LinkCancel, RemoteLink } from './remote_link.ts'

const codes = { done: 0, invalidArgument: 1, failed: 2 }

const AddressSettings = z.object({ tarn_lumo_link_relay_url: z.url() })
/**
 * `speed_test` is true or left out, as false is refused. The pass may be null but must be there.
 */
const ProbeSettings = AddressSettings.extend({
  secret_key: z.string(),
  core_endpoint_id: z.string(),
  tarn_lumo_link_relay_pass: z.string().nullable(),
  speed_test: z.literal(true).optional(),
  deadline_ms: z.int().positive(),
})
type ProbeSettings = z.infer<typeof ProbeSettings>

const PublicAddress = z.object({ address: z.string() })
const Connection = z.object({ addresses: z.array(z.object({ host: z.string(), port: z.int() })) })

/**
 * Hashes the key's hex text, not the bytes it stands for. `newKey` and `probe` both come here, so
 * the same key gives the same id.
 */
const endpointIdOf = (secretKey: string) => createHash('sha256').update(secretKey).digest('hex')

/**
 * Asks the relay of the development server for the music server's own addresses and tries those. All of them are in the
 * phone's network, where no speed test is worth its while.
 */
export class RemoteLinkStandIn implements RemoteLink {
  version(): string {
    return '0.3.1'
  }

  newKey(): LinkAnswer {
    const secretKey = randomBytes(32).toString('hex')
    return done({ secret_key: secretKey, endpoint_id: endpointIdOf(secretKey) })
  }

  publicAddress(settings: string): Promise<LinkAnswer> {
    return answerTo(settings, AddressSettings, async ({ tarn_lumo_link_relay_url }) => {
      const startedAt = clock.elapsed()
      const { body } = await ask('GET', `${tarn_lumo_link_relay_url}address`, AbortSignal.timeout(5000))
      const { address } = PublicAddress.parse(body)
      const [family, other] = address.startsWith('[') ? ['v6', 'v4'] : ['v4', 'v6']
      return {
        [`public_${family}`]: address,
        [`${family}_rtt_ms`]: since(startedAt),
        [`public_${other}`]: null,
        [`${other}_rtt_ms`]: null,
      }
    })
  }

  probe(settings: string, cancel: LinkCancel): Promise<LinkAnswer> {
    return answerTo(settings, ProbeSettings, async given => {
      const deadline = AbortSignal.timeout(given.deadline_ms)
      const end = AbortSignal.any([deadline, signalOf(cancel)])
      const startedAt = clock.elapsed()
      // Running out of time or being cancelled is still an answer with code 0. Other errors go on
      // to `answerTo` and become code 2. If both have happened by now, the deadline is named.
      const outcome = await probe(given, end).catch(error => {
        if (!end.aborted) throw error
        return { outcome: 'incomplete', incomplete: deadline.aborted ? 'deadline' : 'cancelled' }
      })
      // The outcome comes last so that its fields replace the defaults, among them the
      // `speed_test` state when a direct path was found. The spread is shallow: an outcome's
      // `paths` replaces `noPaths` as a whole.
      return {
        ...nothingFound,
        speed_test: { state: given.speed_test ? 'no_direct_path' : 'not_asked' },
        probe_id: random.uuid(),
        window_ms: since(startedAt),
        ...outcome,
      }
    })
  }

  newCancel(): LinkCancel {
    // Four bytes hold one number, 0 until cancelled. Nothing here sets it back, so each probe
    // needs a fresh one.
    return new Int32Array(new SharedArrayBuffer(4))
  }

  cancel(cancel: LinkCancel): void {
    // Store before notifying: a probe that starts later sees the 1, and one that already waits is
    // woken.
    Atomics.store(cancel, 0, 1)
    Atomics.notify(cancel, 0)
  }
}

const noPaths = {
  direct_ms: null,
  direct_family: null,
  direct_kind: null,
  direct_class: null,
  direct_interface: null,
  direct_tunnel: null,
  direct_at_end: false,
  tarn_lumo_link_relay_rtt_ms: null,
  direct_rtt_ms: null,
  path_kinds: [],
  path_at_ms: [],
  path_changes: 0,
}

const nothingFound = {
  version: 1,
  incomplete: null,
  failure: null,
  tarn_lumo_link_relay_ms: null,
  connect_ms: null,
  welcome_ms: null,
  paths: noPaths,
  ended_early: null,
  network_changed: false,
  network: null,
}

const done = (value: object): LinkAnswer => ({ code: codes.done, text: JSON.stringify(value) })
const since = (instant: number) => Math.round(clock.elapsed() - instant)

async function answerTo<Schema extends z.ZodType>(
  settings: string,
  schema: Schema,
  work: (settings: z.infer<Schema>) => Promise<object>,
): Promise<LinkAnswer> {
  const { data, error } = schema.safeParse(JSON.parse(settings))
  // Unfit settings are answered with readable text, not with JSON as a failure of the work is.
  if (error) return { code: codes.invalidArgument, text: z.prettifyError(error) }
  try {
    return done(await work(data))
  } catch (error) {
    return { code: codes.failed, text: JSON.stringify({ message: String(error) }) }
  }
}

function signalOf(cancel: LinkCancel): AbortSignal {
  const controller = new AbortController()
  // Waits only while the flag is 0, without blocking the thread. If it is already 1 there is no
  // promise to wait for, and the signal is aborted at once.
  const { async: mustWait, value } = Atomics.waitAsync(cancel, 0, 0)
  if (mustWait) void value.then(() => controller.abort())
  else controller.abort()
  return controller.signal
}

async function ask(method: string, url: string, signal: AbortSignal, value?: object) {
  const client = createHttpClient()
  try {
    const request = await client.open(method, url, signal)
    request.setHeader('content-type', 'application/json')
    const answer: HttpClientAnswer = await request.send(value && JSON.stringify(value))
    // The body is read to its end before `finally` closes the client. One that isn't JSON throws.
    return { status: answer.status, body: JSON.parse(await answer.text()) as unknown }
  } finally {
    client.close()
  }
}

async function probe(settings: ProbeSettings, signal: AbortSignal): Promise<object> {
  const startedAt = clock.elapsed()
  const relay = await ask('POST', `${settings.tarn_lumo_link_relay_url}connections`, signal, {
    endpointId: endpointIdOf(settings.secret_key),
    pass: settings.tarn_lumo_link_relay_pass,
    coreEndpointId: settings.core_endpoint_id,
  }).catch(error => {
    // An abort must reach the caller to count as incomplete; any other error means that the relay
    // wasn't reached, which `failureOf` gets as an undefined status.
    if (signal.aborted) throw error
    return undefined
  })
  if (relay?.status !== 200) return { outcome: 'failed', failure: failureOf(relay?.status) }
  const relayMs = since(startedAt)
  const reached = { tarn_lumo_link_relay_ms: relayMs, connect_ms: relayMs, welcome_ms: relayMs }
  const relayPath = { ...noPaths, tarn_lumo_link_relay_rtt_ms: relayMs }
  for (const { host, port } of Connection.parse(relay.body).addresses) {
    const path = await directPathTo(host, port, signal)
    if (!path) continue
    // Counted from the start of the probe, so it includes the relay's answer and addresses tried
    // in vain, while `direct_rtt_ms` covers only the connection that worked. With the relay at 40
    // and the connection at 55, `path_at_ms` is [40, 55].
    const directMs = since(startedAt)
    return {
      ...reached,
      outcome: 'direct',
      paths: {
        ...relayPath,
        ...path,
        direct_ms: directMs,
        path_kinds: ['relay', 'direct'],
        path_at_ms: [relayMs, directMs],
        path_changes: 1,
      },
      speed_test: { state: settings.speed_test ? 'skipped_local' : 'not_asked' },
    }
  }
  return {
    ...reached,
    outcome: 'tarn_lumo_link_relay_only',
    paths: { ...relayPath, path_kinds: ['relay'], path_at_ms: [relayMs] },
  }
}

function failureOf(status: number | undefined): object {
  if (status === undefined) return { kind: 'tarn_lumo_link_relay_unreachable' }
  if (status === 404) return { kind: 'core_unreachable' }
  return { kind: 'tarn_lumo_link_relay_refused', reason: `status ${status}` }
}

/** None when nobody answers there. */
async function directPathTo(host: string, port: number, signal: AbortSignal): Promise<object | undefined> {
  const startedAt = clock.elapsed()
  const socket = connect({ host, port })
  try {
    await once(socket, 'connect', { signal })
    const { localAddress } = socket
    const interfaces = Object.entries(networkInterfaces())
    // The interface is the one that owns the socket's local address; the name is null if none
    // does.
    const [name = null] =
      interfaces.find(([, addresses]) => addresses?.some(({ address }) => address === localAddress)) ?? []
    return {
      direct_rtt_ms: since(startedAt),
      direct_family: isIPv6(socket.remoteAddress ?? '') ? 'ipv6' : 'ipv4',
      direct_kind: 'lan',
      direct_class: 'private',
      direct_interface: name,
      direct_tunnel: false,
      direct_at_end: true,
    }
  } catch (error) {
    // Without this an abort would look like an address where nobody answers, and the probe would
    // go on to the next.
    if (signal.aborted) throw error
    return undefined
  } finally {
    // Also gives up a connection that is still being made when the signal aborts.
    socket.destroy()
  }
}
