import { Kestid } from '#src/records/kestid.ts'
import type { Review } from '#src/records/text_records.ts'

export class TextFragment {
  readonly text: string

  constructor(text: string) {
    this.text = text
  }
}

/** A piece of a review that names an album or an artist. */
export class LinkFragment {
  readonly text: string
  readonly id: string

  constructor(id: string, text: string) {
    this.id = id
    this.text = text
  }

  /** Of a token "[[id|text]]". What names no object is its own text. */
  static fromString(token: string): LinkFragment {
    const [id = '', text = id] = token.slice(2, -2).split('|')
    return new LinkFragment(id, text)
  }

  /** None for what has no page; it is shown as any other text. */
  get targetType(): 'album' | 'artist' | undefined {
    if (Kestid.isAlbum(this.id)) return 'album'
    return Kestid.isArtist(this.id) ? 'artist' : undefined
  }
}

export type ReviewFragment = TextFragment | LinkFragment

/** It has its id on the line where it begins. The end leaves a "]" of the text before it within. */
const token = /(\[\[(?![\r\n]).*?\]\](?!\]))/s

const known = new WeakMap<Review, readonly ReviewFragment[]>()

/** A review's text, cut at its links. */
export function splitsOfReview(review: Review): readonly ReviewFragment[] {
  if (!review.text) return []
  return known.getOrInsertComputed(review, () =>
    review
      .text!.split(token)
      .flatMap((text, index) =>
        index % 2 === 1 ? [LinkFragment.fromString(text)] : text ? [new TextFragment(text)] : [],
      ),
  )
}
