import { fromJsonText, type JsonObject, jsonObject } from '#common/json_records.ts'
import {
  boolean,
  date,
  entity,
  fill,
  type Given,
  integer,
  naturalKey,
  optional,
  queried,
  queriedForPresence,
  queriedOften,
  text,
} from './entity.ts'

/** What the phone knows of one library object. */
export class CoreObjectState {
  id = 0
  objectId = ''
  /** The server has newer metadata. */
  needsUpdate = false
  persist = false
  /** The object's last metadata record. */
  metadata: JsonObject | undefined
  /** When the server last answered that it has no such object. */
  notFoundTimestamp: Date | undefined
  /** For a track: its album. */
  trackAlbumId: string | undefined
  /** The last data migration that the object went through. */
  version: number | undefined

  constructor(fields?: Given<CoreObjectState, 'objectId'>) {
    fill(this, fields)
  }

  get dbMetadata(): string | undefined {
    return this.metadata && JSON.stringify(this.metadata)
  }
  set dbMetadata(text: string | undefined) {
    this.metadata = text === undefined ? undefined : fromJsonText(jsonObject, text)
  }
}

export const coreObjectStateEntity = entity(import.meta.url, CoreObjectState, 29, '4704910094619472998', [
  integer('id', 1, '5954676679766073816'),
  text('objectId', 2, '870663601300997833', naturalKey(38, '3093220722558430362')),
  boolean('needsUpdate', 3, '2891002598203051218', queried),
  boolean('persist', 4, '7823545480301425897'),
  text('dbMetadata', 8, '2463413264271178948', optional, queriedForPresence),
  date('notFoundTimestamp', 9, '1441807344920378823', optional, queried),
  text('trackAlbumId', 10, '8881411622045815137', optional, queriedOften),
  integer('version', 11, '6805705481868264127', optional),
])
