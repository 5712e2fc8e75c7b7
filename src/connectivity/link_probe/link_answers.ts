/*
 * Turns the JSON text of the remote-link library into typed objects, or into one `FormatError`.
 * `readLinkAnswer` parses the text, renaming keys from snake case to camel case on the way, and
 * then checks the result against the schema it is given. The schemas therefore use camel case,
 * while `faultOf` turns names back so that a fault shows the key as the library wrote it. Nulls
 * become undefined, and some words are kept even when their kind is unknown.
 */
import * as z from 'zod'
import { type JsonObject, snakeCaseOf } from '#common/json_records.ts'
import { FormatError } from '#src/logging/format_error.ts'

// What the remote-link library answers. Every key must be there, also where null may stand for none.

const orNull = <Schema extends z.ZodType>(schema: Schema) =>
  schema.nullable().transform(value => value ?? undefined)

/** A word of the library, kept as it came: a newer library may have kinds that this version doesn't know. */
const wordOf = <const Kind extends string>(...kinds: Kind[]) =>
  z.string().transform(token => ({ token, kind: kinds.find(kind => kind === token) ?? ('unknown' as const) }))

/**
 * Has no `closed`, since `CloseReason` deals with that form first and hands over only what doesn't
 * fit it.
 */
const knownCloseReason = wordOf('local', 'refused', 'busy', 'timed_out', 'other')

/** Why a connection ended; the other side may have given a number. */
export const CloseReason = z.string().transform(token => {
  // The digits are required: "closed:" and "closed:x" don't match, which leaves `digits`
  // undefined.
  const [, digits] = /^closed:(\d+)$/.exec(token) ?? []
  const code = digits === undefined ? undefined : BigInt(digits)
  // Codes are compared as bigints because a number is exact only up to 2^53.
  // "closed:9223372036854775807" gives a code, while one more is 2^63 and ends as an unknown word
  // with its token intact.
  return code !== undefined && code < 2n ** 63n
    ? { token, kind: 'closed' as const, code }
    : knownCloseReason.parse(token)
})

const DirectKind = wordOf('lan', 'public', 'holepunching')
const PhoneSpeedFailure = wordOf(
  'request_not_sent',
  'no_first_byte',
  'too_many_bytes',
  'stream_ended_early',
  'core_left_direct',
  'core_send_time',
  'probe_stopped',
  'protocol',
  'connection_lost',
  'stream_failed',
)

/**
 * A closed list: a word outside it fails the whole answer, whereas one read through `wordOf` only
 * gets the kind `unknown`.
 */
const AddressClass = z.enum(['private', 'shared', 'public', 'translated', 'link_local'])

/**
 * The kind chooses which other keys are required, so `version_mismatch` without `coreMax` fails. A
 * kind that no branch lists fails the whole answer too.
 */
const ProbeFailure = z.discriminatedUnion('kind', [
  z.object({ kind: z.enum(['start', 'connect_error', 'protocol']), text: z.string() }),
  z.object({ kind: z.literal('tarn_lumo_link_relay_refused'), reason: z.string() }),
  z.object({
    kind: z.enum(['tarn_lumo_link_relay_unreachable', 'core_unreachable', 'core_busy', 'no_welcome']),
  }),
  z.object({ kind: z.literal('version_mismatch'), coreMin: z.int(), coreMax: z.int() }),
  z.object({ kind: z.literal('closed'), reason: CloseReason }),
])
export type ProbeFailure = z.infer<typeof ProbeFailure>

/**
 * Keys that aren't listed are dropped without a fault, as in the other objects here, so an answer
 * may carry more than is read.
 */
const PathSummary = z.object({
  directMs: orNull(z.int()),
  directFamily: orNull(z.enum(['ipv4', 'ipv6'])),
  directKind: orNull(DirectKind),
  directClass: orNull(AddressClass),
  directInterface: orNull(z.string()),
  directTunnel: orNull(z.boolean()),
  directAtEnd: z.boolean(),
  tarnLumoLinkRelayRttMs: orNull(z.int()),
  directRttMs: orNull(z.int()),
  pathKinds: z.array(z.string()),
  pathAtMs: z.array(z.int()),
  pathChanges: z.int(),
})
export type PathSummary = z.infer<typeof PathSummary>

const SpeedTestRun = z.object({
  bytes: z.int(),
  firstByteMs: orNull(z.int()),
  transferMs: orNull(z.int()),
  directBytes: z.int(),
  tarnLumoLinkRelayBytes: z.int(),
})

/**
 * Only `done` and `failed` carry the figures of a run; in the other states there are none to read.
 * A reason of `failed` may be an unknown word, but one of `refused` may not.
 */
const SpeedTest = z.discriminatedUnion('state', [
  z.object({ state: z.enum(['not_asked', 'no_direct_path', 'skipped_local', 'tunnel']) }),
  z.object({
    state: z.literal('refused'),
    reason: z.enum(['core_limit', 'core_not_direct', 'core_tunnel']),
  }),
  SpeedTestRun.extend({ state: z.literal('done') }),
  SpeedTestRun.extend({ state: z.literal('failed'), reason: PhoneSpeedFailure }),
])
export type SpeedTest = z.infer<typeof SpeedTest>

