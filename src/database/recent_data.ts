/*
 * Turns recents from the server into records and finds or removes them by id. `fromRecent` copies
 * out the few values that the store indexes and keeps the whole JSON beside them, so details that
 * have no column remain available. `dbRecent` carries that JSON as text. The copies aren't renewed
 * when `recent` changes, so a changed recent should be converted afresh.
 */
import { timeFrom } from '#common/iso_time.ts'
import { fromJsonText, type JsonObject, jsonObject } from '#common/json_records.ts'
import type { Box } from '#platform/object_store/box.ts'
import {
  entity,
  fill,
  type Given,
  hashIndex,
  integer,
  naturalKey,
  optional,
  text,
  valueIndex,
} from './entity.ts'

/** What is read of a recent's JSON here. */
export interface RecentJson extends JsonObject {
  recentId: string
  /** ISO 8601. */
  time: string
  type: string
  /**
   * May be absent or null; `fromRecent` makes undefined of both.
   */
  profileId?: string | null
}

export class RecentNotFound extends Error {
  override name = 'RecentNotFound'

  constructor(recentId: string) {
    super(`Recent with id ${recentId} not found`)
  }
}

/** Something recently played, searched for or added, as the server last reported it. */
export class RecentData {
  id = 0
  recentId = ''
  profileId: string | undefined
  type = ''
  /** When it happened: milliseconds since 1970. */
  time = 0
  /** The whole record in its JSON form. */
  recent: JsonObject | undefined

  constructor(fields?: Given<RecentData, 'recentId' | 'type' | 'time'>) {
    fill(this, fields)
  }

  static fromRecent(recent: RecentJson): RecentData {
    const time = timeFrom(recent.time)
    // An unreadable time shows up as NaN, which would have no place in the order of the indexed
    // `time`. Throwing here keeps such a record from being made.
    if (Number.isNaN(time)) throw new RangeError(`${recent.time} is no time`)
    const { recentId, type, profileId } = recent
    // Only the copy of the profile id is normalised: a null stays null within `recent`.
    return new RecentData({ recentId, type, profileId: profileId ?? undefined, time, recent })
  }

  static fromRecentId(recentId: string, box: Box<RecentData>): RecentData {
    // Throws on a miss, whereas `removeRecent` takes one in its stride.
    const stored = box.query({ recentId }).findFirst()
    if (!stored) throw new RecentNotFound(recentId)
    return stored
  }

  /** Does nothing when it isn't there. */
  static removeRecent(recentId: string, box: Box<RecentData>): void {
    box.query({ recentId }).remove()
  }

  get dbRecent(): string | undefined {
    return this.recent && JSON.stringify(this.recent)
  }
  set dbRecent(text: string | undefined) {
    // Accepts any JSON object, so the properties of `RecentJson` aren't checked again on loading.
    this.recent = text === undefined ? undefined : fromJsonText(jsonObject, text)
  }
}

export const recentEntity = entity(import.meta.url, RecentData, 33, '8429248123826481797', [
  integer('id', 1, '8314146720450482026'),
  text('recentId', 2, '207890454789431123', naturalKey(44, '4487451615272940047')),
  integer('time', 5, '4668603882926873522', valueIndex(47, '3238656025720142680')),
  text('dbRecent', 6, '4188812184391319685', optional),
  text('type', 7, '3415201888888493728', hashIndex(48, '5439064937855500288')),
  text('profileId', 8, '6166468090186213332', hashIndex(49, '6480271499918074402'), optional),
])
