/*
 * Turns the assistant's search request into a SpokenWish by working through its name step by step.
 * Each step may shorten or empty the name, so a later one sees only what the earlier ones left
 * over. Years come first, then recording quality, the kind of album and last the top songs, which
 * can also replace the artist. All of them write to the one wish that readSpokenWish creates and
 * returns.
 */
import { albumKindOf } from './album_filters.ts'
import { cleanUpAssistantString } from './assistant_noise.ts'
import { nameWithReleaseYears, ReleaseYears, withoutDanglingWords } from './release_years.ts'
import type { MediaSearch } from './siri_intent.ts'
import { SpokenWish } from './spoken_wish.ts'

const inApp = /\s+(?:in|on|with|using)\s+tarn(?:\s+lumo)?$/i
const appName = /^tarn(?:\s+lumo)?$/i
const hiRes = /(?:\b(?:in|with|at)\s+)?\b(?:hi|high)[\s-]re[sz](?:olution)?\b/gi
const misheardHiRes = /^high[\s-]?rise(?:\s+(?:albums?|music|recordings))?$/i
/** Names nothing. */
export const anyMusic = /^(?:music|albums?|songs|tracks|recordings)?$/i
const possessive = /['’]s$/
const topSongs =
  /^(?:the\s+)?(?<top>(?:top|best)\s+)?(?<count>\d+)(?:\s+(?:songs|tracks|hits))?(?:\s+by\s+(?<by>.+))?$/i
const topSongsOfArtist =
  /^(?:(?<artist>.+?)['’]s\s+(?:top|best|most\s+popular)(?:\s+(?:songs|tracks|hits))?|(?:the\s+)?(?:top|best|most\s+popular)\s+(?:songs|tracks|hits)\s+(?:by|of|from)\s+(?<by>.+))$/i

/** The steps build on each other: each takes out of the name what it understands. */
export function readSpokenWish(search: MediaSearch): SpokenWish {
  const wish = new SpokenWish()
  const heard = (text: string | undefined) => cleanUpAssistantString(text ?? '')
  wish.genreNames = search.genreNames
  wish.moodNames = search.moodNames
  wish.name = heard(search.mediaName).replace(inApp, '')
  if (appName.test(wish.name)) wish.name = ''
  // Reads the name and the genres, so both must be set by now.
  readReleaseYears(wish, search)
  wish.mediaType = search.mediaType
  wish.artistName = heard(search.artistName)
  wish.albumName = heard(search.albumName)
  wish.reference = search.reference
  // Needs the artist's name: only with one does "high rise albums" count as misheard.
  readHiRes(wish)
  readAlbumKind(wish)
  wish.sortOrder = search.sortOrder
  if (wish.asksForTopSongs) wish.artistName = wish.artistName.replace(possessive, '')
  if (wish.mediaType !== 'playlist') readTopSongs(wish)
  return wish
}

function readReleaseYears(wish: SpokenWish, { releaseDate }: MediaSearch): void {
  // A leading decade, as in "eighties rock", is taken for years only when a genre came along.
  const found = nameWithReleaseYears(wish.name, wish.genreNames.length > 0)
  if (found) {
    wish.name = found.name
    wish.releaseYears = found.years
    return
  }
  wish.releaseYears = releaseDate && ReleaseYears.ofDates(releaseDate)
  if (wish.releaseYears) wish.name = withoutDanglingWords(wish.name)
}

function readHiRes(wish: SpokenWish): void {
  const isMisheard = wish.artistName !== '' && misheardHiRes.test(wish.name)
  const rest = isMisheard ? '' : wish.name.replace(hiRes, ' ').replace(/\s+/g, ' ').trim()
  // Unlike test, search ignores the lastIndex of a global expression, so no call affects the next.
  if (!isMisheard && wish.name.search(hiRes) < 0) return
  wish.filterInsteadOfName(anyMusic.test(rest) ? '' : rest)
  wish.isHiRes = true
}

function readAlbumKind(wish: SpokenWish): void {
  const kind = albumKindOf(wish.name)
  // Without an artist or "my", the words stay a name.
  if (!kind || wish.mediaType === 'playlist' || (!wish.artistName && wish.reference !== 'my')) return
  wish.filterInsteadOfName()
  wish.albumKind = kind
}

function readTopSongs(wish: SpokenWish): void {
  const { top, count, by } = topSongs.exec(wish.name)?.groups ?? {}
  // "top 10 songs by X" gives 10 and X. A bare "1989" stays a name unless the wish asks for top
  // songs anyway.
  const counted = count !== undefined && (top || wish.asksForTopSongs) && (by ?? wish.artistName)
  if (counted) {
    wish.name = ''
    wish.artistName = counted
    wish.topSongsCount = Number(count)
  }
  // The phrase may have been heard as the artist instead.
  for (const text of [wish.name, wish.artistName]) {
    const groups = topSongsOfArtist.exec(text)?.groups
    const artist = groups?.['artist'] ?? groups?.['by']
    if (!artist) continue
    wish.name = ''
    wish.artistName = artist
    wish.isTopSongsOfArtist = true
    return
  }
}
