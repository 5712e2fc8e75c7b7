import { reportFailure } from '#common/failures.ts'
import { messageLookup, replaceMessageLookup } from './message_lookup.ts'

export type ArgumentTable = ReadonlyMap<string, readonly string[]>

/** The place where texts could be replaced without a new version of the application. It has none, and passes all on. */
class TranslationClient {
  #argumentTable: ArgumentTable | undefined

  /** The first table stays; it is made only when it is needed. */
  provideArgumentTable(make: () => ArgumentTable): void {
    this.#argumentTable ??= make()
  }

  argumentNames(key: string): readonly string[] | undefined {
    return this.#argumentTable?.get(key)
  }

  /** From now on every text is asked for through here. */
  install(): void {
    const wrapped = messageLookup()
    replaceMessageLookup({
      addLocale: (localeName, findCatalog) => wrapped.addLocale(localeName, findCatalog),
      lookupMessage(key, args, localeName) {
        try {
          return wrapped.lookupMessage(key, args, localeName)
        } catch (error) {
          reportFailure(error, `Looking up the text "${key}"`)
          return wrapped.lookupMessage(key, args, localeName)
        }
      },
    })
  }
}

export const translationClient = new TranslationClient()
