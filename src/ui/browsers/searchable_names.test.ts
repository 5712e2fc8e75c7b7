/*
 * Checks that searching the joined names gives the same items, in the same order, as trying the
 * filter on each name.
 */
import { expect, test } from 'vitest'
import { TextFilter } from '#common/text_filter.ts'
import { joinNames, SearchableNames } from './searchable_names.ts'

const names: Record<string, string[]> = {
  a: ['Strauß', 'walzer'],
  b: ['rock', "'n' roll"],
  c: ['rock ’n’ roll', 'æther'],
  d: [],
  // So many are not read in one go.
  ...Object.fromEntries(Array.from({ length: 5000 }, (_, index) => [`further ${index}`, ['ß']])),
  e: ['two\nlines', '𝄞 clef'],
  f: ['strauss', 'Café'],
}
for (const all of Object.values(names))
  all.splice(0, all.length, ...all.map(name => name.normalize('NFD').toLowerCase()))

test('names are found together as they are one by one', () => {
  const searchable = new SearchableNames(joinNames.run(Buffer.from(JSON.stringify(names))))
  // The id 'g' has no names at all, and the reversed order shows that results follow the ids
  // given, not the order of joining.
  const ids = ['g', ...Object.keys(names).reverse()]
  // The text 'f s' could only match from the end of '𝄞 clef' into 'strauss', which belongs to the
  // next item, so it must find neither.
  const typed = [
    'strauss',
    's',
    'r',
    'k n',
    'rock n roll',
    'two lines',
    'f s',
    'ae',
    '𝄞',
    'l',
    'cafe',
    'x',
    ' ',
  ]
  for (const filter of typed.map(text => new TextFilter(text))) {
    const oneByOne = ids.filter(id => !filter.pattern || names[id]?.some(name => filter.matches(name)))
    expect([filter.text, searchable.find(ids, filter)]).toEqual([filter.text, oneByOne])
  }
})
