import { readdir } from 'node:fs/promises'
import { basename, join } from 'node:path'

const prefix = 'lumo_log.'

/** Of one day there may be several files, numbered from 0. */
export interface LogFileName {
  /** In local time: "2026-01-31". */
  readonly day: string
  readonly sequence: number
}

export const logFileNameOf = ({ day, sequence }: LogFileName): string =>
  `${prefix}${day}.${String(sequence).padStart(3, '0')}.txt`

/** None for a file that was named otherwise. */
export function parseLogFileName(name: string): LogFileName | undefined {
  const [, day, sequence] = /^lumo_log\.(.*)\.(\d+)\.txt$/.exec(name) ?? []
  return day === undefined ? undefined : { day, sequence: Number(sequence) }
}

const compareTexts = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0)

function compareByDayThenSequence(a: string, b: string): number {
  const [nameA, nameB] = [parseLogFileName(basename(a)), parseLogFileName(basename(b))]
  if (nameA && nameB) return compareTexts(nameA.day, nameB.day) || nameA.sequence - nameB.sequence
  return nameA ? 1 : nameB ? -1 : compareTexts(a, b)
}

/** The paths of all log files, the oldest first; before them those whose names tell no day. */
export async function sortedLogFiles(directory: string): Promise<string[]> {
  const entries = await readdir(directory, { withFileTypes: true }).catch(error => {
    if (error.code === 'ENOENT') return []
    throw error
  })
  return entries
    .filter(entry => entry.isFile() && entry.name.startsWith(prefix))
    .map(entry => join(directory, entry.name))
    .sort(compareByDayThenSequence)
}