/** The address itself is not kept. */
const LocalAddress = z
  .object({ addr: z.string(), class: AddressClass, interface: z.string(), defaultRoute: z.boolean() })
  .transform(({ addr, ...address }) => address)

const NetworkReport = z.object({
  udpV4: orNull(z.boolean()),
  udpV6: orNull(z.boolean()),
  publicV4: orNull(z.string()),
  publicV6: orNull(z.string()),
  captivePortal: orNull(z.boolean()),
  symmetricNat: orNull(z.boolean()),
  keepsPort: orNull(z.boolean()),
  localAddrs: z.array(LocalAddress),
  router: orNull(z.object({ upnp: z.boolean(), pcp: z.boolean(), natPmp: z.boolean() })),
})
export type NetworkReport = z.infer<typeof NetworkReport>

/** What a probe has found out; times are in milliseconds since its start. */
export const ProbeResult = z.object({
  probeId: z.string(),
  version: orNull(z.int()),
  outcome: z.enum(['direct', 'tarn_lumo_link_relay_only', 'incomplete', 'failed']),
  incomplete: orNull(z.enum(['suspended', 'cancelled', 'deadline', 'ended_early'])),
  failure: orNull(ProbeFailure),
  tarnLumoLinkRelayMs: orNull(z.int()),
  connectMs: orNull(z.int()),
  welcomeMs: orNull(z.int()),
  windowMs: z.int(),
  paths: PathSummary,
  endedEarly: orNull(CloseReason),
  networkChanged: z.boolean(),
  speedTest: SpeedTest,
  network: orNull(NetworkReport),
})
export type ProbeResult = z.infer<typeof ProbeResult>

/** Made anew for each probe. */
export const DeviceKey = z.object({ secretKey: z.string(), endpointId: z.string() })
export type DeviceKey = z.infer<typeof DeviceKey>

/** Each with a port. */
export const PublicAddress = z
  .object({
    publicV4: orNull(z.string()),
    publicV6: orNull(z.string()),
    v4RttMs: orNull(z.int()),
    v6RttMs: orNull(z.int()),
  })
  .transform(({ publicV4, publicV6 }) => ({ publicV4, publicV6 }))
export type PublicAddress = z.infer<typeof PublicAddress>

/**
 * Serves as the reviver of `JSON.parse`, which calls it for inner values first, so objects at
 * every depth are rebuilt: `local_addrs` becomes `localAddrs`, and `default_route` within its
 * items `defaultRoute`. Only keys change; a value such as "timed_out" stays as it is.
 */
const withCamelKeys = (_: string, value: unknown): unknown =>
  typeof value === 'object' && value !== null && !Array.isArray(value)
    ? Object.fromEntries(
        Object.entries(value).map(([key, item]) => [
          key.replace(/_(\w)/g, (_, letter: string) => letter.toUpperCase()),
          item,
        ]),
      )
    : value

/** Reads an answer of the library. Fails with a `FormatError` that names the first thing wrong. */
export function readLinkAnswer<Schema extends z.ZodType>(schema: Schema, text: string): z.output<Schema> {
  let json: unknown
  try {
    json = JSON.parse(text, withCamelKeys)
  } catch {
    // The parser's own error is not passed on, as its message may quote the text.
    throw new FormatError('tarn-lumo-link gave text that is not JSON')
  }
  // Arrays and null are also of the type `object` and need their own checks. A fault at the top
  // level would have an empty path, from which `faultOf` could name no key.
  if (typeof json !== 'object' || json === null || Array.isArray(json))
    throw new FormatError('tarn-lumo-link gave JSON that is not an object')
  // `faultOf` words the message of each issue, and the first of them becomes the error's text.
  const { data, error } = schema.safeParse(json, { error: faultOf })
  if (error) throw new FormatError(error.issues[0]?.message)
  return data
}

/**
 * Both number names are needed: zod expects `number` where it finds a text and `int` where it
 * finds a fraction such as 1.5.
 */
const kindNames: Record<string, string> = { int: 'an integer', number: 'an integer', object: 'an object' }

/**
 * Words one issue of zod by the last step of its path. The order of the checks counts: a missing
 * key and a null would otherwise be told as a wrong type.
 */
function faultOf(issue: z.core.$ZodRawIssue): string {
  const path = issue.path ?? []
  const last = path.at(-1)
  const kind = issue.code === 'invalid_type' ? issue.expected : 'string'
  // A number at the end of the path is an index in an array, so the name is one step before it:
  // `paths`, `pathAtMs`, 0 gives "an item of path_at_ms is not an integer".
  if (typeof last === 'number')
    return `an item of ${snakeCaseOf(String(path.at(-2)))} is not ${kindNames[kind] ?? `a ${kind}`}`
  const key = snakeCaseOf(String(last))
  // When no branch of a union fits, the input is the whole object and not the value of its key.
  // For `{ kind: 'odd' }` the value is looked up under `kind`, which gives "kind has the unknown
  // value odd".
  const value = issue.code === 'invalid_union' ? (issue.input as JsonObject)[String(last)] : issue.input
  if (value === undefined) return `the JSON object has no ${key}`
  if (value === null) return `${key} is null`
  if (issue.code !== 'invalid_type' && typeof value === 'string')
    return `${key} has the unknown value ${value}`
  return `${key} is not of the type ${kind}`
}
