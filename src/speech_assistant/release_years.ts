const decade = String.raw`(?:(?<decadeDigits>(?:19|20)?\d0)s|(?<decadeWord>fifties|sixties|seventies|eighties|nineties))`
/** "eighties rock", which only means this where a genre was heard. */
const leadingDecade = new RegExp(String.raw`^(?:the\s+)?${decade}(?:\s+(?<rest>.+))?$`, 'i')
/** "songs from the sixties", "jazz before 1990". */
const years = new RegExp(
  String.raw`\s+(?:from\s+(?:(?<bound>before|after)\s+)?|(?<bareBound>before|after)\s+)(?:the\s+)?(?:(?<year>(?:19|20)\d{2})|${decade})\s*$`,
  'i',
)
/** What is left of such words where the assistant has taken the years out itself. */
const danglingWords = /\s+(?:from(?:\s+(?:before|after))?|before|after|in)(?:\s+the)?$/i

const decadeWords = ['fifties', 'sixties', 'seventies', 'eighties', 'nineties']

/** Both inclusive; open where there is none. */
export class ReleaseYears {
  readonly first: number | undefined
  readonly last: number | undefined

  constructor(first: number | undefined, last: number | undefined) {
    this.first = first
    this.last = last
  }

  static ofDates({ startDate, endDate }: { startDate?: string | undefined; endDate?: string | undefined }) {
    const [first, last] = [releaseYearOf(startDate), releaseYearOf(endDate)]
    return first === undefined && last === undefined ? undefined : new ReleaseYears(first, last)
  }

  has(year: number): boolean {
    return year >= (this.first ?? year) && year <= (this.last ?? year)
  }

  toString(): string {
    return `ReleaseYears(${this.first ?? ''}–${this.last ?? ''})`
  }
}

/** The year of a date that begins with it. */
export function releaseYearOf(date: string | undefined): number | undefined {
  const year = /^\d{4}/.exec(date ?? '')?.[0]
  return year === undefined ? undefined : Number(year)
}

type Groups = Record<string, string | undefined>

function decadeOf({ decadeDigits, decadeWord }: Groups): number {
  if (decadeDigits === undefined) return 1950 + 10 * decadeWords.indexOf(decadeWord!.toLowerCase())
  const number = Number(decadeDigits)
  return number >= 100 ? number : number + (number >= 20 ? 1900 : 2000)
}

function yearsOf(groups: Groups): ReleaseYears {
  const first = groups['year'] === undefined ? decadeOf(groups) : Number(groups['year'])
  const last = groups['year'] === undefined ? first + 9 : first
  const bound = (groups['bound'] ?? groups['bareBound'])?.toLowerCase()
  if (bound === 'before') return new ReleaseYears(undefined, first - 1)
  return bound === 'after' ? new ReleaseYears(last + 1, undefined) : new ReleaseYears(first, last)
}

/** Takes the years out of a name, if there are any. */
export function nameWithReleaseYears(
  name: string,
  hasGenre: boolean,
): { name: string; years: ReleaseYears } | undefined {
  const leading = hasGenre && leadingDecade.exec(name)?.groups
  if (leading) {
    const first = decadeOf(leading)
    return { name: leading['rest']?.trim() ?? '', years: new ReleaseYears(first, first + 9) }
  }
  const found = years.exec(name)
  const rest = name.slice(0, found?.index).trim()
  return found && rest ? { name: rest, years: yearsOf(found.groups!) } : undefined
}

export const withoutDanglingWords = (name: string): string => name.replace(danglingWords, '').trim()
