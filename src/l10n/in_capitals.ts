import { currentLanguageTag } from './message_lookup.ts'

/** For texts in the language of the screens: İ is the Turkish capital of i, and Greek ones have no accents. Names stay names. */
export const inCapitals = (text: string): string => text.toLocaleUpperCase(currentLanguageTag())
