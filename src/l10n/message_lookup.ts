import { verifiedLocale } from './locale_names.ts'

type MessageEntry = string | ((...args: never[]) => string)

/** The texts of one locale by their keys. */
export interface MessageLookup {
  readonly localeName: string
  find(key: string): MessageEntry | undefined
}

export type CatalogFinder = (localeName: string) => MessageLookup | undefined

/** Where all texts are asked for. */
export interface GlobalMessageLookup {
  /** Takes in the catalog that the finder has for this locale, unless there is one already. */
  addLocale(localeName: string, findCatalog: CatalogFinder): void
  /** None when no catalog serves the locale or it lacks the key. */
  lookupMessage(key: string, args: readonly unknown[], localeName: string): string | undefined
}

class CompositeMessageLookup implements GlobalMessageLookup {
  readonly #catalogs = new Map<string, MessageLookup>()
  #lastLocale: string | undefined
  #lastCatalog: MessageLookup | undefined

  addLocale(localeName: string, findCatalog: CatalogFinder): void {
    if (this.#catalogs.has(localeName)) return
    const catalog = findCatalog(localeName)
    if (!catalog) return
    this.#catalogs.set(localeName, catalog)
    this.#lastLocale = undefined
  }

  lookupMessage(key: string, args: readonly unknown[], localeName: string): string | undefined {
    const entry = this.#catalogFor(localeName)?.find(key)
    return typeof entry === 'function' ? entry(...(args as never[])) : entry
  }

  #catalogFor(localeName: string): MessageLookup | undefined {
    if (localeName !== this.#lastLocale) {
      const known = verifiedLocale(localeName, name => this.#catalogs.has(name))
      this.#lastLocale = localeName
      this.#lastCatalog = known === undefined ? undefined : this.#catalogs.get(known)
    }
    return this.#lastCatalog
  }
}

let globalLookup: GlobalMessageLookup = new CompositeMessageLookup()
let defaultLocale = 'en_US'

export function messageLookup(): GlobalMessageLookup {
  return globalLookup
}

export function replaceMessageLookup(next: GlobalMessageLookup): void {
  globalLookup = next
}

export function setDefaultLocale(localeName: string): void {
  defaultLocale = localeName
}

/** The language of the texts as `Intl` wants it, for dates and lists that stand among them. */
export const currentLanguageTag = (): string => defaultLocale.replaceAll('_', '-')

/** The text of the current locale for this key, if it has one. */
export function localizedMessage(key: string, args: readonly unknown[]): string | undefined {
  return globalLookup.lookupMessage(key, args, defaultLocale)
}
