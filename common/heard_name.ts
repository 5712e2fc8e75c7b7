import { SortKey } from './sort_key.ts'

/** Written as words or as digits, whoever hears them can't know; "the fourth symphony" is number 4, in any language. */
const senses = {
  0: 'zero null cero',
  1: 'one eins uno first erste ersten primera primer premier',
  2: 'two zwei dos deux second zweite zweiten segunda segundo deuxième',
  3: 'three drei tres trois third dritte dritten tercera tercer troisième',
  4: 'four vier cuatro quatre fourth vierte vierten cuarta cuarto quatrième',
  5: 'five fünf cinco cinq fifth fünfte quinta cinquième',
  6: 'six sechs seis sixth sechste sexta sixième',
  7: 'seven sieben siete sept seventh siebte séptima septième',
  8: 'eight acht ocho huit eighth achte octava huitième',
  9: 'nine neun nueve neuf ninth neunte novena neuvième',
  10: 'ten zehn diez dix',
  11: 'eleven elf once onze',
  12: 'twelve zwölf doce douze',
  '&': 'and und et y e',
  no: 'number nummer nr número numéro',
  symphony: 'sinfonie symphonie sinfonía',
  concerto: 'konzert concierto concert',
  classical: 'klassik klassisch klassische clásica classique',
  movement: 'satz movimiento mouvement',
}
const sameWords = new Map(
  Object.entries(senses).flatMap(([sense, words]) =>
    words.split(' ').map((word): [string, string] => [SortKey.defaultMergeKey(word), sense]),
  ),
)

/**
 * What can be heard of a name, as words in lower case: "Róisín & the Seven Lamps" and "roisin and the 7 lamps" are the
 * same. Case, accents and punctuation can't be heard.
 */
export function heardWords(name: string): string[] {
  const words = name.replace(/[&+]/g, ' and ').split(/[^\p{L}\p{M}\p{N}'’]+/u)
  return words
    .map(word => SortKey.defaultMergeKey(word))
    .filter(Boolean)
    .map(word => sameWords.get(word) ?? word)
}

/** How many letters must be put in, taken out or changed to make one text of the other; none if more than `most`. */
export function levenshteinDistance(one: string, other: string, most: number): number | undefined {
  const tooFar = most + 1
  if (Math.abs(one.length - other.length) > most) return undefined
  let distances = Array.from({ length: other.length + 1 }, (_, length) => Math.min(length, tooFar))
  let above = distances.slice()
  for (let row = 1; row <= one.length; row++) {
    ;[above, distances] = [distances, above]
    // Further from the diagonal than this, nothing can come back.
    const first = Math.max(1, row - most)
    const last = Math.min(other.length, row + most)
    distances[first - 1] = first === 1 ? Math.min(row, tooFar) : tooFar
    let least = distances[first - 1]!
    for (let column = first; column <= last; column++) {
      const replaced = above[column - 1]! + (one[row - 1] === other[column - 1] ? 0 : 1)
      const distance = Math.min(replaced, above[column]! + 1, distances[column - 1]! + 1, tooFar)
      distances[column] = distance
      least = Math.min(least, distance)
    }
    if (last < other.length) distances[last + 1] = tooFar
    if (least > most) return undefined
  }
  return distances[other.length]! > most ? undefined : distances[other.length]
}
