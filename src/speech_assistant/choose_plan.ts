/*
 * Decides what to do about a spoken wish. It first reads favorites and most played out of the name
 * and writes them into the wish, then takes stock of what is left, and tries the plans one by one,
 * with a playlist and a search near the end. The order carries meaning, as a wish may fit more
 * than one test. The caller gets the plan back and finds details such as `addedWithin` or
 * `playlist` in the same wish object.
 */
import { cleanUpAssistantString } from './assistant_noise.ts'
import type { Plan } from './plan.ts'
import type { PlayListSelector } from './playlist_selector.ts'
import type { MediaSearch, SiriIntent } from './siri_intent.ts'
import type { SpokenWish } from './spoken_wish.ts'
import { voiceLog } from './voice_log.ts'

/**
 * Each must fit the whole name, so `new music` is a phrase and `new music by Norvale` isn't. None
 * has the `g` flag, with which `test` and `exec` would carry a position from one request to the
 * next.
 */
const phrases = {
  surpriseMe: /^(?:surprise\s+me|something\s+surprising|(?:an?\s+)?totally\s+random(?:\s+album)?)$/i,
  somethingNew: /^(?:something\s+)?new(?:\s+music)?$/i,
  library: /^(?:(?<my>my)\s+)?(?:music\s+)?library$/i,
  recentlyAdded:
    /^(?:(?:my\s+)?(?:albums?|music|songs)\s+i\s+(?:just\s+|recently\s+)?added(?:\s+(?:recently|lately|(?<when>this\s+week|today)))?|(?:my\s+)?recently\s+added(?:\s+(?:albums?|music))?)$/i,
  dailyPicks: /^(?:my\s+)?daily\s+picks$/i,
  downloads:
    /^(?:my\s+)?(?:downloads|downloaded(?:\s+(?:music|songs|albums))?|offline\s+music|(?:music|what'?s)\s+on\s+my\s+phone)$/i,
  mostPlayed:
    /^(?:my\s+)?(?:most|top)[\s-]+played(?:\s+(?<artist>.+?))??(?:\s+(?:songs|tracks|music|(?<albums>albums?)))?(?:\s+by\s+(?<by>.+))?$/i,
  favorites: /^(?:my\s+)?(?:favou?rites|favou?rite\s+(?:songs|tracks|albums|music))$/i,
}

const day = 24 * 3600 * 1000
/** Whatever wasn't said to be an album, an artist or a playlist. */
const looseTypes: readonly unknown[] = [undefined, 'unknown', 'music', 'track']
/** Of which there can be more like what is playing. */
const wholeTypes: readonly unknown[] = [undefined, 'unknown', 'music', 'album', 'artist']

/** The first that fits decides. Also puts into the wish what the plan needs to know. */
export function choosePlan(
  wish: SpokenWish,
  search: MediaSearch,
  { playbackQueueLocation, resumePlayback }: SiriIntent,
  playlists: PlayListSelector,
): Plan {
  const { mediaType, reference, sortOrder } = wish
  // Taken from the search and not from `wish.name`, which may have lost words to the filters:
  // `songs from the 80s` leaves only `songs` there.
  const words = [search.mediaName ?? '', ...wish.genreNames, ...wish.moodNames]
  const spokenName = cleanUpAssistantString(words.join(' '))
  const isPlaylist = () =>
    (mediaType === 'playlist' || mediaType === 'unknown') &&
    playlists.lookupPlaylist(spokenName, { maxDistance: 0 }) !== undefined
  /** Somebody's own playlist "Daily Picks" goes before everybody's daily picks. */
  const isPhrase = (phrase: RegExp) => phrase.test(wish.name) && !isPlaylist()

  // "Favorites" by somebody is a song.
  if (!wish.artistName && isPhrase(phrases.favorites)) {
    wish.filterInsteadOfName()
    wish.isFavorites = true
  }
  if (reference === 'my' && sortOrder === 'recommended') wish.isFavorites = true
  readMostPlayed(wish)

  // Read only here, because the steps above may have turned the name into a filter or set an
  // artist.
  const { isEmpty, isNarrowed } = wish
  const namesNobody = !wish.artistName && !wish.albumName
  const isLoose = looseTypes.includes(mediaType)
  const isNow = playbackQueueLocation === undefined

  if (isEmpty && reference === 'currentlyPlaying' && wholeTypes.includes(mediaType))
    return 'moreLikeNowPlaying'
  if (!isNarrowed && isPhrase(phrases.downloads)) return 'shuffleDownloads'
  if (namesNobody && isPhrase(phrases.dailyPicks)) return 'dailyPicks'
  if (isPhrase(phrases.recentlyAdded)) {
    const when = phrases.recentlyAdded.exec(wish.name)?.groups?.['when']
    // `this week` becomes 7 days, 604,800,000 milliseconds; a plain `recently added` sets no limit
    // here.
    if (when) wish.addedWithin = when.toLowerCase() === 'today' ? day : 7 * day
    return 'recentlyAdded'
  }
  if (isEmpty && reference === 'my' && wish.releaseEnd === 'newest') return 'recentlyAdded'
  if (isEmpty && wish.mostPlayed) return 'libraryMostPlayed'
  if (isEmpty && wish.albumKind) return 'libraryAlbumsOfKind'
  if (isEmpty && wish.isFavorites) return 'libraryFavorites'
  if (isEmpty && wish.isHiRes && !isPlaylist()) return 'libraryHiRes'
  // Must come after the filters: `my live albums` is also empty, with `my` and no type, and would
  // end here.
  if (isEmpty && reference === 'my' && isLoose) return 'shuffleMyLibrary'

  const library = mediaType !== 'playlist' && !isNarrowed && phrases.library.exec(wish.name)
  if (library && (library.groups?.['my'] || reference === 'my')) return 'shuffleMyLibrary'

  const isNewest = wish.releaseEnd === 'newest'
  // A name has to be the phrase itself; only without a name do the sort orders count. The newest
  // `album` isn't of a loose type, so it goes on to `randomAlbum`.
  const isNew = wish.name ? isPhrase(phrases.somethingNew) : sortOrder === 'recommended' || isNewest
  if (isNew && !reference && isLoose && !isNarrowed) return 'somethingNew'

  const isUnsorted = sortOrder === undefined || sortOrder === 'unknown'
  // Plain `music` shuffles the library. Asked to go on, it falls through to `resume`; meant for
  // the queue, it ends as `error`.
  if (isEmpty && !reference && mediaType === 'music' && isUnsorted && !resumePlayback && isNow)
    return 'shuffleMyLibrary'
  if (mediaType !== 'playlist' && namesNobody && isPhrase(phrases.surpriseMe)) return 'randomAlbum'
  if (isEmpty && mediaType === 'album') return 'randomAlbum'

  // Without a type no playlist is looked for here, and a genre, an artist or an album rules it out
  // too.
  if (namesNobody && wish.genreNames.length === 0 && (mediaType === 'unknown' || mediaType === 'playlist')) {
    // Whatever else may be meant must be called just so.
    const options = mediaType === 'playlist' ? {} : { maxDistance: 0 }
    wish.playlist = playlists.lookupPlaylist(spokenName, options)
    if (wish.playlist) return 'playlist'
  }
  if (!isEmpty) return 'search'
  if (isNow) return 'resume'
  voiceLog.warning('nothing named to add to the queue')
  return 'error'
}

function readMostPlayed(wish: SpokenWish): void {
  const { mediaType, reference, sortOrder } = wish
  const kind = mediaType === 'album' ? 'albums' : 'tracks'
  if (wish.isEmpty && reference === 'my' && sortOrder === 'popular') wish.mostPlayed = kind
  // An artist is tried only if the name doesn't fit without one: `most played albums` has none,
  // while `most played Norvale songs` gives `Norvale`.
  const groups = phrases.mostPlayed.exec(wish.name)?.groups
  if (!groups || mediaType === 'playlist') return
  wish.filterInsteadOfName()
  wish.mostPlayed = groups['albums'] ? 'albums' : kind
  // An artist that the wish already has stays; otherwise it is the one before the noun or the one
  // after `by`.
  wish.artistName ||= groups['artist'] ?? groups['by'] ?? ''
}
