import { SortKey } from '#common/sort_key.ts'
import { sortedBy } from '#common/sorted_by.ts'
import type { ArtistLite } from '#src/records/artist_records.ts'
import { LinkFragment, splitsOfReview } from './review_fragments.ts'

/** A piece of a text that names artists. Without an id it leads nowhere. */
export interface NamePiece {
  readonly text: string
  readonly artistId?: string | undefined
}

/** The names of artists with a link each, as the server marks them. */
export const markedArtistLinks = (text: string): NamePiece[] =>
  splitsOfReview({ text, author: undefined }).map(fragment =>
    fragment instanceof LinkFragment
      ? { text: fragment.text, artistId: fragment.id }
      : { text: fragment.text },
  )

/** Whether the server marks any links in it. */
export const hasArtistLinks = (text: string | undefined): text is string =>
  Boolean(text) && markedArtistLinks(text!).some(({ artistId }) => artistId !== undefined)

/** Between the names of a credit, in any of the languages that credits come in. */
const separators = /(\/| and |&| y | with |;)/i

/** Such a name consists of one, two or three parts of the credit, with what separates them. */
const spans = [5, 3, 1]

/**
 * Finds an album's artists in the text that names them: "Moss & Fern" may be two artists, or a duo of that name. Whom the
 * album doesn't have among its artists stays a plain text.
 */
export function artistLinksOfCredit(credit: string, mainArtists: readonly ArtistLite[]): NamePiece[] {
  const parts = credit
    .split(separators)
    .map((part, index) => (index % 2 === 1 ? ` ${part.trim()} ` : part.trim()))
  const artists = sortedBy(mainArtists, ({ name }) => -name.length).map(artist => ({
    ...artist,
    key: SortKey.defaultMergeKey(artist.name),
  }))
  const pieces: NamePiece[] = []
  for (let index = 0; index < parts.length; ) {
    const textOf = (span: number) => parts.slice(index, index + span).join('')
    const isThere = (span: number) => index + span <= parts.length
    const matches = artists.flatMap(({ key, ...artist }) => {
      const span = spans.find(span => isThere(span) && SortKey.defaultMergeKey(textOf(span)) === key)
      return span ? [{ artist, span }] : []
    })
    const [found] = index % 2 === 0 ? matches : []
    const isLink = found !== undefined && !found.artist.isNameOnly
    const span = isLink ? found.span : 1
    pieces.push({ text: textOf(span), ...(isLink && { artistId: found.artist.artistId }) })
    index += span
  }
  return pieces.filter(({ text }) => text !== '')
}
