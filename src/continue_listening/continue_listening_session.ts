import * as z from 'zod'
import { timeFrom } from '#common/iso_time.ts'
import { listOf, orElse, orNone, renamed, toJson, wholeNumber } from '#common/json_records.ts'
import { TarnRadioType } from '#src/preferences/radio_session_records.ts'
import { loopModes } from '#src/transport/queue/play_queue_state.ts'

// What isn't needed to go on with a session is read leniently: other versions may write it in another way.

const maybe = <Schema extends z.ZodType>(schema: Schema) => orNone(schema.optional().catch(undefined))

const fitting =
  (item: z.ZodType) =>
  (list: readonly unknown[]): never =>
    list.filter(each => item.safeParse(each).success) as never

const texts = z.codec(z.array(z.unknown()).catch([]), z.array(z.string()), {
  decode: fitting(z.string()),
  encode: list => list,
})

/** Equal points in time give equal texts, to the microsecond, which dates don't know. */
function utcTextOf(text: string): string | undefined {
  const milliseconds = timeFrom(text)
  if (Number.isNaN(milliseconds)) return undefined
  const [, digits = ''] = /[.,]\d{3}(\d{1,3})/.exec(text) ?? []
  const microseconds = digits.padEnd(3, '0')
  const utc = new Date(milliseconds).toISOString()
  return microseconds === '000' ? utc : utc.replace('Z', `${microseconds}Z`)
}

const time = z.codec(z.string(), z.string(), {
  decode: (text, context) => {
    const utc = utcTextOf(text)
    if (utc !== undefined) return utc
    context.issues.push({ code: 'custom', message: 'Not a time', input: text })
    return z.NEVER
  },
  encode: text => text,
})

/** An icon of a zone: one that the server has, or a drawing that came along. */
export type ContinueZoneIcon =
  | { readonly imageKey: string; readonly svg?: undefined }
  | { readonly svg: string; readonly imageKey?: undefined }
const ContinueZoneIcon: z.ZodType<ContinueZoneIcon> = z.union([
  z.object({ svg: z.string() }),
  z.object({ imageKey: z.string() }),
])

const ContinueListeningRadioSeed = z.object({ type: TarnRadioType, objectId: z.string() })
export type ContinueListeningRadioSeed = z.infer<typeof ContinueListeningRadioSeed>

const ContinueListeningArtist = z.object({ name: z.string(), imageKey: maybe(z.string()) })
export type ContinueListeningArtist = z.infer<typeof ContinueListeningArtist>

const ContinueListeningLine = z
  .object({
    form: renamed({
      withNames: 'with',
      withNamesAndMore: 'withMore',
      namesAndMore: 'andMore',
      radio: 'radio',
    }),
    names: texts,
  })
  .refine(({ names }) => names.length > 0)

const Fields = z.object({
  zoneId: z.string(),
  zoneName: z.string(),
  state: z.enum(['playing', 'paused']),
  kind: z.enum(['tracks', 'radio']),
  trackIds: texts,
  /** Of the current track. */
  index: z.int().min(0),
  /** Where in the current track. */
  seekSeconds: wholeNumber,
  title: orNone(z.string()),
  subtitle: orElse(z.string(), () => ''),
  imageKeys: texts,
  /** Of radio sessions only. */
  radioSeed: maybe(ContinueListeningRadioSeed),
  /** ISO 8601 in UTC, perhaps with microseconds, like the next. */
  updatedAt: time,
  startedAt: maybe(time),
  /** When all tracks are from one album. */
  albumId: orNone(z.string()),
  artists: z.codec(listOf(z.unknown()), z.array(ContinueListeningArtist), {
    decode: fitting(ContinueListeningArtist),
    encode: list => list,
  }),
  lineArtists: texts,
  /** Whom a radio is about. */
  radioArtist: maybe(z.string()),
  /** How the line about the music is formed; older servers don't say. */
  line: maybe(ContinueListeningLine),
  /** Tracks of the album before the current one. */
  playedCount: orElse(wholeNumber, () => 0),
  shuffle: z.boolean().catch(false),
  loop: z.enum(loopModes).catch('off'),
  standsFor: z.enum(['album', 'radio', 'queue']).catch('queue'),
  zoneIcon: ContinueZoneIcon.optional().catch(undefined),
})

/** What a zone has last played, so that it can go on in another place. */
export type ContinueListeningSession = Omit<z.infer<typeof Fields>, 'kind'>

const kindOf = ({ radioSeed }: Pick<ContinueListeningSession, 'radioSeed'>) =>
  radioSeed ? 'radio' : 'tracks'
const Session = Fields.refine(session => session.kind === kindOf(session))

/** None when it couldn't be continued. */
export function sessionFromJson(json: unknown): ContinueListeningSession | undefined {
  const { kind, ...session } = Session.safeParse(json).data ?? {}
  return kind && (session as ContinueListeningSession)
}

export const sessionToJson = (session: ContinueListeningSession) =>
  toJson(Fields, { ...session, kind: kindOf(session) })

/** With the zone it names a session. */
export const startOf = ({ startedAt, updatedAt }: ContinueListeningSession): string => startedAt ?? updatedAt

export const remainingTrackIds = ({ trackIds, index }: ContinueListeningSession): readonly string[] =>
  trackIds.slice(index)

/** From 0 to 1; none for what has no end. */
export function progressOf(session: ContinueListeningSession): number | undefined {
  const { standsFor, playedCount } = session
  const total = playedCount + remainingTrackIds(session).length
  return standsFor === 'radio' || total === 0 ? undefined : playedCount / total
}

/** What a phone is called as a zone. */
export const lumoZoneIdOf = (zoneId: string | undefined): string =>
  zoneId === undefined ? 'lumo' : `lumo:${zoneId}`

/** Whether a phone played it, this one or another. */
export const isFromLumo = ({ zoneId }: ContinueListeningSession): boolean =>
  zoneId === 'lumo' || zoneId.startsWith('lumo:')

/** Whether `session` is still the same listening as `earlier`. */
export function carriesOn(session: ContinueListeningSession, earlier: ContinueListeningSession): boolean {
  const { zoneId, startedAt, radioSeed } = session
  if (zoneId !== earlier.zoneId) return false
  if (startedAt && earlier.startedAt && startedAt !== earlier.startedAt) return false
  if (radioSeed || earlier.radioSeed) {
    const { type, objectId } = earlier.radioSeed ?? {}
    return radioSeed?.type === type && radioSeed?.objectId === objectId
  }
  const [next] = remainingTrackIds(session)
  return next !== undefined && remainingTrackIds(earlier).includes(next)
}
