import { existsSync, readFileSync } from 'node:fs'
import { assetPath } from '#assets/asset.ts'
import { type Piece, readText } from './message_text.ts'
import { englishMessages } from './messages_en.ts'
import { type Plural, pluralOf } from './plural.ts'
import { setApart } from './set_apart.ts'

/** What a catalog holds: any of the English entries, each with the same arguments. */
export type Messages = Partial<typeof englishMessages>

/** As translators write it: their words for the terms of the application, and its texts by their keys. */
export interface CatalogFile {
  glossary: Readonly<Record<string, string>>
  texts: Readonly<Record<string, string>>
}

type Value = string | number

export const catalogPath = (localeName: string): string => assetPath(`assets/l10n/${localeName}.json`)

/** The names of a text's arguments in their order, as the English entry declares them. */
export function argumentNames(key: string): string[] {
  const entry: unknown = englishMessages[key as keyof typeof englishMessages]
  if (typeof entry !== 'function') return []
  const [, declared = ''] = /^\(?([^)=]*)/.exec(entry.toString())!
  return declared.split(',').map(name => name.trim())
}

const runsRightToLeft = (localeName: string) => /^(ar|he)(_|$)/.test(localeName)

/** Makes entries of a language's texts, which take the same arguments as the English ones. */
export function messageMaker(localeName: string): (key: string, text: string) => string | MessageFunction {
  const plural: Plural = pluralOf(localeName.replaceAll('_', '-'))
  const direction = runsRightToLeft(localeName) ? 'rtl' : 'ltr'

  return (key, text) => {
    if (!text.includes('{')) return text
    const names = argumentNames(key)
    const write = (pieces: readonly Piece[], args: readonly Value[]): string =>
      pieces
        .map(piece => {
          if (typeof piece === 'string') return piece
          const value = args[names.indexOf(piece.name)]!
          return piece.forms ? write(plural(value as number, piece.forms), args) : setApart(value, direction)
        })
        .join('')
    const pieces = readText(text)
    return (...args) => write(pieces, args)
  }
}

export type MessageFunction = (...args: Value[]) => string

export function readCatalog(localeName: string): Messages {
  // Nobody has translated it yet.
  if (!existsSync(catalogPath(localeName))) return {}
  const { texts } = JSON.parse(readFileSync(catalogPath(localeName), 'utf8')) as CatalogFile
  const messageOf = messageMaker(localeName)
  return Object.fromEntries(Object.entries(texts).map(([key, text]) => [key, messageOf(key, text)]))
}
