/** As assistants hear the application's name. */
const names = 'tarn lumo|tarn luna|tarnlumo|darn lumo'
/** They hear it like this, too, but these could be somebody's own words when nothing stands before them. */
const doubtfulNames = 'turn luna|tan lumo'
const before =
  '(?<!\\p{L})(?:(?:in|from)(?: the app(?:lication)?)?|on|with|using|en(?: la (?:app|aplicación))?|auf) '

const noise = new RegExp(`(?:${before})?(?:${names})|${before}(?:${doubtfulNames})`, 'giu')
/** "spiele Mozart auf Tarn Lumo ab". */
const germanNoise = new RegExp(`(?<!\\p{L})auf (?:${names}|${doubtfulNames}) ab(?!\\p{L})`, 'giu')

/** What was said, without the application's own name; perhaps nothing is left. */
export function cleanUpAssistantString(text: string): string
export function cleanUpAssistantString(text: string | undefined): string | undefined
export function cleanUpAssistantString(text: string | undefined): string | undefined {
  return text?.replace(germanNoise, '').replace(noise, '').trim()
}
