import type { InheritedKey } from '#toolkit/tree/inherited.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { argumentNames } from './catalog.ts'
import type { Locale } from './locale.ts'
import { canonicalizedLocale } from './locale_names.ts'
import { localizedMessage, setDefaultLocale } from './message_lookup.ts'
import { initializeMessages } from './messages_all.ts'
import { englishMessages } from './messages_en.ts'
import { type ArgumentTable, translationClient } from './translation_client.ts'

type Members = Readonly<typeof englishMessages>

type AnyMessage = (...args: never[]) => string

// One member for each English entry. None of them uses `this`: lists are given `s.discX` and the like as functions.
// An object without a prototype takes in so many members ten times as fast as an ordinary one.
const members = Object.create(null)
for (const [key, english] of Object.entries<string | AnyMessage>(englishMessages)) {
  const member =
    typeof english === 'string'
      ? { get: () => localizedMessage(key, []) ?? english }
      : { value: (...args: never[]) => localizedMessage(key, args) ?? english(...args) }
  Object.defineProperty(members, key, member)
}
const Members = class {} as new () => Members
Object.setPrototypeOf(Members.prototype, members)

const argumentTable = (): ArgumentTable =>
  new Map(Object.keys(englishMessages).map(key => [key, argumentNames(key)]))

/**
 * Every text that people read, by its key, in the present language: `s.tryAgain`, `s.xTracks(12)`. A text that the
 * language lacks is given in English.
 */
export class S extends Members {
  static #current: S | undefined

  /** For code without a view. Worker threads have no texts: the main thread makes them. */
  static get current(): S {
    if (!S.#current) throw new Error('There are no texts before S.load')
    return S.#current
  }

  static of(context: Pick<ViewContext, 'read'>): S {
    const accessor = S.maybeOf(context)
    if (!accessor) throw new Error('There are no Localizations above this view')
    return accessor
  }

  static maybeOf(context: Pick<ViewContext, 'read'>): S | undefined {
    return context.read(accessorKey)
  }

  /** Changes the language at once, for accessors that are already there too. The new one tells views of the change. */
  static load(locale: Locale): S {
    const name = canonicalizedLocale(locale.countryCode === '' ? locale.languageCode : locale.toString())
    translationClient.provideArgumentTable(argumentTable)
    initializeMessages(name)
    setDefaultLocale(name)
    S.#current = new S()
    return S.#current
  }
}

export const accessorKey: InheritedKey<S> = { name: 'S', isSame: Object.is }

/** The names of the messages that have no place for anything. */
export type PlainMessage = { [Name in keyof S]: S[Name] extends string ? Name : never }[keyof S]
