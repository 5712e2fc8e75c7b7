import { verifiedLocale } from './locale_names.ts'
import { type MessageLookup, messageLookup } from './message_lookup.ts'
import { englishMessages } from './messages_en.ts'

/** What a catalog holds: any of the English entries, each with the same arguments. */
export type Messages = Partial<typeof englishMessages>

const untranslated = (): Messages => ({})

// Each is asked for when its locale is first chosen. Let a translated one `require` its file only then: reading all of
// them at every start would hold it up by half a second.
const catalogs: Readonly<Record<string, () => Messages>> = {
  ar: untranslated,
  ar_EG: untranslated,
  bg: untranslated,
  cs: untranslated,
  da: untranslated,
  de: untranslated,
  el: untranslated,
  en: () => englishMessages,
  es: untranslated,
  fi: untranslated,
  fr: untranslated,
  he: untranslated,
  hu: untranslated,
  it: untranslated,
  ja: untranslated,
  ko: untranslated,
  nl: untranslated,
  no: untranslated,
  pl: untranslated,
  pt: untranslated,
  pt_BR: untranslated,
  ro: untranslated,
  ru: untranslated,
  sv: untranslated,
  th: untranslated,
  tr: untranslated,
  uk: untranslated,
  vi: untranslated,
  zh_Hans: untranslated,
  zh_Hant: untranslated,
}

function findExact(localeName: string): MessageLookup | undefined {
  const messages = catalogs[localeName]?.()
  return messages && { localeName, messages }
}

/** Makes the texts of a locale ready, or of its language; says whether there are any. */
export function initializeMessages(localeName: string): boolean {
  const name = verifiedLocale(localeName, candidate => Object.hasOwn(catalogs, candidate))
  if (name === undefined) return false
  messageLookup().addLocale(name, findExact)
  return true
}
