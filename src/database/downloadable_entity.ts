/*
 * Records which album or playlist is wanted, which tracks belong to it and how far its download
 * has come. The store fills an empty object field by field, while application code passes the
 * needed fields to the constructor. `toJson` and `fromJson` use one schema, which reads the same
 * `db` accessors as the store and leaves out the store's `id`.
 */
import * as z from 'zod'
import { type JsonObject, orElse, orNone, toJson } from '#common/json_records.ts'
import { utcNow } from '#common/utc_time.ts'
import {
  type DownloadQualityLevel,
  parseDownloadQualityLevel,
} from '#src/records/downloads/download_quality_level.ts'
import { DownloadStatus } from '#src/records/downloads/download_status.ts'
import { ObjectType } from '#src/records/object_id.ts'
import {
  entity,
  fill,
  type Given,
  hashIndex,
  integer,
  naturalKey,
  optional,
  queried,
  text,
  texts,
} from './entity.ts'

/**
 * A record without its ids, type, status or quality text is refused. `dbStatus` may be any string
 * here; an unknown one fails only when `status` is read.
 */
const Json = z.object({
  objectId: z.string(),
  objectType: ObjectType,
  requestedTrackIds: z.array(z.string()),
  requestedAt: orElse(z.string(), utcNow),
  completedAt: orNone(z.string()),
  requestContext: orNone(z.string()),
  dbStatus: z.string(),
  dbDesiredDownloadQualityLevel: z.string(),
})

/** An album or playlist that is to be on the phone. */
export class DownloadableEntity {
  id = 0
  objectId = ''
  /**
   * Has no default, so it is undefined in an object made without arguments until the store fills
   * it.
   */
  objectType!: ObjectType
  requestedAt = ''
  requestedTrackIds: string[] = []
  /** The name of a `DownloadStatus`. */
  dbStatus!: string
  desiredDownloadQualityLevel: DownloadQualityLevel | undefined
  completedAt: string | undefined
  /** "manual" or "smart". */
  requestContext: string | undefined

  constructor(fields?: Given<DownloadableEntity, 'objectId' | 'objectType' | 'dbStatus'>) {
    // Must come before `fill`, so that a given time wins over the present one. An object made for
    // the store to fill skips this.
    if (fields) this.requestedAt = utcNow()
    fill(this, fields)
  }

  /** Fails for a record that an unknown version has stored. */
  get status(): DownloadStatus {
    return DownloadStatus.parse(this.dbStatus)
  }
  set status(status: DownloadStatus) {
    this.dbStatus = status
  }

  /** What outlasts a logout. */
  toJson(): JsonObject {
    return toJson(Json, this)
  }

  static fromJson(json: unknown): DownloadableEntity {
    // The result has `id` 0 whatever the JSON says, since the schema drops unknown keys. The
    // natural key on `objectId` makes a put replace an existing record of the same item.
    return new DownloadableEntity(Json.parse(json))
  }

  get dbDesiredDownloadQualityLevel(): string {
    // The column is not optional, so the absence of a level needs a text of its own.
    return this.desiredDownloadQualityLevel ?? ''
  }
  set dbDesiredDownloadQualityLevel(name: string) {
    this.desiredDownloadQualityLevel = parseDownloadQualityLevel(name)
  }
}

export const downloadableEntity = entity(import.meta.url, DownloadableEntity, 35, '3835712528301231475', [
  integer('id', 1, '5485133457884013225'),
  text('objectId', 2, '3779431231218733833', naturalKey(51, '3273157487418517382')),
  text('objectType', 3, '4640479530792973213', hashIndex(77, '2787424355034306243')),
  text('requestedAt', 4, '2122523445171225957', hashIndex(78, '4632950707719296444')),
  texts('requestedTrackIds', 5, '5944670352660706684'),
  text('dbStatus', 6, '6582192149821601541', hashIndex(75, '8331822059241555377')),
  text('dbDesiredDownloadQualityLevel', 7, '2271531746688476340'),
  text('completedAt', 8, '2958649563717539834', optional),
  text('requestContext', 9, '8056413419560115516', optional, queried),
])
