export interface LrcLine {
  /** When it begins, in milliseconds. */
  readonly time: number
  readonly text: string
}

/** Minutes, seconds and a fraction, with blanks around the signs or in place of them. */
const timeStamp = /^(\d{1,4}) ?[: ] ?(\d{1,4}) ?[. ] ?(\d*)$/

/** None for what isn't a time, such as the name of an artist. */
function timeOf(tag: string): number | undefined {
  const [, minutes, seconds, fraction] = timeStamp.exec(tag.trim().replaceAll(/\s+/g, ' ')) ?? []
  if (minutes === undefined || Number(minutes) > 59 || Number(seconds) > 59) return undefined
  const milliseconds = Number(`${fraction}000`.slice(0, 3))
  return (Number(minutes) * 60 + Number(seconds)) * 1000 + milliseconds
}

/** The lines of a text in the LRC format: `[01:02.50]And the river runs`. Others are left out. */
export function parseLrcLines(lrcText: string): LrcLine[] {
  return lrcText.split('\n').flatMap(line => {
    const end = line.indexOf(']')
    const tag = line.slice(0, Math.max(0, end)).trim()
    const time = tag.startsWith('[') ? timeOf(tag.slice(1)) : undefined
    return time === undefined ? [] : { time, text: line.slice(end + 1) }
  })
}

/** Which line is sung then; -1 before the first. During a pause, an empty line, it is the one before. */
export const lineAt = (lines: readonly LrcLine[], position: number): number =>
  lines.findLastIndex(({ time, text }) => time <= position && text.trim() !== '')
