/*
 * Turns a report's two typed fields into optional text columns and back. The store works with
 * `dbPayload` and `dbType`, while callers set `payload` and `type`; the accessors convert between
 * them.
 */
import * as z from 'zod'
import { fromJsonText, type JsonObject, jsonObject, orNone } from '#common/json_records.ts'
import { entity, fill, type Given, integer, optional, text } from './entity.ts'

export const ReportType = z.enum(['bug', 'performance'])
export type ReportType = z.infer<typeof ReportType>

/** A report that waits to be sent. */
export class BugReportEntity {
  id = 0
  payload: JsonObject | undefined
  type: ReportType | undefined

  constructor(fields?: Given<BugReportEntity, 'payload' | 'type'>) {
    fill(this, fields)
  }

  get dbPayload(): string | undefined {
    return this.payload && JSON.stringify(this.payload)
  }
  set dbPayload(text: string | undefined) {
    if (text !== undefined) this.payload = fromJsonText(orNone(jsonObject), text)
  }

  get dbType(): string | undefined {
    return this.type
  }
  set dbType(name: string | undefined) {
    // `safeParse` doesn't throw: a stored name outside the enum, say "crash", has no `data`, so
    // the type becomes undefined and the row can still be read.
    if (name !== undefined) this.type = ReportType.safeParse(name).data
  }
}

export const bugReportEntity = entity(import.meta.url, BugReportEntity, 36, '2422484645781666779', [
  integer('id', 1, '4272487142402970692'),
  text('dbPayload', 2, '4837769938357779661', optional),
  text('dbType', 3, '698274599557197213', optional),
])
