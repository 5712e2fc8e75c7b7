import { clock } from '#common/clock.ts'
import type { Double } from '#common/double.ts'
import { isDouble, isWholeNumber, parseTypedJson, typedJsonText } from '#common/typed_json.ts'

type Single = number | Double | boolean | string | Date
/** A number counts as a whole one where it has no fraction; what is always a floating-point one is a `Double`. */
export type AnalyticsProperty = Single | readonly Single[] | { readonly [key: string]: unknown } | undefined
export type AnalyticsProperties = Record<string, AnalyticsProperty>

export class InvalidAnalyticsPropertyValueType extends TypeError {
  override name = 'InvalidAnalyticsPropertyValueType'
}

export interface AnalyticsEventOptions {
  eventId?: number
  properties?: AnalyticsProperties
  timestamp?: Date
  userIds?: readonly string[]
}

/** What the application reports about its use. Kinds of events are subclasses that build their properties. */
export class AnalyticsEvent {
  readonly type: string
  readonly timestamp: Date
  readonly userIds: string[]
  /** The number of its row once it is stored. */
  eventId: number | undefined
  readonly #properties: AnalyticsProperties

  constructor(type: string, { eventId, properties, timestamp, userIds = [] }: AnalyticsEventOptions = {}) {
    this.type = type
    this.eventId = eventId
    this.timestamp = timestamp ?? new Date(clock.now())
    this.userIds = [...userIds]
    this.#properties = { ...properties }
  }

  /** A copy. */
  get properties(): AnalyticsProperties {
    return { ...this.#properties }
  }

  setUserIds(userIds: readonly string[]): void {
    this.userIds.push(...userIds)
  }

  /** Adds what the event doesn't say itself. */
  setAdditionalProperties(properties: AnalyticsProperties): void {
    for (const [key, value] of Object.entries(properties))
      if (!Object.hasOwn(this.#properties, key)) this.#properties[key] = value
  }

  /** What is sent: each property's key tells its kind. Fails for a value that has none. */
  toJson(): Record<string, unknown> {
    const properties: Record<string, unknown> = {}
    for (const [key, value] of Object.entries(this.#properties)) {
      if (value === undefined || value === null || (Array.isArray(value) && value.length === 0)) continue
      properties[`${key}:${kindOf(key, value)}`] = sentValue(value)
    }
    return { user_ids: this.userIds, timestamp: this.timestamp.toISOString(), type: this.type, properties }
  }

  /** How the event reads in the log. */
  toString(): string {
    const { userIds, timestamp, type, properties } = this
    return `[Event :: ${JSON.stringify({ user_ids: userIds, timestamp, type, properties }, undefined, 2)}]`
  }
}

const kinds: [kind: string, test: (value: unknown) => boolean][] = [
  ['INTEGER', isWholeNumber],
  ['FLOAT', isDouble],
  ['TIMESTAMP', value => value instanceof Date],
  ['BOOLEAN', value => typeof value === 'boolean'],
  ['STRING', value => typeof value === 'string'],
]

const isRecord = (value: unknown): value is object =>
  typeof value === 'object' && [Object.prototype, null].includes(Object.getPrototypeOf(value))

function kindOf(key: string, value: unknown): string {
  const kind = Array.isArray(value)
    ? kinds.find(([, test]) => value.every(test))?.[0].concat('_REPEATED')
    : (kinds.find(([, test]) => test(value))?.[0] ?? (isRecord(value) ? 'STRING' : undefined))
  if (kind) return kind
  const name = typeof value === 'object' ? value?.constructor.name : typeof value
  throw new InvalidAnalyticsPropertyValueType(`Invalid type ${name} for key ${key}`)
}

function sentValue(value: unknown): unknown {
  if (value instanceof Date) return value.toISOString()
  if (Array.isArray(value)) return value.map(sentValue)
  return isRecord(value) ? typedJsonText(value) : value
}

const dateText = /^\d{4}-\d\d-\d\d[T ]\d\d:\d\d(:\d\d([.,]\d+)?)?(Z|[+-]\d\d:?\d\d)?$/

/** Reads stored properties; a text that is a point in time comes back as one. */
export function readStoredJson(text: string): unknown {
  return parseTypedJson(text, (_, value) => {
    if (typeof value !== 'string' || value.length <= 18 || !dateText.test(value)) return value
    const date = new Date(value.replace(',', '.'))
    return Number.isNaN(date.getTime()) ? value : date
  })
}

/** The build that sends an event which travels without the super properties. */
export interface AnalyticsV2Build {
  readonly displayVersion: string
  readonly machineVersion: number
  readonly branch: string
  readonly platform: string
}

export function analyticsV2Event(
  build: AnalyticsV2Build,
  timestamp: Date,
  properties: AnalyticsProperties,
): AnalyticsEvent {
  return new AnalyticsEvent('tarnmobile.connection.tarn_lumo_link_probe', {
    timestamp,
    properties: {
      ...properties,
      analytics_version: 1,
      schema_version: 1,
      surface: 'lumo',
      client_timestamp: timestamp,
      app_version: build.displayVersion,
      app_build: build.machineVersion,
      app_channel: build.branch,
      device_platform: build.platform,
    },
  })
}

export function roundDownToHour(date: Date): Date {
  return new Date(new Date(date).setUTCMinutes(0, 0, 0))
}
