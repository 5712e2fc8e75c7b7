import type { LocalizedTextBlob, Review } from '#src/records/text_records.ts'
import { parseMarkdown, textOf } from './markdown.ts'
import { splitsOfReview } from './review_fragments.ts'

/** Its texts may name objects; all others are Markdown. */
const isReview = ({ source }: LocalizedTextBlob) => source.toLowerCase().startsWith('rovi-')

/**
 * The beginning of a text for a place with room for a few lines; none when there is nothing to read. Headings and lists
 * count only in an article without paragraphs, and never where `paragraphsOnly` says so.
 */
export function reviewExcerpt(
  blob: LocalizedTextBlob,
  { paragraphsOnly = false }: { paragraphsOnly?: boolean } = {},
): string | undefined {
  return isReview(blob) ? classicReviewExcerpt(blob) : markdownExcerpt(blob.text, paragraphsOnly)
}

export function classicReviewExcerpt(review: Review): string | undefined {
  const text = splitsOfReview(review).map(fragment => fragment.text)
  return text.join('').trim() || undefined
}

function markdownExcerpt(markdown: string, paragraphsOnly: boolean): string | undefined {
  const blocks = parseMarkdown(markdown)
  const paragraphs = blocks.filter(({ type }) => type === 'paragraph')
  const texts = (paragraphsOnly || paragraphs.length > 0 ? paragraphs : blocks).map(textOf)
  return texts.join(' ').replace(/\s+/gu, ' ').trim() || undefined
}
