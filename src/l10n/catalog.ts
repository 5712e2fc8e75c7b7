import { readFileSync } from 'node:fs'
import { assetPath } from '#assets/asset.ts'
import type { MessageLookup } from './message_lookup.ts'
import { type Piece, readText } from './message_text.ts'
import { englishMessages } from './messages_en.ts'
import { type Plural, pluralOf } from './plural.ts'
import { directionOf, isLeftToRight, ledFromRight, setApart } from './set_apart.ts'

/** As translators write it: their words for the terms of the application, and its texts by their keys. */
export interface CatalogFile {
  glossary: Readonly<Record<string, string>>
  texts: Readonly<Record<string, string>>
}

type Value = string | number
export type Entry = string | ((...args: Value[]) => string)

export const catalogPath = (localeName: string): string => assetPath(`assets/l10n/${localeName}.json`)

/** The names of a text's arguments in their order, as the English entry declares them. */
export function argumentNames(key: string): string[] {
  const entry: unknown = englishMessages[key as keyof typeof englishMessages]
  if (typeof entry !== 'function') return []
  const [, declared = ''] = /^\(?([^)=]*)/.exec(entry.toString())!
  // In one file with all modules, a name that stands elsewhere, too, has got a number.
  return declared.split(',').map(name => name.trim().replace(/\d+$/, ''))
}

/** Makes entries of a language's texts, which take the same arguments as the English ones. */
export function entryMaker(localeName: string): (key: string, text: string) => Entry {
  const plural: Plural = pluralOf(localeName.replaceAll('_', '-'))
  const direction = directionOf(localeName)

  return (key, text) => {
    if (!text.includes('{')) return direction === 'rtl' ? ledFromRight(text) : text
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
    if (direction === 'ltr') return (...args) => write(pieces, args)
    // "-3 dB" would be read "dB 3-" among Arabic words.
    const isUnit = isLeftToRight(pieces.filter(piece => typeof piece === 'string').join(''))
    return (...args) => {
      const written = write(pieces, args)
      return isUnit ? setApart(written, direction) : ledFromRight(written)
    }
  }
}

/** Makes each entry when it is first asked for: all at once would hold up the start. */
export function readCatalog(localeName: string): MessageLookup {
  const { texts }: CatalogFile = JSON.parse(readFileSync(catalogPath(localeName), 'utf8'))
  const entryOf = entryMaker(localeName)
  const entries = new Map<string, Entry>()
  return {
    localeName,
    find(key) {
      const text = texts[key]
      if (text !== undefined && !entries.has(key)) entries.set(key, entryOf(key, text))
      return entries.get(key)
    },
  }
}
