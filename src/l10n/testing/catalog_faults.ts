import { readFileSync } from 'node:fs'
import { assetPath } from '#assets/asset.ts'
import {
  argumentNames,
  type CatalogFile,
  catalogPath,
  type MessageFunction,
  messageMaker,
} from '../catalog.ts'
import { type Piece, readText } from '../message_text.ts'
import { englishMessages } from '../messages_en.ts'
import type { PluralForms } from '../plural.ts'

/** They are read in English everywhere. */
const onlyEnglish = [
  ...['rate', 'rateLumo', 'sendLogsToSupport', 'yourLogsWereSentToSupport'],
  ...['yourLogsCouldNotBeSent', 'yourLogsCouldNotBeSentTryAgain'],
]

/** The terms for which every language has one word of its own, with what is meant by them. */
const glossary: Readonly<Record<string, string>> = JSON.parse(
  readFileSync(assetPath('assets/l10n/glossary.json'), 'utf8'),
)

/** What is wrong with a language's file, a line for each fault. */
export function catalogFaults(localeName: string, path = catalogPath(localeName)): string[] {
  const source = readFileSync(path, 'utf8')
  const file: CatalogFile = JSON.parse(source)
  const written = Array.from(source.matchAll(/^ {4}"(\w+)":/gm), ([, key]) => key!)
  return [
    ...unlike('glossary', Object.keys(glossary), Object.keys(file.glossary ?? {})),
    ...unlike(
      'texts',
      Object.keys(englishMessages).filter(key => !onlyEnglish.includes(key)),
      Object.keys(file.texts ?? {}),
    ),
    ...written
      .filter((key, index) => Object.hasOwn(file.texts, key) && written.indexOf(key) < index)
      .map(key => `${key}: stands there twice`),
    ...Object.entries(file.texts ?? {}).flatMap(([key, text]) =>
      Object.hasOwn(englishMessages, key)
        ? textFaults(localeName, key, text).map(fault => `${key}: ${fault}`)
        : [],
    ),
  ]
}

function unlike(part: string, wanted: readonly string[], present: readonly string[]): string[] {
  return [
    ...wanted.filter(key => !present.includes(key)).map(key => `${key}: is missing in "${part}"`),
    ...present.filter(key => !wanted.includes(key)).map(key => `${key}: is unknown in "${part}"`),
  ]
}

function textFaults(localeName: string, key: string, text: string): string[] {
  const names = argumentNames(key)
  try {
    const pieces = readText(text)
    const strange = namesIn(pieces).filter(name => !names.includes(name))
    if (strange.length > 0)
      return [`has no argument ${strange.join(', ')}, but ${names.join(', ') || 'none'}`]
    const missing = missingForms(localeName, pieces)
    if (missing.length > 0) return [`lacks the plural form ${missing.join(', ')}`]
  } catch (error) {
    return [(error as Error).message]
  }
  const english = englishMessages[key as keyof typeof englishMessages] as string | MessageFunction
  const fault = samples(names).map(args => difference(english, messageMaker(localeName)(key, text), args))
  return [...new Set(fault.filter(line => line !== undefined))].slice(0, 1)
}

const namesIn = (pieces: readonly Piece[]): string[] =>
  pieces.flatMap(piece =>
    typeof piece === 'string' ? [] : [piece.name, ...Object.values(piece.forms ?? {}).flatMap(namesIn)],
  )

/** The forms that whole counts ask for. `other` is always there, and may stand for `many` where only fractions use it. */
function neededForms(localeName: string): (keyof PluralForms)[] {
  const rules = new Intl.PluralRules(localeName.replaceAll('_', '-'))
  const used = new Set(Array.from({ length: 1000 }, (_, count) => rules.select(count)))
  used.delete('zero')
  if (!used.has('other')) used.delete('many')
  return [...used.add('other')]
}

function missingForms(localeName: string, pieces: readonly Piece[]): string[] {
  return pieces.flatMap(piece => {
    if (typeof piece === 'string' || !piece.forms) return []
    const { forms } = piece
    return [
      ...neededForms(localeName).filter(name => forms[name] === undefined),
      ...Object.values(forms).flatMap(form => missingForms(localeName, form)),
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

function difference(english: string | MessageFunction, translated: string | MessageFunction, args: number[]) {
  const [wanted, given] = [english, translated].map(entry =>
    typeof entry === 'function' ? entry(...args) : entry,
  ) as [string, string]
  const shown = (text: string) => args.filter(value => value !== 0 && text.includes(String(value))).join(', ')
  const blanks = (text: string) => JSON.stringify([/^\s*/, /\s*$/].map(end => end.exec(text)![0]))
  const counts = args.length > 0 ? ` for ${args.join(', ')}` : ''
  if ((wanted === '') !== (given === '')) return `must be ${wanted ? 'a text' : 'empty'}${counts}`
  if (shown(wanted) !== shown(given))
    return `shows ${shown(given) || 'no argument'}${counts}, not ${shown(wanted)}`
  if (blanks(wanted) !== blanks(given)) return `begins and ends with ${blanks(given)}, not ${blanks(wanted)}`
  return undefined
}
