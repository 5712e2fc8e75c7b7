import { readCatalog } from './catalog.ts'
import { verifiedLocale } from './locale_names.ts'
import { type MessageLookup, messageLookup } from './message_lookup.ts'
import { englishMessages } from './messages_en.ts'

/** All that have a catalog, but English. */
export const translatedLocales = [
  ...['ar', 'ar_EG', 'bg', 'cs', 'da', 'de', 'el', 'es', 'fi', 'fr', 'he', 'hu', 'it', 'ja', 'ko'],
  ...['nl', 'no', 'pl', 'pt', 'pt_BR', 'ro', 'ru', 'sv', 'th', 'tr', 'uk', 'vi', 'zh_Hans', 'zh_Hant'],
]

const english: MessageLookup = {
  localeName: 'en',
  find: key => englishMessages[key as keyof typeof englishMessages],
}

/** Makes the texts of a locale ready, or of its language; says whether there are any. */
export function initializeMessages(localeName: string): boolean {
  const name = verifiedLocale(
    localeName,
    candidate => candidate === 'en' || translatedLocales.includes(candidate),
  )
  if (name === undefined) return false
  messageLookup().addLocale(name, () => (name === 'en' ? english : readCatalog(name)))
  return true
}
