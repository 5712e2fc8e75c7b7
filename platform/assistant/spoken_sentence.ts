/*
 * Turns a spoken sentence into a request by trying patterns from the most particular to the most
 * general. `understood` first looks for whole remarks, the next button and "add this to", then
 * cuts off manners such as "on repeat" and the verb, and gives what is left to `searchFor`. That
 * one tries fixed phrases, then descriptions made of known words alone, then an artist behind or
 * before a description, and at last takes the words for a name. The patterns and word lists are
 * shared by all calls; none has the `g` flag, with which `test` and `exec` would remember a
 * position between sentences.
 */
import type { MediaRequest, MediaSearch, SpokenRequest } from './spoken_request.ts'

// How people ask, in English, German, Spanish and French. Names stay as they were heard.

const remarks: readonly [said: RegExp, request: SpokenRequest][] = [
  [
    /^(?:i (?:like|love) this album|das album gefällt mir|me gusta este (?:álbum|disco))$/i,
    { affinity: 'likeAlbum' },
  ],
  [
    /^(?:i (?:like|love) this(?: song)?|das gefällt mir|me gusta(?: esto)?|j['’]aime ça)$/i,
    { affinity: 'like' },
  ],
  [/^(?:i don['’]t like this(?: song)?|das gefällt mir nicht|no me gusta)$/i, { affinity: 'dislike' }],
  [/^(?:resume|continue|go on|weiter|continúa|sigue)$/i, { play: { resumePlayback: true } }],
  [/^(?:pause|stopp?|halt|para|arrête)(?: (?:the )?music)?$/i, { press: 'pause' }],
]
/** Means the button, also behind a verb: "play the next song". But *Next Stop* is a song. */
const nextSong: readonly RegExp[] = [
  /^(?:(?:(?:skip|go) to )?(?:the )?next|skip(?: this| the)?)(?: (?:song|track|one))?$/i,
  /^(?:(?:das |den |der )?nächste[nrs]?|überspringe? (?:das|dieses|diesen))(?: (?:lied|song|titel|stück))?$/i,
  /^(?:(?:la )?siguiente(?: canción)?|salta esta canción)$/i,
  /^(?:(?:la |le )?(?:(?:chanson|morceau|titre) )?suivante?|passe cette chanson)$/i,
]
/**
 * The group `playlist` is filled only when the library isn't meant: "add this song to my Morning
 * playlist" gives "Morning", while "add this to my library" leaves it undefined.
 */
const addThis =
  /^(?:add this(?: song| album)? to|füge das(?: lied)? zu|añade esto a|ajoute ça à) (?:my |the |meiner |der |mi |la |ma )?(?:(?:library|bibliothek|biblioteca|bibliothèque)|(?:playlist |lista )?(?<playlist>.+?)(?: playlist)?)(?: hinzu)?$/i

/**
 * Each piece brings its own space and the group repeats, so "hey can you please " is cut off in
 * one go. It may also match nothing.
 */
const courtesy =
  "(?:(?:hey|please|bitte|can you|could you|i want to|i['’]d like to|let['’]s|quiero|je veux) )*"
const politely = new RegExp(`^${courtesy}`, 'i')
/**
 * The space or end behind the verb keeps names whole: "play Gate" loses its verb, "Playground"
 * doesn't.
 */
const verb = new RegExp(
  `^${courtesy}(?:play|put on|turn on|start|add|queue|hear|listen to|spiele?|reproduce|pon|escuchar|joue|mets|écouter)(?: mir| mal| bitte| me)*(?: |$)`,
  'i',
)
const shuffled =
  /^(?:shuffle|mische?|mezcla)(?: |$)| (?:shuffled|on shuffle|at random|in random order|en aleatorio)$/i
/**
 * Tried from top to bottom, each on what the ones before have left over. "play Gate next on
 * shuffle" loses "on shuffle" first; only then does "next" stand at the end, where its pattern
 * looks for it.
 */
const manners: readonly [said: RegExp, manner: MediaRequest][] = [
  [shuffled, { playShuffled: true }],
  [/ (?:next|als nächstes|a continuación|ensuite)$/i, { playbackQueueLocation: 'next' }],
  [/ (?:later|(?:to|in) (?:the|my) queue|später|después|plus tard)$/i, { playbackQueueLocation: 'later' }],
  [/ (?:on repeat|in dauerschleife|en bucle|en boucle)$/i, { playbackRepeatMode: 'one' }],
]

const currentlyPlaying = { reference: 'currentlyPlaying' } as const
/**
 * The first pattern that fits decides. Its groups become the arguments in order, so a new group in
 * a pattern must be matched by a parameter, or be written as `(?:…)`.
 */
const phrases: readonly [said: RegExp, search: (...heard: string[]) => MediaSearch][] = [
  [
    /^(?:more|something|mehr|etwas|más|algo) (?:music )?(?:like this|davon|wie das|como esto)$/i,
    () => currentlyPlaying,
  ],
  [/^more (?:by|from) this artist$/i, () => ({ ...currentlyPlaying, mediaType: 'artist' })],
  [/^(?:all )?(?:my|meine|mis?|ma|mes) (.+)$/i, rest => ({ ...searchFor(rest), reference: 'my' })],
  [
    /^(?:the song )?(.+) (?:from|on|auf|de) (?:the |dem |del )?(?:album|álbum) (.+)$/i,
    (mediaName, albumName) => ({ mediaType: 'track', mediaName, albumName }),
  ],
]

/** "… but only my favourites". */
const but = /^(?<all>.+?),? but only (?<some>.+)$/i
const favorites = /favou?rite|i (?:like|love)/i

// — "The latest album by …", "some jazz", "meine Lieblingslieder": what is said without a name —

const vocabulary = {
  small:
    'some any all a an the random alle ein eine das die der de del el la los las un una une des du le les',
  newest:
    'latest newest new neu neue neues neueste neuestes nuevo nueva último últimos nouveau nouvelle dernier',
  oldest: 'first oldest erste erstes primer premier',
  popular: 'best top most-popular greatest beste besten mejores meilleurs meilleures',
  recommended:
    'favorite favourite favorites favourites liked favoriten lieblingslieder lieblingsmusik favoritos favoritas favoris préférés',
  album: 'album álbum disco',
  track: 'song track lied canción chanson',
  playlist: 'playlist lista',
  albums: 'albums alben álbumes discos',
  music:
    'music songs tracks hits releases something anything everything library etwas algo musik lieder alles bibliothek música canciones todo biblioteca musique chansons bibliothèque',
  genre:
    'jazz rock pop folk classical klassik klassische clásica classique electronic hip-hop latin ambient blues',
  mood: 'relaxing sad happy romantic entspannende traurige fröhliche relajante triste',
}
type Meaning = keyof typeof vocabulary
/**
 * Maps each word to its meaning. Words are parted at spaces, so an entry of two words needs a
 * hyphen, and entries must be in lower case because `meaningOf` lowers only the word that was
 * heard.
 */
const meanings = new Map(
  Object.entries(vocabulary).flatMap(([meaning, words]) => words.split(' ').map(word => [word, meaning])),
) as ReadonlyMap<string, Meaning>
const meaningOf = (word: string) => meanings.get(word.toLowerCase())
/**
 * The order is a precedence: `described` takes the first of these that occurs, so "latest best
 * songs" is sorted by newest.
 */
const orders = ['newest', 'oldest', 'popular', 'recommended'] as const
const names = ['album', 'track', 'playlist'] as const

/** None when there is a name among the words, or nothing but small ones. */
function described(text: string): MediaSearch | undefined {
  // "the latest jazz albums" becomes small, newest, genre, albums, and so an album search with the
  // genre "jazz" and the order "newest". `found` runs parallel to `words`, which lets `wordsOf`
  // give back the words as they were heard.
  const words = text.split(' ')
  const found = words.map(meaningOf)
  // One unknown word is enough to make it a name: "the latest Gate" isn't described here. Small
  // words alone say nothing, so "The The" can still be a name.
  if (found.includes(undefined) || found.every(meaning => meaning === 'small')) return undefined
  const wordsOf = (meaning: Meaning) => words.filter((_, place) => found[place] === meaning)
  const [genreNames, moodNames] = [wordsOf('genre'), wordsOf('mood')]
  // "The jazz playlist" has a name.
  if (found.includes('playlist') && genreNames.length + moodNames.length > 0) return undefined
  const sortOrder = orders.find(order => found.includes(order))
  // Fields that don't apply are left out instead of being set to undefined: the car's host looks
  // at which keys there are to tell whether any music will do.
  return {
    mediaType: found.includes('album') || found.includes('albums') ? 'album' : 'music',
    ...(genreNames.length > 0 && { genreNames }),
    ...(moodNames.length > 0 && { moodNames }),
    ...(sortOrder && { sortOrder }),
    // Nobody asks for the favourites of others.
    ...(sortOrder === 'recommended' && { reference: 'my' }),
  }
}

/** "some jazz by …" and "…’s first album", but not "songs from 2010". */
const whose: readonly RegExp[] = [
  /^(?<what>.+?) (?:by|from|von|de|par) (?!(?:before |after |the )*(?:\d|\w+ties\b))(?<who>.+)$/i,
  /^(?<who>.+?)['’]s (?<what>.+)$/i,
]

/**
 * "Gate by Clara Vennholt" is split into title and artist at the first such word. Without one, the
 * whole text is the name.
 */
function named(name: string, mediaType: MediaSearch['mediaType'] = 'unknown'): MediaSearch {
  const [, title, artistName] = /^(.+?) (?:by|von|de|par) (.+)$/i.exec(name) ?? []
  return title && artistName ? { mediaType, mediaName: title, artistName } : { mediaType, mediaName: name }
}

/**
 * The steps go from narrow to wide, and the last one accepts whatever is left. It calls itself for
 * "… but only …" and, through `phrases`, for "my …", each time with a shorter text, so it comes to
 * an end.
 */
function searchFor(wish: string): MediaSearch {
  const { all, some = '' } = but.exec(wish)?.groups ?? {}
  if (all) {
    const search = searchFor(all)
    if (favorites.test(some)) return { ...search, reference: 'my', sortOrder: 'recommended' }
    // "songs by Gulls but only live" searches for "songs by Gulls" and adds "live" as the name.
    return { ...search, mediaName: `${search.mediaName ?? ''} ${some}`.trim() }
  }
  for (const [said, search] of phrases) {
    const heard = said.exec(wish)
    if (heard) return search(...heard.slice(1))
  }
  const nameless = described(wish)
  if (nameless) return nameless
  // Counts only if the part beside the artist is a pure description. "some jazz by Gulls" gives
  // the genre and the artist; in "Gate by Gulls", "Gate" is unknown, so the text goes on to
  // `searchAround`, where `named` splits it.
  for (const said of whose) {
    const { what = '', who = '' } = said.exec(wish)?.groups ?? {}
    const search = described(what)
    if (search) return { ...search, artistName: who }
  }
  return searchAround(wish)
}

/** What can stand behind a name. Spanish and French have it in front, and *Crab Disco* is a band. */
const behind = /^(?:albums?|alben|songs?|tracks?|lieder|hits|music|musik|playlist)$/i

/** "The song Gate", "Sunday Breakfast playlist", "the latest Clara Vennholt album". */
function searchAround(wish: string): MediaSearch {
  const words = wish.split(' ')
  const typeAt = (place: number) => names.find(type => type === meaningOf(words.at(place)!))
  // The first word that is neither small nor an order. If there is none, this is -1, which `at`
  // reads as the last word; that one has no type, and the whole wish becomes the name.
  const start = words.findIndex(word => !['small', ...orders].includes(meaningOf(word)!))
  const type = typeAt(start)
  if (type) return named(words.slice(start + 1).join(' '), type)
  if (!behind.test(words.at(-1)!)) return named(wish)
  const name = words.slice(start, -1).join(' ')
  // Describes the wish without its name: "the latest Clara Vennholt album" leaves "the latest
  // album". With an order the name is an artist's; without one, as in "the jazz playlist", it is
  // the name of the thing itself.
  const search = described([...words.slice(0, start), words.at(-1)].join(' '))
  if (search?.sortOrder) return { ...search, artistName: name }
  // Plural words have no type here, so "Gulls songs" is looked for as it stands.
  return typeAt(-1) ? named(name, typeAt(-1)) : named(wish)
}

const withoutPlease = (sentence: string) =>
  sentence.trim().replace(/(?:,? (?:please|bitte|por favor|for me))?[.!?]*$/i, '')

/** What is to play, in the words that were said. */
export const wishIn = (sentence: string): string =>
  withoutPlease(sentence).replace(shuffled, '').replace(verb, '').trim()

/** What an assistant makes of a sentence. */
export function understood(sentence: string): SpokenRequest {
  // Joins "hip hop" and "most popular" with a hyphen, as the vocabulary has them, because words
  // are later parted at spaces.
  let rest = withoutPlease(sentence)
    .replace(/\b(hip|most) (hop|popular)\b/i, '$1-$2')
    .replace(/\bl['’]album/i, 'album')
  for (const [said, request] of remarks) if (said.test(rest)) return request
  // The verb and the courtesy are cut separately, since "let’s skip this one" has no verb from the
  // list. Only the next button is looked for in this shortened text.
  const wish = rest.replace(verb, '').replace(politely, '')
  // Has to come before the manners: they would take the end of "play the next" for a place in the
  // queue.
  if (nextSong.some(said => said.test(wish))) return { press: 'next' }
  // Looks at the text with its verb, because "add" is one of the verbs that are cut off.
  const added = addThis.exec(rest)
  if (added) {
    const name = added.groups?.['playlist']
    return name ? { addTo: 'playlist', name } : { addTo: 'library' }
  }
  let request: MediaRequest = {}
  for (const [said, manner] of manners) {
    if (!said.test(rest)) continue
    request = { ...request, ...manner }
    rest = rest.replace(said, '')
  }
  rest = rest.replace(verb, '').trim()
  // "Shuffle" means all there is.
  if (!rest && request.playShuffled) rest = 'music'
  // A bare "play" ends here, without `mediaSearch`.
  if (!rest) return { play: request }
  return { play: { ...request, mediaSearch: searchFor(rest) } }
}
