import { readFileSync } from 'node:fs'
import { assetPath } from '#assets/asset.ts'
import { argumentNames, type CatalogFile, catalogPath, type Entry, entryMaker } from '../catalog.ts'
import { type Piece, readText } from '../message_text.ts'
import { englishMessages } from '../messages_en.ts'

/** They are read in English where a language lacks them. New texts wait here for their translations. */
const onlyEnglish = [
  ...['rate', 'rateLumo', 'sendLogsToSupport', 'yourLogsWereSentToSupport'],
  ...['yourLogsCouldNotBeSent', 'yourLogsCouldNotBeSentTryAgain'],
]

/** The terms for which every language has one word of its own, with what is meant by them. */
const terms: Readonly<Record<string, string>> = JSON.parse(
  readFileSync(assetPath('assets/l10n/glossary.json'), 'utf8'),
)

/** What is wrong with a language's file, a line for each fault. */
export function catalogFaults(localeName: string, path = catalogPath(localeName)): string[] {
  const source = readFileSync(path, 'utf8')
  const { glossary = {}, texts = {} }: Partial<CatalogFile> = JSON.parse(source)
  const lines = Array.from(
    source.slice(source.indexOf('"texts"')).matchAll(/^ {4}"(\w+)":/gm),
    ([, key]) => key!,
  )
  const textFault = textChecker(localeName)
  const wantedTexts = Object.keys(englishMessages).filter(key => key in texts || !onlyEnglish.includes(key))
  return [
    ...unlike('glossary', Object.keys(terms), Object.keys(glossary)),
    ...unlike('texts', wantedTexts, Object.keys(texts)),
    ...wantedTexts
      .filter(key => lines.indexOf(key) < lines.lastIndexOf(key))
      .map(key => `${key}: stands there twice`),
    ...wantedTexts.flatMap(key => {
      const fault = texts[key] !== undefined && textFault(key, texts[key])
      return fault ? [`${key}: ${fault}`] : []
    }),
  ]
}

function unlike(part: string, wanted: readonly string[], present: readonly string[]): string[] {
  return [
    ...wanted.filter(key => !present.includes(key)).map(key => `${key}: is missing in "${part}"`),
    ...present.filter(key => !wanted.includes(key)).map(key => `${key}: is unknown in "${part}"`),
  ]
}

/** Says what is wrong with a text of a language, if anything is. */
export function textChecker(localeName: string): (key: string, text: string) => string | undefined {
  const entryOf = entryMaker(localeName)
  const needed = neededForms(localeName)
  return (key, text) => {
    const names = argumentNames(key)
    const english = englishMessages[key as keyof typeof englishMessages] as Entry
    try {
      const pieces = readText(text)
      const strange = namesIn(pieces).filter(name => !names.includes(name))
      if (strange.length > 0) return `has no argument ${strange[0]}, but ${names.join(', ') || 'none'}`
      const missing = missingForms(needed, pieces, isInflected(english))
      if (missing.length > 0) return `lacks the plural form ${missing[0]}`
    } catch (error) {
      return (error as Error).message
    }
    const translated = entryOf(key, text)
    for (const args of names.length > 0 ? samples(names) : [[]]) {
      const difference = differenceOf(english, translated, args)
      if (difference) return difference
    }
    return undefined
  }
}

const namesIn = (pieces: readonly Piece[]): string[] =>
  pieces.flatMap(piece =>
    typeof piece === 'string' ? [] : [piece.name, ...Object.values(piece.forms ?? {}).flatMap(namesIn)],
  )

const textOf = (entry: Entry, args: number[]) => (typeof entry === 'function' ? entry(...args) : entry)

/** Whether the text has other words for one than for many. */
function isInflected(english: Entry): boolean {
  const [one, many] = [1, 1003].map(count =>
    textOf(english, [count, count, count, count]).replaceAll(String(count), ''),
  )
  return one !== many
}

/** The forms that whole counts ask for. `other` is always there, and stands for `many` where only fractions use it. */
function neededForms(localeName: string): string[] {
  const rules = new Intl.PluralRules(localeName.replaceAll('_', '-'))
  const used = new Set<string>(Array.from({ length: 1000 }, (_, count) => rules.select(count)))
  used.delete('zero')
  if (!used.has('other')) used.delete('many')
  return [...used.add('other')]
}

/** Without inflection a text may still have one form for nothing and one for all else. */
function missingForms(needed: readonly string[], pieces: readonly Piece[], inflected: boolean): string[] {
  return pieces.flatMap(piece => {
    if (typeof piece === 'string' || !piece.forms) return []
    const given = Object.keys(piece.forms)
    const hasForms = inflected || given.some(name => name !== 'zero' && name !== 'other')
    return [
      ...(hasForms ? needed.filter(name => !given.includes(name)) : []),
      ...Object.values(piece.forms).flatMap(form => missingForms(needed, form, inflected)),
    ]
  })
}

/** Counts for every plural form, no argument's digits within another's; and each argument once as 0. */
function samples(names: readonly string[]): number[][] {
  const from = (first: number) => names.map((_, index) => first + 2000 * index)
  return [
    ...Array.from({ length: 31 }, (_, more) => from(1000 + more)),
    ...names.map((_, zero) => from(1003).map((value, index) => (index === zero ? 0 : value))),
  ]
}

function differenceOf(english: Entry, translated: Entry, args: number[]): string | undefined {
  const [wanted, given] = [textOf(english, args), textOf(translated, args)]
  const shown = (text: string) =>
    args.filter(value => value !== 0 && text.includes(String(value))).join(', ') || 'none'
  const blanks = (text: string) => JSON.stringify([/^\s*/, /\s*$/].map(end => end.exec(text)![0]))
  const situation = args.length > 0 ? ` with the arguments ${args.join(', ')}` : ''
  if ((wanted === '') !== (given === '')) return `must ${wanted ? 'not ' : ''}be empty${situation}`
  if (shown(wanted) !== shown(given)) return `shows ${shown(given)}, not ${shown(wanted)},${situation}`
  if (blanks(wanted) !== blanks(given)) return `begins and ends with ${blanks(given)}, not ${blanks(wanted)}`
  return undefined
}
