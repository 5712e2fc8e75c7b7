import { heardWords, levenshteinDistance } from '#common/heard_name.ts'

/** So much of what was heard must be in a name. Most of the name may be forgotten. */
const leastHeard = 0.7
/** A word that is only nearly the one that was heard. */
const nearlyWorth = 0.8

/** People add them and leave them out, and they say what kind of thing is meant rather than which. */
const smallWords = new Set(
  heardWords(
    `the a an and der die das den dem ein eine el la los las un una le les une il lo gli i some any my etwas algo
    by from of von de di par latest newest best top greatest hits most played popular
    music song songs track tracks album albums playlist soundtrack musik lied lieder música canción canciones disco musique
    chanson chansons`,
  ),
)

/** Which letters a text has, a bit for each. */
function lettersIn(text: string): number {
  let letters = 0
  for (let place = 0; place < text.length; place++) letters |= 1 << (text.charCodeAt(place) & 31)
  return letters
}

function bitsIn(bits: number): number {
  let count = 0
  for (let left = bits; left !== 0; left &= left - 1) count++
  return count
}

/** Another year is no year that was misheard. */
function mistakesIn(word: string): number {
  if (word.length < 4 || /^\d+$/.test(word)) return 0
  return word.length < 8 ? 1 : 2
}

interface Named<T> {
  readonly item: T
  readonly words: readonly string[]
  /** The words without what parts them. */
  readonly sound: string
  readonly letters: number
}

/** Finds things by what was heard of their names. */
export class VoiceIndex<T> {
  readonly #named: readonly Named<T>[]
  readonly #byWord = new Map<string, Named<T>[]>()

  constructor(items: Iterable<T>, namesOf: (item: T) => readonly (string | undefined)[]) {
    this.#named = [...items].flatMap(item =>
      namesOf(item)
        .map(name => [...new Set(heardWords(name ?? ''))])
        .filter(words => words.length > 0)
        .map(words => {
          const sound = words.join('')
          return { item, words, sound, letters: lettersIn(sound) }
        }),
    )
    for (const named of this.#named)
      for (const word of named.words) this.#byWord.getOrInsertComputed(word, () => []).push(named)
  }

  /** With how sure it is that each was meant, of 1. */
  find(text: string): Map<T, number> {
    const words = [...new Set(heardWords(text))]
    const heard = new Map<Named<T>, number>()
    for (const word of words) {
      const found = new Map<Named<T>, number>()
      for (const [known, worth] of this.#wordsLike(word))
        for (const named of this.#byWord.get(known)!)
          found.set(named, Math.max(found.get(named) ?? 0, worth * this.#weightOf(known)))
      for (const [named, weight] of found) heard.set(named, (heard.get(named) ?? 0) + weight)
    }
    const spoken = this.#weightOf(...words)
    const isSmall = words.every(word => smallWords.has(word))
    const sure = new Map<T, number>()
    for (const [{ item, words: name }, weight] of heard) {
      if (weight < leastHeard * spoken || (isSmall && name.length > words.length)) continue
      const likeness = Math.min(0.7 * (weight / spoken) + 0.3 * (weight / this.#weightOf(...name)), 1)
      sure.set(item, Math.max(sure.get(item) ?? 0, likeness))
    }
    return sure.size > 0 ? sure : this.#misheard(words.join(''))
  }

  /** Where a word ends is the first thing to be misheard: "Salt Marsh Radio". */
  #misheard(spoken: string): Map<T, number> {
    const most = Math.floor(spoken.length / 4)
    const found = new Map<T, number>()
    const spokenLetters = lettersIn(spoken)
    for (const { item, sound, letters } of this.#named) {
      // Each mistake changes two letters at most. Of a large library, few names are left to be compared.
      if (bitsIn(letters ^ spokenLetters) > 2 * most) continue
      const distance = levenshteinDistance(sound, spoken, most)
      if (distance !== undefined) found.set(item, 1 - distance / spoken.length)
    }
    return found
  }

  #wordsLike(word: string): [known: string, worth: number][] {
    const most = mistakesIn(word)
    const isLike = (known: string) => levenshteinDistance(known, word, most) !== undefined
    const similar = most > 0 ? [...this.#byWord.keys()].filter(known => known !== word && isLike(known)) : []
    const exact: [string, number][] = this.#byWord.has(word) ? [[word, 1]] : []
    return [...exact, ...similar.map((known): [string, number] => [known, nearlyWorth])]
  }

  /** Words that are in many names tell little, and small ones next to nothing. */
  #weightOf(...words: string[]): number {
    const shareOf = (word: string) => (this.#byWord.get(word)?.length ?? 1) / this.#named.length
    const weights = words.map(word => (smallWords.has(word) ? 0.1 : Math.log(2 + 1 / shareOf(word))))
    return weights.reduce((sum, weight) => sum + weight, 0)
  }
}
