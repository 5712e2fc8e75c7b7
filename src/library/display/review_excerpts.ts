import type { LocalizedTextBlob, Review } from '#src/records/text_records.ts'
import { parseMarkdown, textOf } from './markdown.ts'
import { splitsOfReview } from './review_fragments.ts'

/** Its texts may name objects; all others are Markdown. */
const isReview = ({ source }: LocalizedTextBlob) => source.toLowerCase().startsWith('rovi-')

/** The beginning of a text for a place with room for a few lines; none when there is nothing to read. */
export function reviewExcerpt(blob: LocalizedTextBlob): string | undefined {
  return isReview(blob) ? classicReviewExcerpt(blob) : markdownExcerpt(blob.text)
}

export function classicReviewExcerpt(review: Review): string | undefined {
  const text = splitsOfReview(review).map(fragment => fragment.text)
  return text.join('').trim() || undefined
}

/** Paragraphs alone, where there are any. */
function markdownExcerpt(markdown: string): string | undefined {
  const blocks = parseMarkdown(markdown)
  const paragraphs = blocks.filter(({ type }) => type === 'paragraph')
  const texts = (paragraphs.length > 0 ? paragraphs : blocks).map(textOf)
  return texts.join(' ').replace(/\s+/gu, ' ').trim() || undefined
}
