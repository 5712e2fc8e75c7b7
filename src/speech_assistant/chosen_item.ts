import { isVoiceSearchResultType, type VoiceSearchResult } from './voice_search_result.ts'

/** What was offered to the assistant, and what it sends back of it when the user takes it. */
export interface ChosenItem {
  readonly result: VoiceSearchResult
  readonly title: string
  readonly artist: string | undefined
}

const genreNamesAt = '::'

/** "album|1:2", "genre|Jazz::Džez". */
export function identifierOf(result: VoiceSearchResult): string {
  if (result.type !== 'genre') return `${result.type}|${result.id}`
  const { name, localizedName = '' } = result.genre
  return `genre|${name}${genreNamesAt}${localizedName}`
}

export function resultOfIdentifier(identifier: string): VoiceSearchResult | undefined {
  const end = identifier.indexOf('|')
  const [type, id] = [identifier.slice(0, Math.max(end, 0)), identifier.slice(end + 1)]
  if (!isVoiceSearchResultType(type) || !id) return undefined
  if (type !== 'genre') return { type, id }
  const [name = '', localizedName] = id.split(genreNamesAt)
  return { type, genre: { name, localizedName: localizedName || undefined } }
}
