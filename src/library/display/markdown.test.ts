import { expect, test } from 'vitest'
import { parseMarkdown, textOf } from './markdown.ts'
import { reviewExcerpt } from './review_excerpts.ts'

test('what can be read of Markdown', () => {
  const text = '## A *small* town\n\nTom &amp; [Ida](49:1:a)\nmet ![a hat](h.png)here.\n\n- one\n- two'
  expect(parseMarkdown(text).map(textOf)).toEqual(['A small town', 'Tom & Ida\nmet here.', 'one\ntwo'])
})

test.each([
  ['wikipedia', '# Blue\n\nHer  fourth\nalbum.\n\nIt is *sad*.', 'Her fourth album. It is sad.'],
  ['wikipedia', '- one\n- two', 'one two'],
  ['wikipedia', '', undefined],
  ['Rovi-Albums', ' After [[47:1:c|Clouds]], silence. ', 'After Clouds, silence.'],
])('the excerpt of what %s says: %j', (source, text, excerpt) => {
  const blob = {
    author: undefined,
    sourceUrl: undefined,
    sourceTitle: undefined,
    language: 'en',
    source,
    text,
  }
  expect(reviewExcerpt(blob)).toBe(excerpt)
})
