import { clock } from '#common/clock.ts'
import { localDateText } from '#common/date_text.ts'
import { EnvConfig } from '#src/environment/env_config.ts'
import { hideSecrets } from '#src/logging/hide_secrets.ts'
import { type LogDay, recordsIn, timeOf } from './log_day.ts'

const monthAndDay = new Intl.DateTimeFormat('en-US', { month: 'short', day: 'numeric' })
const dayOf = (time: Date) => localDateText(time).slice(0, 10)
const clockTime = (time: Date) => localDateText(time).slice(11, 19)

/** "May 7". */
export function dayLabel({ key }: LogDay): string {
  const date = new Date(`${key}T00:00`)
  return Number.isNaN(date.getTime()) ? key || 'earlier' : monthAndDay.format(date)
}

export const countText = (count: number, word: string) => `${count} ${word}${count === 1 ? '' : 's'}`

/** As megabytes from one of them on. */
export const bytesText = (bytes: number): string =>
  bytes < 2 ** 20 ? `${(bytes / 2 ** 10).toFixed(1)} KB` : `${(bytes / 2 ** 20).toFixed(1)} MB`

/** In its two largest units: "3h 12m". The clock may have been set back meanwhile. */
function lengthText(milliseconds: number): string {
  if (milliseconds < 0) return 'unknown'
  const minutes = Math.floor(milliseconds / 60_000)
  const hours = Math.floor(minutes / 60)
  if (hours >= 24) return `${Math.floor(hours / 24)}d ${hours % 24}h`
  if (hours > 0) return `${hours}h ${minutes % 60}m`
  return minutes > 0 ? `${minutes}m` : `${Math.floor(milliseconds / 1000)}s`
}

/** When the first and the last of the records were written, as far as they tell. */
const spanOf = (records: readonly string[]) => ({
  from: timeOf(records.find(timeOf) ?? ''),
  to: timeOf(records.findLast(timeOf) ?? ''),
})

export function spanText(records: readonly string[]): string {
  const { from, to } = spanOf(records)
  if (!from || !to) return 'time range unknown'
  const end = dayOf(from) === dayOf(to) ? clockTime(to) : `${monthAndDay.format(to)} ${clockTime(to)}`
  const length = lengthText(to.getTime() - from.getTime())
  return `${monthAndDay.format(from)} ${clockTime(from)} → ${end} (${length})`
}

/** A day's files go on until the application writes the first line of the next day. */
export function runsPastMidnight({ key }: LogDay, records: readonly string[]): boolean {
  const end = spanOf(records).to
  return key !== '' && end !== undefined && dayOf(end) !== key
}

const mostFileNames = 6

/** A slice, to be pasted into a report: a head says where it comes from. */
export async function copiedLog(day: LogDay, slice: number): Promise<string> {
  const read = await day.readSlice(slice)
  const text = hideSecrets(read)
  const { from, to } = spanOf(recordsIn(read))
  const fileNames = day.fileNamesOf(slice)
  const others = fileNames.length - mostFileNames
  return [
    'LUMO LOG SLICE BEGIN',
    `timestamp: ${localDateText(new Date(clock.now()))}`,
    `appName: ${EnvConfig.appName}`,
    `displayVersion: ${EnvConfig.displayVersion}`,
    `branch: ${EnvConfig.branch}`,
    'platform: android',
    `day: ${dayLabel(day)}`,
    `filedUnder: ${day.key || 'earlier (no day in filename)'}`,
    `slice: ${slice + 1} of ${day.sliceCount}`,
    `range: ${from ? localDateText(from) : 'unknown'} → ${to ? localDateText(to) : 'unknown'}`,
    `bytes: ${Buffer.byteLength(text)}`,
    `dayBytes: ${day.totalBytes}`,
    `files: ${fileNames.slice(0, mostFileNames).join(', ')}${others > 0 ? ` (+${others} more)` : ''}`,
    '',
    text,
    '',
    'LUMO LOG SLICE END',
    '',
  ].join('\n')
}
