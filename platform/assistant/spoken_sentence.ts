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
  [
    /^(?:i don['’]t like this(?: song)?|skip(?: this)?|das gefällt mir nicht|no me gusta)$/i,
    { affinity: 'dislike' },
  ],
  [/^(?:resume|continue|go on|weiter|continúa|sigue)$/i, { play: { resumePlayback: true } }],
]
const addThis =
  /^(?:add this(?: song| album)? to|füge das(?: lied)? zu|añade esto a|ajoute ça à) (?:my |the |meiner |der |mi |la |ma )?(?:(?:library|bibliothek|biblioteca|bibliothèque)|(?:playlist |lista )?(?<playlist>.+?)(?: playlist)?)(?: hinzu)?$/i

const verb =
  /^(?:please |bitte )?(?:play|put on|start|add|queue|spiele?|reproduce|pon|joue|mets)(?: mir| me)? |^(?:play|spiele?)$/i
const manners: readonly [said: RegExp, manner: MediaRequest][] = [
  [/^(?:shuffle|mische?|mezcla) | (?:shuffled|in random order|en aleatorio)$/i, { playShuffled: true }],
  [/ (?:next|als nächstes|a continuación|ensuite)$/i, { playbackQueueLocation: 'next' }],
  [/ (?:later|(?:to|in) (?:the|my) queue|später|después|plus tard)$/i, { playbackQueueLocation: 'later' }],
  [/ (?:on repeat|in dauerschleife|en bucle|en boucle)$/i, { playbackRepeatMode: 'one' }],
]

const currentlyPlaying = { reference: 'currentlyPlaying' } as const
const phrases: readonly [said: RegExp, search: (heard: string) => MediaSearch][] = [
  [
    /^(?:more|something|mehr|etwas|más|algo) (?:music )?(?:like this|davon|wie das|como esto)$/i,
    () => currentlyPlaying,
  ],
  [/^more (?:by|from) this (artist)$/i, () => ({ ...currentlyPlaying, mediaType: 'artist' })],
  [
    /^(?:some |etwas |algo de |de la )?(?:music|songs|library|musik|bibliothek|música|biblioteca|musique|bibliothèque)$/i,
    () => ({ mediaType: 'music' }),
  ],
  [
    /^(?:the |das |el )?(?:latest|newest|new|neueste|último) (?:album|álbum|disco|music|songs) (?:by|von|de) (.+)$/i,
    artistName => ({ mediaType: 'album', artistName, sortOrder: 'newest' }),
  ],
  [
    /^(?:some |etwas )?(jazz|rock|pop|folk|classical|klassik|electronic|hip hop|latin|ambient|blues)(?: music| songs)?$/i,
    genre => ({ mediaType: 'music', genreNames: [genre] }),
  ],
  [
    /^(?:the )?best (?:of|songs by) (.+)$/i,
    artistName => ({ mediaType: 'music', artistName, sortOrder: 'best' }),
  ],
  [
    /^(?:the )?(?:first|oldest) album by (.+)$/i,
    artistName => ({ mediaType: 'album', artistName, sortOrder: 'oldest' }),
  ],
  [
    /^(?:some |etwas )?(relaxing|sad|happy|romantic|entspannende|traurige|fröhliche) (?:music|songs|musik)$/i,
    mood => ({ mediaType: 'music', moodNames: [mood] }),
  ],
  [/^(?:the |my |die |meine |la )?(?:playlist|lista) (.+)$/i, name => named(name, 'playlist')],
  [/^(?:the |my |die |meine |la )?(.+) playlist$/i, name => named(name, 'playlist')],
  [/^(?:the |das |el |l['’])?(?:album|álbum|disco) (.+)$/i, name => named(name, 'album')],
  [/^(?:the |das |la )?(?:song|track|lied|canción|chanson) (.+)$/i, name => named(name, 'track')],
  [
    /^(?:music|songs|albums|something|musik|lieder|etwas|música|canciones|algo) (?:by|von|de) (.+)$/i,
    artistName => ({ mediaType: 'artist', artistName }),
  ],
  [/^(?:my|meine|mi|ma) (.+)$/i, rest => ({ ...searchFor(rest), reference: 'my' })],
]

/** "… but only my favourites". */
const but = /^(?<all>.+?),? but only (?<some>.+)$/i
const favorites = /favou?rite|i (?:like|love)/i

function named(name: string, mediaType: MediaSearch['mediaType'] = 'unknown'): MediaSearch {
  const [, title, artistName] = /^(.+) (?:by|von|de|par) (.+)$/i.exec(name) ?? []
  return title && artistName ? { mediaType, mediaName: title, artistName } : { mediaType, mediaName: name }
}

function searchFor(wish: string): MediaSearch {
  const { all, some = '' } = but.exec(wish)?.groups ?? {}
  if (all) {
    const search = searchFor(all)
    if (favorites.test(some)) return { ...search, reference: 'my', sortOrder: 'recommended' }
    return { ...search, mediaName: `${search.mediaName ?? ''} ${some}`.trim() }
  }
  for (const [said, search] of phrases) {
    const heard = said.exec(wish)
    if (heard) return search(heard[1] ?? '')
  }
  return named(wish)
}

/** What an assistant makes of a sentence. */
export function understood(sentence: string): SpokenRequest {
  let rest = sentence.trim().replace(/[.!?]+$/, '')
  for (const [said, request] of remarks) if (said.test(rest)) return request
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
  if (!rest) return { play: request }
  return { play: { ...request, mediaSearch: searchFor(rest) } }
}
