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

/** How many letters must be put in, taken out or changed to make one text of the other. */
export function levenshteinDistance(one: string, other: string): number {
  let distances = Array.from({ length: other.length + 1 }, (_, length) => length)
  for (let row = 1; row <= one.length; row++) {
    const above = distances
    distances = [row]
    for (let column = 1; column <= other.length; column++) {
      const replaced = above[column - 1]! + (one[row - 1] === other[column - 1] ? 0 : 1)
      distances.push(Math.min(replaced, above[column]! + 1, distances[column - 1]! + 1))
    }
  }
  return distances.at(-1)!
}
